/*
 * Connects the switches of the settings window to the audio and feedback services, and lets the
 * player leave the level. Each switch first takes the current value of its service, and later
 * changes go straight back to it. The window only handles what is seen, while its model raises the
 * settings events and carries out the exit. A change of unlimited lives leads back to ShowExit,
 * which chooses the text and look of the exit button.
 */
#include "Game/Settings/SettingsWindow.h"

#include <fmt/format.h>

#include "Core/Basics/Constants.h"
#include "Engine/Native/Native.h"

namespace Game {

DESCRIBE(SettingsWindowModel) {
    is.A<WindowModel>();
    is.Injected<&SettingsWindowModel::_dispatcher, &SettingsWindowModel::_lives, &SettingsWindowModel::_tracker,
                &SettingsWindowModel::_starter>();
}
DESCRIBE(SettingsWindow) {
    is.A<Window<SettingsWindowModel>>();
    is.Injected<&SettingsWindow::_audio, &SettingsWindow::_profile, &SettingsWindow::_alerts, &SettingsWindow::_lives,
                &SettingsWindow::_feedback, &SettingsWindow::_consent>();
    // May stay null; ShowExit then acts as if home were not open.
    is.Injected<&SettingsWindow::_home>(Optional);
    is.Stored<&SettingsWindow::_music>("Music");
    is.Stored<&SettingsWindow::_sound>("Sound");
    is.Stored<&SettingsWindow::_haptic>("Haptic");
    is.Stored<&SettingsWindow::_hapticRow>("HapticRow");
    is.Stored<&SettingsWindow::_belowHaptics>("BelowHaptics");
    is.Stored<&SettingsWindow::_privacy>("Privacy");
    is.Stored<&SettingsWindow::_userId>("UserId");
    is.Stored<&SettingsWindow::_version>("Version");
    is.Stored<&SettingsWindow::_copy>("Copy");
    is.Stored<&SettingsWindow::_exit>("Exit");
    is.Stored<&SettingsWindow::_exitText>("ExitText");
    is.Stored<&SettingsWindow::_exitLook>("ExitLook");
}

void SettingsWindowModel::ExitGame() {
    // The check and the charge come before EndLevel, so that they still see the level as it was
    // when the player left.
    if (_lives->IsInLevel()) _lives->RemoveLives(1, "level_exit");
    _lives->EndLevel();
    DispatchEvent(SettingsEvent::EXIT_GAME);
    _tracker->TrackExit();
    _starter->Leave();
}

void SettingsWindowModel::OnDispose() {
    // If the window never got as far as being shown, no HIDE is raised.
    if (ShowInitiation().HasSucceeded()) DispatchEvent(SettingsEvent::HIDE);
}

Task<> SettingsWindow::OnInitialize() {
    const auto connect = [this](Toggle& toggle, bool isOn, std::function<void(bool)> change) {
        // Set silently and before listening, or showing the stored value would count as a change
        // by the player and raise an event.
        toggle.SetSilently(isOn);
        Keep(toggle.OnChanged.Listen(std::move(change)));
    };
    connect(*_music, _audio->Music(), [this](bool isOn) { _audio->SetMusic(isOn); });
    connect(*_sound, _audio->Sound(), [this](bool isOn) {
        _audio->SetSound(isOn);
        Model()->DispatchEvent(SettingsEvent::SOUND);
    });
    connect(*_haptic, _feedback->Haptic(), [this](bool isOn) {
        _feedback->SetHaptic(isOn);
        Model()->DispatchEvent(SettingsEvent::HAPTIC);
    });
    ShowHaptics(_feedback->IsHapticSupported());
    _privacy->OnClick = [this] { _consent->ShowPrivacy(); };
    _userId->Text = _profile->UserID();
    // Version "2.3" with code 45 is shown as "2.3.45".
    _version->UpdateParameters({fmt::format("{}.{}", Device::Version(), Device::VersionCode())});
    _copy->OnClick = [this] { OnUserIdCopy(); };
    // A template without an exit button skips all this. One that has it also needs ExitText and
    // ExitLook, which ShowExit uses without a check.
    if (_exit) {
        _exit->OnClick = [this] {
            // Holds the model on its own before hiding starts, so that ExitGame doesn't depend on
            // the window still being there.
            const auto model = std::static_pointer_cast<SettingsWindowModel>(GetModel());
            Hide().Forget();
            model->ExitGame();
        };
        ShowExit();
        Keep(_lives->OnUnlimitedLivesChanged.Listen([this] { ShowExit(); }));
    }
    Model()->DispatchEvent(SettingsEvent::OPEN);
    return WindowView::OnInitialize();
}

/// Updates the exit button. While home is not open yet, it restarts the level.
void SettingsWindow::ShowExit() {
    const std::string action = _home && _home->IsOpen() ? "leave" : "restart";
    // Only the text tells whether leaving is free. With home open, in a level and without
    // unlimited lives, the key is "settings.leave"; with unlimited lives it is
    // "settings.leave.free".
    const bool isFree = !_lives->IsInLevel() || _lives->HasUnlimitedLives();
    _exitText->UpdateKey("settings." + action + (isFree ? ".free" : ""));
    _exitLook->SetState(action);
}

/// Shows or hides the switch for haptics, and moves everything below it.
void SettingsWindow::ShowHaptics(bool isShown) {
    constexpr float RowHeight = 128;
    // The changes below are relative, so a second call with the same value would move everything
    // again.
    if (_hapticRow->IsActiveSelf() == isShown) return;
    _hapticRow->SetActive(isShown);
    // When hiding, growth is -128: the window gets 128 shorter, and what is below moves up by 128,
    // because growth is subtracted there.
    const Vector2 growth{0, isShown ? RowHeight : -RowHeight};
    GetTransform().SetSizeDelta(GetTransform().SizeDelta() + growth);
    for (const auto& below : _belowHaptics) {
        Transform& transform = below->GetTransform();
        transform.SetAnchoredPosition(transform.AnchoredPosition() - growth);
    }
}

void SettingsWindow::OnUserIdCopy() {
    Current<Native>().SetClipboard(_profile->UserID());
    _alerts->ShowAlert(std::make_shared<AlertOverlayModel>("settings.id.copied")).Forget();
}

}  // namespace Game
