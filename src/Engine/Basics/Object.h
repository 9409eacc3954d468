#pragma once

#include <memory>
#include <string_view>
#include <type_traits>

#include "Engine/Basics/Cancellation.h"
#include "Engine/Basics/Type.h"

namespace Engine {

class ClassInfo;
class Container;

/// Keeps an object and the container that injected it alive while one of the object's coroutines runs.
struct ObjectKeeper {
    std::shared_ptr<const void> object;
    std::shared_ptr<const Container> container;
};

/// Base of the classes that have a run-time description (see `Description.h`): services, components, models, records.
/// Objects are created with `std::make_shared`, by a container, or by the scene.
class Object : public std::enable_shared_from_this<Object> {
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object() = default;

    /// The description and the address of the complete object. Both are implemented by the macro `DESCRIBED`.
    virtual const ClassInfo& GetClass() const = 0;
    virtual void* Address() = 0;

    std::string_view ClassName() const;

    /// Whether this is an object or component of the scene that has been destroyed. It must not be used any more.
    virtual bool IsDestroyed() const { return false; }

    /// For an object or component of the scene, a token that is cancelled when it is destroyed. This also cancels the
    /// waits of its coroutines.
    virtual CancelToken LifeToken() const { return {}; }

    ObjectKeeper Keeper() const { return {weak_from_this().lock(), _container.lock()}; }

private:
    friend class Container;
    std::weak_ptr<const Container> _container;  // injected this object, and owns the services in its members
};

namespace Detail {

/// Throws an exception that names the component and the member that hold the link, if they can be found.
[[noreturn, gnu::cold]] void ThrowNoTarget(const void* link, Type wanted, bool wasDestroyed);

}  // namespace Detail

/// A pointer to an object or component of the scene that becomes null when its target is destroyed. Dereferencing a
/// null link throws an exception that names the component and the member that hold it.
template<class T> class Link {
public:
    Link() = default;
    Link(std::nullptr_t) {}
    Link(T* target) : _target(target) {
        if (target) _object = AsObject(target)->weak_from_this();
    }

    T* Get() const {
        const auto object = _object.lock();
        return object && !object->IsDestroyed() ? _target : nullptr;
    }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (T* target = Get()) [[likely]]
            return *target;
        Detail::ThrowNoTarget(this, TypeOf<T>(), _target);
    }
    explicit operator bool() const { return Get() != nullptr; }
    bool operator==(const Link& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }

private:
    static const Object* AsObject(T* target) {
        if constexpr (std::is_base_of_v<Object, T>)
            return target;
        else
            return dynamic_cast<const Object*>(target);  // T is an interface
    }

    std::weak_ptr<const Object> _object;
    T* _target = nullptr;
};

}  // namespace Engine
