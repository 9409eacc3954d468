/*
 * Checks how objects fly along curved paths and how effects are played, followed, ended and
 * reused. The first tests sample a LerpAnimation directly at its midpoint, or let LerpTo move an
 * object while simulated time runs. The effect tests write small JSON assets, play them by key
 * through an EffectsManager, and look both at the returned handle and at the views left in the
 * scene. An ended effect has to disappear from the scene as well as report its completion.
 */
#include "Core/Widgets/Effects/Effects.h"

#include "Core/Widgets/Effects/LerpAnimation.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Container/Container.h"
#include "Engine/Device/Device.h"
#include "Engine/Device/Files.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Sprite.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

namespace {

// Without a parent the object becomes a root of the current scene. The scene holds it, and callers
// get a reference.
SceneObject& CreateObjectAt(Vector2 position, SceneObject* parent = nullptr) {
    SceneObject& object = Current<Scene>().Create("Thing", parent);
    object.GetTransform().SetPosition(position);
    return object;
}

// ---- Paths ---------------------------------------------------------------------------------------------------------

TEST(LerpAnimationTest, CurvesBendTheStraightPathInProportionToItsLength) {
    LerpAnimation animation;
    const auto middle = [&](Vector2 to, float variation = 0) {
        return animation.Sample({}, to, 0.5f, variation).Position;
    };
    EXPECT_EQ(middle({4, 0}), Vector2(2, 0));
    animation.Across = 0.5f;
    animation.OtherAcross = 0.0f;
    animation.Along = 0.25f;
    // Along and Across are multiplied by the length of the path. On the way to (4, 0) the midpoint
    // (2, 0) moves 0.25 * 4 = 1 ahead and 0.5 * 4 = 2 sideways, which gives (3, 2). The paths here
    // that go left or down bend to their right-hand side, the others to their left.
    const std::pair<Vector2, Vector2> ends[] = {{{4, 0}, {3, 2}},
                                                {{-4, 0}, {-3, 2}},
                                                {{2, 2}, {0.5f, 2.5f}},
                                                {{-2, 2}, {-0.5f, 2.5f}},
                                                {{2, -2}, {0.5f, -2.5f}}};
    for (const auto& [end, expected] : ends) EXPECT_EQ(middle(end), expected) << end.x << ", " << end.y;
    // A variation of 1 takes OtherAcross, here 0, in place of Across, so just the shift along the
    // path remains.
    EXPECT_EQ(middle({4, 0}, 1), Vector2(3, 0));
}

TEST(LerpAnimationTest, RotatesTheShorterWayOnlyIfEnabled) {
    SceneObject& target = CreateObjectAt({});
    target.GetTransform().SetRotation(10);
    LerpAnimation animation;
    // Plain interpolation goes the long way: halfway between 350 and 10 is 180.
    EXPECT_NEAR(animation.Sample({.Rotation = 350}, target, 0.5f).Rotation, 180, 0.001f);
    EXPECT_EQ(animation.Sample({.Position = {1, 1}}, target, 0.5f).Position, Vector2(0.5f, 0.5f));
    animation.MotionMode = MotionMode::Absolute;
    EXPECT_EQ(animation.Sample({.Position = {1, 1}}, target, 0.5f).Position, Vector2(1, 1))
        << "In absolute mode, the path should depend only on the curves";
    // The target's 10 now counts as 370, so halfway from 350 is 360.
    animation.UseNearestRotation = true;
    EXPECT_NEAR(animation.Sample({.Rotation = 350}, target, 0.5f).Rotation, 360, 0.001f);
}

TEST(LerpAnimationTest, FollowsAMovingTargetAndEndsExactlyThere) {
    SceneObject &object = CreateObjectAt({3, 0}), &target = CreateObjectAt({10, 0});
    object.Add<CanvasGroup>();
    const auto animation = std::make_shared<LerpAnimation>();
    animation->Scale = Ease::Linear;
    animation->Opacity = Curve{{0, 0, Ease::Linear}, {1, 0.5f, Ease::Linear}};
    animation->Speed = 1;
    const Tween flight = LerpTo(object, target, animation, 1);
    // The distance from 3 to 10 is 7, which takes 7 seconds at a speed of 1, and the last argument
    // adds a delay of 1 second.
    EXPECT_NEAR(flight.Remaining(), 8, 0.001f);
    RunFor(1 + 3.5);
    EXPECT_NEAR(object.GetTransform().Position().x, 6.5f, 0.1f);
    // The target moves in mid-flight, but the duration stays as planned: 4.5 + 3.6 seconds is just
    // past the 8 computed at the start.
    target.GetTransform().SetPosition({10, 5});
    RunFor(3.6);
    EXPECT_FALSE(flight.IsPlaying());
    EXPECT_EQ(object.GetTransform().Position(), Vector2(10, 5));
    EXPECT_EQ(object.GetTransform().LocalScale(), Vector2(1, 1));
    EXPECT_EQ(object.Get<CanvasGroup>()->Alpha, 0.5f);

    // The speed is in cells of the board, whose size on the screen is the same in the interface.
    SceneObject& canvas = CreateObjectAt({});
    canvas.GetTransform().UseRect();
    canvas.GetTransform().SetLocalScale(0.5f);
    // In a canvas scaled by 0.5, a distance of PixelsPerUnit on the screen is twice as many of the
    // canvas's own pixels. That makes two cells, so 2 seconds.
    EXPECT_EQ(LerpTo(CreateObjectAt({}, &canvas), Vector2{PixelsPerUnit, 0}, animation).Remaining(), 2);
}

TEST(LerpAnimationTest, WithoutAnAnimationNothingMoves) {
    const LogLines log;
    const Task<> move = LerpTo(CreateObjectAt({}), Vector2{1, 1}, nullptr).GetTask();
    RunFor(0.1);
    EXPECT_TRUE(move.HasSucceeded());
    EXPECT_THAT(log.others, ElementsAre("[Lerp Animator] Animation is not set!"));
}

// ---- Effects -------------------------------------------------------------------------------------------------------

class EffectsTest : public testing::Test {
protected:
    // The members below are initialised before this body runs, so the manager is made before the
    // assets are set. It must not need them until an effect is played.
    EffectsTest() {
        const auto folder = Current<DataFolder>().Path() / "assets";
        std::filesystem::create_directories(folder);
        WriteFileSafely(folder / "glow.json", R"({"components": {"EffectView": {"CompleteDuration": 0.5}}})");
        WriteFileSafely(folder / "flash.json", R"({"components": {"EffectView": {"Duration": 2}}})");
        WriteFileSafely(folder / "puff.json",
                        R"({"components": {"EffectView": {"OnlyOnce": true, "CompleteDuration": 0.5}}})");
        Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
    }
    // Finished effects must not turn up here, even if their views are kept for reuse.
    static std::vector<Vector2> EffectPositions() {
        std::vector<Vector2> positions;
        for (const auto& root : Current<Scene>().Roots()) {
            for (auto* view : root->GetAllInChildren<EffectView>())
                positions.push_back(view->GetTransform().Position());
        }
        return positions;
    }
    SceneObject& target = CreateObjectAt({1, 2});
    const std::shared_ptr<Container> container = Container::Create();
    const std::shared_ptr<EffectsManager> effects = container->Make<EffectsManager>();
};

TEST_F(EffectsTest, EffectFollowsItsTargetUntilCompleted) {
    const auto glow = effects->Play("glow", target);
    RunFor(10);
    EXPECT_THAT(EffectPositions(), ElementsAre(Vector2(1, 2)));
    target.GetTransform().SetPosition({5, 5});
    // No frame runs between the move to (5, 5) and this call, so Complete itself has to bring the
    // view to its target before letting go of it. The view then fades there for 0.5 seconds.
    const Task<> faded = glow->Complete();
    target.GetTransform().SetPosition({9, 9});
    RunFor(0.4);
    EXPECT_THAT(EffectPositions(), ElementsAre(Vector2(5, 5)));
    EXPECT_FALSE(glow->IsCompleted());
    RunFor(0.2);
    EXPECT_THAT(EffectPositions(), ElementsAre());
    EXPECT_TRUE(glow->IsCompleted() && faded.HasSucceeded() && glow->Completion().HasSucceeded());
}

TEST_F(EffectsTest, EffectWithOnlyOnceDoesNotFollowItsTarget) {
    const auto puff = effects->Play("puff", target);
    RunFor(0.1);
    target.GetTransform().SetPosition({5, 5});
    RunFor(0.1);
    // The half second of CompleteDuration keeps the view in the scene, so its position can still
    // be read right after this call.
    puff->Complete().Forget();
    EXPECT_THAT(EffectPositions(), ElementsAre(Vector2(1, 2)));
}

TEST_F(EffectsTest, ReusedEffectReturnsToItsOwnScale) {
    target.GetTransform().SetLocalScale(3);
    effects->Play("flash", target);
    RunFor(2.1);
    // The view of the first effect is free again after its 2 seconds. Reused without a target, it
    // must not keep the scale of 3 that the target had.
    effects->Play("flash", Vector2{7, 7});
    RunFor(0.1);
    const auto* flash = Current<Scene>().Roots().back()->Get<EffectView>();
    EXPECT_EQ(flash->GetTransform().Position(), Vector2(7, 7));
    EXPECT_EQ(flash->GetTransform().Scale(), Vector2(1, 1));
}

TEST_F(EffectsTest, EffectsEndOnTimeOrWhenStopped) {
    const auto flash = effects->Play("flash", target);
    RunFor(1.9);
    EXPECT_FALSE(flash->IsCompleted());
    RunFor(0.2);
    EXPECT_TRUE(flash->IsCompleted());

    const auto first = effects->Play("glow", target), second = effects->Play("glow", Vector2{});
    // Kill ends the effect at once, without its CompleteDuration, and spares the one with the same
    // key that was played at a position.
    effects->Kill("glow", target);
    EXPECT_TRUE(first->IsCompleted());
    EXPECT_FALSE(second->IsCompleted());
    effects->Clear();
    EXPECT_TRUE(second->IsCompleted());

    SceneObject& panel = CreateObjectAt({});
    const auto lost = effects->Play("glow", CreateObjectAt({}, &panel));
    RunFor(0.1);
    // Destroying a parent of the target ends the effect too, without waiting for another frame.
    panel.Destroy();
    EXPECT_TRUE(lost->IsCompleted());

    const CancelSource source;
    const auto cancelled = effects->Play("glow", target, source.Token());
    RunFor(0.1);
    source.Cancel();
    EXPECT_TRUE(cancelled->IsCompleted());
    EXPECT_THAT(EffectPositions(), ElementsAre());
}

TEST_F(EffectsTest, UnknownEffectCompletesAtOnce) {
    const LogLines log;
    const auto effect = effects->Play("nothing", target);
    EXPECT_TRUE(effect->IsCompleted());
    EXPECT_THAT(log.errors, ElementsAre("There's no registered effect with key nothing"));
    EXPECT_TRUE(effects->Play("", target)->IsCompleted()) << "An empty key should count as a completed effect";
    EXPECT_EQ(log.errors.size(), 1u);
    // The handle of a failed effect is a real object, so callers can go on using it without
    // checking for null.
    effect->SetTarget(Vector2{});
    EXPECT_TRUE(effect->Complete().HasSucceeded());
}

}  // namespace
