#pragma once

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Game/LiveOps/TimedEvent.h"

namespace Game {

class AngryGuestConfig final : public TimedEventConfig {
    DESCRIBED(AngryGuestConfig)
public:
    std::vector<Packs> Rewards;  ///< one after another; the last one for all further stages
    int InitialTarget = 5;
    int IterationTarget = 3;   ///< more with every stage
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

/// How far he is with one order. Tokens tell the last one.
enum class AngryGuestStage { Announced = 0, Accepted = 5, Expired = 7, Completed = 10 };

class AngryGuestRecord final : public TimedEventRecord {
    DESCRIBED(AngryGuestRecord)
public:
    void SetID(const std::string& id) { Set(_id, id); }
    bool IsAccepted() const { return _stage == AngryGuestStage::Accepted; }
    void Accept(int64_t stopTimestamp);
    void Expire() { Set(_stage, AngryGuestStage::Expired); }
    void Leave();  ///< the stage is offered anew
    void Win();    ///< the next one is offered
    void Clear() override;
    void PutRight(const WrongClock& clock) override;
    AngryGuestStage Stage() const { return _stage; }
    int64_t StageStopTimestamp() const { return _stageStopTimestamp; }
    void SetStageStopTimestamp(int64_t stopTimestamp) { Set(_stageStopTimestamp, stopTimestamp); }
    int CompletedStages() const { return _completedStages; }
    void SetCompletedStages(int stages) { Set(_completedStages, stages); }
    int Attempts() const { return _attempts; }

    int AcquiredPoints() const { return _acquiredPoints; }  ///< the tokens that the player has seen arrive
    void SetAcquiredPoints(int points) { Set(_acquiredPoints, points); }

private:
    AngryGuestStage _stage = AngryGuestStage::Announced;
    int64_t _stageStopTimestamp = 0;
    int _completedStages = 0;
    int _attempts = 0;
    int _acquiredPoints = 0;
    std::string _id;

    // They belong to the format, and nothing changes them.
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
    static constexpr std::string_view STATE_CHANGED = "AngryGuestEvent.STATE_CHANGED";  ///< of his order
    static constexpr std::string_view STOPPED = "AngryGuestEvent.STOPPED";
};

/// A guest who wants so many levels won within an hour, and tips who manages it. Then he wants more.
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
    Task<> CompleteChallenge();  ///< ends when he has taken the tip
    void ResetChallenge();

    void ShowStage(const std::string& source);  ///< the window for where he is
    void Track(const std::string& event) const { LogEvent(event, OfVisit().Merge(OfStage())); }
    std::vector<ItemReference> Items() const override { return {_config->TokenItem}; }

private:
    TimedEventRecord& Run() const override { return Record(); }
    bool StartsByItself() const override { return false; }
    bool WaitsForConditions() const override { return false; }
    const char* CompleteAction() const override { return "AngryGuestCompleteAction"; }
    void OnBegun() override { LogEvent("challenge_start", OfVisit()); }
    std::string_view StartedEvent() const override { return AngryGuestEvent::STARTED; }
    std::string_view StoppedEvent() const override { return AngryGuestEvent::STOPPED; }
    void OnStarted() override;
    std::shared_ptr<WindowModel> MakeInvitation() override;
    std::optional<RewardModel> TakeRest() override;
    bool IsHeldOpen() const override { return Stage() == AngryGuestStage::Accepted; }  ///< he waits for his order
    void OnStopped() override;
    void Tick();
    void Expire();

    void OnTransactionCompleted(const TransactionEvent& event);
    void TakeTokens();
    std::shared_ptr<WindowModel> MakeWindow(const std::string& address, const std::string& source);
    using Parameters = OrderedDictionary<std::string, JsonTree>;
    Parameters OfVisit() const;
    Parameters OfStage() const;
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
