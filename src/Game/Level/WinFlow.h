#pragma once

#include "Core/Player/Rewards/RewardManager.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Adverts/Adverts.h"
#include "Game/Items/GameItems.h"
#include "Game/Level/CoreState.h"
#include "Game/Level/LevelWindows.h"

namespace Game {

/// Handles a won level: grants the reward, whose coins an advert can double, and leaves the level.
class WinFlow final : public Object, public IWinFlow {
    DESCRIBED(WinFlow)
public:
    /// Cancels the animation of the rewards if the level ends before it has started.
    ~WinFlow() override { _isSeen.TryCancel(); }

    void Count() override;
    Task<> Do() override;

private:
    Packs GetLevelReward() const;
    void DoubleCoins();
    void Give(const Packs& packs);
    Task<> ShowWinWindow();
    Task<> StartFlights(std::shared_ptr<WinWindowModel> window);

    CoreStateContext* _context = nullptr;
    WindowManager* _windows = nullptr;
    ILevelStarter* _starter = nullptr;
    GameItemConfig* _items = nullptr;
    LivesManager* _lives = nullptr;
    RewardManager* _rewards = nullptr;
    LevelTracker* _tracker = nullptr;
    std::vector<ILevelFollower*> _followers;
    std::vector<ILevelEndStep*> _steps;
    IAdvertManager* _adverts = nullptr;
    IHomeScreen* _home = nullptr;
    Packs _reward;
    bool _isCounted = false;
    const TaskSource<> _isSeen;
};

}  // namespace Game
