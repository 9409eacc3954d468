#pragma once

#include <map>
#include <string>

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

/// The bar below the street, with buttons for home and the other places. Places that are not in the game have no
/// button. If there are none at all, the bar is hidden.
class HomeCounter final : public Component {
    DESCRIBED(HomeCounter)
    void OnCreated() override;
    void OnUpdate() override;

    /// Takes the player to a place, or home if it is null. `byShortcut` is true if one of the `_shortcuts` was tapped.
    void Go(IHomePlace* to, bool byShortcut = false) const;

    // Both by `IHomePlace::ButtonName`.
    std::map<std::string, Link<StateViewContainer>> _buttons;  // in the state "Here", "Away" or "Closed"
    std::map<std::string, Link<ClickHandler>> _shortcuts;      // other objects that lead to a place
    Link<StateViewContainer> _home;
    std::vector<Link<SceneObject>> _homeObjects;  // hidden while the player is at another place
    std::vector<IHomePlace*> _places;
};

}  // namespace Game
