/*
 * Turns member pointers known at compile time into functions that take a `void*`, so that code
 * which does not know the class can work with its objects. `MemberOf` takes a member pointer
 * apart, and the other templates build on the types it yields. Injection looks in the passed
 * arguments first and then asks the container, event handlers pick their values out of the event,
 * and callable methods are bound to values read from JSON. The casts back from `void*` check
 * nothing, so a pointer to another type is undefined behaviour.
 */
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <ranges>
#include <stdexcept>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "Engine/Basics/ClassInfo.h"

// The functions that `Description` stores in a `ClassInfo`. T is the described class, and `object` points to a T.

namespace Engine::Detail {

// Has no definition, so that anything but a member pointer fails to compile.
template<class Member> struct MemberOf;
template<class Class, class Value> struct MemberOf<Value Class::*> {
    using Owner = Class;
    using Type = Value;
};
// Arguments drop const and references, so that the tuple owns its values: `void (const
// std::string&, int)` gives `std::tuple<std::string, int>`.
template<class Class, class Value, class... Parameters> struct MemberOf<Value (Class::*)(Parameters...)> {
    using Owner = Class;
    using Arguments = std::tuple<std::remove_cvref_t<Parameters>...>;
};
template<class Class, class Value, class... Parameters>
struct MemberOf<Value (Class::*)(Parameters...) const> : MemberOf<Value (Class::*)(Parameters...)> {};

template<auto Member> using TypeOfMember = typename MemberOf<decltype(Member)>::Type;
template<auto Method> using ArgumentsOf = typename MemberOf<decltype(Method)>::Arguments;

// ---- Base classes ----

template<class T, class Base> void* CastToBase(void* object) { return static_cast<Base*>(static_cast<T*>(object)); }

// ---- Injection ----

void* ResolveOne(Container& container, Type type, const InjectionOptions& options);
std::vector<void*> ResolveAll(Container& container, Type type);

/// Gets the value of an injected member or parameter from the arguments or the container.
template<class Value> struct Injected {
    // A passed argument wins even if the value is optional. The check for `isOptional` happens at
    // run time, so every Value needs a default constructor.
    static Value Get(Container&, Arguments& arguments, const InjectionOptions& options) {
        if (auto given = arguments.Take<Value>()) return std::move(*given);
        if (options.isOptional) return Value{};
        throw std::logic_error("Missing argument of type " + std::string(TypeOf<Value>()->name));
    }
};
template<class Value> struct Injected<Value*> {
    static Value* Get(Container& container, Arguments& arguments, const InjectionOptions& options) {
        if (const auto given = arguments.Take<Value*>()) return *given;
        // A cast from `void*` does not adjust the address, so `ResolveOne` must return the address
        // of the Value part of the object, not of the whole object.
        return static_cast<Value*>(ResolveOne(container, TypeOf<Value>(), options));
    }
};
template<class Value> struct Injected<std::vector<Value*>> {
    // A passed list replaces the container's objects; the two are not merged.
    static std::vector<Value*> Get(Container& container, Arguments& arguments, const InjectionOptions&) {
        if (auto given = arguments.Take<std::vector<Value*>>()) return std::move(*given);
        std::vector<Value*> all;
        for (void* object : ResolveAll(container, TypeOf<Value>())) all.push_back(static_cast<Value*>(object));
        return all;
    }
};
/// The values of several parameters, from left to right.
template<class... Values> struct Injected<std::tuple<Values...>> {
    static std::tuple<Values...> Get(Container& container, Arguments& arguments, const InjectionOptions& options) {
        // The braces guarantee evaluation from left to right, which parentheses would not. The
        // order matters because all the calls share one `arguments`.
        return std::tuple<Values...>{Injected<Values>::Get(container, arguments, options)...};
    }
};

template<class T, class... Parameters> std::shared_ptr<Object> Make(Container* container, Arguments& arguments) {
    // Without parameters the container is not used and may be null.
    if constexpr (sizeof...(Parameters) == 0) {
        return std::make_shared<T>();
    } else {
        if (!container) throw std::logic_error(std::string(TypeOf<T>()->name) + " can only be created by a container");
        auto values = Injected<std::tuple<Parameters...>>::Get(*container, arguments, {});
        // The tuple is used only once, so its values are moved into the constructor.
        return std::apply([](auto&... value) { return std::make_shared<T>(std::move(value)...); }, values);
    }
}

template<class T, auto Member>
void InjectMember(void* object, Container& container, Arguments& arguments, const InjectionOptions& options) {
    static_cast<T*>(object)->*Member = Injected<TypeOfMember<Member>>::Get(container, arguments, options);
}

// The same options apply to all parameters of the method. The values live in a local tuple, so the
// method must not keep references to them.
template<class T, auto Method>
void CallInjected(void* object, Container& container, Arguments& arguments, const InjectionOptions& options) {
    auto values = Injected<ArgumentsOf<Method>>::Get(container, arguments, options);
    std::apply([&](auto&... value) { (static_cast<T*>(object)->*Method)(std::move(value)...); }, values);
}

// ---- Event handlers ----

/// Returns the value of an event's member, or an empty value if the event does not have this member.
template<auto Member> auto ValueOf(const Event& event) {
    using Owner = typename MemberOf<decltype(Member)>::Owner;
    using Value = std::remove_cvref_t<decltype(std::invoke(Member, std::declval<const Owner&>()))>;
    // Gives null if the event is of another class, which selects the empty value below.
    const Owner* owner = dynamic_cast<const Owner*>(&event);
    return owner ? Value(std::invoke(Member, *owner)) : Value{};
}

// Listed members take precedence: with `On<&T::Show, &E::count>`, `Show` receives the count. With
// none listed, the method's own parameters decide whether it gets the event or nothing.
template<class T, auto Method, auto... Members> void HandleEvent(void* object, const Event& event) {
    using Parameters = ArgumentsOf<Method>;
    T& target = *static_cast<T*>(object);
    if constexpr (sizeof...(Members) > 0) {
        static_cast<void>((target.*Method)(ValueOf<Members>(event)...));
    } else if constexpr (std::tuple_size_v<Parameters> == 0) {
        static_cast<void>((target.*Method)());
    } else {
        // The cast to a reference throws `std::bad_cast` if an event of this type has another
        // class. `EventDispatcher::Dispatch` logs that and goes on.
        static_cast<void>((target.*Method)(dynamic_cast<const std::tuple_element_t<0, Parameters>&>(event)));
    }
}

// ---- Stored members ----

/// Whether a value of this type can contain described objects: directly, in lists and maps, or behind owning pointers.
template<class Value> inline constexpr bool HoldsObjects = Described<Value>;
// Stops the search at constant values, so a `std::shared_ptr<const X>` does not count as holding
// objects.
template<class Value> inline constexpr bool HoldsObjects<const Value> = false;
template<class Value> inline constexpr bool HoldsObjects<std::shared_ptr<Value>> = HoldsObjects<Value>;
template<class Value> inline constexpr bool HoldsObjects<std::optional<Value>> = HoldsObjects<Value>;
// Only the second half counts. A `std::map<std::string, std::shared_ptr<X>>` is a range of pairs,
// so the search goes from the map to the pair, to the pointer and to X.
template<class Key, class Value> inline constexpr bool HoldsObjects<std::pair<Key, Value>> = HoldsObjects<Value>;
// A described class that is also a range counts as an object itself. `JsonTree` is excluded
// because its elements are JSON trees again, and the recursion would not end.
template<class Value>
    requires(std::ranges::range<Value> && !Described<Value> && !std::is_same_v<Value, JsonTree>)
inline constexpr bool HoldsObjects<Value> = HoldsObjects<std::ranges::range_value_t<Value>>;

template<class T, auto Member, class Form> MemberInfo DescribeMember(std::string_view key) {
    using Value = TypeOfMember<Member>;
    // The lambdas capture nothing: T, Member and Form are fixed by the template, and the object
    // arrives with each call.
    MemberInfo info{
        .key = std::string(key),
        .write = [](const void* object, const JsonMode& mode) -> JsonTree {
            return Form::Write(static_cast<const T*>(object)->*Member, mode);
        },
        .read = [](void* object, const JsonTree& json,
                   const JsonMode& mode) { Form::Read(json, static_cast<T*>(object)->*Member, mode); },
        .type = TypeOf<Value>(),
        .address = [](void* object) -> void* { return &(static_cast<T*>(object)->*Member); },
        .form = TypeOf<Form>(),
    };
    // `forEach` is set only for members that can hold objects, so check it before calling.
    if constexpr (HoldsObjects<Value>) {
        info.forEach = [](void* object, const ObjectFunction& function) {
            ForEachStoredIn(static_cast<T*>(object)->*Member, function);
        };
    }
    return info;
}

// Returns a reference into the object, so changes to the tree change the object. The member must
// be a `JsonTree` itself.
template<class T, auto Member> JsonTree& GetTree(void* object) { return static_cast<T*>(object)->*Member; }

// ---- Callable methods ----

/// Reads arguments: a single value as it is, several from a list.
template<class... Values> void ReadValues(const JsonTree& json, std::tuple<Values...>& values, const JsonMode& mode) {
    constexpr size_t count = sizeof...(Values);
    if constexpr (count == 0) {
        if (!json.is_null()) ThrowUnexpected("no value", json);
    } else if constexpr (count == 1) {
        // A single parameter gets the whole value, even a list: `[1, 2]` fills one
        // `std::vector<int>`, but with two `int` parameters it is split below.
        JsonForm<Values...>::Read(json, std::get<0>(values), mode);
    } else {
        if (!json.is_array() || json.size() != count)
            ThrowUnexpected(("a list of length " + std::to_string(count)).c_str(), json);
        size_t index = 0;
        std::apply([&](Values&... value) { ((ReadElement(value, json[index], mode, index), ++index), ...); }, values);
    }
}

// Arguments are read now, so unsuitable JSON fails while binding and not at the call. The returned
// function keeps a copy of the values and passes the same ones each time. It holds only a plain
// pointer to the object, which must outlive it.
template<class T, auto Method>
std::function<void()> BindCall(void* object, const JsonTree& json, const JsonMode& mode) {
    ArgumentsOf<Method> values;
    ReadValues(json, values, mode);
    return [target = static_cast<T*>(object), values] {
        std::apply([&](const auto&... value) { static_cast<void>((target->*Method)(value...)); }, values);
    };
}

}  // namespace Engine::Detail

// ---- Parts of the macros ----

#define ENGINE_DESCRIBED_OBJECT                                              \
public:                                                                      \
    const ::Engine::ClassInfo& GetClass() const override { return Class(); } \
    void* Address() override { return this; }

// Ends without a semicolon, so that `DESCRIBED` can finish a declaration and `DESCRIBED_HERE` can
// be followed by a body. `Description` is a friend because it calls the private `Describe`.
#define ENGINE_DESCRIBED(Name)                \
    using DescribedClass = Name;              \
                                              \
private:                                      \
    friend class ::Engine::Description<Name>; \
    static void Describe([[maybe_unused]] ::Engine::Description<Name> is)

// Two steps are needed because `##` does not expand its operands. The outer macro first turns
// `__COUNTER__` into a number such as 7, and this one then forms `classRegistration7`.
#define ENGINE_JOIN_(a, b) a##b
#define ENGINE_JOIN(a, b) ENGINE_JOIN_(a, b)
