#include "Game/LiveOps/TimedEvent.h"

#include <algorithm>

#include "Core/Flow/ActionQueue/RunInTurn.h"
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
    is.A<IGoesByTheClock>();
    is.Stored<&TimedEventRecord::_activatedTimestamp>("ActivatedTimestamp");
    is.Stored<&TimedEventRecord::_stopTimestamp>("StopTimestamp");
    is.Stored<&TimedEventRecord::_firstShow>("FirstShow");
    is.Stored<&TimedEventRecord::_items>("Items");
    is.Stored<&TimedEventRecord::_former>(FORMER);
}
DESCRIBE(TimedEvent) {
    is.A<IItemProvider>();
    is.Injected<&TimedEvent::_items, &TimedEvent::_queue, &TimedEvent::_schedule, &TimedEvent::_home,
                &TimedEvent::_profile, &TimedEvent::_dispatcher, &TimedEvent::_windows, &TimedEvent::_checker,
                &TimedEvent::_rewards, &TimedEvent::_presenter, &TimedEvent::_statistics>();
    is.InjectedBy<&TimedEvent::Initialize>();
    is.On<&TimedEvent::OnStateChanged>(GameStateEvent::CHANGED);
    is.On<&TimedEvent::OnStreetShown>(MetaHUD::META_HUD_SHOWN);
    is.On<&TimedEvent::OnClockPutRight>(ClockEvent::PUT_RIGHT);
}

void TimedEventRecord::Activate(int64_t start, int64_t stop) {
    JsonTree former = JsonPolymorph::Write(*this, {});
    former.erase(FORMER);
    if (_state == TimedEventState::Completed) Clear();  // all that it had to pay is paid
    _former = std::move(former);
    Set(_activatedTimestamp, start);
    Set(_stopTimestamp, stop);
}

