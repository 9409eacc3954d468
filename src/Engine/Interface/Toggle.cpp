/*
 * Switches objects on and off with a state, and keeps a group to one chosen toggle. Taps and Set
 * lead to Switch, which also turns off the toggle chosen before.
 */
#include "Engine/Interface/Toggle.h"

namespace Engine {

DESCRIBE(ToggleGroup) {
    is.A<Component>();
    is.Stored<&ToggleGroup::AllowsNone>("AllowsNone");
}

DESCRIBE(Toggle) {
    is.A<Selectable>();
    is.Stored<&Toggle::WhenOn>("WhenOn");
    is.Stored<&Toggle::WhenOff>("WhenOff");
    is.Stored<&Toggle::Page>("Page");
    is.Stored<&Toggle::Group>("Group");
    is.Stored<&Toggle::_isOn>("IsOn");
}

void Toggle::Set(bool isOn) {
    if (isOn != _isOn) Switch(isOn, true);
}

void Toggle::Switch(bool isOn, bool notifies) {
    _isOn = isOn;
    if (WhenOn) WhenOn->SetActive(isOn);
    if (WhenOff) WhenOff->SetActive(!isOn);
    if (Page) Page->SetActive(isOn);
    if (Group && isOn) {
        // The group records the new toggle first, so the previous one, when switched off, doesn't
        // clear the choice. Its listeners hear of it before those of the new one.
        const auto previous = std::exchange(Group->_chosen, this);
        if (previous && previous != this) previous->Switch(false, notifies);
    } else if (Group && Group->_chosen == this) {
        Group->_chosen = nullptr;
    }
    if (notifies) OnChanged(isOn);
}

void Toggle::OnPointerClick(const PointerEvent&) {
    if (IsUsable() && !(_isOn && Group && !Group->AllowsNone)) Set(!_isOn);
}

}  // namespace Engine
