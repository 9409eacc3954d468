/*
 * Creates an alert, replaces the one before it and plays its animation of sliding in and out.
 * ShowAlert starts Observe, which holds the model as the active one and removes the view once the
 * model is hidden or destroyed. The view hides itself at the end of ShowContent, which completes
 * that cycle.
 */
#include "Core/Screens/Windows/Alert.h"

#include "Engine/Motion/Tween.h"

namespace Core {

DESCRIBE(AlertModel) { is.A<UIModel>(); }
DESCRIBE(AlertOverlayModel) { is.A<AlertModel>(); }
DESCRIBE(BigAlertModel) { is.A<AlertModel>(); }
DESCRIBE(Alert) {
    is.A<UIComponent<AlertModel>>();
    is.Stored<&Alert::_text>("Text");
    is.Stored<&Alert::_content>("Content");
}
DESCRIBE(AlertManager) {
    is.Injected<&AlertManager::_uiManager>();
    is.Marked(Service{});
}

Task<> Alert::OnInitialize() {
    _text->UpdateKey(Model()->Text);
    _content->GetTransform().SetAnchoredPosition({0, 500});
    Group().Alpha = 0;
    return Done();
}

Task<> Alert::ShowCompletion(CancelToken) {
    // Runs on its own, so that showing completes while the alert is still moving. It therefore
    // depends on the model's token and not on the one passed in.
    ShowContent(Model()->CancellationToken()).Forget();
    return Done();
}

Task<> Alert::ShowContent(CancelToken token) {
    Transform& content = _content->GetTransform();
    co_await Sequence()
        .Append(MoveAnchoredTo(content, {}, 2))
        .Insert(0, FadeTo(Group(), 1, 2))
        .Ease(Ease::OutBack)
        .Until(token);
    co_await Sequence()
        .Append(MoveAnchoredTo(content, {0, -250}, 1))
        .Insert(0, FadeTo(Group(), 0, 1))
        .Ease(Ease::InBack)
        .Until(token);
    Hide().Forget();
}

/// Drops the alert while the game state changes, since there is no canvas for it.
Task<> AlertManager::ShowAlert(std::shared_ptr<AlertModel> model) {
    if (!_uiManager->GetCanvas(model->Layer)) co_return model->Destroy();
    const Link<Alert> view =
        co_await _uiManager->CreateUI<Alert>(model->AssetKey, model->Layer, model->CancellationToken());
    if (!view) co_return model->Destroy();
    // The local copy keeps the old model alive during Destroy, even if its Observe resets _active
    // meanwhile.
    if (const auto old = _active) old->Destroy();
    Observe(model, view).Forget();
    co_await view->Initialize(model);
    co_await view->Show();
}

Task<> AlertManager::Observe(std::shared_ptr<AlertModel> model, Link<Alert> view) {
    const Finally end([&] {
        // The old alert may end after a new one has taken its place, and must not clear that one.
        if (_active == model) _active = nullptr;
        _uiManager->RemoveUI(view.Get());
    });
    _active = model;
    co_await model->HideCompletion();
}

}  // namespace Core
