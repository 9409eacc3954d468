#pragma once

#include <memory>
#include <vector>

#include "Core/Basics/Collections/Collections.h"

namespace Core {

/// A list, a set, a map or a text for a moment of what runs in every frame. It comes empty, and goes back with the room
/// that it has grown, so that the next one who borrows it needs no memory.
///
///     const Borrowed<std::vector<BlockView*>> seen;
///     seen->push_back(&block);
template<class T> class Borrowed {
public:
    Borrowed() : _object(Pop(Idle())) {
        if (!_object) _object = std::make_unique<T>();
    }
    ~Borrowed() {
        if constexpr (requires { _object->clear(); })
            _object->clear();
        else
            _object->Clear();
        Idle().push_back(std::move(_object));
    }
    Borrowed(const Borrowed&) = delete;
    Borrowed& operator=(const Borrowed&) = delete;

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
