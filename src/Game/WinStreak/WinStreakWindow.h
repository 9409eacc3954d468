#pragma once

#include "Core/Screens/Windows/WindowManager.h"
#include "Game/WinStreak/WinStreak.h"

namespace Game {

/// The window with the road through the town. It is an invitation until the player has joined.
class WinStreakWindowModel final : public WindowModel {
    DESCRIBED(WinStreakWindowModel)
public:
    WinStreakWindowModel(std::shared_ptr<WinStreak> streak, bool playStartFx)
        : WindowModel("streak/window"),
          Streak(std::move(streak)),
          IsStart(Streak->CurrentState() == WinStreak::State::ReadyToRegister),
          PlayStartFx(playStartFx) {}
    const std::shared_ptr<WinStreak> Streak;
    const bool IsStart;
    const bool PlayStartFx;
};

}  // namespace Game
