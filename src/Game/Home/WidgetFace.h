#pragma once

#include <string>

#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/Image.h"
#include "Game/Game.h"

namespace Game {

/// What all widgets have: a chain from which they hang, a ring that fills, and a chip below it. The template puts the
/// thing itself on it.
class WidgetFace final : public Component {
    DESCRIBED(WidgetFace)
public:
    /// "running", "calls" for the player, or "done"; and how far he has come, from 0 to 1. Time is for the chip.
    void Show(const std::string& state, float part = 0);
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override;

private:
    Link<StateViewContainer> _look;
    Link<Image> _fill;
    Link<SceneObject> _chain;
};

}  // namespace Game
