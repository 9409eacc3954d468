#pragma once

#include <fmt/format.h>

#include <compare>
#include <memory>
#include <optional>
#include <string>

#include "Core/Core.h"
#include "Engine/Assets/Assets.h"

namespace Core {

/// A reference to an asset by its GUID, which does not load the asset. Saves contain the GUID; settings may contain the
/// address instead.
///
///     class Item;
///     using ItemReference = AssetReference<Item>;
template<class T = void> class AssetReference {
public:
    AssetReference() = default;  ///< refers to nothing, and is null in JSON
    explicit AssetReference(std::string guid) : _guid(std::move(guid)) {}

    bool IsNull() const { return !_guid; }
    std::string Guid() const { return _guid.value_or(""); }
    std::string ToString() const { return Guid(); }

    /// Returns a readable name, e.g. "coin" for "items/coin", or an empty text if there is no such asset.
    std::string AssetName() const {
        const Assets::Entry* entry = Current<Assets>().Find(Guid());
        return entry ? std::filesystem::path(entry->address).filename().string() : "";
    }

    std::shared_ptr<const T> Load() const { return Current<Assets>().Load<const T>(Guid()); }
    Task<std::shared_ptr<const T>> LoadLater(CancelToken token = {}) const {
        return Current<Assets>().LoadLater<const T>(Guid(), std::move(token));
    }

    auto operator<=>(const AssetReference&) const = default;

private:
    std::optional<std::string> _guid;
};

/// Whether the reference is set. The asset itself may be missing.
template<class T> bool IsReferenceValid(const AssetReference<T>& reference) {
    return reference.Guid().find_first_not_of(" \t\r\n") != std::string::npos;
}
template<class T> bool IsReferenceExist(const AssetReference<T>& reference) {
    return IsReferenceValid(reference) && Current<Assets>().Has<T>(reference.Guid());
}

/// A data asset that others refer to by the type T: an item, an offer, a sound.
///
///     class Item final : public AddressableConfigAsset<ItemReference> { ... };    // is.A<DataAsset>()
template<class T> class AddressableConfigAsset : public DataAsset {
public:
    T Reference() const { return T(Guid()); }
    operator T() const { return Reference(); }
};

}  // namespace Core

/// In settings and templates, a reference to a missing asset is an error. Saves and servers may refer to assets that
/// this version does not have.
template<class T> struct Engine::JsonForm<Core::AssetReference<T>> {
    static JsonTree Write(const Core::AssetReference<T>& reference, const JsonMode&) {
        return reference.IsNull() ? JsonTree() : JsonTree(reference.Guid());
    }
    static void Read(const JsonTree& json, Core::AssetReference<T>& reference, const JsonMode& mode) {
        std::optional<std::string> key;
        JsonForm<std::optional<std::string>>::Read(json, key, mode);
        const Assets::Entry* entry = key ? Current<Assets>().Find(*key) : nullptr;
        if (entry) key = entry->guid;
        reference = key ? Core::AssetReference<T>(std::move(*key)) : Core::AssetReference<T>();
        if (mode.rejectsUnknownMembers && IsReferenceValid(reference) && !IsReferenceExist(reference))
            throw JsonException(fmt::format("There is no {} \"{}\"",
                                            std::is_void_v<T> ? "asset" : ShortName(TypeOf<T>()), reference.Guid()));
    }
};
