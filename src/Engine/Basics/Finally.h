#pragma once

#include <functional>
#include <utility>

namespace Engine {

/// Does something at the end of its scope, also when an error leaves it.
template<class Function> class [[nodiscard]] Finally {
public:
    explicit Finally(Function function) : _function(std::move(function)) {}
    Finally(const Finally&) = delete;
    Finally& operator=(const Finally&) = delete;
    ~Finally() { _function(); }

private:
    Function _function;
};

/// What was raised and must be lowered: a lock, a blocker, a counter. Whoever holds the handle holds it up.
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
