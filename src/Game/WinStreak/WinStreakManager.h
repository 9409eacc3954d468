/*
 * Passes given-up levels and requests for level rewards on to the streak, and offers its widget.
 */
#pragma once

#include "Core/Screens/HUD/HUD.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/WinStreak/WinStreak.h"

namespace Game {

/// Connects the win streak with levels and home.
class WinStreakManager final : public Object, public ILevelFollower, public IWidgetSource {
    DESCRIBED(WinStreakManager)
public:
    WinStreak& Streak() const { return *_streak; }

    void OnLevelGivenUp(int level) override { _streak->GiveUpLevel(level); }
    Packs GetRewardForLevel(int level) const override { return _streak->GetRewardForLevel(level); }
    Widgets GetWidgets() const override;

private:
    void CreateStreak();

    // Null until the profile has loaded and CreateStreak has run. Streak(), OnLevelGivenUp and
    // GetRewardForLevel need it to exist; GetWidgets copes without it.
    std::shared_ptr<WinStreak> _streak;
    WinStreakConfig* _config = nullptr;
    Container* _container = nullptr;
};

}  // namespace Game
