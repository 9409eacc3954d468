#pragma once

#include <functional>
#include <memory>
#include <numeric>
#include <vector>

namespace Core {

/// The combined progress of several parts. Reports their mean whenever a part changes. A part that has not reported yet
/// counts as 0.
class CompositeProgress {
public:
    using Progress = std::function<void(float)>;

    explicit CompositeProgress(Progress report) : _state(std::make_shared<State>(std::move(report))) {}

    Progress AddSimpleProgress() {
        _state->Parts.push_back(0);
        return [state = _state, part = _state->Parts.size() - 1](float value) {
            auto& parts = state->Parts;
            parts[part] = value;
            state->Report(std::accumulate(parts.begin(), parts.end(), 0.0f) / static_cast<float>(parts.size()));
        };
    }

private:
    struct State {
        Progress Report;
        std::vector<float> Parts;
    };
    std::shared_ptr<State> _state;
};

}  // namespace Core
