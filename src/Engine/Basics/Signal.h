#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

#include "Engine/Basics/Finally.h"
#include "Engine/Basics/Log.h"

namespace Engine {

/// Something that others can listen to: a click, a new value. A listener may destroy the signal or any handle. One
/// that fails takes nobody else's turn.
template<class... Values> class Signal {
public:
    using Function = std::function<void(Values...)>;

    /// Calls the function at every signal while the handle lives.
    [[nodiscard]] Handle Listen(Function function) {
        auto listener = std::make_shared<Function>(std::move(function));
        _listeners->push_back(listener);
        return Handle([listeners = std::weak_ptr(_listeners), listener] {
            if (const auto alive = listeners.lock()) std::erase(*alive, listener);
        });
    }

    /// Calls the function as long as there is the signal.
    void Keep(Function function) { _listeners->push_back(std::make_shared<Function>(std::move(function))); }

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
