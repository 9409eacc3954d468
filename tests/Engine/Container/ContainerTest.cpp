/*
 * Each test builds a container, binds a few small classes with constructor arguments, and checks
 * which objects come back from Resolve, TryResolve or Make. The DESCRIBE blocks tell the container
 * which interfaces a class offers, what it is made from and which members or methods it fills.
 * Oven and Cook point to each other, so they cover circular references, optional members and
 * lists; the other classes cover ticking, events, coroutines and destruction. Numbers such as the
 * heat of an oven identify the binding that was used.
 */
#include "Engine/Container/Container.h"

#include "Support.h"

namespace {

struct IOven {
    virtual ~IOven() = default;
    virtual int Heat() const = 0;
};
struct ITimer {
    virtual ~ITimer() = default;
};

class Cook;

class Oven final : public Object, public IOven, public IInitializable {
    DESCRIBED(Oven)
public:
    explicit Oven(int heat) : _heat(heat) {}
    // The extra 1000 makes one number show both which oven this is and whether Initialize has run:
    // With(180) gives 180 before and 1180 after.
    int Heat() const override { return _heat + (isInitialized ? 1000 : 0); }
    void Initialize() override { isInitialized = true; }

    Cook* cook = nullptr;
    bool isInitialized = false;

private:
    int _heat;
};

class Cook : public Object {
    DESCRIBED(Cook)
public:
    // Records the heat at the moment of injection, so a test can tell whether the oven had been
    // initialized by then.
    void Begin(IOven* oven) { heatAtBegin = oven->Heat(); }

