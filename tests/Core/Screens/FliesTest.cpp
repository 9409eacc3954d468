/*
 * Checks how items fly across the screen, from a single movement step up to whole transactions.
 * FliesTest installs the project, builds a scene and prepares one animation request with a shared
 * swarm configuration, which the tests fill with steps before they call Play. ItemFliesTest adds a
 * place for items to land and one in the world to start from, and goes through FlyItemsSystem
 * instead. Time passes only through RunFor, so the checks rest on exact durations: the returned
 * tasks tell whether a flight is over, and the children of the flight canvas show where the items
 * are.
 */
#include "Core/Basics/SceneExtensions.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/Flies/FlyItem.h"
#include "Core/Screens/Flies/FlyItemsSystem.h"
#include "Core/Screens/Flies/FlySystem.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Device/Device.h"
#include "Engine/Device/Files.h"
#include "Engine/Motion/Animator.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

namespace {

class FliesTest : public testing::Test {
protected:
    // The members below are initialized before this body runs, so the container is already built
    // when the scene with its SceneContext is created.
    FliesTest() {
        const Template scene(ParseJson(R"({
            "name": "Scene", "components": { "SceneContext": {} },
            "children": [ { "template": "interface/cameras" }, { "template": "interface/canvases" } ] })"));
        scene.Instantiate();
        RunFor(0.1);
        // The request shares this object, so a test can still change swarm->Animations afterwards
        // and have Play use the new steps.
        fly.SwarmConfig = swarm;
        // Far longer than any test here runs: a step with this animation holds the item in place
        // until Clear.
        still->Time = 100;
    }
    // Needs an item on the canvas, since front() of an empty list is undefined.
    Vector2 PositionOfFirst() { return flies.FlightCanvas()->Children().front()->GetTransform().Position(); }

    static Container& Install() {
        Container& container = *Current<RootContainer>().container;
        InstallProject(container);
        container.Build();
        return container;
    }
    // Has to stay above flies, because members are initialized in the order of their declaration
    // and the next one resolves from this container.
    Container& container = Install();
    FlySystem& flies = container.Resolve<FlySystem>();
    const std::shared_ptr<SwarmConfig> swarm = std::make_shared<SwarmConfig>();
    const std::shared_ptr<LerpAnimation> still = std::make_shared<LerpAnimation>();
    AnimationData fly{.Projectile = "flies/item", .Source = Vector2{100, 0}, .Target = Vector2{200, 0}};
};

TEST_F(FliesTest, EachStepMovesToItsGoal) {
    const float cell = CellLength(flies.FlightCanvas());
    const auto movement = std::make_shared<LerpAnimation>();
    movement->Time = 0.1f;
    using Goal = SwarmStep::Goal;
    // Pairs a step with the expected shift from the source at (100, 0). Both ends of each range
    // are equal, which leaves nothing to chance. Center shifts by -cell / 2 because the centre
    // lies to the left of the source, and Target by 200 - 100 = 100.
    const std::pair<SwarmStep, Vector2> steps[] = {
        {{.To = Goal::Around, .X = {1, 1}, .Y = {2, 2}}, {cell, 2 * cell}},
        {{.To = Goal::Center, .Length = {0.5f, 0.5f}}, {-cell / 2, 0}},
        {{.To = Goal::Aside, .Length = {1, 1}, .Angle = {180, 180}}, {-cell, 0}},
        {{.To = Goal::Aside, .Length = {1, 1}, .Angle = {90, 90}}, {0, cell}},
        {{.To = Goal::Target}, {100, 0}},
    };
    for (const auto& [step, moved] : steps) {
        SCOPED_TRACE(EnumToText(step.To));
        // The second step keeps the item where the first one left it. The movement takes 0.1 s, so
        // at 0.15 s the item rests and can be measured.
        swarm->Animations = {step, SwarmStep{.Animation = still}};
        swarm->Animations.front().Animation = movement;
        const Task<> flight = flies.Play(fly);
        RunFor(0.15);
        EXPECT_LT((PositionOfFirst() - Vector2{100, 0} - moved).Length(), 0.1f);
        // The holding step would go on for 100 s; clearing ends the flight at once, and as a
        // success rather than a cancellation.
        flies.Clear();
        EXPECT_TRUE(flight.HasSucceeded());
    }
}

TEST_F(FliesTest, ItemsStartOneAfterAnother) {
    const auto movement = std::make_shared<LerpAnimation>();
    movement->Time = 0.5f;
    swarm->Animations = {{.Animation = movement, .Delay = 0.1f}};
    std::vector<Task<>> flights;
    // The delay is multiplied by the index: the flights start at 0, 0.1 and 0.2 s, take 0.5 s each
    // and end at 0.5, 0.6 and 0.7 s. At 0.65 s the second has ended and the third has not; at 0.75
    // s all have.
    for (fly.Index = 0; fly.Index < 3; ++fly.Index) flights.push_back(flies.Play(fly));
    RunFor(0.65);
    EXPECT_TRUE(flights[1].HasEnded());
    EXPECT_FALSE(flights[2].HasEnded());
    RunFor(0.1);
    EXPECT_TRUE(flights[2].HasEnded());
}

TEST_F(FliesTest, VisiblePartOfAnItemLandsOnTheTarget) {
    const auto movement = std::make_shared<LerpAnimation>();
    movement->Time = 0.1f;
    swarm->Animations = {{.Animation = movement}, {.Animation = still}};
    const auto folder = Current<DataFolder>().Path() / "flies";
    std::filesystem::create_directories(folder);
    // The View lies about 45 units away from the root of the item. The test can thus tell which of
    // the two reaches the target: the sail has to be there and the root beside it.
    WriteFileSafely(folder / "kite.json", R"({ "name": "Kite", "size": [10, 10],
        "components": { "UIFlyItem": { "View": "#Sail" } }, "children": [ { "name": "Sail", "at": [5, -45] } ] })");
    // From here on the file is found by its name without the extension, "kite".
    Current<Assets>().Add(folder);
    fly.Projectile = "kite";
    flies.Play(fly).Forget();
    RunFor(0.15);
    const SceneObject& kite = *flies.FlightCanvas()->Children().front();
    EXPECT_LT((kite.Find("Sail")->GetTransform().Position() - Vector2{200, 0}).Length(), 0.1f);
    EXPECT_GT((PositionOfFirst() - Vector2{200, 0}).Length(), 1);
}

