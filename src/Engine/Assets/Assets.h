#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Description.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

/// Base of settings and other data that designers write as JSON files. A file begins with the name of its class, as
/// "$type".
class DataAsset : public Object {
    DESCRIBED(DataAsset)
public:
    const std::string& Address() const { return _address; }
    const std::string& Guid() const { return _guid; }

    /// Called once after all members have been read. Throws if they are inconsistent.
    virtual void OnLoaded() {}

private:
    friend class Assets;
    std::string _address;
    std::string _guid;
};

/// Types that can be loaded: data assets, and types with a static function `LoadAsset` that reads their file.
template<class T>
concept Asset = std::is_base_of_v<DataAsset, T> || requires(const std::filesystem::path& file) {
    { std::remove_const_t<T>::LoadAsset(file) } -> std::convertible_to<std::shared_ptr<T>>;
};

/// Finds and loads pictures, sounds, templates and data by address, which is the path in `assets/` without the file
/// extension: "art/level/block-0". Each asset also has a GUID. It must never change, since players' saves refer to it.
/// A JSON file can define it as "$guid"; otherwise it is the address.
class Assets {
public:
    struct Entry {
        std::string address;
        std::string guid;
        std::filesystem::path file;
        std::string type;  ///< the class of a data asset; empty for others
    };

    /// Adds the game's own folders.
    Assets();
    explicit Assets(const std::vector<std::filesystem::path>& folders);

    /// Adds the files of another folder. They replace existing assets with the same address.
    void Add(const std::filesystem::path& folder);

    /// Finds an asset by address or GUID. Returns null if there is none.
    const Entry* Find(std::string_view key) const;
    bool Has(std::string_view key) const { return Find(key) != nullptr; }

    /// Whether the asset exists and is a T, as far as this can be told without loading it.
    template<class T> bool Has(std::string_view key) const { return Has(key, TypeOf<T>()); }

    /// Adds a data asset that needs no file, because its address says everything. Does nothing if the address exists.
    void AddWithoutFile(const std::string& address, std::string type = {});

    /// Returns all entries whose addresses begin with this prefix, sorted by address.
    std::vector<const Entry*> Under(std::string_view prefix) const;

    /// Loads an asset, or returns the existing one if it is still in use. It is freed when its last user releases it.
    template<Asset T> std::shared_ptr<T> Load(std::string_view key) {
        const Entry& entry = Get(key);
        std::weak_ptr<void>& loaded = _loaded[{&entry, TypeOf<std::remove_const_t<T>>()}];
        if (const auto asset = loaded.lock()) return std::static_pointer_cast<T>(asset);
        std::shared_ptr<std::remove_const_t<T>> asset;
        if constexpr (std::is_base_of_v<DataAsset, T>) {
            asset = std::static_pointer_cast<std::remove_const_t<T>>(LoadData(entry, ClassOf<T>()));
        } else {
            asset = std::remove_const_t<T>::LoadAsset(entry.file);
        }
        loaded = std::const_pointer_cast<std::remove_const_t<T>>(asset);
        return asset;
    }

    /// Loads a data asset of a class that is only known at run time. Each call returns a new object.
    std::shared_ptr<DataAsset> LoadData(std::string_view key, const ClassInfo& info) {
        return std::static_pointer_cast<DataAsset>(LoadData(Get(key), info));
    }

    /// Loads an asset in the next frame.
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
    std::shared_ptr<Object> LoadData(const Entry& entry, const ClassInfo& expected);

    std::map<std::string, Entry, std::less<>> _entries;
    std::map<std::string, const Entry*, std::less<>> _byGuid;
    std::map<std::pair<const Entry*, Type>, std::weak_ptr<void>> _loaded;
};

/// Marks a class of data assets of which some have no file. `add` registers these each time a folder is added.
struct AssetsWithoutFiles {
    void (*add)(Assets& assets);
};

/// An asset is written in files as its address or GUID.
template<Asset T> struct JsonForm<std::shared_ptr<T>> {
    static JsonTree Write(const std::shared_ptr<T>&, const JsonMode&) {
        throw JsonException("Loaded assets can't be written to JSON");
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