    IOven* oven = nullptr;
    ITimer* timer = nullptr;
    std::vector<IOven*> ovens;
    std::string dish;
    int heatAtBegin = 0;
};

DESCRIBE(Oven) {
    is.A<IOven>();
    is.A<IInitializable>();
    is.MadeFrom<int>();
    // Since this is optional, an Oven can be made in containers that have no Cook. Cook::oven has
    // no such mark, so making a Cook without an IOven throws.
    is.Injected<&Oven::cook>(Optional);
}
DESCRIBE(Cook) {
    is.Injected<&Cook::oven>();
    is.Injected<&Cook::timer>(Optional);
    is.Injected<&Cook::ovens>();
    is.Injected<&Cook::dish>(Optional);
    is.InjectedBy<&Cook::Begin>();
}

class Egg final : public Object, public ITickable {
    DESCRIBED(Egg)
public:
    explicit Egg(bool isRotten) : _isRotten(isRotten) {}
    void Tick() override {
        if (_isRotten) throw std::runtime_error("The egg is rotten");
        ++secondsBoiled;
    }
    int secondsBoiled = 0;

private:
    bool _isRotten;
};
DESCRIBE(Egg) {
    is.A<ITickable>();
    is.MadeFrom<bool>();
}

TEST(ContainerTest, FailingServiceDoesNotStopTheOthers) {
    const LogLines log;
    const auto container = Container::Create();
    container->Bind<Egg>().Named("rotten").With(true);
    container->Bind<Egg>().With(false);
    container->Build();
    container->Tick();
    // Finds the good egg because the rotten one can only be asked for by its name.
    EXPECT_EQ(container->Resolve<Egg>().secondsBoiled, 1);
    EXPECT_THAT(log.errors, ElementsAre("The egg is rotten"));
}

TEST(ContainerTest, InjectsMembersBeforeMethodsAndAllowsCircularReferences) {
    const auto container = Container::Create();
    container->Bind<Cook>();
    container->Bind<Oven>().With(180);
    container->Build();
    Cook& cook = container->Resolve<Cook>();
    EXPECT_EQ(cook.oven->Heat(), 1180);
    // 180 rather than 1180 shows that Begin ran before the oven's Initialize, while the line above
    // shows that Initialize has run by the end of Build.
    EXPECT_EQ(cook.heatAtBegin, 180);
    EXPECT_EQ(cook.timer, nullptr);
    EXPECT_EQ(container->Resolve<Oven>().cook, &cook);
}

TEST(ContainerTest, ChildAlsoResolvesTheBindingsOfItsParent) {
    const auto parent = Container::Create();
    parent->Bind<Oven>().With(180).AsInterfaces();
    const auto child = Container::Create(parent);
    child->Bind<Oven>().With(90).Named("small").As<IOven>();
    // The child's only oven so far is named, so a lookup without a name passes it over and reaches
    // the parent's oven.
    EXPECT_EQ(child->Resolve<IOven>().Heat(), 180);
    EXPECT_EQ(child->Resolve<IOven>("small").Heat(), 90);
    // Both bindings offer interfaces only, through AsInterfaces and As, so the class itself cannot
    // be looked up.
    EXPECT_EQ(child->TryResolve<Oven>(), nullptr);

    child->Bind<Oven>().With(10).As<IOven>();
    // Cook is not bound here. Make creates one anyway and puts the extra string into the injected
    // member of that type, dish.
    const auto cook = child->Make<Cook>(std::string("soup"));
    // The child's own unnamed oven wins over the parent's 180 instead of making the lookup
    // ambiguous.
    EXPECT_EQ(cook->oven->Heat(), 10);
    EXPECT_EQ(cook->ovens.size(), 2u);
    EXPECT_EQ(cook->dish, "soup");
}

TEST(ContainerTest, MissingAndAmbiguousBindingsAreErrors) {
    const auto container = Container::Create();
    EXPECT_THAT([&] { container->Make<Cook>(); },
                testing::ThrowsMessage<std::logic_error>(testing::HasSubstr("IOven")));
    container->Bind<Oven>().With(1);
    // An Oven is already bound, so this binding has no effect and the lookup yields 1. The later
    // With(3) has no such condition and leaves two equal candidates, which is an error.
    container->Bind<Oven>().With(2).IfMissing();
    EXPECT_EQ(container->Resolve<IOven>().Heat(), 1);
    container->Bind<Oven>().With(3);
    EXPECT_THROW(container->Resolve<IOven>(), std::logic_error);
}

TEST(ContainerTest, ServiceWithMissingDependenciesIsNeverReturned) {
    const auto container = Container::Create();
    container->Bind<Cook>();
    // The second round matters: a Cook left half built by the first failure must not be handed out
    // by the next call.
    for (int time = 0; time < 2; ++time) EXPECT_THROW(container->Resolve<Cook>(), std::logic_error);
}

class Guest final : public Object {
    DESCRIBED(Guest)
public:
    void OnBell() { ++calls; }
    int calls = 0;
};
DESCRIBE(Guest) { is.On<&Guest::OnBell>("Bell"); }

TEST(ContainerTest, ObjectsMadeAfterDisposalReceiveNoEvents) {
    const auto parent = Container::Create(), child = Container::Create(parent);
    const auto early = child->Make<Guest>();
    parent->Dispatcher().Dispatch(SignalEvent("Bell"));
    child->Dispose();
    const auto late = child->Make<Guest>();
    parent->Dispatcher().Dispatch(SignalEvent("Bell"));
    // The first Bell is counted. The second is not, because disposing of the child ended the
    // subscription although the guest still exists.
    EXPECT_EQ(early->calls, 1);
    EXPECT_EQ(late->calls, 0)
        << "An object made after disposal should not be subscribed, since nothing would unsubscribe it";
}

TEST(ContainerTest, BindingForOneClassIsHiddenFromOthers) {
    const auto container = Container::Create();
    container->Bind<Oven>().With(1).OnlyFor<Cook>();
    EXPECT_EQ(container->TryResolve<IOven>(), nullptr);
    EXPECT_EQ(container->Make<Cook>()->oven->Heat(), 1);
}

class Waiter final : public Object {
    DESCRIBED(Waiter)
public:
    // After the wait, the coroutine still reads this object's oven, so the waiter and the oven
    // must outlive the container that made them.
    Task<int> Serve(Task<> ready) {
        co_await ready;
        co_return oven->Heat();
    }
    IOven* oven = nullptr;
};
DESCRIBE(Waiter) { is.Injected<&Waiter::oven>(); }

TEST(ContainerTest, RunningTaskKeepsItsObjectAndServicesAlive) {
    TaskSource<> ready;
    std::optional<Task<int>> serving;
    {
        const auto container = Container::Create();
        container->Bind<Oven>().With(180);
        container->Bind<Waiter>();
        serving = container->Resolve<Waiter>().Serve(ready.GetTask());
        container->Dispose();
    }
    ready.TrySet();
    // The heat is 180 and not 1180 because Initialize has not run on this oven; the test never
    // calls Build.
    EXPECT_EQ(serving->Result(), 180);
}

class Well final : public Object {
    DESCRIBED(Well)
public:
    std::vector<std::string>* diary = nullptr;
    ~Well() override { diary->push_back("well"); }
};
class Pump final : public Object {
    DESCRIBED(Pump)
public:
    Well* well = nullptr;
    // Reaches the diary through the well, so the well must still exist when the pump is destroyed.
    ~Pump() override { well->diary->push_back("pump"); }
};
DESCRIBE(Well) { is.Injected<&Well::diary>(); }
DESCRIBE(Pump) { is.Injected<&Pump::well>(); }

TEST(ContainerTest, ServiceIsDestroyedBeforeItsDependencies) {
    std::vector<std::string> diary;
    auto container = Container::Create();
    container->Bind<Pump>();
    container->Bind<Well>().With(&diary);
    container->Resolve<Pump>();
    container.reset();
    EXPECT_THAT(diary, ElementsAre("pump", "well"));
}

}  // namespace
