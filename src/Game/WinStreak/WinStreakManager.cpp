/*
 * Creates the win streak when the profile has loaded and offers a widget for it. GetWidgets hands
 * out a model that holds the streak, and the widget reads what it shows from that streak, keeping
 * no copy of its own. A click opens the streak's window. While there is no streak, or it is not
 * active, no widget is offered.
 */
#include "Game/WinStreak/WinStreakManager.h"

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/UIModules/UIModule.h"
#include "Core/Widgets/Components/Timer.h"
#include "Game/Home/WidgetFace.h"

namespace Game {

// ---- The widget -----------------------------------------------------------------------------------------------------

class WinStreakWidgetModel final : public UIModuleInjection {
    DESCRIBED(WinStreakWidgetModel)
public:
    explicit WinStreakWidgetModel(std::shared_ptr<WinStreak> streak)
        : UIModuleInjection("streak/widget", "liveOps", "WinStreakWidgetModel", std::numeric_limits<int>::min()),
          Streak(std::move(streak)) {}
    const std::shared_ptr<WinStreak> Streak;
};
DESCRIBE(WinStreakWidgetModel) { is.A<UIModuleInjection>(); }

/// Shows the next stop, the progress towards it, and whether a gift can be collected.
class WinStreakWidget final : public UIModule<WinStreakWidgetModel> {
    DESCRIBED(WinStreakWidget)
    Task<> OnInitialize(CancelToken) override {
        const auto streak = Injection()->Streak;
        _button->OnClick = [streak] { streak->ShowWindow(); };
        _timer->Countdown([streak] { return streak->Countdown(); });
        // Called here as well, so that the widget has its content before the first regular update.
        OnUpdate();
        return Done();
    }
    void OnUpdate() override {
        const WinStreak& streak = *Injection()->Streak;
        const auto [tokens, needed] = streak.TokensToNext();
        const bool isNew = streak.CurrentState() == WinStreak::State::ReadyToRegister;
        // A waiting gift takes precedence over the call to join. The lower bound of 1 avoids a
        // division by zero when no tokens are needed.
        _face->Show(streak.HasGifts() ? "done"
                    : isNew           ? "calls"
                                      : "running",
                    static_cast<float>(tokens) / static_cast<float>(std::max(needed, 1)));
        // Stops count from 0, the label from 1. At the end of the road NextMilestone stays at the
        // last stop, so with 5 stops the label never goes beyond 5.
        _number->Text = std::to_string(streak.NextMilestone() + 1);
    }
    Link<WidgetFace> _face;
    Link<Timer> _timer;
    Link<Label> _number;
    Link<ClickHandler> _button;
};
DESCRIBE(WinStreakWidget) {
    is.A<UIModule<WinStreakWidgetModel>>();
    is.Stored<&WinStreakWidget::_face>("Face");
    is.Stored<&WinStreakWidget::_timer>("Timer");
    is.Stored<&WinStreakWidget::_number>("Number");
    is.Stored<&WinStreakWidget::_button>("Button");
}

// ---- The manager ----------------------------------------------------------------------------------------------------

DESCRIBE(WinStreakManager) {
    is.A<ILevelFollower>();
    is.A<IWidgetSource>();
    is.Marked(Service{});
    is.Injected<&WinStreakManager::_config, &WinStreakManager::_container>();
    is.On<&WinStreakManager::CreateStreak>(ProfileEventSignal::LOADED);
}

// A further LOADED signal replaces the streak, while widgets and windows that already exist keep
// the one they hold.
void WinStreakManager::CreateStreak() { _streak = _container->Make<WinStreak>(Shared(std::as_const(*_config))); }

WinStreakManager::Widgets WinStreakManager::GetWidgets() const {
    if (!_streak || _streak->CurrentState() == WinStreak::State::NotActive) return {};
    return {std::make_shared<WinStreakWidgetModel>(_streak)};
}

}  // namespace Game
