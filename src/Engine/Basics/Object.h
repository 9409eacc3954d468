#pragma once

#include <memory>
#include <string_view>
#include <type_traits>

#include "Engine/Basics/Cancellation.h"
#include "Engine/Basics/Type.h"

namespace Engine {

class ClassInfo;
class Container;

/// What a running task holds of the object it belongs to.
struct ObjectKeeper {
    std::shared_ptr<const void> object;
    std::shared_ptr<const Container> home;
};

/// The base of everything that has a description: services, components, models, records.
/// Objects are made with `std::make_shared`, by a container, or by the scene.
class Object : public std::enable_shared_from_this<Object> {
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object() = default;

    /// Both come from `DESCRIBED` in the class.
    virtual const ClassInfo& GetClass() const = 0;
    virtual void* Address() = 0;

    std::string_view ClassName() const;

    /// True from the moment a thing of the scene is destroyed. Nobody may use it then.
    virtual bool IsDestroyed() const { return false; }

    /// Cancelled when a thing of the scene is destroyed; its own coroutines stop waiting then.
    virtual CancelToken LifeToken() const { return {}; }

    ObjectKeeper Keeper() const { return {weak_from_this().lock(), _home.lock()}; }

private:
    friend class Container;
    std::weak_ptr<const Container> _home;  // the services this object points to live there
};

namespace Detail {

/// Says which component of the scene holds the link, and as which member, as far as that can be known.
[[noreturn, gnu::cold]] void ThrowNoTarget(const void* link, Type wanted, bool wasDestroyed);

}  // namespace Detail

/// Points at a thing of the scene, and reads as null from the moment it is destroyed. Whoever needs the thing
/// nevertheless gets an exception that says where it is missing.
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
            return dynamic_cast<const Object*>(target);  // an interface
    }

    std::weak_ptr<const Object> _object;
    T* _target = nullptr;
};

}  // namespace Engine
