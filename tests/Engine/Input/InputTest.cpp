/*
 * Drives the input system with simulated touches, mouse moves and keys, and checks which objects
 * react. Calls on `input` queue up until a frame runs, so several of them before one Step() test
 * what happens within a single frame. Buttons append their names to `events`, which makes the
 * order of clicks visible. Several tests depend on the time between taps, because a quick repeated
 * tap must not press something that has just appeared.
 */
#include "Engine/Input/Input.h"

#include "../Interface/ScreenFixture.h"
#include "Engine/Input/Collider.h"
#include "Engine/Interface/ScrollView.h"

namespace {

class InputTest : public ScreenFixture {};

TEST_F(InputTest, TapClicksTheTopmostVisibleObject) {
    AddButton(R"({"name": "below", "at": [540, 600], "size": [400, 400], "components": {"Image": {}, "Button": {}}})");
    SceneObject& above = AddButton(R"({"name": "above", "at": [640, 600], "size": [200, 200],
        "components": {"Image": {}, "Button": {}, "CanvasGroup": {}},
        "children": [{"name": "Icon", "components": {"Image": {}}}]})")
                             .Owner();
    auto& group = *above.Get<CanvasGroup>();
    // Only "below" reaches this point: it spans 340 to 740 across, while "above" begins at 540.
    Tap(400, 600);
    Tap(640, 600);
    group.BlocksRaycasts = false;
    // Without this pause the next tap would count as a repeated one on an object that has just
    // become reachable, and would be ignored.
    RunFor(0.8);  // long enough for the player to see the change
    Tap(640, 600);
    group.BlocksRaycasts = true;
    // Unlike an object that does not block raycasts, one that is not interactable still stops the
    // tap, so neither button is clicked.
    group.IsInteractable = false;
    Tap(640, 600);
    Tap(100, 100);
    above.GetTransform().SetLocalScale(0);
    Tap(400, 600);
    EXPECT_THAT(events, ElementsAre("below", "above", "below", "below"))
        << "The last tap should pass through the object that has a scale of 0";
}

TEST_F(InputTest, HandlesAllTapsOfOneFrame) {
    AddButton(R"({"name": "a", "at": [100, 100], "components": {"Image": {}, "Button": {}}})");
    AddButton(R"({"name": "b", "at": [300, 100], "components": {"Image": {}, "Button": {}}})");
    // The second argument tells the fingers apart. Finger 1 goes down first but its click comes
    // last, because a click happens when the finger is lifted.
    input.Press(At(100, 100), 1);
    input.Tap(At(300, 100), 2);
    input.Tap(At(300, 100), 2);
    input.Lift(At(100, 100), 1);
    Step();
    EXPECT_THAT(events, ElementsAre("b", "b", "a"));
}

/// The player has not aimed at an object that has just appeared under their finger.
TEST_F(InputTest, RepeatedTapIgnoresObjectsThatJustAppeared) {
    AddButton(R"({"name": "below", "at": [400, 400], "size": [700, 300], "components": {"Image": {}, "Button": {}}})");
    Button& lid = AddButton(
        R"({"name": "lid", "at": [400, 400], "size": [300, 200], "components": {"Image": {}, "Button": {}}})");
    SceneObject& sheet =
        AddButton(
            R"({"name": "sheet", "at": [400, 400], "size": [300, 200], "components": {"Image": {}, "Button": {}}})")
            .Owner();
    sheet.SetActive(false);
    // AddButton() has already attached the listener that records the name, so "lid" is in `events`
    // although the click destroys the button.
    handles.push_back(lid.OnClick.Listen([&] { lid.Owner().Destroy(); }));
    // All three taps run in one frame. The first removes the lid, and the other two find "below"
    // newly uncovered and must be ignored.
    input.Tap(At(400, 400));
    input.Tap(At(400, 400));
    Tap(400, 400);
    RunFor(0.4);
    // A small shift of 20 and 10 pixels still counts as the same place, and 0.4 seconds as too
    // short a pause.
    Tap(420, 410);
    EXPECT_THAT(events, ElementsAre("lid"));
    Tap(700, 400);
    EXPECT_THAT(events, ElementsAre("lid", "below")) << "A tap at another point should not count as repeated";

    events.clear();
    RunFor(1);
    for (int taps = 0; taps < 3; ++taps) Tap(400, 400);
    EXPECT_EQ(events.size(), 3u) << "Repeated taps on an unchanged button should all count";
    // The sheet now covers the button that was just tapped, so the next tap has a new target and
    // is dropped. After 0.8 seconds without a tap it is accepted.
    sheet.SetActive(true);
    Tap(400, 400);
    EXPECT_EQ(events.size(), 3u);
    RunFor(0.8);
    Tap(400, 400);
    EXPECT_EQ(events.back(), "sheet");

    sheet.SetActive(false);
    RunFor(2);
    // The sheet has been visible for only 0.3 seconds, but the last tap is more than two seconds
    // old, so there is no series of taps to continue.
    sheet.SetActive(true);
    RunFor(0.3);
    Tap(400, 400);
    EXPECT_EQ(events.size(), 5u) << "A tap after two seconds without any should not count as repeated";
}

