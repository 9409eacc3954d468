#pragma once

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Game/LiveOps/TimedEvent.h"

namespace Game {

class AngryGuestConfig final : public TimedEventConfig {
    DESCRIBED(AngryGuestConfig)
public:
    std::vector<Packs> Rewards;  ///< by stage; the last entry also applies to all later stages
    int InitialTarget = 5;
    int IterationTarget = 3;   ///< added for each completed stage
    int StageDuration = 3600;  ///< in seconds
    ItemReference TokenItem;

    std::string StartWindow;
    std::string Window;
    std::string WinWindow;
    std::string LoseWindow;
    std::string Widget;
    std::string RootID = "liveOps";  ///< the widget's slot
};

class AngryGuestsConfig final : public DataAsset {
    DESCRIBED(AngryGuestsConfig)
public:
    std::vector<std::shared_ptr<AngryGuestConfig>> AngryGuests;
};

/// The stage of an order. `Completed` is never stored, because it follows from the number of tokens.
enum class AngryGuestStage {
    Announced = 0,  ///< the player has not accepted it yet
    Accepted = 5,
    Expired = 7,    ///< its time is up, and tokens are missing
    Completed = 10  ///< the player has all tokens
};

class AngryGuestRecord final : public TimedEventRecord {
    DESCRIBED(AngryGuestRecord)
public:
    void SetID(const std::string& id) { Set(_id, id); }
    bool IsAccepted() const { return _stage == AngryGuestStage::Accepted; }
    void Accept(int64_t stopTimestamp);
    void Expire() { Set(_stage, AngryGuestStage::Expired); }
    void Leave();  ///< offers the same stage again
    void Win();    ///< offers the next stage
    void Clear() override;
    void CorrectTimes(const WrongClock& clock) override;
    AngryGuestStage Stage() const { return _stage; }
    int64_t StageStopTimestamp() const { return _stageStopTimestamp; }
    void SetStageStopTimestamp(int64_t stopTimestamp) { Set(_stageStopTimestamp, stopTimestamp); }
    int CompletedStages() const { return _completedStages; }
    void SetCompletedStages(int stages) { Set(_completedStages, stages); }
    int Attempts() const { return _attempts; }

    int AcquiredPoints() const { return _acquiredPoints; }  ///< the tokens that the window has already shown
    void SetAcquiredPoints(int points) { Set(_acquiredPoints, points); }

private:
    AngryGuestStage _stage = AngryGuestStage::Announced;
    int64_t _stageStopTimestamp = 0;
    int _completedStages = 0;
    int _attempts = 0;
    int _acquiredPoints = 0;
    std::string _id;

    // Part of the file format, but not used.
    bool _paid = false;
    int _targetPoints = 0;
    bool _completionShown = false;
};

class AngryGuestesRecord final : public ProfileRecord {
    DESCRIBED(AngryGuestesRecord)
public:
    AngryGuestRecord& Get(const std::string& id);

private:
    OrderedDictionary<std::string, std::shared_ptr<AngryGuestRecord>> _records;
};

struct AngryGuestEvent {
    static constexpr std::string_view STARTED = "AngryGuestEvent.STARTED";
    static constexpr std::string_view STATE_CHANGED = "AngryGuestEvent.STATE_CHANGED";  ///< of the order
    static constexpr std::string_view STOPPED = "AngryGuestEvent.STOPPED";
};

/// An event in which a guest orders a number of won levels within a time limit, and gives a tip for them. Each
/// completed order is followed by a larger one.
class AngryGuestModel final : public TimedEvent {
    DESCRIBED(AngryGuestModel)
public:
    explicit AngryGuestModel(std::shared_ptr<const AngryGuestConfig> config)
        : TimedEvent(config), _config(std::move(config)) {}

    const AngryGuestConfig& Config() const { return *_config; }
    AngryGuestRecord& Record() const { return _profile->Get<AngryGuestesRecord>().Get(_config->ID); }

    int TargetPoints() const { return _config->InitialTarget + _config->IterationTarget * Record().CompletedStages(); }
    int PointsAmount() const { return Record().Amount(_config->TokenItem); }
    float Part(int points) const {
        return static_cast<float>(points) / static_cast<float>(std::max(TargetPoints(), 1));
    }
    AngryGuestStage Stage() const;
    int64_t StageCountdown() const;
    const Packs& Tip() const;

    void AcceptChallenge();
    Task<> CompleteChallenge();  ///< completes when the player has collected the tip
    void ResetChallenge();

    void ShowStage(const std::string& source);  ///< opens the window for the current stage
    void Track(const std::string& event) const { LogEvent(event, VisitParameters().Merge(StageParameters())); }
    std::vector<ItemReference> Items() const override { return {_config->TokenItem}; }

private:
    TimedEventRecord& Run() const override { return Record(); }
    bool StartsByItself() const override { return false; }
    bool WaitsForConditions() const override { return false; }
    const char* CompleteAction() const override { return "AngryGuestCompleteAction"; }
    void OnBegun() override { LogEvent("challenge_start", VisitParameters()); }
    std::string_view StartedEvent() const override { return AngryGuestEvent::STARTED; }
    std::string_view StoppedEvent() const override { return AngryGuestEvent::STOPPED; }
    void OnStarted() override;
    std::shared_ptr<WindowModel> MakeInvitation() override;
    std::optional<RewardModel> TakeUncollected() override;
    bool StaysOpen() const override { return Stage() == AngryGuestStage::Accepted; }  ///< waits for the running order
    void OnStopped() override;
    void Tick();
    void Expire();

    void OnTransactionCompleted(const TransactionEvent& event);
    void TakeTokens();
    std::shared_ptr<WindowModel> MakeWindow(const std::string& address, const std::string& source);
    using Parameters = OrderedDictionary<std::string, JsonTree>;
    Parameters VisitParameters() const;
    Parameters StageParameters() const;
    void LogEvent(const std::string& event, const Parameters& parameters) const;

    const std::shared_ptr<const AngryGuestConfig> _config;
    Handle _stageClock;
};

class AngryGuestWindowModel final : public WindowModel {
    DESCRIBED(AngryGuestWindowModel)
public:
    AngryGuestWindowModel(std::shared_ptr<AngryGuestModel> guest, std::string address, std::string source)
        : WindowModel(std::move(address)), Guest(std::move(guest)), Source(std::move(source)) {}
    const std::shared_ptr<AngryGuestModel> Guest;
    const std::string Source;
};

}  // namespace Game
