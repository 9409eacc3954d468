/*
 * Keeps a table of the classes that are marked `Polymorph`, by name, and uses it to write objects
 * with a tag and to create them again from that tag. Writing takes the object's own class,
 * describes its members and adds the tag. Reading goes the other way: the tag gives the class,
 * `Make` creates an object, and the members are read into it. The table is built once, on first
 * use, and shared by all functions here.
 */
#include "Core/Json/Polymorph.h"

#include <fmt/format.h>

#include <map>


namespace Core {

namespace {

constexpr const char* QualifiedTag = "$type";

const std::map<std::string_view, const ClassInfo*>& Registry() {
    static const std::map<std::string_view, const ClassInfo*> registry = [] {
        std::map<std::string_view, const ClassInfo*> classes;
        for (const ClassInfo* info : Classes::All()) {
            // A class without `make` could be written under its key but never created from it, so
            // it gets none.
            if (!info->make || !info->Find<Polymorph>()) continue;
            const auto [known, isNew] = classes.try_emplace(info->name, info);
            if (!isNew) {
                // Throwing leaves the static table uninitialised, so the next call builds it again
                // and fails in the same way.
                throw std::logic_error(fmt::format("[JsonPolymorphBuilder] Two different types registered on the same key: {} -> {}, {}", info->name,
                                                   info->qualifiedName, known->second->qualifiedName));
            }
        }
        return classes;
    }();
    return registry;
}

// Visits the class and its bases, so a mark on a base covers the classes derived from it. No
// object is needed, hence the null address.
bool IgnoresErrors(const ClassInfo& info) {
    bool ignores = false;
    info.ForEachFromTheTop([&](const ClassInfo& part, void*) { ignores |= part.Find<IgnoreJsonErrors>() != nullptr; }, nullptr);
    return ignores;
}

// `update` overwrites equal keys, so a member stored under the tag's own name would replace the
// tag.
JsonTree WithTag(const char* tag, std::string_view name, JsonTree members) {
    JsonTree json = {{tag, name}};
    json.update(members);
    return json;
}

}  // namespace

// Comparing addresses matters when an unmarked class shares its name with a registered one: the
// name is found, but belongs to the other class, so this one has no key.
std::string_view JsonPolymorph::GetTarget(const ClassInfo& info) { return GetClass(info.name) == &info ? info.name : std::string_view(); }

const ClassInfo* JsonPolymorph::GetClass(std::string_view key) {
    const auto known = Registry().find(key);
    return known == Registry().end() ? nullptr : known->second;
}

std::vector<std::string_view> JsonPolymorph::Keys() {
    std::vector<std::string_view> keys;
    for (const auto& [key, info] : Registry()) keys.push_back(key);
    return keys;
}

JsonTree JsonPolymorph::WriteTagged(Object& value, const JsonMode& mode) {
    const ClassInfo& info = value.GetClass();
    JsonTree members = Engine::Detail::WriteDescribed(info, value.Address(), mode);
    const std::string_view key = GetTarget(info);
    // Without a tag, `PolymorphicList` skips the element on reading, while `PolymorphicValue`
    // takes it for its declared type.
    return key.empty() ? members : WithTag(Tag, key, std::move(members));
}

JsonTree JsonPolymorph::Serialize(Object& value, const JsonMode& mode) {
    const ClassInfo& info = value.GetClass();
    if (!GetTarget(info).empty()) return WriteTagged(value, mode);
    return WithTag(QualifiedTag, info.qualifiedName, Engine::Detail::WriteDescribed(info, value.Address(), mode));
}

// A missing tag, one that is no text and an unknown name all give null; callers can't tell them
// apart.
const ClassInfo* JsonPolymorph::ReadTag(const JsonTree& json) {
    const auto tag = json.find(Tag);
    return tag != json.end() && tag->is_string() ? GetClass(tag->get_ref<const std::string&>()) : nullptr;
}

std::shared_ptr<Object> JsonPolymorph::Make(const ClassInfo& info, const JsonTree& json, const JsonMode& mode) {
    if (!info.make) throw JsonException(fmt::format("{} can't be made", info.name));
    Arguments none;
    const std::shared_ptr<Object> object = info.make(nullptr, none);
    // The tag is removed from a copy, so `ReadDescribed` doesn't meet it among the members and the
    // caller's tree stays as it was.
    JsonTree members = json;
    members.erase(Tag);
    Engine::Detail::ReadDescribed(info, object->Address(), members, mode);
    return object;
}

std::shared_ptr<Object> JsonPolymorph::Deserialize(const JsonTree& json, Type wanted, const JsonMode& mode) {
    const ClassInfo* info = ReadTag(json);
    // The qualified name is tried only if "__type" led to no class.
    if (!info && json.contains(QualifiedTag) && json[QualifiedTag].is_string()) info = Classes::Find(json[QualifiedTag].get<std::string>());
    // The type is tested before anything is made, so an unsuitable class is never constructed.
    if (!info || !info->Is(wanted)) return nullptr;
    try {
        return Make(*info, json, mode);
    } catch (const JsonException& error) {
        if (!IgnoresErrors(*info)) throw;
        Log::Error(fmt::format("JSON: {} parsing exception!", info->name));
        Log::Warning(error.what());
        return nullptr;
    }
}

}  // namespace Core
