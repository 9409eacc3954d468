#pragma once

#include <string>

#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/Image.h"
#include "Game/Game.h"

namespace Game {

/// The parts that all widgets have: a chain from which they hang, a ring that shows their progress, and a chip below
/// it. Their own template adds the picture.
class WidgetFace final : public Component {
    DESCRIBED(WidgetFace)
public:
    /// Shows the state and the progress, from 0 to 1. The states are "running", "calls", which asks for the player's
    /// attention, and "done". A `Timer` shows the remaining time on the chip, by default in the state "running" only.
    void Show(const std::string& state, float progress = 0);
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override;

private:
    Link<StateViewContainer> _look;
    Link<Image> _fill;
    Link<SceneObject> _chain;
};

}  // namespace Game
