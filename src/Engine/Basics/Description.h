#pragma once

#include <any>
#include <functional>
#include <memory>
#include <optional>
#include <ranges>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "Engine/Basics/Event.h"
#include "Engine/Basics/JsonForm.h"
#include "Engine/Basics/Object.h"
#include "Engine/Basics/Type.h"

// Run-time descriptions of classes: their bases, injected members, stored members and event handlers. The container,
// the event bus, JSON and the templates all use them.
//
//     class LevelTracker final : public Object, public ISetupable {
//         DESCRIBED(LevelTracker)
//         ProfileManager* _profile = nullptr;
//         int _wins = 0;
//         void OnWin(const LevelEvent& event);
//     };
//
//     DESCRIBE(LevelTracker) {                          // in the source file; also registers the class
//         is.A<ISetupable>();
//         is.Injected<&LevelTracker::_profile>();
//         is.Stored<&LevelTracker::_wins>("Wins");
//         is.On<&LevelTracker::OnWin>(LevelEvent::WIN);
//     }
//
// `is.Callable<&Lamp::TurnOn>("TurnOn")` declares a method that templates can call in their events (see
// `SignalForm.h`).
//
// A plain struct uses DESCRIBED_STRUCT instead of DESCRIBED. A class template is described inside its declaration, with
// DESCRIBED_HERE(Name) { ... }, and is not registered.

namespace Engine {

class Container;
class Arguments;

/// Values that the caller passes to an object that a container creates. Each is used once: for the first constructor
/// parameter, injected member or parameter of an injection method that has exactly its type.
class Arguments {
public:
    Arguments() = default;
    template<class... Values>
        requires(sizeof...(Values) > 0 && !(std::is_same_v<std::remove_cvref_t<Values>, Arguments> || ...))
    explicit Arguments(Values... values) {
        (_values.push_back(std::any(std::move(values))), ...);
    }

