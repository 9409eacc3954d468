#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Description.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

/// Designers' values: an object of a described class, written as a JSON file that begins with its "$type".
class DataAsset : public Object {
    DESCRIBED(DataAsset)
public:
    const std::string& Address() const { return _address; }
    const std::string& Guid() const { return _guid; }

    /// Called once when all members have been read; throws when they make no sense together.
    virtual void OnLoaded() {}

private:
    friend class Assets;
    std::string _address;
    std::string _guid;
};

/// What can be loaded: data assets, and types that say how they are read from their file.
template<class T>
concept Asset = std::is_base_of_v<DataAsset, T> || requires(const std::filesystem::path& file) {
    { std::remove_const_t<T>::LoadAsset(file) } -> std::convertible_to<std::shared_ptr<T>>;
};

/// Everything that the game shows, plays and reads, by address: the path in `assets/` without its ending
/// ("art/level/block-0"). Each asset has a GUID as well; players' files refer to it, so it never changes. A JSON file
/// states its own as "$guid"; for all others it is the address.
class Assets {
public:
    struct Entry {
        std::string address;
        std::string guid;
        std::filesystem::path file;
        std::string type;  ///< the class of a data asset
    };

    /// The game's own folders.
    Assets();
    explicit Assets(const std::vector<std::filesystem::path>& folders);

    /// Another folder; what it has under a known address takes that place.
    void Add(const std::filesystem::path& folder);

    /// By address or GUID; null when there is no such asset.
    const Entry* Find(std::string_view key) const;
    bool Has(std::string_view key) const { return Find(key) != nullptr; }

    /// Whether it is there and one of these, as far as can be told without loading it.
    template<class T> bool Has(std::string_view key) const { return Has(key, TypeOf<T>()); }

    /// Makes a data asset known that needs no file, since its address says everything. An asset of this address stays.
    void AddWithoutFile(const std::string& address, std::string type = {});

    /// All entries whose address begins like this, in the order of their addresses.
    std::vector<const Entry*> Under(std::string_view folder) const;

    /// Loads an asset, or gives the one that somebody holds already. It is released when nobody holds it any more.
    template<Asset T> std::shared_ptr<T> Load(std::string_view key) {
        const Entry& entry = Get(key);
        std::weak_ptr<void>& known = _loaded[{&entry, TypeOf<std::remove_const_t<T>>()}];
        if (const auto asset = known.lock()) return std::static_pointer_cast<T>(asset);
        std::shared_ptr<std::remove_const_t<T>> asset;
        if constexpr (std::is_base_of_v<DataAsset, T>) {
            asset = std::static_pointer_cast<std::remove_const_t<T>>(LoadData(entry, ClassOf<T>()));
        } else {
            asset = std::remove_const_t<T>::LoadAsset(entry.file);
        }
        known = std::const_pointer_cast<std::remove_const_t<T>>(asset);
        return asset;
    }

    /// A data asset of a class that is only known at run time.
    std::shared_ptr<DataAsset> LoadData(std::string_view key, const ClassInfo& info) {
        return std::static_pointer_cast<DataAsset>(LoadData(Get(key), info));
    }

    /// The same for code that waits anyway: nothing is loaded before the next frame.
    template<Asset T> Task<std::shared_ptr<T>> LoadLater(std::string key, CancelToken token = {}) {
        return LoadInNextFrame<T>(std::move(key), std::move(token));
    }

private:
    bool Has(std::string_view key, Type type) const;
    template<class T> static Task<std::shared_ptr<T>> LoadInNextFrame(std::string key, CancelToken token) {
        co_await NextFrame(token);
        co_return Current<Assets>().Load<T>(key);
    }
    const Entry& Get(std::string_view key) const;
    std::shared_ptr<Object> LoadData(const Entry& entry, const ClassInfo& wanted);

    std::map<std::string, Entry, std::less<>> _entries;
    std::map<std::string, const Entry*, std::less<>> _byGuid;
    std::map<std::pair<const Entry*, Type>, std::weak_ptr<void>> _loaded;
};

/// Marks a class of data assets that has some without files. They are added whenever a folder has come.
struct UnwrittenAssets {
    void (*add)(Assets& assets);
};

/// In files, an asset is its address or GUID.
template<Asset T> struct JsonForm<std::shared_ptr<T>> {
    static JsonTree Write(const std::shared_ptr<T>&, const JsonMode&) {
        throw JsonException("Loaded assets are not written");
    }
    static void Read(const JsonTree& json, std::shared_ptr<T>& asset, const JsonMode& mode) {
        std::string key;
        JsonForm<std::string>::Read(json, key, mode);
        try {
            asset = key.empty() ? nullptr : Current<Assets>().Load<T>(key);
        } catch (const std::exception& error) { throw JsonException(error.what()); }
    }
};

}  // namespace Engine
