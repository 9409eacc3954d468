#pragma once

#include "Core/Basics/ZUV.h"
#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Screens/Rewards/RewardScreen.h"
#include "Game/LiveOps/LiveOpsManager.h"

namespace Game {

/// The state of a run. `Completed` means that it has ended, whatever the player has achieved in it.
enum class TimedEventState { Unavailable = 0, Active = 5, Completed = 10 };

/// The settings that all timed events have in common.
class TimedEventConfig : public DataAsset {
    DESCRIBED(TimedEventConfig)
public:
    std::string ID;
    int64_t Duration = 0;  ///< in seconds
    Requirements StartRequirements;
    Requirements EndRequirements;  ///< checked once its time is up
};

/// The saved state of an event's current run. Each derived record stores `_state` under a name of its own.
class TimedEventRecord : public ProfileRecord, public IClockListener {
    DESCRIBED(TimedEventRecord)
public:
    TimedEventState State() const { return _state; }
    void SetState(TimedEventState state) { Set(_state, state); }

    bool IsActivated() const { return _activatedTimestamp > 0; }
    int64_t ActivatedTimestamp() const { return _activatedTimestamp; }
    int64_t StopTimestamp() const { return _stopTimestamp; }

    /// Begins a run, with its start and end in Unix seconds. If it turns out that a wrong clock has started it too
    /// early, the previous run is restored, unless the player has earned something in the new one.
    void Activate(int64_t start, int64_t stop);

    /// Ends the run, at `now` if its time is not up yet.
    void Complete(int64_t now);

    /// Deletes everything about the run, so that another one can begin.
    virtual void Clear();

    bool FirstShow() const { return _firstShow; }  ///< true until the run was presented to the player
    void Show() { Set(_firstShow, false); }

    ItemProfile& Items() const { return *_items; }  ///< tokens and other items that only exist in this run
    int Amount(const ItemReference& token) const {
        return static_cast<int>(_items->Get(PackKind::Consumable, token).Value);
    }
    virtual bool HasEarned() const { return !_items->IsEmpty(); }

    void CorrectTimes(const WrongClock& clock) override;

protected:
    TimedEventState _state = TimedEventState::Unavailable;
    int64_t _stopTimestamp = 0;

private:
    int64_t _activatedTimestamp = 0;
    bool _firstShow = true;
    std::shared_ptr<ItemProfile> _items = std::make_shared<ItemProfile>();
    JsonTree _previousRun;
};

class TimedEvent;

/// Raised when something happens to a timed event, with types like `BattlePassEvent::STARTED`.
class TimedEventUpdate final : public Event {
public:
    TimedEventUpdate(std::string_view type, const TimedEvent& model) : Event(type), Model(model) {}
    const TimedEvent& Model;
};

/// Base of events that start and end at certain times, even while the game is closed. There is one object per event,
/// which lives as long as the game is open; the event's current run is stored in its record. To add an event, derive
/// from this class, create the object when the profile has been loaded, and override the virtual functions.
///
/// Rewards are neither lost nor given twice, because they are stored in the same step as the fact that they were given.
/// A function that gives a reward must therefore change the record and call `Store` without waiting for anything in
/// between. After that, it may wait for `Present`.
class TimedEvent : public Object, public IItemProvider, public ILaunchable {
    DESCRIBED(TimedEvent)
public:
    explicit TimedEvent(std::shared_ptr<const TimedEventConfig> config) : _config(std::move(config)) {}

    const TimedEventConfig& Settings() const { return *_config; }
    bool IsActive() const { return Run().State() == TimedEventState::Active; }
    int64_t Countdown() const;  ///< seconds until it ends

    /// Starts a run now, regardless of the requirements.
    void Start();

    /// Ends the run now, and presents the rewards that the player has earned but not collected.
    Task<> Complete();

    void PassTime(int64_t seconds) const;  ///< moves the game's clock, for testers

    std::string EventType() const override { return _config->ID; }
    int64_t Duration() const override { return _config->Duration; }
    bool Launch(int64_t start) override;
    ItemProfile& Profile() const override { return Run().Items(); }

protected:
    virtual TimedEventRecord& Run() const = 0;

