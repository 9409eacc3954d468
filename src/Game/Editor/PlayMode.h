#pragma once

#include "Engine/Basics/Geometry.h"

namespace Game {

/// How a frame looks while it is played.
struct EditorViewSettings {
    bool UseHardLevelView = false;
    bool ShowUi = true;
    bool UseSolidColorBackground = false;
    Engine::Colour BackgroundColor{0.306f, 0.157f, 0.341f};
};

}  // namespace Game
