/*
 * Keeps a list of bindings and creates and injects their objects when they are first requested. A
 * request passes through `Resolve`, `Find` and `Get`, and `Inject` makes further requests for what
 * the object needs, so dependencies are created recursively. `Build` completes the eager objects
 * and collects those with hooks, which `Tick` and `LateTick` call until `Dispose`. Bindings stay
 * in a deque and are not removed one by one, because binders, the index and running requests refer
 * to them.
 */
#include "Engine/Container/Container.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "Engine/Basics/Finally.h"
#include "Engine/Basics/Log.h"

namespace Engine {

// One entry of the container: where its object comes from, who can request it as what, and how far
// its creation has come. Either `info` or `external` is set, and an external object is handed out
// as it is.
struct Container::Binding {
    enum class ResolvableAs { ItselfAndBases, Bases, ListedTypes };

    const ClassInfo* info = nullptr;  // null for an external object
    ResolvableAs resolvableAs = ResolvableAs::ItselfAndBases;
    std::vector<Type> listedTypes;
    std::string id;
    bool isOnlyIfMissing = false;
    bool isEager = false;
    std::vector<Type> consumers;  // classes that it may be injected into; all if empty
    Arguments arguments;
    std::function<std::shared_ptr<Object>(Container&)> factory;
    std::shared_ptr<Object> instance;
    void* external = nullptr;
    // Set before the injection begins, so it is also true while that runs and after it has failed.
    bool isInjected = false;
    std::exception_ptr failure;  // of its injection; thrown again by each request
    // True only while the factory or constructor runs, to detect a dependency cycle.
    bool isBeingMade = false;

    // Needs `info` unless the types are listed. A base that is inherited twice appears once, since
    // the index would otherwise hold the binding twice and `Resolve` would report it as ambiguous.
    std::vector<Type> Types() const {
        if (resolvableAs == ResolvableAs::ListedTypes) return listedTypes;
        std::vector<Type> types;
        if (resolvableAs != ResolvableAs::Bases) types.push_back(info->type);
        for (const Type base : info->AllBases()) {
            if (std::ranges::find(types, base) == types.end()) types.push_back(base);
        }
        return types;
    }

