#pragma once

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Basics/Random/Range.h"
#include "Game/LiveOps/TimedEvent.h"
#include "Game/PlayerProfile/PlayerProfile.h"

namespace Game {

/// Parameters of an opponent whose score changes by random amounts after random pauses. With the same seed, it always
/// changes in the same way.
struct RandomIntervalBotParameters {
    DESCRIBED_STRUCT(RandomIntervalBotParameters)
    int StartScore = 0;
    RangeInt ScoreChangeRange{0, 1};
    RangeInt UpdateIntervalSeconds{1800, 5400};

    /// Returns the score at the time `now`. All times are in Unix seconds. After the end, the result is the score of
    /// one minute before the end.
    int CalculateScore(int seed, int64_t start, int64_t end, int64_t now) const;
};

/// A pack that can be drawn for the winner's gift.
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
    int64_t DuelDuration = 14400;  ///< in seconds
    bool RestartDuel = true;       ///< whether another duel follows if there is time for it
    RandomIntervalBotParameters Opponent;

    std::string MainWindowAsset;
    std::string Widget;
    std::string RootID = "liveOps";  ///< the widget's slot

    Packs DrawReward() const;  ///< draws three different packs
};

enum class PlayersDuelState {
    Announced = 0,  ///< the player has not accepted it yet
    Started = 5,
    Expired = 7  ///< its time is up
};
enum class DuelResult { Win, Lose, Draw };

/// What the window shows: a running duel, the offer of one, or a result.
enum class DuelWindowState { Default, Initiation, Completion };

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::DuelResult> = Engine::Names<Game::DuelResult>(
    {{Game::DuelResult::Win, "Win"}, {Game::DuelResult::Lose, "Lose"}, {Game::DuelResult::Draw, "Draw"}});

template<>
inline constexpr auto Engine::NamesOf<Game::DuelWindowState> =
    Engine::Names<Game::DuelWindowState>({{Game::DuelWindowState::Default, "Default"},
                                          {Game::DuelWindowState::Initiation, "Initiation"},
                                          {Game::DuelWindowState::Completion, "Completion"}});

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
    PlayersDuelState Duel() const { return _duel; }
    void Accept(DuelOpponent opponent, int64_t stopTimestamp);
    void Expire() { Set(_duel, PlayersDuelState::Expired); }
    void Leave();  ///< resets the duel, so that another one can be offered
    void Clear() override;

    int64_t DuelStopTimestamp() const { return _duelStopTimestamp; }
    void SetDuelStopTimestamp(int64_t stopTimestamp) { Set(_duelStopTimestamp, stopTimestamp); }
    const DuelOpponent& Opponent() const { return _opponent; }
    bool HasOpponent() const { return !_opponent.Name.empty(); }
    int Attempts() const { return _attempts; }  ///< number of duels in this run

    int PlayerScore() const { return _playerScore; }
    void SetPlayerScore(int score) { Set(_playerScore, score); }
    void Win(int points) { Set(_playerScore, _playerScore + points); }  ///< adds the points of a won level
    int LastSeenScore() const { return _lastSeenScore; }
    void MarkScoreSeen() { Set(_lastSeenScore, _playerScore); }

    const Packs& Reward() const { return _reward; }  ///< empty until it has been drawn
    void SetReward(Packs reward) { Set(_reward, std::move(reward)); }
    bool CompletionShown() const { return _completionShown; }  ///< whether the result was shown and its gift given
    void SetCompletionShown() { Set(_completionShown, true); }

    bool HasEarned() const override { return _playerScore > 0; }
    void CorrectTimes(const WrongClock& clock) override;

private:
    PlayersDuelState _duel = PlayersDuelState::Announced;
    int64_t _duelStopTimestamp = 0;
    bool _completionShown = false;
    int _attempts = 0;
    Packs _reward;
    int _playerScore = 0;
    int _lastSeenScore = 0;
    DuelOpponent _opponent;
};

/// The records of all kinds of duel, by the ID in their settings.
class PlayersDuelsRecord final : public ProfileRecord, public IClockListener {
    DESCRIBED(PlayersDuelsRecord)
public:
    PlayersDuelRecord& Get(const std::string& id);
    int GetLaunchCount(const std::string& id) const { return _launchCount.Get(id); }  ///< number of runs so far
    void IncrementLaunchCount(const std::string& id);
    void CorrectTimes(const WrongClock& clock) override;

private:
    OrderedDictionary<std::string, std::shared_ptr<PlayersDuelRecord>> _records;
    OrderedDictionary<std::string, int> _launchCount;
};