/// Input is disabled while a window opens, but the player may go on tapping without looking.
TEST_F(InputTest, TapsWhileInputIsDisabledAlsoCountAsRepeated) {
    SceneObject& sheet =
        AddButton(
            R"({"name": "sheet", "at": [400, 400], "size": [300, 200], "components": {"Image": {}, "Button": {}}})")
            .Owner();
    sheet.SetActive(false);
    Tap(400, 400);
    input.SetInterfaceEnabled(false);
    sheet.SetActive(true);
    // Each of these taps prolongs the series although input is disabled. The tap after the loop
    // comes about 1.2 seconds after the sheet appeared, yet only 0.3 after the previous tap, so it
    // is still ignored.
    for (int taps = 0; taps < 3; ++taps) {
        RunFor(0.3);
        Tap(400, 400);
    }
    input.SetInterfaceEnabled(true);
    RunFor(0.3);
    Tap(400, 400);
    EXPECT_THAT(events, testing::IsEmpty());
    RunFor(0.8);
    Tap(400, 400);
    EXPECT_THAT(events, ElementsAre("sheet")) << "A tap should count once the player has had time to see the sheet";
}

/// The finger moves a little between the taps: the first one is at a point where the new window has no button.
TEST_F(InputTest, RepeatedTapDoesNotPressANearbyButtonOfANewWindow) {
    // The button "pay" is centred at (400, 400) on the screen and begins at a height of 300. A tap
    // at 285 therefore misses it by 15 pixels, and one at 315 hits it.
    SceneObject& window = *AddButton(R"({
        "name": "window", "at": [400, 400], "size": [700, 700],
        "components": {"Canvas": {}, "GraphicRaycaster": {}, "Image": {}},
        "children": [{"name": "pay", "at": [350, 350], "size": [300, 200], "components": {"Image": {}, "Button": {}}}]
    })")
                               .Owner()
                               .Parent();
    window.SetActive(false);
    Tap(400, 285);
    window.SetActive(true);
    RunFor(0.2);
    Tap(400, 315);
    EXPECT_THAT(events, testing::IsEmpty());
    RunFor(0.8);
    // This tap lands on the window beside the button. The window has not changed since, so the
    // next tap counts although it follows at once and has another target.
    Tap(400, 285);
    Tap(400, 315);
    EXPECT_THAT(events, ElementsAre("pay")) << "A tap that just missed the button should not block the next one";
}

TEST_F(InputTest, NothingIsClickedAfterInputIsDisabled) {
    Button& button = AddButton(R"({"name": "a", "at": [100, 100], "components": {"Image": {}, "Button": {}}})");
    handles.push_back(button.OnClick.Listen([&] { input.SetInterfaceEnabled(false); }));
    input.Tap(At(100, 100), 1);  // disables input while this touch is still being handled
    input.Tap(At(100, 100), 2);
    input.Press(At(100, 100), 3);
    Step();
    // The position of a finger is still tracked while the interface is disabled.
    EXPECT_EQ(input.PressedAt(), At(100, 100));
    input.SetInterfaceEnabled(true);
    // This touch began while input was disabled, so lifting it after input is enabled again must
    // not click.
    input.Lift(At(100, 100), 3);
    Step();
    EXPECT_THAT(events, ElementsAre("a"));
}

TEST_F(InputTest, WorldObjectsAreHitThroughTheirOwnCamera) {
    auto& world = scene.Create("World camera").Add<Camera>();  // shows 10.8 x 19.2 units
    // Half the height of the view: 2 * 9.6 = 19.2 units, and 19.2 * 1080 / 1920 = 10.8 across.
    world.OrthographicSize = 9.6f;
    world.Depth = -1;
    world.GetTransform().SetPosition({100, 0});
    SceneObject &ball = scene.Create("Ball"), &box = scene.Create("Box");
    ball.Add<Collider>().IsRound = true;
    ball.GetTransform().SetPosition({102, 3});
    ball.GetTransform().SetLocalScale(2);
    box.Add<Collider>().Offset = {0, 1};
    box.GetTransform().SetPosition({98, 3});

    // The first point is 0.9 from the ball's centre. The second is 0.9 away on both axes, about
    // 1.27 in all, so a square would contain it but the circle does not. The box is hit around its
    // shifted centre (98, 4), and not at its own position (98, 3).
    const struct {
        Vector2 point;  // in world units
        const SceneObject* target;
    } cases[] = {{{102.9f, 3}, &ball}, {{102.9f, 3.9f}, nullptr}, {{98.4f, 4.4f}, &box}, {{98, 3}, nullptr}};
    for (const auto& [point, target] : cases)
        EXPECT_EQ(input.TargetAt(world.WorldToScreen(point)), target) << point.x << ' ' << point.y;

    // An image on the canvas wins over the ball behind it, even though it has no button.
    Add(R"({"name": "veil", "stretch": [0, 0, 0, 0], "components": {"Image": {}}})");
    EXPECT_EQ(input.TargetAt(world.WorldToScreen({102, 3}))->Name, "veil");
}

