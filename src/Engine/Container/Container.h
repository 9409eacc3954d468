#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "Engine/Basics/Description.h"
#include "Engine/Basics/EventDispatcher.h"

namespace Engine {

/// Optional interfaces of bound objects, whose methods the container calls.
class IInitializable {
public:
    virtual ~IInitializable() = default;
    virtual void Initialize() = 0;  ///< once, by `Container::Build`
};
class ITickable {
public:
    virtual ~ITickable() = default;
    virtual void Tick() = 0;  ///< every frame, in `Phase::Update`
};
class ILateTickable {
public:
    virtual ~ILateTickable() = default;
    virtual void LateTick() = 0;  ///< every frame, in `Phase::LateUpdate`
};
class IDisposable {
public:
    virtual ~IDisposable() = default;
    virtual void Dispose() = 0;  ///< once, by `Container::Dispose`
};
class ILateDisposable {
public:
    virtual ~ILateDisposable() = default;
    virtual void LateDispose() = 0;  ///< after `Dispose` of all objects
};

/// A container for dependency injection. It creates objects, keeps single instances, and fills the injected members
/// that classes declare in their descriptions.
///
/// One root container lives as long as the program, and each `SceneContext` has a child of it. A child asks its parent
/// for types that it has not bound itself. A list of all objects of an interface begins with those of the parent.
///
///     container.Bind<ProfileManager>();                       // as its class and all bases, created on first use
///     container.Bind<ProfileManager>().Eagerly().With(path);  // created by `Build`, with a constructor argument
///     container.BindInstance(config).Named("kitchen");
///     auto window = container.Make<WinWindow>(level);         // injected, but not kept
class Container final : public std::enable_shared_from_this<Container> {
    struct Binding;

public:
    /// Adds options to a binding. The binding itself exists as soon as `Bind` has been called.
    class Binder {
    public:
        Binder& AsInterfaces();                   ///< only as its bases and interfaces
        template<class Interface> Binder& As() {  ///< only as this type; may be repeated
            return As(TypeOf<Interface>());
        }
        Binder& As(Type type);
        Binder& Named(std::string id);
        Binder& IfMissing();  ///< has no effect for types that are already bound with the same ID
        Binder& Eagerly();
        template<class Consumer> Binder& OnlyFor() {  ///< injects it into no other class; may be repeated
            return OnlyFor(TypeOf<Consumer>());
        }
        template<class... Values> Binder& With(Values... values) { return Given(Arguments(std::move(values)...)); }
        Binder& From(std::function<std::shared_ptr<Object>(Container&)> factory);

    private:
        friend class Container;
        explicit Binder(Binding& binding) : _binding(binding) {}
        Binder& OnlyFor(Type consumer);
        Binder& Given(Arguments arguments);
        Binding& _binding;
    };

    static std::shared_ptr<Container> Create(std::shared_ptr<Container> parent = nullptr);
    ~Container();
    Container(const Container&) = delete;
    Container& operator=(const Container&) = delete;

    // ---- Binding: before `Build`, or later for objects that are created on first use ----

    template<class T> Binder Bind() { return Bind(ClassOf<T>()); }
    Binder Bind(const ClassInfo& info);
    Binder BindInstance(std::shared_ptr<Object> instance);

    /// Binds an object that the container neither owns nor injects, like a fake in a test.
    template<class Interface> void BindExternal(Interface& instance, std::string id = {}) {
        BindExternal(TypeOf<Interface>(), &instance, std::move(id));
    }

    /// Binds every class that implements the interface, each as a single instance.
    template<class Interface> void BindAll() {
        for (const ClassInfo* info : Classes::Implementing<Interface>()) Bind(*info);
    }

    /// Binds every class that is marked as a `Service` of this scene, or by default of the whole program.
    void BindServices(std::string_view scene = {});

    /// Creates all eager objects and all that implement `IInitializable`, `ITickable` or `ILateTickable`. Then calls
    /// `Initialize` in the order of binding.
    void Build();

    void Tick();
    void LateTick();

    /// Calls `Dispose` and `LateDispose`, each in reverse order of binding, and removes the event handlers. The objects
    /// exist until the last running task of any of them is complete.
    void Dispose();

    // ---- Use ----

    template<class T> T& Resolve(std::string_view id = {}) {
        return *static_cast<T*>(Resolve(TypeOf<T>(), {.id = id}, nullptr));
    }
    template<class T> T* TryResolve(std::string_view id = {}) {
        return static_cast<T*>(Resolve(TypeOf<T>(), {.isOptional = true, .id = id}, nullptr));
    }
    template<class T> std::vector<T*> ResolveAll() {
        std::vector<T*> all;
        for (void* object : ResolveAll(TypeOf<T>(), nullptr)) all.push_back(static_cast<T*>(object));
        return all;
    }

    /// Creates and injects an object that the container does not keep.
    template<class T, class... Values> std::shared_ptr<T> Make(Values... values) {
        return std::static_pointer_cast<T>(Make(ClassOf<T>(), Arguments(std::move(values)...)));
    }
    /// The same for a class that is only known at run time.
    std::shared_ptr<Object> Make(const ClassInfo& info, Arguments arguments = {});

    /// Fills an object's members, calls its injection methods and registers its event handlers. Calling it again
    /// repeats only the first two.
    void Inject(Object& object) { Inject(object, Arguments()); }
    void Inject(Object& object, Arguments&& arguments) { Inject(object, arguments); }

    EventDispatcher& Dispatcher() const { return *_dispatcher; }
    Container* Parent() const { return _parent.get(); }

private:
    friend void* Detail::ResolveOne(Container&, Type, const InjectionOptions&);
    friend std::vector<void*> Detail::ResolveAll(Container&, Type);

    explicit Container(std::shared_ptr<Container> parent);
    void BindExternal(Type type, void* instance, std::string id);
    void* Resolve(Type type, const InjectionOptions& options, Type consumer);
    std::vector<void*> ResolveAll(Type type, Type consumer);
    std::vector<Binding*> Find(Type type, std::string_view id, Type consumer);
    void* Get(Binding& binding, Type type);
    std::shared_ptr<Object> MakeInstance(Binding& binding);
    void Inject(Object& object, Arguments& arguments);
    template<class Hook> std::vector<Hook*> FindHooks();

    std::shared_ptr<Container> _parent;
    EventDispatcher* _dispatcher = nullptr;
    std::deque<Binding> _bindings;
    std::unordered_map<Type, std::vector<Binding*>> _index;
    size_t _indexed = 0;                            // number of bindings that are in the index
    std::vector<std::shared_ptr<Object>> _created;  // in order of creation; destroyed in reverse order
    std::vector<std::pair<std::weak_ptr<Object>, const EventHandlerInfo*>> _handlers;
    std::vector<Type> _consumers;  // classes that are being injected, the innermost last
    std::vector<ITickable*> _tickables;
    std::vector<ILateTickable*> _lateTickables;
    bool _isDisposed = false;
};

}  // namespace Engine
