#pragma once

#include "Core/Player/Items/IncomingItems.h"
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
    const Packs Rewards;  ///< of the last level; already granted, and only their animation is left
};

class MetaStateContext final : public GameStateContext<MetaStateParams> {
    DESCRIBED(MetaStateContext)
public:
    using GameStateContext::GameStateContext;
};

/// Lets the player build with the supplies they have won, and opens the next location when one is finished.
class BuildFlow final : public Object {
    DESCRIBED(BuildFlow)
public:
    bool HasWork() const;

    /// Completes when the HUD is back, and the rewards for finished locations have arrived in it.
    Task<> Do();

private:
    Task<Packs> Build();  // returns the rewards that it has given
    Task<> ShowProgress();
    Task<Packs> Celebrate();

    MetaStateContext* _context = nullptr;
    LocationsManager* _locations = nullptr;
    LocationController* _street = nullptr;
    WindowManager* _windows = nullptr;
    FlyItemsSystem* _flies = nullptr;
    IncomingItems* _incoming = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};

class MetaStateController final : public Object, public IGameStateController {
    DESCRIBED(MetaStateController)
public:
    Task<> Initialize() override;
    Task<> Start() override;
    void Dispose() override {}

private:
    Task<> KeepHUDHiddenUntil(Task<> beginning);

    std::shared_ptr<QueueAction> _arrival;  // shows the rewards of the last level
    MetaStateContext* _context = nullptr;
    BuildFlow* _build = nullptr;
    LocationController* _street = nullptr;
    IActionQueue* _queue = nullptr;
    IncomingItems* _incoming = nullptr;
    GameItemConfig* _items = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};

/// The game state at home, on the street between the levels.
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
