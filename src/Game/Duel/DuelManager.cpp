/*
 * Creates the duel once the profile has loaded and supplies its widget for the home screen.
 * `Begin` runs on the `LOADED` signal and makes the duel; until then `GetWidgets` returns nothing.
 * Afterwards it wraps the shared duel in an injection, from which the widget takes its countdown,
 * its look and its click action. The widget keeps no duel state of its own and asks the duel
 * instead.
 */
#include "Game/Duel/DuelManager.h"

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/UIModules/UIModule.h"
#include "Core/Widgets/Components/Timer.h"
#include "Engine/Motion/Animator.h"
#include "Game/Home/MetaHUD.h"
#include "Game/Home/WidgetFace.h"

namespace Game {

class PlayersDuelWidgetModel final : public UIModuleInjection {
    DESCRIBED(PlayersDuelWidgetModel)
public:
    // The base reads the settings through `duel` before the pointer is moved into `Duel`, because
    // bases are initialized before members.
    explicit PlayersDuelWidgetModel(std::shared_ptr<PlayersDuel> duel)
        : UIModuleInjection(duel->Config().Widget, duel->Config().RootID, duel->Config().ID,
                            std::numeric_limits<int>::min()),
          Duel(std::move(duel)) {}
    const std::shared_ptr<PlayersDuel> Duel;
};
DESCRIBE(PlayersDuelWidgetModel) { is.A<UIModuleInjection>(); }

/// Shows the time left, and whether there is something new to see.
class PlayersDuelWidget final : public UIModule<PlayersDuelWidgetModel> {
    DESCRIBED(PlayersDuelWidget)
    Task<> OnInitialize(CancelToken) override {
        const auto duel = Injection()->Duel;
        _button->OnClick = [duel] { duel->ShowWindow("hud"); };
        _timer->Countdown([duel] { return duel->DuelCountdown(); });
        OnUpdate();
        React();  // the widget may have missed `META_HUD_SHOWN`
        return Done();
    }
    // A score of 3 with 2 last seen gives "calls", as does an offered or expired duel; a running
    // duel without news gives "running".
    void OnUpdate() override { _face->Show(Injection()->Duel->NeedsAttention() ? "calls" : "running"); }
    void React() {
        // `META_HUD_SHOWN` also calls this, so the injection is checked first.
        if (Injection() && Injection()->Duel->ScoreChanged()) _scoreAnimator->SetTrigger("React");
    }
    Link<WidgetFace> _face;
    Link<Animator> _scoreAnimator;
    Link<Timer> _timer;
    Link<ClickHandler> _button;
};
DESCRIBE(PlayersDuelWidget) {
    is.A<UIModule<PlayersDuelWidgetModel>>();
    is.Stored<&PlayersDuelWidget::_face>("Face");
    is.Stored<&PlayersDuelWidget::_scoreAnimator>("ScoreAnimator");
    is.Stored<&PlayersDuelWidget::_timer>("Timer");
    is.Stored<&PlayersDuelWidget::_button>("Button");
    is.On<&PlayersDuelWidget::React>(MetaHUD::META_HUD_SHOWN);
}

DESCRIBE(PlayersDuelManager) {
    is.A<ILevelFollower>();
    is.A<IWidgetSource>();
    is.Marked(Service{});
    is.Injected<&PlayersDuelManager::_config, &PlayersDuelManager::_container, &PlayersDuelManager::_profile,
                &PlayersDuelManager::_schedule>();
    is.On<&PlayersDuelManager::Begin>(ProfileEventSignal::LOADED);
}

/// Creates the duel. Its first run starts when its requirements hold; the calendar launches later ones.
void PlayersDuelManager::Begin() { _duel = _container->Make<PlayersDuel>(Shared(std::as_const(*_config))); }

PlayersDuelManager::Widgets PlayersDuelManager::GetWidgets() const {
    // An inactive event or an empty widget name also means no widget.
    if (!_duel || !_duel->IsActive() || _duel->Config().Widget.empty()) return {};
    return {std::make_shared<PlayersDuelWidgetModel>(_duel)};
}

}  // namespace Game
