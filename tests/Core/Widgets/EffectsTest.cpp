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

SceneObject& CreateObjectAt(Vector2 position, SceneObject* parent = nullptr) {
    SceneObject& thing = Current<Scene>().Create("Thing", parent);
    thing.GetTransform().SetPosition(position);
    return thing;
}

// ---- Paths ---------------------------------------------------------------------------------------------------------

TEST(LerpAnimationTest, CurvesBendTheStraightPathInProportionToItsLength) {
    LerpAnimation way;
    const auto middle = [&](Vector2 to, float between = 0) { return way.Sample({}, to, 0.5f, between).Position; };
    EXPECT_EQ(middle({4, 0}), Vector2(2, 0));
    way.Across = 0.5f;
    way.OtherAcross = 0.0f;
    way.Along = 0.25f;
    const std::pair<Vector2, Vector2> ends[] = {{{4, 0}, {3, 2}},
                                                {{-4, 0}, {-3, 2}},
                                                {{2, 2}, {0.5f, 2.5f}},
                                                {{-2, 2}, {-0.5f, 2.5f}},
                                                {{2, -2}, {0.5f, -2.5f}}};
    for (const auto& [end, place] : ends) EXPECT_EQ(middle(end), place) << end.x << ", " << end.y;
    EXPECT_EQ(middle({4, 0}, 1), Vector2(3, 0));
}

TEST(LerpAnimationTest, RotatesTheShorterWayOnlyIfEnabled) {
    SceneObject& target = CreateObjectAt({});
    target.GetTransform().SetRotation(10);
    LerpAnimation way;
    EXPECT_NEAR(way.Sample({.Rotation = 350}, target, 0.5f).Rotation, 180, 0.001f);
    EXPECT_EQ(way.Sample({.Position = {1, 1}}, target, 0.5f).Position, Vector2(0.5f, 0.5f));
    way.MotionMode = MotionMode::Absolute;
    EXPECT_EQ(way.Sample({.Position = {1, 1}}, target, 0.5f).Position, Vector2(1, 1))
        << "In absolute mode, the path should depend only on the curves";
    way.UseNearestRotation = true;
    EXPECT_NEAR(way.Sample({.Rotation = 350}, target, 0.5f).Rotation, 360, 0.001f);
}

TEST(LerpAnimationTest, FollowsAMovingTargetAndEndsExactlyThere) {
    SceneObject &thing = CreateObjectAt({3, 0}), &target = CreateObjectAt({10, 0});
    thing.Add<CanvasGroup>();
    const auto way = std::make_shared<LerpAnimation>();
    way->Scale = Ease::Linear;
    way->Opacity = Curve{{0, 0, Ease::Linear}, {1, 0.5f, Ease::Linear}};
    way->Speed = 1;
    const Tween flight = LerpTo(thing, target, way, 1);
    EXPECT_NEAR(flight.Remaining(), 8, 0.001f);
    RunFor(1 + 3.5);
    EXPECT_NEAR(thing.GetTransform().Position().x, 6.5f, 0.1f);
    target.GetTransform().SetPosition({10, 5});
    RunFor(3.6);
    EXPECT_FALSE(flight.IsPlaying());
    EXPECT_EQ(thing.GetTransform().Position(), Vector2(10, 5));
    EXPECT_EQ(thing.GetTransform().LocalScale(), Vector2(1, 1));
    EXPECT_EQ(thing.Get<CanvasGroup>()->Alpha, 0.5f);

    // The speed is in cells of the board, whose size on the screen is the same in the interface.
    SceneObject& canvas = CreateObjectAt({});
    canvas.GetTransform().UseRect();
    canvas.GetTransform().SetLocalScale(0.5f);
    EXPECT_EQ(LerpTo(CreateObjectAt({}, &canvas), Vector2{PixelsPerUnit, 0}, way).Remaining(), 2);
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
    EffectsTest() {
        const auto folder = Current<DataFolder>().Path() / "assets";
        std::filesystem::create_directories(folder);
        WriteFileSafely(folder / "glow.json", R"({"components": {"EffectView": {"CompleteDuration": 0.5}}})");
        WriteFileSafely(folder / "flash.json", R"({"components": {"EffectView": {"Duration": 2}}})");
        WriteFileSafely(folder / "puff.json",
                        R"({"components": {"EffectView": {"OnlyOnce": true, "CompleteDuration": 0.5}}})");
        Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
    }
    static std::vector<Vector2> Seen() {
        std::vector<Vector2> places;
        for (const auto& root : Current<Scene>().Roots()) {
            for (auto* view : root->GetAllInChildren<EffectView>()) places.push_back(view->GetTransform().Position());
        }
        return places;
    }
    SceneObject& target = CreateObjectAt({1, 2});
    const std::shared_ptr<Container> container = Container::Create();
    const std::shared_ptr<EffectsManager> effects = container->Make<EffectsManager>();
};

TEST_F(EffectsTest, EffectFollowsItsTargetUntilCompleted) {
    const auto glow = effects->Play("glow", target);
    RunFor(10);
    EXPECT_THAT(Seen(), ElementsAre(Vector2(1, 2)));
    target.GetTransform().SetPosition({5, 5});
    const Task<> faded = glow->Complete();
    target.GetTransform().SetPosition({9, 9});
    RunFor(0.4);
    EXPECT_THAT(Seen(), ElementsAre(Vector2(5, 5)));
    EXPECT_FALSE(glow->IsCompleted());
    RunFor(0.2);
    EXPECT_THAT(Seen(), ElementsAre());
    EXPECT_TRUE(glow->IsCompleted() && faded.HasSucceeded() && glow->Completion().HasSucceeded());
}

TEST_F(EffectsTest, EffectWithOnlyOnceDoesNotFollowItsTarget) {
    const auto puff = effects->Play("puff", target);
    RunFor(0.1);
    target.GetTransform().SetPosition({5, 5});
    RunFor(0.1);
    puff->Complete().Forget();
    EXPECT_THAT(Seen(), ElementsAre(Vector2(1, 2)));
}

TEST_F(EffectsTest, ReusedEffectReturnsToItsOwnScale) {
    target.GetTransform().SetLocalScale(3);
    effects->Play("flash", target);
    RunFor(2.1);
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

    const auto here = effects->Play("glow", target), there = effects->Play("glow", Vector2{});
    effects->Kill("glow", target);
    EXPECT_TRUE(here->IsCompleted());
    EXPECT_FALSE(there->IsCompleted());
    effects->Clear();
    EXPECT_TRUE(there->IsCompleted());

    SceneObject& panel = CreateObjectAt({});
    const auto lost = effects->Play("glow", CreateObjectAt({}, &panel));
    RunFor(0.1);
    panel.Destroy();
    EXPECT_TRUE(lost->IsCompleted());

    const CancelSource source;
    const auto cancelled = effects->Play("glow", target, source.Token());
    RunFor(0.1);
    source.Cancel();
    EXPECT_TRUE(cancelled->IsCompleted());
    EXPECT_THAT(Seen(), ElementsAre());
}

TEST_F(EffectsTest, UnknownEffectCompletesAtOnce) {
    const LogLines log;
    const auto effect = effects->Play("nothing", target);
    EXPECT_TRUE(effect->IsCompleted());
    EXPECT_THAT(log.errors, ElementsAre("There's no registered effect with key nothing"));
    EXPECT_TRUE(effects->Play("", target)->IsCompleted()) << "An empty key should count as a completed effect";
    EXPECT_EQ(log.errors.size(), 1u);
    effect->SetTarget(Vector2{});
    EXPECT_TRUE(effect->Complete().HasSucceeded());
}

}  // namespace