    // A destroyed instance counts as not bound, so the search can go on in the parent. Consumers
    // are compared exactly: a class derived from a listed one is refused, and so is a direct
    // request, whose consumer is null.
    bool IsFor(Type consumer) const {
        if (instance && instance->IsDestroyed()) return false;
        return consumers.empty() || std::ranges::find(consumers, consumer) != consumers.end();
    }
};

// ---- Binding -------------------------------------------------------------------------------------------------------

using Binder = Container::Binder;

Binder& Binder::AsInterfaces() {
    _binding.resolvableAs = Binding::ResolvableAs::Bases;
    return *this;
}
// The first call replaces the default types with the list, and later calls add to it. If the class
// doesn't fit, the exception leaves the binding in the container with the types it had before.
Binder& Binder::As(Type type) {
    if (!_binding.info->Is(type))
        throw std::logic_error(fmt::format("{} is not derived from {}", _binding.info->name, type->name));
    _binding.resolvableAs = Binding::ResolvableAs::ListedTypes;
    _binding.listedTypes.push_back(type);
    return *this;
}
Binder& Binder::Named(std::string id) {
    _binding.id = std::move(id);
    return *this;
}
Binder& Binder::IfMissing() {
    _binding.isOnlyIfMissing = true;
    return *this;
}
Binder& Binder::Eagerly() {
    _binding.isEager = true;
    return *this;
}
Binder& Binder::OnlyFor(Type consumer) {
    _binding.consumers.push_back(consumer);
    return *this;
}
Binder& Binder::Given(Arguments arguments) {
    _binding.arguments = std::move(arguments);
    return *this;
}
// Replaces the described constructor, so an abstract class can be bound too. `Get` still injects
// the object that the factory returns.
Binder& Binder::From(std::function<std::shared_ptr<Object>(Container&)> factory) {
    _binding.factory = std::move(factory);
    return *this;
}

Binder Container::Bind(const ClassInfo& info) {
    Binding& binding = _bindings.emplace_back();
    binding.info = &info;
    return Binder(binding);
}

Binder Container::BindInstance(std::shared_ptr<Object> instance) {
    Binding& binding = _bindings.emplace_back();
    // Read before the move below empties the pointer, which must not be null.
    binding.info = &instance->GetClass();
    binding.instance = std::move(instance);
    return Binder(binding);
}

// The type is listed because `Types` can't derive any without `info`. The object must exist for as
// long as it can be requested here.
void Container::BindExternal(Type type, void* instance, std::string id) {
    Binding& binding = _bindings.emplace_back();
    binding.resolvableAs = Binding::ResolvableAs::ListedTypes;
    binding.listedTypes = {type};
    binding.id = std::move(id);
    binding.external = instance;
}

void Container::BindServices(std::string_view scene) {
    for (const ClassInfo* info : Classes::All()) {
        const auto* service = info->FindMark<Service>();
        // Eager, so that `Build` creates the service even if no other object asks for it.
        if (service && service->scene == scene) Bind(*info).Eagerly();
    }
}

// ---- Lifetime ------------------------------------------------------------------------------------------------------

std::shared_ptr<Container> Container::Create(std::shared_ptr<Container> parent) {
    // `std::make_shared` can't call the private constructor.
    return std::shared_ptr<Container>(new Container(std::move(parent)));
}

Container::Container(std::shared_ptr<Container> parent) : _parent(std::move(parent)) {
    // Bound as external, so that the container doesn't own itself. A request for a `Container`
    // gives the child itself, as its own bindings are searched before those of the parent.
    BindExternal(TypeOf<Container>(), this, {});
    if (_parent) {
        // The plain pointer stays valid because `_parent` keeps the root container, which owns the
        // dispatcher, alive.
        _dispatcher = _parent->_dispatcher;
    } else {
        auto dispatcher = std::make_shared<EventDispatcher>();
        _dispatcher = dispatcher.get();
        BindInstance(std::move(dispatcher));
    }
}

Container::~Container() {
    if (!_isDisposed) Dispose();
    // Gives up these references first, so that removing objects from the end of `_created` can
    // destroy each one before the dependencies that were created for it.
    for (Binding& binding : _bindings) binding.instance.reset();
    while (!_created.empty()) _created.pop_back();
}

template<class Hook> std::vector<Hook*> Container::FindHooks() {
    std::vector<Hook*> hooks;
    for (Binding& binding : _bindings) {
        // External objects have no `info`, so their hooks are not called.
        if (!binding.info || !binding.info->Is<Hook>()) continue;
        // `Get` creates the object if necessary. `Cast` finds the address of its `Hook` part,
        // which can differ from the object's own address under multiple inheritance.
        hooks.push_back(static_cast<Hook*>(binding.info->Cast(Get(binding, binding.info->type), TypeOf<Hook>())));
    }
    return hooks;
}

void Container::Build() {
    for (Binding& binding : _bindings) {
        // Given instances exist already, but they still have to be injected.
        if (binding.isEager || binding.instance) Get(binding, binding.info->type);
    }
    const auto initializables = FindHooks<IInitializable>();
    _tickables = FindHooks<ITickable>();
    _lateTickables = FindHooks<ILateTickable>();
    // Runs last, so that all eager objects and all objects with these hooks are injected by then.
    // An exception is not caught here: it ends `Build` and leaves the remaining objects
    // uninitialized.
    for (IInitializable* object : initializables) object->Initialize();
}

/// Logs exceptions, so that the hooks of the other objects still run.
template<class Hook> static void CallGuarded(Hook& hook, void (Hook::*method)()) {
    try {
        (hook.*method)();
    } catch (...) { Log::Exception(std::current_exception()); }
}

void Container::Tick() {
    // Checked before each call, because a hook may dispose the container. If the second of three
    // objects does so, the third is no longer called.
    for (size_t i = 0; i < _tickables.size() && !_isDisposed; ++i) CallGuarded(*_tickables[i], &ITickable::Tick);
}

void Container::LateTick() {
    for (size_t i = 0; i < _lateTickables.size() && !_isDisposed; ++i)
        CallGuarded(*_lateTickables[i], &ILateTickable::LateTick);
}

void Container::Dispose() {
    // Marked at once, so that a hook that calls `Dispose` again returns here.
    if (std::exchange(_isDisposed, true)) return;
    const auto call = [&]<class Hook>(void (Hook::*method)()) {
        for (Binding& binding : _bindings | std::views::reverse) {
            // Leaves out objects that were never requested or whose injection failed, and creates
            // none. External objects are never marked as injected, so their null `info` isn't
            // read.
            if (!binding.isInjected || binding.failure || !binding.info->Is<Hook>()) continue;
            CallGuarded(*static_cast<Hook*>(binding.info->Cast(binding.instance->Address(), TypeOf<Hook>())), method);
        }
    };
    call(&IDisposable::Dispose);
    call(&ILateDisposable::LateDispose);
    // Handlers are removed after the hooks, so they are still registered while objects are
    // disposed.
    for (const auto& [target, handler] : std::exchange(_handlers, {}))
        _dispatcher->RemoveListener({target.lock(), nullptr, handler});
    _dispatcher->Clear();
}

// ---- Use -----------------------------------------------------------------------------------------------------------

std::vector<Container::Binding*> Container::Find(Type type, std::string_view id, Type consumer) {
    // Adds the bindings made since the last request. Each is indexed once, so `As`, `AsInterfaces`
    // and `IfMissing` must be called before the next request; later they change nothing. With five
    // bindings and `_indexed` at 3, only the last two are added.
    for (; _indexed < _bindings.size(); ++_indexed) {
        Binding& binding = _bindings[_indexed];
        for (const Type bound : binding.Types()) {
            auto& sameType = _index[bound];
            // Decided for each type, so an `IfMissing` binding may be left out for one type and
            // kept for another. Only earlier bindings count: an ordinary one that follows with the
            // same type and ID is added as well, and requests become ambiguous.
            const bool isMissing =
                std::ranges::none_of(sameType, [&](const Binding* other) { return other->id == binding.id; });
            if (!binding.isOnlyIfMissing || isMissing) sameType.push_back(&binding);
        }
    }
    std::vector<Binding*> found;
    if (const auto sameType = _index.find(type); sameType != _index.end()) {
        for (Binding* binding : sameType->second) {
            if (binding->id == id && binding->IsFor(consumer)) found.push_back(binding);
        }
    }
    return found;
}

// Creates and injects the object if that hasn't happened yet, then returns the address of its part
// of the requested type. An exception from `MakeInstance` isn't stored, so the next request tries
// again.
void* Container::Get(Binding& binding, Type type) {
    if (binding.external) return binding.external;
    if (!binding.instance) binding.instance = MakeInstance(binding);
    if (binding.failure) std::rethrow_exception(binding.failure);
    // Marked before the injection, so that objects can refer to each other through members. If A
    // needs B and B needs A, B receives the A that is still being injected, instead of starting an
    // endless recursion.
    if (!std::exchange(binding.isInjected, true)) {
        try {
            Inject(*binding.instance, binding.arguments);
        } catch (...) {
            binding.failure = std::current_exception();
            throw;
        }
        _created.push_back(binding.instance);  // after its dependencies, which were created meanwhile
    }
    // Uses the object's own class, since a factory may return one derived from `info`.
    return binding.instance->GetClass().Cast(binding.instance->Address(), type);
}

std::shared_ptr<Object> Container::MakeInstance(Binding& binding) {
    // Unlike a cycle through members, this one can't be resolved, as there is no instance to hand
    // out yet. If creating A requests B and creating B requests A, the second request for A ends
    // here.
    if (binding.isBeingMade)
        throw std::logic_error(fmt::format("{} can't be created: it depends on itself", binding.info->name));
    if (!binding.factory && !binding.info->make)
        throw std::logic_error(
            fmt::format("{} can't be created: it is abstract or has no described constructor", binding.info->name));
    binding.isBeingMade = true;
    // Also resets the mark after an exception, so that a later attempt isn't mistaken for a cycle.
    const Finally done([&] { binding.isBeingMade = false; });
    return binding.factory ? binding.factory(*this) : binding.info->make(this, binding.arguments);
}

void* Container::Resolve(Type type, const InjectionOptions& options, Type consumer) {
    // The nearest container with a match wins, so a child can replace a binding of its parent.
    // Only several matches within one container are an error.
    for (Container* container = this; container; container = container->_parent.get()) {
        const auto found = container->Find(type, options.id, consumer);
        if (found.size() > 1) throw std::logic_error(fmt::format("{} is bound more than once", type->name));
        // The container that holds the binding creates the object, so dependencies of a parent's
        // object are not looked up in the child.
        if (!found.empty()) return container->Get(*found.front(), type);
    }
    if (options.isOptional) return nullptr;
    const std::string id = options.id.empty() ? "" : fmt::format(" \"{}\"", options.id);
    throw std::logic_error(fmt::format("No binding for {}{}{}{}", type->name, id, consumer ? ", needed by " : "",
                                       consumer ? consumer->name : ""));
}

std::vector<void*> Container::ResolveAll(Type type, Type consumer) {
    std::vector<void*> all = _parent ? _parent->ResolveAll(type, consumer) : std::vector<void*>();
    // Searches with an empty ID, so named bindings are left out.
    for (Binding* binding : Find(type, {}, consumer)) all.push_back(Get(*binding, type));
    return all;
}

void* Detail::ResolveOne(Container& container, Type type, const InjectionOptions& options) {
    // The consumer is the class whose injection is innermost at the moment, or null outside any
    // injection. It decides about `OnlyFor` and appears in the error message.
    return container.Resolve(type, options, container._consumers.empty() ? nullptr : container._consumers.back());
}

std::vector<void*> Detail::ResolveAll(Container& container, Type type) {
    return container.ResolveAll(type, container._consumers.empty() ? nullptr : container._consumers.back());
}

// No binding is made, so the container calls none of the object's hooks, such as `Tick` or
// `Dispose`.
std::shared_ptr<Object> Container::Make(const ClassInfo& info, Arguments arguments) {
    if (!info.make)
        throw std::logic_error(
            fmt::format("{} can't be created: it is abstract or has no described constructor", info.name));
    std::shared_ptr<Object> object = info.make(this, arguments);
    Inject(*object, arguments);
    return object;
}

void Container::Inject(Object& object, Arguments& arguments) {
    // A weak reference, as an object that owned its container would keep both alive.
    if (!_isDisposed) object._container = weak_from_this();
    _consumers.push_back(object.GetClass().type);
    const Finally leave([this] { _consumers.pop_back(); });

    // Each pass covers all classes of the object before the next begins. Injection methods can
    // therefore rely on all injected members, even those of derived classes, and handlers are
    // registered only when the object is complete.
    const auto inject = [&](const std::vector<ClassInfo::Injection>& injections, void* part) {
        for (const ClassInfo::Injection& injection : injections)
            injection.inject(part, *this, arguments, injection.options);
    };
    const ClassInfo& info = object.GetClass();
    info.ForEachFromTheTop([&](const ClassInfo& part, void* address) { inject(part.injectedMembers, address); },
                           object.Address());
    info.ForEachFromTheTop([&](const ClassInfo& part, void* address) { inject(part.injectionMethods, address); },
                           object.Address());
    if (_isDisposed) return;                         // its handlers would never be removed
    // Cleaning up only when the list is full keeps its cost low. With 16 entries, 10 of them
    // destroyed, 6 remain and the list gets room for at least 28.
    if (_handlers.size() == _handlers.capacity()) {  // before the list grows, drop destroyed objects
        std::erase_if(_handlers, [](const auto& handler) { return handler.first.expired(); });
        _handlers.reserve(2 * _handlers.size() + 16);
    }
    info.ForEachFromTheTop(
        [&](const ClassInfo& part, void* address) {
            for (const EventHandlerInfo& handler : part.handlers) {
                // Only handlers that the dispatcher accepts are remembered for removal. The object
                // must already be owned by a shared pointer, or `shared_from_this` throws.
                if (_dispatcher->AddListener({object.shared_from_this(), address, &handler}))
                    _handlers.emplace_back(object.weak_from_this(), &handler);
            }
        },
        object.Address());
}

}  // namespace Engine
