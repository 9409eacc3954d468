/*
 * Draws the road with its stops and moves the truck along it. The streak's record decides what is
 * seen: the truck stands at the current stop if its arrival was shown before, otherwise one stop
 * earlier, and the looks of the stops follow from that. Once the window is open, Arrive notes the
 * new stop as shown and drives the truck there. Claiming a gift and joining the event both close
 * the window, and the streak does the rest afterwards, so that work must not depend on the window.
 */
#include "Game/WinStreak/WinStreakWindow.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Core/Widgets/Components/Timer.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Assets/Template.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Motion/Animator.h"
#include "Engine/Motion/Character.h"
#include "Engine/Motion/Tween.h"
#include "Game/Home/StartFlow.h"

namespace Game {

DESCRIBE(WinStreakWindowModel) { is.A<WindowModel>(); }

// ---- A stop --------------------------------------------------------------------------------------------------------

class WinStreakMilestoneItemView final : public Component {
    DESCRIBED(WinStreakMilestoneItemView)
public:
    /// Shows a stop in one of these states: "locked", "completed_empty" while the truck is there, "completed" or
    /// "claimed". The road to the next stop begins at the upper edge of the template.
    void Setup(const WinStreakMilestoneConfig& milestone, int index, const std::string& state,
               std::function<void()> claim) {
        Log::Info("Setting up milestone {} with state {}", index, state);
        // Only a pointer is kept, for the tooltip and for later changes of state, so the config
        // must outlive this view. The streak in the window's model holds it.
        _milestone = &milestone;
        // The number is optional: a template without one is left as it is.
        if (_number) _number->Text = std::to_string(index + 1);
        _claim->OnClick = std::move(claim);
        _gift->Owner().Get<ClickHandler>()->OnClick = [this] {
            const TooltipParameters parameters{.Target = &_gift->Owner(), .Position = TooltipPosition::Above};
            _tooltips->Show(TooltipModel::CreatePackTooltip(parameters, _milestone->Rewards));
        };
        SetState(state);
        // Matches "completed" and "completed_empty" alike, so a stop that the truck has reached
        // and whose gift is not taken starts with its unlocked animation.
        if (!state.starts_with("completed")) return;
        Log::Info("Milestone {} is unlocked", index);
        Play("Unlocked");
    }
    void Unlock() {
        SetState("completed_empty");
        Play("Unlock");
    }
    void ShowDecor() {
        SetState("completed");
        Play("ShowDecor");
    }
    void Claim() {
        SetState("claimed");
        Play("Claim");
    }

private:
    void SetState(const std::string& state) {
        const bool isLocked = state == "locked";
        _look->SetState(state);
        // A claimed stop shows a check mark instead of its gift. Otherwise an icon "art/cake"
        // becomes "art/cake-locked" while the stop is locked, so both pictures must exist for each
        // gift. The same goes for the house below, except that "completed_empty" shows an empty
        // plot.
        _gift->sprite = Load(state == "claimed" ? "art/icons/check" : _milestone->Icon + (isLocked ? "-locked" : ""));
        if (_house)
            _house->sprite =
                Load(state == "completed_empty" ? "art/contest/plot" : _milestone->House + (isLocked ? "-locked" : ""));
    }
    void Play(std::string_view trigger) {
        _animator->SetTrigger(trigger);
        _animator->Evaluate(0);
    }
    static std::shared_ptr<const Sprite> Load(const std::string& picture) {
        return Current<Assets>().Load<const Sprite>(picture);
    }
    const WinStreakMilestoneConfig* _milestone = nullptr;
    Link<StateViewContainer> _look;
    Link<Animator> _animator;
    Link<Image> _gift;
    Link<Image> _house;
    Link<Label> _number;
    Link<ClickHandler> _claim;
    TooltipController* _tooltips = nullptr;
};
DESCRIBE(WinStreakMilestoneItemView) {
    is.A<Component>();
    is.Injected<&WinStreakMilestoneItemView::_tooltips>();
    is.Stored<&WinStreakMilestoneItemView::_look>("Look");
    is.Stored<&WinStreakMilestoneItemView::_animator>("Animator");
    is.Stored<&WinStreakMilestoneItemView::_gift>("Gift");
    is.Stored<&WinStreakMilestoneItemView::_house>("House");
    is.Stored<&WinStreakMilestoneItemView::_number>("Number");
    is.Stored<&WinStreakMilestoneItemView::_claim>("Claim");
}

// ---- The route of the truck -----------------------------------------------------------------------------------------

namespace {

constexpr float Pitch = 380;  // distance between stops
constexpr float Wheels = 30;  // position of the truck, below the height of a stop

/// The road to a stop as a list of points, backwards from the stop. x is measured from the left edge, y downwards from
/// the height of the stop.
using Route = std::array<Vector2, 5>;
// The truck comes from the left side, 256, and ends at 880 on the right. The first point of the
// drive is 246 below the stop, which is 380 - 246 = 134 above the previous one. The routes to the
// left are mirrored in a width of 1080: 880 becomes 200, and 824 becomes 256. The last stop lies
// in the middle, at 540, so its routes end there from either side.
constexpr Route ToTheRight{Vector2{880, 0}, {824, 134}, {690, 190}, {390, 190}, {256, 246}};
constexpr Route ToTheLeft{Vector2{200, 0}, {256, 134}, {390, 190}, {690, 190}, {824, 246}};
constexpr Route LastFromTheLeft{Vector2{540, 190}, {500, 190}, {440, 190}, {390, 190}, {256, 246}};
constexpr Route LastFromTheRight{Vector2{540, 190}, {580, 190}, {640, 190}, {690, 190}, {824, 246}};

}  // namespace

// ---- The window ----------------------------------------------------------------------------------------------------

class WinStreakWindow final : public Window<WinStreakWindowModel> {
    DESCRIBED(WinStreakWindow)
    Task<> OnInitialize() override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnVeilClick() override {}
    void OnUpdate() override {
        // The view follows the truck only during a drive; at other times the scroll position is
        // left to the player.
        if (_isDriving) ScrollToTruck();
    }

