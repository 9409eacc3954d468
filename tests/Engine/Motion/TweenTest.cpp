/*
 * Exercises tweens and sequences by stepping the loop in fixed frames and comparing the animated
 * values with ones worked out by hand. The tests cover start values, timing, repetition, easing,
 * ways of ending early and the tasks through which coroutines wait for a tween. Most of them
 * animate the transform of the fixture's box, and some add further objects to show that ending one
 * target's tweens leaves others alone. The last test brings its own context, because it checks
 * what happens when that context goes away.
 */
#include "Engine/Motion/Tween.h"

#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

namespace {

class TweenTest : public testing::Test {
protected:
    Loop& loop = Current<Loop>();
    SceneObject& box = Current<Scene>().Create("Box");
    Transform& transform = box.GetTransform();

    // An eighth of a second has an exact binary form, so durations made of eighths end precisely
    // on a frame and many values can be compared with EXPECT_EQ.
    void Step(int frames, float seconds = 0.125f) {
        while (frames-- > 0) loop.Step(seconds);
    }
};

TEST_F(TweenTest, MovesFromTheCurrentValueExactlyToItsTargetInTime) {
    transform.SetLocalPosition({10, 0});
    // 0.3f has no exact binary form, so adding a computed distance to 10 could miss it by a
    // rounding error. The final comparison demands the target itself.
    const Tween tween = MoveTo(transform, {0.3f, 8}, 0.5f).Ease(Ease::Linear);
    const Task<> delay = Delay(0.5);
    Step(2);
    EXPECT_EQ(transform.LocalPosition().y, 4);
    EXPECT_FLOAT_EQ(tween.Remaining(), 0.25f);
    Step(2);
    EXPECT_TRUE(tween.GetTask().HasSucceeded());
    EXPECT_TRUE(delay.HasSucceeded());
    EXPECT_EQ(transform.LocalPosition(), (Vector2{0.3f, 8}));
}

TEST_F(TweenTest, ChangesEveryKindOfValue) {
    transform.UseRect();
    SceneObject& room = Current<Scene>().Create("Room");
    // The parent's offset of 100 tells world from local movement: the lamp must reach world x = 5,
    // not local x = 5.
    room.GetTransform().SetLocalPosition({100, 0});
    SceneObject& lamp = Current<Scene>().Create("Lamp", &room);
    auto& sprite = lamp.Add<SpriteRenderer>();
    auto& group = lamp.Add<CanvasGroup>();
    long count = 0;

    MoveXTo(lamp.GetTransform(), 5, 0.25f);
    MoveLocalYTo(lamp.GetTransform(), 7, 0.25f);
    ScaleTo(lamp.GetTransform(), 2, 0.25f);
    MoveAnchoredTo(transform, {1, 2}, 0.25f);
    ColourTo(sprite, {1, 0, 0, 1}, 0.125f);
    // The fade waits until the colour tween is over and then changes nothing but the alpha, so the
    // red stays.
    FadeTo(sprite, 0.5f, 0.125f).After(0.125f);
    FadeTo(group, 0.2f, 0.25f);
    Change(box, 10L, 20, 0.25f, [&](long value) { count = value; });
    Step(2);

    EXPECT_EQ(lamp.GetTransform().Position(), (Vector2{5, 7}));
    EXPECT_EQ(lamp.GetTransform().LocalScale(), (Vector2{2, 2}));
    EXPECT_EQ(transform.AnchoredPosition(), (Vector2{1, 2}));
    EXPECT_EQ(sprite.colour, (Colour{1, 0, 0, 0.5f}));
    EXPECT_EQ(group.Alpha, 0.2f);
    EXPECT_EQ(count, 20);
}

TEST_F(TweenTest, PathPassesThroughItsPointsAtConstantSpeed) {
    const Vector2 points[] = {{0, 0}, {4, 0}, {4, 4}, {0, 4}};
    transform.UseRect();
    // The path starts at the current position, so the first point is left out of the span.
    MoveAnchoredAlong(transform, std::span(points).subspan(1), 1).Ease(Ease::Linear);
    float length = 0, maxStep = 0, minDistance = 9;
    // 64 frames of 1/64 second add up to exactly the one second the path takes.
    for (int frame = 0; frame < 64; ++frame) {
        const Vector2 before = transform.AnchoredPosition();
        Step(1, 1.0f / 64);
        const float step = (transform.AnchoredPosition() - before).Length();
        length += step;
        maxStep = std::max(maxStep, step);
        minDistance = std::min(minDistance, (transform.AnchoredPosition() - points[2]).Length());
    }
    EXPECT_EQ(transform.AnchoredPosition(), points[3]);
    // Constant speed means that no frame covers much more than the average distance, here at most
    // 10 percent more.
    EXPECT_LT(maxStep, length / 64 * 1.1f);
    // Frames lie roughly 0.2 apart, so even the closest one may miss the point by about 0.1.
    EXPECT_LT(minDistance, 0.15f);
}

// One way of changing the same basic tween, with the positions it should produce frame by frame.
struct PlaybackCase {
    const char* name;
    std::function<Tween(Tween)> change;
    std::vector<float> values;  // after each eighth of a second
};

TEST_F(TweenTest, SupportsDelaysRepetitionsAndCurves) {
    // The unchanged tween goes from 0 to 4 in two frames. A repetition shows its start value on
    // the frame where the previous run ends, so 4 appears only after the last run, whereas going
    // back and forth does show the turning point. The curve has the last word over the target: its
    // 2 at half time gives 4 * 2 = 8, and its final 0 leaves the object at 0.
    const PlaybackCase cases[] = {
        {"once", [](Tween tween) { return tween; }, {2, 4, 4}},
        {"delayed", [](Tween tween) { return tween.After(0.125f); }, {0, 2, 4}},
        {"repeated", [](Tween tween) { return tween.Repeat(2); }, {2, 0, 2, 4, 4}},
        {"back and forth", [](Tween tween) { return tween.Yoyo(2); }, {2, 4, 2, 0, 0}},
        {"endlessly back and forth", [](Tween tween) { return tween.Yoyo(); }, {2, 4, 2, 0, 2, 4}},
        {"with a curve", [](Tween tween) { return tween.Ease(Curve{{0, 0}, {0.5f, 2}, {1, 0}}); }, {8, 0, 0}},
    };
    for (const auto& [name, change, values] : cases) {
        transform.SetLocalPosition({0, 0});
        const Tween tween = change(MoveXTo(transform, 4, 0.25f).Ease(Ease::Linear));
        for (const float value : values) {
            Step(1);
            EXPECT_EQ(transform.Position().x, value) << name;
        }
        // The endless case would otherwise keep moving the transform during the cases after it.
        tween.Kill();
    }
}

TEST_F(TweenTest, KillLeavesTheTargetInPlaceAndFinishMovesItToTheEnd) {
    bool hasEnded = false;
    const Tween killed = MoveXTo(transform, 4, 0.25f).Ease(Ease::Linear).Then([&] { hasEnded = true; });
    const Task<> wait = killed.GetTask();
    Step(1);
    killed.Kill();
    // A kill counts as success for those who wait, but it doesn't call the function given to Then.
    EXPECT_TRUE(wait.HasSucceeded());
    EXPECT_FALSE(hasEnded);
    Step(1);
    EXPECT_EQ(transform.Position().x, 2);

    const Tween finished = MoveXTo(transform, 4, 0.25f).Then([&] { hasEnded = true; });
    finished.Finish();
    EXPECT_TRUE(hasEnded);
    EXPECT_FALSE(finished.IsPlaying());
    EXPECT_EQ(transform.Position().x, 4);

    const Tween endless = MoveXTo(transform, 8, 0.25f).Yoyo();
    endless.Finish();
    // An endless tween has no last run, so Finish takes it to its target of 8 and not back to its
    // start.
    EXPECT_EQ(transform.Position().x, 8);
}

TEST_F(TweenTest, EndsWhenItsTargetIsDestroyed) {
    const Tween tween = MoveXTo(transform, 4, 0.25f).Yoyo();
    // This sequence moves another object but is bound to the box, so it must end with the box even
    // though its own target lives on.
    const Tween bound = Sequence().Append(MoveXTo(Current<Scene>().Create("Other").GetTransform(), 1, 1)).Of(box);
    const Task<> wait = WhenAll(tween.GetTask(), bound.GetTask());
    Step(1);
    EXPECT_FALSE(wait.HasEnded());
    box.Destroy();
    EXPECT_FALSE(tween.IsPlaying());
    Step(1);
    EXPECT_TRUE(wait.HasSucceeded());
}

TEST_F(TweenTest, TokenCancelsTheTweenAndItsWaits) {
    const CancelSource source;
    const Tween tween = MoveXTo(transform, 4, 0.25f).Until(source.Token());
    const Task<> wait = tween.GetTask();
    source.Cancel();
    // The wait is cancelled within the call to Cancel, before the loop takes another step.
    EXPECT_EQ(wait.Status(), TaskStatus::Canceled);
    Step(3);
    EXPECT_EQ(transform.Position().x, 0);
}

TEST_F(TweenTest, KillTweensAlsoFindsItsTargetInSequences) {
    SceneObject& other = Current<Scene>().Create("Other");
    auto& sprite = box.Add<SpriteRenderer>();
    const Tween fade = FadeTo(sprite, 0, 1);
    const Tween pair = Sequence().Append(MoveXTo(transform, 4, 0.25f)).Join(MoveXTo(other.GetTransform(), 4, 0.25f));
    const Task<> single = Sequence().Pause(1).Append(MoveYTo(transform, 4, 1)).GetTask();
    // Only tweens of this very transform end. The fade belongs to the sprite of the same object
    // and goes on, and the pair goes on moving the other object. The single sequence is still in
    // its pause, but with its one tween gone it ends at once.
    KillTweens(transform);
    EXPECT_TRUE(single.HasSucceeded());
    EXPECT_TRUE(fade.IsPlaying());
    Step(2);
    EXPECT_EQ(transform.Position(), (Vector2{0, 0}));
    EXPECT_EQ(other.GetTransform().Position().x, 4);
    MoveXTo(transform, 4, 0.25f);
    KillAllTweens();
    Step(2);
    EXPECT_EQ(transform.Position().x, 0);
}

TEST_F(TweenTest, SequencePlaysItsTweensInOrder) {
    std::vector<std::string> ends;
    const auto named = [&](Tween tween, const char* name) {
        // The name is captured by value because the callback runs long after this lambda has
        // returned; ends outlives the tweens and is captured by reference.
        return tween.Ease(Ease::Linear).Then([&ends, name] { ends.push_back(name); });
    };
    // Insert takes a time from the start of the sequence. "right" runs from 0 to 0.25, "large"
    // from 0 to 0.125, "up" from 0.25 to 0.375 and, after the pause, "further" from 0.375 to
    // 0.625. The last one thus sets the total length, and the callbacks arrive in the order of
    // these end times.
    const Tween sequence = Sequence()
                               .Append(named(MoveXTo(transform, 2, 0.25f), "right"))
                               .Join(named(ScaleTo(transform, 3, 0.125f), "large"))
                               .Pause(0.125f)
                               .Append(named(MoveXTo(transform, 6, 0.25f), "further"))
                               .Insert(0.25f, named(MoveYTo(transform, 2, 0.125f), "up"));
    EXPECT_FLOAT_EQ(sequence.Remaining(), 0.625f);
    Step(1);
    EXPECT_EQ(transform.Position(), (Vector2{1, 0}));
    Step(2);
    EXPECT_EQ(transform.Position(), (Vector2{2, 2}));
    Step(1);
    EXPECT_EQ(transform.Position(), (Vector2{4, 2}));
    EXPECT_TRUE(sequence.IsPlaying());
    Step(1);
    EXPECT_FALSE(sequence.IsPlaying());
    EXPECT_EQ(transform.Position(), (Vector2{6, 2}));
    EXPECT_THAT(ends, ElementsAre("large", "right", "up", "further"));
}

TEST_F(TweenTest, SequenceRepeatsFromItsStartAndAppliesItsEasing) {
    const auto build = [&] {
        return Sequence().Append(MoveXTo(transform, 2, 0.25f)).Append(MoveXTo(transform, 4, 0.25f));
    };
    const auto play = [&](Tween tween) {
        std::vector<float> positions;
        for (int frame = 0; frame < 8; ++frame) {
            Step(1);
            positions.push_back(transform.Position().x);
        }
        // The endless variant has to stop before the position is reset, or it would disturb the
        // next run.
        tween.Kill();
        transform.SetPosition({0, 0});
        return positions;
    };
    EXPECT_THAT(play(build().Ease(Ease::Linear).Repeat(2)), ElementsAre(1, 2, 3, 0, 1, 2, 3, 4));
    EXPECT_THAT(play(build().Ease(Ease::Linear).Yoyo()), ElementsAre(1, 2, 3, 4, 3, 2, 1, 0));

    // The easing applies to the time of the whole sequence. OutBack is already above 1 at half
    // time, and the tween inside must carry this overshoot past 10 instead of stopping there.
    Sequence().Insert(0, MoveXTo(transform, 10, 0.25f)).Ease(Ease::OutBack);
    Step(1);
    EXPECT_GT(transform.Position().x, 10);
}

Task<> Chain(Transform* transform) {
    co_await MoveXTo(*transform, 1, 0.125f);
    co_await MoveXTo(*transform, 2, 0.125f).Ease(Ease::OutBack);
    // The transform is used once more below, so this relies on the object outliving the call to
    // Destroy. The tween started on it must end instead of leaving the coroutine waiting.
    transform->Owner().Destroy();
    co_await MoveXTo(*transform, 3, 0.125f);
}

TEST_F(TweenTest, CoroutineMayDestroyTheTargetBetweenTweens) {
    const Task<> chain = Chain(&transform);
    Step(4);
    EXPECT_TRUE(chain.HasSucceeded());
}

TEST_F(TweenTest, FailingTweenDoesNotStopTheOthers) {
    const Tween failing = Change(box, 0.0f, 1, 1, [](float) { throw std::runtime_error("Simulated failure"); });
    const Tween other = MoveXTo(transform, 4, 0.125f);
    const Task<> wait = failing.GetTask();
    Step(1);
    // The exception from the setter ends up in the tween's task, and the other tween still moves
    // in the same step.
    EXPECT_EQ(wait.Status(), TaskStatus::Failed);
    EXPECT_THROW(wait.Result(), std::runtime_error);
    EXPECT_EQ(transform.Position().x, 4);
}

// The coroutine keeps its own copy of the pointer, so the use count shows whether it still exists,
// and the number shows whether it ever got past the wait.
Task<> AwaitAndHold(Tween tween, std::shared_ptr<int> resource) {
    co_await tween;
    ++*resource;
}

TEST(TweenEndTest, CoroutinesAwaitingATweenAreDestroyedWithTheContext) {
    const auto resource = std::make_shared<int>(0);
    {
        const Context ending;
        AwaitAndHold(MoveTo(Current<Scene>().Create("Box").GetTransform(), {1, 1}, 1), resource).Forget();
        EXPECT_EQ(resource.use_count(), 2);
    }
    // The coroutine is gone together with its copy, and the number is still 0 because it was
    // destroyed without being resumed.
    EXPECT_EQ(resource.use_count(), 1);
    EXPECT_EQ(*resource, 0);
}

}  // namespace
