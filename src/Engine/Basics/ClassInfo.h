#pragma once

#include <any>
#include <functional>
#include <memory>
#include <ranges>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "Engine/Basics/Event.h"
#include "Engine/Basics/Injection.h"
#include "Engine/Basics/JsonForm.h"
#include "Engine/Basics/Object.h"
#include "Engine/Basics/Type.h"

// Reads the descriptions of classes at run time. `Description.h` explains how classes are described.

namespace Engine {

struct EventHandlerInfo {
    std::string type;
    int priority = 0;
    void (*call)(void* target, const Event& event) = nullptr;
};

/// A function that receives an object and its actual class.
using ObjectFunction = std::function<void(const ClassInfo& info, void* object)>;

/// A stored member.
struct MemberInfo {
    std::string key;
    JsonTree (*write)(const void* object, const JsonMode& mode) = nullptr;
    void (*read)(void* object, const JsonTree& json, const JsonMode& mode) = nullptr;
    Type type = nullptr;
    void* (*address)(void* object) = nullptr;                                 // for direct access, without JSON
    Type form = nullptr;                                                      // the class that reads and writes it
    void (*forEach)(void* object, const ObjectFunction& function) = nullptr;  // null if it never holds objects
};

/// A method that templates can call. `bind` reads its arguments and returns a function that makes the call.
struct MethodInfo {
    std::string_view name;
    std::function<void()> (*bind)(void* object, const JsonTree& values, const JsonMode& mode) = nullptr;
};

/// The description of a class.
class ClassInfo {
public:
    struct Base {
        Type type;
        const ClassInfo* info;  // null for an interface without a description
        void* (*cast)(void* object);
    };
    struct Injection {
        InjectionOptions options;
        void (*inject)(void* object, Container& container, Arguments& arguments, const InjectionOptions& options);
    };

    Type type = nullptr;
    size_t size = 0;                           // in bytes
    const std::type_info* typeInfo = nullptr;  // for tests that look for undeclared bases
    std::string_view name;                     // "LevelTracker"
    std::string qualifiedName;                 // "Game.LevelTracker"
    std::vector<Base> bases;
    std::vector<Injection> injectedMembers;
    std::vector<Injection> injectionMethods;
    std::vector<EventHandlerInfo> handlers;
    std::vector<MemberInfo> members;
    std::vector<MethodInfo> methods;
    JsonTree& (*unknownMembers)(void* object) = nullptr;
    std::vector<std::any> marks;
    // Null if the class cannot be created, like an abstract class or a plain struct.
    std::shared_ptr<Object> (*make)(Container* container, Arguments& arguments) = nullptr;

    /// Creates an object without a container, so nothing is injected. Throws if the class is abstract or its
    /// constructor has parameters.
    std::shared_ptr<Object> New() const;

    bool Is(Type other) const;
    template<class T> bool Is() const { return Is(TypeOf<T>()); }

    /// Casts an object of this class to one of its bases or interfaces. Returns null if the class does not have it.
    void* Cast(void* object, Type to) const;

    /// Returns all declared bases and interfaces, direct and indirect, without the class itself.
    std::vector<Type> AllBases() const;

    /// Finds a stored member of the class or its bases. Ignores upper and lower case if no member matches exactly.
    /// `owner` is the object, cast to the class that declares the member.
    struct FoundMember {
        const MemberInfo* info = nullptr;
        void* owner = nullptr;
        explicit operator bool() const { return info; }
    };
    FoundMember FindMember(std::string_view key, void* object) const;

    /// Calls the function for an object of this class and for all described objects in its stored members, at any
    /// depth. Each object comes before its contents.
    void ForEachStored(void* object, const ObjectFunction& function) const;

    /// Returns a function that calls the object's method of this name with these values, or null if neither the class
    /// nor its bases declare such a method.
    std::function<void()> BindMethod(std::string_view name, void* object, const JsonTree& values,
                                     const JsonMode& mode) const;

    /// Returns where the object keeps unknown members of its file (see `Description::KeepsUnknown`), or null.
    JsonTree* UnknownMembers(void* object) const;

    /// Returns the class's own mark of this type, or null. Marks let other layers attach data to a class, like
    /// `Service`.
    template<class Mark> const Mark* FindMark() const {
        for (const std::any& mark : marks) {
            if (const Mark* found = std::any_cast<Mark>(&mark)) return found;
        }
        return nullptr;
    }

    /// Calls the function for the described bases, beginning with the topmost, and then for this class.
    template<class Function> void ForEachFromTheTop(const Function& function, void* object) const {
        for (const Base& base : bases) {
            if (base.info) base.info->ForEachFromTheTop(function, object ? base.cast(object) : nullptr);
        }
        function(*this, object);
    }
};

/// All described classes, sorted by their qualified names.
class Classes {
public:
    static std::span<const ClassInfo* const> All();

    /// Finds a class by its short or qualified name. Returns null if there is none, or if several have this short name.
    static const ClassInfo* Find(std::string_view name);

    /// Returns every class that is a T and can be created.
    template<class T> static std::vector<const ClassInfo*> Implementing() {
        std::vector<const ClassInfo*> found;
        for (const ClassInfo* info : All()) {
            if (info->make && info->Is<T>()) found.push_back(info);
        }
        return found;
    }

    /// Adds a class before `main` runs. Each `DESCRIBE` creates one.
    struct Registration {
        explicit Registration(const ClassInfo& (*get)());
        const ClassInfo& (*get)();
        const Registration* next;
    };
};

/// Calls `ClassInfo::ForEachStored` for each described object in a value: the value itself, the elements of a list or
/// map, or what a pointer owns.
template<class T> void ForEachStoredIn(T& value, const ObjectFunction& function) {
    if constexpr (Described<T> && std::is_base_of_v<Object, T>) {
        value.GetClass().ForEachStored(value.Address(), function);
    } else if constexpr (Described<T>) {
        T::Class().ForEachStored(&value, function);
    } else if constexpr (std::ranges::range<T>) {
        for (auto& element : value) ForEachStoredIn(element, function);
    } else if constexpr (requires { value.second; }) {
        ForEachStoredIn(value.second, function);
    } else if (value) {
        ForEachStoredIn(*value, function);
    }
}

}  // namespace Engine