// Records its pointer calls in order, so a test can check the sequence and find surplus calls.
class Watcher final : public Component, public IPointerHoverHandler, public IPointerUpHandler {
    DESCRIBED(Watcher)
public:
    std::vector<std::string> calls;
    void OnPointerEnter(const PointerEvent&) override { calls.push_back("enter"); }
    void OnPointerExit(const PointerEvent&) override { calls.push_back("exit"); }
    void OnPointerUp(const PointerEvent&) override { calls.push_back("up"); }
};
DESCRIBE(Watcher) { is.A<Component>(); }

TEST_F(InputTest, NotifiesObjectsWhenAPointerEntersAndLeaves) {
    auto& watcher = *Add(R"({"name": "a", "at": [300, 300], "size": [200, 200],
        "components": {"Image": {}, "Watcher": {}},
        "children": [{"name": "Inner", "size": [50, 50], "components": {"Image": {}}}]})")
                         .Get<Watcher>();
    input.Move(At(300, 300), Input::Mouse);
    // The child belongs to the watcher, so moving between the two parts must cause neither an exit
    // nor an enter.
    input.Move(At(380, 380), Input::Mouse);  // from the inner part to the outer one
    input.Move(At(600, 600), Input::Mouse);
    input.Tap(At(300, 300), 1);
    Step();
    // The mouse causes the first enter and exit. The touch then causes its own three calls, since
    // a lifted finger no longer points at anything.
    EXPECT_THAT(watcher.calls, ElementsAre("enter", "exit", "enter", "up", "exit"));
}

TEST_F(InputTest, DragMovesTheListThatScrollsInItsDirection) {
    AddButton(R"({"name": "Outer", "at": [540, 500], "size": [400, 400],
        "components": {"RectMask": {}, "ScrollView": {"Content": "#Content"}},
        "children": [{"name": "Content", "from": [0, 0], "size": [400, 1000], "children": [{
            "name": "Inner", "from": [0, 0], "size": [400, 200],
            "components": {"ScrollView": {"Content": "#Content/Inner/Row", "IsVertical": false, "IsHorizontal": true}},
            "children": [{"name": "Row", "from": [0, 0], "size": [900, 200], "components": {"Image": {}, "Button": {}}}]
        }]}]})");
    const auto lists = canvas.GetAllInChildren<ScrollView>();
    // The finger starts on the inner list but moves 70 up and only 10 sideways, so the outer,
    // vertical list takes the drag. A position of 1 is the top, and scrolling down lowers it.
    Drag({500, 400}, {490, 330}, 4);
    EXPECT_LT(lists[0]->Position().y, 1);
    EXPECT_EQ(lists[1]->Position().x, 0);
    lists[0]->SetPosition({0, 1});
    // Now 100 sideways against 10 up: the inner list moves and the outer one must stay exactly at
    // its top.
    Drag({500, 350}, {400, 340}, 4);
    EXPECT_EQ(lists[0]->Position().y, 1);
    EXPECT_GT(lists[1]->Position().x, 0);
    EXPECT_TRUE(events.empty());
}

TEST_F(InputTest, ShiftReleasedInTheSameFrameStillCountsAsHeld) {
    using Key = Input::Key;
    for (const Key key : {Key::Shift, Key::S}) input.PressKey(key);
    // Both keys are up again before the frame runs. Shift must still look held during that frame,
    // or the S would be read without it, and must be up in the next.
    for (const Key key : {Key::S, Key::Shift}) input.ReleaseKey(key);
    Step();
    EXPECT_TRUE(input.WentDown(Key::S) && input.IsDown(Key::Shift));
    Step();
    EXPECT_FALSE(input.IsDown(Key::Shift));

    for (const Key key : {Key::Shift, Key::S}) input.PressKey(key);
    input.ReleaseKey(Key::Shift);
    input.PressKey(Key::Shift);
    Step();
    // The second frame matters: a release put off from the first one must not undo the newer
    // press.
    Step();
    EXPECT_TRUE(input.IsDown(Key::Shift))
        << "Shift should count as held if it was released and pressed again in one frame";
}

TEST_F(InputTest, KeysAndTextsKeepTheirOrderAndAHeldKeyRepeats) {
    using Key = Input::Key;
    input.Type("a");
    input.PressKey(Key::Backspace);
    input.PressKey(Key::Backspace);
    input.Type("b");
    Step();
    std::string strokes;
    // A stroke holds either a key or a text, and Strokes() keeps both kinds in one sequence.
    for (const auto& [key, text] : input.Strokes()) strokes += key == Key::Backspace ? "<" : text;
    EXPECT_EQ(strokes, "a<<b");
    EXPECT_TRUE(input.WentDown(Key::Backspace));
    // Pressing a key that was not released stands for the repeat of a held key: it adds a stroke,
    // but the key does not go down anew.
    input.PressKey(Key::Backspace);
    Step();
    EXPECT_FALSE(input.WentDown(Key::Backspace));
    EXPECT_EQ(input.Strokes().size(), 1u);
}

}  // namespace
