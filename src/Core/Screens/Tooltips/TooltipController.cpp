/*
 * Keeps one current tooltip and decides when it closes. `ObserveInitiation` replaces `_current`
 * with the new model, `ShowCompletion` starts the wait for a timeout or a tap elsewhere, and
 * `Forget` clears it. The wait can outlast its tooltip, so it compares its model with `_current`
 * before it hides anything.
 */
#include "Core/Screens/Tooltips/TooltipController.h"

#include "Core/Basics/EventSystemContainer.h"
#include "Core/Basics/SceneExtensions.h"
#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Engine/Input/Input.h"

namespace Core {

DESCRIBE(TooltipController) {
    is.A<UIController>();
    is.Marked(Service{});
    is.On<&TooltipController::OnWindow>(WindowEvent::SHOW_INITIATION);
    // Listens to both events, so a tooltip opened while the window was appearing closes too.
    is.On<&TooltipController::OnWindow>(WindowEvent::SHOW_COMPLETION);
    is.On<&TooltipController::HideCurrent>(HUDEvent::HIDE);
    is.On<&TooltipController::HideCurrent>(TooltipEvent::HIDE_ACTIVE);
}

Task<> TooltipController::ShowInternal(std::shared_ptr<UIModel> model) {
    // Showing the same contents again works as a switch: it closes the open tooltip instead of
    // opening another.
    if (!_current || !_current->ContentEquals(static_cast<TooltipModel&>(*model)))
        return UIController::ShowInternal(std::move(model));
    if (Current<Loop>().UnscaledTime() >= _closableFrom)
        HideCurrent();  // an earlier second tap is part of a double tap
    // This model gets no view, so it is destroyed here.
    model->Destroy();
    return Done();
}

void TooltipController::ObserveInitiation(UIModel& model, UIView&) {
    // Has to come before the assignment, or it would hide the new tooltip.
    HideCurrent();
    _current = std::static_pointer_cast<TooltipModel>(model.shared_from_this());
    _closableFrom = Current<Loop>().UnscaledTime() + SecondsToNotice;
}

void TooltipController::ShowCompletion(UIModel& model, UIView& view) {
    if (_current.get() == &model) HideInTime(_current, static_cast<Tooltip*>(&view)).Forget();
}

void TooltipController::Forget(const UIModel& model) {
    if (_current.get() == &model) _current = nullptr;
}

void TooltipController::HideCurrent() {
    // The copy keeps the model alive even if hiding leads to `Forget`, which clears `_current`.
    if (const auto current = _current) Hide(*current);
}

void TooltipController::OnWindow() {
    if (_current && _current->Parameters.RemoveOnWindow) HideCurrent();
}

Task<> TooltipController::HideInTime(std::shared_ptr<TooltipModel> model, Link<Tooltip> view) {
    constexpr float DefaultTimeout = 3;
    const float timeout = model->Parameters.Timeout.value_or(DefaultTimeout);
    // The timeout, 3 seconds by default, counts from the end of the show animation.
    co_await WhenAny({WaitForTapElsewhere(model, view), Delay(timeout, model->CancellationToken())});
    if (_current == model) HideCurrent();
}

/// Completes when the player taps outside the tooltip. Taps on the target do not count, since it handles them itself,
/// usually by showing the same tooltip again.
Task<> TooltipController::WaitForTapElsewhere(std::shared_ptr<TooltipModel> model, Link<Tooltip> view) {
    const CancelToken token = model->CancellationToken();
    const auto hits = [](const Link<SceneObject>& object, Vector2 point) {
        return object && object->GetTransform().HasRect() && ContainsScreenPoint(*object, point);
    };
    co_await NextFrame(token);  // ignores the tap that has opened it
    while (view && _current == model) {
        co_await NextFrame(token);
        const Input& input = Current<Input>();
        // The view may have gone during the wait; the loop condition then ends the loop.
        if (!input.WasAnythingPressed() || !view) continue;
        const std::optional<Vector2> point = input.PressedAt();
        if (point && hits(model->Parameters.Target, *point)) continue;
        // A press without a position counts as a tap elsewhere. A tap on the bubble runs its click
        // callback and leaves it open.
        if (!point || !hits(&view->Root(), *point)) co_return;
        view->OnClick();
    }
}

}  // namespace Core