    void ShowProgress();
    void SpawnMilestones();
    std::string StateOf(int milestone) const;
    bool HasArrived() const;
    Task<> Arrive(CancelToken token);
    Task<> Drive(int milestone, CancelToken token);
    Task<> Claim(int milestone);
    Task<> Start();

    // Heights grow upwards from the lower edge of the content. With _start at 480, stop 0 is at
    // 860 and stop 1 at 1240, while -1 stands for the start of the road itself. SpawnMilestones
    // must have set _start before.
    float HeightOf(int milestone) const { return _start + static_cast<float>(milestone + 1) * Pitch; }
    const Route& RouteTo(int milestone) const;
    Vector2 PositionOnRoute(int milestone, size_t point) const;
    void Park(int milestone);
    void ScrollToTruck();
    WinStreak& Streak() const { return *Model()->Streak; }

    Link<StateViewContainer> _look;
    std::vector<Link<Timer>> _timers;
    Link<ProgressBar> _bar;
    Link<Label> _figures;
    Link<Image> _nextGift;
    Link<LocalizationModule> _text;
    Link<ScrollView> _view;
    Link<SceneObject> _stops;
    Link<Character> _truck;
    Link<SceneObject> _startFx;
    Link<ClickHandler> _go;
    // Optional, so it can be null; Start checks it before use.
    IStartCoreFlow* _startFlow = nullptr;
    IAudioManager* _audio = nullptr;

