#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

#include "Engine/Basics/Finally.h"
#include "Engine/Basics/Log.h"

namespace Engine {

/// An event of one object that functions can listen to: a click, a new value. A listener may destroy the signal or any
/// handle. If a listener throws, the error is logged and the others still run.
template<class... Values> class Signal {
public:
    using Function = std::function<void(Values...)>;

    /// Calls the function each time the signal is raised, until the handle is released.
    [[nodiscard]] Handle Listen(Function function) {
        auto listener = std::make_shared<Function>(std::move(function));
        _listeners->push_back(listener);
        return Handle([listeners = std::weak_ptr(_listeners), listener] {
            if (const auto alive = listeners.lock()) std::erase(*alive, listener);
        });
    }

    /// Calls the function each time the signal is raised, for as long as the signal exists.
    void ListenForever(Function function) { _listeners->push_back(std::make_shared<Function>(std::move(function))); }

    void operator()(Values... values) const {
        const auto listeners = _listeners;
        const auto snapshot = *listeners;
        for (const auto& listener : snapshot) {
            if (std::ranges::find(*listeners, listener) == listeners->end()) continue;
            try {
                (*listener)(values...);
            } catch (...) { Log::Exception(std::current_exception()); }
        }
    }

private:
    std::shared_ptr<std::vector<std::shared_ptr<Function>>> _listeners =
        std::make_shared<std::vector<std::shared_ptr<Function>>>();
};

}  // namespace Engine
