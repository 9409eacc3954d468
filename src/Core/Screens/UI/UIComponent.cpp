#include "Core/Screens/UI/UIComponent.h"

#include <fmt/format.h>

#include "Core/Basics/EventSystemContainer.h"
#include "Core/Screens/UIModules/UIModuleInjector.h"

namespace Core {

DESCRIBE(UIBase) {
    is.A<ReusableView>();
    is.Stored<&UIBase::_canvas>("Canvas");
    is.Stored<&UIBase::_group>("CanvasGroup");
    is.Stored<&UIBase::_raycaster>("Raycaster");
}
DESCRIBE(UIView) {
    is.A<UIBase>();
    is.A<IUIComponent>();
}
DESCRIBE(UIComponent<>) {
    is.A<UIBase>();
    is.A<IUIComponent>();
}

void UIBase::OnCreated() {
    if (!_canvas && !Owner().Get<Canvas>()) Owner().Add<Canvas>().OverridesSorting = false;
    if (!_raycaster) Owner().GetOrAdd<GraphicRaycaster>();
    if (!_group) _group = &Owner().GetOrAdd<CanvasGroup>();
    EndUse();
    OnAwake();
}

Task<> UIBase::IgnoreTapsUntilSeen(CancelToken token) {
    Group().BlocksRaycasts = false;
    co_await UnscaledDelay(SecondsToNotice, std::move(token));
    Group().BlocksRaycasts = true;
}

// ---- The view of a model -------------------------------------------------------------------------------------------

namespace {

/// Waits for a step, but throws `Canceled` as soon as the token is cancelled, whatever the step is waiting for.
Task<> StepUntil(CancelToken token, Task<> step) {
    co_await step.Until(token);
    token.ThrowIfCanceled();
}

}  // namespace

Task<> UIView::Initialize(std::shared_ptr<UIModel> model) {
    try {
        if (!CanShow(*model)) throw std::logic_error(fmt::format("{} can't show {}", ClassName(), model->ClassName()));
        model->CancellationToken().ThrowIfCanceled();
        BeginUse(model->CancellationToken());
        _model = model;
        Keep(Handle([this] { Forget(); }));
        _endModel = Component::LifeToken().OnCancel([model] { model->Destroy(); });
        Prepare();
        co_await StepUntil(model->CancellationToken(), OnInitialize());
    } catch (const Canceled&) {
        model->Destroy();
        throw;
    } catch (...) {
        Log::Exception(std::current_exception());  // callers only see that it was cancelled
        model->Destroy();
        throw Canceled();
    }
}

/// Removes all modules, so that the next model finds the view as it is in its template.
void UIView::Forget() {
    _model = nullptr;
    if (IsDestroyed()) return;
    for (auto* slots : Owner().GetAllInChildren<UIModuleInjector>(IncludeInactive)) slots->RejectAll();
}

Task<> UIView::Begin(bool isShow) {
    std::optional<Step>& requested = isShow ? _showing : _hiding;
    std::optional<Step>& opposite = isShow ? _hiding : _showing;
    if (requested) return requested->End.GetTask();
    if (opposite) CancelSource(opposite->Cancellation).Cancel();
    if (!_model) return Done();
    const Step step = requested.emplace();
    Run(std::static_pointer_cast<UIView>(shared_from_this()), _model, isShow, step).Forget();
    return step.End.GetTask();
}

Task<> UIView::Run(std::shared_ptr<UIView> view, std::shared_ptr<UIModel> model, bool isShow, Step step) {
    const Finally end([&] {
        std::optional<Step>& current = isShow ? view->_showing : view->_hiding;
        if (current && current->End == step.End) current.reset();
        step.End.TrySet();
    });
    try {
        const CancelSource cancellation{step.Cancellation.Token(), model->CancellationToken()};
        cancellation.Token().ThrowIfCanceled();
        co_await (isShow ? RunShow(view, model, cancellation.Token()) : RunHide(view, model, cancellation.Token()));
    } catch (...) {
        (isShow ? model->ShowInitiationSource : model->HideInitiationSource).TryFail(std::current_exception());
        (isShow ? model->ShowCompletionSource : model->HideCompletionSource).TryFail(std::current_exception());
        model->Destroy();  // the error was passed to the tasks above, which log it if they are not awaited
    }
}

Task<> UIView::RunShow(std::shared_ptr<UIView> view, std::shared_ptr<UIModel> model, CancelToken token) {
    model->ShowInitiationSource.TrySet();
    token.ThrowIfCanceled();
    co_await StepUntil(token, view->ShowInitiation(token));
    view->Owner().SetActive(true);
    co_await StepUntil(token, view->ShowCompletion(token));
    model->ShowCompletionSource.TrySet();
}

Task<> UIView::RunHide(std::shared_ptr<UIView> view, std::shared_ptr<UIModel> model, CancelToken token) {
    model->HideInitiationSource.TrySet();
    token.ThrowIfCanceled();
    co_await StepUntil(token, view->HideInitiation(token));
    view->Owner().SetActive(false);
    co_await StepUntil(token, view->HideCompletion(token));
    const Step hiding = *std::exchange(view->_hiding, std::nullopt);
    hiding.End.TrySet();  // first resumes the view's own coroutines, which `EndUse` cancels
    view->EndUse();       // before `HideCompletion` resumes others, which may reuse the view at once
    model->HideCompletionSource.TrySet();
    model->Destroy();
}

// ---- A view without a model ----------------------------------------------------------------------------------------

Task<> UIComponent<>::Show() {
    if (!IsInUse()) BeginUse({});
    return Run(&UIComponent::ShowInitiation, true, &UIComponent::ShowCompletion);
}

Task<> UIComponent<>::Hide() { return Run(&UIComponent::HideInitiation, false, &UIComponent::HideCompletion); }

/// Errors of the hooks are logged, and the view is shown or hidden nevertheless.
Task<> UIComponent<>::Run(Hook before, bool isActive, Hook after) {
    try {
        co_await (this->*before)();
    } catch (...) { Log::Exception(std::current_exception()); }
    if (IsDestroyed()) co_return;
    Owner().SetActive(isActive);
    try {
        co_await (this->*after)();
    } catch (...) { Log::Exception(std::current_exception()); }
}

}  // namespace Core
