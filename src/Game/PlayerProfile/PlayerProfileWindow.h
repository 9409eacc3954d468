/*
 * Declares the window in which avatar and nickname are edited, the list items it offers as
 * avatars, and the widget that opens it with a tap. The window and the widget both reach the saved
 * profile through their own Record(), so they work on the same kind of record. An avatar's choice
 * travels as a callback inside its list model, and the items compare GUIDs to show which one is
 * selected.
 */
#pragma once

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Lists/ListView.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/TextInput.h"
#include "Game/PlayerProfile/PlayerProfile.h"

namespace Game {

/// The window in which the player changes their avatar and nickname.
class PlayerProfileModel final : public WindowModel {
    DESCRIBED(PlayerProfileModel)
public:
    static constexpr const char* SOURCE_TAP_ICON = "tap_icon";
    // The source does not change which template is loaded; it only travels along with the model.
    explicit PlayerProfileModel(std::string source)
        : WindowModel("game/windows/player-profile"), Source(std::move(source)) {}
    const std::string Source;  ///< what opened it
};

/// An avatar in the list of choices.
struct AvatarListViewModel {
    AvatarsProvider::Picture Reference;
    bool IsSelected = false;
    // Receives the chosen model itself, so one handler can serve the whole list.
    std::function<void(const AvatarListViewModel&)> OnSelect;
    std::string Id() const { return Reference.Guid(); }
};

class AvatarListViewItem final : public ListViewComponent<AvatarListViewModel> {
    DESCRIBED(AvatarListViewItem)
public:
    // Compares by GUID. If the ID belongs to none of the avatars, the items that are asked turn
    // "Idle". A call also ends the "Loading" state, as it sets one of the other two.
    void UpdateSelection(const std::string& selectedId) {
        _state->SetState(Model.Id() == selectedId ? "Selected" : "Idle");
    }

private:
    Task<> OnInitialize(CancelToken token) override;
    Link<StateViewContainer> _state;  // "Loading", "Selected", "Idle"
    Link<Image> _avatar;
    Link<ClickHandler> _button;
};

class PlayerProfileWindow final : public Window<PlayerProfileModel> {
    DESCRIBED(PlayerProfileWindow)
    Task<> ShowInitiation(CancelToken token) override;
    Task<> ShowCompletion(CancelToken token) override;

    Task<> UpdateAvatar(CancelToken token);
    void SpawnAvatars();
    void OnAvatarSelected(const AvatarListViewModel& model);
    void OnEditNickname(const std::string& text);
    void OnEndEditNickname(const std::string& text);
    // The empty text is tested first, so the validator is not asked about it.
    bool IsRefused(const std::string& text) const { return text.empty() || _validator->IsBadName(text); }
    // Returns a reference although the method is const, so a caller can change the record through
    // it.
    PlayerProfileRecord& Record() const { return _profile->Get<PlayerProfileRecord>(); }

    Link<Image> _avatar;
    Link<TextInput> _nickname;
    Link<StateViewContainer> _nicknameState;  // "Idle", "Valid", "Invalid"
    Link<LocalizationModule> _reason;         // why a name is refused
    Link<ListView> _avatars;
    Link<ScrollView> _scroll;
    Handle _edit, _endEdit;

    // These pointers start as null. Record() and IsRefused() use theirs without a check, so
    // neither may run before they are filled.
    EventDispatcher* _dispatcher = nullptr;
    AvatarsProvider* _provider = nullptr;
    NicknameValidator* _validator = nullptr;
    PlayerProfileInitializer* _initializer = nullptr;
    PlayerProfileTracker* _tracker = nullptr;
    ProfileManager* _profile = nullptr;
};

/// The player's avatar on another screen, and their nickname if the template has a label for it. A tap opens the
/// profile window.
class PlayerProfileWidget final : public Component {
    DESCRIBED(PlayerProfileWidget)
public:
    void OnEnabled() override;

private:
    void UpdateAvatar();
    void UpdateNickname();
    // Makes a new model for each tap, since the source is fixed when the model is built.
    void OnClick() { _windows->Show(std::make_shared<PlayerProfileModel>(PlayerProfileModel::SOURCE_TAP_ICON)); }

    PlayerProfileRecord& Record() const { return _profile->Get<PlayerProfileRecord>(); }

    Link<Image> _avatar;
    Link<Label> _nickname;
    Link<ClickHandler> _button;
    ProfileManager* _profile = nullptr;
    AvatarsProvider* _provider = nullptr;
    WindowManager* _windows = nullptr;
};

}  // namespace Game
