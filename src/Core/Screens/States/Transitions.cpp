/*
 * Creates a loading screen, keeps it through the change of scenes and removes it after hiding,
 * with input blocked while it appears and disappears. `FindScreen` has to run first, since it sets
 * the `_screen` that the other steps use. Without a UI manager it stays null, and nothing is shown
 * or hidden.
 */
#include "Core/Screens/States/Transitions.h"

#include "Core/Basics/EventSystemContainer.h"
#include "Core/Texts/SystemMessages.h"
#include "Engine/Scene/Scene.h"

namespace Core {

DESCRIBE(GameStateTransition) {
    is.A<IGameStateTransition>();
    is.Injected<&GameStateTransition::_uiManager>(Optional);
}
DESCRIBE(InitialTransition) { is.A<GameStateTransition>(); }
DESCRIBE(LoadingTransition) { is.A<GameStateTransition>(); }
DESCRIBE(DefaultTransition) { is.A<GameStateTransition>(); }

Task<> GameStateTransition::Show() {
    const Handle block = EventSystemContainer::Block(ClassName());
    co_await ShowScreen();
}

Task<> GameStateTransition::Hide() {
    const Handle block = EventSystemContainer::Block(ClassName());
    co_await HideScreen();
}

Task<bool> GameStateTransition::AskToTryAgain() { return Core::AskToTryAgain(); }

Task<> GameStateTransition::FindScreen() {
    if (!_uiManager) co_return;
    const Link<Component> view = co_await _uiManager->CreateUI(_class, _template, UILayer::None);
    _screen = dynamic_cast<LoadingScreen*>(view.Get());
}

Task<> GameStateTransition::ShowScreen() {
    co_await FindScreen();
    if (!_screen) co_return;
    // Done before the screen appears, since loading a scene would otherwise destroy it with the
    // old one.
    Current<Scene>().KeepAcrossLoads(_screen->Owner());
    co_await _screen->Show();
}

Task<> GameStateTransition::HideScreen() {
    if (!_screen) co_return;
    co_await _screen->Hide();
    _uiManager->RemoveUI(_screen.Get());
}

Task<bool> LoadingTransition::AskToTryAgain() {
    // Makes the later `HideScreen` do nothing, so the loading screen stays open.
    _hasFailed = true;
    return Done(false);
}

}  // namespace Core
