#pragma once

#include <fmt/format.h>

#include <compare>
#include <memory>
#include <optional>
#include <string>

#include "Core/Core.h"
#include "Engine/Assets/Assets.h"

namespace Core {

/// Names an asset by its GUID without loading it. Saves hold the GUID; settings may say the address as well.
///
///     class Item;
///     using ItemReference = AssetReference<Item>;
template<class T = void> class AssetReference {
public:
    AssetReference() = default;  ///< names nothing, and is null in files
    explicit AssetReference(std::string guid) : _guid(std::move(guid)) {}

    bool IsNull() const { return !_guid; }
    std::string Guid() const { return _guid.value_or(""); }
    std::string ToString() const { return Guid(); }

    /// For people: "gold" for "items/gold", and nothing for an asset that is not there.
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

/// Whether it names something, be it there or not.
template<class T> bool IsReferenceValid(const AssetReference<T>& reference) {
    return reference.Guid().find_first_not_of(" \t\r\n") != std::string::npos;
}
template<class T> bool IsReferenceExist(const AssetReference<T>& reference) {
    return IsReferenceValid(reference) && Current<Assets>().Has<T>(reference.Guid());
}

/// Settings that others refer to: an item, an offer, a sound.
///
///     class Item final : public AddressableConfigAsset<ItemReference> { ... };    // is.A<DataAsset>()
template<class T> class AddressableConfigAsset : public DataAsset {
public:
    T Reference() const { return T(Guid()); }
    operator T() const { return Reference(); }
};

}  // namespace Core

/// Settings and templates may only name what is there. Saves and servers may know more.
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
