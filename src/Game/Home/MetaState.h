#pragma once

#include "Core/Player/Items/ItemsUnderway.h"
#include "Core/Screens/Flies/FlyItemsSystem.h"
#include "Core/Screens/States/GameStateBase.h"
#include "Game/Home/LocationController.h"
#include "Game/Home/LocationsManager.h"
#include "Game/Home/MetaHUD.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

class MetaStateParams final : public IGameStateParams {
    DESCRIBED(MetaStateParams)
public:
    explicit MetaStateParams(Packs rewards) : Rewards(std::move(rewards)) {}
    const Packs Rewards;  ///< of the level he comes from; they are his, and fly to their counters
};

class MetaStateContext final : public GameStateContext<MetaStateParams> {
    DESCRIBED(MetaStateContext)
public:
    using GameStateContext::GameStateContext;
};

/// Lets the player build with what he has won, and opens the next place when one is finished.
class BuildFlow final : public Object {
    DESCRIBED(BuildFlow)
public:
    bool HasWork() const;

    /// Ends when he is back at the street, with the HUD there again and all that he got in it.
    Task<> Do();

private:
    Task<Packs> Build();  // and gives what there was for it
    Task<> ShowProgress();
    Task<Packs> Celebrate();

    MetaStateContext* _context = nullptr;
    LocationsManager* _locations = nullptr;
    LocationController* _street = nullptr;
    WindowManager* _windows = nullptr;
    FlyItemsSystem* _flies = nullptr;
    ItemsUnderway* _underway = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};

class MetaStateController final : public Object, public IGameStateController {
    DESCRIBED(MetaStateController)
public:
    Task<> Initialize() override;
    Task<> Start() override;
    void Dispose() override {}

private:
    Task<> KeepHUDAwayUntil(Task<> beginning);

    std::shared_ptr<QueueAction> _arrival;  // of what he has won
    MetaStateContext* _context = nullptr;
    BuildFlow* _build = nullptr;
    LocationController* _street = nullptr;
    IActionQueue* _queue = nullptr;
    ItemsUnderway* _underway = nullptr;
    GameItemConfig* _items = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};

/// The street between the levels.
class MetaState final : public GameState<MetaStateContext, MetaStateController, MetaHUD> {
    DESCRIBED(MetaState)
public:
    using GameState::GameState;

private:
    std::vector<std::string> AudioConfigs() const override { return {"audio/meta"}; }
    std::string SceneContext() const override { return "scenes/home"; }
    std::string HUD() const override { return "home/hud"; }
};

}  // namespace Game
