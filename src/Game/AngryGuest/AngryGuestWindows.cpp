/*
 * Connects the windows and the home widget of the guest's order to one AngryGuestModel, which
 * holds the state. The start window accepts the order, the running window shows its progress and
 * reports its expiry with ShowStage, and the result windows complete or reset it. The running
 * window opens with the points kept in Record() and then animates to the current ones. The widget
 * reads the stage on every update to choose its face.
 */
#include "Game/AngryGuest/AngryGuestWindows.h"

#include <fmt/format.h>

#include <algorithm>

namespace Game {

DESCRIBE(AngryGuestStartWindow) {
    is.A<Window<AngryGuestWindowModel>>();
    is.Stored<&AngryGuestStartWindow::_rule>("Rule");
    is.Stored<&AngryGuestStartWindow::_rewards>("Rewards");
    is.Stored<&AngryGuestStartWindow::_start>("Start");
}
DESCRIBE(AngryGuestMood) {
    is.Stored<&AngryGuestMood::Below>("Below");
    is.Stored<&AngryGuestMood::Name>("Name");
}
DESCRIBE(AngryGuestWindow) {
    is.A<Window<AngryGuestWindowModel>>();
    is.Injected<&AngryGuestWindow::_tooltips>();
    is.Injected<&AngryGuestWindow::_play>(Optional);  // starts a level; only available at home
    is.Stored<&AngryGuestWindow::_guest>("Guest");
    is.Stored<&AngryGuestWindow::_rule>("Rule");
    is.Stored<&AngryGuestWindow::_moods>("Moods");
    is.Stored<&AngryGuestWindow::_bar>("Bar");
    is.Stored<&AngryGuestWindow::_barAnimator>("BarAnimator");
    is.Stored<&AngryGuestWindow::_counter>("Counter");
    is.Stored<&AngryGuestWindow::_timer>("Timer");
    is.Stored<&AngryGuestWindow::_tip>("Tip");
    is.Stored<&AngryGuestWindow::_continue>("Continue");
}
DESCRIBE(AngryGuestWinWindow) {
    is.A<Window<AngryGuestWindowModel>>();
    is.Stored<&AngryGuestWinWindow::_guest>("Guest");
    is.Stored<&AngryGuestWinWindow::_rewards>("Rewards");
    is.Stored<&AngryGuestWinWindow::_claim>("Claim");
}
DESCRIBE(AngryGuestLoseWindow) {
    is.A<Window<AngryGuestWindowModel>>();
    is.Stored<&AngryGuestLoseWindow::_look>("Look");
    is.Stored<&AngryGuestLoseWindow::_guest>("Guest");
    is.Stored<&AngryGuestLoseWindow::_restart>("Restart");
}
DESCRIBE(AngryGuestWidgetModel) { is.A<UIModuleInjection>(); }
DESCRIBE(AngryGuestWidget) {
    is.A<UIModule<AngryGuestWidgetModel>>();
    is.Stored<&AngryGuestWidget::_face>("Face");
    is.Stored<&AngryGuestWidget::_timer>("Timer");
    is.Stored<&AngryGuestWidget::_button>("Button");
}

/// Returns the rule as a text, with the number of levels and the minutes.
static LocalizationText RuleOf(const AngryGuestModel& guest) {
    // StageDuration is in seconds: 5400 is shown as 90.
    return {"challenge.start.rule", {guest.TargetPoints(), guest.Config().StageDuration / 60}};
}

// ---- The offer ------------------------------------------------------------------------------------------------------

Task<> AngryGuestStartWindow::OnInitialize() {
    const AngryGuestModel& guest = *Model()->Guest;
    _rule->UpdateKey(RuleOf(guest));
    _start->OnClick = [this] { Accept(); };
    guest.Track("challenge_start_popup_open");
    return WindowView::OnInitialize();
}

Task<> AngryGuestStartWindow::ShowInitiation(CancelToken token) {
    // The tip is put into the list first; the base class goes on with the opening only after that.
    co_await _rewards->Spawn(Model()->Guest->Tip(), token);
    co_await WindowView::ShowInitiation(std::move(token));
}

void AngryGuestStartWindow::Accept() {
    Model()->Guest->AcceptChallenge();
    Hide().Forget();
}

// ---- The running order ----------------------------------------------------------------------------------------------

Task<> AngryGuestWindow::OnInitialize() {
    const auto guest = Model()->Guest;
    _isOver = false;
    _rule->UpdateKey(RuleOf(*guest));
    _timer->Countdown([guest] { return guest->StageCountdown(); });
    _tip->OnClick = [this] {
        _tooltips->Show(TooltipModel::CreatePackTooltip({.Target = &_tip->Owner(), .MaxWidth = 1282},
                                                        "challenge.start.reward", Model()->Guest->Tip()));
    };
    _continue->OnClick = [this] {
        if (_play) _play->Do().Forget();
        Hide().Forget();
    };
    // Starts from the points that the player saw last, not from the current ones, which leaves
    // ShowCompletion something to animate: with 3 recorded and 5 won, the window opens at 3 and
    // moves to 5.
    ShowPoints(guest->Record().AcquiredPoints());
    _guest->Play(MoodAt(guest->Record().AcquiredPoints()) + "_idle", true);
    guest->Track("challenge_popup_open");
    return WindowView::OnInitialize();
}

/// Animates what has been won since the window was last open.
Task<> AngryGuestWindow::ShowCompletion(CancelToken token) {
    co_await WindowView::ShowCompletion(std::move(token));
    const AngryGuestModel& guest = *Model()->Guest;
    const int seen = guest.Record().AcquiredPoints(), points = guest.PointsAmount();
    if (seen == points) co_return;
    // Recorded before the animation starts, so that closing the window halfway does not replay it
    // at the next opening.
    guest.Record().SetAcquiredPoints(points);
    // The bar and the mood change side by side. Neither is awaited, so this task can end while
    // they are still moving.
    Fill(points).Forget();
    ChangeMood(MoodAt(seen), MoodAt(points)).Forget();
}

Task<> AngryGuestWindow::Fill(int points) {
    constexpr float Seconds = 2;
    const int target = Model()->Guest->TargetPoints();
    // Turns the part shown by the bar back into points and drops the fraction: with a target of
    // 10, a part of 0.59 gives "5/10".
    const auto count = [this, target](float part) {
        _counter->Text = fmt::format("{}/{}", static_cast<int>(part * static_cast<float>(target)), target);
    };
    co_await _bar->UpdateValue(Model()->Guest->Part(points), Seconds, count, LifeToken());
    // Sets the exact numbers at the end, since the truncation above can leave the counter one
    // point short.
    ShowPoints(points);
    _barAnimator->SetTrigger("completed");
}

// Returns the name of the first mood whose Below is greater than the part done, so _moods has to
// be sorted by rising Below. With limits 0.3, 0.7 and 1, a part of 0.5 gives the second mood, and
// so does exactly 0.3, because the comparison is strict. A part of 1 matches none of them and gets
// the fallback text.
std::string AngryGuestWindow::MoodAt(int points) const {
    const auto isBelow = [part = Model()->Guest->Part(points)](const AngryGuestMood& mood) {
        return part < mood.Below;
    };
    const auto mood = std::ranges::find_if(_moods, isBelow);
    return mood == _moods.end() ? "" : mood->Name;
}

// Takes the names by value because ShowCompletion does not wait for it: references to the strings
// returned by MoodAt would dangle after the delay.
Task<> AngryGuestWindow::ChangeMood(std::string from, std::string to) {
    if (from == to) co_return;
    co_await Delay(1);
    _guest->Play(to + "_start", false);
    _guest->Queue(to + "_idle", true);
}

void AngryGuestWindow::ShowPoints(int points) {
    _bar->SetValue(Model()->Guest->Part(points));
    _counter->Text = fmt::format("{}/{}", points, Model()->Guest->TargetPoints());
}

/// Replaces the window by the result when the order expires. Waits until the window is fully open: hiding it earlier
/// would destroy it together with its model.
void AngryGuestWindow::OnUpdate() {
    if (!Model() || _isOver || !Model()->ShowCompletion().HasEnded()) return;
    if (Model()->Guest->Stage() != AngryGuestStage::Expired) return;
    // Set before hiding, since OnUpdate can run again while the window closes and would call
    // ShowStage a second time.
    _isOver = true;
    Model()->Guest->ShowStage("expired");
    Hide().Forget();
}

// ---- The result -----------------------------------------------------------------------------------------------------

Task<> AngryGuestWinWindow::OnInitialize() {
    _guest->Play("happy", true);
    _claim->OnClick = [this] { Claim(); };
    return WindowView::OnInitialize();
}

Task<> AngryGuestWinWindow::ShowInitiation(CancelToken token) {
    co_await _rewards->Spawn(Model()->Guest->Tip(), token);
    co_await WindowView::ShowInitiation(std::move(token));
}

// Shared by the button and the back, veil and close handlers.
void AngryGuestWinWindow::Claim() {
    Model()->Guest->CompleteChallenge().Forget();
    Hide().Forget();
}

Task<> AngryGuestLoseWindow::OnInitialize() {
    // Countdown() is the time left of the visit, not of the order. While some is left the guest
    // stays for another try; at 0 the look is "leaves".
    _look->SetState(Model()->Guest->Countdown() > 0 ? "stays" : "leaves");
    _guest->Play("start", false);
    _guest->Queue("idle", true);
    _restart->OnClick = [this] {
        // Copied first, because Leave starts to hide the window and Model() may be gone
        // afterwards. Leave also resets the expired order, so AcceptChallenge has to follow it.
        const auto guest = Model()->Guest;
        Leave();
        guest->AcceptChallenge();
    };
    return WindowView::OnInitialize();
}

void AngryGuestLoseWindow::Leave() {
    Model()->Guest->ResetChallenge();
    Hide().Forget();
}

// ---- The widget -----------------------------------------------------------------------------------------------------

Task<> AngryGuestWidget::OnInitialize(CancelToken) {
    _button->OnClick = [guest = Injection()->Guest] { guest->ShowStage("hud"); };
    _timer->Countdown([guest = Injection()->Guest] {  // without an order, the time left of the visit
        return guest->Stage() == AngryGuestStage::Announced ? guest->Countdown() : guest->StageCountdown();
    });
    OnUpdate();
    return Done();
}

void AngryGuestWidget::OnUpdate() {
    const AngryGuestModel& guest = *Injection()->Guest;
    const auto stage = guest.Stage();
    // Stages other than Accepted and Completed share the face "calls". The part is capped at 1 for
    // players who have won more than the target.
    _face->Show(stage == AngryGuestStage::Accepted    ? "running"
                : stage == AngryGuestStage::Completed ? "done"
                                                      : "calls",
                std::min(guest.Part(guest.PointsAmount()), 1.0f));
}

}  // namespace Game
