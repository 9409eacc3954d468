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

// One description for each class: what it is, what is injected, which events it handles, what it stores. The container,
// the event bus, JSON and the templates all read it.
//
//     class LevelTracker final : public Object, public ISetupable {
//         DESCRIBED(LevelTracker)
//         ProfileManager* _profile = nullptr;
//         int _wins = 0;
//         void OnWin(const LevelEvent& event);
//     };
//
//     DESCRIBE(LevelTracker) {                          // in the source file; this registers the class
//         is.A<ISetupable>();
//         is.Injected<&LevelTracker::_profile>();
//         is.Stored<&LevelTracker::_wins>("Wins");
//         is.On<&LevelTracker::OnWin>(LevelEvent::WIN);
//     }
//
// A method that templates may name in their events (see `SignalForm.h`) is `is.Callable<&Lamp::TurnOn>("TurnOn")`.
//
// A plain struct is described the same way, with DESCRIBED_STRUCT in it. A class template describes itself where it is
// declared, with DESCRIBED_HERE(Name) { ... }.

namespace Engine {

class Container;
class Arguments;

/// Values given by hand to an object that a container makes. Each serves the first constructor parameter, injected
/// member or injection method that asks for exactly its type.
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

/// What an injected member says beside its type.
struct InjectionTerms {
    bool isOptional = false;
    std::string_view id = {};
};
inline constexpr InjectionTerms Optional{.isOptional = true};
constexpr InjectionTerms WithId(std::string_view id) { return {.id = id}; }

/// Says in a description that the class is a service: there is one of it, made at the start of the whole run, and
/// whoever names it as an injected member gets it.
///
///     is.Marked(Service{});         // for the whole run
///     is.Marked(Service{"level"});  // for each scene whose context has "Services": "level"
struct Service {
    std::string_view scene = {};
};

struct EventHandlerInfo {
    std::string type;
    int priority = 0;
    void (*call)(void* target, const Event& event) = nullptr;
};

/// Gets an object, and its class as it really is.
using ObjectFunction = std::function<void(const ClassInfo& info, void* object)>;

struct MemberInfo {
    std::string key;
    JsonTree (*write)(const void* object, const JsonMode& mode) = nullptr;
    void (*read)(void* object, const JsonTree& json, const JsonMode& mode) = nullptr;
    Type type = nullptr;
    void* (*address)(void* object) = nullptr;                                 // for those who change it often
    Type form = nullptr;                                                      // what reads and writes it
    void (*forEach)(void* object, const ObjectFunction& function) = nullptr;  // none where no objects can be in it
};

/// A method that templates may name. `bind` reads the values to call it with and gives the call.
struct MethodInfo {
    std::string_view name;
    std::function<void()> (*bind)(void* object, const JsonTree& values, const JsonMode& mode) = nullptr;
};

/// A class as its description tells it.
class ClassInfo {
public:
    struct Base {
        Type type;
        const ClassInfo* info;  // none for an interface without a description
        void* (*cast)(void* object);
    };
    struct Injection {
        InjectionTerms terms;
        void (*inject)(void* object, Container& container, Arguments& arguments, const InjectionTerms& terms);
    };

    Type type = nullptr;
    size_t size = 0;                            // in bytes
    const std::type_info* inherited = nullptr;  // what the compiler knows of its bases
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
    std::shared_ptr<Object> (*make)(Container* container, Arguments& arguments) = nullptr;  // none for abstract classes

    /// An object that needs nothing of a container.
    std::shared_ptr<Object> New() const;

    bool Is(Type other) const;
    template<class T> bool Is() const { return Is(TypeOf<T>()); }

    /// The object of this class as one of its bases or interfaces, or null.
    void* Cast(void* object, Type to) const;

    /// Every interface and base that the descriptions of the class and its bases name, without the class itself.
    std::vector<Type> AllBases() const;

    /// The stored member of this name, of the class or its bases, with the part of the object that has it. An exact
    /// name wins over one that differs in its capitals.
    struct FoundMember {
        const MemberInfo* info = nullptr;
        void* owner = nullptr;
        explicit operator bool() const { return info; }
    };
    FoundMember FindMember(std::string_view key, void* object) const;

    /// Calls the function for an object of this class and for all described ones that are stored in it, however deep.
    /// Each comes before those that it holds.
    void ForEachStored(void* object, const ObjectFunction& function) const;

    /// The object's method of this name, of the class or its bases, called with these values; nothing without it.
    std::function<void()> BindMethod(std::string_view name, void* object, const JsonTree& values,
                                     const JsonMode& mode) const;

    /// Where the object keeps the members of a file that nobody knows, or null.
    JsonTree* UnknownMembers(void* object) const;

    /// The class's own mark of this type, or null. Marks carry what upper floors need to know of a class.
    template<class Mark> const Mark* Find() const {
        for (const std::any& mark : marks) {
            if (const Mark* found = std::any_cast<Mark>(&mark)) return found;
        }
        return nullptr;
    }

    /// Calls the function for this class and its described bases, the topmost first.
    template<class Function> void ForEachFromTheTop(const Function& function, void* object) const {
        for (const Base& base : bases) {
            if (base.info) base.info->ForEachFromTheTop(function, object ? base.cast(object) : nullptr);
        }
        function(*this, object);
    }
};

/// All described classes, in an order that stays the same from run to run.
class Classes {
public:
    static std::span<const ClassInfo* const> All();

