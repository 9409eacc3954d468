/*
 * Shows and hides the permanent interface and keeps its widgets in step with what the sources
 * provide. Requests by event are counted in `_hideCount`, and only its steps from 0 to 1 and from
 * 1 to 0 hide or show the HUD. Animations and the wait before taps count share the cancel source
 * `_animation`, so a new request stops what the last one began. `_backButton` is held from
 * `ShowInitiation` to `HideCompletion`, which tells `AnimateShow` how the HUD was hidden.
 */
#include "Core/Screens/HUD/HUD.h"

#include "Core/Flow/GameState/GameState.h"
#include "Engine/Input/Input.h"

namespace Core {

DESCRIBE(HUD) {
    is.A<UIComponent<>>();
    is.A<IBackButtonListener>();
    is.A<IWidgetVisibilityController>();
    is.Injected<&HUD::_widgets, &HUD::_dispatcher, &HUD::_sources>();
    is.Stored<&HUD::_animator>("UIAnimator");
    is.Stored<&HUD::_moduleInjector>("Modules");
    is.On<&HUD::AnimateShow>(HUDEvent::SHOW);
    is.On<&HUD::AnimateHide>(HUDEvent::HIDE);
    is.On<&HUD::RefreshWidgets>(HUDEvent::REFRESH);
    is.On<&HUD::DisableUntilSeen>(GameStateEvent::FINISH_CHANGE);
}

CancelToken HUD::BeginAnimation() {
    // The new source is in place before the old one is canceled, so code that runs on cancellation
    // already finds the new one.
    std::exchange(_animation, CancelSource()).Cancel();
    return _animation.Token();
}

Task<> HUD::AnimateHide() {
    const CancelToken token = BeginAnimation();
    if (_hideCount++ > 0) co_return;
    // Runs even if the animation is canceled or fails. It also makes the group interactable again,
    // for the next time the HUD becomes active.
    const Finally end([&] {
        Owner().SetActive(false);
        Group().IsInteractable = true;
    });
    Group().IsInteractable = false;
    if (_animator) co_await _animator->Hide(GetTransform(), token);
}

Task<> HUD::AnimateShow() {
    if (_hideCount == 0) co_return;
    const CancelToken token = BeginAnimation();
    // After two `HIDE` events the count is 2: the first `SHOW` lowers it to 1 and stops here, the
    // second reaches 0 and goes on.
    if (--_hideCount > 0) co_return;
    // Has to come after `BeginAnimation`, since its delay takes the token of the new source. A
    // later `HIDE` then cancels the delay too.
    DisableUntilSeen().Forget();
    if (_backButton)
        Owner().SetActive(true);
    else
        co_await Show();  // the game state had hidden it with `Hide`
    if (_animator) co_await _animator->Show(GetTransform(), token);
}

/// Disables the buttons until the player has had time to notice them. From then on, each tap counts, even if the player
/// has been tapping on the same spot all the time.
Task<> HUD::DisableUntilSeen() {
    // If a second call comes during the delay, the first wakes up with 1 while the counter is 2,
    // and leaves the buttons disabled. The wait thus counts from the last appearance.
    const int appearance = ++_appearances;
    Group().IsInteractable = false;
    co_await UnscaledDelay(SecondsToNotice, _animation.Token());
    if (appearance != _appearances) co_return;  // a later call enables them
    Group().IsInteractable = true;
    Current<Input>().EndTapsOn(Owner());  // but not on a window above
}

// ---- Widgets -------------------------------------------------------------------------------------------------------

Task<> HUD::InjectWidget(std::shared_ptr<UIModuleInjection> injection) {
    if (!_moduleInjector || !injection) co_return;
    if (!_moduleInjector->HasSlot(injection->RootID)) {
        Log::Warning("[HUD] {} has no slot \"{}\" for {}", Owner().Name, injection->RootID, injection->Key);
        co_return;
    }
    const Link<ModuleView> module = co_await _moduleInjector->Inject(std::move(injection));
    // Without a module there is nothing to announce, so listeners hear only of widgets that were
    // really added.
    if (module) _dispatcher->Dispatch(WidgetEvent(WidgetEvent::INJECT, module->InstanceID));
}

Task<> HUD::InjectWidgets(std::vector<std::shared_ptr<UIModuleInjection>> injections) {
    std::vector<Task<>> tasks;
    for (auto& injection : injections) tasks.push_back(InjectWidget(std::move(injection)));
    return WhenAll(std::move(tasks));
}

void HUD::RejectWidget(const UIModuleInjection& injection) {
    if (!_moduleInjector) return;
    _moduleInjector->Reject(injection);
    _dispatcher->Dispatch(WidgetEvent(WidgetEvent::REJECT, injection.InstanceID));
}

void HUD::RejectWidgets(const std::vector<std::shared_ptr<UIModuleInjection>>& injections) {
    for (const auto& injection : injections) {
        if (injection) RejectWidget(*injection);
    }
}

void HUD::RefreshWidgets() {
    IWidgetSource::Widgets current;
    for (const IWidgetSource* source : _sources) {
        for (auto& widget : source->GetWidgets()) current.push_back(std::move(widget));
    }
    // Compares the requests themselves, not the pointers, because a source may create new objects
    // on each call. Entries must not be null.
    const auto isIn = [](const IWidgetSource::Widgets& list, const UIModuleInjection& widget) {
        return std::ranges::any_of(list, [&](const auto& other) { return *other == widget; });
    };
    // If the sources gave A and B before and now give B and C, A is rejected, C is injected and B
    // stays untouched.
    const auto previous = std::exchange(_fromSources, current);
    for (const auto& widget : previous) {
        if (!isIn(current, *widget)) RejectWidget(*widget);
    }
    for (const auto& widget : current) {
        if (!isIn(previous, *widget)) InjectWidget(widget).Forget();
    }
}

// ---- Showing and hiding --------------------------------------------------------------------------------------------

Task<> HUD::ShowInitiation() {
    _backButton = Current<EventSystemContainer>().RegisterBackButtonListener(*this);
    RefreshWidgets();
    return Done();
}

Task<> HUD::ShowCompletion() {
    _widgets->Push(*this);
    return Done();
}

Task<> HUD::HideCompletion() {
    _widgets->Remove(*this);
    _backButton.Release();
    return Done();
}

}  // namespace Core
