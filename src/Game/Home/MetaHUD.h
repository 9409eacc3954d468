#pragma once

#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Texts/LocalizationModule.h"
#include "Game/Home/StartFlow.h"

namespace Game {

/// What surrounds the street: the way into the next level.
class MetaHUD final : public Core::HUD {
    DESCRIBED(MetaHUD)
    Task<> ShowInitiation() override;

    Link<ClickHandler> _play;
    Link<ClickHandler> _settings;
    Link<LocalizationModule> _level;
    IStartCoreFlow* _start = nullptr;
    LevelsManager* _levels = nullptr;
    WindowManager* _windows = nullptr;
};

}  // namespace Game