TEST_F(FliesTest, ShowsTheIconOfTheItemOrOfTheTemplate) {
    const auto folder = Current<DataFolder>().Path() / "flies";
    std::filesystem::create_directories(folder);
    WriteFileSafely(folder / "bag.json", R"({ "components": { "Image": { "Sprite": "art/interface/icon-check" },
        "UIFlyItem": { "Icon": "#" } } })");
    Current<Assets>().Add(folder);
    fly.Projectile = "bag";
    fly.ItemReference = ItemReference("items/coin");
    swarm->Animations = {{.Animation = still}};
    // Both sprites are loaded up front, to be compared with what the flying image shows.
    const auto coin = fly.ItemReference.Load()->Icon,
               own = Current<Assets>().Load<const Sprite>("art/interface/icon-check");
    // The false in the middle shows that a reused item gets back the sprite of its template after
    // it has carried the coin.
    for (const bool showsItem : {true, false, true}) {  // the same instance is reused each time
        fly.OverrideIcon = showsItem;
        flies.Play(fly).Forget();
        RunFor(0.1);
        EXPECT_EQ(flies.FlightCanvas()->Children().back()->Get<Image>()->sprite, showsItem ? coin : own);
        flies.Clear();
    }
}

// Any plain type can be a request; its type alone selects the controller.
struct Paper {
    std::string folded;
};

/// Handles animation requests of the type `Paper`.
class PaperController final : public Object, public IAnimatorController {
    DESCRIBED(PaperController)
public:
    std::string thrown;
    // Has to name the type that Play casts to, as any_cast throws for any other.
    const std::type_info& AnimatorType() const override { return typeid(Paper); }
    Task<> Play(std::any request, CancelToken token) override {
        // Recorded before the wait, so it lists the requests that were started, whether or not
        // they finish.
        thrown += std::any_cast<Paper>(request).folded;
        // Lasts 1 s, which is why the test finds the flight running at 0.9 s and done at 1.1 s.
        co_await Delay(1, token);
    }
};
DESCRIBE(PaperController) { is.A<IAnimatorController>(); }

