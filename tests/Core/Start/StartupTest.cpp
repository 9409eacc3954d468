/*
 * Tests the way from the setup of services to a running game: services that start by dependency,
 * the queue that shows pop-ups by priority, the blocking of input, and the startup stages with
 * their state changes. Fakes write to one shared trace, and the tests compare its order with the
 * expected one. Work is driven by hand, through task sources, ticks and loop steps, so a test
 * decides when something ends. The trace outlives a test, so a new one has to clear it first, as
 * the fixtures do in their constructors.
 */
#include "Core/Basics/EventSystemContainer.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Flow/ActionQueue/ActionQueue.h"
#include "Core/Flow/GameState/GameStateManager.h"
#include "Core/Flow/Triggers/Trigger.h"
#include "Core/Player/Profile/ProfileLoader.h"
#include "Core/Start/Bootstrapper.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Input/Input.h"
#include "Support.h"

using namespace Core;

namespace {

std::vector<std::string> trace;

// ---- Setup of services ---------------------------------------------------------------------------------------------

class SlowService final : public Object, public ISetupable {
    DESCRIBED(SlowService)
public:
    Task<bool> Setup() override {
        trace.push_back("slow begins");
        // A new source per attempt gives Retry an unanswered task; the old one already holds the
        // answer false.
        answer = {};
        return answer.GetTask();
    }
    TaskSource<bool> answer;
};
DESCRIBE(SlowService) {
    is.A<ISetupable>();
    is.Marked(SetupAttribute{.Grant = {SetupID::Profile}});
}

class DependentService final : public Object, public ISetupable {
    DESCRIBED(DependentService)
public:
    Task<bool> Setup() override {
        trace.push_back("dependent begins");
        // The exchange clears the flag before the throw, so the first attempt fails and the next
        // one succeeds.
        if (std::exchange(breaks, false)) throw std::runtime_error("Simulated failure of a service");
        return Done(true);
    }
    bool breaks = true;
};
DESCRIBE(DependentService) {
    is.A<ISetupable>();
    // Profile is granted by SlowService, which makes this service wait for it.
    is.Marked(SetupAttribute{.Grant = {SetupID::GDPR}, .Dependency = {SetupID::Profile}});
}

TEST(SetupTest, ServiceStartsAfterItsDependenciesAndCanRetry) {
    const LogLines log;
    trace.clear();
    const auto container = Container::Create();
    container->Bind<SetupManager>();
    // The dependent service is bound first, so the order in the trace can't come from the order of
    // binding.
    container->Bind<DependentService>();
    container->Bind<SlowService>();
    auto& manager = container->Resolve<ISetupManager>();
    const std::vector<SetupID> both{SetupID::Profile, SetupID::GDPR};
    EXPECT_EQ(manager.Progress(both), 0);
    EXPECT_EQ(manager.Progress({}), 1);
    const Task<> ready = manager.Setup(both, nullptr);
    container->Resolve<SlowService>().answer.TrySet(false);
    EXPECT_THAT(manager.Failures({SetupID::GDPR}), ElementsAre("SlowService"));  // the other service waits for it
    manager.Retry();
    // Two entries of the slow service and none of the dependent one: the failed attempt was
    // repeated, and the answer false didn't count as a grant.
    EXPECT_THAT(trace, ElementsAre("slow begins", "slow begins"));
    container->Resolve<SlowService>().answer.TrySet(true);
    EXPECT_EQ(trace.back(), "dependent begins");
    // One of the two requested IDs is granted by now, hence 0.5. The dependent service has thrown,
    // which counts as a failure and not as progress.
    EXPECT_EQ(manager.Progress(both), 0.5f);
    EXPECT_THAT(manager.Failures(both), ElementsAre("DependentService"));
    manager.Retry();
    Current<Loop>().Step(0);
    EXPECT_TRUE(ready.HasSucceeded());
}

// ---- Pop-ups -------------------------------------------------------------------------------------------------------

class Popup final : public QueueAction {
    DESCRIBED(Popup)
public:
    explicit Popup(std::string name) : _name(std::move(name)) {}
    TaskSource<> end;
    bool isSingle = false;
    bool IsSingleton() const override { return isSingle; }

private:
    Task<> Execute(CancelToken token) override {
        trace.push_back(_name);
        // Ends when the test sets the source or when the token is cancelled, whichever comes
        // first.
        co_await end.GetTask().Until(token);
    }
    std::string _name;
};
DESCRIBE(Popup) { is.A<QueueAction>(); }

class UncancellableAction final : public QueueAction {
    DESCRIBED(UncancellableAction)
public:
    TaskSource<> end;

private:
    // Ignores the token, so cancelling can't end this task; the test has to set the source.
    Task<> Execute(CancelToken) override { return end.GetTask(); }
};
DESCRIBE(UncancellableAction) { is.A<QueueAction>(); }

class BrokenAction final : public QueueAction {
    DESCRIBED(BrokenAction)
    Task<> Execute(CancelToken) override { return Done(); }
    // ActionQueueTest binds no ISetupManager, so this field can't be injected and the action can't
    // start.
    ISetupManager* _missing = nullptr;
};
DESCRIBE(BrokenAction) {
    is.A<QueueAction>();
    is.Injected<&BrokenAction::_missing>();
}

// Provides a queue with two groups and three priorities. Members are initialized in the order of
// their declaration, and the queue comes last because Bind uses the container and the config. The
// queue is therefore resolved while the config is still empty, and the constructor body has to
// fill that same object instead of making a new one.
class ActionQueueTest : public testing::Test {
protected:
    ActionQueueTest() {
        trace.clear();
        config->Groups = {{"System", true}, {"Popups", false}};
        // Lower numbers go first: S with 5 runs before A with 10, and B with 20 drops out when
        // there are too many.
        config->Priorities = {{"GLOBAL", "System", 5, "S", false},
                              {"GLOBAL", "Popups", 10, "A", true},
                              {"GLOBAL", "Popups", 20, "B", true}};
        container->Build();
    }
    // The first letter of the name selects the priority, so A1 and A2 both use A. Popups that end
    // at once let the queue run through several of them in one call; pass false to keep one open.
    std::shared_ptr<Popup> Post(const char* name, bool endsAtOnce = true) {
        auto popup = std::make_shared<Popup>(name);
        if (endsAtOnce) popup->end.TrySet();
        queue.Enqueue(std::string(1, name[0]), popup);
        return popup;
    }
    const LogLines log;
    std::shared_ptr<Container> container = Container::Create();
    std::shared_ptr<ActionPriorityConfig> config = std::make_shared<ActionPriorityConfig>();
    ActionQueue& queue = Bind();

private:
    ActionQueue& Bind() {
        container->BindInstance(config);
        container->Bind<GameStateHolder>();
        container->Bind<ActionQueue>();
        return container->Resolve<ActionQueue>();
    }
};

TEST_F(ActionQueueTest, RunsActionsByPriorityAndNewestFirstUpToTheLimit) {
    // Before Prepare the queue takes no actions, so this one is cancelled at once.
    const auto refused = Post("A0");
    EXPECT_EQ(refused->Completion().Status(), TaskStatus::Canceled);
    queue.Prepare();
    EXPECT_EQ(queue.ToString(), "EMPTY!");
    const auto b1 = Post("B1");
    EXPECT_EQ(queue.ToString(), "[Group] Popups\n - [ActionPriority] (Popup)");
    for (const char* name : {"A1", "A2", "S1", "B2", "A3", "S2"}) Post(name);
    EXPECT_TRUE(trace.empty());
    // The cast reaches the Execute without arguments, which starts the queue. The one with a name
    // and an action, used in later tests, runs a single action directly.
    static_cast<IActionQueueExecutor&>(queue).Execute();
    // Seven popups are queued and five run: the System group first, then A, with the newest first
    // within a priority. B1 and B2 don't fit, and the check below shows that B1 is cancelled
    // rather than left waiting.
    EXPECT_THAT(trace, ElementsAre("S2", "S1", "A3", "A2", "A1"));
    EXPECT_EQ(b1->Completion().Status(), TaskStatus::Canceled);
}

TEST_F(ActionQueueTest, TerminateCancelsAllActionsAndNewOnesWaitForExecute) {
    queue.Prepare();
    static_cast<IActionQueueExecutor&>(queue).Execute();
    const auto running = Post("A1", false);
    // Its source is already set, so it would end by itself once started; being cancelled below
    // proves that it was still queued.
    const auto waiting = Post("B1");
    container->LateTick();
    EXPECT_THAT(trace, ElementsAre("A1"));
    // Runs right away beside the open A1, without waiting for a turn in the queue.
    queue.Execute("A", std::make_shared<Popup>("beside"));
    EXPECT_THAT(trace, ElementsAre("A1", "beside"));
    queue.Terminate();
    EXPECT_EQ(running->Completion().Status(), TaskStatus::Canceled);
    EXPECT_EQ(waiting->Completion().Status(), TaskStatus::Canceled);
    queue.Prepare();
    Post("B2");
    container->LateTick();
    // After Prepare the queue takes B2 but doesn't start it on a tick, so the trace still has the
    // two entries from before Terminate.
    EXPECT_EQ(trace.size(), 2u);
    static_cast<IActionQueueExecutor&>(queue).Execute();
    EXPECT_EQ(trace.back(), "B2");
}

TEST_F(ActionQueueTest, UncancellableActionDoesNotBlockTheNextState) {
    auto& executor = static_cast<IActionQueueExecutor&>(queue);
    queue.Prepare();
    executor.Execute();
    const auto old = std::make_shared<UncancellableAction>();
    queue.Enqueue("S", old);
    container->LateTick();
    queue.Terminate();
    queue.Prepare();
    const auto next = Post("A1");
    executor.Execute();
    const auto window = std::make_shared<Popup>("window of the old action");
    // An action of the former state can still open a window through direct execution, and the
    // earlier Terminate has no effect on that window.
    queue.Execute("A", window);
    EXPECT_THAT(trace, ElementsAre("window of the old action"));
    EXPECT_FALSE(window->Completion().HasEnded());
    window->end.TrySet();
    old->end.TrySet();
    // A1 waited while the old action was unfinished, and it starts without another tick once both
    // sources are set.
    EXPECT_EQ(trace.back(), "A1");
}

TEST_F(ActionQueueTest, ActionThatCannotStartIsCancelled) {
    ContainerContext::Setup(container);
    queue.Prepare();
    static_cast<IActionQueueExecutor&>(queue).Execute();
    const auto broken = std::make_shared<BrokenAction>();
    queue.Enqueue("S", broken);
    Post("A1");
    container->LateTick();
    EXPECT_EQ(broken->Completion().Status(), TaskStatus::Canceled);
    // The failed action doesn't hold up the queue: A1 runs within the same tick.
    EXPECT_THAT(trace, ElementsAre("A1"));
}

TEST_F(ActionQueueTest, DisposingTheContainerCancelsTheRunningAction) {
    queue.Prepare();
    static_cast<IActionQueueExecutor&>(queue).Execute();
    const auto open = Post("A1", false);
    container->LateTick();
    // The popup was left open, so its end can come from Dispose alone.
    container->Dispose();
    EXPECT_EQ(open->Completion().Status(), TaskStatus::Canceled);
}

// Installs the real project and queues a popup under each listed name; a name without a priority
// shows up as a logged error. The queue isn't executed, so no popup has to run. A new action name
// is checked only after it is added to the list.
TEST(ActionPrioritiesTest, EveryActionNameUsedByTheGameHasAPriority) {
    const LogLines log;
    Container& root = *Current<RootContainer>().container;
    InstallProject(root);
    root.Resolve<IActionQueueExecutor>().Prepare();
    const char* names[] = {"Trigger",
                           "WindowRuntimeDisplay",
                           "RestoreRewards",
                           "ShowLocationProgressQueueAction",
                           "PresentRewardsQueueAction",
                           "OfferEnqueueProduce",
                           "OfferEnqueueDisplay",
                           "OfferRuntimeProduce",
                           "OfferRuntimeDisplay",
                           "Interstitial",
                           "ShowBattlePassWindowAction",
                           "BattlePassCompleteAction",
                           "AngryGuestCompleteAction",
                           "LiveOpsLaunchAction",
                           "PlayersDuelShowAction"};
    for (const char* name : names) root.Resolve<IActionQueue>().Enqueue(name, std::make_shared<Popup>(name));
    // Disposing comes before the check, so errors logged during the teardown fail the test too.
    root.Dispose();
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(ActionQueueTest, NewSingletonActionReplacesTheQueuedOne) {
    queue.Prepare();
    const auto old = std::make_shared<Popup>("A1"), fresh = std::make_shared<Popup>("A2");
    old->isSingle = fresh->isSingle = true;
    queue.Enqueue("A", old);
    queue.Enqueue("A", fresh);
    EXPECT_EQ(old->Completion().Status(), TaskStatus::Canceled);
    EXPECT_FALSE(fresh->Completion().HasEnded());
}

// ---- Input ---------------------------------------------------------------------------------------------------------

class BackListener final : public Object, public IBackButtonListener {
    DESCRIBED(BackListener)
public:
    void OnBackButton() override { ++calls; }
    int calls = 0;
};
DESCRIBE(BackListener) { is.A<IBackButtonListener>(); }

TEST(EventSystemTest, InputIsDisabledWhileBlockedAndOldHandlesHaveNoEffectAfterAReset) {
    const auto listener = std::make_shared<BackListener>(), top = std::make_shared<BackListener>();
    auto& events = Current<EventSystemContainer>();
    const Handle lower = events.RegisterBackButtonListener(*listener);
    Handle upper = events.RegisterBackButtonListener(*top);
    // Press and release both happen before the step, so one call amounts to one full key stroke.
    const auto pressBack = [] {
        Current<Input>().PressKey(Input::Key::Back);
        Current<Input>().ReleaseKey(Input::Key::Back);
        Current<Loop>().Step(0);
    };
    // Three strokes follow. The first meets the blocker and reaches nobody, the second goes to the
    // listener registered last, and the third to the lower one after the upper handle is released.
    // Both counts are therefore 1.
    Handle blocker = EventSystemContainer::Block("test");
    EXPECT_FALSE(Current<Input>().IsInterfaceEnabled());
    pressBack();
    blocker.Release();
    pressBack();
    upper.Release();
    pressBack();
    EXPECT_EQ(top->calls, 1);
    EXPECT_EQ(listener->calls, 1);

    Handle old = EventSystemContainer::Block("old");
    EventSystemContainer::ResetBlockers("test");
    const Handle fresh = EventSystemContainer::Block("new");
    // This handle dates from before the reset, so releasing it must not take away the new blocker:
    // the counter stays at 1.
    old.Release();
    EXPECT_EQ(events.Counter(), 1);
}

// ---- Startup -------------------------------------------------------------------------------------------------------

class FakeTransition final : public IGameStateTransition {
    DESCRIBED(FakeTransition)
public:
    Task<> Show() override { return Done(); }
    Task<> Hide() override { return Done(); }
};
DESCRIBE(FakeTransition) { is.A<IGameStateTransition>(); }

class HomeState final : public IGameState {
    DESCRIBED(HomeState)
public:
    Task<> SwitchScene(IScope*) override { return Done(); }
    Task<> Enter(IScope*) override {
        if (breaks) throw std::runtime_error("Simulated failure of a game state");
        return Done();
    }
    Task<> Exit(IScope*) override { return Done(); }
    // Static because the tests name the state by its type and hold no instance to set it on. The
    // fixture resets it, since the value would otherwise carry over to the next test.
    static inline bool breaks = false;
};
DESCRIBE(HomeState) { is.A<IGameState>(); }

// Supplies the two state changes of the startup: InitState before the services are set up, and
// HomeState after that.
class TestStarter final : public Object, public IGameStarter {
    DESCRIBED(TestStarter)
public:
    Task<> Enter(IScope* scope) override { return states->Enter<InitState, FakeTransition>(nullptr, scope); }
    Task<> Start(IScope* scope) override { return states->Enter<HomeState, FakeTransition>(nullptr, scope); }
    IGameStateManager* states = nullptr;
};
DESCRIBE(TestStarter) {
    is.A<IGameStarter>();
    is.Injected<&TestStarter::states>();
}

class TestService final : public Object, public ISetupable {
    DESCRIBED(TestService)
public:
    Task<bool> Setup() override { return Done(true); }
};
DESCRIBE(TestService) {
    is.A<ISetupable>();
    // The dependency holds this service back until Profile is granted, so the startup has a real
    // order to keep.
    is.Marked(SetupAttribute{.Grant = {SetupID::Localization, SetupID::GDPR}, .Dependency = {SetupID::Profile}});
}

class StartupRecorder final : public Object {
    DESCRIBED(StartupRecorder)
    void OnState(const GameStateEvent& event) {
        const auto name = [](const ClassInfo* info) { return info ? std::string(info->name) : "-"; };
        // Cuts the type after its first dot to keep the entries short. Without a dot, npos + 1
        // wraps to 0 and the whole type stays.
        trace.push_back(event.Type.substr(event.Type.find('.') + 1) + "(" + name(event.PrevState) + "," +
                        name(event.CurrState) + ")");
        // Asks for another state in the middle of a change. The manager logs an error, and the
        // trace of the startup test shows no extra entries, so changes can't nest.
        if (event.Type == GameStateEvent::START_CHANGE && states)
            states->Enter<HomeState, FakeTransition>().Forget();  // refused
    }
    void OnSignal(const Event& event) { trace.push_back(event.Type.substr(event.Type.find('.') + 1)); }
    IGameStateManager* states = nullptr;
};
DESCRIBE(StartupRecorder) {
    is.Injected<&StartupRecorder::states>(Optional);
    for (const auto type :
         {GameStateEvent::START_CHANGE, GameStateEvent::CHANGE, GameStateEvent::CHANGED, GameStateEvent::FINISH_CHANGE})
        is.On<&StartupRecorder::OnState>(type);
    for (const auto type :
         {ApplicationEventSignal::INITIAL, ApplicationEventSignal::STARTUP, ApplicationEventSignal::SETUPED,
          ApplicationEventSignal::STARTED, ProfileEventSignal::LOADED, SetupEvent::SUCCESS}) {
        is.On<&StartupRecorder::OnSignal>(type);
    }
}

class StartTest : public testing::Test {
protected:
    StartTest() {
        trace.clear();
        HomeState::breaks = false;
        // Nothing in these tests resolves the recorder, so without Eagerly it wouldn't be there to
        // hear the first event.
        container->Bind<StartupRecorder>().Eagerly();
        container->Bind<GameStateHolder>();
        container->Bind<GameStateManager>();
        container->Bind<SetupManager>();
        container->Bind<TestService>();
        container->Bind<ProfileManager>();
        container->Bind<ProfileLoader>();
        container->Bind<TestStarter>();
        container->Bind<Bootstrapper>();
        container->Build();
    }
    const LogLines log;
    std::shared_ptr<Container> container = Container::Create();
};

TEST_F(StartTest, RunsItsStagesInOrder) {
    EXPECT_TRUE(container->Resolve<Bootstrapper>().StartGame().HasSucceeded());
    // By FINISH_CHANGE the previous state has been replaced, so the new state appears on both
    // sides.
    EXPECT_THAT(trace,
                ElementsAre("INITIAL", "START_CHANGE(-,InitState)", "CHANGE(-,InitState)", "CHANGED(-,InitState)",
                            "FINISH_CHANGE(InitState,InitState)", "STARTUP", "LOADED", "SUCCESS", "SUCCESS", "SETUPED",
                            "START_CHANGE(InitState,HomeState)", "CHANGE(InitState,HomeState)",
                            "CHANGED(InitState,HomeState)", "FINISH_CHANGE(HomeState,HomeState)", "STARTED"));
    // One refused request for each of the two state changes.
    EXPECT_EQ(log.errors.size(), 2u);
    EXPECT_THAT(log.errors[0], testing::StartsWith("[GameState] State change while loading: "));
}

TEST_F(StartTest, FailedStateChangeEnablesInputAndCanBeRepeated) {
    auto& states = container->Resolve<IGameStateManager>();
    HomeState::breaks = true;
    // Held on purpose during the failed change: input is free afterwards although this handle
    // hasn't been released, so a failure also clears blockers that the manager didn't set.
    const Handle blocker = EventSystemContainer::Block("test");
    const Task<> failed = states.Enter<HomeState, FakeTransition>();
    EXPECT_THROW(failed.Result(), std::runtime_error);
    EXPECT_TRUE(Current<EventSystemContainer>().IsFree());
    HomeState::breaks = false;
    // The extra parentheses keep the macro from splitting its argument at the comma between the
    // template arguments.
    EXPECT_TRUE((states.Enter<HomeState, FakeTransition>().HasSucceeded()));
}

}  // namespace
