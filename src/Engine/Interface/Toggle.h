#pragma once

#include "Engine/Interface/Button.h"

namespace Engine {

class Toggle;

/// Lets only one of its toggles be on.
class ToggleGroup final : public Component {
    DESCRIBED(ToggleGroup)
public:
    bool AllowsNone = false;  ///< tapping the one that is on turns it off

    /// The one that is on, or null.
    Toggle* Chosen() const { return _chosen.Get(); }

private:
    friend class Toggle;
    Link<Toggle> _chosen;
};

/// A switch, or one of several to choose from.
class Toggle final : public Selectable, public IPointerClickHandler {
    DESCRIBED(Toggle)
public:
    Link<SceneObject> WhenOn;  ///< shown while it is on
    Link<SceneObject> WhenOff;
    Link<SceneObject> Page;  ///< what a tab leads to; shown while it is on
    Link<ToggleGroup> Group;

    Signal<bool> OnChanged;

    bool IsOn() const { return _isOn; }
    void Set(bool isOn);
    void SetSilently(bool isOn) { Turn(isOn, false); }  ///< nobody is told

    void OnCreated() override { SetSilently(_isOn); }
    void OnPointerClick(const PointerEvent&) override;

private:
    void Turn(bool isOn, bool tells);

    bool _isOn = false;
};

}  // namespace Engine
