#pragma once

#include <exception>
#include <functional>
#include <initializer_list>
#include <memory>
#include <vector>

#include "Engine/Basics/Callbacks.h"

namespace Engine {

/// Thrown by a wait that was cancelled. A task that throws it counts as cancelled, not as failed.
struct Canceled : std::exception {
    const char* what() const noexcept override { return "cancelled"; }
};

namespace Detail {
struct CancelState {
    bool canceled = false;
    CallbackList callbacks;
};
}  // namespace Detail

/// Calls a function when a token is cancelled, unless this handle is destroyed first.
class CancelCallback : private Callback {
public:
    CancelCallback() : Callback(&Run) {}

private:
    friend class CancelToken;
    static void Run(Callback& callback) {
        const auto function = std::move(static_cast<CancelCallback&>(callback)._function);
        function();  // may destroy this handle
    }
    std::function<void()> _function;
};

/// Tells whether a `CancelSource` was cancelled, even after the source has been destroyed. A default token is never
/// cancelled.
class CancelToken {
public:
    CancelToken() = default;

    bool IsCanceled() const { return _state && _state->canceled; }
    bool CanBeCanceled() const { return _state != nullptr; }
    void ThrowIfCanceled() const {
        if (IsCanceled()) throw Canceled();
    }

    /// Calls the function from within `CancelSource::Cancel`, or at once if the token is already cancelled.
    [[nodiscard]] std::unique_ptr<CancelCallback> OnCancel(std::function<void()> function) const {
        auto callback = std::make_unique<CancelCallback>();
        if (IsCanceled()) {
            function();
        } else if (_state) {
            callback->_function = std::move(function);
            callback->Join(_state->callbacks);
        }
        return callback;
    }

    /// Adds a callback that the caller owns. It is never called if the token is already cancelled.
    void Join(Callback& callback) const {
        if (_state) callback.Join(_state->callbacks);
    }

    bool operator==(const CancelToken&) const = default;

private:
    friend class CancelSource;
    explicit CancelToken(std::shared_ptr<Detail::CancelState> state) : _state(std::move(state)) {}
    std::shared_ptr<Detail::CancelState> _state;
};

/// Provides a token and can cancel it. Copies share the same token. Destroying a source does not cancel its token.
class CancelSource {
public:
    CancelSource() = default;

    /// Creates a source that is also cancelled when any of the given tokens is, as long as it or a copy of it exists.
    explicit CancelSource(std::initializer_list<CancelToken> parents) {
        for (const CancelToken& parent : parents) {
            _parentCallbacks.push_back(parent.OnCancel([state = std::weak_ptr(_state)] {
                if (const auto alive = state.lock()) Cancel(*alive);
            }));
        }
    }

    CancelToken Token() const { return CancelToken(_state); }
    bool IsCanceled() const { return _state->canceled; }

    /// Cancels the token. All waits that use it have been cancelled when this returns.
    void Cancel() const {
        const auto alive = _state;
        Cancel(*alive);
    }

private:
    static void Cancel(Detail::CancelState& state) {
        if (state.canceled) return;
        state.canceled = true;
        state.callbacks.RunAll();
    }

    std::shared_ptr<Detail::CancelState> _state = std::make_shared<Detail::CancelState>();
    std::vector<std::shared_ptr<CancelCallback>> _parentCallbacks;
};

}  // namespace Engine
