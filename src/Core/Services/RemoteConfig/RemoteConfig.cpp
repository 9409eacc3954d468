/*
 * Computes the hash of a configuration from its described members on first use, and then caches
 * it.
 */
#include "Core/Services/RemoteConfig/RemoteConfig.h"

#include "Core/Basics/Hash.h"

namespace Core {

DESCRIBE(HashObject) { is.Stored<&HashObject::_hash>("Hash"); }

const std::string& HashObject::Hash() const {
    if (_hash.empty()) {
        void* address = const_cast<HashObject*>(this)->Address();
        // The hash is still empty at this point, so its own value cannot influence the result.
        _hash = Core::Hash::Compute(Json::ToText(Engine::Detail::WriteDescribed(GetClass(), address, {})));
    }
    return _hash;
}

}  // namespace Core
