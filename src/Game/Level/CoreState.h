#pragma once

#include "Core/Screens/States/GameStateBase.h"
#include "Game/Level/CoreHUD.h"
#include "Game/Lives/RefillLivesFlow.h"
#include "Game/Play/BoardsManager.h"

namespace Game {

class CoreStateParams final : public IGameStateParams {
    DESCRIBED(CoreStateParams)
public:
    explicit CoreStateParams(Game::LevelConfig level) : LevelConfig(std::move(level)) {}
    const Game::LevelConfig LevelConfig;
};

/// What everybody in a level knows of it. Without parameters, it is the one that the player has reached.
class CoreStateContext final : public GameStateContext<CoreStateParams> {
    DESCRIBED(CoreStateContext)
public:
    CoreStateContext(IGameStateHolder* state, LevelsManager* levels)
        : GameStateContext(state), _level(Params ? Params->LevelConfig : levels->GetCurrentLevelConfig()) {}
    const LevelConfig& Level() const { return _level; }

private:
    const LevelConfig _level;
};

/// Builds the boards behind the loading screen, and begins when everything is there.
class CoreStateController final : public Object, public IGameStateController {
    DESCRIBED(CoreStateController)
public:
    Task<> Initialize() override { return _boards->Initialize(_context->Level()); }
    Task<> Start() override;
    void Dispose() override;

private:
    Task<> Preload(std::string window);
    void OnBlockCollected();
    Task<> WaitForALife();

    BoardsManager* _boards = nullptr;
    CoreStateContext* _context = nullptr;
    LivesManager* _lives = nullptr;
    RefillLivesFlow* _refill = nullptr;
    IUIManager* _uiManager = nullptr;
};

/// Plays a level. Another one, or the same one again, is always a new state.
class CoreState final : public GameState<CoreStateContext, CoreStateController, CoreHUD> {
    DESCRIBED(CoreState)
public:
    using GameState::GameState;

private:
    std::vector<std::string> AudioConfigs() const override;
    std::string SceneContext() const override { return "scenes/level"; }
    std::string HUD() const override { return "game/hud"; }
    std::vector<ILevelFollower*> _events;
};

/// Leads into a level from wherever the player is.
class LevelStarter final : public Object, public ILevelStarter {
    DESCRIBED(LevelStarter)
public:
    void Play(LevelConfig level) override;
    void Leave(Packs rewards) override;

private:
    IGameStateManager* _states = nullptr;
    LevelsManager* _levels = nullptr;
    IHomeScreen* _home = nullptr;
};

}  // namespace Game
