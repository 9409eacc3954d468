#pragma once

#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Texts/LocalizationModule.h"
#include "Game/Home/StartFlow.h"
#include "Game/Lives/RefillLivesFlow.h"

namespace Game {

/// The HUD at home, with the button that starts the next level.
class MetaHUD final : public Core::HUD {
    DESCRIBED(MetaHUD)
public:
    static constexpr std::string_view META_HUD_SHOWN = "MetaHUD.SHOWN";  ///< it has appeared, also after it was hidden

private:
    void OnUpdate() override;
    Task<> ShowInitiation() override;
    Task<> ShowCompletion() override;
    Task<> AnimateShow() override;
    Task<> EnterCore();

    Link<ClickHandler> _play;
    Link<ClickHandler> _lives;
    Link<ClickHandler> _settings;
    Link<LocalizationModule> _level;
    IStartCoreFlow* _start = nullptr;
    LevelsManager* _levels = nullptr;
    WindowManager* _windows = nullptr;
    RefillLivesFlow* _refill = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    int _shownLevel = 0;
};

}  // namespace Game
