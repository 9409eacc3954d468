#pragma once

#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "Engine/Basics/ClassInfo.h"
#include "Engine/Basics/DescriptionDetails.h"

// Run-time descriptions of classes: their bases, injected members, stored members and event handlers. The container,
// the event bus, JSON and the templates all use them.
//
//     class PlayerProfileWidget final : public Component {
//         DESCRIBED(PlayerProfileWidget)
//         ProfileManager* _profile = nullptr;
//         Link<Label> _nickname;
//         void UpdateNickname();
//     };
//
//     DESCRIBE(PlayerProfileWidget) {                   // in the source file
//         is.A<Component>();
//         is.Injected<&PlayerProfileWidget::_profile>();
//         is.Stored<&PlayerProfileWidget::_nickname>("Nickname");
//         is.On<&PlayerProfileWidget::UpdateNickname>(PlayerProfileEvent::NICKNAME_CHANGED);
//     }
//
// A class of which the game needs one instance also has `is.Marked(Service{})`, and can then be injected into others.
//
// `Description` lists everything that can be written with `is`. `ClassInfo.h` reads the descriptions at run time.

/// Declares that a class has a description. The class must be derived from `Object`. Members after the macro are
/// private.
#define DESCRIBED(Name)                        \
    ENGINE_DESCRIBED_OBJECT                    \
    static const ::Engine::ClassInfo& Class(); \
    ENGINE_DESCRIBED(Name);

/// Declares that a plain struct has a description. Members after the macro are public.
#define DESCRIBED_STRUCT(Name)                 \
public:                                        \
    static const ::Engine::ClassInfo& Class(); \
    ENGINE_DESCRIBED(Name);                    \
                                               \
public:

/// Describes a class and registers it in `Classes`.
#define DESCRIBE(Name)                                                                                      \
    const ::Engine::ClassInfo& Name::Class() { return ::Engine::Description<Name>::Read(); }                \
    static const ::Engine::Classes::Registration ENGINE_JOIN(classRegistration, __COUNTER__){&Name::Class}; \
    void Name::Describe([[maybe_unused]] ::Engine::Description<Name> is)

/// Describes a class template inside its declaration: `DESCRIBED_HERE(ListView) { is.A<...>(); }`. It is not
/// registered.
#define DESCRIBED_HERE(Name)                                                                  \
    ENGINE_DESCRIBED_OBJECT                                                                   \
    static const ::Engine::ClassInfo& Class() { return ::Engine::Description<Name>::Read(); } \
    ENGINE_DESCRIBED(Name)

namespace Engine {

/// Describes a class. This is the `is` of the example above.
template<class T> class Description {
public:
    /// Declares a base class or an interface, in the order of the class's own list of bases. Only `Object` and
    /// `IEventListener` may be omitted.
    template<class Base> void A() {
        static_assert(std::is_base_of_v<Base, T> && !std::is_same_v<Base, T>);
        const ClassInfo* described = nullptr;
        if constexpr (Described<Base>) described = &Base::Class();
        _info.bases.push_back({TypeOf<Base>(), described, &Detail::CastToBase<T, Base>});
    }

    /// Declares members that the container fills: `U*` with the only service or other bound object that is a U,
    /// `std::vector<U*>` with all of them, and any other type with a value that was passed to `Container::Make`.
    /// Options are `Optional` and `WithId("kitchen")`.
    template<auto... Members> void Injected(InjectionOptions options = {}) {
        (_info.injectedMembers.push_back({options, &Detail::InjectMember<T, Members>}), ...);
    }

    /// Declares a method that the container calls after filling the members. Its parameters are injected like members.
    template<auto Method> void InjectedBy(InjectionOptions options = {}) {
        _info.injectionMethods.push_back({options, &Detail::CallInjected<T, Method>});
    }

    /// Declares the types of the constructor's parameters, which the container provides. Not needed if there are none.
    template<class... Parameters> void MadeFrom() {
        if constexpr (!std::is_abstract_v<T>) _info.make = &Detail::Make<T, Parameters...>;
    }

    /// Declares a handler for events of one type. The method takes no parameters, or the event, or the values of the
    /// event's members that are listed here. Members that the event does not have are passed as empty values. A
    /// returned task is not awaited.
    template<auto Method, auto... Members> void On(std::string_view type, int priority = 0) {
        _info.handlers.push_back({std::string(type), priority, &Detail::HandleEvent<T, Method, Members...>});
    }

    /// Declares a member that is read from JSON and written to it under this key.
    template<auto Member, class Form = JsonForm<Detail::TypeOfMember<Member>>> void Stored(std::string_view key) {
        _info.members.push_back(Detail::DescribeMember<T, Member, Form>(key));
    }

    /// Declares a `JsonTree` that keeps unknown members of a file, so that saving does not lose the data of a newer
    /// version.
    template<auto Member> void KeepsUnknown() { _info.unknownMembers = &Detail::GetTree<T, Member>; }

    /// Declares a method that templates can call in their events (see `SignalForm.h`), with no argument, a single
    /// value, or a list of several. A returned task is not awaited.
    template<auto Method> void Callable(std::string_view name) {
        _info.methods.push_back({name, &Detail::BindCall<T, Method>});
    }

    /// Attaches data to the class, such as `Service{}`. Other layers read it with `ClassInfo::FindMark`.
    template<class Mark> void Marked(Mark mark) { _info.marks.push_back(std::move(mark)); }

    /// Sets the name of the class in files, if it differs from its name in the code.
    void Named(std::string_view qualifiedName) { _info.qualifiedName = qualifiedName; }

    /// Returns the description that the class's `DESCRIBE` block defines.
    static const ClassInfo& Read() {
        static const ClassInfo info = [] {
            ClassInfo described;
            T::Describe(Description(described));
            return described;
        }();
        return info;
    }

private:
    explicit Description(ClassInfo& info) : _info(info) {
        info.type = TypeOf<T>();
        info.size = sizeof(T);
        info.typeInfo = &typeid(T);
        info.name = ShortName(info.type);
        info.qualifiedName = QualifiedName(info.type);
        if constexpr (std::is_base_of_v<Object, T> && std::is_default_constructible_v<T> && !std::is_abstract_v<T>) {
            info.make = &Detail::Make<T>;
        }
    }

    ClassInfo& _info;
};

/// Marks a class as a service: one instance is created at the start and injected into all objects that ask for it.
///
///     is.Marked(Service{});         // one for the whole program
///     is.Marked(Service{"level"});  // one for each scene whose `SceneContext` has "Services": "level"
struct Service {
    std::string_view scene = {};
};

}  // namespace Engine
