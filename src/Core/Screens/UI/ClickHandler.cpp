#include "Core/Screens/UI/ClickHandler.h"

#include "Core/Widgets/Components/ButtonAnimator.h"

namespace Core {

DESCRIBE(ClickHandler) {
    is.A<Component>();
    is.A<IBackButtonListener>();
}

namespace {

/// Keeps the first parameter alive until the work is done.
Task<> KeepUntilDone(std::shared_ptr<const void>, Task<> work) { co_await work; }

}  // namespace

void ClickAction::operator()() {
    if (!_begin || !_running.expired()) return;
    const auto running = std::make_shared<const bool>();
    _running = running;
    const auto begin = _begin;  // a copy, since the call may replace the action
    KeepUntilDone(running, begin()).Forget();
}

/// Adds the usual click sounds, unless the template has its own `ButtonAnimator`.
void ClickHandler::OnCreated() {
    auto* button = Owner().Get<Button>();
    if (!button) return;
    _click = button->OnClick.Listen([this] { OnClick(); });
    Owner().GetOrAdd<ButtonAnimator>();
}

}  // namespace Core
