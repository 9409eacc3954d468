/*
 * Turns objects into JSON and back when their class is known only at run time. A table from short
 * names to classes, filled on first use, serves both directions: a class is written with a tag if
 * the table leads back to it, and reading looks the tag up there. `Write` and `ReadList` rely on
 * this table alone, while `Serialize` and `Deserialize` fall back to the engine's type tag for
 * classes without a key.
 */
#include "Core/Basics/Json/Polymorph.h"

#include <fmt/format.h>

#include <map>

#include "Core/Basics/Json/RemoveBroken.h"

namespace Core {

namespace {

constexpr const char* Tag = "__type";

// Built by the first call and shared from then on. A second marked class with the same short name
// throws, since a tag could no longer tell which of the two to create.
const std::map<std::string_view, const ClassInfo*>& Registry() {
    static const std::map<std::string_view, const ClassInfo*> registry = [] {
        std::map<std::string_view, const ClassInfo*> classes;
        for (const ClassInfo* info : Classes::All()) {
            if (!info->make || !info->FindMark<Polymorph>()) continue;
            const auto [entry, isNew] = classes.try_emplace(info->name, info);
            if (isNew) continue;
            throw std::logic_error(
                fmt::format("[JsonPolymorphBuilder] Two different types registered on the same key: {} -> {}, {}",
                            info->name, info->qualifiedName, entry->second->qualifiedName));
        }
        return classes;
    }();
    return registry;
}

bool IgnoresErrors(const ClassInfo& info) {
    bool ignores = false;
    // Collects the mark over all visited parts of the class, so one marked base is enough.
    const auto check = [&](const ClassInfo& part, void*) { ignores |= part.FindMark<IgnoreJsonErrors>() != nullptr; };
    info.ForEachFromTheTop(check, nullptr);
    return ignores;
}

}  // namespace

std::string_view JsonPolymorph::GetTarget(const ClassInfo& info) {
    // Compares the class itself, not just the name. An unmarked class may share its short name
    // with a registered one, and with that tag it would be read back as the other class.
    return GetClass(info.name) == &info ? info.name : std::string_view();
}

const ClassInfo* JsonPolymorph::GetClass(std::string_view key) {
    const auto entry = Registry().find(key);
    return entry == Registry().end() ? nullptr : entry->second;
}

const ClassInfo* JsonPolymorph::ReadTag(const JsonTree& json) {
    const auto tag = json.find(Tag);
    return tag != json.end() && tag->is_string() ? GetClass(tag->get_ref<const std::string&>()) : nullptr;
}

JsonTree JsonPolymorph::Write(Object& value, const JsonMode& mode) {
    const ClassInfo& info = value.GetClass();
    const std::string_view key = GetTarget(info);
    return Engine::Detail::WriteDescribed(info, value.Address(), mode,
                                          key.empty() ? JsonTree::object() : JsonTree{{Tag, key}});
}

JsonTree JsonPolymorph::Serialize(Object& value, const JsonMode& mode) {
    const ClassInfo& info = value.GetClass();
    if (!GetTarget(info).empty()) return Write(value, mode);
    return Engine::Detail::WriteDescribed(info, value.Address(), mode, Engine::Detail::WriteTypeTag(info));
}

std::shared_ptr<Object> JsonPolymorph::Deserialize(const JsonTree& json, Type base, const JsonMode& mode) {
    const ClassInfo* info = ReadTag(json);
    if (!info) info = Engine::Detail::ReadTypeTag(json);
    if (!info || !info->Is(base)) return nullptr;
    try {
        return ReadObject(*info, json, mode);
    } catch (const JsonException& error) {
        if (mode.rejectsBrokenRecords || !IgnoresErrors(*info)) throw;
        Log::Error("JSON: {} parsing exception!", info->name);
        Log::Warning("{}", error.what());
        // Starts again with a copy that lacks the value at the error's path. A record with two
        // broken members takes two rounds and logs both. Each round removes something, so the
        // recursion ends.
        JsonTree repaired = json;
        return RemoveBroken(repaired, error.Path()) ? Deserialize(repaired, base, mode) : nullptr;
    }
}

std::vector<std::shared_ptr<Object>> JsonPolymorph::ReadList(const JsonTree& json, Type base, const JsonMode& mode,
                                                             Unknown unknown) {
    std::vector<std::shared_ptr<Object>> objects;
    if (json.is_null()) return objects;
    if (!json.is_array()) Engine::Detail::ThrowUnexpected("a list", json);
    for (size_t index = 0; index < json.size(); ++index) {
        const JsonTree& element = json[index];
        try {
            if (!element.is_object()) Engine::Detail::ThrowUnexpected("an object", element);
            const ClassInfo* info = ReadTag(element);
            if (!info && mode.rejectsUnknownMembers)
                Engine::Detail::ThrowUnexpected("an object with a known \"__type\"", element);
            // The placeholder takes the element's place, so the order of the list is kept.
            if (!info && unknown) objects.push_back(unknown(element));
            if (!info) continue;
            // A known class of the wrong kind is an error in every mode, unlike an unknown one.
            if (!info->Is(base))
                throw JsonException(fmt::format("{} is not derived from {}", info->name, ShortName(base)));
            objects.push_back(ReadObject(*info, element, mode));
        } catch (const JsonException& error) { throw error.Within(fmt::format("[{}]", index)); }
    }
    return objects;
}

}  // namespace Core