/// A run that hadn't begun yet gives way to what was before, unless he has earned something in it: then it begins now.
/// One that had run out goes on.
void TimedEventRecord::PutRight(const WrongClock& clock) {
    if (_activatedTimestamp > clock.Now && !HasEarned() && _former.is_object()) {
        const JsonTree former = std::exchange(_former, {});
        Clear();
        Engine::Detail::ReadDescribed(GetClass(), Address(), former, {});
    }
    const bool hasRunOut = _state == TimedEventState::Completed && _stopTimestamp <= clock.Seen;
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

/// While nobody knows yet whether the clock was wrong, no more is left than there ever was.
int64_t TimedEvent::Countdown() const {
    return std::clamp(Run().StopTimestamp() - TimeMachine::NowUnixSeconds(), int64_t{0}, Duration());
}

void TimedEvent::PassTime(int64_t seconds) const { _profile->SetTimelapse(TimeMachine::Timelapse() + seconds); }

// ---- Beginning -----------------------------------------------------------------------------------------------------

/// Its items are served before any reward is given that waits since the last time, and whoever comes back after its end
/// finds what he has earned among those rewards.
void TimedEvent::Initialize() {
    _items->Register(*this);
    if (IsActive() && Countdown() == 0 && !IsHeldOpen())
        End();
    else if (Run().State() == TimedEventState::Completed)
        StoreRest();
}

bool TimedEvent::MayBegin() const { return !WaitsForConditions() || _checker->Check(_config->StartRequirements); }

bool TimedEvent::IsTooLate() const { return Countdown() == 0 || Countdown() < _schedule->EndDateCutoff(*this); }

void TimedEvent::OnStateChanged() {
    if (!StartsByItself()) _schedule->Register(*this);
    switch (Run().State()) {
        case TimedEventState::Unavailable:
            if (_profile->Get<ClockRecord>().IsInDoubt()) break;
            if (Run().IsActivated() && WaitsForConditions() && IsTooLate()) Run().Clear();  // it has waited in vain
            if ((Run().IsActivated() || StartsByItself()) && MayBegin()) Begin();
            break;
        case TimedEventState::Active: _clock ? TryComplete() : Begin(); break;
        case TimedEventState::Completed: break;
    }
}

/// It may be another run now.
void TimedEvent::OnClockPutRight() {
    _clock.Release();
    CloseWindows();
    OnStateChanged();
    _dispatcher->Dispatch(Event(HUDEvent::REFRESH));
}

bool TimedEvent::Launch(int64_t start) {
    if (Run().IsActivated() && Run().State() != TimedEventState::Completed) return false;
    Run().Activate(start, start + Duration());
    if (_checker->Check(_config->StartRequirements)) Begin();  // or else with a later state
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
    if (Countdown() == 0 && !IsHeldOpen()) {
        End();
        return;
    }
    _clock = Current<Loop>().Every(Phase::Update, [this, left = Countdown()]() mutable {
        if (std::exchange(left, Countdown()) == 0 || left > 0) return;
        if (!IsHeldOpen()) CloseWindows();
        TryComplete();
    });
    OnStarted();
    Tell(StartedEvent());
    _dispatcher->Dispatch(Event(HUDEvent::REFRESH));
    if (_home->IsHere()) OnStreetShown();
}

void TimedEvent::Tell(std::string_view event) const {
    if (!event.empty()) _dispatcher->Dispatch(TimedEventNews(event, *this));
}

/// He hears of it at home.
void TimedEvent::OnStreetShown() {
    if (!IsActive()) return;
    OnHomeShown();
    if (!Run().FirstShow()) return;
    const auto seen = [this] {
        Run().Show();
        OnInvited();
    };
    ShowInTurn([this] { return MakeInvitation(); }, seen);
}

// ---- Ending --------------------------------------------------------------------------------------------------------

/// A present that the player is just taking has no turn, and is not covered either.
/// Who leaves the street meanwhile hears of it when he is back.
static Task<> RunWhenQuiet(const WindowManager* windows, std::function<Task<>()> run, CancelToken token) {
    co_await WaitUntil([windows] { return !windows->IsShowing(); }, std::move(token));
    co_await run();
}

void TimedEvent::RunInTurn(const std::string& priority, std::function<Task<>()> run) {
    static_cast<void>(Core::RunInTurn(*_queue, priority, [this, run = std::move(run)](CancelToken token) {
        return RunWhenQuiet(_windows, run, std::move(token));
    }));
}

/// Who is playing a level is not disturbed.
bool TimedEvent::CanComplete() const {
    return IsActive() && Countdown() == 0 && !IsHeldOpen() && _home->IsHere() && MayEnd();
}

void TimedEvent::TryComplete() {
    if (CanComplete()) RunInTurn(CompleteAction(), [this] { return CanComplete() ? Complete() : Done(); });
}

Task<> TimedEvent::Complete() {
    if (!IsActive()) co_return;
    if (const auto rest = End()) co_await Present(*rest, RewardTitles::Of(rest->Source));
}

std::optional<RewardModel> TimedEvent::End() {
    _clock.Release();
    CloseWindows();
    Run().SetState(TimedEventState::Completed);
    Run().EndEarly(TimeMachine::NowUnixSeconds());
    auto rest = StoreRest();
    OnStopped();
    Tell(StoppedEvent());
    _dispatcher->Dispatch(Event(HUDEvent::REFRESH));
    return rest;
}

// ---- Its windows ---------------------------------------------------------------------------------------------------

void TimedEvent::Show(std::shared_ptr<WindowModel> window) {
    _open.push_back(window);
    _windows->Show(std::move(window));
}

void TimedEvent::ShowInTurn(std::function<std::shared_ptr<WindowModel>()> make, std::function<void()> seen) {
    if (!_presentation.expired()) return;
    const auto presentation = std::make_shared<bool>();
    _presentation = presentation;
    RunInTurn(ShowAction(), [this, presentation, make = std::move(make), seen = std::move(seen)] {
        return IsActive() && Countdown() > 0 ? ShowToTheEnd(make(), seen) : Done();
    });
}

Task<> TimedEvent::ShowToTheEnd(std::shared_ptr<WindowModel> window, std::function<void()> seen) {
    if (window) {
        _open.push_back(window);
        co_await _windows->ShowInstant(window)->ShowCompletion();
    }
    seen();
    if (window) co_await window->HideCompletion();
}

void TimedEvent::CloseWindows() {
    for (const auto& one : std::exchange(_open, {})) {
        const auto window = one.lock();
        if (!window) continue;
        if (window->ShowInitiation().HasEnded())
            _windows->Hide(*window);
        else
            window->Destroy();  // it was still on its way
    }
}

// ---- Paying --------------------------------------------------------------------------------------------------------

std::optional<RewardModel> TimedEvent::StoreRest() {
    auto rest = TakeRest();
    if (rest) _rewards->Store(*rest);
    return rest;
}

void TimedEvent::PayLate() {
    const auto rest = StoreRest();
    if (!rest) return;
    RunInTurn(CompleteAction(), [this, rest] { return Present(*rest, RewardTitles::Of(rest->Source)); });
}

Task<> TimedEvent::Present(RewardModel reward, LocalizationText header) const {
    const auto present = [presenter = _presenter, header](RewardModel model) {
        return presenter->Present(std::move(model), {.Header = header, .Description = "purchase.success.text"});
    };
    return _rewards->Collect(std::move(reward), present);
}

}  // namespace Game
