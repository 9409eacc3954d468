#pragma once

#include "Core/Flow/GameState/GameState.h"
#include "Core/Screens/States/LoadingScreen.h"

namespace Core {

/// Covers the screen with a loading screen while scenes change. Blocks input while the loading screen appears and
/// disappears.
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
    Task<> FindScreen();  ///< takes the existing loading screen, or creates one

private:
    const ClassInfo& _class;
    const std::string _template;
    IUIManager* _uiManager = nullptr;
    Link<LoadingScreen> _screen;
};

/// For the start of the game. Its loading screen stays open and shows the progress of the start-up.
class InitialTransition final : public GameStateTransition {
    DESCRIBED(InitialTransition)
public:
    InitialTransition() : GameStateTransition(InitialLoadingScreen::Class(), "loading/start") {}

private:
    Task<> HideScreen() override { return Done(); }
};

/// For the change from the start-up to the first screen of the game. Takes over the loading screen of
/// `InitialTransition`, and hides it when its progress bar is full. If the new state fails, there is no earlier state
/// to return to: the loading screen stays open, and `Launch` asks the player what to do.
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

/// For all later state changes.
class DefaultTransition final : public GameStateTransition {
    DESCRIBED(DefaultTransition)
public:
    DefaultTransition() : GameStateTransition(DefaultLoadingScreen::Class(), "loading/change") {}
};

}  // namespace Core
