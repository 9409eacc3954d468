#pragma once

#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace Engine {

/// Holds everything of which there is one in the whole program: the clock, the random numbers, the device's facts, the
/// loop. Nothing else is global, so a test that makes a context of its own starts from nothing and leaves nothing.
///
///     Current<Clock>().Stopwatch();                          // made at first use
///     Context::Get().Set<Web>(std::make_shared<FakeWeb>());  // or put there first
class Context {
public:
    Context() : _outer(std::exchange(_current, this)) {}
    ~Context();
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;

    /// The newest context that is alive.
    static Context& Get();

    template<class T> T& Of() {
        if (void* known = Find(Slot<T>())) return *static_cast<T*>(known);
        if constexpr (std::is_default_constructible_v<T>) {
            return Set<T>(std::make_shared<T>());
        } else {
            ThrowMissing();
        }
    }

    template<class T> T& Set(std::shared_ptr<T> service) {
        T& reference = *service;
        Put(Slot<T>(), std::move(service));
        return reference;
    }

private:
    template<class T> static size_t Slot() {
        static const size_t slot = _slotCount++;
        return slot;
    }
    void* Find(size_t slot) const { return slot < _services.size() ? _services[slot].get() : nullptr; }
    void Put(size_t slot, std::shared_ptr<void> service);
    [[noreturn]] static void ThrowMissing();

    static inline size_t _slotCount = 0;
    static inline Context* _current = nullptr;

    Context* _outer;
    std::vector<std::shared_ptr<void>> _services;
    std::vector<size_t> _order;  // in which they came, so that they go in the reverse one
};

/// The one T of the program.
template<class T> T& Current() { return Context::Get().Of<T>(); }

}  // namespace Engine
