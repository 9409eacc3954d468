/*
 * Runs the life of a game state. `SwitchScene` loads the common scene and instantiates the
 * template that binds the state's services; `Enter` then finds the controller among them, and
 * awaits loading, initialization, the HUD and the start one after the other. `Exit` takes this
 * down again, and drops the container last but for the tweens. The managers are optional: without
 * them the audio and HUD steps end at once.
 */
#include "Core/Screens/States/GameStateBase.h"

#include "Core/Basics/EventSystemContainer.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Motion/Tween.h"

namespace Core {

DESCRIBE(GameStateBase) {
    is.A<IGameState>();
    is.Injected<&GameStateBase::_uiManager, &GameStateBase::_audioManager>(Optional);
}

Task<> GameStateBase::SwitchScene(IScope* scope) {
    co_await SwitchToCommonScene(std::string(ClassName()), scope);
    const auto step = StartChild(scope, "LoadSceneContext");
    Instantiate(SceneContext());
}

Task<> GameStateBase::Enter(IScope* scope) {
    Log::Info("[GameState] {}: Enter", ClassName());
    // Comes before any loading, since `FindController` in `GameState` also sets the `Context` that
    // `LoadResources` may use.
    if (const auto container = ContainerContext::Get()) _controller = FindController(*container);
    EventSystemContainer::ResetBlockers(ClassName());
    const Handle blocker = EventSystemContainer::Block(ClassName());
    co_await Trace(scope, "LoadResources",
                   [this](IScope* child) { return WhenAll(LoadAudio(child), LoadResources(child)); });
    co_await Trace(scope, "Initialize", [this](IScope*) { return _controller ? _controller->Initialize() : Done(); });
    co_await Trace(scope, "ShowHUD", [this](IScope*) { return ShowHUD(); });
    co_await Trace(scope, "Start", [this](IScope*) { return _controller ? _controller->Start() : Done(); });
}

Task<> GameStateBase::Exit(IScope* scope) {
    Log::Info("[GameState] {}: Exit", ClassName());
    co_await Trace(scope, "HideHUD", [this](IScope*) { return HideHUD(); });
    if (_controller) _controller->Dispose();
    UnloadResources();
    // The services are resolved from the container, so they have to be cleared before it is
    // dropped.
    if (const auto container = ContainerContext::Get()) {
        for (IGameStateContainer* service : container->ResolveAll<IGameStateContainer>()) service->Clear();
    }
    ContainerContext::Clear();
    KillAllTweens();
}

Task<> GameStateBase::LoadAudio(IScope* scope) {
    const auto step = StartChild(scope, "LoadAudio");
    if (!_audioManager) co_return;
    co_await _audioManager->LoadConfigs(AudioConfigs());
    _audioManager->StopMusic();
    co_await _audioManager->LoadAssets();
    _audioManager->PlayMusic();
}

Task<> GameStateBase::ShowHUD() {
    if (!_uiManager) co_return;
    _hudView = co_await _uiManager->CreateUI(HUDClass(), HUD(), UILayer::UI);
    _hud = dynamic_cast<IUIComponent*>(_hudView.Get());
    if (_hud) co_await _hud->Show();
    // A HUD that is unwanted at the start is still shown first, then hidden. Without parameters it
    // stays visible.
    if (_hud && Params && !Params->ShowHUDAtStart()) co_await _hud->Hide();
}

Task<> GameStateBase::HideHUD() {
    if (!_hud) co_return;
    co_await _hud->Hide();
    // Needs no null check: `_hud` is only set after `ShowHUD` has found a UI manager.
    _uiManager->RemoveUI(_hudView);
}

}  // namespace Core
