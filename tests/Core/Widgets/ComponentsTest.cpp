/*
 * Checks small interface components by building objects from JSON, driving them with method calls,
 * taps or elapsed time, and reading back their text, size, position or activity. Most effects are
 * read after Step or RunFor, since components do much of their work while frames run. The button
 * and toggle tests first bind a fake audio manager in a container and then instantiate their
 * object with it, so that the sounds can be listed in order.
 */
#include "Core/Sound/FakeAudioManager.h"
#include "Core/Widgets/Components/BurstAnimator.h"
#include "Core/Widgets/Components/DynamicLayout.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Core/Widgets/Components/RequiredCounterView.h"
#include "Core/Widgets/Components/RichTextShapes.h"
#include "Core/Widgets/Components/Timer.h"
#include "Engine/Container/Container.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Interface/ScreenFixture.h"
#include "Engine/Interface/Toggle.h"

namespace Core {
namespace {

class ComponentsTest : public ScreenFixture {
protected:
    // The members are spliced in before the closing brace, so they must come without a trailing
    // comma. The fill starts 10 wide in a bar of 400.
    SceneObject& AddBar(const std::string& members) {
        return Add(R"({ "size": [400, 40], "components": { "ProgressBar": { "Fill": "#Fill", )" + members +
                   R"( } }, "children": [ { "name": "Fill", "size": [10, 40] } ] })");
    }
};

TEST_F(ComponentsTest, ProgressBarMovesSmoothlyToItsValue) {
    SceneObject& object = AddBar(R"("Value": 0.2, "Mode": "Speed", "Speed": 0.5)");
    const Transform& fill = object.Find("Fill")->GetTransform();
    ProgressBar& bar = *object.Get<ProgressBar>();
    EXPECT_FLOAT_EQ(fill.Size().x, 80);

    // At 0.5 per second the way from 0.2 to 0.7 takes one second, so after half of it the value is
    // 0.45 and the fill is 0.45 * 400 = 180 wide.
    const auto first = bar.UpdateValue(0.7f);
    RunFor(0.5);
    EXPECT_NEAR(fill.Size().x, 180, 1);
    EXPECT_FALSE(first.HasEnded());

    // The second argument is a duration. Value keeps the 1.5 as given, while the fill stops at the
    // width of the bar.
    const auto second = bar.UpdateValue(1.5f, 0.2f);  // replaces the first
    EXPECT_TRUE(first.HasEnded());
    RunFor(0.3);
    EXPECT_TRUE(second.HasEnded());
    EXPECT_EQ(bar.Value(), 1.5f);
    EXPECT_FLOAT_EQ(fill.Size().x, 400);

    bar.UpdateValue(0.1f, 0).Forget();
    Step();
    EXPECT_EQ(bar.Value(), 0.1f);
}

TEST_F(ComponentsTest, TimerReportsEverySecondOnce) {
    SceneObject& object = Add(R"({ "components": { "Label": {}, "Timer": {} } })");
    Timer& timer = *object.Get<Timer>();
    const Label& label = *object.Get<Label>();
    int64_t left = 3;
    int completed = 0;
    std::vector<std::string> shown;
    // The listener reads the label, so the timer has to write the text before it raises
    // TimerUpdate.
    const Handle updates = timer.TimerUpdate.Listen([&](Timer&) { shown.push_back(label.Text); });
    const Handle completions = timer.TimerComplete.Listen([&](Timer&) { ++completed; });

    timer.Countdown([&] { return left; }, [](int64_t seconds) { return fmt::format("{} s", seconds); });
    // The timer sees 3, 2, 1, 0, -1 and -2 for 0.1 seconds each. Below 0 neither an update nor a
    // second completion may follow.
    for (; left > -3; --left) RunFor(0.1);
    EXPECT_THAT(shown, ElementsAre("3 s", "2 s", "1 s", "0 s"));
    EXPECT_EQ(completed, 1);

    timer.SetIdle(90);
    Step();
    EXPECT_EQ(label.Text, Time::WidgetFormat(90));
    EXPECT_EQ(shown.size(), 4u);
}

TEST_F(ComponentsTest, AnimatedNumberEndsAtItsExactValue) {
    SceneObject& object = Add(R"({ "components": { "Label": {}, "BurstAnimator": { "UseNumberGroups": true } } })");
    BurstAnimator& number = *object.Get<BurstAnimator>();
    number.Initialize(1000);
    EXPECT_EQ(object.Get<Label>()->Text, "1 000");
    // A float rounds 123456789 to 123456792, so the last text has to be made from the integer
    // itself and not from an interpolated float.
    number.Animate(123456789, 0.5f);
    RunFor(0.2);
    EXPECT_GT(number.Remains(), 0.1f);
    EXPECT_NE(object.Get<Label>()->Text, "1 000");
    RunFor(0.5);
    EXPECT_EQ(number.Remains(), 0);
    EXPECT_EQ(object.Get<Label>()->Text, "123 456 789");
}

TEST_F(ComponentsTest, CounterColourShowsWhetherTheAmountIsEnough) {
    SceneObject& object = Add(R"({ "components": { "Label": {}, "RequiredCounterView": {
        "NotEnoughColor": "#FF0000", "EnoughColor": "#00FF00", "TotalColor": "#000000" } } })");
    RequiredCounterView& counter = *object.Get<RequiredCounterView>();
    counter.Setup(3, 5);
    EXPECT_EQ(object.Get<Label>()->Text, R"(<color="#FF0000FF">3</color><color="#000000FF">/5</color>)");
    EXPECT_EQ(object.Get<Label>()->CharacterCount(), 3u);
    // An amount equal to the required one already counts as enough.
    counter.SetCurrent(5);
    EXPECT_EQ(object.Get<Label>()->Text, R"(<color="#00FF00FF">5</color><color="#000000FF">/5</color>)");
}

TEST_F(ComponentsTest, ButtonPlaysSoundsAndPulsesOnlyWhileUsable) {
    // The container gets the fake from outside, so the fake is declared first and thereby outlives
    // it.
    FakeAudioManager audio;
    const auto container = Container::Create();
    container->BindExternal<IAudioManager>(audio);
    ContainerContext::Setup(container);
    SceneObject& object = Instantiate("interface/button-main", &canvas, container.get());
    const auto breathes = [&] {
        const Vector2 before = object.GetTransform().LocalScale();
        RunFor(0.2);
        return object.GetTransform().LocalScale() != before;
    };
    EXPECT_TRUE(breathes());
    Tap(540, 960);
    EXPECT_THAT(audio.played, ElementsAre("audio/button-press", "audio/button-release"));

    object.Get<Button>()->IsInteractable = false;
    // Gives a pulse still under way time to settle, so that breathes() doesn't mistake its end for
    // a new one.
    RunFor(0.5);
    Tap(540, 960);
    EXPECT_EQ(audio.played.size(), 2u);
    EXPECT_FALSE(breathes());
}

TEST_F(ComponentsTest, TogglePlaysASoundOnlyWhenTapped) {
    FakeAudioManager audio;
    const auto container = Container::Create();
    container->BindExternal<IAudioManager>(audio);
    ContainerContext::Setup(container);
    Toggle& toggle = *Instantiate("interface/toggle", &canvas, container.get()).Get<Toggle>();
    Tap(540, 960);
    Tap(540, 960);
    toggle.SetSilently(true);
    EXPECT_THAT(audio.played, ElementsAre("audio/toggle-1", "audio/toggle-2"));
}

TEST_F(ComponentsTest, DynamicLayoutFillsItsGroupsOneByOne) {
    SceneObject& object = Add(R"({ "active": false,
        "components": { "DynamicLayout": { "Groups": ["#One", "#Two"], "GroupSizeLimit": 3 } },
        "children": [ { "name": "One", "active": false }, { "name": "Two", "active": false } ] })");
    DynamicLayout& layout = *object.Get<DynamicLayout>();
    std::string rows;
    // With a limit of 3, the first six children fill One and then Two. After that the limit stops
    // nothing: the seventh child goes to One and the eighth to Two.
    for (int i = 0; i < 8; ++i) rows += layout.AddChild().Parent()->Name + " ";
    EXPECT_EQ(rows, "One One One Two Two Two One Two ");
    EXPECT_TRUE(object.Find("Two")->IsActive());
    layout.Clear();
    EXPECT_FALSE(object.IsActive());
    EXPECT_TRUE(object.Find("One")->Children().empty());
}

