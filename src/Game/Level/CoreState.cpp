#include "Game/Level/CoreState.h"

#include "Core/Screens/States/Transitions.h"

namespace Game {

DESCRIBE(CoreStateParams) { is.A<IGameStateParams>(); }
DESCRIBE(CoreStateContext) {
    is.A<GameStateContext>();
    is.MadeFrom<IGameStateHolder*, LevelsManager*>();
    is.Marked(Service{"level"});
}
DESCRIBE(CoreStateController) {
    is.A<IGameStateController>();
    is.Marked(Service{"level"});
    is.Injected<&CoreStateController::_boards, &CoreStateController::_context, &CoreStateController::_lives,
                &CoreStateController::_refill, &CoreStateController::_uiManager>();
    is.On<&CoreStateController::OnBlockCollected>(BoardEvent::BLOCK_COLLECTED);
    is.On<&CoreStateController::WaitForALife>(GameStateEvent::FINISH_CHANGE);
}
DESCRIBE(CoreState) {
    is.A<GameState>();
    is.MadeFrom<std::shared_ptr<IGameStateParams>>();
    is.Injected<&CoreState::_followers>();
}
DESCRIBE(LevelStarter) {
    is.A<ILevelStarter>();
    is.Marked(Service{});
    is.Injected<&LevelStarter::_states, &LevelStarter::_levels>();
    is.Injected<&LevelStarter::_home>(Optional);
}

Task<> CoreStateController::Start() {
    co_await _boards->Start();
    co_await Preload("game/windows/won");
    co_await Preload("game/windows/out-of-space");
}

/// Creates a window once and removes it, so that it opens without delay at the end of the level.
Task<> CoreStateController::Preload(std::string window) {
    const Link<UIView> view = co_await _uiManager->CreateUI<UIView>(std::move(window), UILayer::UI);
    _uiManager->RemoveUI(view.Get());
}

void CoreStateController::Dispose() {
    _boards->Release();
    for (const auto& board : _boards->BoardControllers()) board->Release();
}

/// Counts the level as started after the first move. The game may open with a level, and players who close it before
/// they have moved must not lose a life.
void CoreStateController::OnBlockCollected() {
    if (!_lives->IsInLevel()) _lives->StartLevel();
}

/// Offers lives until the player has one. If the window cannot be shown, the player may play without.
Task<> CoreStateController::WaitForALife() {
    while (!_lives->HasLives()) co_await _refill->Do("level_start", _context->EndToken(), {.StopsWithOneLife = true});
}

std::vector<std::string> CoreState::AudioConfigs() const {
    if (Context->Level().Type == LevelType::Hard) return {"audio/core-hard"};
    return {std::ranges::any_of(_followers, &ILevelFollower::IsRace) ? "audio/core-race" : "audio/core"};
}

/// Does not wait for the new state, since the caller is usually destroyed with the old one.
void LevelStarter::Play(LevelConfig level) {
    _states->Enter<CoreState, DefaultTransition>(std::make_shared<CoreStateParams>(std::move(level))).Forget();
}

void LevelStarter::Leave(Packs rewards) {
    if (_home && _home->IsOpen())
        _home->Enter(std::move(rewards));
    else
        Play(_levels->GetCurrentLevelConfig());
}

}  // namespace Game
