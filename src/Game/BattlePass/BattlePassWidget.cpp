/*
 * Connects the widget to the pass that it shares with the rest of the game. The tap and the
 * countdown are wired once; progress and treat count are read anew on each update, and
 * initialization calls the update itself to fill the widget.
 */
#include "Game/BattlePass/BattlePassWidget.h"

namespace Game {

DESCRIBE(BattlePassWidgetModel) { is.A<UIModuleInjection>(); }
DESCRIBE(BattlePassWidget) {
    is.A<UIModule<BattlePassWidgetModel>>();
    is.Stored<&BattlePassWidget::_face>("Face");
    is.Stored<&BattlePassWidget::_timer>("Timer");
    is.Stored<&BattlePassWidget::_count>("Count");
    is.Stored<&BattlePassWidget::_button>("Button");
}

Task<> BattlePassWidget::OnInitialize(CancelToken) {
    _button->OnClick = [pass = Injection()->Pass] { pass->ShowBattlePassScreen("hud"); };
    _timer->Countdown([pass = Injection()->Pass] { return pass->Countdown(); });
    OnUpdate();
    return Done();
}

void BattlePassWidget::OnUpdate() {
    const BattlePassModel& pass = *Injection()->Pass;
    const auto [tokens, needed] = pass.PointsToNextLevel(pass.PointsAmount());
    const int treats = pass.AvailableRewardsCount();
    // With 30 of 120 tokens the face gets 0.25. The lower bound of 1 avoids a division by zero
    // when no tokens are needed.
    _face->Show(treats > 0 ? "calls" : "running", static_cast<float>(tokens) / static_cast<float>(std::max(needed, 1)));
    _count->Text = std::to_string(treats);
}

}  // namespace Game
