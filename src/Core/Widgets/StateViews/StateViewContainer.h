#pragma once

#include <span>
#include <string>
#include <vector>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Switches a part of a screen between several named states. Code only sets the name of the state; the state views on
/// the object and beneath it define what changes:
///
///     "StateViewContainer": { "States": ["locked", "open", "done"], "State": "locked" }
///
///     "StateViewActivity":  { "Data": { "open, done": true } }              // visible in two states, otherwise hidden
///     "StateViewTextColor": { "Data": { "locked": "#888888" } }             // otherwise, the colour in the template
///     "StateViewImage":     { "Target": "#Icon", "Data": { "done": "art/interface/icon-check" }, "Default": "..." }
///
/// A state view follows the nearest container on its object or above it, even if the view is created later.
class StateViewContainer final : public Component {
    DESCRIBED(StateViewContainer)
public:
    const std::vector<std::string>& States() const { return _states; }
    const std::string& State() const { return _state; }

    /// Updates all state views, even if the state stays the same. In an unknown state, they use their default values.
    void SetState(std::string state);

    void OnEnabled() override;

private:
    std::vector<std::string> _states;
    std::string _state;
    bool _randomize = false;  // sets a random state whenever it is enabled
};

void SetState(std::span<const Link<StateViewContainer>> containers, const std::string& state);

}  // namespace Core
