/*
 * Runs changes between game states with a small Kitchen state made of test doubles. The cover,
 * controller, HUD and services append lines to one shared trace, so a test can compare the order
 * of the steps with a list. The fixture writes a scene and the kitchen object into a temporary
 * folder, binds the services in the root container and resolves the manager. A test then calls
 * Enter, lets time pass with RunFor and reads the trace. Static switches make the controller fail
 * and answer the question whether to try again.
 */
#include <unistd.h>

#include <fstream>

#include "Core/Basics/Constants.h"
#include "Core/Basics/EventSystemContainer.h"
#include "Core/Flow/ActionQueue/ActionQueue.h"
#include "Core/Flow/GameState/GameStateManager.h"
#include "Core/Screens/States/GameStateBase.h"
#include "Core/Screens/UI/SceneSingleton.h"
#include "Core/Sound/FakeAudioManager.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Container/SceneContext.h"
#include "Support.h"

using namespace Core;

namespace {

// Shared by all the doubles below; the fixture clears it, because it would otherwise keep the
// lines of the previous test.
std::vector<std::string> trace;

// Records at the moment of the call and returns a finished task, so the trace shows the order in
// which the steps were called.
Task<> Record(std::string line) {
    trace.push_back(std::move(line));
    return Done();
}

class CoverTransition final : public IGameStateTransition {
    DESCRIBED(CoverTransition)
public:
    Task<> Show() override { return Record("cover"); }
    Task<> Hide() override { return Record("uncover"); }
    // The player can only answer if input works, so the recorded line tells whether it was still
    // blocked at this moment. The task stays pending until the test sets the answer.
    Task<bool> AskToTryAgain() override {
        trace.push_back(Current<EventSystemContainer>().IsFree() ? "ask" : "ask while input is disabled");
        return answer.GetTask();
    }
    // Static because a test names only the transition's type and holds no instance. The fixture
    // replaces it before each test, since a source that has been answered would settle the next
    // question at once.
    static inline TaskSource<bool> answer;
};
DESCRIBE(CoverTransition) { is.A<IGameStateTransition>(); }

struct KitchenParams final : IGameStateParams {
    DESCRIBED(KitchenParams)
public:
    // Explains the "hide HUD" that follows "show HUD" in the expected trace.
    bool ShowHUDAtStart() const override { return false; }
    std::string dish = "soup";
};
DESCRIBE(KitchenParams) { is.A<IGameStateParams>(); }

class KitchenContext final : public GameStateContext<KitchenParams> {
    DESCRIBED(KitchenContext)
public:
    using GameStateContext::GameStateContext;
};
DESCRIBE(KitchenContext) { is.MadeFrom<IGameStateHolder*>(); }

class KitchenController final : public Object, public IGameStateController {
    DESCRIBED(KitchenController)
public:
    Task<> Initialize() override {
        // Throws before anything is recorded, so a failed attempt leaves no "cook" line.
        if (breaks) throw std::runtime_error("Simulated failure of a game state");
        // Params is null if the state was entered without parameters.
        return Record("cook " + (context->Params ? context->Params->dish : "nothing"));
    }
    // Input must still be blocked when the controller starts; a manager that unblocks it sooner
    // changes the line and fails the comparison.
    Task<> Start() override { return Record(Current<EventSystemContainer>().IsFree() ? "start too early" : "start"); }
    void Dispose() override { trace.push_back("clean"); }
    KitchenContext* context = nullptr;
    // Static because the container creates the controller, out of the test's reach.
    static inline bool breaks = false;
};
DESCRIBE(KitchenController) {
    is.A<IGameStateController>();
    is.Injected<&KitchenController::context>();
}

// The fixture's kitchen.json refers to this class by name, so renaming it means changing that text
// too.
class KitchenInstaller final : public Object, public IInstaller {
    DESCRIBED(KitchenInstaller)
    void InstallBindings(Container& container) override {
        container.Bind<KitchenContext>();
        container.Bind<KitchenController>();
    }
};
DESCRIBE(KitchenInstaller) { is.A<IInstaller>(); }

class KitchenHUD final : public Component, public IUIComponent {
    DESCRIBED(KitchenHUD)
public:
    Task<> Show() override { return Record("show HUD"); }
    Task<> Hide() override { return Record("hide HUD"); }
};
DESCRIBE(KitchenHUD) {
    is.A<Component>();
    is.A<IUIComponent>();
}

class Kitchen final : public GameState<KitchenContext, KitchenController, KitchenHUD> {
    DESCRIBED(Kitchen)
public:
    using GameState::GameState;

private:
    // The three names below tie the state to the doubles: "songs" appears in the trace as "load
    // songs", "kitchen" is the JSON file that the fixture writes, and "hud" is the address passed
    // to CreateUI.
    std::vector<std::string> AudioConfigs() const override { return {"songs"}; }
    std::string SceneContext() const override { return "kitchen"; }
    std::string HUD() const override { return "hud"; }
};
DESCRIBE(Kitchen) {
    is.A<GameState>();
    is.MadeFrom<std::shared_ptr<IGameStateParams>>();
}

class Services final : public Object, public IUIManager, public FakeAudioManager, public IGameStateContainer {
    DESCRIBED(Services)
public:
    // Builds the HUD directly in the current scene instead of loading it from the address, which
    // is only recorded.
    Task<Link<Component>> CreateUI(const ClassInfo& view, std::string address, UILayer, CancelToken) override {
        trace.push_back("create " + address);
        // Compares addresses, as each class is described by one ClassInfo object.
        EXPECT_EQ(&view, &KitchenHUD::Class());
        return Done<Link<Component>>(&Current<Scene>().Create("HUD").Add<KitchenHUD>());
    }
    SceneObject* GetCanvas(UILayer) const override { return nullptr; }
    void RemoveUI(const Link<Component>&) override {}
    using FakeAudioManager::Register, FakeAudioManager::Unregister;
    // Overloads declared here would hide those of FakeAudioManager, which is why they are brought
    // in by name above.
    void Register(Component&) override {}
    void Unregister(const Component&) override {}
    Task<> LoadConfigs(std::vector<std::string> addresses, CancelToken) override {
        // Needs at least one address and records only the first.
        return Record("load " + addresses[0]);
    }
    using FakeAudioManager::PlayMusic;
    void PlayMusic() override { trace.push_back("play"); }
    void Clear() override { trace.push_back("clear"); }
};
DESCRIBE(Services) {
    is.A<IUIManager>();
    is.A<IAudioManager>();
    is.A<IGameStateContainer>();
}

class GameStateTest : public testing::Test {
protected:
    // The members are initialised before this body runs, so the manager is already resolved when
    // the files are written and Assets is replaced. Both must be done before a test enters a
    // state.
    GameStateTest() {
        trace.clear();
        KitchenController::breaks = false;
        CoverTransition::answer = {};
        Current<Constants>().Debug = true;  // logs an error if a scene outlives its state
        std::filesystem::create_directories(folder / "scenes");
        std::ofstream(folder / "scenes/game.json") << R"({ "name": "Game" })";
        std::ofstream(folder / "kitchen.json")
            << R"({ "name": "Kitchen", "components": { "SceneContext": { "Installers": ["KitchenInstaller"] } } })";
        Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
    }
    ~GameStateTest() override { std::filesystem::remove_all(folder); }

