#pragma once

namespace Engine {

class CallbackList;

/// An entry of a `CallbackList`. It leaves its list when it is destroyed.
class Callback {
public:
    using Function = void (*)(Callback&);

    explicit Callback(Function run) : _run(run) {}
    Callback(const Callback&) = delete;
    Callback& operator=(const Callback&) = delete;
    ~Callback() { Leave(); }

    void Join(CallbackList& list);
    void Leave();

private:
    friend class CallbackList;
    Function _run = nullptr;
    Callback* _previous = this;
    Callback* _next = this;
};

/// A list of callbacks, which run in the order in which they joined. A callback may destroy the list and any other
/// callback.
class CallbackList {
public:
    bool IsEmpty() const { return _sentinel._next == &_sentinel; }

    /// Removes every callback and runs it. Callbacks that join meanwhile are left for the next call.
    void RunAll();

private:
    friend class Callback;
    Callback _sentinel{nullptr};  // the list is a ring that begins and ends here
};

inline void Callback::Join(CallbackList& list) {
    Leave();
    _previous = list._sentinel._previous;
    _next = &list._sentinel;
    _previous->_next = _next->_previous = this;
}

inline void Callback::Leave() {
    _previous->_next = _next;
    _next->_previous = _previous;
    _previous = _next = this;
}

inline void CallbackList::RunAll() {
    if (IsEmpty()) return;
    Callback taken{nullptr};  // the sentinel of a second ring, which takes over all callbacks
    taken._next = _sentinel._next;
    taken._previous = _sentinel._previous;
    taken._next->_previous = taken._previous->_next = &taken;
    _sentinel._next = _sentinel._previous = &_sentinel;
    while (taken._next != &taken) {
        Callback& first = *taken._next;
        first.Leave();
        first._run(first);
    }
}

}  // namespace Engine
