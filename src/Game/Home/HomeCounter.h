#pragma once

#include <map>
#include <string>

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

/// The counter below the street: home, and the places beside it. What isn't in the game has no button, and alone, home
/// needs none.
class HomeCounter final : public Component {
    DESCRIBED(HomeCounter)
    void OnCreated() override;
    void OnUpdate() override;

    void Go(IHomePlace* to, bool byWay = false) const;  ///< home without one

    std::map<std::string, Link<StateViewContainer>> _buttons;  // "Here", "Away" or "Closed"
    std::map<std::string, Link<ClickHandler>> _ways;           // what else leads there
    Link<StateViewContainer> _home;
    std::vector<Link<SceneObject>> _ofHome;  // not there while he is somewhere else
    std::vector<IHomePlace*> _places;
};

}  // namespace Game
