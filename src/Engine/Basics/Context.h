#pragma once

#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace Engine {

/// Holds the services of which the program has exactly one: the clock, the random numbers, the device facts, the loop.
/// They are stored here instead of in globals, so that a test with its own context starts clean and leaves nothing
/// behind.
///
///     Current<Clock>().Stopwatch();                          // created on first use
///     Context::Get().Set<Web>(std::make_shared<FakeWeb>());  // or set explicitly, as in tests
class Context {
public:
    Context() : _outer(std::exchange(_current, this)) {}
    ~Context();
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;

    /// Returns the current context: the newest one that still exists. Throws if there is none.
    static Context& Get();

    template<class T> T& Of() {
        if (void* service = Find(Slot<T>())) return *static_cast<T*>(service);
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
    std::vector<size_t> _order;  // slots in order of creation; services are destroyed in reverse order
};

/// Returns the T of the current context, and creates it on first use if it has a default constructor.
template<class T> T& Current() { return Context::Get().Of<T>(); }

}  // namespace Engine
