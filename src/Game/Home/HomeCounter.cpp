/*
 * Connects the buttons of the bar to the places of the home screen. `OnCreated` matches the two by
 * button name once, and `OnUpdate` then reads the state of the places in each frame, so that
 * nothing has to tell the bar about changes. Clicks go through `Go`, which leaves the old place
 * before it enters the new one.
 */
#include "Game/Home/HomeCounter.h"

#include <algorithm>

namespace Game {

DESCRIBE(HomeCounter) {
    is.A<Component>();
    is.Injected<&HomeCounter::_places>();
    is.Stored<&HomeCounter::_buttons>("Places");
    is.Stored<&HomeCounter::_shortcuts>("Shortcuts");
    is.Stored<&HomeCounter::_home>("Home");
    is.Stored<&HomeCounter::_homeObjects>("HomeObjects");
}

void HomeCounter::OnCreated() {
    const auto leadsTo = [this](const Link<StateViewContainer>& button, IHomePlace* place) {
        button->Owner().Get<ClickHandler>()->OnClick = [this, place] { Go(place); };
    };
    // Drops places without a button here, so that `_buttons.at` in `OnUpdate` finds a button for
    // each that remains.
    std::erase_if(_places, [this](const IHomePlace* place) { return !_buttons.contains(place->ButtonName()); });
    for (const auto& [name, button] : _buttons) {
        const auto place = std::ranges::find(_places, name, &IHomePlace::ButtonName);
        button->Owner().SetActive(place != _places.end());
        if (place != _places.end()) leadsTo(button, *place);
    }
    for (IHomePlace* place : _places) {
        const auto shortcut = _shortcuts.find(place->ButtonName());
        if (shortcut != _shortcuts.end()) shortcut->second->OnClick = [this, place] { Go(place, true); };
    }
    leadsTo(_home, nullptr);
    Owner().SetActive(!_places.empty());
}

void HomeCounter::OnUpdate() {
    const auto show = [](const Link<StateViewContainer>& button, const char* state) {
        // Runs every frame, so the state is set only when it differs.
        if (button->State() != state) button->SetState(state);
    };
    for (const IHomePlace* place : _places)
        show(_buttons.at(place->ButtonName()), place->IsCurrent() ? "Here" : place->IsOpen() ? "Away" : "Closed");
    // Home is no place in the list: the player is there when no place is current.
    const bool isHome = std::ranges::none_of(_places, &IHomePlace::IsCurrent);
    show(_home, isHome ? "Here" : "Away");
    for (const auto& object : _homeObjects) object->SetActive(isHome);
}

void HomeCounter::Go(IHomePlace* to, bool byShortcut) const {
    // A shortcut goes on even at the current place, as `EnterByShortcut` may then still be wanted.
    if (to && to->IsCurrent() && !byShortcut) return;
    const bool leaves = !to || to->IsOpen();  // a closed place only shows why it is closed
    for (IHomePlace* place : _places) {
        // Skips the target, so a shortcut within the current place doesn't close it first.
        if (leaves && place != to && place->IsCurrent()) place->Leave();
    }
    if (!to) return;
    if (byShortcut)
        to->EnterByShortcut();
    else
        to->Enter();
}

}  // namespace Game
