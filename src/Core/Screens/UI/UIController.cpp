/*
 * Opens screens and keeps track of them until they end. `Begin` injects a model, and
 * `ShowInternal` creates its view and takes it through initialization and showing. Beside that
 * runs `Observe`, which lists the screen in `_screens`, calls a hook at each milestone, and
 * finally unlists the screen and returns its view. `Hide`, `Find` and `HasReached` search the same
 * list.
 */
#include "Core/Screens/UI/UIController.h"

#include <algorithm>
#include <ranges>

#include "Engine/Container/ContainerContext.h"

namespace Core {

DESCRIBE(UIController) {
    is.A<IGameStateContainer>();
    is.Injected<&UIController::_uiManager>();
}

void UIController::Hide(const UIModel& model) {
    const auto found = std::ranges::find(_screens, &model, [](const Screen& screen) { return screen.Model.get(); });
    if (found != _screens.end() && found->View) found->View->Hide().Forget();
}

void UIController::Hide(const ClassInfo& view) {
    const auto newestFirst = std::views::reverse(_screens);
    const auto found = std::ranges::find_if(
        newestFirst, [&](const Screen& screen) { return screen.View && &screen.View->GetClass() == &view; });
    if (found != newestFirst.end()) found->View->Hide().Forget();
}

std::shared_ptr<UIModel> UIController::Find(std::string_view model) const {
    const auto found =
        std::ranges::find(_screens, model, [](const Screen& screen) { return screen.Model->ClassName(); });
    return found != _screens.end() ? found->Model : nullptr;
}

bool UIController::HasReached(std::string_view view, Task<> (UIModel::*milestone)() const) const {
    return std::ranges::any_of(_screens, [&](const Screen& screen) {
        return screen.View && screen.View->ClassName() == view && (*screen.Model.*milestone)().HasSucceeded();
    });
}

void UIController::Begin(const std::shared_ptr<UIModel>& model) {
    ContainerContext::Inject(*model);
    ShowInternal(model).Forget();
}

/// Destroys the model if no view was created, also if the game ends before that.
Task<> UIController::ShowInternal(std::shared_ptr<UIModel> model) {
    Link<UIView> view;
    const Finally end([&] {
        if (!view) model->Destroy();
    });
    view = co_await _uiManager->CreateUI<UIView>(model->AssetKey, model->Layer, model->CancellationToken());
    if (!view) co_return;
    // Comes before `Initialize`, so that a failure there is noticed too: it destroys the model,
    // the awaited milestone is cancelled, and `Observe` cleans up.
    Observe(model, std::static_pointer_cast<UIView>(view->shared_from_this())).Forget();
    co_await view->Initialize(model);
    co_await view->Show();
}

Task<> UIController::Observe(std::shared_ptr<UIModel> model, std::shared_ptr<UIView> view) {
    // Runs after the last milestone, but also when one is cancelled or fails, because the
    // `co_await` then throws and the remaining hooks are skipped. `ObserveCompletion` comes first,
    // while the screen is still listed and its view has not been returned.
    const Finally end([&] {
        ObserveCompletion(*model, *view);
        std::erase_if(_screens, [&](const Screen& screen) { return screen.Model == model; });
        _uiManager->RemoveUI(view.get());
    });
    _screens.push_back({model, view.get()});
    ObserveInitiation(*model, *view);
    co_await model->ShowInitiation();
    ShowInitiation(*model, *view);
    co_await model->ShowCompletion();
    ShowCompletion(*model, *view);
    co_await model->HideInitiation();
    HideInitiation(*model, *view);
    co_await model->HideCompletion();
    HideCompletion(*model, *view);
}

}  // namespace Core
