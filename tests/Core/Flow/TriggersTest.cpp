/*
 * Checks how triggers turn application and game state events into callbacks on bound targets, and
 * how the conditions in trigger data test the current game state. Each test sets up its own
 * container, then dispatches events, fires triggers or sets the current state by hand and compares
 * what was recorded. FakeQueue can hold back its actions, so that a target can be destroyed or
 * unbound between firing a trigger and running its callbacks.
 */
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Flow/GameState/GameStateManager.h"
#include "Core/Flow/GameState/GameStateRequirement.h"
#include "Core/Flow/Triggers/Trigger.h"
#include "Support.h"

using namespace Core;

namespace {

class FakeQueue final : public Object, public IActionQueue {
    DESCRIBED(FakeQueue)
public:
    void Enqueue(const std::string&, std::shared_ptr<QueueAction>) override {}
    // Keeps the actions of the "Trigger" priority and drops others without running them. Unless
    // the queue is held, the action is started before this returns, so a test needs no frames to
    // see its callbacks.
    void Execute(const std::string& priority, std::shared_ptr<QueueAction> action) override {
        if (priority == "Trigger") waiting.push_back(std::move(action));
        if (!isHeld) Run();
    }
    void Run() {
        // The list is emptied before the first action starts, so an action that queues another one
        // appends to a fresh list and does not disturb this loop.
        for (const auto& action : std::exchange(waiting, {})) action->Run({}).Forget();
    }
    std::vector<std::shared_ptr<QueueAction>> waiting;
    bool isHeld = false;
};
DESCRIBE(FakeQueue) { is.A<IActionQueue>(); }

/// A target of callbacks, like the offers and adverts of the game.
struct Offer : Object {
    DESCRIBED_HERE(Offer) {}
};

class BellTrigger final : public Trigger {
    DESCRIBED(BellTrigger)
};
DESCRIBE(BellTrigger) { is.A<Trigger>(); }
class QueuedBellTrigger final : public ActionQueueTrigger {
    DESCRIBED(QueuedBellTrigger)
};
DESCRIBE(QueuedBellTrigger) { is.A<ActionQueueTrigger>(); }

TEST(TriggerTest, FiresOnItsEventForBoundTargets) {
    const LogLines log;
    const char* names[] = {"ApplicationStartedTrigger", "ApplicationResumedTrigger", "GameStateChangedTrigger",
                           "GameStateFinishChangedTrigger"};
    const auto container = Container::Create();
    container->Bind<FakeQueue>();
    container->Bind<TriggerManager>().Eagerly();
    for (const char* name : names) container->Bind(*Classes::Find(name));
    container->Build();
    auto& triggers = container->Resolve<TriggerManager>();
    std::vector<std::string> fired;
    const auto offer = std::make_shared<Offer>();
    for (const char* name : names) triggers.Bind(name, *offer, [&fired, name] { fired.push_back(name); });

    // Plays one change of state as the two events of its start and its end, then hands back the
    // names that fired and clears the list for the next change.
    const auto change = [&](const ClassInfo* from, const ClassInfo& to) {
        container->Dispatcher().Dispatch(GameStateEvent(GameStateEvent::CHANGED, from, &to));
        container->Dispatcher().Dispatch(GameStateEvent(GameStateEvent::FINISH_CHANGE, &to, &to));
        return std::exchange(fired, {});
    };
    // The first state has none before it and fires nothing. Leaving InitState counts as the start
    // of the application, and a later change as an ordinary one, even from a state to itself.
    EXPECT_THAT(change(nullptr, InitState::Class()), ElementsAre());
    EXPECT_THAT(change(&InitState::Class(), EmptyState::Class()),
                ElementsAre("ApplicationStartedTrigger", "GameStateFinishChangedTrigger"));
    EXPECT_THAT(change(&EmptyState::Class(), EmptyState::Class()),
                ElementsAre("GameStateChangedTrigger", "GameStateFinishChangedTrigger"));
    container->Dispatcher().Dispatch(SignalEvent(ApplicationEventSignal::RESUME));
    EXPECT_THAT(fired, ElementsAre("ApplicationResumedTrigger"));

    triggers.Unbind("GameStateChangedTrigger", *offer);
    // An unknown name does not throw. It leaves one line in the log, which is checked at the end.
    triggers.Unbind("NoSuchTrigger", *offer);
    EXPECT_THAT(change(&EmptyState::Class(), EmptyState::Class()),
                testing::Contains("GameStateFinishChangedTrigger").Times(1));
    EXPECT_THAT(log.others, ElementsAre("[Trigger] Bind: NoSuchTrigger is not registered!"));
}

TEST(TriggerTest, SkipsCallbacksOfDestroyedOrUnboundTargets) {
    const auto container = Container::Create();
    container->Bind<FakeQueue>();
    auto& queue = container->Resolve<FakeQueue>();
    const auto direct = container->Make<BellTrigger>();
    const auto queued = container->Make<QueuedBellTrigger>();
    auto gone = std::make_shared<Offer>(), unbound = std::make_shared<Offer>();
    const auto stays = std::make_shared<Offer>();
    std::vector<std::string> called;
    for (Trigger* trigger : {static_cast<Trigger*>(direct.get()), static_cast<Trigger*>(queued.get())}) {
        trigger->Bind(*gone, [&] { called.push_back("gone"); });
        trigger->Bind(*unbound, [&] { called.push_back("unbound"); });
        trigger->Bind(*stays, [&] { called.push_back("stays"); });
    }
    queue.isHeld = true;
    queued->Fire();  // only adds its callbacks to the queue
    // The callbacks are already in the queue at this point, so whether a target still exists and
    // is still bound has to be checked when the action runs.
    gone.reset();
    queued->Unbind(*unbound);
    queue.Run();
    EXPECT_THAT(called, ElementsAre("stays"));
    direct->Fire();
    // The second target was unbound from the queued trigger alone, so the direct one still calls
    // it. The destroyed target is skipped by both.
    EXPECT_THAT(called, ElementsAre("stays", "unbound", "stays"));
    direct->Fire(*stays);
    EXPECT_EQ(called.size(), 4u);
}

TEST(TriggerTest, GameStateConditionsCheckTheCurrentState) {
    const LogLines log;
    const auto container = Container::Create();
    container->Bind<GameStateHolder>();
    container->Bind<RequirementChecker>();
    container->Bind<GameStateConditions>().Eagerly();
    container->Build();
    auto& checker = container->Resolve<RequirementChecker>();

    // The condition is spliced into the JSON of a requirement, so a case holds just the inner
    // fields. The size is tested first because a requirement that could not be read would leave no
    // element to check.
    const auto holdsIn = [&](const ClassInfo* state, const char* condition) {
        const auto data = Json::Deserialize<TriggerData>(
            std::string(R"({"Trigger": "T", "Requirements": [{"__type": "RequirementGameStateCheck", )") + condition +
            "}]}");
        container->Resolve<GameStateHolder>().Current = state;
        return data.Requirements.size() == 1 && checker.Check(*data.Requirements[0]);
    };
    // Expected results while InitState is current, while EmptyState is current, and before there
    // is a state. Comparing with false inverts the check, so it also holds without a state. An
    // unknown operator or a name with its namespace gives false in all three situations, and is
    // not inverted.
    struct {
        const char* condition;
        bool inInit, inEmpty, before;
    } cases[] = {
        {R"("Operator": "==", "Value": true, "GameState": "InitState")", true, false, false},
        {R"("Operator": "==", "Value": false, "GameState": "InitState")", false, true, true},
        {R"("Operator": "!=", "Value": true, "GameState": "InitState")", false, true, true},
        {R"("Operator": "<", "Value": true, "GameState": "InitState")", false, false, false},
        {R"("Operator": "=", "Value": true, "GameState": "InitState")", false, false, false},
        {R"("Operator": "==", "Value": true, "GameState": "Core.InitState")", false, false, false},
    };
    for (const auto& [condition, inInit, inEmpty, before] : cases) {
        EXPECT_EQ(holdsIn(&InitState::Class(), condition), inInit) << condition;
        EXPECT_EQ(holdsIn(&EmptyState::Class(), condition), inEmpty) << condition;
        EXPECT_EQ(holdsIn(nullptr, condition), before) << condition;
    }
}

}  // namespace
