#pragma once

#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Basics/Signal.h"

namespace Core {

/// Gives a button the states "On" and "Off", and applies them to the `StateViewContainer` of the same object.
///
///     "Button": { "OnClick": ["#.OnClick"] }, "StateButton": { "Changed": ["#Map.Refresh"] },
///     "StateViewContainer": { "States": ["On", "Off"], "State": "Off" }
class StateButton final : public Component {
    DESCRIBED(StateButton)
public:
    Signal<> Changed;

    bool State() const { return _container && _container->State() == "On"; }
    void SetState(bool state, bool notify);
    void OnClick() { SetState(!State(), true); }

    void OnCreated() override;

private:
    Link<StateViewContainer> _container;  // by default, the one on the same object
};

}  // namespace Core
