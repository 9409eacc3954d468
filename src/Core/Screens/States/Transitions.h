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
    GameStateTransition(const ClassInfo& screen, std::string loadingScreenTemplate)
        : _class(screen), _template(std::move(loadingScreenTemplate)) {}

    virtual Task<> ShowScreen();
    virtual Task<> HideScreen();
    Task<> FindScreen();  ///< the one that is there already, or a new one

private:
    const ClassInfo& _class;
    const std::string _template;
    IUIManager* _uiManager = nullptr;
    Link<LoadingScreen> _screen;
};

/// For the start: its screen stays and follows the start-up.
class InitialTransition final : public GameStateTransition {
    DESCRIBED(InitialTransition)
public:
    InitialTransition() : GameStateTransition(InitialLoadingScreen::Class(), "loading/start") {}

private:
    Task<> HideScreen() override { return Done(); }
};

/// Into the first real state: goes on with the screen of the start, and takes it away when its bar is full. When the
/// state fails there is nothing to go back to: the screen stays, and whoever started the game asks what to do.
class LoadingTransition final : public GameStateTransition {
    DESCRIBED(LoadingTransition)
public:
    LoadingTransition() : GameStateTransition(InitialLoadingScreen::Class(), "loading/start") {}
    Task<bool> AskToTryAgain() override;

private:
    Task<> ShowScreen() override { return FindScreen(); }
    Task<> HideScreen() override { return _hasFailed ? Done() : GameStateTransition::HideScreen(); }
    bool _hasFailed = false;
};

/// For all later changes.
class DefaultTransition final : public GameStateTransition {
    DESCRIBED(DefaultTransition)
public:
    DefaultTransition() : GameStateTransition(DefaultLoadingScreen::Class(), "loading/change") {}
};

}  // namespace Core
