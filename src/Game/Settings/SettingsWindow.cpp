#include "Game/Settings/SettingsWindow.h"

#include <fmt/format.h>

#include "Core/Basics/Device/Constants.h"
#include "Engine/Native/Native.h"

namespace Game {

DESCRIBE(SettingsWindowModel) {
    is.A<WindowModel>();
    is.Injected<&SettingsWindowModel::_lives, &SettingsWindowModel::_tracker, &SettingsWindowModel::_starter>();
}
DESCRIBE(SettingsWindow) {
    is.A<Window<SettingsWindowModel>>();
    is.Injected<&SettingsWindow::_audio, &SettingsWindow::_profile, &SettingsWindow::_alerts,
                &SettingsWindow::_lives>();
    is.Stored<&SettingsWindow::_music>("Music");
    is.Stored<&SettingsWindow::_sound>("Sound");
    is.Stored<&SettingsWindow::_userId>("UserId");
    is.Stored<&SettingsWindow::_version>("Version");
    is.Stored<&SettingsWindow::_copy>("Copy");
    is.Stored<&SettingsWindow::_exit>("Exit");
    is.Stored<&SettingsWindow::_lifeState>("Lives");
}

void SettingsWindowModel::ExitGame() {
    if (_lives->IsInLevel()) _lives->RemoveLives(1, "level_exit");
    _lives->EndLevel();
    _tracker->TrackExit();
    _starter->Leave();
}

Task<> SettingsWindow::OnInitialize() {
    _music->SetSilently(_audio->Music());
    _sound->SetSilently(_audio->Sound());
    _musicSwitch = _music->OnChanged.Listen([this](bool isOn) { _audio->SetMusic(isOn); });
    _soundSwitch = _sound->OnChanged.Listen([this](bool isOn) { _audio->SetSound(isOn); });
    _userId->Text = _profile->UserID();
    _version->UpdateParameters({fmt::format("{}.{}", Device::Version(), Device::VersionCode())});
    _copy->OnClick = [this] { OnUserIdCopy(); };
    if (_exit) {
        _exit->OnClick = [this] {
            const auto model = std::static_pointer_cast<SettingsWindowModel>(GetModel());
            Hide().Forget();
            model->ExitGame();
        };
    }
    if (_lifeState) {
        ShowLives();
        _unlimitedLives = _lives->OnUnlimitedLivesChanged.Listen([this] { ShowLives(); });
    }
    return WindowView::OnInitialize();
}

void SettingsWindow::OnUserIdCopy() {
    Current<Native>().SetClipboard(_profile->UserID());
    _alerts->ShowAlert(std::make_shared<AlertModel>("settings.id.copied")).Forget();
}

}  // namespace Game