    // The process ID keeps test processes that run at the same time out of each other's folder.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("states-" + std::to_string(getpid()));
    const LogLines log;
    // Must be declared before states, whose initialiser calls Bind and uses this reference.
    Container& container = *Current<RootContainer>().container;
    IGameStateManager& states = Bind();

private:
    IGameStateManager& Bind() {
        container.Bind<GameStateHolder>();
        container.Bind<GameStateManager>();
        container.Bind<Services>();
        return container.Resolve<IGameStateManager>();
    }
};

TEST_F(GameStateTest, EnteringAndLeavingAStateRunsItsStepsInOrder) {
    const Task<> entered = states.Enter<Kitchen, CoverTransition>(std::make_shared<KitchenParams>());
    RunFor(0.1);
    ASSERT_TRUE(entered.HasSucceeded());
    EXPECT_THAT(trace, ElementsAre("cover", "load songs", "play", "cook soup", "create hud", "show HUD", "hide HUD",
                                   "start", "uncover"));
    EXPECT_TRUE(Current<EventSystemContainer>().IsFree());
    // Leaves only the steps of the second change for the next comparison.
    trace.clear();

    const Task<> left = states.Enter<EmptyState, CoverTransition>();
    RunFor(0.1);
    ASSERT_TRUE(left.HasSucceeded());
    EXPECT_THAT(trace, ElementsAre("cover", "hide HUD", "clean", "clear", "uncover"));
    // The container of the kitchen must be gone together with its state.
    EXPECT_FALSE(ContainerContext::IsValid());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GameStateTest, PlayerCanRetryAFailedChange) {
    // Kept until the end of the test, so this block is never released by its owner. The trace must
    // still say "ask", which means that the question gets working input in spite of it.
    const Handle forgotten = EventSystemContainer::Block("the button that began the change");
    KitchenController::breaks = true;
    const Task<> entered = states.Enter<Kitchen, CoverTransition>();
    RunFor(0.1);
    EXPECT_THAT(trace, ElementsAre("cover", "load songs", "play", "ask"));
    // Repaired before the answer is given, because the answer starts the next attempt.
    KitchenController::breaks = false;
    CoverTransition::answer.TrySet(true);
    RunFor(0.1);
    EXPECT_TRUE(entered.HasSucceeded());
    EXPECT_EQ(trace.back(), "uncover");
    // The failed first attempt must not be remembered as a previous state.
    EXPECT_EQ(container.Resolve<IGameStateHolder>().PrevState(), nullptr);
}

TEST_F(GameStateTest, DecliningTheRetryRemovesTheCover) {
    KitchenController::breaks = true;
    const Task<> entered = states.Enter<Kitchen, CoverTransition>();
    RunFor(0.1);
    CoverTransition::answer.TrySet(false);
    // There is no RunFor in between: the answer alone carries the change through to its failure.
    EXPECT_EQ(entered.Status(), TaskStatus::Failed);
    EXPECT_EQ(trace.back(), "uncover");
    // A declined change must not leave the manager stuck, so another one has to succeed.
    const Task<> next = states.Enter<EmptyState, CoverTransition>();
    RunFor(0.1);
    EXPECT_TRUE(next.HasSucceeded());
}

TEST_F(GameStateTest, DecliningTheRetryReturnsToThePreviousState) {
    states.Enter<EmptyState, CoverTransition>().Forget();
    RunFor(0.1);
    states.Enter<Kitchen, CoverTransition>().Forget();
    RunFor(0.1);
    // The first visit to the kitchen has succeeded by now, so the failing one starts from the
    // kitchen itself. The state to return to is therefore the one before it, EmptyState.
    KitchenController::breaks = true;
    // Given in advance, so the question is settled as soon as it is asked.
    CoverTransition::answer.TrySet(false);
    const Task<> entered = states.Enter<Kitchen, CoverTransition>();
    RunFor(0.1);
    EXPECT_EQ(entered.Status(), TaskStatus::Failed);
    EXPECT_EQ(container.Resolve<IGameStateHolder>().CurrState(), &EmptyState::Class())
        << "The game should not return to the state that has just failed";
    EXPECT_EQ(trace.back(), "uncover");
}

class CameraStand final : public SceneSingleton<CameraStand> {
    DESCRIBED(CameraStand)
};
DESCRIBE(CameraStand) { is.A<Component>(); }

TEST_F(GameStateTest, SecondInstanceOfASceneSingletonIsDestroyed) {
    CameraStand& first = Current<Scene>().Create("CameraStand").Add<CameraStand>();
    SceneObject& second = Current<Scene>().Create("Another");
    second.Add<CameraStand>();
    // The whole object goes, not just the component that was added to it.
    EXPECT_TRUE(second.IsDestroyed());
    LoadScene("scenes/game");
    // The first instance outlives the loading of another scene and was not replaced by the second.
    EXPECT_EQ(CameraStand::Instance(), &first);
}

}  // namespace
