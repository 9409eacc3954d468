#include "Core/Screens/States/Transitions.h"

#include "Core/Basics/Input/EventSystemContainer.h"
#include "Core/Texts/SystemMessages.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/Scene.h"

namespace Core {

DESCRIBE(GameStateTransition) { is.A<IGameStateTransition>(); }
DESCRIBE(InitialTransition) { is.A<GameStateTransition>(); }
DESCRIBE(LoadingTransition) { is.A<GameStateTransition>(); }
DESCRIBE(DefaultTransition) { is.A<GameStateTransition>(); }

namespace {

constexpr float FadeTime = 0.1f;

/// The screen of the start, from the initial transition to the loading one.
struct StartScreen {
    Link<InitialLoadingScreen> screen;
};

/// It has its services from the whole run, so that it keeps no old scene alive.
SceneObject& ShowAcrossScenes(const std::string& address) {
    SceneObject& screen = Instantiate(address, nullptr, Current<RootContainer>().container.get());
    Current<Scene>().KeepAcrossLoads(screen);
    return screen;
}

Task<> FadeAway(Link<SceneObject> screen) {
    if (!screen) co_return;
    if (auto* group = screen->GetInChildren<CanvasGroup>()) co_await FadeTo(*group, 0, FadeTime);
    if (screen) screen->Destroy();
}

}  // namespace

Task<> GameStateTransition::Show() {
    const Handle block = EventSystemContainer::Block(ClassName());
    co_await ShowScreen();
}

Task<> GameStateTransition::Hide() {
    const Handle block = EventSystemContainer::Block(ClassName());
    co_await HideScreen();
}

Task<bool> GameStateTransition::AskToTryAgain() { return Core::AskToTryAgain(); }

Task<> InitialTransition::ShowScreen() {
    Current<StartScreen>().screen = ShowAcrossScenes("loading/start").GetInChildren<InitialLoadingScreen>();
    return Done();
}

Task<bool> LoadingTransition::AskToTryAgain() {
    _hasFailed = true;
    return Done(false);
}

Task<> LoadingTransition::HideScreen() {
    const Link<InitialLoadingScreen> screen = Current<StartScreen>().screen;
    if (!screen || _hasFailed) co_return;
    co_await screen->WaitForFullBar();
    co_await FadeAway(&screen->Owner());
}

Task<> DefaultTransition::ShowScreen() {
    _screen = &ShowAcrossScenes("loading/change");
    auto& group = *_screen->GetInChildren<CanvasGroup>();
    group.Alpha = 0;
    co_await FadeTo(group, 1, FadeTime);
    co_await EndOfFrame();
}

Task<> DefaultTransition::HideScreen() { return FadeAway(_screen); }

}  // namespace Core
