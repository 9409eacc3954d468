#pragma once

#include "Core/Flow/GameState/GameState.h"
#include "Core/Screens/States/LoadingScreen.h"

namespace Core {

/// Covers the screen with a loading screen, which survives the change of scenes. Input is blocked while it comes and
/// goes.
class GameStateTransition : public IGameStateTransition {
    DESCRIBED(GameStateTransition)
public:
    Task<> Show() final;
    Task<> Hide() final;
    Task<bool> AskToTryAgain() override;

protected:
    virtual Task<> ShowScreen() = 0;
    virtual Task<> HideScreen() = 0;
};

/// For the start: its screen stays and follows the start-up.
class InitialTransition final : public GameStateTransition {
    DESCRIBED(InitialTransition)
    Task<> ShowScreen() override;
    Task<> HideScreen() override { return Done(); }
};

/// Into the first real state: goes on with the screen of the start, and takes it away when its bar is full. When the
/// state fails there is nothing to go back to: the screen stays, and whoever started the game asks what to do.
class LoadingTransition final : public GameStateTransition {
    DESCRIBED(LoadingTransition)
    Task<bool> AskToTryAgain() override;
    Task<> ShowScreen() override { return Done(); }
    Task<> HideScreen() override;
    bool _hasFailed = false;
};

/// For all later changes.
class DefaultTransition final : public GameStateTransition {
    DESCRIBED(DefaultTransition)
    Task<> ShowScreen() override;
    Task<> HideScreen() override;
    Link<SceneObject> _screen;
};

}  // namespace Core
