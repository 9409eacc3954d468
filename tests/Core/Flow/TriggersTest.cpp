#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Flow/GameState/GameStateManager.h"
#include "Core/Flow/GameState/GameStateRequirement.h"
#include "Core/Flow/Triggers/Trigger.h"
#include "Support.h"

using namespace Core;

namespace {

class InstantQueue final : public Object, public IActionQueue {
    DESCRIBED(InstantQueue)
    void Enqueue(const std::string&, std::shared_ptr<QueueAction>) override {}
    void Execute(const std::string& priority, std::shared_ptr<QueueAction> action) override {
        if (priority == "Trigger") action->Run({}).Forget();
    }
};
DESCRIBE(InstantQueue) { is.A<IActionQueue>(); }

TEST(TriggerTest, FiresOnItsOccasionForThoseWhoAreBound) {
    const LogLines log;
    const char* names[] = {"ApplicationStartedTrigger", "ApplicationResumedTrigger", "GameStateChangedTrigger",
                           "GameStateFinishChangedTrigger"};
    const auto container = Container::Create();
    container->Bind<InstantQueue>();
    container->Bind<TriggerManager>().Eagerly();
    for (const char* name : names) container->Bind(*Classes::Find(name));
    container->Build();
    auto& triggers = container->Resolve<TriggerManager>();
    std::vector<std::string> fired;
    for (const char* name : names) triggers.Bind(name, &fired, [&fired, name] { fired.push_back(name); });

    const auto change = [&](const ClassInfo* from, const ClassInfo& to) {
        container->Dispatcher().Dispatch(GameStateEvent(GameStateEvent::CHANGED, from, &to));
        container->Dispatcher().Dispatch(GameStateEvent(GameStateEvent::FINISH_CHANGE, &to, &to));
        return std::exchange(fired, {});
    };
    EXPECT_THAT(change(nullptr, InitState::Class()), ElementsAre());
    EXPECT_THAT(change(&InitState::Class(), EmptyState::Class()),
                ElementsAre("ApplicationStartedTrigger", "GameStateFinishChangedTrigger"));
    EXPECT_THAT(change(&EmptyState::Class(), EmptyState::Class()),
                ElementsAre("GameStateChangedTrigger", "GameStateFinishChangedTrigger"));
    container->Dispatcher().Dispatch(SignalEvent(ApplicationEventSignal::RESUME));
    EXPECT_THAT(fired, ElementsAre("ApplicationResumedTrigger"));

    triggers.Unbind("GameStateChangedTrigger", &fired);
    triggers.Unbind("NoSuchTrigger", &fired);
    EXPECT_THAT(change(&EmptyState::Class(), EmptyState::Class()),
                testing::Contains("GameStateFinishChangedTrigger").Times(1));
    EXPECT_THAT(log.others, ElementsAre("[Trigger] Bind: NoSuchTrigger is not registered!"));
}

TEST(TriggerTest, ConfigurationsAskForTheCurrentState) {
    const LogLines log;
    const auto container = Container::Create();
    container->Bind<GameStateHolder>();
    container->Bind<RequirementChecker>();
    container->Bind<GameStateConditions>().Eagerly();
    container->Build();
    auto& checker = container->Resolve<RequirementChecker>();

    const auto holdsIn = [&](const ClassInfo* state, const char* condition) {
        const auto data = Json::Deserialize<TriggerData>(
            std::string(R"({"Trigger": "T", "Requirements": [{"__type": "RequirementGameStateCheck", )") + condition +
            "}]}");
        container->Resolve<GameStateHolder>().currState = state;
        return data.requirements.size() == 1 && checker.Check(*data.requirements[0]);
    };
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