TEST_F(ComponentsTest, CurvedLayoutPlacesItsChildrenOnACurve) {
    SceneObject& line = Add(R"({ "size": [900, 300], "components": {
        "CurvedLayoutGroup": { "ItemAxis": [1, 0], "ItemSize": 100, "CurveOffset": [0, 10] } },
        "children": [ { "size": [50, 50] }, { "size": [50, 50] }, { "size": [50, 50] }, { "size": [50, 50] }, { "size": [50, 50] } ] })");
    Step();
    // ItemSize, not the children's own width of 50, sets the distance of 100 between them. For a
    // child n places from the middle the expected height is n * n - 9, which gives -9, -8 and -5.
    const Vector2 positions[] = {{-200, -5}, {-100, -8}, {0, -9}, {100, -8}, {200, -5}};
    for (size_t number = 0; number < 5; ++number)
        EXPECT_LT((line.Children()[number]->GetTransform().LocalPosition() - positions[number]).Length(), 0.01f);
}

TEST_F(ComponentsTest, AutoscaleShrinksAColumnUntilItFits) {
    SceneObject& column = Add(R"({ "size": [200, 300], "components": { "Autoscale": {} },
        "children": [ { "size": [200, 100] }, { "size": [200, 100] }, { "size": [200, 200] } ] })");
    // The heights add up to 400 in a column of 300, so the scale is 300 / 400 = 0.75 and the last
    // child ends at 200 * 0.75 = 150. Three frames also show that a scaled column isn't shrunk
    // again.
    for (int frame = 0; frame < 3; ++frame) Step();
    EXPECT_NEAR(column.Children()[2]->GetTransform().Size().y, 150, 0.01f);
    EXPECT_NEAR(column.Children()[2]->GetTransform().LocalScale().x, 0.75f, 0.0001f);
}

