/*
 * Runs a timed duel against a simulated opponent and keeps its course in a record. `StartDuel`
 * takes a duel from Announced to Started, and `Tick` sets it to Expired when its time is up.
 * `TryFinishDuel` then queues `FinishDuel`, which shows the result, gives the gift and either
 * returns to Announced or completes the event. The player's score is stored, whereas the
 * opponent's is computed at each request from the stored seed, the stop time and the config. The
 * rest describes the stored data, corrects times after a wrong clock and converts old profiles.
 */
#include "Game/Duel/Duel.h"

#include <algorithm>

#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Player/Profile/ClockWatch.h"
#include "Core/Player/Profile/ProfileLoader.h"
#include "Core/Screens/HUD/HUD.h"

namespace Game {

DESCRIBE(RandomIntervalBotParameters) {
    is.Stored<&RandomIntervalBotParameters::StartScore>("StartScore");
    is.Stored<&RandomIntervalBotParameters::ScoreChangeRange>("ScoreChangeRange");
    is.Stored<&RandomIntervalBotParameters::UpdateIntervalSeconds>("UpdateIntervalSeconds");
}
DESCRIBE(DuelRewardConfig) {
    is.Stored<&DuelRewardConfig::Reward>("Reward");
    is.Stored<&DuelRewardConfig::Weight>("Weight");
}
DESCRIBE(PlayersDuelConfig) {
    is.A<TimedEventConfig>();
    is.Marked(SettingsAsset{"settings/duel"});
    is.Stored<&PlayersDuelConfig::Rewards>("Rewards");
    is.Stored<&PlayersDuelConfig::ScorePerWin>("ScorePerWin");
    is.Stored<&PlayersDuelConfig::DuelDuration>("DuelDuration");
    is.Stored<&PlayersDuelConfig::RestartDuel>("RestartDuel");
    is.Stored<&PlayersDuelConfig::Opponent>("Opponent");
    is.Stored<&PlayersDuelConfig::MainWindowAsset, KnownAsset>("MainWindowAsset");
    is.Stored<&PlayersDuelConfig::Widget, KnownAsset>("Widget");
    is.Stored<&PlayersDuelConfig::RootID>("RootID");
}
DESCRIBE(DuelOpponent) {
    is.Stored<&DuelOpponent::Name>("Name");
    is.Stored<&DuelOpponent::Avatar>("Avatar");
    is.Stored<&DuelOpponent::Seed>("Seed");
}

/// Writes the opponent with the class name that files expect, or null if there is none yet.
struct DuelOpponentForm : JsonForm<DuelOpponent> {
    static JsonTree Write(const DuelOpponent& opponent, const JsonMode& mode) {
        // `Leave` resets the opponent to an empty one, so an empty name means that no duel is
        // accepted.
        if (opponent.Name.empty()) return {};
        JsonTree json{{"__type", "BotPlayer"}};
        json.update(JsonForm<DuelOpponent>::Write(opponent, mode));
        return json;
    }
};

DESCRIBE(PlayersDuelRecord) {
    is.A<TimedEventRecord>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&PlayersDuelRecord::_state>("PlayersDuelEventStateType");
    is.Stored<&PlayersDuelRecord::_duel, NumberForm<PlayersDuelState>>("PlayersDuelCompetitionStateType");
    is.Stored<&PlayersDuelRecord::_duelStopTimestamp, UntilForm>("DuelStopTimestamp");
    is.Stored<&PlayersDuelRecord::_completionShown>("CompletionShown");
    is.Stored<&PlayersDuelRecord::_attempts>("Attempts");
    is.Stored<&PlayersDuelRecord::_reward>("Reward");
    is.Stored<&PlayersDuelRecord::_playerScore>("PlayerScore");
    is.Stored<&PlayersDuelRecord::_lastSeenScore>("LastSeenScore");
    is.Stored<&PlayersDuelRecord::_opponent, DuelOpponentForm>("OpponentPlayer");
}
// `PlayersDuelMigration101` writes this type name and both field names by hand, so they must
// change together with it.
DESCRIBE(PlayersDuelsRecord) {
    is.A<ProfileRecord>();
    is.A<IClockListener>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&PlayersDuelsRecord::_records>("_records");
    is.Stored<&PlayersDuelsRecord::_launchCount>("_launchCount");
}
DESCRIBE(PlayersDuel) {
    is.A<TimedEvent>();
    is.MadeFrom<std::shared_ptr<const PlayersDuelConfig>>();
    is.Injected<&PlayersDuel::_names, &PlayersDuel::_avatars>();
}
DESCRIBE(PlayersDuelWindowModel) { is.A<WindowModel>(); }

// ---- Scores ---------------------------------------------------------------------------------------------------------

int RandomIntervalBotParameters::CalculateScore(int seed, int64_t start, int64_t end, int64_t now) const {
    // Replays the opponent's whole course from the seed, so the same arguments give the same
    // score. Each step draws an interval and then a change; another order or other ranges in the
    // config would alter the score of duels that are already running.
    constexpr int64_t LastMinute = 60;
    // After the end, steps that begin in the last minute don't count: with an end at 3600, any
    // later time gives a limit of 3540.
    const int64_t limit = now <= end ? now : end - LastMinute;
    SeededRandom random(seed);
    int score = StartScore;
    // A step counts as soon as it begins. With steps of 100 seconds and 2 points from time 0, time
    // 250 has three steps, at 0, 100 and 200, and adds 6 points.
    for (int64_t time = start; time < limit;) {
        // At least one second must pass, or an interval of 0 would keep the loop running forever.
        time += std::max(UpdateIntervalSeconds.Random(random), 1);
        score += ScoreChangeRange.Random(random);
    }
    return score;
}

int PlayersDuel::OpponentScore() const {
    const PlayersDuelRecord& record = Record();
    if (record.Duel() == PlayersDuelState::Announced) return 0;
    if (OpponentScoreForTesters > 0) return OpponentScoreForTesters;
    const int64_t end = record.DuelStopTimestamp();
    const bool isOver = record.Duel() == PlayersDuelState::Expired;
    const int64_t now = isOver ? end + 1 : TimeMachine::NowUnixSeconds();  // after the end, the score stays the same
    // The start is not stored but derived from the stop time. When `Tick` moves the stop time, the
    // opponent's course moves with it.
    return _config->Opponent.CalculateScore(record.Opponent().Seed, end - _config->DuelDuration, end, now);
}

DuelResult PlayersDuel::Result() const {
    const int difference = Record().PlayerScore() - OpponentScore();
    return difference > 0 ? DuelResult::Win : difference < 0 ? DuelResult::Lose : DuelResult::Draw;
}

int64_t PlayersDuel::DuelCountdown() const {
    // Before a duel is accepted, the time left is that of the whole event. An expired duel has
    // none.
    if (State() == PlayersDuelState::Announced) return Countdown();
    return State() == PlayersDuelState::Started
               ? std::clamp(Record().DuelStopTimestamp() - TimeMachine::NowUnixSeconds(), int64_t{0},
                            _config->DuelDuration)
               : 0;
}

// ---- The gift ------------------------------------------------------------------------------------------------------

Packs PlayersDuelConfig::DrawReward() const {
    constexpr size_t MaxPacks = 3;
    // A copy, because drawn packs are removed from it.
    std::vector<DuelRewardConfig> candidates = Rewards;
    Packs gift;
    while (gift.size() < MaxPacks && !candidates.empty()) {
        // Copied out of the list, since the removal below shifts its elements. All candidates with
        // an equal pack go at once, so the gift has no duplicates: rewards A, A and B give two
        // packs at most.
        const Pack pack = Random(candidates, &DuelRewardConfig::Weight).Reward;
        gift.push_back(pack);
        std::erase_if(candidates, [&](const DuelRewardConfig& candidate) { return candidate.Reward == pack; });
    }
    return gift;
}

/// Returns the gift for the winner. It is drawn once for each duel.
const Packs& PlayersDuel::GetReward() {
    // The gift is kept in the record, so a result that has to be shown again offers the same
    // packs. `Leave` empties it, and the next duel draws anew.
    if (Record().Reward().empty()) Record().SetReward(_config->DrawReward());
    return Record().Reward();
}

// ---- Records --------------------------------------------------------------------------------------------------------

void PlayersDuelRecord::Accept(DuelOpponent opponent, int64_t stopTimestamp) {
    _opponent = std::move(opponent);
    Set(_duelStopTimestamp, stopTimestamp);
    // Counts the accepted duels of the event. `Leave` keeps this number and only `Clear` resets
    // it. Scores and gift are not touched here, since `Leave` has cleared them before a duel is
    // announced again.
    Set(_attempts, _attempts + 1);
    Set(_completionShown, false);
    Set(_duel, PlayersDuelState::Started);
}

void PlayersDuelRecord::Leave() {
    Set(_duel, PlayersDuelState::Announced);
    Set(_duelStopTimestamp, 0);
    Set(_completionShown, false);
    Set(_reward, {});
    Set(_playerScore, 0);
    Set(_lastSeenScore, 0);
    _opponent = {};
}

void PlayersDuelRecord::Clear() {
    TimedEventRecord::Clear();
    Leave();
    Set(_attempts, 0);
}

/// Also continues a duel that has only ended because the clock was wrong, unless its result was shown.
void PlayersDuelRecord::CorrectTimes(const WrongClock& clock) {
    TimedEventRecord::CorrectTimes(clock);
    // `CollectReward` sets the flag when it stores the gift, so a duel whose gift was given is not
    // continued.
    if (_duel == PlayersDuelState::Expired && !_completionShown && _duelStopTimestamp > clock.Now)
        _duel = PlayersDuelState::Started;
}

PlayersDuelRecord& PlayersDuelsRecord::Get(const std::string& id) {
    auto& record = _records[id];
    // Creates the record at the first request. The map holds pointers, so the returned reference
    // stays valid when other records are added.
    if (!record) record = std::make_shared<PlayersDuelRecord>();
    return *record;
}

void PlayersDuelsRecord::IncrementLaunchCount(const std::string& id) {
    ++_launchCount[id];
    SetDirty();
}

/// Reduces the number of runs by those that are undone, because they begin in the future and the player has earned
/// nothing in them.
void PlayersDuelsRecord::CorrectTimes(const WrongClock& clock) {
    for (const auto& [id, record] : _records) {
        const bool hasBegun = record->State() != TimedEventState::Unavailable;
        // `OnBegun` has counted this run and would count it a second time when it begins again.
        if (hasBegun && record->ActivatedTimestamp() > clock.Now && !record->HasEarned())
            _launchCount[id] = std::max(_launchCount[id] - 1, 0);
    }
}

/// Converts profiles from before version 1.0.1. These had only one kind of duel, with the number of its runs in its own
/// record.
class PlayersDuelMigration101 final : public Object, public IDataMigration {
    DESCRIBED(PlayersDuelMigration101)
public:
    Core::Version Version() const override { return Core::Version("1.0.1"); }
    void MigrateJson(JsonTree& profile) override {
        // Profiles without the old record are left as they are.
        const auto found = profile.find("Records");
        if (found == profile.end() || !found->is_object() || !found->contains("PlayersDuelRecord")) return;
        JsonTree& records = *found;
        // The old duel is filed under this key, and `PlayersDuelsRecord::Get` finds it only by the
        // same one.
        constexpr const char* ID = "players_duel";
        JsonTree duel = records["PlayersDuelRecord"];
        // The old record goes in any case, even if it is unusable or a new one exists already,
        // which then takes precedence.
        records.erase("PlayersDuelRecord");
        if (!duel.is_object() || records.contains("PlayersDuelsRecord")) return;
        // Has to be read before it is erased from the duel. A duel with a `LaunchCount` of 3 ends
        // up in `_records` without that field, and the 3 goes to `_launchCount` under the same
        // key.
        const JsonTree launches = duel.value("LaunchCount", JsonTree(0));
        duel.erase("LaunchCount");
        records["PlayersDuelsRecord"] = {{"__type", "PlayersDuelsRecord"},
                                         {"_records", {{ID, std::move(duel)}}},
                                         {"_launchCount", {{ID, launches}}}};
    }
};
DESCRIBE(PlayersDuelMigration101) { is.A<IDataMigration>(); }

// ---- Start and end --------------------------------------------------------------------------------------------------

void PlayersDuel::OnBegun() {
    Records().IncrementLaunchCount(_config->ID);
    Track("players_duel_start");
}

void PlayersDuel::OnStarted() {
    // The callback uses `this`, and `OnStopped` ends it by releasing the handle.
    _duelClock = Current<Loop>().Every(Phase::Update, [this] { Tick(); });
}

// Returns null once a duel is accepted, so that only an announced one invites the player.
std::shared_ptr<WindowModel> PlayersDuel::MakeInvitation() {
    return State() == PlayersDuelState::Announced ? MakeWindow("auto", DuelWindowState::Initiation) : nullptr;
}

std::shared_ptr<PlayersDuelWindowModel> PlayersDuel::MakeWindow(const std::string& source, DuelWindowState state) {
    // Logged when the window is made, not when it appears, so make one only to show it.
    Track("players_duel_popup_open", {{"source", source}, {"token_opponent", OpponentScore()}});
    return std::make_shared<PlayersDuelWindowModel>(Shared(*this), source, state);
}

void PlayersDuel::OnStopped() {
    _duelClock.Release();
    // Without an opponent there is no duel whose result could be logged, for example after
    // `Leave`.
    if (!Record().HasOpponent()) return;
    Track("players_duel_end",
          {{"result", Result() == DuelResult::Win ? "win" : "lose"}, {"token_opponent", OpponentScore()}});
}

bool PlayersDuel::StartDuel() {
    if (!IsActive() || State() != PlayersDuelState::Announced || Countdown() == 0) return false;
    const std::string own = _profile->Get<PlayerProfileRecord>().Avatar();  // the opponent must look different
    // The seed is stored with the opponent. It is all that `OpponentScore` needs to repeat the
    // same course after a restart, along with the stop time and the config.
    Record().Accept({_names->GenerateName(Current<Chance>().NewGuid()), _avatars->GetRandomAvatarGuid(own),
                     UnseededRandom().Next(0, std::numeric_limits<int>::max())},
                    TimeMachine::NowUnixSeconds() + _config->DuelDuration);
    Track("players_duel_activate");
    // Sent after the record has changed, so that listeners read the new state.
    DispatchEvent(PlayersDuelEvent::STATE_CHANGED);
    return true;
}

void PlayersDuel::IncreaseScore() {
    // The countdown is checked as well, because the state stays Started between the stop time and
    // the next `Tick`.
    if (!IsActive() || State() != PlayersDuelState::Started || DuelCountdown() == 0) return;
    Record().Win(_config->ScorePerWin);
    Track("players_duel_token_get", {{"amount", _config->ScorePerWin}, {"token_opponent", OpponentScore()}});
}

// ---- The end of a duel ---------------------------------------------------------------------------------------------

/// Ends the duel when its time is up. If the clock was turned back, the time left is limited to that of a new duel.
void PlayersDuel::Tick() {
    if (State() != PlayersDuelState::Started) return;
    // No duel can have more time left than a new one. With a duration of 3600 and a clock at
    // 10000, a stop time of 20000 becomes 13600. While the clock is uncertain, nothing is moved.
    const int64_t latest = TimeMachine::NowUnixSeconds() + _config->DuelDuration;
    if (Record().DuelStopTimestamp() > latest && !_profile->Get<ClockRecord>().IsClockUncertain())
        Record().SetDuelStopTimestamp(latest);
    if (DuelCountdown() > 0) return;
    // Must come before the calls below: `TryFinishDuel` does nothing unless the state is Expired,
    // and the next `Tick` must not end the duel again.
    Record().Expire();
    DispatchEvent(PlayersDuelEvent::STATE_CHANGED);
    CloseWindows();  // another one will show the result
    TryFinishDuel();
}

/// Shows the result as soon as the player is at home and no other window is open.
void PlayersDuel::TryFinishDuel() {
    const bool isOver = IsActive() && State() == PlayersDuelState::Expired && MayEnd();
    if (!isOver || _isFinishing || !_home->IsCurrent()) return;
    // Keeps a second call from queuing the result twice while the first is waiting or running.
    _isFinishing = true;
    // The queued action holds this handle, so the flag is lowered when the action is let go and
    // not when this method returns.
    const auto end = std::make_shared<Handle>([this] { _isFinishing = false; });
    RunQueued(CompleteAction(), [this, end] { return FinishDuel(); });
}

Task<> PlayersDuel::FinishDuel() {
    // The action may have waited in the queue, so the state is checked again.
    if (!IsActive() || State() != PlayersDuelState::Expired) co_return;
    if (!Record().CompletionShown()) co_await ShowResult();
    // A new duel is offered only if it fits into the rest of the event. With a duration of 3600,
    // 3601 seconds left lead back to Announced, while 3600 complete the event.
    if (_config->RestartDuel && Countdown() > _config->DuelDuration) {
        Record().Leave();
        DispatchEvent(PlayersDuelEvent::STATE_CHANGED);
    } else {
        co_await Complete();
    }
}

/// Shows who has won. The result counts as shown when the player closes the window; until then, it will be shown again.
Task<> PlayersDuel::ShowResult() {
    const auto window = MakeWindow("auto", DuelWindowState::Completion);
    co_await _windows->ShowInstant(window)->HideInitiation();
    // A draw brings the gift too. The closing of the window is handed over instead of awaited
    // here, so that the gift is stored before anything waits for it.
    if (window->Result != DuelResult::Lose) co_return co_await CollectReward(window->HideCompletion());
    // Set before the wait, so a lost duel isn't shown again if the closing is interrupted.
    Record().SetCompletionShown();
    co_await window->HideCompletion();
}

/// Stores the gift and marks the result as shown in the same step, so that the gift is given exactly once.
Task<> PlayersDuel::CollectReward(Task<> closing) {
    const RewardModel gift = MakeEventReward(GetReward(), "players_duel_reward");
    Store(gift);
    Record().SetCompletionShown();
    // From here on there is only display and logging; the gift already belongs to the player.
    co_await closing;
    co_await Present(gift);
    Track("players_duel_get_reward",
          {{"payload", gift.Payload}, {"result", "win"}, {"token_opponent", OpponentScore()}});
}

void PlayersDuel::ShowWindow(const std::string& source) {
    if (!IsActive()) return;
    // An expired duel has no ordinary window: its result goes through the queue, which also guards
    // against showing it twice.
    if (State() == PlayersDuelState::Expired) return TryFinishDuel();
    ShowWindow(source, State() == PlayersDuelState::Announced ? DuelWindowState::Initiation : DuelWindowState::Default);
}

void PlayersDuel::ShowWindow(const std::string& source, DuelWindowState state) { Show(MakeWindow(source, state)); }

void PlayersDuel::Track(const std::string& event, ZUV::Values own) const {
    // Adds the common values to those of the event. The balance is read at this moment, so callers
    // change the record first. The timer is that of the whole event in full minutes, as text: 125
    // seconds give "2".
    _statistics->LogEvent(event, own.Merge({{"players_duel_name", _config->ID},
                                            {"players_duel_segment", "none"},
                                            {"token_balance", Record().PlayerScore()},
                                            {"timer", std::to_string(Countdown() / 60)}}));
}

}  // namespace Game
