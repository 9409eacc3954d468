#include "Game/LiveOps/TimedEvent.h"

#include <algorithm>

#include "Core/Flow/ActionQueue/RunQueued.h"
#include "Core/Player/Profile/ClockWatch.h"
#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/Rewards/RewardTitles.h"
#include "Game/Home/MetaHUD.h"

namespace Game {

DESCRIBE(TimedEventConfig) {
    is.A<DataAsset>();
    is.Stored<&TimedEventConfig::ID>("ID");
    is.Stored<&TimedEventConfig::Duration>("Duration");
    is.Stored<&TimedEventConfig::StartRequirements, PolymorphicList<IRequirement>>("StartRequirements");
    is.Stored<&TimedEventConfig::EndRequirements, PolymorphicList<IRequirement>>("EndRequirements");
}
static constexpr const char* FORMER = "Former";

DESCRIBE(TimedEventRecord) {
    is.A<ProfileRecord>();
    is.A<IClockListener>();
    is.Stored<&TimedEventRecord::_activatedTimestamp>("ActivatedTimestamp");
    is.Stored<&TimedEventRecord::_stopTimestamp>("StopTimestamp");
    is.Stored<&TimedEventRecord::_firstShow>("FirstShow");
    is.Stored<&TimedEventRecord::_items>("Items");
    is.Stored<&TimedEventRecord::_previousRun>(FORMER);
}
DESCRIBE(TimedEvent) {
    is.A<IItemProvider>();
    is.Injected<&TimedEvent::_items, &TimedEvent::_queue, &TimedEvent::_schedule, &TimedEvent::_home,
                &TimedEvent::_profile, &TimedEvent::_dispatcher, &TimedEvent::_windows, &TimedEvent::_checker,
                &TimedEvent::_rewards, &TimedEvent::_presenter, &TimedEvent::_statistics>();
    is.InjectedBy<&TimedEvent::Initialize>();
    is.On<&TimedEvent::OnStateChanged>(GameStateEvent::CHANGED);
    is.On<&TimedEvent::OnStreetShown>(MetaHUD::META_HUD_SHOWN);
    is.On<&TimedEvent::OnClockCorrected>(ClockEvent::CORRECTED);
}

void TimedEventRecord::Activate(int64_t start, int64_t stop) {
    JsonTree previous = JsonPolymorph::Write(*this, {});
    previous.erase(FORMER);
    if (_state == TimedEventState::Completed) Clear();  // all its rewards have been stored
    _previousRun = std::move(previous);
    Set(_activatedTimestamp, start);
    Set(_stopTimestamp, stop);
}

void TimedEventRecord::Complete(int64_t now) {
    SetState(TimedEventState::Completed);
    Set(_stopTimestamp, std::min(_stopTimestamp, now));
}

/// Corrects what a wrong clock has caused. A run that begins in the future is replaced by the previous one. If the
/// player has earned something in it, it begins now instead. A run that has only ended because of the wrong clock
/// continues.
void TimedEventRecord::CorrectTimes(const WrongClock& clock) {
    if (_activatedTimestamp > clock.Now && !HasEarned() && _previousRun.is_object()) {
        const JsonTree previous = std::exchange(_previousRun, {});
        Clear();
        Engine::Detail::ReadDescribed(GetClass(), Address(), previous, {});
    }
    const bool hasRunOut = _state == TimedEventState::Completed && _stopTimestamp <= clock.LatestWrong;
    if (_activatedTimestamp > clock.Now) {
        _stopTimestamp += clock.Now - _activatedTimestamp;
        _activatedTimestamp = clock.Now;
    }
    if (hasRunOut && _stopTimestamp > clock.Now) _state = TimedEventState::Active;
}

void TimedEventRecord::Clear() {
    SetState(TimedEventState::Unavailable);
    Set(_activatedTimestamp, 0);
    Set(_stopTimestamp, 0);
    Set(_firstShow, true);
    _items = std::make_shared<ItemProfile>();
    SetDirty();
}

/// Returns the seconds left, but never more than the event's duration: the clock may have been turned back.
int64_t TimedEvent::Countdown() const {
    return std::clamp(Run().StopTimestamp() - TimeMachine::NowUnixSeconds(), int64_t{0}, Duration());
}

void TimedEvent::PassTime(int64_t seconds) const { _profile->SetTimelapse(TimeMachine::Timelapse() + seconds); }

// ---- Start ----------------------------------------------------------------------------------------------------------

/// Registers the event's items before stored rewards are given, since these may contain some of them. If the event
/// ended while the game was closed, stores what the player has earned as a reward.
void TimedEvent::Initialize() {
    _items->Register(*this);
    if (IsActive() && Countdown() == 0 && !StaysOpen())
        End();
    else if (Run().State() == TimedEventState::Completed)
        StoreUncollected();
}

bool TimedEvent::MayBegin() const { return !WaitsForConditions() || _checker->Check(_config->StartRequirements); }

bool TimedEvent::IsTooLate() const { return Countdown() == 0 || Countdown() < _schedule->EndDateCutoff(*this); }

void TimedEvent::OnStateChanged() {
    if (!StartsByItself()) _schedule->Register(*this);
    switch (Run().State()) {
        case TimedEventState::Unavailable:
            if (_profile->Get<ClockRecord>().IsClockUncertain()) break;
            if (Run().IsActivated() && WaitsForConditions() && IsTooLate()) Run().Clear();  // requirements never held
            if ((Run().IsActivated() || StartsByItself()) && MayBegin()) Begin();
            break;
        case TimedEventState::Active:
            if (_clock)
                TryComplete();
            else
                Begin();
            break;
        case TimedEventState::Completed: break;
    }
}

/// Starts the event again, since another run may be active now.
void TimedEvent::OnClockCorrected() {
    _clock.Release();
    CloseWindows();
    OnStateChanged();
    _dispatcher->Dispatch(Event(HUDEvent::REFRESH));
}

bool TimedEvent::Launch(int64_t start) {
    if (Run().IsActivated() && Run().State() != TimedEventState::Completed) return false;
    Run().Activate(start, start + Duration());
    if (_checker->Check(_config->StartRequirements)) Begin();  // otherwise it begins in a later game state
    return true;
}

void TimedEvent::Start() {
    if (IsActive()) return;
    if (Run().State() == TimedEventState::Completed) Run().Clear();
    Begin();
}

void TimedEvent::Begin() {
    if (!Run().IsActivated()) Run().Activate(TimeMachine::NowUnixSeconds(), TimeMachine::NowUnixSeconds() + Duration());
    const bool isNew = !IsActive();
    Run().SetState(TimedEventState::Active);
    if (isNew) OnBegun();
    if (Countdown() == 0 && !StaysOpen()) {
        End();
        return;
    }
    _clock = Current<Loop>().Every(Phase::Update, [this, left = Countdown()]() mutable {
        if (std::exchange(left, Countdown()) == 0 || left > 0) return;
        if (!StaysOpen()) CloseWindows();
        TryComplete();
    });
    OnStarted();
    DispatchEvent(StartedEvent());
    _dispatcher->Dispatch(Event(HUDEvent::REFRESH));
    if (_home->IsCurrent()) OnStreetShown();
}

void TimedEvent::DispatchEvent(std::string_view event) const {
    if (!event.empty()) _dispatcher->Dispatch(TimedEventUpdate(event, *this));
}

/// Called when home is shown. Presents a new run to the player.
void TimedEvent::OnStreetShown() {
    if (!IsActive()) return;
    OnHomeShown();
    if (!Run().FirstShow()) return;
    const auto onSeen = [this] {
        Run().Show();
        OnInvited();
    };
    ShowQueued([this] { return MakeInvitation(); }, onSeen);
}

// ---- End ------------------------------------------------------------------------------------------------------------

/// Runs the function as soon as no window is open. The queue does not ensure that, because a reward that the player is
/// collecting does not occupy it. If the player leaves home first, the wait is cancelled, and the event tries again
/// after the return.
static Task<> RunWhenQuiet(const WindowManager* windows, std::function<Task<>()> run, CancelToken token) {
    co_await WaitUntil([windows] { return !windows->IsShowing(); }, std::move(token));
    co_await run();
}

void TimedEvent::RunQueued(const std::string& priority, std::function<Task<>()> run) {
    static_cast<void>(Core::RunQueued(*_queue, priority, [this, run = std::move(run)](CancelToken token) {
        return RunWhenQuiet(_windows, run, std::move(token));
    }));
}

/// Returns whether the event can end now. It only ends at home, so that it does not interrupt a level.
bool TimedEvent::CanComplete() const {
    return IsActive() && Countdown() == 0 && !StaysOpen() && _home->IsCurrent() && MayEnd();
}

void TimedEvent::TryComplete() {
    if (CanComplete()) RunQueued(CompleteAction(), [this] { return CanComplete() ? Complete() : Done(); });
}

Task<> TimedEvent::Complete() {
    if (!IsActive()) co_return;
    if (const auto rewards = End()) co_await Present(*rewards, RewardTitles::Of(rewards->Source));
}

std::optional<RewardModel> TimedEvent::End() {
    _clock.Release();
    CloseWindows();
    Run().Complete(TimeMachine::NowUnixSeconds());
    auto rewards = StoreUncollected();
    OnStopped();
    DispatchEvent(StoppedEvent());
    _dispatcher->Dispatch(Event(HUDEvent::REFRESH));
    return rewards;
}

// ---- Windows --------------------------------------------------------------------------------------------------------

void TimedEvent::Show(std::shared_ptr<WindowModel> window) {
    _openWindows.push_back(window);
    _windows->Show(std::move(window));
}

void TimedEvent::ShowQueued(std::function<std::shared_ptr<WindowModel>()> make, std::function<void()> onSeen) {
    if (!_presentation.expired()) return;
    const auto presentation = std::make_shared<bool>();
    _presentation = presentation;
    RunQueued(ShowAction(), [this, presentation, make = std::move(make), onSeen = std::move(onSeen)] {
        return IsActive() && Countdown() > 0 ? ShowUntilClosed(make(), onSeen) : Done();
    });
}

Task<> TimedEvent::ShowUntilClosed(std::shared_ptr<WindowModel> window, std::function<void()> onSeen) {
    if (window) {
        _openWindows.push_back(window);
        co_await _windows->ShowInstant(window)->ShowCompletion();
    }
    onSeen();
    if (window) co_await window->HideCompletion();
}

void TimedEvent::CloseWindows() {
    for (const auto& model : std::exchange(_openWindows, {})) {
        const auto window = model.lock();
        if (!window) continue;
        if (window->ShowInitiation().HasEnded())
            _windows->Hide(*window);
        else
            window->Destroy();  // it has not opened yet
    }
}

// ---- Rewards --------------------------------------------------------------------------------------------------------

std::optional<RewardModel> TimedEvent::StoreUncollected() {
    auto rewards = TakeUncollected();
    if (rewards) _rewards->Store(*rewards);
    return rewards;
}

void TimedEvent::GiveLateRewards() {
    const auto rewards = StoreUncollected();
    if (!rewards) return;
    RunQueued(CompleteAction(), [this, rewards] { return Present(*rewards, RewardTitles::Of(rewards->Source)); });
}

Task<> TimedEvent::Present(RewardModel reward, LocalizationText header) const {
    const auto present = [presenter = _presenter, header](RewardModel model) {
        return presenter->Present(std::move(model), {.Header = header, .Description = "purchase.success.text"});
    };
    return _rewards->Collect(std::move(reward), present);
}

}  // namespace Game
