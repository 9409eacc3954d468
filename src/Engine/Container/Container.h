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

/// What a container calls on the objects it binds. All of them are optional.
class IInitializable {
public:
    virtual ~IInitializable() = default;
    virtual void Initialize() = 0;  ///< once, when the container is built
};
class ITickable {
public:
    virtual ~ITickable() = default;
    virtual void Tick() = 0;  ///< every frame, with the updates
};
class ILateTickable {
public:
    virtual ~ILateTickable() = default;
    virtual void LateTick() = 0;  ///< every frame, with the late updates
};
class IDisposable {
public:
    virtual ~IDisposable() = default;
    virtual void Dispose() = 0;  ///< when the container is disposed
};
class ILateDisposable {
public:
    virtual ~ILateDisposable() = default;
    virtual void LateDispose() = 0;  ///< after everybody's `Dispose`
};

/// Makes objects, keeps the single ones, and gives every object what its description asks for.
///
/// One container lives for the whole run, and each scene context has a child of it. What a child does not know its
/// parent does; "all of an interface" are the parent's first, then the child's.
///
///     container.Bind<ProfileManager>();                       // under itself and its interfaces, made at first use
///     container.Bind<ProfileManager>().Eagerly().With(path);  // made with the container, with a constructor argument
///     container.BindInstance(config).Named("kitchen");
///     auto window = container.Make<WinWindow>(level);         // not kept, but injected
class Container final : public std::enable_shared_from_this<Container> {
    struct Binding;

public:
    /// Says more about a binding. A binding stands from the moment it was begun.
    class Binder {
    public:
        Binder& AsInterfaces();
        template<class Interface> Binder& As() {  ///< under this type alone; may be repeated
            return As(TypeOf<Interface>());
        }
        Binder& As(Type type);
        Binder& Named(std::string id);
        Binder& IfMissing();  ///< steps back where an earlier binding has the same type and id
        Binder& Eagerly();
        template<class Consumer> Binder& OnlyFor() {  ///< nobody else gets it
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

    // ---- Binding: before the container is built, or later for what is made at first use ----

    template<class T> Binder Bind() { return Bind(ClassOf<T>()); }
    Binder Bind(const ClassInfo& info);
    Binder BindInstance(std::shared_ptr<Object> instance);

    /// Something that others own and that needs no injection, like a fake in a test.
    template<class Interface> void BindExternal(Interface& instance, std::string id = {}) {
        BindExternal(TypeOf<Interface>(), &instance, std::move(id));
    }

    /// Every class that implements the interface, each as a single instance.
    template<class Interface> void BindAll() {
        for (const ClassInfo* info : Classes::Implementing<Interface>()) Bind(*info);
    }

    /// Every class that is marked as a service of this scene, or of the whole run.
    void BindServices(std::string_view scene = {});

    /// Makes the eager instances and everything with hooks, then calls `Initialize` in the order of binding.
    void Build();

    void Tick();
    void LateTick();

    /// Calls the disposal hooks and removes the event handlers. The objects stay until the last task of any has ended.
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
        for (void* one : ResolveAll(TypeOf<T>(), nullptr)) all.push_back(static_cast<T*>(one));
        return all;
    }

    /// Makes and injects an object that the container does not keep.
    template<class T, class... Values> std::shared_ptr<T> Make(Values... values) {
        return std::static_pointer_cast<T>(Make(ClassOf<T>(), Arguments(std::move(values)...)));
    }
    /// The same for a class that data names.
    std::shared_ptr<Object> Make(const ClassInfo& info, Arguments arguments = {});

    /// Fills an object's members, calls its injection methods and registers its event handlers. The second time it
    /// only fills and calls again.
    void Inject(Object& object) { Inject(object, Arguments()); }
    void Inject(Object& object, Arguments&& arguments) { Inject(object, arguments); }

    EventDispatcher& Dispatcher() const { return *_dispatcher; }
    Container* Parent() const { return _parent.get(); }

private:
    friend void* Detail::ResolveOne(Container&, Type, const InjectionTerms&);
    friend std::vector<void*> Detail::ResolveAll(Container&, Type);

    explicit Container(std::shared_ptr<Container> parent);
    void BindExternal(Type type, void* instance, std::string id);
    void* Resolve(Type type, const InjectionTerms& terms, Type consumer);
    std::vector<void*> ResolveAll(Type type, Type consumer);
    std::vector<Binding*> Find(Type type, std::string_view id, Type consumer);
    void* Get(Binding& binding, Type type);
    std::shared_ptr<Object> MakeInstance(Binding& binding);
    void Inject(Object& object, Arguments& arguments);
    template<class Hook> std::vector<Hook*> Own();

    std::shared_ptr<Container> _parent;
    EventDispatcher* _dispatcher = nullptr;
    std::deque<Binding> _bindings;
    std::unordered_map<Type, std::vector<Binding*>> _index;
    size_t _indexed = 0;                         // how many bindings the index holds
    std::vector<std::shared_ptr<Object>> _made;  // in this order, so that they go in the reverse one
    std::vector<std::pair<std::weak_ptr<Object>, const EventHandlerInfo*>> _handlers;
    std::vector<Type> _consumers;  // whom the container is injecting right now
    std::vector<ITickable*> _tickables;
    std::vector<ILateTickable*> _lateTickables;
    bool _isDisposed = false;
};

}  // namespace Engine
