#pragma once

#include <span>
#include <string>
#include <vector>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Gives a part of a screen one of several named looks. Code only says the name; the state views on the object and
/// beneath it know what changes with it:
///
///     "StateViewContainer": { "States": ["locked", "open", "done"], "State": "locked" }
///
///     "StateViewActivity":  { "Data": { "open, done": true } }              // there in two states, and else hidden
///     "StateViewTextColor": { "Data": { "locked": "#888888" } }             // else as the template has it
///     "StateViewImage":     { "Target": "#Icon", "Data": { "done": "art/interface/icon-check" }, "Default": "..." }
///
/// A state view follows the nearest container around it, also when it is made later.
class StateViewContainer final : public Component {
    DESCRIBED(StateViewContainer)
public:
    const std::vector<std::string>& States() const { return _states; }
    const std::string& State() const { return _state; }

    /// Applies the look anew, also when the state stays the same. An unknown state has the looks of none.
    void SetState(std::string state);

    void OnEnabled() override;

private:
    std::vector<std::string> _states;
    std::string _state;
    bool _randomize = false;  // takes any state whenever it is enabled
};

void SetState(std::span<const Link<StateViewContainer>> containers, const std::string& state);

}  // namespace Core