TEST_F(ComponentsTest, LabelGrowsWithItsTextUpToALimit) {
    const struct {
        const char* text;
        bool isCut;
    } cases[] = {{"Hi", false}, {"This is much longer than a bubble should be", true}};
    for (const auto& [text, isCut] : cases) {
        SceneObject& object = Add(R"({ "components": { "Label": { "Text": ")" + std::string(text) +
                                  R"(" }, "SizeFitter": { "MaxSize": [300, 0] } } })");
        Step();
        const Label& label = *object.Get<Label>();
        const Vector2 size = object.GetTransform().Size();
        EXPECT_FLOAT_EQ(size.x, isCut ? 300 : label.PreferredSize().x) << text;
        // The height is measured for the final width, because a text held to 300 may need more
        // lines. The 0 in MaxSize sets no limit on it.
        EXPECT_FLOAT_EQ(size.y, label.PreferredSize(size.x).y) << text;
    }
}

TEST_F(ComponentsTest, TextOnACircleIsHighestInTheMiddle) {
    SceneObject& object = Add(R"({ "size": [600, 100], "components": {
        "Label": { "Text": "ooooo" }, "RichTextCircleCurve": { "Radius": -400 } } })");
    const auto letters = object.Get<Label>()->Letters();
    ASSERT_EQ(letters.size(), 5u);
    // Corners 0 and 1 are the lower and upper end of a letter's left edge, and corner 3 is its
    // lower right one. The sign of x tells which way the letter leans.
    const auto leftEdge = [&](size_t letter) { return letters[letter].corners[1] - letters[letter].corners[0]; };
    EXPECT_NEAR(leftEdge(2).x, 0, 0.01f);
    EXPECT_LT(leftEdge(0).x, 0);  // leans to the left
    EXPECT_GT(leftEdge(4).x, 0);
    EXPECT_GT(letters[2].corners[0].y, letters[0].corners[3].y);

    object.Get<Label>()->Text = "oo";
    EXPECT_LT(object.Get<Label>()->Letters()[0].corners[1].x, object.Get<Label>()->Letters()[0].corners[0].x);

    auto& circle = *object.Get<RichTextCircleCurve>();
    // A radius of -100 at 180 degrees and one of 100 at 0 degrees both put the centre at (0, 100).
    // The sign that the radius had before the call decides which of the two is chosen.
    circle.SetCenter({0, 100});
    EXPECT_NEAR(circle.Angle(), 180, 0.01f);  // the radius keeps its sign
    EXPECT_EQ(circle.Radius(), -100);
    circle.SetRadius(5);
    circle.SetCenter({0, 100});
    EXPECT_NEAR(circle.Angle(), 0, 0.01f);
    EXPECT_NEAR(circle.Center().y, 100, 0.01f);
}

