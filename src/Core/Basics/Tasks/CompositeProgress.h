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

    explicit CompositeProgress(Progress tell) : _state(std::make_shared<State>(std::move(tell))) {}

    Progress AddSimpleProgress() {
        _state->parts.push_back(0);
        return [state = _state, part = _state->parts.size() - 1](float value) {
            auto& parts = state->parts;
            parts[part] = value;
            state->tell(std::accumulate(parts.begin(), parts.end(), 0.0f) / static_cast<float>(parts.size()));
        };
    }

private:
    struct State {
        Progress tell;
        std::vector<float> parts;
    };
    std::shared_ptr<State> _state;
};

}  // namespace Core
