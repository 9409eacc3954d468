/*
 * Blocks the screen until the model's wait ends or the player is allowed to give up. HideWhenDone
 * follows the model from initialisation on, while AllowClosing starts its countdown when the
 * window is shown. The back key, the veil and the close button all pass through TryCancel, which
 * ignores them until then.
 */
#include "Core/Screens/Windows/TimeoutScreen.h"

namespace Core {

DESCRIBE(TimeoutScreenModel) { is.A<WindowModel>(); }
DESCRIBE(TimeoutScreen) {
    is.A<Window<TimeoutScreenModel>>();
    is.A<IWidgetVisibilityController>();
    is.Stored<&TimeoutScreen::_text>("Text");
    is.Stored<&TimeoutScreen::_textTimeout>("TextTimeout");
}

Task<> TimeoutScreen::OnInitialize() {
    _text->SetActive(true);
    _textTimeout->SetActive(false);
    _closable = false;
    HideWhenDone(GetModel()).Forget();
    return WindowView::OnInitialize();
}

Task<> TimeoutScreen::HideWhenDone(std::shared_ptr<UIModel> model) {
    co_await static_cast<TimeoutScreenModel&>(*model).Completion().Until(model->CancellationToken());
    co_await model->ShowCompletion();  // hiding it earlier would remove it without an animation
    co_await Hide();
}

Task<> TimeoutScreen::ShowCompletion(CancelToken token) {
    // Uses the model's token, since the countdown continues after the window has been shown.
    AllowClosing(Model()->CancellationToken()).Forget();
    return WindowView::ShowCompletion(token);
}

Task<> TimeoutScreen::AllowClosing(CancelToken token) {
    co_await Delay(Model()->Timeout, token);
    _textTimeout->SetActive(true);
    _closable = true;
}

bool TimeoutScreen::TryCancel() {
    // Only signals CloseToken to whoever is waiting; the base class handler that follows hides the
    // window.
    if (_closable && Model()) Model()->Cancel();
    return _closable;
}

void TimeoutScreen::OnBackButton() {
    if (TryCancel()) WindowView::OnBackButton();
}
void TimeoutScreen::OnVeilClick() {
    if (TryCancel()) WindowView::OnVeilClick();
}
void TimeoutScreen::OnCloseClick() {
    if (TryCancel()) WindowView::OnCloseClick();
}

}  // namespace Core
