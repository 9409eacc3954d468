/*
 * Lets the player edit nickname and avatar in a window, and shows both in widgets elsewhere.
 * ShowInitiation completes the record, fills the nickname field, connects its handlers and spawns
 * the avatar list. A choice or an accepted name goes to the record first, then out as a signal and
 * to the tracker. The signals carry no value: widgets read the record again when they hear one.
 */
#include "Game/PlayerProfile/PlayerProfileWindow.h"

namespace Game {

DESCRIBE(PlayerProfileModel) { is.A<WindowModel>(); }
DESCRIBE(AvatarListViewItem) {
    is.A<ListViewComponent<AvatarListViewModel>>();
    is.Stored<&AvatarListViewItem::_state>("State");
    is.Stored<&AvatarListViewItem::_avatar>("Avatar");
    is.Stored<&AvatarListViewItem::_button>("Button");
}
DESCRIBE(PlayerProfileWindow) {
    is.A<Window<PlayerProfileModel>>();
    is.Injected<&PlayerProfileWindow::_dispatcher, &PlayerProfileWindow::_provider, &PlayerProfileWindow::_validator,
                &PlayerProfileWindow::_initializer, &PlayerProfileWindow::_tracker, &PlayerProfileWindow::_profile>();
    is.Stored<&PlayerProfileWindow::_avatar>("Avatar");
    is.Stored<&PlayerProfileWindow::_nickname>("Nickname");
    is.Stored<&PlayerProfileWindow::_nicknameState>("NicknameState");
    is.Stored<&PlayerProfileWindow::_reason>("Reason");
    is.Stored<&PlayerProfileWindow::_avatars>("Avatars");
    is.Stored<&PlayerProfileWindow::_scroll>("Scroll");
}
DESCRIBE(PlayerProfileWidget) {
    is.A<Component>();
    is.Injected<&PlayerProfileWidget::_profile, &PlayerProfileWidget::_provider, &PlayerProfileWidget::_windows>();
    is.Stored<&PlayerProfileWidget::_avatar>("Avatar");
    is.Stored<&PlayerProfileWidget::_nickname>("Nickname");
    is.Stored<&PlayerProfileWidget::_button>("Button");
    is.On<&PlayerProfileWidget::UpdateAvatar>(PlayerProfileEvent::AVATAR_CHANGED);
    is.On<&PlayerProfileWidget::UpdateNickname>(PlayerProfileEvent::NICKNAME_CHANGED);
}

namespace {

/// Loads and shows an avatar. If it no longer exists, the picture stays as it is.
Task<> ShowPicture(AvatarsProvider::Picture picture, Link<Image> image, CancelToken token = {}) {
    if (picture.IsNull()) co_return;
    const auto sprite = co_await picture.LoadLater(std::move(token));
    // Checked after the load, as the image may be gone by then.
    if (image) image->sprite = sprite;
}

}  // namespace

// ---- Avatars -------------------------------------------------------------------------------------------------------

Task<> AvatarListViewItem::OnInitialize(CancelToken token) {
    _state->SetState("Loading");
    // Set before the load, so an avatar can be chosen while its picture is still loading.
    _button->OnClick = [this] { Model.OnSelect(Model); };
    co_await ShowPicture(Model.Reference, _avatar, std::move(token));
    // Read after the load, so a change to the model in the meantime counts. A null picture gets
    // here too, as ShowPicture then returns at once.
    _state->SetState(Model.IsSelected ? "Selected" : "Idle");
}

Task<> PlayerProfileWindow::UpdateAvatar(CancelToken token) {
    return ShowPicture(_provider->Get(Record().Avatar()), _avatar, std::move(token));
}

void PlayerProfileWindow::SpawnAvatars() {
    std::vector<AvatarListViewModel> models;
    for (const AvatarsProvider::Picture& picture : _provider->Avatars()) {
        models.push_back({picture, picture.Guid() == Record().Avatar(),
                          [this](const AvatarListViewModel& model) { OnAvatarSelected(model); }});
    }
    _avatars->Spawn(models).Forget();
}

void PlayerProfileWindow::OnAvatarSelected(const AvatarListViewModel& model) {
    const std::string id = model.Id();
    // Must come before the two updates below, since UpdateAvatar and the widgets take the new
    // avatar from the record.
    Record().SetAvatar(id);
    for (auto* item : _avatars->ActiveInstances<AvatarListViewItem>()) item->UpdateSelection(id);
    UpdateAvatar({}).Forget();
    _dispatcher->Dispatch(SignalEvent(PlayerProfileEvent::AVATAR_CHANGED));
    _tracker->TrackAvatar(id);
}

void PlayerProfileWidget::OnEnabled() {
    _button->OnClick = [this] { OnClick(); };
    // Catches up on changes made while the widget was inactive, when it ignores both signals.
    UpdateAvatar();
    UpdateNickname();
}

/// Does nothing while it is inactive, as a list row may show another player then.
void PlayerProfileWidget::UpdateAvatar() {
    if (IsActive()) ShowPicture(_provider->Get(Record().Avatar()), _avatar).Forget();
}

void PlayerProfileWidget::UpdateNickname() {
    // A widget may have no nickname label.
    if (IsActive() && _nickname) _nickname->Text = Record().Nickname();
}

// ---- The nickname --------------------------------------------------------------------------------------------------

void PlayerProfileWindow::OnEditNickname(const std::string& text) {
    // While the player types, only the state and the reason change; nothing is saved until the
    // edit ends.
    _nicknameState->SetState(IsRefused(text) ? "Invalid" : "Valid");
    if (IsRefused(text))
        _reason->UpdateKey(text.empty() ? "profile.empty" : "profile.invalid");
    else
        _reason->Clear();
}

/// Saves the nickname, or restores the old one if it is refused. The reason stays visible.
void PlayerProfileWindow::OnEndEditNickname(const std::string& text) {
    _nicknameState->SetState("Idle");
    if (IsRefused(text)) {
        PlayAudio("audio/error");
        // If this raised OnChanged, OnEditNickname would run with the old name and, finding it
        // valid, clear the reason.
        return _nickname->SetSilently(Record().Nickname());
    }
    // Saved before the signal, because UpdateNickname in the widgets reads the record.
    Record().SetNickname(text);
    _dispatcher->Dispatch(SignalEvent(PlayerProfileEvent::NICKNAME_CHANGED));
    _tracker->TrackNickname(text);
}

// ---- The window ----------------------------------------------------------------------------------------------------

Task<> PlayerProfileWindow::ShowInitiation(CancelToken token) {
    co_await WindowView::ShowInitiation(token);
    _tracker->TrackOpen(Model()->Source);
    // Fills a missing nickname or avatar before either is shown.
    _initializer->Initialize();
    _nickname->Validator = [this](std::u32string& text, size_t& caret, char32_t added) {
        _validator->Validate(text, caret, added);
    };
    _nickname->SetSilently(Record().Nickname());
    _nicknameState->SetState("Idle");
    _reason->Clear();
    // Listening starts after the field is filled, so that filling it cannot count as an edit.
    _edit = _nickname->OnChanged.Listen([this](const std::string& text) { OnEditNickname(text); });
    _endEdit = _nickname->OnEndEdit.Listen([this](const std::string& text) { OnEndEditNickname(text); });
    // The player's own picture is awaited before the list is spawned. The list is not awaited, so
    // its rows do not hold up the window.
    co_await UpdateAvatar(token);
    SpawnAvatars();
}

Task<> PlayerProfileWindow::ShowCompletion(CancelToken token) {
    // This method is no coroutine, so the position is set during the call itself, before the base
    // class begins its part.
    _scroll->SetPosition({0, 1});
    return WindowView::ShowCompletion(std::move(token));
}

}  // namespace Game
