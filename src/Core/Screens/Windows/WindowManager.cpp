#include "Core/Screens/Windows/WindowManager.h"

namespace Core {

DESCRIBE(WindowManager) {
    is.A<UIController>();
    is.Marked(Service{});
    is.Injected<&WindowManager::_dispatcher, &WindowManager::_widgets, &WindowManager::_queue>();
}
DESCRIBE(WindowDisplayAction) {
    is.A<QueueAction>();
    is.Injected<&WindowDisplayAction::_windows>();
}

void WindowManager::Enqueue(std::shared_ptr<WindowModel> model) {
    BlockThisFrame(model->ClassName()).Forget();
    _queue->Execute("WindowRuntimeDisplay", std::make_shared<WindowDisplayAction>(std::move(model)));
}

/// Blocks input until the end of the frame. The queue may open the window later in the frame, and a second tap before
/// that would open a second window.
Task<> WindowManager::BlockThisFrame(std::string_view context) {
    const Handle blocker = EventSystemContainer::Block(context);
    co_await EndOfFrame();
}

/// Blocks input until the window is fully visible.
Task<> WindowManager::ShowInternal(std::shared_ptr<UIModel> model) {
    const Handle blocker = EventSystemContainer::Block(model->ClassName());
    co_await UIController::ShowInternal(model).Until(model->CancellationToken());
}

void WindowManager::DispatchEvent(std::string_view event, UIModel& model, UIView& view) {
    _dispatcher->Dispatch(WindowEvent(event, view.GetClass(), model));
}

void WindowManager::ObserveInitiation(UIModel&, UIView& view) {
    if (auto* controller = dynamic_cast<IWidgetVisibilityController*>(&view)) _widgets->Push(*controller);
}
void WindowManager::ShowInitiation(UIModel& model, UIView& view) {
    DispatchEvent(WindowEvent::SHOW_INITIATION, model, view);
}
void WindowManager::ShowCompletion(UIModel& model, UIView& view) {
    DispatchEvent(WindowEvent::SHOW_COMPLETION, model, view);
}
void WindowManager::HideInitiation(UIModel& model, UIView& view) {
    DispatchEvent(WindowEvent::HIDE_INITIATION, model, view);
}
void WindowManager::HideCompletion(UIModel& model, UIView& view) {
    DispatchEvent(WindowEvent::HIDE_COMPLETION, model, view);
}
void WindowManager::ObserveCompletion(UIModel&, UIView& view) {
    if (auto* controller = dynamic_cast<IWidgetVisibilityController*>(&view)) _widgets->Remove(*controller);
}

// ---- The queue -----------------------------------------------------------------------------------------------------

Task<> WindowDisplayAction::Execute(CancelToken token) {
    try {
        co_await _windows->ShowInstant(_model)->HideCompletion().Until(token);
    } catch (const Canceled&) {
        _model->Destroy();
        throw;
    }
}

/// Destroys the model, so that code that awaits the window does not wait forever.
void WindowDisplayAction::Terminate() {
    QueueAction::Terminate();
    _model->Destroy();
}

}  // namespace Core
