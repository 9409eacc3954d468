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

/// Keeps something in effect, like a lock or a listener. When the handle is released or destroyed, it calls the
/// function that ends it.
class [[nodiscard]] Handle {
public:
    Handle() = default;
    explicit Handle(std::function<void()> lower) : _lower(std::move(lower)) {}
    Handle(Handle&& other) noexcept : _lower(std::exchange(other._lower, nullptr)) {}
    Handle& operator=(Handle&& other) noexcept {
        if (this != &other) {
            Release();
            _lower = std::exchange(other._lower, nullptr);
        }
        return *this;
    }
    ~Handle() { Release(); }

    void Release() {
        if (const auto lower = std::exchange(_lower, nullptr)) lower();
    }
    explicit operator bool() const { return _lower != nullptr; }

private:
    std::function<void()> _lower;
};

}  // namespace Engine
