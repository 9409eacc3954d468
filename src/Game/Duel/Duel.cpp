#include "Game/Duel/Duel.h"

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/HUD/HUD.h"
#include "Game/Home/MetaHUD.h"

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
    is.Stored<&PlayersDuelRecord::DuelStopTimestamp>("DuelStopTimestamp");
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
    is.On<&PlayersDuel::OnHomeShown>(MetaHUD::META_HUD_SHOWN);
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
    return State() == PlayersDuelState::Started ? std::max(Record().DuelStopTimestamp - Now(), int64_t{0}) : 0;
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

void PlayersDuel::OnStarted() {
    _duelClock = Current<Loop>().Every(Phase::Update, [this] { Tick(); });
    if (_schedule->IsAtHome()) OnHomeShown();
}

/// He hears of it at home.
void PlayersDuel::OnHomeShown() {
    TryFinishDuel();
    if (!IsActive() || !Record().FirstShow()) return;
    Record().Show();
    ++Record().LaunchCount;
    Track("players_duel_start");
    RunInTurn([this] {
        ShowWindow("auto");
        return Done();
    });
}

void PlayersDuel::OnStopped() {
    _duelClock.Release();
    Track("players_duel_end",
          {{"result", Result() == DuelResult::Win ? "win" : "lose"}, {"token_opponent", OpponentScore()}});
}

void PlayersDuel::SetState(PlayersDuelState state) {
    Record().Duel = state;
    Record().SetDirty();
    _dispatcher->Dispatch(SignalEvent(PlayersDuelEvent::STATE_CHANGED));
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

void PlayersDuel::Tick() {
    if (State() != PlayersDuelState::Started || DuelCountdown() > 0) return;
    SetState(PlayersDuelState::Expired);
    TryFinishDuel();
}

/// He sees the result as soon as he is at home and nothing else is on show.
void PlayersDuel::TryFinishDuel() {
    if (!IsActive() || State() != PlayersDuelState::Expired || _isFinishing || !_schedule->IsAtHome()) return;
    _isFinishing = true;
    const auto end = std::make_shared<Handle>([this] { _isFinishing = false; });
    RunInTurn([this, end] { return FinishDuel(); });
}

/// The gift and the note that the result is paid are saved together, before he sees it.
Task<> PlayersDuel::FinishDuel() {
    if (!IsActive() || State() != PlayersDuelState::Expired) co_return;
    if (!Record().CompletionShown) {
        auto self = std::static_pointer_cast<PlayersDuel>(shared_from_this());
        const auto window = std::make_shared<PlayersDuelWindowModel>(std::move(self), "auto");
        std::optional<RewardModel> reward;
        if (window->Result != DuelResult::Lose) reward = MakeReward(GetReward(), "players_duel_reward");
        if (reward) Store(*reward);
        Record().CompletionShown = true;
        Record().SetDirty();
        co_await _windows->ShowInstant(window)->HideCompletion();
        if (reward) {
            co_await Present(*reward);
            Track("players_duel_get_reward",
                  {{"payload", reward->Payload}, {"result", "win"}, {"token_opponent", OpponentScore()}});
        }
    }
    if (_config->RestartDuel && Countdown() > _config->DuelDuration) {
        Record().Announce();
        SetState(PlayersDuelState::Announced);
    } else {
        co_await Complete();
    }
}

void PlayersDuel::ShowWindow(const std::string& source) {
    if (!IsActive()) return;
    if (State() == PlayersDuelState::Expired) return TryFinishDuel();
    auto self = std::static_pointer_cast<PlayersDuel>(shared_from_this());
    _windows->Show(std::make_shared<PlayersDuelWindowModel>(std::move(self), source));
    Track("players_duel_popup_open", {{"source", source}, {"token_opponent", OpponentScore()}});
}

void PlayersDuel::Track(const std::string& event, ZUV::Values own) const {
    if (!_statistics) return;
    _statistics->LogEvent(event, own.Merge({{"players_duel_name", _config->ID},
                                            {"players_duel_segment", "none"},
                                            {"token_balance", Record().PlayerScore},
                                            {"timer", std::to_string(Countdown() / 60)}}));
}

}  // namespace Game