TEST_F(FliesTest, RequestTypeSelectsTheController) {
    EXPECT_TRUE(flies.Play(Paper{"boat"}).HasSucceeded()) << "A request without a controller should complete at once";
    auto controller = std::make_shared<PaperController>();
    flies.Install(*controller);
    // Installing the same controller twice must count once: otherwise "swan" could be recorded
    // twice, or "plane" could still arrive after the single Uninstall.
    flies.Install(*controller);
    const Task<> flight = flies.Play(Paper{"swan"});
    RunFor(0.9);
    EXPECT_FALSE(flight.HasEnded());
    RunFor(0.2);
    EXPECT_TRUE(flight.HasSucceeded());
    flies.Uninstall(*controller);
    flies.Play(Paper{"plane"}).Forget();
    EXPECT_EQ(controller->thrown, "swan");
}

/// Replaces the animation of packs with an amount above 100.
class LargePackAnimation final : public Object, public IFlyItemSystem {
    DESCRIBED(LargePackAnimation)
public:
    int plays = 0;
    int Priority() const override { return 0; }
    // An empty result declines the pack, and a task takes its animation over. The limit itself is
    // declined: 100 is passed on, 101 is handled here.
    std::optional<Task<>> Process(const Pack& pack, const Transaction&) override {
        if (pack.Value <= 100) return {};
        ++plays;
        return Delay(1);
    }
};
DESCRIBE(LargePackAnimation) { is.A<IFlyItemSystem>(); }

// Adds a shelf on the UI canvas, which is the anchor for coins and magnets and reacts when they
// land, and a ground object with the anchor "fly.world" for flights that begin in the world. The
// raw pointers refer to objects of the scene.
class ItemFliesTest : public FliesTest {
protected:
    ItemFliesTest() {
        const Template hud(ParseJson(R"({
            "name": "Shelf", "at": [200, 300], "size": [50, 50], "components": {
                "ItemAnchor": { "Items": ["items/coin", "items/magnet"] }, "FlyReaction": {},
                "Animator": { "Controller": "interface/counter-motion" } } })"));
        shelf = &hud.Instantiate(container.Resolve<IUIManager>().GetCanvas(UILayer::UI));
        const Template ground(ParseJson(R"({ "name": "Ground", "components": { "Anchor": { "Id": "fly.world" } } })"));
        world = &ground.Instantiate();
    }
    // The result of Find is dereferenced, so the item must exist among the assets.
    static ItemReference Named(const std::string& item) {
        return ItemReference(Current<Assets>().Find("items/" + item)->guid);
    }
    // Wraps one pack in a transaction and returns the task of its animation. A caller that wants
    // to look at the context later has to keep its own pointer to it, as this one is moved away.
    Task<> Give(const std::string& item, int64_t amount, std::shared_ptr<TransactionContext> context,
                const char* source = "test") {
        return container.Resolve<FlyItemsSystem>().Process(
            {{ConsumablePack(Named(item), amount)}, source, {}, std::move(context)});
    }
    SceneObject* shelf;
    SceneObject* world;
};

TEST_F(ItemFliesTest, OneAnchorCanReceiveSeveralItemsAndReactsToThem) {
    // The shelf does not list "undo", so that item has nowhere to fly and its task has ended by
    // the time Give returns.
    for (const auto& [item, isAnchored] :
         std::map<std::string, bool>{{"coin", true}, {"magnet", true}, {"undo", false}}) {
        SCOPED_TRACE(item);
        const Task<> landed = Give(item, 1, std::make_shared<BasicTransactionContext>());
        EXPECT_EQ(landed.HasEnded(), !isAnchored)
            << "Items with an anchor should fly there, and all others complete at once";
        while (!landed.HasEnded()) RunFor(0.01);
        RunFor(0.05);
        EXPECT_EQ(shelf->Get<Animator>()->StateName(), isAnchored ? "React" : "Rest");
        // Lets the animator return to "Rest". The map is sorted, so "undo" comes last and would
        // otherwise still see the reaction to the magnet.
        RunFor(1);
    }
}