TEST_F(ComponentsTest, TextCanBeSkewedAndFollowACurve) {
    const auto letters = [&](const std::string& shape) {
        SceneObject& object =
            Add(R"({ "size": [600, 100], "components": { "Label": { "Text": "HHHHH" })" + shape + " } }");
        const auto span = object.Get<Label>()->Letters();
        return std::vector(span.begin(), span.end());
    };
    const auto straight = letters("");
    const auto leans = letters(R"(, "RichTextSkew": { "Angle": 45 })");
    const auto bends = letters(R"(, "RichTextCurve": { "Curve": [[0, 0], [0.5, 1], [1, 0]], "Scale": 40 })");
    const auto flat = letters(R"(, "RichTextCurve": { "Curve": 0 })");
    for (size_t letter = 0; letter < straight.size(); ++letter) {
        for (const size_t corner : {0, 1, 2, 3}) {
            const Vector2 before = straight[letter].corners[corner], after = leans[letter].corners[corner];
            // The tangent of 45 degrees is 1, so a corner 10 above the baseline moves 10 to the
            // right and one 3 below it moves 3 to the left.
            EXPECT_NEAR(after.x - before.x, before.y - straight[letter].baseline, 0.01f);
            EXPECT_EQ(after.y, before.y);
            EXPECT_NEAR((flat[letter].corners[corner] - before).Length(), 0, 0.01f);
        }
    }
    const auto lift = [&](size_t letter) { return bends[letter].corners[0].y - straight[letter].corners[0].y; };
    EXPECT_NEAR(lift(2), 40, 0.5f);
    EXPECT_LT(lift(0), lift(1));
    EXPECT_GT(bends[0].corners[3].y, bends[0].corners[0].y);  // rotated along the rising curve
}

TEST_F(ComponentsTest, ComponentsAdaptToTheAspectRatioOfTheScreen) {
    SceneObject& driven = Add(R"({ "components": { "AspectRatioDependent": {
        "Position": { "ValueA": [0, 0], "ValueB": [100, 40] },
        "Scale": { "ValueA": [1, 1], "ValueB": [3, 3], "Changed": [{ "#Changed.SetActive": true }] } } },
        "children": [ { "name": "Changed", "active": false } ] })");
    SceneObject& cover = Add(R"({ "position": [0, 0], "components": {
        "SpriteToCameraScaler": { "SpriteBounds": [2, 4] }, "SpriteRenderer": {} } })");
    // The part grows with the ratio of width to height and is held at both ends: 0.56 and 1.33
    // give 0, 1.83 gives 0.5, and 2.67 and 3.33 give 1.
    const struct {
        Vector2 screen;
        float part;
    } cases[] = {{{1080, 1920}, 0}, {{1200, 900}, 0}, {{1100, 600}, 0.5f}, {{2400, 900}, 1}, {{3000, 900}, 1}};
    for (const auto& [screen, part] : cases) {
        Current<Display>().SetSize(screen);
        driven.Find("Changed")->SetActive(false);
        // This has to be read before the step, while the scale is still that of the previous
        // screen. The scale goes from 1 to 2 to 3 on the third and fourth screens and stays at 3
        // on the fifth.
        const bool changes = driven.GetTransform().LocalScale().x != 1 + 2 * part;
        Step();
        EXPECT_NEAR(driven.GetTransform().LocalPosition().y, 40 * part, 0.01f);
        EXPECT_NEAR(driven.GetTransform().LocalScale().x, 1 + 2 * part, 0.01f);
        EXPECT_EQ(driven.Find("Changed")->IsActiveSelf(), changes);
        const Vector2 seen = camera.Get<Camera>()->ViewSize(),
                      covered = Vector2{2, 4} * cover.GetTransform().LocalScale();
        // The sprite covers the view with nothing to spare in one direction. A view of 9 by 16
        // would need the larger of 9 / 2 and 16 / 4, so a scale of 4.5, and 9 by 18 would be
        // covered.
        EXPECT_NEAR(std::min(covered.x / seen.x, covered.y / seen.y), 1, 0.001f);
    }
}

TEST_F(ComponentsTest, DependentActivitySwitchesOtherObjects) {
    SceneObject& root = Add(R"({ "children": [
        { "name": "Lamp", "active": false, "components": { "DependentActivity": { "Targets": ["#Light"] },
                                                           "DependentActivity#2": { "Targets": ["#Night"], "Invert": true } } },
        { "name": "Light" }, { "name": "Night" } ] })");
    // The first pass sets the state that Lamp already has, so Light, which is active in the JSON,
    // must be off without Lamp ever having been on.
    for (const bool isOn : {false, true, false}) {
        root.Find("Lamp")->SetActive(isOn);
        EXPECT_EQ(root.Find("Light")->IsActive(), isOn);
        EXPECT_EQ(root.Find("Night")->IsActive(), !isOn);
    }
}

TEST_F(ComponentsTest, PositionOffsetLerpMovesItsTargetPartOfTheWay) {
    SceneObject& object = Add(R"({ "components": { "PositionOffsetLerp": {
        "Target": "#Coin", "Offset": [200, -100], "Transition": 0.25 } }, "children": [ { "name": "Coin" } ] })");
    Step();
    // A quarter of (200, -100) is (50, -25).
    EXPECT_EQ(object.Find("Coin")->GetTransform().LocalPosition(), (Vector2{50, -25}));
}

}  // namespace
}  // namespace Core
