#pragma once

#include <functional>
#include <utility>

namespace Engine {

/// Calls a function at the end of its scope, even if an exception leaves the scope.
template<class Function> class [[nodiscard]] Finally {
public:
    explicit Finally(Function function) : _function(std::move(function)) {}
    Finally(const Finally&) = delete;
    Finally& operator=(const Finally&) = delete;
    ~Finally() { _function(); }

private:
    Function _function;
};

/// Keeps something in effect, like a lock or a listener, until the handle is released or destroyed. It then calls the
/// given function, which ends the effect.
class [[nodiscard]] Handle {
public:
    Handle() = default;
    explicit Handle(std::function<void()> end) : _end(std::move(end)) {}
    Handle(Handle&& other) noexcept : _end(std::exchange(other._end, nullptr)) {}
    Handle& operator=(Handle&& other) noexcept {
        if (this != &other) {
            Release();
            _end = std::exchange(other._end, nullptr);
        }
        return *this;
    }
    ~Handle() { Release(); }

    void Release() {
        if (const auto end = std::exchange(_end, nullptr)) end();
    }
    explicit operator bool() const { return _end != nullptr; }

private:
    std::function<void()> _end;
};

}  // namespace Engine
