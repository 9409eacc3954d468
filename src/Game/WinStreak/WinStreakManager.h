#pragma once

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Screens/HUD/HUD.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/WinStreak/WinStreak.h"

namespace Game {

/// Connects the win streak with levels, home and cheats.
class WinStreakManager final : public Object, public ILevelFollower, public IWidgetSource, public ICheatProvider {
    DESCRIBED(WinStreakManager)
public:
    WinStreak& Streak() const { return *_streak; }

    void OnLevelGivenUp(int level) override { _streak->GiveUpLevel(level); }
    Packs GetRewardForLevel(int level) const override { return _streak->GetRewardForLevel(level); }
    Widgets GetWidgets() const override;
    std::vector<CheatList> Cheats() override;

private:
    void Begin();

    std::shared_ptr<WinStreak> _streak;
    WinStreakConfig* _config = nullptr;
    Container* _container = nullptr;
    ItemManager* _items = nullptr;
};

}  // namespace Game
