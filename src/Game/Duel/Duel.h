#pragma once

#include "Core/Basics/Random/Range.h"
#include "Game/LiveOps/TimedEvent.h"
#include "Game/PlayerProfile/PlayerProfile.h"

namespace Game {

/// Whose points change by chance after pauses of chance. Its seed repeats it exactly.
struct RandomIntervalBotParameters {
    DESCRIBED_STRUCT(RandomIntervalBotParameters)
    int StartScore = 0;
    RangeInt ScoreChangeRange{0, 1};
    RangeInt UpdateIntervalSeconds{1800, 5400};

    /// All times in Unix seconds. Once it is over, what came in its last minute doesn't count.
    int CalculateScore(int seed, int64_t start, int64_t end, int64_t now) const;
};

/// Something that the winner may get.
struct DuelRewardConfig {
    DESCRIBED_STRUCT(DuelRewardConfig)
    Pack Reward;
    float Weight = 1;
};

class PlayersDuelConfig final : public TimedEventConfig {
    DESCRIBED(PlayersDuelConfig)
public:
    std::vector<DuelRewardConfig> Rewards;
    int ScorePerWin = 1;
    int64_t DuelDuration = 14400;  ///< seconds
    bool RestartDuel = true;       ///< one after another, as long as there is time
    RandomIntervalBotParameters Opponent;

    Packs DrawReward() const;  ///< three different things
};

enum class PlayersDuelState { Announced = 0, Started = 5, Expired = 7 };
enum class DuelResult { Win, Lose, Draw };

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::DuelResult> = Engine::Names<Game::DuelResult>(
    {{Game::DuelResult::Win, "Win"}, {Game::DuelResult::Lose, "Lose"}, {Game::DuelResult::Draw, "Draw"}});

namespace Game {

struct DuelOpponent {
    DESCRIBED_STRUCT(DuelOpponent)
    std::string Name;
    std::string Avatar;  ///< the GUID of its picture
    int Seed = 0;
};

class PlayersDuelRecord final : public TimedEventRecord {
    DESCRIBED(PlayersDuelRecord)
public:
    PlayersDuelState Duel = PlayersDuelState::Announced;
    int64_t DuelStopTimestamp = 0;
    bool CompletionShown = false;  ///< its result is paid
    int Attempts = 0;              ///< duels of this run
    Packs Reward;                  ///< empty until it is drawn
    int PlayerScore = 0;
    int LastSeenScore = 0;
    DuelOpponent Opponent;
    int LaunchCount = 0;  ///< runs there have been

    void Announce();  ///< another duel, with nothing of the last one
    void Clear() override;
    bool HasEarned() const override { return PlayerScore > 0; }
    void PutRight(const WrongClock& clock) override;
    using ProfileRecord::SetDirty;
};

struct PlayersDuelEvent {
    static constexpr std::string_view STARTED = "PlayersDuelEvent.STARTED";
    static constexpr std::string_view STOPPED = "PlayersDuelEvent.STOPPED";
    static constexpr std::string_view STATE_CHANGED = "PlayersDuelEvent.STATE_CHANGED";
};

class PlayersDuelWindowModel;

/// Two bake pancakes: who wins more levels in a few hours has the higher tower, and gets the gift.
class PlayersDuel final : public TimedEvent {
    DESCRIBED(PlayersDuel)
public:
    explicit PlayersDuel(std::shared_ptr<const PlayersDuelConfig> config)
        : TimedEvent(config), _config(std::move(config)) {}

    const PlayersDuelConfig& Config() const { return *_config; }
    PlayersDuelRecord& Record() const { return _profile->Get<PlayersDuelRecord>(); }
    PlayersDuelState State() const { return Record().Duel; }
    int64_t DuelCountdown() const;  ///< of the duel, or until the last one can begin
    int OpponentScore() const;
    DuelResult Result() const;
    const Packs& GetReward();

    bool StartDuel();
    void IncreaseScore();
    void SeeScore();
    bool CallsPlayer() const { return State() != PlayersDuelState::Started || ScoreChanged(); }
    bool ScoreChanged() const { return Record().PlayerScore != Record().LastSeenScore; }

    void ShowWindow(const std::string& source);  ///< the result when there is one
    void TryFinishDuel();
    void Track(const std::string& event, ZUV::Values own = {}) const;
    std::vector<ItemReference> Items() const override { return {}; }

    int OpponentScoreForTesters = 0;  ///< 0 for the real one

private:
    TimedEventRecord& Run() const override { return Record(); }
    bool StartsByItself() const override {
        return Record().LaunchCount == 0 && Record().State() != TimedEventState::Completed;
    }
    const char* CompleteAction() const override { return "PlayersDuelShowAction"; }
    bool IsHeldOpen() const override {
        return (State() != PlayersDuelState::Announced && !Record().CompletionShown) || !MayEnd();
    }
    void OnBegun() override;
    std::string_view StartedEvent() const override { return PlayersDuelEvent::STARTED; }
    std::string_view StoppedEvent() const override { return PlayersDuelEvent::STOPPED; }
    void OnStarted() override;
    void OnHomeShown() override { TryFinishDuel(); }
    std::shared_ptr<WindowModel> MakeInvitation() override;
    std::optional<RewardModel> TakeRest() override { return {}; }
    void OnStopped() override;
    void Tick();
    Task<> FinishDuel();
    Task<> ShowResult();
    void SetState(PlayersDuelState state);
    std::shared_ptr<PlayersDuelWindowModel> MakeWindow(const std::string& source);

    const std::shared_ptr<const PlayersDuelConfig> _config;
    NicknameGenerator* _names = nullptr;
    AvatarsProvider* _avatars = nullptr;
    Handle _duelClock;
    bool _isFinishing = false;
};

// ---- Its window ----------------------------------------------------------------------------------------------------

class PlayersDuelWindowModel final : public WindowModel {
    DESCRIBED(PlayersDuelWindowModel)
public:
    PlayersDuelWindowModel(std::shared_ptr<PlayersDuel> duel, std::string source)
        : WindowModel("duel/window"),
          Duel(std::move(duel)),
          Source(std::move(source)),
          State(Duel->State()),
          Result(Duel->Result()) {}
    const std::shared_ptr<PlayersDuel> Duel;
    const std::string Source;
    const PlayersDuelState State;  ///< in which it opens
    const DuelResult Result;       ///< then it is decided
};

}  // namespace Game