TEST_F(ItemFliesTest, TransactionContextDecidesWhereItemsStart) {
    // A missing start means that nothing flies and the task is complete at once. A plain context
    // stays still for "test" but starts at the origin for ADMIN, and "nowhere" names no anchor of
    // this scene.
    const struct {
        std::shared_ptr<TransactionContext> context;
        const char* source;
        std::optional<Vector2> start;
        bool isInWorld = false;
    } cases[] = {
        {std::make_shared<TransactionContext>(), "test", {}},
        {std::make_shared<TransactionContext>(), TransactionSource::ADMIN, Vector2{}},
        {std::make_shared<BasicTransactionContext>(), "test", Vector2{}},
        {std::make_shared<PositionTransactionContext>(Vector2{300, 100}), "test", Vector2{300, 100}},
        {std::make_shared<LocationTransactionContext>(Vector2{2, 1}), "test", Vector2{2, 1}, true},
        {FlyFrom("nowhere"), "test", {}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        const Task<> landed = Give("coin", 1, test.context, test.source);
        ASSERT_EQ(landed.HasEnded(), !test.start);
        if (!test.start) continue;
        // One very short step puts the item in place while it has hardly moved, so its start can
        // be checked to within one cell.
        RunFor(0.001);
        const auto flying = (test.isInWorld ? world : flies.FlightCanvas())->GetAllInChildren<UIFlyItem>();
        ASSERT_EQ(flying.size(), 1u);
        const SceneObject& first = flying.front()->Owner();
        EXPECT_LT((first.GetTransform().Position() - *test.start).Length(), CellLength(first.Parent()));
        Vector2 last;
        for (; !landed.HasEnded(); RunFor(0.01)) {
            // Only positions of an active item count, so the last one is where it was seen before
            // it went away. Viewport coordinates make flights in the world comparable with the
            // shelf on the canvas.
            if (flying.front()->IsActive()) last = GetViewportPosition(flying.front()->Owner());
        }
        EXPECT_LT((last - GetViewportPosition(*shelf)).Length(), 0.02f);
    }
}

TEST_F(ItemFliesTest, FeaturesCanReplaceTheAnimationOfAPack) {
    auto& system = container.Resolve<FlyItemsSystem>();
    const auto animation = std::make_shared<LargePackAnimation>();
    system.Register(*animation);
    // A second system of the same type and priority is refused.
    EXPECT_THROW(system.Register(*std::make_shared<LargePackAnimation>()), std::logic_error);
    const auto context = std::make_shared<BasicTransactionContext>();
    const Task<> many = Give("coin", 101, context);
    RunFor(0.9);
    // The delay of LargePackAnimation lasts 1 s, so at 0.9 s the source in the context must still
    // be pending.
    EXPECT_FALSE(context->GetAnimationSource(Named("coin")).HasEnded())
        << "Counters should wait for the feature's own animation";
    RunFor(0.2);
    EXPECT_TRUE(many.HasSucceeded());
    // Neither of the next two calls may raise plays: the first is not above 100, and the second
    // comes after Unregister.
    Give("coin", 100, context).Forget();
    system.Unregister(*animation);
    Give("coin", 101, context).Forget();
    EXPECT_EQ(animation->plays, 1);
}

TEST(FlyItemTest, ChoosesItsIconByPackTypeAndItsSwarmByName) {
    FlyItem item;
    // The key holds no item and still matches a pack of "a" with 5: only the type of the pack
    // counts. A type without an entry gives an empty string.
    item.IconIdByPackTypes = {{UnlimitedPack({}), "unlimited"}};
    EXPECT_EQ(item.GetIconIdByPackType(UnlimitedPack(ItemReference("a"), 5)), "unlimited");
    EXPECT_EQ(item.GetIconIdByPackType(ConsumablePack(ItemReference("a"), 5)), "");
    const auto own = std::make_shared<const SwarmConfig>();
    item.CustomSwarms["kite"] = own;
    EXPECT_EQ(item.GetCustomSwarm("kite"), own);
    // A name without an entry gives a null pointer.
    EXPECT_FALSE(item.GetCustomSwarm("swan"));
}

TEST_F(FliesTest, AmountDecidesHowManyItemsFly) {
    const FlyItem& item = container.Resolve<SwarmsConfig>().GetItem(ItemReference("anything"));
    // The amounts lie on both sides of each step: 1 gives 1 item, 2 to 4 give 2, 5 to 19 give 5,
    // and from 20 on it is 8. Within the loop, flies is the expected number and hides the
    // FlySystem of the fixture.
    for (const auto& [amount, flies] :
         std::map<int64_t, int>{{1, 1}, {2, 2}, {4, 2}, {5, 5}, {19, 5}, {20, 8}, {9999, 8}})
        EXPECT_EQ(item.GetLimit(amount), flies) << amount;
}

}  // namespace
