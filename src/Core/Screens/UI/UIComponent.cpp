#include "Core/Screens/UI/UIComponent.h"

#include <fmt/format.h>

namespace Core {

DESCRIBE(UIBase) { is.A<Component>(); }
DESCRIBE(UIView) {
    is.A<UIBase>();
    is.A<IUIComponent>();
}
DESCRIBE(UIComponent<>) {
    is.A<UIBase>();
    is.A<IUIComponent>();
}

void UIBase::OnCreated() {
    if (!Owner().Get<Canvas>()) Owner().Add<Canvas>().OverridesSorting = false;
    Owner().GetOrAdd<GraphicRaycaster>();
    _group = &Owner().GetOrAdd<CanvasGroup>();
    OnAwake();
}

// ---- The view of a model -------------------------------------------------------------------------------------------

Task<> UIView::Initialize(std::shared_ptr<UIModel> model) {
    try {
        if (!Shows(*model)) throw std::logic_error(fmt::format("{} can't show {}", ClassName(), model->ClassName()));
        _model = model;
        _endModel = LifeToken().OnCancel([model] { model->Destroy(); });
        co_await OnInitialize();
    } catch (...) {
        model->Destroy();
        throw;
    }
}

Task<> UIView::Begin(bool isShow) {
    std::optional<Step>& own = isShow ? _showing : _hiding;
    std::optional<Step>& other = isShow ? _hiding : _showing;
    if (own) return own->end.GetTask();
    if (other) CancelSource(other->cancellation).Cancel();
    const Step step = own.emplace();
    Run(isShow, step).Forget();
    return step.end.GetTask();
}

Task<> UIView::Run(bool isShow, Step step) {
    const auto model = _model;
    const Finally end([&] {
        std::optional<Step>& own = isShow ? _showing : _hiding;
        if (own && own->end == step.end) own.reset();
        step.end.TrySet();
    });
    if (!model) co_return;
    try {
        const CancelSource cancellation{step.cancellation.Token(), model->CancellationToken()};
        cancellation.Token().ThrowIfCanceled();
        co_await (isShow ? RunShow(model, cancellation.Token()) : RunHide(model, cancellation.Token()));
    } catch (...) {
        (isShow ? model->ShowInitiationSource : model->HideInitiationSource).TryFail(std::current_exception());
        (isShow ? model->ShowCompletionSource : model->HideCompletionSource).TryFail(std::current_exception());
        model->Destroy();
        if (_model == model) _model = nullptr;
        throw;
    }
}

Task<> UIView::RunShow(std::shared_ptr<UIModel> model, CancelToken token) {
    model->ShowInitiationSource.TrySet();
    co_await ShowInitiation(token);
    token.ThrowIfCanceled();
    Owner().SetActive(true);
    co_await ShowCompletion(token);
    token.ThrowIfCanceled();
    model->ShowCompletionSource.TrySet();
}

Task<> UIView::RunHide(std::shared_ptr<UIModel> model, CancelToken token) {
    model->HideInitiationSource.TrySet();
    co_await HideInitiation(token);
    token.ThrowIfCanceled();
    Owner().SetActive(false);
    co_await HideCompletion(token);
    token.ThrowIfCanceled();
    _model = nullptr;  // whoever waits for the end may use this view again at once
    _hiding.reset();
    model->HideCompletionSource.TrySet();
    model->Destroy();
}

// ---- A view without a model ----------------------------------------------------------------------------------------

Task<> UIComponent<>::Show() {
    try {
        co_await ShowInitiation();
        Owner().SetActive(true);
        co_await ShowCompletion();
    } catch (...) { Log::Exception(std::current_exception()); }
}

Task<> UIComponent<>::Hide() {
    try {
        co_await HideInitiation();
        Owner().SetActive(false);
        co_await HideCompletion();
    } catch (...) { Log::Exception(std::current_exception()); }
}

}  // namespace Core