    template<class T> std::optional<T> Take() {
        for (auto value = _values.begin(); value != _values.end(); ++value) {
            if (T* found = std::any_cast<T>(&*value)) {
                std::optional<T> taken(std::move(*found));
                _values.erase(value);
                return taken;
            }
        }
        return {};
    }

private:
    std::vector<std::any> _values;
};

/// How an injected member is resolved, besides its type: whether it may be missing, and the ID of its binding.
struct InjectionOptions {
    bool isOptional = false;
    std::string_view id = {};
};
inline constexpr InjectionOptions Optional{.isOptional = true};
constexpr InjectionOptions WithId(std::string_view id) { return {.id = id}; }

/// Marks a class as a service: one instance is created at the start and injected into all objects that ask for it.
///
///     is.Marked(Service{});         // one for the whole program
///     is.Marked(Service{"level"});  // one for each scene whose `SceneContext` has "Services": "level"
struct Service {
    std::string_view scene = {};
};

struct EventHandlerInfo {
    std::string type;
    int priority = 0;
    void (*call)(void* target, const Event& event) = nullptr;
};

/// A function that receives an object and its actual class.
using ObjectFunction = std::function<void(const ClassInfo& info, void* object)>;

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
    size_t size = 0;                            // in bytes
    const std::type_info* inherited = nullptr;  // for tests that look for undeclared bases
    std::string_view name;                      // "LevelTracker"
    std::string qualifiedName;                  // "Core.LevelTracker"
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
    template<class Mark> const Mark* Find() const {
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
};

namespace Detail {

struct ClassRegistration {
    explicit ClassRegistration(const ClassInfo& (*get)());
    const ClassInfo& (*get)();
    ClassRegistration* next;
};

/// Whether a value of this type can contain described objects: directly, in lists and maps, or behind owning pointers.
template<class T> inline constexpr bool HoldsObjects = Described<T>;
template<class T> inline constexpr bool HoldsObjects<const T> = false;
template<class T> inline constexpr bool HoldsObjects<std::shared_ptr<T>> = HoldsObjects<T>;
template<class T> inline constexpr bool HoldsObjects<std::optional<T>> = HoldsObjects<T>;
template<class Key, class T> inline constexpr bool HoldsObjects<std::pair<Key, T>> = HoldsObjects<T>;
template<class T>
    requires(std::ranges::range<T> && !Described<T> && !std::is_same_v<T, JsonTree>)
inline constexpr bool HoldsObjects<T> = HoldsObjects<std::ranges::range_value_t<T>>;

template<class T> void ForEachIn(T& value, const ObjectFunction& function) {
    if constexpr (Described<T> && std::is_base_of_v<Object, T>) {
        value.GetClass().ForEachStored(value.Address(), function);
    } else if constexpr (Described<T>) {
        T::Class().ForEachStored(&value, function);
    } else if constexpr (std::ranges::range<T>) {
        for (auto& element : value) ForEachIn(element, function);
    } else if constexpr (requires { value.second; }) {
        ForEachIn(value.second, function);
    } else if (value) {
        ForEachIn(*value, function);
    }
}

/// Reads arguments: a single value as it is, several from a list.
template<class... Values> void ReadValues(const JsonTree& json, std::tuple<Values...>& values, const JsonMode& mode) {
    constexpr size_t count = sizeof...(Values);
    if constexpr (count == 0) {
        if (!json.is_null()) ThrowUnexpected("no value", json);
    } else if constexpr (count == 1) {
        JsonForm<Values...>::Read(json, std::get<0>(values), mode);
    } else {
        if (!json.is_array() || json.size() != count)
            ThrowUnexpected(("a list of length " + std::to_string(count)).c_str(), json);
        size_t index = 0;
        std::apply([&](Values&... value) { ((ReadElement(value, json[index], mode, index), ++index), ...); }, values);
    }
}

void* ResolveOne(Container& container, Type type, const InjectionOptions& options);
std::vector<void*> ResolveAll(Container& container, Type type);

template<class Member> struct MemberOf;
template<class Class, class Value> struct MemberOf<Value Class::*> {
    using Owner = Class;
    using Type = Value;
};
template<class Class, class Value, class... Parameters> struct MemberOf<Value (Class::*)(Parameters...)> {
    using Owner = Class;
    using Arguments = std::tuple<std::remove_cvref_t<Parameters>...>;
};
template<class Class, class Value, class... Parameters>
struct MemberOf<Value (Class::*)(Parameters...) const> : MemberOf<Value (Class::*)(Parameters...)> {};

template<class T> struct Injected {
    static T Get(Container&, Arguments& arguments, const InjectionOptions& options) {
        if (auto given = arguments.Take<T>()) return std::move(*given);
        if (options.isOptional) return T{};
        throw std::logic_error("Missing argument of type " + std::string(TypeOf<T>()->name));
    }
};
template<class T> struct Injected<T*> {
    static T* Get(Container& container, Arguments& arguments, const InjectionOptions& options) {
        if (const auto given = arguments.Take<T*>()) return *given;
        return static_cast<T*>(ResolveOne(container, TypeOf<T>(), options));
    }
};
template<class T> struct Injected<std::vector<T*>> {
    static std::vector<T*> Get(Container& container, Arguments& arguments, const InjectionOptions&) {
        if (auto given = arguments.Take<std::vector<T*>>()) return std::move(*given);
        std::vector<T*> all;
        for (void* one : ResolveAll(container, TypeOf<T>())) all.push_back(static_cast<T*>(one));
        return all;
    }
};

template<class T, class... Parameters> std::shared_ptr<Object> Make(Container* container, Arguments& arguments) {
    if constexpr (sizeof...(Parameters) == 0) {
        return std::make_shared<T>();
    } else {
        if (!container) throw std::logic_error(std::string(TypeOf<T>()->name) + " can only be created by a container");
        std::tuple<Parameters...> values{Injected<Parameters>::Get(*container, arguments, {})...};  // left to right
        return std::apply([](auto&... value) { return std::make_shared<T>(std::move(value)...); }, values);
    }
}

}  // namespace Detail

/// Creates the description of a class. This is the `is` of the examples above.
template<class T> class Description {
public:
    /// Returns the description that the class's `DESCRIBE` block defines.
    static ClassInfo Read() {
        ClassInfo info;
        T::Describe(Description(info));
        return info;
    }

    explicit Description(ClassInfo& info) : _info(info) {
        info.type = TypeOf<T>();
        info.size = sizeof(T);
        info.inherited = &typeid(T);
        info.name = ShortName(info.type);
        info.qualifiedName = QualifiedName(info.type);
        if constexpr (std::is_base_of_v<Object, T> && std::is_default_constructible_v<T> && !std::is_abstract_v<T>) {
            info.make = &Detail::Make<T>;
        }
    }

    /// Declares a base class or an interface, in the order of the class's own list of bases. Only `Object` and
    /// `IEventListener` may be omitted.
    template<class Base> void A() {
        static_assert(std::is_base_of_v<Base, T> && !std::is_same_v<Base, T>);
        const ClassInfo* described = nullptr;
        if constexpr (Described<Base>) described = &Base::Class();
        _info.bases.push_back({TypeOf<Base>(), described,
                               [](void* object) -> void* { return static_cast<Base*>(static_cast<T*>(object)); }});
    }

    /// Declares the types of the constructor's parameters, which the container provides. Not needed if there are none.
    template<class... Parameters> void MadeFrom() {
        if constexpr (!std::is_abstract_v<T>) _info.make = &Detail::Make<T, Parameters...>;
    }

    /// Declares members that the container fills: `U*` with the only U, `std::vector<U*>` with all of them, and any
    /// other type from the `Arguments`.
    template<auto... Members> void Injected(InjectionOptions options = {}) { (Inject<Members>(options), ...); }

    /// Declares a method that the container calls after filling the members. Its parameters are injected like members.
    template<auto Method> void InjectedBy(InjectionOptions options = {}) {
        _info.injectionMethods.push_back(
            {options, [](void* object, Container& container, Arguments& arguments, const InjectionOptions& options) {
                 CallInjected<Method>(object, container, arguments, options,
                                      static_cast<typename Detail::MemberOf<decltype(Method)>::Arguments*>(nullptr));
             }});
    }

    /// Declares a handler for events of one type. The method takes no parameters, or the event, or the values of the
    /// event's members that are listed here. Members that the event does not have are passed as empty values. A
    /// returned task is not awaited.
    template<auto Method, auto... Members> void On(std::string_view type, int priority = 0) {
        _info.handlers.push_back({std::string(type), priority, &Handle<Method, Members...>});
    }

    /// Declares a member that is read from JSON and written to it under this key.
    template<auto Member, class Form = JsonForm<typename Detail::MemberOf<decltype(Member)>::Type>>
    void Stored(std::string_view key) {
        using Value = typename Detail::MemberOf<decltype(Member)>::Type;
        _info.members.push_back({std::string(key),
                                 [](const void* object, const JsonMode& mode) -> JsonTree {
                                     return Form::Write(static_cast<const T*>(object)->*Member, mode);
                                 },
                                 [](void* object, const JsonTree& json, const JsonMode& mode) {
                                     Form::Read(json, static_cast<T*>(object)->*Member, mode);
                                 },
                                 TypeOf<Value>(),
                                 [](void* object) -> void* { return &(static_cast<T*>(object)->*Member); },
                                 TypeOf<Form>()});
        if constexpr (Detail::HoldsObjects<Value>) {
            _info.members.back().forEach = [](void* object, const ObjectFunction& function) {
                Detail::ForEachIn(static_cast<T*>(object)->*Member, function);
            };
        }
    }

    /// Declares a method that templates can call, with no argument, a single value, or a list of several. A returned
    /// task is not awaited.
    template<auto Method> void Callable(std::string_view name) {
        _info.methods.push_back(
            {name, [](void* object, const JsonTree& json, const JsonMode& mode) -> std::function<void()> {
                 typename Detail::MemberOf<decltype(Method)>::Arguments values;
                 Detail::ReadValues(json, values, mode);
                 return [target = static_cast<T*>(object), values] {
                     std::apply([&](const auto&... value) { static_cast<void>((target->*Method)(value...)); }, values);
                 };
             }});
    }

    /// Declares a `JsonTree` that keeps unknown members of a file, so that saving does not lose the data of a newer
    /// version.
    template<auto Member> void KeepsUnknown() {
        _info.unknownMembers = [](void* object) -> JsonTree& { return static_cast<T*>(object)->*Member; };
    }

    /// Attaches data to the class, which other layers read with `ClassInfo::Find`.
    template<class Mark> void Marked(Mark mark) { _info.marks.push_back(std::move(mark)); }

    /// Sets the name of the class in files, if it differs from its name in the code.
    void Named(std::string_view qualifiedName) { _info.qualifiedName = qualifiedName; }

private:
    template<auto Member> void Inject(InjectionOptions options) {
        using Value = typename Detail::MemberOf<decltype(Member)>::Type;
        _info.injectedMembers.push_back(
            {options, [](void* object, Container& container, Arguments& arguments, const InjectionOptions& options) {
                 static_cast<T*>(object)->*Member = Detail::Injected<Value>::Get(container, arguments, options);
             }});
    }

    template<auto Method, class... Parameters>
    static void CallInjected(void* object, Container& container, Arguments& arguments, const InjectionOptions& options,
                             std::tuple<Parameters...>*) {
        std::tuple<Parameters...> values{Detail::Injected<Parameters>::Get(container, arguments, options)...};
        std::apply([&](auto&... value) { (static_cast<T*>(object)->*Method)(std::move(value)...); }, values);
    }

    template<auto Method, auto... Members> static void Handle(void* target, const Event& event) {
        using Parameters = typename Detail::MemberOf<decltype(Method)>::Arguments;
        T& object = *static_cast<T*>(target);
        if constexpr (sizeof...(Members) > 0) {
            static_cast<void>((object.*Method)(ValueOf<Members>(event)...));
        } else if constexpr (std::tuple_size_v<Parameters> == 0) {
            static_cast<void>((object.*Method)());
        } else {
            static_cast<void>((object.*Method)(dynamic_cast<const std::tuple_element_t<0, Parameters>&>(event)));
        }
    }

    template<auto Member> static auto ValueOf(const Event& event) {
        using Owner = typename Detail::MemberOf<decltype(Member)>::Owner;
        using Value = std::remove_cvref_t<decltype(std::invoke(Member, std::declval<const Owner&>()))>;
        const Owner* owner = dynamic_cast<const Owner*>(&event);
        return owner ? Value(std::invoke(Member, *owner)) : Value{};
    }

    ClassInfo& _info;
};

}  // namespace Engine