    /// Whether the next run starts as soon as its requirements hold. Otherwise the calendar launches it.
    virtual bool StartsByItself() const { return true; }

    /// Whether a run that the calendar has launched waits until its requirements hold.
    virtual bool WaitsForConditions() const { return true; }

    /// The names of two priorities in the queue: for the end of the event, and for pop-ups that it opens.
    virtual const char* CompleteAction() const = 0;
    virtual const char* ShowAction() const { return CompleteAction(); }

    /// The types of the events that are raised when a run starts or continues after a start of the game, and when it
    /// ends. None is raised if the type is empty.
    virtual std::string_view StartedEvent() const { return {}; }
    virtual std::string_view StoppedEvent() const { return {}; }
    void DispatchEvent(std::string_view event) const;

    /// Called when a new run begins.
    virtual void OnBegun() {}

    /// Called when a new run begins, and when a run continues after a start of the game or a correction of the clock.
    virtual void OnStarted() {}

    /// Called whenever home is shown during a run.
    virtual void OnHomeShown() {}

    /// Creates the window that presents a new run to the player, or returns null if none is needed. It is called again
    /// at home until the player has seen the window.
    virtual std::shared_ptr<WindowModel> MakeInvitation() = 0;
    virtual void OnInvited() {}

    /// Returns the rewards that were earned but not collected, and marks them as collected.
    virtual std::optional<RewardModel> TakeUncollected() = 0;
    virtual void OnStopped() {}

    /// Whether the event stays open after its time is up, because something in it is not over yet.
    virtual bool StaysOpen() const { return false; }
    bool MayEnd() const { return _checker->Check(_config->EndRequirements); }

    /// Ends the event if its time is up and nothing keeps it open. Must be called when something that has kept it open
    /// is over.
    void TryComplete();

    /// Gives the remaining rewards of a run that has already ended, after a late purchase.
    void GiveLateRewards();

    /// Opens one of the event's windows at once. It closes at the latest when the event ends.
    void Show(std::shared_ptr<WindowModel> window);
    void CloseWindows();

    /// Opens a window that the player has not asked for, when it is next in the queue and no other window is open.
    /// `make` is called only then, and may return null. `onSeen` is called once the window is open, or if there is
    /// none. Does nothing if another such window is already waiting or open.
    void ShowQueued(std::function<std::shared_ptr<WindowModel>()> make, std::function<void()> onSeen);

    /// Rewards are stored as soon as they are earned or paid for, and then presented until the player has collected
    /// them.
    void Store(const RewardModel& reward) const { _rewards->Store(reward); }
    Task<> Present(RewardModel reward, LocalizationText header = LocalizationText("rewardscreen.head")) const;

    /// Runs the function when it is next in the queue and no window is open.
    void RunQueued(const std::string& priority, std::function<Task<>()> run);

    ItemManager* _items = nullptr;
    IActionQueue* _queue = nullptr;
    LiveOpsManager* _schedule = nullptr;
    IHomeScreen* _home = nullptr;
    ProfileManager* _profile = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    WindowManager* _windows = nullptr;
    ZUV* _statistics = nullptr;

private:
    void Initialize();
    void OnStateChanged();
    void OnStreetShown();
    void OnClockCorrected();
    bool MayBegin() const;
    bool IsTooLate() const;  ///< whether too little time is left to begin
    void Begin();
    bool CanComplete() const;
    std::optional<RewardModel> End();
    std::optional<RewardModel> StoreUncollected();
    Task<> ShowUntilClosed(std::shared_ptr<WindowModel> window, std::function<void()> onSeen);

    const std::shared_ptr<const TimedEventConfig> _config;
    RequirementChecker* _checker = nullptr;
    RewardManager* _rewards = nullptr;
    RewardPresenter* _presenter = nullptr;
    Handle _clock;  // watches the countdown while a run is active
    std::vector<std::weak_ptr<WindowModel>> _openWindows;
    std::weak_ptr<void> _presentation;  // while a window of `ShowQueued` is waiting or open
};

}  // namespace Game
