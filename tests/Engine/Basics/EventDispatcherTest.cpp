/*
 * Checks in which order an event reaches the handlers that classes declare in their DESCRIBE, and
 * when handlers are skipped or removed. Making or injecting an object through the container
 * registers its handlers, and each handler adds a word to the shared list of calls. The tests
 * dispatch an event and compare that list.
 */
#include "Engine/Basics/EventDispatcher.h"

#include "Engine/Container/Container.h"
#include "Support.h"

namespace {

class DishEvent final : public Event {
public:
    static constexpr std::string_view READY = "DishEvent.READY";
    explicit DishEvent(std::string name, int price = 0) : Event(READY), Name(std::move(name)), Price(price) {}
    const std::string Name;
    const int Price;
};

// Outlives the single test, so the fixture clears it before creating its objects.
std::vector<std::string> calls;

class Guest : public Object, public IEventListener {
    DESCRIBED(Guest)
public:
    bool IsListenerActive() const override { return isActive; }
    bool IsListenerKilled() const override { return isKilled; }
    bool isActive = true, isKilled = false, stops = false;

private:
    void OnReady() { calls.push_back("ready"); }
    void OnFirst(const Event& event) {
        calls.push_back("first");
        if (stops) event.StopPropagation();
    }
};
DESCRIBE(Guest) {
    // Has no priority of its own; the expected order places it after -1 and before 5.
    is.On<&Guest::OnReady>(DishEvent::READY);
    is.On<&Guest::OnFirst>(DishEvent::READY, -1);
}

class Critic final : public Guest {
    DESCRIBED(Critic)
    void OnDish(const DishEvent& event) { calls.push_back("event " + event.Name); }
    void OnMembers(int price, const std::string& name) {
        calls.push_back("members " + name + " " + std::to_string(price));
    }
    void OnLast() { calls.push_back("last"); }
};
DESCRIBE(Critic) {
    is.A<Guest>();
    is.On<&Critic::OnDish>(DishEvent::READY);
    // The listed members supply the arguments in this order, so Price comes first, whatever their
    // order in the event.
    is.On<&Critic::OnMembers, &DishEvent::Price, &DishEvent::Name>(DishEvent::READY, 5);
    is.On<&Critic::OnLast>(DishEvent::READY, std::numeric_limits<int>::max());
}

class EventDispatcherTest : public testing::Test {
protected:
    EventDispatcherTest() { calls.clear(); }
    std::shared_ptr<Container> container = Container::Create();
    std::shared_ptr<Critic> critic = container->Make<Critic>();
};

TEST_F(EventDispatcherTest, RunsLowPrioritiesFirstAndBaseClassesBeforeDerivedOnes) {
    container->Inject(*critic);  // injecting it again adds no handlers
    container->Dispatcher().Dispatch(DishEvent("soup", 7));
    EXPECT_THAT(calls, ElementsAre("first", "ready", "event soup", "members soup 7", "last"));
}

TEST_F(EventDispatcherTest, AfterStopPropagationOnlyOneHandlerRunsPerPriority) {
    critic->stops = true;
    // Adds a second handler at -1 and at the default priority. Critic's "first" stops the event,
    // so Guest's is skipped, and just one "ready" runs and no "event".
    const auto other = container->Make<Guest>();
    container->Dispatcher().Dispatch(DishEvent("soup"));
    EXPECT_THAT(calls, ElementsAre("first", "ready", "members soup 0", "last"));
}

TEST_F(EventDispatcherTest, MissingMembersAreEmptyAndAWrongEventClassIsLogged) {
    const LogLines log;
    // Has the right name but is not a DishEvent. OnDish cannot take it, which is logged without
    // ending the dispatch, while OnMembers gets an empty name and 0, hence the two spaces.
    container->Dispatcher().Dispatch(SignalEvent(DishEvent::READY));
    EXPECT_THAT(calls, ElementsAre("first", "ready", "members  0", "last"));
    EXPECT_EQ(log.errors.front(), "[EventDispatcher] Exception while dispatching event: \"DishEvent.READY\"");
}

TEST_F(EventDispatcherTest, SkipsInactiveListenersAndRemovesKilledOnes) {
    critic->isActive = false;
    container->Dispatcher().Dispatch(DishEvent("soup"));
    EXPECT_THAT(calls, ElementsAre());
    critic->isActive = true;
    critic->isKilled = true;
    // An inactive listener is passed over but stays registered. A killed one is removed during
    // this dispatch, so clearing the flag does not bring it back until it is injected again.
    container->Dispatcher().Dispatch(DishEvent("soup"));
    critic->isKilled = false;
    container->Dispatcher().Dispatch(DishEvent("soup"));
    EXPECT_THAT(calls, ElementsAre());
    container->Inject(*critic);
    container->Dispatcher().Dispatch(DishEvent("soup"));
    EXPECT_EQ(calls.size(), 5u);
}

TEST_F(EventDispatcherTest, DisposingAContainerRemovesItsHandlers) {
    const auto child = Container::Create(container);
    const auto guest = child->Make<Guest>();
    child->Dispose();
    container->Dispatcher().Dispatch(DishEvent("soup"));
    // The five are Critic's; two more would mean that Guest's handlers had survived.
    EXPECT_EQ(calls.size(), 5u);
    // Neither the container nor the dispatcher may still hold the guest.
    EXPECT_EQ(guest.use_count(), 1);
}

}  // namespace