#define DESCRIBED_STRUCT(Name)                            \
public:                                                   \
    using DescribedClass = Name;                          \
    static const ::Engine::ClassInfo& Class();            \
                                                          \
private:                                                  \
    friend class ::Engine::Description<Name>;             \
    static void Describe(::Engine::Description<Name> is); \
                                                          \
public:

#define DESCRIBED(Name)                                                      \
public:                                                                      \
    using DescribedClass = Name;                                             \
    static const ::Engine::ClassInfo& Class();                               \
    const ::Engine::ClassInfo& GetClass() const override { return Class(); } \
    void* Address() override { return this; }                                \
                                                                             \
private:                                                                     \
    friend class ::Engine::Description<Name>;                                \
    static void Describe(::Engine::Description<Name> is);

#define ENGINE_JOIN_(a, b) a##b
#define ENGINE_JOIN(a, b) ENGINE_JOIN_(a, b)

#define DESCRIBE(Name)                                                                                          \
    const ::Engine::ClassInfo& Name::Class() {                                                                  \
        static const ::Engine::ClassInfo info = ::Engine::Description<Name>::Read();                            \
        return info;                                                                                            \
    }                                                                                                           \
    static const ::Engine::Detail::ClassRegistration ENGINE_JOIN(classRegistration, __COUNTER__){&Name::Class}; \
    void Name::Describe([[maybe_unused]] ::Engine::Description<Name> is)

#define DESCRIBED_HERE(Name)                                                         \
public:                                                                              \
    using DescribedClass = Name;                                                     \
    static const ::Engine::ClassInfo& Class() {                                      \
        static const ::Engine::ClassInfo info = ::Engine::Description<Name>::Read(); \
        return info;                                                                 \
    }                                                                                \
    const ::Engine::ClassInfo& GetClass() const override { return Class(); }         \
    void* Address() override { return this; }                                        \
                                                                                     \
private:                                                                             \
    friend class ::Engine::Description<Name>;                                        \
    static void Describe([[maybe_unused]] ::Engine::Description<Name> is)
