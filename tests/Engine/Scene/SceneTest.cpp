/*
 * Checks the life cycle of scene objects and components, links, searches, and the geometry of
 * transforms. Small components write each callback into the shared list of calls, which the
 * fixture empties before each test, and the tests compare that list with the expected order.
 * Destruction has two phases, and many tests depend on it: disabling, clearing links and
 * cancelling tasks happen at once, while OnDestroyed follows in the next step of the loop.
 */
#include "Engine/Scene/Scene.h"

#include "Support.h"

namespace {

std::vector<std::string> calls;

class Lamp final : public Component {
    DESCRIBED(Lamp)
public:
    void OnCreated() override { calls.push_back("created"); }
    void OnEnabled() override { calls.push_back("enabled"); }
    void OnDisabled() override { calls.push_back("disabled"); }
    void OnStart() override { calls.push_back("start"); }
    void OnUpdate() override { calls.push_back("update"); }
    void OnRectChanged() override { calls.push_back("resized"); }
    void OnDestroyed() override { calls.push_back("destroyed"); }

    Task<> Wait(Task<> task) {
        // The note is written whenever the coroutine's frame is unwound or destroyed, so it also
        // appears when the wait is cancelled. The entry after the wait would reveal that the
        // coroutine was resumed after all.
        const Finally note([] { calls.push_back("wait over"); });
        co_await task;
        calls.push_back("never");
    }
};
DESCRIBE(Lamp) { is.A<Component>(); }

class BrokenLamp final : public Component {
    DESCRIBED(BrokenLamp)
public:
    void OnDisabled() override { throw std::runtime_error("Simulated failure in OnDisabled"); }
    void OnDestroyed() override { throw std::runtime_error("Simulated failure in OnDestroyed"); }
};
DESCRIBE(BrokenLamp) { is.A<Component>(); }

// Asks for its own destruction again while it is already being destroyed.
class Fuse final : public Component {
    DESCRIBED(Fuse)
public:
    void OnDisabled() override { Destroy(); }
    void OnDestroyed() override { calls.push_back("burnt"); }
};
DESCRIBE(Fuse) { is.A<Component>(); }

class Switch final : public Component {
    DESCRIBED(Switch)
public:
    Link<Lamp> Bulb;
    // Following an empty link throws, which makes this update fail on purpose in the test of empty
    // links.
    void OnUpdate() override { Bulb->Owner().SetActive(true); }
};
DESCRIBE(Switch) {
    is.A<Component>();
    // The name given here is the one that appears in the message about an empty link.
    is.Stored<&Switch::Bulb>("Bulb");
}

class SceneTest : public testing::Test {
protected:
    SceneTest() { calls.clear(); }
    Scene& scene = Current<Scene>();
    SceneObject& room = scene.Create("Room");
};

TEST_F(SceneTest, CallsTheMethodsOfAComponentInOrder) {
    room.SetActive(false);
    Lamp& lamp = room.Add<Lamp>();
    // On an inactive object a component is created but neither enabled nor started. Even a step of
    // the loop changes nothing until the object becomes active.
    EXPECT_THAT(calls, ElementsAre("created"));
    Current<Loop>().Step(0);
    room.SetActive(true);
    Current<Loop>().Step(0);
    EXPECT_TRUE(lamp.IsActive());
    EXPECT_THAT(calls, ElementsAre("created", "enabled", "start", "update"));

    calls.clear();
    room.Destroy();
    // The component is disabled within the call to Destroy, whereas OnDestroyed waits for the next
    // step.
    EXPECT_THAT(calls, ElementsAre("disabled"));
    Current<Loop>().Step(0);
    EXPECT_THAT(calls, ElementsAre("disabled", "destroyed"));
}

TEST_F(SceneTest, ObjectsAreDestroyedEvenIfAComponentFails) {
    const LogLines log;
    room.Add<BrokenLamp>();
    room.Add<Lamp>();
    scene.Create("Table").Add<Lamp>();
    calls.clear();
    scene.Clear();
    Current<Loop>().Step(0);
    EXPECT_TRUE(scene.Roots().empty());
    // Both lamps get both calls although the component beside the first one throws in each of
    // them, and both are disabled before either is destroyed.
    EXPECT_THAT(calls, ElementsAre("disabled", "disabled", "destroyed", "destroyed"));
    EXPECT_EQ(log.errors.front(), "[Scene] BrokenLamp of Room failed");
}

TEST_F(SceneTest, EmptyLinkIsLoggedAndOtherComponentsKeepRunning) {
    const LogLines log;
    Switch& broken = scene.Create("Switch", &room).Add<Switch>();
    room.Add<Lamp>();
    Current<Loop>().Step(0);
    EXPECT_THAT(log.errors, ElementsAre("[Scene] Switch of Room/Switch failed",
                                        "The Lamp \"Bulb\" of Switch is missing: Room/Switch"));
    EXPECT_EQ(calls.back(), "update");

    // An object that existed once gives a different message from a link that was never set, so the
    // link is filled first and its object then destroyed.
    broken.Bulb = &scene.Create("Lamp").Add<Lamp>();
    broken.Bulb->Owner().Destroy();
    Current<Loop>().Step(0);
    EXPECT_EQ(log.errors.back(), "The Lamp \"Bulb\" of Switch was destroyed: Room/Switch");
    EXPECT_THROW(*Link<Lamp>(), std::logic_error);
}

TEST_F(SceneTest, NothingRunsBeforeASleepingTreeIsWoken) {
    SceneObject& table = scene.CreateAsleep("Table", &room);
    // Adding an active component below a sleeping object calls nothing, not even OnCreated. Wake
    // makes up for it, for the children as well.
    scene.Create("Lamp", &table).Add<Lamp>();
    EXPECT_TRUE(calls.empty());
    scene.Wake(table);
    EXPECT_THAT(calls, ElementsAre("created", "enabled"));
}

TEST_F(SceneTest, DestroyingAnObjectClearsLinksAndCancelsTasksAtOnce) {
    const Link<Lamp> lamp(&scene.Create("Lamp", &room).Add<Lamp>());
    const TaskSource<> source;
    const Task<> wait = lamp->Wait(source.GetTask());
    calls.clear();
    room.Destroy();
    EXPECT_FALSE(lamp);
    EXPECT_EQ(wait.Status(), TaskStatus::Canceled);
    // Completing the source after the cancellation must not resume the coroutine, or "never" would
    // join the list.
    source.TrySet();
    Current<Loop>().Step(0);
    EXPECT_THAT(calls, ElementsAre("disabled", "wait over", "destroyed"));
}

TEST_F(SceneTest, ChildrenAddedToADestroyedObjectAreDestroyedToo) {
    const TaskSource<> source;
    // The room is only marked at this point, so a child can still be added. Its lamp is created
    // but never enabled, and it goes in the next step together with the room.
    room.Destroy();
    const Task<> wait = scene.Create("Lamp", &room).Add<Lamp>().Wait(source.GetTask());
    Current<Loop>().Step(0);
    EXPECT_EQ(wait.Status(), TaskStatus::Canceled);
    EXPECT_THAT(calls, ElementsAre("created", "wait over", "destroyed"));
}

TEST_F(SceneTest, DestroyMayBeCalledAgainInOnDisabled) {
    room.Add<Fuse>().Destroy();
    Current<Loop>().Step(0);
    // A single entry shows that the nested call to Destroy didn't destroy the component twice.
    EXPECT_THAT(calls, ElementsAre("burnt"));
}

TEST_F(SceneTest, ClearSparesObjectsKeptAcrossLoads) {
    SceneObject& music = scene.Create("Music", &room);
    scene.KeepAcrossLoads(music);
    scene.Clear();
    ASSERT_EQ(scene.Roots().size(), 1u);
    // The kept object was a child of the room, which is cleared, so it must have become a root of
    // its own.
    EXPECT_EQ(scene.Roots()[0].get(), &music);
}

TEST_F(SceneTest, FindsComponentsInParentsAndChildren) {
    SceneObject& table = scene.Create("Table", &room);
    Lamp& lamp = scene.Create("Lamp", &table).Add<Lamp>();
    EXPECT_EQ(room.Find("Table/Lamp")->Get<Lamp>(), &lamp);
    // The search through the parents begins with the object itself.
    EXPECT_EQ(lamp.Owner().GetInParents<Lamp>(), &lamp);
    table.SetActive(false);
    EXPECT_EQ(room.GetInChildren<Lamp>(), nullptr);
    EXPECT_EQ(room.GetInChildren<Lamp>(IncludeInactive), &lamp);
}

void ExpectNear(Vector2 a, Vector2 b) {
    EXPECT_NEAR(a.x, b.x, 0.001f);
    EXPECT_NEAR(a.y, b.y, 0.001f);
}

TEST_F(SceneTest, ObjectKeepsItsWorldPositionWhenItsParentChanges) {
    room.GetTransform().SetLocalPosition({10, 0});
    room.GetTransform().SetLocalRotation(90);
    room.GetTransform().SetLocalScale(2);
    SceneObject& table = scene.Create("Table");
    Transform& transform = table.GetTransform();
    transform.SetPosition({10, 4});
    table.SetParent(&room);
    // The table lies 4 above the room. Turned back by 90 degrees this offset becomes (4, 0), and
    // the room's scale of 2 halves it to (2, 0).
    ExpectNear(transform.LocalPosition(), {2, 0});
    ExpectNear(transform.Position(), {10, 4});
    EXPECT_NEAR(transform.LocalRotation(), -90, 0.001f);
    // With false the local values are kept instead, so the former local position becomes the world
    // position.
    table.SetParent(nullptr, false);
    ExpectNear(transform.Position(), {2, 0});
}

TEST_F(SceneTest, RectangleFollowsItsAnchorsAndReportsItsNewSize) {
    Transform& outer = room.GetTransform();
    outer.UseRect();
    outer.SetSize({200, 100});
    SceneObject& bar = scene.Create("Bar", &room);
    bar.Add<Lamp>();
    Transform& inner = bar.GetTransform();
    inner.UseRect();
    // The margins are 10 and 30 along x and 20 and 0 along y, which leaves 200 - 40 = 160 by 100 -
    // 20 = 80. The outer rectangle begins at (-100, -50), so the first corner lies at (-90, -30).
    inner.Stretch(10, 20, 30, 0);
    EXPECT_EQ(inner.Size(), (Vector2{160, 80}));
    ExpectNear(inner.WorldCorners()[0], {-90, -30});
    // This step uses up the start and any pending size report, so that the list below shows just
    // the effects of the new size.
    Current<Loop>().Step(0);
    calls.clear();
    outer.SetSize({300, 100});
    // The size is up to date at once, but OnRectChanged follows in the next step, after OnUpdate.
    EXPECT_EQ(inner.Size(), (Vector2{260, 80}));
    Current<Loop>().Step(0);
    EXPECT_THAT(calls, ElementsAre("update", "resized"));
}

}  // namespace
