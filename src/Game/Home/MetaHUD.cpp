#include "Game/Home/MetaHUD.h"

#include "Game/Settings/SettingsWindow.h"

namespace Game {

DESCRIBE(MetaHUD) {
    is.A<Core::HUD>();
    is.Injected<&MetaHUD::_start, &MetaHUD::_levels, &MetaHUD::_windows>();
    is.Stored<&MetaHUD::_play>("Play");
    is.Stored<&MetaHUD::_settings>("Settings");
    is.Stored<&MetaHUD::_level>("Level");
}

Task<> MetaHUD::ShowInitiation() {
    _level->UpdateParameters({_levels->CurrentLevel()});
    _play->OnClick = [this] { return _start->Do(); };
    _settings->OnClick = [this] { _windows->Show(std::make_shared<SettingsWindowModel>(true)); };
    return HUD::ShowInitiation();
}

}  // namespace Game
