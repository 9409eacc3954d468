/*
 * Answers questions about classes at run time by walking their descriptions and those of their
 * bases. The object pointer is cast at each step up, because a base may lie at a different address
 * within the object. Registrations form a linked list, which is sorted and indexed once, on first
 * use, so a class registered after that is not found.
 */
#include "Engine/Basics/ClassInfo.h"

#include <algorithm>
#include <map>

#include "Engine/Basics/Strings.h"

namespace Engine {

std::string QualifiedName(Type type) {
    std::string name(type->name);
    for (size_t colons; (colons = name.find("::")) != std::string::npos;) name.replace(colons, 2, ".");
    return name;
}

std::string_view Object::ClassName() const { return GetClass().name; }

std::shared_ptr<Object> ClassInfo::New() const {
    if (!make)
        throw std::logic_error(std::string(name) + " can't be created: it is abstract or has no described constructor");
    Arguments none;
    return make(nullptr, none);
}

bool ClassInfo::Is(Type other) const {
    return type == other || std::ranges::any_of(bases, [&](const Base& base) {
               return base.type == other || (base.info && base.info->Is(other));
           });
}

void* ClassInfo::Cast(void* object, Type to) const {
    if (type == to) return object;
    for (const Base& base : bases) {
        // This comes before the check of `info`, so that a cast to an interface without a
        // description works too.
        if (base.type == to) return base.cast(object);
        if (base.info) {
            if (void* found = base.info->Cast(base.cast(object), to)) return found;
        }
    }
    return nullptr;
}

// Lists each base directly before its own bases. A base that is reached along two paths appears
// twice.
std::vector<Type> ClassInfo::AllBases() const {
    std::vector<Type> all;
    for (const Base& base : bases) {
        all.push_back(base.type);
        if (base.info) std::ranges::copy(base.info->AllBases(), std::back_inserter(all));
    }
    return all;
}

ClassInfo::FoundMember ClassInfo::FindMember(std::string_view key, void* object) const {
    FoundMember exact, similar;
    ForEachFromTheTop(
        [&](const ClassInfo& part, void* owner) {
            for (const MemberInfo& member : part.members) {
                // Bases are visited first. A later exact match therefore replaces that of a base,
                // so the most derived class wins, while the first similar match is kept.
                if (member.key == key)
                    exact = {&member, owner};
                else if (!similar && EqualsIgnoringCase(member.key, key))
                    similar = {&member, owner};
            }
        },
        object);
    return exact ? exact : similar;
}

void ClassInfo::ForEachStored(void* object, const ObjectFunction& function) const {
    // The object itself is reported here and not during the walk, which would report it again for
    // each described base.
    function(*this, object);
    ForEachFromTheTop(
        [&](const ClassInfo& part, void* owner) {
            for (const MemberInfo& member : part.members) {
                if (member.forEach) member.forEach(owner, function);
            }
        },
        object);
}

std::function<void()> ClassInfo::BindMethod(std::string_view name, void* object, const JsonTree& values,
                                            const JsonMode& mode) const {
    for (const MethodInfo& method : methods) {
        // The class's own methods are tried before those of its bases, so a method hides one of
        // the same name further up.
        if (method.name == name) return method.bind(object, values, mode);
    }
    for (const Base& base : bases) {
        if (!base.info) continue;
        if (auto call = base.info->BindMethod(name, base.cast(object), values, mode)) return call;
    }
    return nullptr;
}

JsonTree* ClassInfo::UnknownMembers(void* object) const {
    JsonTree* found = nullptr;
    ForEachFromTheTop(
        [&](const ClassInfo& part, void* owner) {
            // The walk ends with this class, so the most derived class that keeps unknown members
            // wins.
            if (part.unknownMembers) found = &part.unknownMembers(owner);
        },
        object);
    return found;
}

namespace {

// The head of the list is a local static, because registrations in other source files run before
// `main` in no fixed order and the head must exist for the first of them.
const Classes::Registration*& LastRegistration() {
    static const Classes::Registration* last = nullptr;
    return last;
}

const std::vector<const ClassInfo*>& SortedClasses() {
    static const std::vector<const ClassInfo*> classes = [] {
        std::vector<const ClassInfo*> all;
        for (auto* registration = LastRegistration(); registration; registration = registration->next)
            all.push_back(&registration->get());
        // The list has the newest registration first, which depends on the order of
        // initialization. Sorting makes the result independent of it.
        std::ranges::sort(all, {}, &ClassInfo::qualifiedName);
        return all;
    }();
    return classes;
}

}  // namespace

// Puts this registration at the head of the list and links it to the previous head. The list keeps
// its address, so it must neither move nor be destroyed while the list is in use.
Classes::Registration::Registration(const ClassInfo& (*get)())
    : get(get), next(std::exchange(LastRegistration(), this)) {}

std::span<const ClassInfo* const> Classes::All() { return SortedClasses(); }

const ClassInfo* Classes::Find(std::string_view name) {
    static const std::map<std::string_view, const ClassInfo*> byName = [] {
        std::map<std::string_view, const ClassInfo*> names;
        for (const ClassInfo* info : SortedClasses()) {
            const auto [entry, isNew] = names.try_emplace(info->name, info);
            // An ambiguous short name stays in the map as null. If it were erased, a third class
            // of that name would take it.
            if (!isNew) entry->second = nullptr;
        }
        // Qualified names come last and overwrite, so a full match beats a short name that is
        // spelled the same. The keys are views into the descriptions, which must outlive the map.
        for (const ClassInfo* info : SortedClasses()) names.insert_or_assign(info->qualifiedName, info);
        return names;
    }();
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

}  // namespace Engine