    /// By short or qualified name; null when there is none. Two classes of one short name need the qualified one.
    static const ClassInfo* Find(std::string_view name);

    /// Every class that can be made and is a T.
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

/// Whether described objects may be in a value: in lists and maps, and behind pointers that own them.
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

/// One value as it is, several as a list.
template<class... Values> void ReadValues(const JsonTree& json, std::tuple<Values...>& values, const JsonMode& mode) {
    constexpr size_t count = sizeof...(Values);
    if constexpr (count == 0) {
        if (!json.is_null()) ThrowUnexpected("no value", json);
    } else if constexpr (count == 1) {
        JsonForm<Values...>::Read(json, std::get<0>(values), mode);
    } else {
        if (!json.is_array() || json.size() != count)
            ThrowUnexpected(("a list of " + std::to_string(count)).c_str(), json);
        size_t index = 0;
        std::apply([&](Values&... value) { ((ReadElement(value, json[index], mode, index), ++index), ...); }, values);
    }
}

void* ResolveOne(Container& container, Type type, const InjectionTerms& terms);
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
    static T Get(Container&, Arguments& arguments, const InjectionTerms& terms) {
        if (auto given = arguments.Take<T>()) return std::move(*given);
        if (terms.isOptional) return T{};
        throw std::logic_error("Nobody gave a value of the type " + std::string(TypeOf<T>()->name));
    }
};
template<class T> struct Injected<T*> {
    static T* Get(Container& container, Arguments& arguments, const InjectionTerms& terms) {
        if (const auto given = arguments.Take<T*>()) return *given;
        return static_cast<T*>(ResolveOne(container, TypeOf<T>(), terms));
    }
};
template<class T> struct Injected<std::vector<T*>> {
    static std::vector<T*> Get(Container& container, Arguments& arguments, const InjectionTerms&) {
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
        if (!container) throw std::logic_error(std::string(TypeOf<T>()->name) + " can only be made by a container");
        std::tuple<Parameters...> values{Injected<Parameters>::Get(*container, arguments, {})...};  // in this order
        return std::apply([](auto&... value) { return std::make_shared<T>(std::move(value)...); }, values);
    }
}

}  // namespace Detail

/// Writes a class's description; `is` in the examples above.
template<class T> class Description {
public:
    /// What the class says of itself.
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

    /// Names a base class or an interface. Bases come first, in the order of the class's own list. Only `Object` and
    /// `IEventListener` go without saying.
    template<class Base> void A() {
        static_assert(std::is_base_of_v<Base, T> && !std::is_same_v<Base, T>);
        const ClassInfo* described = nullptr;
        if constexpr (Described<Base>) described = &Base::Class();
        _info.bases.push_back({TypeOf<Base>(), described,
                               [](void* object) -> void* { return static_cast<Base*>(static_cast<T*>(object)); }});
    }

    /// The constructor's parameters; only needed when it has some.
    template<class... Parameters> void MadeFrom() {
        if constexpr (!std::is_abstract_v<T>) _info.make = &Detail::Make<T, Parameters...>;
    }

    /// Members that the container fills: `U*` with the one U, `std::vector<U*>` with all of them.
    template<auto... Members> void Injected(InjectionTerms terms = {}) { (Inject<Members>(terms), ...); }

    /// A method that the container calls, with what it asks for, once the members are filled.
    template<auto Method> void InjectedBy(InjectionTerms terms = {}) {
        _info.injectionMethods.push_back(
            {terms, [](void* object, Container& container, Arguments& arguments, const InjectionTerms& terms) {
                 CallInjected<Method>(object, container, arguments, terms,
                                      static_cast<typename Detail::MemberOf<decltype(Method)>::Arguments*>(nullptr));
             }});
    }

    /// Handles events of one type. The method takes nothing, or the event of its class, or the values of the event's
    /// members that are named here; an event without them gives empty values. What it returns is not waited for.
    template<auto Method, auto... Members> void On(std::string_view type, int priority = 0) {
        _info.handlers.push_back({std::string(type), priority, &Handle<Method, Members...>});
    }

    /// A member that files hold under this key.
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

    /// A method that templates may name, with the values that they give: none, one, or a list. What it returns is not
    /// waited for.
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

    /// A `JsonTree` that keeps the members of a file that nobody knows, to write them again: those of a newer version.
    template<auto Member> void KeepsUnknown() {
        _info.unknownMembers = [](void* object) -> JsonTree& { return static_cast<T*>(object)->*Member; };
    }

    /// Says something that only an upper floor understands.
    template<class Mark> void Marked(Mark mark) { _info.marks.push_back(std::move(mark)); }

    /// The name under which files know the class, where it differs from its name in the code.
    void Named(std::string_view qualifiedName) { _info.qualifiedName = qualifiedName; }

private:
    template<auto Member> void Inject(InjectionTerms terms) {
        using Value = typename Detail::MemberOf<decltype(Member)>::Type;
        _info.injectedMembers.push_back(
            {terms, [](void* object, Container& container, Arguments& arguments, const InjectionTerms& terms) {
                 static_cast<T*>(object)->*Member = Detail::Injected<Value>::Get(container, arguments, terms);
             }});
    }

    template<auto Method, class... Parameters>
    static void CallInjected(void* object, Container& container, Arguments& arguments, const InjectionTerms& terms,
                             std::tuple<Parameters...>*) {
        std::tuple<Parameters...> values{Detail::Injected<Parameters>::Get(container, arguments, terms)...};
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
