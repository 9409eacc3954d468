#include "Game/Duel/Duel.h"

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Player/Profile/ClockWatch.h"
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
}
DESCRIBE(DuelOpponent) {
    is.Stored<&DuelOpponent::Name>("Name");
    is.Stored<&DuelOpponent::Avatar>("Avatar");
    is.Stored<&DuelOpponent::Seed>("Seed");
}
DESCRIBE(PlayersDuelRecord) {
    is.A<TimedEventRecord>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&PlayersDuelRecord::_state>("PlayersDuelEventStateType");
    is.Stored<&PlayersDuelRecord::Duel, NumberForm<PlayersDuelState>>("PlayersDuelCompetitionStateType");
    is.Stored<&PlayersDuelRecord::DuelStopTimestamp, UntilForm>("DuelStopTimestamp");
    is.Stored<&PlayersDuelRecord::CompletionShown>("CompletionShown");
    is.Stored<&PlayersDuelRecord::Attempts>("Attempts");
    is.Stored<&PlayersDuelRecord::Reward>("Reward");
    is.Stored<&PlayersDuelRecord::PlayerScore>("PlayerScore");
    is.Stored<&PlayersDuelRecord::LastSeenScore>("LastSeenScore");
    is.Stored<&PlayersDuelRecord::Opponent>("OpponentPlayer");
    is.Stored<&PlayersDuelRecord::LaunchCount>("LaunchCount");
}
DESCRIBE(PlayersDuel) {
    is.A<TimedEvent>();
    is.MadeFrom<std::shared_ptr<const PlayersDuelConfig>>();
    is.Injected<&PlayersDuel::_names, &PlayersDuel::_avatars>();
}
DESCRIBE(PlayersDuelWindowModel) { is.A<WindowModel>(); }

static int64_t Now() { return TimeMachine::NowUnixSeconds(true); }

// ---- Who has how much ----------------------------------------------------------------------------------------------

int RandomIntervalBotParameters::CalculateScore(int seed, int64_t start, int64_t end, int64_t now) const {
    constexpr int64_t LastMinute = 60;
    const int64_t limit = now <= end ? now : end - LastMinute;
    SeededRandom random(seed);
    int score = StartScore;
    for (int64_t time = start; time < limit;) {
        time += std::max(UpdateIntervalSeconds.Random(random), 1);
        score += ScoreChangeRange.Random(random);
    }
    return score;
}

int PlayersDuel::OpponentScore() const {
    const PlayersDuelRecord& record = Record();
    if (record.Duel == PlayersDuelState::Announced) return 0;
    if (OpponentScoreForTesters > 0) return OpponentScoreForTesters;
    const int64_t end = record.DuelStopTimestamp;
    const int64_t now = record.Duel == PlayersDuelState::Expired ? end + 1 : Now();  // the same whenever it is asked
    return _config->Opponent.CalculateScore(record.Opponent.Seed, end - _config->DuelDuration, end, now);
}

DuelResult PlayersDuel::Result() const {
    const int difference = Record().PlayerScore - OpponentScore();
    return difference > 0 ? DuelResult::Win : difference < 0 ? DuelResult::Lose : DuelResult::Draw;
}

int64_t PlayersDuel::DuelCountdown() const {
    if (State() == PlayersDuelState::Announced) return Countdown();
    return State() == PlayersDuelState::Started
               ? std::clamp(Record().DuelStopTimestamp - Now(), int64_t{0}, _config->DuelDuration)
               : 0;
}

// ---- The gift ------------------------------------------------------------------------------------------------------

Packs PlayersDuelConfig::DrawReward() const {
    constexpr size_t Things = 3;
    std::vector<DuelRewardConfig> left = Rewards;
    Packs drawn;
    while (drawn.size() < Things && !left.empty()) {
        const DuelRewardConfig one = Random(left, &DuelRewardConfig::Weight);
        drawn.push_back(one.Reward);
        std::erase_if(left, [&](const auto& other) { return other.Reward == one.Reward; });
    }
    return drawn;
}

/// Drawn once for each duel.
const Packs& PlayersDuel::GetReward() {
    PlayersDuelRecord& record = Record();
    if (record.Reward.empty()) {
        record.Reward = _config->DrawReward();
        record.SetDirty();
    }
    return record.Reward;
}

// ---- Its life ------------------------------------------------------------------------------------------------------

void PlayersDuelRecord::Announce() {
    Duel = PlayersDuelState::Announced;
    DuelStopTimestamp = 0;
    CompletionShown = false;
    Reward.clear();
    PlayerScore = LastSeenScore = 0;
    Opponent = {};
    SetDirty();
}

void PlayersDuelRecord::Clear() {
    TimedEventRecord::Clear();
    Announce();
    Attempts = 0;
}

/// A duel that has only run out by that clock goes on, unless he has seen its result.
void PlayersDuelRecord::PutRight(const WrongClock& clock) {
    TimedEventRecord::PutRight(clock);
    if (Duel == PlayersDuelState::Expired && !CompletionShown && DuelStopTimestamp > clock.Now)
        Duel = PlayersDuelState::Started;
}

