#pragma once

#include "Core/Basics/Analytics/ZUV.h"
#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Screens/Rewards/RewardScreen.h"
#include "Game/LiveOps/LiveOpsManager.h"

namespace Game {

/// A completed run is over, whatever the player has reached in it.
enum class TimedEventState { Unavailable = 0, Active = 5, Completed = 10 };

/// What all timed events say in their settings.
class TimedEventConfig : public DataAsset {
    DESCRIBED(TimedEventConfig)
public:
    std::string ID;
    int64_t Duration = 0;  ///< in seconds
    Requirements StartRequirements;
    Requirements EndRequirements;  ///< for its end, once its time is up
};

/// What is saved of one run. Each kind of event stores its state under a name of its own.
class TimedEventRecord : public ProfileRecord, public IGoesByTheClock {
    DESCRIBED(TimedEventRecord)
public:
    TimedEventState State() const { return _state; }
    void SetState(TimedEventState state) { Set(_state, state); }

    bool IsActivated() const { return _activatedTimestamp > 0; }
    int64_t ActivatedTimestamp() const { return _activatedTimestamp; }
    int64_t StopTimestamp() const { return _stopTimestamp; }

    /// Begins a run. What was before is kept, for it comes back if the clock was wrong.
    void Activate(int64_t start, int64_t stop);
    void EndEarly(int64_t now) { Set(_stopTimestamp, std::min(_stopTimestamp, now)); }

    /// Forgets everything about the run, so that another one can begin.
    virtual void Clear();

    bool FirstShow() const { return _firstShow; }  ///< the player doesn't know of it yet
    void Show() { Set(_firstShow, false); }

    ItemProfile& Items() const { return *_items; }  ///< its tokens, and what else belongs to this run alone
    int Amount(const ItemReference& token) const {
        return static_cast<int>(_items->Get(PackKind::Consumable, token).Value);
    }
    virtual bool HasEarned() const { return !_items->IsEmpty(); }

    void PutRight(const WrongClock& clock) override;

protected:
    TimedEventState _state = TimedEventState::Unavailable;
    int64_t _stopTimestamp = 0;

private:
    int64_t _activatedTimestamp = 0;
    bool _firstShow = true;
    std::shared_ptr<ItemProfile> _items = std::make_shared<ItemProfile>();
    JsonTree _former;
};

class TimedEvent;

/// Something has happened to a timed event, as everybody may hear: `BattlePassEvent::STARTED`.
class TimedEventNews final : public Event {
public:
    TimedEventNews(std::string_view type, const TimedEvent& model) : Event(type), Model(model) {}
    const TimedEvent& Model;
};

/// An event that begins, runs and ends by the clock, whether the game is open or not. There is one object of it for the
/// whole time that the game is open; its runs are its records. Derive from it, make it when the profile is loaded, and
/// say in the hooks what differs.
///
/// Nothing earned is lost, and nothing is paid twice: whatever a run pays is stored in the same step as the note that
/// it is paid. So a hook that hands out something changes the record first and then waits for nothing but `Present`.
class TimedEvent : public Object, public IItemProvider, public ILaunchable {
    DESCRIBED(TimedEvent)
public:
    explicit TimedEvent(std::shared_ptr<const TimedEventConfig> config) : _config(std::move(config)) {}

    const TimedEventConfig& Settings() const { return *_config; }
    bool IsActive() const { return Run().State() == TimedEventState::Active; }
    int64_t Countdown() const;  ///< seconds until it ends

    /// Begins a run now, whatever its conditions say.
    void Start();

    /// Ends it now. What the player has earned and not taken is presented to him.
    Task<> Complete();

    void PassTime(int64_t seconds) const;  ///< for testers

    std::string EventType() const override { return _config->ID; }
    int64_t Duration() const override { return _config->Duration; }
    bool Launch(int64_t start) override;
    ItemProfile& Profile() const override { return Run().Items(); }

protected:
    virtual TimedEventRecord& Run() const = 0;

    /// Whether its next run begins with its conditions. Otherwise the calendar launches it.
    virtual bool StartsByItself() const { return true; }

    /// Whether a run that the calendar has launched doesn't begin before its conditions hold.
    virtual bool WaitsForConditions() const { return true; }
    virtual const char* CompleteAction() const = 0;                      ///< its end among the priorities of the queue
    virtual const char* ShowAction() const { return CompleteAction(); }  ///< and what it presents by itself

    /// What everybody hears when it goes on, also after a start of the game, and once when a run ends.
    virtual std::string_view StartedEvent() const { return {}; }
    virtual std::string_view StoppedEvent() const { return {}; }
    void Tell(std::string_view event) const;

    /// A new run begins.
    virtual void OnBegun() {}

    /// It goes on from here: a new run, or an old one after a start of the game.
    virtual void OnStarted() {}

    /// He sees the street, at first or again.
    virtual void OnHomeShown() {}

    /// What presents a new run to him, or nothing when he knows it already. It comes until he has seen it.
    virtual std::shared_ptr<WindowModel> MakeInvitation() = 0;
    virtual void OnInvited() {}

    /// What has been earned and not taken. From now on it counts as taken.
    virtual std::optional<RewardModel> TakeRest() = 0;
    virtual void OnStopped() {}

    /// Its time is up, but something in it isn't over.
    virtual bool IsHeldOpen() const { return false; }
    bool MayEnd() const { return _checker->Check(_config->EndRequirements); }

    /// Ends it if nothing speaks against it. Whatever has held it open says so when it is over.
    void TryComplete();

    /// Pays what is left of a run that is over, because something was paid for late.
    void PayLate();

    /// Opens a window of its own at once. It closes when the event's time is up.
    void Show(std::shared_ptr<WindowModel> window);
    void CloseWindows();

    /// The same when nothing else is on show, for one that nobody has asked for. It is made when its turn comes, and
    /// `seen` is called when it is there. While one is on its way, no other one joins it.
    void ShowInTurn(std::function<std::shared_ptr<WindowModel>()> make, std::function<void()> seen);

    /// What is earned or paid for is stored in the same moment, and then presented until the player has taken it.
    void Store(const RewardModel& reward) const { _rewards->Store(reward); }
    Task<> Present(RewardModel reward, LocalizationText header = LocalizationText("rewardscreen.head")) const;

    /// Takes its turn among the pop-ups.
    void RunInTurn(const std::string& priority, std::function<Task<>()> run);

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
    void OnClockPutRight();
    bool MayBegin() const;
    bool IsTooLate() const;  ///< to begin; the calendar wouldn't do so either
    void Begin();
    bool CanComplete() const;
    std::optional<RewardModel> End();
    std::optional<RewardModel> StoreRest();
    Task<> ShowToTheEnd(std::shared_ptr<WindowModel> window, std::function<void()> seen);

    const std::shared_ptr<const TimedEventConfig> _config;
    RequirementChecker* _checker = nullptr;
    RewardManager* _rewards = nullptr;
    RewardPresenter* _presenter = nullptr;
    Handle _clock;  // while a run goes on
    std::vector<std::weak_ptr<WindowModel>> _open;
    std::weak_ptr<void> _presentation;  // while it is on its way or on show
};

}  // namespace Game