struct PlayersDuelEvent {
    static constexpr std::string_view STARTED = "PlayersDuelEvent.STARTED";
    static constexpr std::string_view STOPPED = "PlayersDuelEvent.STOPPED";
    static constexpr std::string_view STATE_CHANGED = "PlayersDuelEvent.STATE_CHANGED";
};

class PlayersDuelWindowModel;

/// An event in which the player competes against a simulated opponent. The player gets a gift unless the opponent wins
/// more levels within a few hours. Their scores are towers of pancakes.
class PlayersDuel final : public TimedEvent {
    DESCRIBED(PlayersDuel)
public:
    explicit PlayersDuel(std::shared_ptr<const PlayersDuelConfig> config)
        : TimedEvent(config), _config(std::move(config)) {}

    const PlayersDuelConfig& Config() const { return *_config; }
    PlayersDuelRecord& Record() const { return Records().Get(_config->ID); }
    PlayersDuelState State() const { return Record().Duel(); }
    int64_t DuelCountdown() const;  ///< seconds left of the duel, or of the event if there is no duel
    int OpponentScore() const;
    DuelResult Result() const;
    const Packs& GetReward();

    bool StartDuel();
    void IncreaseScore();
    bool NeedsAttention() const { return State() != PlayersDuelState::Started || ScoreChanged(); }
    bool ScoreChanged() const { return Record().PlayerScore() != Record().LastSeenScore(); }

    void ShowWindow(const std::string& source);  ///< opens the window that fits the state of the duel
    void ShowWindow(const std::string& source, DuelWindowState state);
    void TryFinishDuel();
    Task<> CollectReward(Task<> closing);  ///< stores the gift at once, and shows it when the task has completed
    void Track(const std::string& event, ZUV::Values own = {}) const;
    std::vector<ItemReference> Items() const override { return {}; }

    int OpponentScoreForTesters = 0;  ///< 0 for the real score

private:
    PlayersDuelsRecord& Records() const { return _profile->Get<PlayersDuelsRecord>(); }
    TimedEventRecord& Run() const override { return Record(); }
    bool StartsByItself() const override {
        return Records().GetLaunchCount(_config->ID) == 0 && Record().State() != TimedEventState::Completed;
    }
    const char* CompleteAction() const override { return "PlayersDuelShowAction"; }
    bool StaysOpen() const override {
        return (State() != PlayersDuelState::Announced && !Record().CompletionShown()) || !MayEnd();
    }
    void OnBegun() override;
    std::string_view StartedEvent() const override { return PlayersDuelEvent::STARTED; }
    std::string_view StoppedEvent() const override { return PlayersDuelEvent::STOPPED; }
    void OnStarted() override;
    void OnHomeShown() override { TryFinishDuel(); }
    std::shared_ptr<WindowModel> MakeInvitation() override;
    std::optional<RewardModel> TakeUncollected() override { return {}; }
    void OnStopped() override;
    void Tick();
    Task<> FinishDuel();
    Task<> ShowResult();
    std::shared_ptr<PlayersDuelWindowModel> MakeWindow(const std::string& source, DuelWindowState state);

    const std::shared_ptr<const PlayersDuelConfig> _config;
    NicknameGenerator* _names = nullptr;
    AvatarsProvider* _avatars = nullptr;
    Handle _duelClock;
    bool _isFinishing = false;
};

// ---- The window -----------------------------------------------------------------------------------------------------

class PlayersDuelWindowModel final : public WindowModel {
    DESCRIBED(PlayersDuelWindowModel)
public:
    PlayersDuelWindowModel(std::shared_ptr<PlayersDuel> duel, std::string source, DuelWindowState state)
        : WindowModel(duel->Config().MainWindowAsset),
          Duel(std::move(duel)),
          Source(std::move(source)),
          State(state),
          Result(Duel->Result()) {}
    const std::shared_ptr<PlayersDuel> Duel;
    const std::string Source;
    const DuelWindowState State;  ///< initial state of the window
    const DuelResult Result;      ///< fixed when the window is created
};

}  // namespace Game