void PlayersDuel::OnBegun() {
    ++Record().LaunchCount;
    Record().SetDirty();
    Track("players_duel_start");
}

void PlayersDuel::OnStarted() {
    _duelClock = Current<Loop>().Every(Phase::Update, [this] { Tick(); });
}

std::shared_ptr<WindowModel> PlayersDuel::MakeInvitation() {
    return State() == PlayersDuelState::Announced ? MakeWindow("auto") : nullptr;
}

std::shared_ptr<PlayersDuelWindowModel> PlayersDuel::MakeWindow(const std::string& source) {
    Track("players_duel_popup_open", {{"source", source}, {"token_opponent", OpponentScore()}});
    auto self = std::static_pointer_cast<PlayersDuel>(shared_from_this());
    return std::make_shared<PlayersDuelWindowModel>(std::move(self), source);
}

void PlayersDuel::OnStopped() {
    _duelClock.Release();
    Track("players_duel_end",
          {{"result", Result() == DuelResult::Win ? "win" : "lose"}, {"token_opponent", OpponentScore()}});
}

void PlayersDuel::SetState(PlayersDuelState state) {
    Record().Duel = state;
    Record().SetDirty();
    Tell(PlayersDuelEvent::STATE_CHANGED);
}

bool PlayersDuel::StartDuel() {
    if (!IsActive() || State() != PlayersDuelState::Announced || Countdown() == 0) return false;
    PlayersDuelRecord& record = Record();
    record.DuelStopTimestamp = Now() + _config->DuelDuration;
    ++record.Attempts;
    record.Opponent = {_names->GenerateName(Current<Chance>().NewGuid()), _avatars->GetRandomAvatarGuid(),
                       UnseededRandom().Next(0, std::numeric_limits<int>::max())};
    Track("players_duel_activate");
    SetState(PlayersDuelState::Started);
    return true;
}

void PlayersDuel::IncreaseScore() {
    if (!IsActive() || State() != PlayersDuelState::Started || DuelCountdown() == 0) return;
    Record().PlayerScore += _config->ScorePerWin;
    Record().SetDirty();
    Track("players_duel_token_get", {{"amount", _config->ScorePerWin}, {"token_opponent", OpponentScore()}});
}

void PlayersDuel::SeeScore() {
    if (!ScoreChanged()) return;
    Record().LastSeenScore = Record().PlayerScore;
    Record().SetDirty();
}

// ---- The end of a duel ---------------------------------------------------------------------------------------------

/// A clock that was turned back leaves no more time than there was.
void PlayersDuel::Tick() {
    if (State() != PlayersDuelState::Started) return;
    const int64_t latest = Now() + _config->DuelDuration;
    if (Record().DuelStopTimestamp > latest && !_profile->Get<ClockRecord>().IsInDoubt())
        Record().DuelStopTimestamp = latest;
    if (DuelCountdown() > 0) return;
    SetState(PlayersDuelState::Expired);
    CloseWindows();  // the one of the result follows
    TryFinishDuel();
}

/// He sees the result as soon as he is at home and nothing else is on show.
void PlayersDuel::TryFinishDuel() {
    const bool isOver = IsActive() && State() == PlayersDuelState::Expired && MayEnd();
    if (!isOver || _isFinishing || !_home->IsHere()) return;
    _isFinishing = true;
    const auto end = std::make_shared<Handle>([this] { _isFinishing = false; });
    RunInTurn(CompleteAction(), [this, end] { return FinishDuel(); });
}

Task<> PlayersDuel::FinishDuel() {
    if (!IsActive() || State() != PlayersDuelState::Expired) co_return;
    if (!Record().CompletionShown) co_await ShowResult();
    if (_config->RestartDuel && Countdown() > _config->DuelDuration) {
        Record().Announce();
        SetState(PlayersDuelState::Announced);
    } else {
        co_await Complete();
    }
}

/// The gift and the note that it is given are saved together, when he has seen who has won. Until then it comes again.
Task<> PlayersDuel::ShowResult() {
    const auto window = MakeWindow("auto");
    co_await _windows->ShowInstant(window)->HideInitiation();
    std::optional<RewardModel> gift;
    if (window->Result != DuelResult::Lose) gift = MakeEventReward(GetReward(), "players_duel_reward");
    if (gift) Store(*gift);
    Record().CompletionShown = true;
    Record().SetDirty();
    co_await window->HideCompletion();
    if (!gift) co_return;
    co_await Present(*gift);
    Track("players_duel_get_reward",
          {{"payload", gift->Payload}, {"result", "win"}, {"token_opponent", OpponentScore()}});
}

void PlayersDuel::ShowWindow(const std::string& source) {
    if (!IsActive()) return;
    if (State() == PlayersDuelState::Expired) return TryFinishDuel();
    Show(MakeWindow(source));
}

void PlayersDuel::Track(const std::string& event, ZUV::Values own) const {
    if (!_statistics) return;
    _statistics->LogEvent(event, own.Merge({{"players_duel_name", _config->ID},
                                            {"players_duel_segment", "none"},
                                            {"token_balance", Record().PlayerScore},
                                            {"timer", std::to_string(Countdown() / 60)}}));
}

}  // namespace Game
