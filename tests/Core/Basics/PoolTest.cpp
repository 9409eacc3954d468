/*
 * Checks a pool that creates scene objects from JSON assets, takes them back with Despawn and
 * hands them out again. The fixture writes the assets and registers an Assets service for their
 * folder before any test spawns. A new instance is ready only after the loop has made a step,
 * while an idle one is returned at once; several tests rely on this difference. Links to scene
 * objects turn false once the object is destroyed.
 */
#include "Core/Basics/Pool/InstancePool.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Device/Device.h"
#include "Engine/Motion/Animator.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

namespace {

/// Records its position whenever it is enabled.
class Spark final : public Component {
    DESCRIBED(Spark)
public:
    std::vector<Vector2> seenAt;
    void OnEnabled() override { seenAt.push_back(GetTransform().Position()); }
};
DESCRIBE(Spark) { is.A<Component>(); }

class InstancePoolTest : public testing::Test {
protected:
    // The members parent and pool are initialised before this body runs, so the pool exists before
    // Assets is registered. The files must be in place by the first spawn.
    InstancePoolTest() {
        const auto folder = Current<DataFolder>().Path() / "assets";
        std::filesystem::create_directories(folder);
        // The position (1, 2) is the local one that a reused instance has to return to.
        WriteFileSafely(folder / "spark.json", R"({"name": "Spark", "position": [1, 2], "components": {"Spark": {}}})");
        WriteFileSafely(folder / "film.json",
                        R"({"name": "Film", "components": {"Animator": {"Controller": "reel"}}})");
        WriteFileSafely(
            folder / "reel.json",
            R"({"$type": "AnimatorController", "states": {"Play": {"parts": {"": {"x": [[0, 0], [2, 10]]}}}}})");
        Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
    }

    /// Spawns an instance. New ones need a frame until they are loaded.
    Link<SceneObject> Spawn(auto... pose) {
        const auto spawned = pool.Spawn("spark", &parent, pose...);
        // A step of zero seconds completes the loading without moving animations forward.
        Current<Loop>().Step(0);
        return spawned.Result();
    }

    SceneObject& parent = Current<Scene>().Create("Parent");
    InstancePool pool;
};

TEST_F(InstancePoolTest, ReusesTheLastReturnedInstanceAndResetsItsTransform) {
    const auto first = Spawn(), second = Spawn(Vector2{5, 6}, 90);
    EXPECT_EQ(first->Name, "Spark (1)");
    EXPECT_EQ(second->Name, "Spark (2)");
    pool.Despawn(first);
    pool.Despawn(second);
    // Returning an instance twice must not store it twice, or two later spawns would share it.
    pool.Despawn(second);
    EXPECT_FALSE(second->IsActive());

    SceneObject& other = Current<Scene>().Create("Other");
    other.GetTransform().SetPosition({10, 0});
    const Task<Link<SceneObject>> again = pool.Spawn("spark", &other);
    // No step is made before this check: a reused instance is available immediately.
    ASSERT_TRUE(again.HasSucceeded());
    EXPECT_EQ(again.Result(), second);
    EXPECT_EQ(second->Parent(), &other);
    EXPECT_EQ(second->GetTransform().LocalRotation(), 0);
    // One entry per use proves that the position is set before the object is enabled. The second
    // is the new parent's (10, 0) plus the asset's own (1, 2).
    EXPECT_THAT(second->Get<Spark>()->seenAt, ElementsAre(Vector2{5, 6}, Vector2{11, 2}));
    // The second instance is in use again, so the first is the only idle one. After it the pool is
    // empty and creates number 3.
    EXPECT_EQ(Spawn(), first);
    EXPECT_EQ(Spawn()->Name, "Spark (3)");
}

TEST_F(InstancePoolTest, AnimationsRestartWithEveryUse) {
    for (int use = 0; use < 2; ++use) {
        const auto spawned = pool.Spawn("film", &parent);
        Current<Loop>().Step(0);
        Current<Loop>().Step(1);
        const Link<SceneObject> film = spawned.Result();
        // The animation moves x from 0 to 10 within 2 seconds, so one second is half of it. The
        // second round gives 0.5 again only if reuse rewinds the animation.
        EXPECT_FLOAT_EQ(film->Get<Animator>()->NormalizedTime(), 0.5f);
        Current<Loop>().Step(2);
        EXPECT_FLOAT_EQ(film->GetTransform().LocalPosition().x, 10);
        pool.Despawn(film);
    }
}

TEST_F(InstancePoolTest, SkipsIdleInstancesThatWereDestroyed) {
    const auto lost = Spawn();
    pool.Despawn(lost);
    lost->Destroy();
    // The pool passes over the destroyed instance and creates a new one; the numbering continues.
    EXPECT_EQ(Spawn()->Name, "Spark (2)");
}

TEST_F(InstancePoolTest, AbandonedSpawnsLeaveNothingBehind) {
    const CancelSource cancel;
    // Three spawns are abandoned while loading: by a cancelled token, by a destroyed parent and by
    // destroying the pool. The step below lets the loading end, and none of them may leave an
    // object in the scene.
    const auto cancelled = pool.Spawn("spark", &parent, cancel.Token());
    cancel.Cancel();
    SceneObject& gone = Current<Scene>().Create("Gone");
    const auto orphan = pool.Spawn("spark", &gone);
    gone.Destroy();
    const auto late = pool.Spawn("spark", &parent);
    pool.Destroy();
    Current<Loop>().Step(0);
    // The last two calls come after the pool was destroyed; they also end with an empty link
    // instead of an exception.
    for (const auto& task : {cancelled, orphan, late, pool.Spawn("spark", &parent), pool.Spawn("", &parent)})
        EXPECT_FALSE(task.Result());
    EXPECT_TRUE(parent.Children().empty());
    EXPECT_EQ(Current<Scene>().Roots().size(), 1u);
}

TEST_F(InstancePoolTest, DestroysOnlyIdleInstancesAndForeignObjects) {
    const auto idle = Spawn(), out = Spawn();
    SceneObject& adopted = Current<Scene>().Create("Adopted", &parent);
    // An object made elsewhere can be given to the pool under a name and is then handed out like
    // an idle instance.
    pool.Insert("other", adopted);
    pool.Despawn(idle);
    // Destroys idle instances only. The one in use survives, can be returned afterwards and is
    // reused.
    pool.Clear("spark");
    EXPECT_FALSE(idle);
    pool.Despawn(out);
    EXPECT_EQ(Spawn(), out);
    EXPECT_EQ(pool.Spawn("other", nullptr).Result(), &adopted);

    const Link<SceneObject> stranger = &Current<Scene>().Create("Stranger");
    // The pool did not create this object, so it is destroyed instead of kept. Returning the dead
    // link again only logs a message.
    pool.Despawn(stranger);
    EXPECT_FALSE(stranger);
    const LogLines log;
    pool.Despawn(stranger);
    EXPECT_EQ(log.others.size(), 1u);
}

}  // namespace