    // The index in this list is the number of the stop.
    std::vector<Link<WinStreakMilestoneItemView>> _milestones;
    float _start = 0;  // height at which the road begins
    bool _isDriving = false;
};
DESCRIBE(WinStreakWindow) {
    is.A<Window<WinStreakWindowModel>>();
    is.Injected<&WinStreakWindow::_audio>();
    is.Injected<&WinStreakWindow::_startFlow>(Optional);
    is.Stored<&WinStreakWindow::_look>("Look");
    is.Stored<&WinStreakWindow::_timers>("Timers");
    is.Stored<&WinStreakWindow::_bar>("Bar");
    is.Stored<&WinStreakWindow::_figures>("Figures");
    is.Stored<&WinStreakWindow::_nextGift>("NextGift");
    is.Stored<&WinStreakWindow::_text>("Text");
    is.Stored<&WinStreakWindow::_view>("View");
    is.Stored<&WinStreakWindow::_stops>("Stops");
    is.Stored<&WinStreakWindow::_truck>("Truck");
    is.Stored<&WinStreakWindow::_startFx>("StartFx");
    is.Stored<&WinStreakWindow::_go>("Go");
}

Task<> WinStreakWindow::OnInitialize() {
    const auto streak = Model()->Streak;
    _isDriving = false;
    _look->SetState(Model()->IsStart ? "start" : "normal");
    _startFx->SetActive(Model()->IsStart && Model()->PlayStartFx);
    for (const auto& timer : _timers) timer->Countdown([streak] { return streak->Countdown(); });
    _go->OnClick = [this] { return Start(); };
    ShowProgress();
    SpawnMilestones();
    // Must come after SpawnMilestones, which sets the height that the position is based on. If
    // stop 2 is reached but not yet shown, the truck waits at stop 1, ready for Arrive.
    Park(Streak().CurrentMilestone() - (HasArrived() ? 0 : 1));
    return WindowView::OnInitialize();
}

void WinStreakWindow::ShowProgress() {
    const auto [tokens, needed] = Streak().TokensToNext();
    const bool isDone = Streak().CurrentState() == WinStreak::State::Completed;
    _figures->Text = fmt::format("{}/{}", tokens, needed);
    // The lower bound of 1 avoids a division by zero when no tokens are needed.
    _bar->SetValue(static_cast<float>(tokens) / static_cast<float>(std::max(needed, 1)));
    _text->UpdateKey(isDone ? "streak.done" : "streak.next");
    // At the end of the road this is still the last stop, so the index stays within the list and
    // the last gift remains visible. The config needs at least one stop.
    const auto& next = Streak().Config().Milestones[static_cast<size_t>(Streak().NextMilestone())];
    _nextGift->sprite = Current<Assets>().Load<const Sprite>(next.Icon);
}

bool WinStreakWindow::HasArrived() const {
    // With stop 3 reached and 2 shown the answer is false. A record that has shown nothing has -1,
    // which counts as arrived as long as no stop is reached.
    return Streak().Record().MilestoneUnlockShown() >= Streak().CurrentMilestone();
}

/// Returns the state of a stop. The house at the stop where the truck is has not been built yet.
std::string WinStreakWindow::StateOf(int milestone) const {
    // Same rule as for parking. With stop 3 reached but only 2 shown, the truck is at 2: stop 3 is
    // still "locked", 2 is "completed_empty" and 1 is "completed". A claimed gift takes precedence
    // over the last two.
    const int truck = Streak().CurrentMilestone() - (HasArrived() ? 0 : 1);
    if (milestone > truck) return "locked";
    if (Streak().Record().IsClaimed(milestone)) return "claimed";
    return milestone == truck ? "completed_empty" : "completed";
}

/// Creates the stops from top to bottom, so that lower ones cover higher ones.
void WinStreakWindow::SpawnMilestones() {
    constexpr float BelowStart = 480, BelowInvitation = 980, Festival = 1100;
    // Removes the stops of an earlier call, so that none are shown twice.
    for (const auto& milestone : _milestones) milestone->Owner().Destroy();
    _milestones.clear();
    const WinStreakConfig& config = Streak().Config();
    _start = Model()->IsStart ? BelowInvitation : BelowStart;
    // The space above the last stop is measured from the stop before it. With 5 stops and a start
    // at 480, stop 3 is at 2000, so the content is 3100 high and the last stop at 2380 has 720
    // above it.
    _view->Content->GetTransform().SetSize({1080, HeightOf(config.Last() - 1) + Festival});
    for (int index = config.Last(); index >= 0; --index) {
        // Even stops are on the right. RouteTo and Park rely on the same rule, so a change here
        // must be made there too.
        const std::string side = index % 2 == 0 ? "right" : "left";
        const std::string look = index == config.Last() ? "streak/last-" : "streak/stop-";
        auto* view = Instantiate(look + side, _stops.Get()).Get<WinStreakMilestoneItemView>();
        view->GetTransform().SetAnchoredPosition({0, HeightOf(index)});
        // Locked stops get the click handler as well; Claim itself checks whether the gift can be
        // taken.
        view->Setup(config.Milestones[static_cast<size_t>(index)], index, StateOf(index),
                    [this, index] { Claim(index).Forget(); });
        // The loop runs from the last stop to the first, so each view goes to the front to keep
        // the list in the order of the stops.
        _milestones.insert(_milestones.begin(), view);
    }
    SceneObject& start = *_stops->Find("Start");
    start.GetTransform().SetAnchoredPosition({0, HeightOf(-1)});
    // The start lies below stop 0 and has to cover it, as each stop covers the one above.
    start.SetAsLastSibling();
}

// ---- The truck -----------------------------------------------------------------------------------------------------

const Route& WinStreakWindow::RouteTo(int milestone) const {
    const bool isRight = milestone % 2 == 0;
    // An even last stop follows an odd one, which is on the left, so the truck comes from there.
    if (milestone == Streak().Config().Last()) return isRight ? LastFromTheLeft : LastFromTheRight;
    return isRight ? ToTheRight : ToTheLeft;
}

Vector2 WinStreakWindow::PositionOnRoute(int milestone, size_t point) const {
    // Routes measure y downwards but the content upwards, hence the subtraction. With _start at
    // 480, stop 0 is at 860, and its point {256, 246} ends up at {256, 584}.
    const Vector2 offset = RouteTo(milestone)[point];
    return {offset.x, HeightOf(milestone) - offset.y - Wheels};
}

void WinStreakWindow::Park(int milestone) {
    _truck->GetTransform().SetAnchoredPosition(PositionOnRoute(milestone, 0));
    // The truck looks towards the next stop: at an even stop, on the right, it faces left. At -1,
    // the start, it stands on the left and faces right.
    _truck->Play(milestone >= 0 && milestone % 2 == 0 ? "idle_left" : "idle_right");
}

void WinStreakWindow::ScrollToTruck() {
    const float seen = _view->GetTransform().Size().y;
    const float hidden = _view->Content->GetTransform().Size().y - seen;
    const float truck = _truck->GetTransform().AnchoredPosition().y;
    // Keeps the truck at 55% of the visible height, where the ends of the road allow it. With 1920
    // of 3100 visible, 1180 are hidden, and a truck at 1210 gives (1210 - 1056) / 1180, about
    // 0.13. If everything fits into the view, there is nothing to scroll and no division by zero.
    if (hidden > 0) _view->SetPosition({0, std::clamp((truck - seen * 0.55f) / hidden, 0.0f, 1.0f)});
}

Task<> WinStreakWindow::ShowCompletion(CancelToken token) {
    co_await EndOfFrame(token);  // now the size of the view is known
    ScrollToTruck();
    co_await WindowView::ShowCompletion(token);
    Streak().Track(Model()->IsStart ? "win_streak_start_popup_open" : "win_streak_popup_open");
    // Not awaited, so that the window counts as shown before the drive is over. The token is that
    // of the model, because the drive outlasts this method.
    Arrive(Model()->CancellationToken()).Forget();
}

/// Drives the truck to the stop that was reached last, if the player has not seen that yet. It only drives the last
/// part of the road, no matter how many stops were reached.
Task<> WinStreakWindow::Arrive(CancelToken token) {
    constexpr double StartFx = 2.3;  // seconds until the effect has ended
    // The invitation has no arrival to show; it only switches its start effect off in time.
    if (Model()->IsStart) {
        co_await Delay(StartFx, token);
        _startFx->SetActive(false);
        co_return;
    }
    if (HasArrived()) co_return;
    // Noted before the drive, so that closing the window halfway does not repeat it next time.
    // From here on StateOf and HasArrived also treat the new stop as the place of the truck.
    Streak().Record().SetMilestoneUnlockShown(Streak().CurrentMilestone());
    co_await Drive(Streak().CurrentMilestone(), token);
}

/// Drives the truck to a stop. The house at the previous stop is built when the truck leaves; the gift of the new stop
/// can be claimed at once.
Task<> WinStreakWindow::Drive(int milestone, CancelToken token) {
    constexpr float Seconds = 2.4f;
    const bool isLeft = milestone % 2 != 0;
    const bool isLast = milestone == Streak().Config().Last();
    // Before stop 0 there is no stop, so -1 has to be ruled out. Claimed stops are left alone,
    // since ShowDecor and Unlock would replace their "claimed" look.
    const auto isUntaken = [this](int stop) { return stop >= 0 && !Streak().Record().IsClaimed(stop); };
    std::vector<Vector2> points;
    // Routes are stored from the stop backwards, so the points are taken from 4 down to 0. The
    // index is unsigned, so it is compared before it is reduced and the loop ends cleanly after 0.
    for (size_t point = RouteTo(milestone).size(); point-- > 0;) points.push_back(PositionOnRoute(milestone, point));
    if (isUntaken(milestone - 1)) _milestones[static_cast<size_t>(milestone - 1)]->ShowDecor();
    if (isUntaken(milestone)) _milestones[static_cast<size_t>(milestone)]->Unlock();
    PlayAudio("audio/milestone-open");
    static const AudioReference engine("audio/truck-drive");
    _audio->PlayMusic(engine);
    // Captures the audio manager rather than this, so that stopping the music does not need the
    // window.
    Keep(Handle([audio = _audio] { audio->StopMusic(engine); }));
    _truck->Play(isLeft ? "going_left" : "going_right");
    _isDriving = true;
    co_await MoveAnchoredAlong(_truck->GetTransform(), points, Seconds);
    _isDriving = false;
    if (token.IsCanceled()) co_return;
    _audio->StopMusic(engine);
    PlayAudio("audio/truck-park");
    // At the last stop the truck keeps its direction. Elsewhere it turns towards the next one: at
    // stop 1 it arrives going left, turns and then idles facing right, which is also how Park
    // places it there.
    if (isLast) {
        _truck->Play(isLeft ? "idle_left" : "idle_right");
    } else {
        _truck->Play(isLeft ? "left_to_right" : "right_to_left", false);
        _truck->Queue(isLeft ? "idle_right" : "idle_left");
    }
}

// ---- Actions of the player ------------------------------------------------------------------------------------------

/// Closes the window and gives the gift after that, even if the player closes the window first.
Task<> WinStreakWindow::Claim(int milestone) {
    if (!Streak().CanClaim(milestone)) co_return;
    constexpr double Pause = 0.3;
    // Started before the window hides, and not awaited: the streak waits for the end of hiding by
    // itself, so the gift does not depend on the rest of this method.
    Streak().ClaimMilestone(milestone, Model()->HideCompletion()).Forget();
    PlayAudio("audio/treat-taken");
    _milestones[static_cast<size_t>(milestone)]->Claim();
    // Leaves the claim animation a moment to be seen before the window closes.
    co_await Delay(Pause, Model()->CancellationToken());
    co_await Hide();
}

Task<> WinStreakWindow::Start() {
    // The streak and the flow are copied because the window may be gone once Hide has ended.
    // Nothing after that may use a member.
    const auto streak = Model()->Streak;
    IStartCoreFlow* flow = _startFlow;
    co_await Hide();
    streak->RegisterInEvent();
    if (streak->CurrentState() != WinStreak::State::Active) co_return;  // the event has ended in the meantime
    streak->Track("win_streak_start_popup_play");
    if (flow) co_await flow->Do();
}

}  // namespace Game
