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

/// Provides the configuration of the level in play. Without parameters, it is the player's current level.
class CoreStateContext final : public GameStateContext<CoreStateParams> {
    DESCRIBED(CoreStateContext)
public:
    CoreStateContext(IGameStateHolder* state, LevelsManager* levels)
        : GameStateContext(state), _level(Params ? Params->LevelConfig : levels->GetCurrentLevelConfig()) {}
    const LevelConfig& Level() const { return _level; }

private:
    const LevelConfig _level;
};

/// Creates the boards behind the loading screen, and starts the level once everything is loaded.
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

/// The game state of a level. Each attempt is a new state, even at the same level.
class CoreState final : public GameState<CoreStateContext, CoreStateController, CoreHUD> {
    DESCRIBED(CoreState)
public:
    using GameState::GameState;

private:
    std::vector<std::string> AudioConfigs() const override;
    std::string SceneContext() const override { return "scenes/level"; }
    std::string HUD() const override { return "game/hud"; }
    std::vector<ILevelFollower*> _followers;
};

/// Starts and leaves levels by changing the game state.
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
