/*
 * Indexes the files of asset folders by address and GUID, and loads JSON data assets from this
 * index. Add scans a folder and reads only the head of each JSON file to learn its class and GUID,
 * while LoadData parses the whole file once the asset is needed. The GUID map points to the
 * entries in the address map. This works because a map never moves its elements, and entries are
 * replaced in place but never erased.
 */
#include "Engine/Assets/Assets.h"

#include <fmt/format.h>

#include <fstream>

#include "Engine/Basics/Log.h"
#include "Engine/Device/Files.h"

namespace Engine {

DESCRIBE(DataAsset) {}

namespace {

/// Returns the beginning of a file, which contains its class and GUID. This is much faster than parsing all files.
std::string ReadHead(const std::filesystem::path& file) {
    std::string head(300, '\0');
    std::ifstream stream(file, std::ios::binary);
    stream.read(head.data(), static_cast<std::streamsize>(head.size()));
    return head;
}

// Returns the text between the key and the next quote, or nothing if the key is missing. The key
// includes the opening quote: in {"$type": "Foo"} it is found at 1 and is 10 long, so the 3
// characters from 11 on are returned.
std::string FindTag(const std::string& head, std::string_view key) {
    const size_t begin = head.find(key);
    if (begin == std::string::npos) return {};
    return head.substr(begin + key.size(), head.find('"', begin + key.size()) - begin - key.size());
}

}  // namespace

Assets::Assets() : Assets({ASSETS_FOLDER, PICTURES_FOLDER}) {}

Assets::Assets(const std::vector<std::filesystem::path>& folders) {
    for (const auto& folder : folders) Add(folder);
}

void Assets::Add(const std::filesystem::path& folder) {
    if (!std::filesystem::exists(folder)) return;
    for (const auto& item : std::filesystem::recursive_directory_iterator(folder)) {
        const std::filesystem::path& file = item.path();
        const std::string extension = file.extension();
        if (!item.is_regular_file() || extension == ".svg" || extension == ".py" || extension == ".md") continue;
        std::string address = std::filesystem::path(file).replace_extension().lexically_relative(folder);
        const std::string head = extension == ".json" ? ReadHead(file) : "";
        std::string guid = FindTag(head, "\"$guid\": \"");
        if (guid.empty()) guid = address;
        const auto [entry, isNew] =
            _entries.insert_or_assign(address, Entry{address, guid, file, FindTag(head, "\"$type\": \"")});
        const auto [other, isNewGuid] = _byGuid.insert_or_assign(guid, &entry->second);
        // A replaced address normally meets its own GUID here, so only a new address with a known
        // GUID is reported. The later asset has taken over the GUID by then.
        if (!isNewGuid && isNew) Log::Error("[Assets] {} has the GUID of another asset", address);
    }
    // Runs after the files have been entered, since AddWithoutFile leaves existing addresses
    // alone: a file takes precedence.
    for (const ClassInfo* info : Classes::All()) {
        if (const auto* mark = info->FindMark<AssetsWithoutFiles>()) mark->add(*this);
    }
}

const Assets::Entry* Assets::Find(std::string_view key) const {
    if (const auto entry = _entries.find(key); entry != _entries.end()) return &entry->second;
    const auto entry = _byGuid.find(key);
    return entry == _byGuid.end() ? nullptr : entry->second;
}

bool Assets::Has(std::string_view key, Type type) const {
    const Entry* entry = Find(key);
    if (!entry || type == TypeOf<void>()) return entry;
    const ClassInfo* info = Classes::Find(entry->type);
    if (info) return info->Is(type);
    // The entry names no known class, so it is assumed to fit unless a data asset is asked for.
    const ClassInfo* expected = Classes::Find(QualifiedName(type));
    return !expected || !expected->Is<DataAsset>();  // the type of other assets is unknown before they are loaded
}

void Assets::AddWithoutFile(const std::string& address, std::string type) {
    const auto [entry, isNew] = _entries.try_emplace(address, Entry{address, address, {}, std::move(type)});
    if (isNew) _byGuid.try_emplace(address, &entry->second);
}

std::vector<const Assets::Entry*> Assets::Under(std::string_view prefix) const {
    std::vector<const Entry*> found;
    // The map is sorted, so all addresses with the prefix follow each other from its lower bound.
    for (auto entry = _entries.lower_bound(prefix); entry != _entries.end() && entry->first.starts_with(prefix);
         ++entry) {
        found.push_back(&entry->second);
    }
    return found;
}

const Assets::Entry& Assets::Get(std::string_view key) const {
    const Entry* entry = Find(key);
    if (!entry) throw std::runtime_error(fmt::format("There is no asset \"{}\"", key));
    return *entry;
}

std::shared_ptr<Object> Assets::LoadData(const Entry& entry, const ClassInfo& expected) {
    std::string text;
    try {
        // An asset without a file is read as if its file were an empty object.
        text = entry.file.empty() ? "{}" : ReadFile(entry.file).value_or("");
        const JsonTree json = ParseJson(text);
        // Without a "$type", the object gets the expected class itself; a derived class must be
        // named.
        const std::string type = json.value("$type", std::string(expected.name));
        const ClassInfo* info = Classes::Find(type);
        if (!info || !info->Is(expected.type))
            throw JsonException(fmt::format("\"{}\" is not a type derived from {}", type, expected.name), "$type");
        const std::shared_ptr<Object> object = ReadObject(*info, json, {.rejectsUnknownMembers = true});
        auto& asset = static_cast<DataAsset&>(*object);
        // Both are set before OnLoaded, so that overrides can use them.
        asset._address = entry.address;
        asset._guid = entry.guid;
        asset.OnLoaded();
        return object;
    } catch (const JsonException& error) {
        throw std::runtime_error(fmt::format("{}: {}", entry.file.string(), error.In(text).what()));
    } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("{}: {}", entry.file.string(), error.what()));
    }
}

}  // namespace Engine
