#pragma once

#include "Engine/Interface/Button.h"

namespace Engine {

class Toggle;

/// Makes sure that at most one of its toggles is on.
class ToggleGroup final : public Component {
    DESCRIBED(ToggleGroup)
public:
    bool AllowsNone = false;  ///< tapping the one that is on turns it off

    /// The toggle that is on, or null.
    Toggle* Chosen() const { return _chosen.Get(); }

private:
    friend class Toggle;
    Link<Toggle> _chosen;
};

/// A switch, or one of several options in a group.
class Toggle final : public Selectable, public IPointerClickHandler {
    DESCRIBED(Toggle)
public:
    Link<SceneObject> WhenOn;  ///< shown while it is on
    Link<SceneObject> WhenOff;
    Link<SceneObject> Page;  ///< page of a tab; shown while it is on
    Link<ToggleGroup> Group;

    Signal<bool> OnChanged;

    bool IsOn() const { return _isOn; }
    void Set(bool isOn);
    void SetSilently(bool isOn) { Switch(isOn, false); }  ///< without raising `OnChanged`

    void OnCreated() override { SetSilently(_isOn); }
    void OnPointerClick(const PointerEvent&) override;

private:
    void Switch(bool isOn, bool notifies);

    bool _isOn = false;
};

}  // namespace Engine
