/*
 * Runs a timed event in which won levels earn tokens, and tokens lead along a road of milestones
 * with gifts. The stage is not stored as such: CurrentState derives it from the countdown, the
 * registration and the milestone reached, and most actions check it first. Launch starts a run,
 * RegisterInEvent lets the player earn tokens, and ClaimMilestone gives single gifts. At the end,
 * TakeUncollected has to run before OnStopped, which relies on the flag that it leaves behind.
 */
#include "Game/WinStreak/WinStreak.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Time/Time.h"
#include "Core/Screens/HUD/HUD.h"
#include "Game/WinStreak/WinStreakWindow.h"

namespace Game {

DESCRIBE(WinStreakMilestoneConfig) {
    is.Stored<&WinStreakMilestoneConfig::Tokens>("Tokens");
    is.Stored<&WinStreakMilestoneConfig::Rewards>("Rewards");
    is.Stored<&WinStreakMilestoneConfig::Icon, KnownAsset>("Icon");
    is.Stored<&WinStreakMilestoneConfig::House, KnownAsset>("House");
}
DESCRIBE(WinStreakConfig) {
    is.A<TimedEventConfig>();
    is.Marked(SettingsAsset{"settings/win-streak"});
    is.Stored<&WinStreakConfig::Token>("Token");
    is.Stored<&WinStreakConfig::Milestones>("Milestones");
}

namespace {

// Files store the state in two members: whether an event has begun, and whether it is over.

struct BeganForm {
    static JsonTree Write(TimedEventState state, const JsonMode&) { return state != TimedEventState::Unavailable; }
    static void Read(const JsonTree& json, TimedEventState& state, const JsonMode& mode) {
        bool hasBegun = false;
        JsonForm<bool>::Read(json, hasBegun, mode);
        // Only raises the state from Unavailable, so that a state read from another member is
        // never set back.
        if (hasBegun && state == TimedEventState::Unavailable) state = TimedEventState::Active;
    }
};
struct FinishedForm {
    static JsonTree Write(TimedEventState state, const JsonMode&) { return state == TimedEventState::Completed; }
    static void Read(const JsonTree& json, TimedEventState& state, const JsonMode& mode) {
        bool isOver = false;
        JsonForm<bool>::Read(json, isOver, mode);
        // False says only that the event is not over, so it leaves the state as it is.
        if (isOver) state = TimedEventState::Completed;
    }
};

/// Reads the state from files of version 1.0.1 and older, where it is a number.
struct FormerStateForm : NumberForm<TimedEventState> {
    // Writes no value, since "IsBegan" and "IsFinished" now hold the state.
    static JsonTree Write(TimedEventState, const JsonMode&) { return {}; }
};

/// Stores the end as local time. "StopTimestamp", which is in Unix seconds, takes precedence if it is known.
struct EndDateForm {
    static JsonTree Write(int64_t end, const JsonMode&) {
        // Zero means that no end is known. It is written unchanged, because a converted zero would
        // be read back as a real date.
        return end == 0 ? 0 : TimeMachine::TotalSeconds(TimeMachine::ToLocal(end));
    }
    static void Read(const JsonTree& json, int64_t& end, const JsonMode& mode) {
        int64_t shown = 0;
        JsonForm<int64_t>::Read(json, shown, mode);
        // An end that is known already stays. Local time is only the fallback, since it would
        // shift if the time zone changed between saving and loading.
        if (end == 0 && shown != 0) end = TimeMachine::TotalUnixSeconds(TimeMachine::SecondsToDateTime(shown));
    }
};

}  // namespace

DESCRIBE(WinStreakRecord) {
    is.A<TimedEventRecord>();
    is.Marked(Polymorph{});
    // Three members fill the same field. The order of the next two does not matter: if both are
    // true, the result is Completed either way.
    is.Stored<&WinStreakRecord::_state, FormerStateForm>("State");
    is.Stored<&WinStreakRecord::_state, BeganForm>("IsBegan");
    is.Stored<&WinStreakRecord::_state, FinishedForm>("IsFinished");
    is.Stored<&WinStreakRecord::_stopTimestamp, EndDateForm>("EndDate");
    is.Stored<&WinStreakRecord::_seasonNumber>("SeasonNumber");
    is.Stored<&WinStreakRecord::_isRegistered>("IsRegistered");
    is.Stored<&WinStreakRecord::_claimedMilestones>("ClaimedMilestones");
    is.Stored<&WinStreakRecord::_lastLevelLoosed>("LastLevelLoosed");
    is.Stored<&WinStreakRecord::_milestoneUnlockShown>("MilestoneUnlockShown");
}
DESCRIBE(WinStreak) {
    is.A<TimedEvent>();
    is.MadeFrom<std::shared_ptr<const WinStreakConfig>>();
    is.On<&WinStreak::OnItemChange>(ItemEvent::CHANGE);
}

// ---- The road ------------------------------------------------------------------------------------------------------

bool WinStreakRecord::IsClaimed(int milestone) const { return Contains(_claimedMilestones, milestone); }

void WinStreakRecord::Claim(int milestone) {
    // Duplicates are not checked here, so callers ask IsClaimed first. The list is changed
    // directly rather than through Set, so the record has to be marked as changed by hand.
    _claimedMilestones.push_back(milestone);
    SetDirty();
}

/// Keeps the level that was given up last, so that it earns no token in the next run either.
void WinStreakRecord::Clear() {
    TimedEventRecord::Clear();
    Set(_isRegistered, false);
    _claimedMilestones.clear();
    // Milestones count from 0, so -1 stands before the first one.
    Set(_milestoneUnlockShown, -1);
}

WinStreak::State WinStreak::CurrentState() const {
    // A run whose time is up counts as not active even if it has not been stopped yet.
    if (!IsActive() || Countdown() == 0) return State::NotActive;
    if (!Record().IsRegistered()) return State::ReadyToRegister;
    // Completed means that the last stop is reached, not that its gifts are claimed. If Last() is
    // 4, milestone 3 is still Active and 4 is Completed.
    return CurrentMilestone() < _config->Last() ? State::Active : State::Completed;
}

// ---- Start and end --------------------------------------------------------------------------------------------------

/// Returns true if a run is already active, so that the calendar does not try again.
bool WinStreak::Launch(int64_t start) {
    if (IsActive()) {
        Log::Warning("[WinStreakController] WinStreak event is already active");
        return true;
    }
    // Taken before the base class starts the run, so that OnBegun can report the balances from
    // before it.
    _before = Report();
    return TimedEvent::Launch(start);
}

void WinStreak::OnBegun() {
    Log::Info("[WinStreakController] Begin event {}", Time::Format(Record().ActivatedTimestamp(), TimeFormat::u, ""));
    // Emptying the field limits the report to one start. If the event begins without a report from
    // Launch, the current balances are used.
    const ZUV::Values before = std::exchange(_before, {});
    _statistics->LogEvent("win_streak_start", before.IsEmpty() ? Report() : before);
    _dispatcher->Dispatch(SignalEvent(WinStreakEvent::BEGAN));
}

std::shared_ptr<WindowModel> WinStreak::MakeInvitation() {
    if (CurrentState() != State::ReadyToRegister) return nullptr;
    return std::make_shared<WinStreakWindowModel>(Shared(*this), true);
}

void WinStreak::RegisterInEvent() {
    // Also makes a second call harmless: after the first, the state is no longer ReadyToRegister,
    // so nothing is dispatched twice.
    if (CurrentState() != State::ReadyToRegister) return;
    Log::Info("[WinStreakController] RegisterInEvent event");
    Record().Register();
    _dispatcher->Dispatch(SignalEvent(WinStreakEvent::REGISTERED));
    _dispatcher->Dispatch(Event(HUDEvent::REFRESH));
}

void WinStreak::ShowWindow() {
    if (CurrentState() != State::NotActive) Show(std::make_shared<WinStreakWindowModel>(Shared(*this), false));
}

std::optional<RewardModel> WinStreak::TakeUncollected() {
    Packs gifts;
    for (int milestone = 0; milestone <= CurrentMilestone(); ++milestone) {
        // Asks the record rather than CanClaim, which refuses everything once the countdown is at
        // 0. If milestone 2 is reached and only 0 is claimed, the gifts of 1 and 2 are joined into
        // one reward.
        if (Record().IsClaimed(milestone)) continue;
        const Packs& gift = _config->Milestones[static_cast<size_t>(milestone)].Rewards;
        gifts.insert(gifts.end(), gift.begin(), gift.end());
        // From here on the gift cannot be claimed again, so the caller has to hand out the
        // returned reward.
        Record().Claim(milestone);
    }
    // Each call sets this anew. A second one finds nothing left and resets it to false.
    _hasUncollected = !gifts.empty();
    return gifts.empty() ? std::nullopt : std::optional(MakeEventReward(gifts, "WinStreak"));
}

/// Reports the event as finished only if the player has reached the last stop or has left gifts uncollected.
void WinStreak::OnStopped() {
    Log::Info("[WinStreakController] EndEvent event");
    // The flag is needed because TakeUncollected has marked those gifts as claimed, so the record
    // no longer shows that they were left.
    if (!_hasUncollected && CurrentMilestone() < _config->Last()) return;
    _dispatcher->Dispatch(SignalEvent(WinStreakEvent::FINISHED));
    Track("win_streak_complete");
}

// ---- Levels --------------------------------------------------------------------------------------------------------

Packs WinStreak::GetRewardForLevel(int level) const {
    // Tokens are earned only between registration and the last stop. The level given up last earns
    // none, even if it is won later.
    if (CurrentState() != State::Active || level == Record().LastLevelLoosed()) return {};
    return {ConsumablePack(_config->Token, 1)};
}

void WinStreak::GiveUpLevel(int level) {
    if (CurrentState() == State::Active) Record().SetLastLevelLoosed(level);
}

void WinStreak::OnItemChange(const ItemEvent& event) {
    if (event.Item() != _config->Token || event.Result.Kind != PackKind::Consumable) return;
    // Both milestones come from the amounts in the event, not from the current balance, so the
    // comparison holds for exactly this change. A change that passes several milestones is
    // reported once, with the last of them.
    const int before = _config->Road().Reached(static_cast<int>(event.Origin.Value));
    const int after = _config->Road().Reached(static_cast<int>(event.Result.Value));
    if (before != after) {
        // Reports count milestones from 1, so index 2 is sent as 3. The number never falls below
        // 1.
        const ZUV::Values number{{"milestone_number", std::max(after + 1, 1)}};
        Track("win_streak_new_milestone", number);
        if (after == _config->Last()) Track("win_streak_last_milestone", number);
    }
    Track("win_streak_get_point", {{"point_amount", event.Result.Value - event.Origin.Value}});
}

// ---- Gifts ---------------------------------------------------------------------------------------------------------

bool WinStreak::CanClaim(int milestone) const {
    // Gifts can still be claimed after the last stop is reached, as long as time is left. The
    // range check also protects ClaimMilestone, which uses the number as an index.
    return CurrentState() != State::NotActive && milestone >= 0 && milestone <= CurrentMilestone() &&
           !Record().IsClaimed(milestone);
}

bool WinStreak::HasGifts() const {
    for (int milestone = 0; milestone <= CurrentMilestone(); ++milestone) {
        if (CanClaim(milestone)) return true;
    }
    return false;
}

/// Gives the gift and marks it as claimed in the same step, so that both are saved together.
void WinStreak::ClaimMilestone(int milestone) {
    // A repeated tap ends here, because the first one has marked the milestone as claimed.
    if (!CanClaim(milestone)) return;
    const Transaction gift(_config->Milestones[static_cast<size_t>(milestone)].Rewards, "win_streak", {},
                           FlyFrom("fly.item.spawn"));
    // Comes before the items are given, so that code reacting to them already finds the milestone
    // claimed.
    Record().Claim(milestone);
    _items->Apply(gift);
    _dispatcher->Dispatch(SignalEvent(WinStreakEvent::MILESTONE_CLAIMED));
    const ZUV::Values report{{"payload", gift.Payload}, {"milestone_number", milestone + 1}};
    Track("win_streak_get_reward", report);
    if (milestone == _config->Last()) Track("win_streak_get_last_reward", report);
    // Gifts may be claimed in any order, so the last milestone alone does not end the event. If
    // Last() is 2 and 0 is still open, claiming 2 changes nothing, and claiming 0 afterwards
    // completes it.
    if (!HasGifts() && CurrentState() == State::Completed) Complete().Forget();
}

Task<> WinStreak::ClaimMilestone(int milestone, Task<> before) {
    co_await WaitUntil([before] { return before.HasEnded(); });
    // Whether the gift can be claimed is checked only after the wait, so nothing is given if it
    // was claimed or the time ran out meanwhile.
    ClaimMilestone(milestone);
}

// ---- Statistics ----------------------------------------------------------------------------------------------------

ZUV::Values WinStreak::Report() const {
    return {{"win_streak_name", "Win_Streak"},
            {"win_streak_segment", "none"},
            {"token_balance", CurrentTokens()},
            {"milestone_balance", CurrentMilestone() + 1}};
}

void WinStreak::Track(const std::string& event, ZUV::Values own) const {
    // The balances are read at the time of the call, so they include what the calling method has
    // changed before.
    _statistics->LogEvent(event, own.Merge(Report()));
}

}  // namespace Game
