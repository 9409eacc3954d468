#include "Game/Home/MetaHUD.h"

#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Native/Haptics.h"
#include "Game/Settings/SettingsWindow.h"

namespace Game {

DESCRIBE(MetaHUD) {
    is.A<Core::HUD>();
    is.Injected<&MetaHUD::_start, &MetaHUD::_levels, &MetaHUD::_windows, &MetaHUD::_refill, &MetaHUD::_dispatcher>();
    is.Stored<&MetaHUD::_play>("Play");
    is.Stored<&MetaHUD::_lives>("Lives");
    is.Stored<&MetaHUD::_settings>("Settings");
    is.Stored<&MetaHUD::_level>("Level");
}

/// Keeps the shown level up to date, since testers can change it at home.
void MetaHUD::OnUpdate() {
    const int level = _levels->CurrentLevel();
    if (std::exchange(_shownLevel, level) == level) return;
    _level->UpdateParameters({level});
    const bool isHard = _levels->GetLevelType(level) == LevelType::Hard;
    _play->Owner().Get<StateViewContainer>()->SetState(isHard ? "hard" : "normal");
}

/// Sets up the play button first, so that it works even if something else fails.
Task<> MetaHUD::ShowInitiation() {
    co_await HUD::ShowInitiation();
    _play->OnClick = [this] { return EnterCore(); };
    _lives->OnClick = [this] { return _refill->Do("tap_widget"); };
    _settings->OnClick = [this] { _windows->Show(std::make_shared<SettingsWindowModel>(true)); };
    OnUpdate();
}

Task<> MetaHUD::EnterCore() {
    Current<Haptics>().Play(Haptics::Preset::LightImpact);
    return _start->Do();
}

Task<> MetaHUD::ShowCompletion() {
    _dispatcher->Dispatch(Event(META_HUD_SHOWN));
    return HUD::ShowCompletion();
}

Task<> MetaHUD::AnimateShow() {
    co_await HUD::AnimateShow();
    if (HUDVisibility() == 0) _dispatcher->Dispatch(Event(META_HUD_SHOWN));
}

}  // namespace Game
