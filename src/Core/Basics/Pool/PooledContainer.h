#pragma once

#include <memory>
#include <vector>

#include "Core/Basics/Collections/Collections.h"

namespace Core {

/// A temporary list, set, map or text for code that runs in every frame. It is empty at first. When this object is
/// destroyed, the container goes back to a pool and keeps its memory, so that the next use needs no allocation.
///
///     const PooledContainer<std::vector<BlockView*>> seen;
///     seen->push_back(&block);
template<class T> class PooledContainer {
public:
    PooledContainer() : _object(Pop(Idle())) {
        if (!_object) _object = std::make_unique<T>();
    }
    ~PooledContainer() {
        if constexpr (requires { _object->clear(); })
            _object->clear();
        else
            _object->Clear();
        Idle().push_back(std::move(_object));
    }
    PooledContainer(const PooledContainer&) = delete;
    PooledContainer& operator=(const PooledContainer&) = delete;

    T& operator*() const { return *_object; }
    T* operator->() const { return _object.get(); }

private:
    static std::vector<std::unique_ptr<T>>& Idle() {
        static thread_local std::vector<std::unique_ptr<T>> idle;
        return idle;
    }

    std::unique_ptr<T> _object;
};

}  // namespace Core
