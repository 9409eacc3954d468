/*
 * Operates buttons, toggles, scroll views, sliders, text fields and dropdowns as a player would,
 * and checks their state and the calls they make. Each fixture builds its widget from a template
 * in member initialisers, which run before the constructor body attaches listeners. Taps and keys
 * take effect when a frame runs, so the place of each Step() decides what counts as simultaneous.
 * Tests with RunFor() wait for an animation or for movement to end. Listeners write into `events`,
 * where their order can be compared.
 */
#include "Engine/Graphics/Layout.h"
#include "Engine/Interface/Dropdown.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/Slider.h"
#include "Engine/Interface/TextInput.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Native/Native.h"
#include "ScreenFixture.h"

namespace {

class WidgetsTest : public ScreenFixture {};

class ButtonLookTest : public ScreenFixture {
protected:
    ButtonLookTest() {
        picture.sprite = normal;
        button.PressedSprite = pressed;
        button.DisabledSprite = disabled;
        Step();
    }
    static std::shared_ptr<const Sprite> MakeSprite() {
        // The three sprites have the same content, so the tests tell them apart only by pointer.
        return std::make_shared<Sprite>("", Vector2{10, 10}, Sprite::Border{});
    }

    const std::shared_ptr<const Sprite> normal = MakeSprite(), pressed = MakeSprite(), disabled = MakeSprite();
    // Must stay above `picture` and `label`: members are initialised in the order of their
    // declaration, and those two are found through the button.
    Button& button = AddButton(R"({"name": "a", "at": [100, 100], "size": [100, 100],
        "components": {"Image": {}, "Button": {"PressedScale": 0.5, "Content": "#Text", "PressedOffset": [0, -8],
                                               "Lettering": ["#Text"], "DisabledLettering": "#AD9478"}},
        "children": [{"name": "Text", "components": {"Label": {"Text": "Ok", "Shadow": "#000000"}}}]})");
    Image& picture = *button.Owner().Get<Image>();
    Label& label = *button.Owner().GetInChildren<Label>();
};

TEST_F(ButtonLookTest, LooksPressedOnlyWhileAFingerIsOnIt) {
    const float normalHeight = label.GetTransform().LocalPosition().y;
    const auto expectPressed = [&](bool isPressed, const char* when) {
        EXPECT_EQ(picture.sprite, isPressed ? pressed : normal) << when;
        // The template's PressedOffset lowers the content by 8.
        EXPECT_EQ(label.GetTransform().LocalPosition().y, isPressed ? normalHeight - 8 : normalHeight) << when;
    };
    input.Press(At(100, 100));
    Step();
    expectPressed(true, "finger on the button");
    EXPECT_EQ(button.GetTransform().LocalScale().x, 0.5f);
    RunFor(0.2);
    // The button ends at 150, so the finger is now well outside but still down. Moving back must
    // make the button look pressed again without a new press.
    input.Move(At(300, 100));
    Step();
    expectPressed(false, "finger moved off the button");
    input.Move(At(100, 100));
    Step();
    expectPressed(true, "finger moved back");
    // The finger is still on the button, so only the disabled input can end the pressed look here.
    input.SetInterfaceEnabled(false);
    RunFor(1);
    expectPressed(false, "input disabled");
    EXPECT_EQ(button.GetTransform().LocalScale().x, 1);
}

TEST_F(ButtonLookTest, TapWithinOneFrameIsStillVisible) {
    // Press and lift are handled in the same frame. The pressed sprite must outlast that frame or
    // the player would see no reaction, and it must be gone 0.2 seconds later.
    Tap(100, 100);
    EXPECT_EQ(picture.sprite, pressed);
    RunFor(0.2);
    EXPECT_EQ(picture.sprite, normal);
}

TEST_F(ButtonLookTest, KeepsASpriteThatItsClickHandlerSets) {
    const auto other = MakeSprite();
    // The handler runs while the pressed sprite is still shown. When the button later returns to
    // its normal look, it must not overwrite the new sprite.
    handles.push_back(button.OnClick.Listen([&] { picture.sprite = other; }));
    Tap(100, 100);
    RunFor(1);
    EXPECT_EQ(picture.sprite, other);
}

TEST_F(ButtonLookTest, LooksDisabledInADisabledCanvasGroup) {
    // The group is on the canvas and not on the button, so this also checks that the state of an
    // ancestor counts.
    auto& group = canvas.Add<CanvasGroup>();
    group.IsInteractable = false;
    Step();
    EXPECT_EQ(picture.sprite, disabled);
    EXPECT_EQ(label.colour, *button.DisabledLettering);
    EXPECT_FALSE(label.Shadow);
    Tap(100, 100);
    EXPECT_TRUE(events.empty());
    // Everything that the disabled look replaced has to come back: the sprite, the colour and the
    // shadow.
    group.IsInteractable = true;
    Step();
    EXPECT_EQ(picture.sprite, normal);
    EXPECT_EQ(label.colour, Colour{});
    EXPECT_TRUE(label.Shadow);
}

TEST_F(WidgetsTest, TogglesOfOneGroupSwitchEachOtherOff) {
    SceneObject& tabs = Add(R"({"name": "Tabs", "at": [540, 100], "components": {"ToggleGroup": {}}, "children": [
        {"name": "a", "at": [0, 0], "children": [{"name": "On"}],
         "components": {"Image": {}, "Toggle": {"Group": "#", "IsOn": true, "WhenOn": "#a/On"}}},
        {"name": "Page"},
        {"name": "b", "at": [300, 0], "components": {"Image": {}, "Toggle": {"Group": "#", "Page": "#Page"}}}]})");
    const SceneObject& page = *tabs.Find("Page");
    EXPECT_FALSE(page.IsActive());
    const auto toggles = tabs.GetAllInChildren<Toggle>();
    for (Toggle* toggle : toggles) {
        // Attached after the template is instantiated, so `events` holds only what the taps
        // change.
        handles.push_back(toggle->OnChanged.Listen(
            [this, toggle](bool isOn) { events.push_back(toggle->Owner().Name + (isOn ? " on" : " off")); }));
    }
    // Hits the centre of "b", which is 300 to the right of the upper left corner of Tabs at (490,
    // 50).
    Tap(790, 50);
    Tap(790, 50);  // the active toggle stays on
    // The old toggle reports first, so a listener does not see two toggles on at once.
    EXPECT_THAT(events, ElementsAre("a off", "b on"));
    EXPECT_EQ(tabs.Get<ToggleGroup>()->Chosen(), toggles[1]);
    EXPECT_FALSE(tabs.Find("a/On")->IsActive());
    EXPECT_TRUE(page.IsActive());
    // With this set, tapping the active toggle switches it off and leaves the group without a
    // choice.
    tabs.Get<ToggleGroup>()->AllowsNone = true;
    Tap(790, 50);
    EXPECT_EQ(tabs.Get<ToggleGroup>()->Chosen(), nullptr);
}

class ScrollViewTest : public ScreenFixture {
protected:
    // The view covers heights 300 to 700 on the screen and shows 400 of 2000 units, so the
    // position runs from 1 at the top to 0 after 1600 units. The row is centred at a height of
    // 600.
    Button& row = AddButton(R"({"name": "list", "at": [540, 500], "size": [400, 400],
        "components": {"RectMask": {}, "ScrollView": {"Content": "#Content"}},
        "children": [{"name": "Content", "from": [0, 0], "size": [400, 2000], "components": {"Image": {}},
            "children": [{"name": "row", "at": [200, 300], "size": [400, 100], "components": {"Image": {}, "Button": {}}}]
        }]})");
    ScrollView& list = *row.Owner().GetInParents<ScrollView>();
};

TEST_F(ScrollViewTest, DragScrollsWithoutClickingButtons) {
    EXPECT_EQ(list.Position().y, 1);
    // Starts on the row, yet must not click it. The finger moves 160 up, and 1 - 160 / 1600 = 0.9.
    Drag({540, 600}, {540, 440}, 20);
    EXPECT_TRUE(events.empty());
    EXPECT_NEAR(list.Position().y, 0.9f, 0.01f);
    list.SetPosition({0, 1});
    Tap(540, 750);  // outside the view, although the content extends there
    Tap(540, 600);
    EXPECT_THAT(events, ElementsAre("row"));
}

TEST_F(ScrollViewTest, SpringsBackFromBeyondItsEndWithoutOscillating) {
    // Pulls the content down although it is at its top, so the position exceeds 1.
    Drag({540, 400}, {540, 640}, 10);
    EXPECT_GT(list.Position().y, 1.05f);
    // Starts above any position expected here, so the first frame replaces it. The lowest value
    // reveals a swing past the end that the final position alone would not show.
    float lowest = 2;
    for (int frame = 0; frame < 60; ++frame) {
        Step();
        lowest = std::min(lowest, list.Position().y);
    }
    EXPECT_NEAR(lowest, 1, 0.0005f);
    EXPECT_NEAR(list.Position().y, 1, 0.00001f);
}

TEST_F(ScrollViewTest, SpringsBackAfterBeingHiddenDuringADrag) {
    // Done by hand because Drag() lifts the finger at its end, and here the list has to disappear
    // while it is still held.
    input.Press(At(540, 400));
    for (const float y : {500.0f, 640.0f}) {
        input.Move(At(540, y));
        Step();
    }
    EXPECT_GT(list.Position().y, 1.05f);
    list.Owner().SetActive(false);
    // The list is hidden when the finger goes up, so it must not rely on seeing the lift to end
    // the drag.
    input.Lift(At(540, 640));
    Step();
    list.Owner().SetActive(true);
    RunFor(1);
    EXPECT_NEAR(list.Position().y, 1, 0.00001f);
}

TEST_F(ScrollViewTest, DoesNotMoveWhenItIsShownAgain) {
    // Fast enough to leave the list moving after the finger is lifted. Hiding it must discard that
    // speed.
    Drag({540, 650}, {540, 550}, 3);
    list.Owner().SetActive(false);
    list.SettlesOnPages = true;
    list.Owner().SetActive(true);
    const float before = list.Position().y;
    RunFor(0.5);
    EXPECT_EQ(list.Position().y, before) << "The list should not keep scrolling after it was hidden";

    input.Press(At(540, 600));
    for (const float y : {560.0f, 520.0f}) {
        input.Move(At(540, y));
        Step();
    }
    // No frame runs between hiding and showing, so the list must notice the interrupted drag
    // without one.
    list.Owner().SetActive(false);
    input.Lift(At(540, 520));
    list.Owner().SetActive(true);
    RunFor(1);
    // The row's centre is 300 below the top of the content and the middle of the view is at 200,
    // so the list has to scroll by 100 of its 1600 units.
    EXPECT_NEAR(list.Position().y, 1 - 100.0f / 1600, 0.001f) << "A page should be in the middle";
}

TEST_F(ScrollViewTest, KeepsScrollingAfterADragUntilTapped) {
    Drag({540, 650}, {540, 550}, 3);
    const float released = list.Position().y;
    RunFor(0.1);
    const float caught = list.Position().y;
    // The list has moved on by more than 0.05 * 1600 = 80 units since the finger was lifted.
    EXPECT_LT(caught, released - 0.05f);
    // A tap on a moving list only stops it. It must not also click what happens to be under the
    // finger.
    Tap(540, 500);
    RunFor(0.5);
    EXPECT_NEAR(list.Position().y, caught, 0.02f);
    EXPECT_TRUE(events.empty());
}

TEST_F(WidgetsTest, SliderFollowsTheFinger) {
    Slider& slider = *Add(R"({"name": "s", "at": [540, 500], "size": [400, 50],
        "components": {"Image": {}, "Slider": {"Max": 10, "IsWhole": true, "Fill": "#Fill", "Knob": "#Knob"}},
        "children": [{"name": "Fill", "from": [0, 0], "size": [0, 50]},
                     {"name": "Knob", "at": [0, 25], "size": [60, 60]}]})")
                          .Get<Slider>();
    Drag({400, 500}, {640, 500}, 5);
    // The slider begins at 340, so the finger ends at (640 - 340) / 400 = 0.75 of its length. That
    // is 7.5 out of 10, rounded to 8.
    EXPECT_EQ(slider.Value(), 8);
    // No frame runs before the checks, so the parts must follow the new size at once. The fill
    // becomes 0.8 * 200 = 160 wide, and the knob is at 160 - 100 = 60 from the middle with its own
    // width unchanged.
    slider.GetTransform().SetSize({200, 50});
    EXPECT_EQ(slider.Fill->GetTransform().Size().x, 160);
    EXPECT_EQ(slider.Knob->GetTransform().LocalPosition().x, 60);
    EXPECT_EQ(slider.Knob->GetTransform().Size().x, 60);
}

// Puts two lines on the clipboard, so that pasting into a field of one line can be tested.
struct CopiedLines final : Native {
    std::string Clipboard() const override { return "1\n2"; }
};

class TextInputTest : public ScreenFixture {
protected:
    TextInputTest() {
        // A change is recorded as the bare text, while submitting and ending have a prefix, so one
        // list shows the order of all three.
        handles.push_back(field.OnChanged.Listen([this](const std::string& text) { events.push_back(text); }));
        handles.push_back(
            field.OnSubmit.Listen([this](const std::string& text) { events.push_back("submit " + text); }));
        handles.push_back(field.OnEndEdit.Listen([this](const std::string& text) { events.push_back("end " + text); }));
    }
    TextInput& field = *Add(R"({"name": "n", "at": [540, 500], "size": [400, 90],
        "components": {"Image": {}, "TextInput": {"Text": "#Text", "Caret": "#Caret", "MaxCharacters": 5, "Value": "a"}},
        "children": [
            {"name": "Text", "stretch": [0, 0, 0, 0],
             "components": {"Label": {"Alignment": [0, 0.5], "Wraps": false, "MinScale": 1}}},
            {"name": "Caret", "size": [4, 50]}]})")
                            .Get<TextInput>();
};

TEST_F(TextInputTest, AcceptsTypedTextOnlyWhileEditing) {
    using Key = Input::Key;
    // Queued before the tap in the same frame, and dropped because the field is not being edited
    // yet.
    input.Type("ignored");
    Tap(700, 500);
    EXPECT_TRUE(input.KeyboardArea());
    // The field already holds "a" and takes five characters, so the last three are cut off.
    // Letters outside ASCII count as one each, although they take several bytes.
    input.Type("é<б>def");
    // Moves the caret in front of the closing bracket, so Backspace deletes the Cyrillic letter
    // and the 7 takes its place.
    input.PressKey(Key::Left);
    input.PressKey(Key::Backspace);
    input.Type("7");
    Step();
    input.PressKey(Key::Enter);
    Step();
    // All keys of the first frame cause a single change. Enter submits before editing ends.
    EXPECT_THAT(events, ElementsAre("aé<7>", "submit aé<7>", "end aé<7>"));
    // The brackets must be shown as plain characters. If the label read them as markup, it would
    // count fewer than five.
    EXPECT_EQ(field.Text->CharacterCount(), 5u);
    EXPECT_FALSE(input.KeyboardArea());
}

TEST_F(TextInputTest, ValidatorDecidesWhichCharactersAreInsertedAndWhere) {
    // Has to be in place before the Paste key is handled.
    Context::Get().Set<Native>(std::make_shared<CopiedLines>());
    // Refuses every "1" and puts other characters at the very front, moving the caret along with
    // the text.
    field.Validator = [](std::u32string& text, size_t& caret, char32_t added) {
        if (added != '1') text.insert(0, 1, added), ++caret;
    };
    field.BeginEdit();
    Step();
    input.PressKey(Input::Key::Paste);
    input.Type("1x");
    Step();
    // From "a", the pasted 1 is refused and the 2 goes in front, giving "2a". Then the typed 1 is
    // refused and the x goes in front. The line break of the clipboard must not reach the
    // validator, which would insert it.
    EXPECT_EQ(field.Value(), "x2a");
}

TEST_F(TextInputTest, BackKeyOnlyEndsEditing) {
    field.BeginEdit();
    Step();
    input.PressKey(Input::Key::Back);
    Step();
    // The field uses up the key, so other code does not also react to it, for example by closing a
    // window.
    EXPECT_FALSE(input.WentDown(Input::Key::Back));
    EXPECT_FALSE(field.IsEditing());
    // Without the release, the second press would count as the repeat of a held key.
    input.ReleaseKey(Input::Key::Back);
    input.PressKey(Input::Key::Back);
    Step();
    EXPECT_TRUE(input.WentDown(Input::Key::Back));
}

TEST_F(TextInputTest, LongTextScrollsToKeepTheCaretVisible) {
    // Longer than MaxCharacters, and kept whole: a text set by code is not cut as typed text is.
    field.SetSilently("A very long text that does not fit into its field by any means");
    const Transform& text = field.Text->GetTransform();
    EXPECT_EQ(text.AnchoredPosition().x, 0);
    field.BeginEdit();
    EXPECT_LT(text.AnchoredPosition().x, -200);
    // The field is 400 wide, so 200 from its middle is the right edge. Editing starts with the
    // caret at the end of the text.
    EXPECT_NEAR(field.Caret->GetTransform().LocalPosition().x, 200, 5);
    field.EndEdit();
    EXPECT_EQ(text.AnchoredPosition().x, 0);
}

TEST_F(TextInputTest, EditingStartsWithTheWholeNumberSelected) {
    using Key = Input::Key;
    using Keys = std::vector<Key>;
    field.SelectsAll = true;
    // Typing replaces the selected "50". The first Backspace deletes all of it and the next two
    // find nothing to delete. End and Home drop the selection first, so Backspace then removes
    // only the 0, and a 3 typed after Home goes in front. Without any typing the old number stays.
    for (const auto& [keys, typed, result] : std::vector<std::tuple<Keys, const char*, const char*>>{
             {{}, "3", "3"},
             {{Key::Backspace, Key::Backspace, Key::Backspace}, "300", "300"},
             {{Key::Delete}, "3", "3"},
             {{Key::End, Key::Backspace}, "3", "53"},
             {{Key::Home}, "3", "350"},
             {{}, "", "50"}}) {
        field.SetSilently("50");
        Tap(345, 500);  // left of the first digit
        // The caret object also marks the selection by growing to its width.
        EXPECT_GT(field.Caret->GetTransform().Size().x, 20)
            << "The whole number should be selected when editing starts";
        for (const Key key : keys) input.PressKey(key);
        input.Type(typed);
        // Ends editing, so that the tap of the next case starts it again.
        input.PressKey(Key::Enter);
        Step();
        EXPECT_EQ(field.Value(), result);
    }
    field.BeginEdit();
    Step();
    input.PressKey(Key::End);
    Step();
    // With the selection gone, the caret has the width from its template again.
    EXPECT_EQ(field.Caret->GetTransform().Size().x, 4);
}

TEST_F(TextInputTest, EditingEndsBeforeAnotherButtonIsClicked) {
    AddButton(R"({"name": "b", "at": [540, 800], "size": [100, 90], "components": {"Image": {}, "Button": {}}})");
    field.BeginEdit();
    Step();
    input.Type("b");
    Tap(540, 800);
    // The typed letter and the tap share a frame. The field must report its final text first, so
    // that the click handler finds the new value.
    EXPECT_THAT(events, ElementsAre("ab", "end ab", "b"));
}

/// Follows the order of the scene tree, and skips fields that are covered or disabled.
TEST_F(TextInputTest, TabMovesToTheNextUsableField) {
    const auto add = [this](const std::string& position, const char* parts = "") -> TextInput& {
        return *Add(R"({"name": "line", "at": )" + position + R"(, "size": [400, 90],
            "components": {"Image": {}, "TextInput": {)" +
                    parts + "}}}")
                    .Get<TextInput>();
    };
    add("[540, 700]", R"("IsInteractable": false)");
    // Usable in itself, but the image added next lies exactly on top of it.
    add("[540, 900]");
    Add(R"({"name": "cover", "at": [540, 900], "size": [400, 90], "components": {"Image": {}}})");
    TextInput &second = add("[540, 1100]"), &third = add("[540, 1300]");
    Step();
    field.BeginEdit();
    Step();
    const auto press = [this] {
        input.PressKey(Input::Key::Tab);
        // Released at once, so that the next call is a new press and not the repeat of a held key.
        input.ReleaseKey(Input::Key::Tab);
    };
    input.Type("b");
    press();
    input.Type("c");
    press();
    input.Type("d");
    Step();
    // "ab" stays in the first field, "c" goes to the second and "d" to the third.
    EXPECT_EQ(field.Value() + second.Value() + third.Value(), "abcd")
        << "Texts typed before and after Tab in one frame should go to different fields";
    EXPECT_TRUE(third.IsEditing() && !second.IsEditing());
    // From the last usable field Tab wraps around to the first, and with Shift the first wraps
    // back to the last.
    press();
    Step();
    EXPECT_TRUE(field.IsEditing());
    input.PressKey(Input::Key::Shift);
    press();
    Step();
    EXPECT_TRUE(third.IsEditing());
}

class DropdownTest : public ScreenFixture {
protected:
    DropdownTest() {
        handles.push_back(dropdown.OnChanged.Listen([this](int value) { events.push_back(std::to_string(value)); }));
        // The rows are made from this template, which has to be set before the list is opened.
        dropdown.Row = std::make_shared<Template>(JsonTree::parse(
            R"({"name": "Row", "size": [300, 60], "components": {"Image": {}, "Button": {}, "Label": {}}})"));
    }
    // The mask is no larger than the dropdown, so the list, which starts 10 below it, would be cut
    // away entirely if it stayed inside when open.
    Dropdown& dropdown = *Add(R"({
        "name": "Masked", "at": [540, 500], "size": [300, 100], "components": {"RectMask": {}},
        "children": [{
            "name": "d", "size": [300, 100],
            "components": {"Image": {}, "Dropdown": {"Options": ["a", "b", "c"], "List": "#d/List", "Rows": "#d/List/Rows"}},
            "children": [{
                "name": "List", "from": [0, 110], "size": [300, 400], "pivot": [0.5, 1], "components": {"Image": {}},
                "children": [{"name": "Rows", "from": [0, 0], "size": [300, 0], "pivot": [0.5, 1],
                              "components": {"StackLayout": {"IsVertical": true}, "SizeFitter": {"Width": false}}}]
            }]
        }]})")
                              .GetInChildren<Dropdown>();
};

TEST_F(DropdownTest, OpensItsListInFrontOfOtherObjects) {
    AddButton(
        R"({"name": "beneath", "at": [540, 700], "size": [300, 100], "components": {"Image": {}, "Button": {}}})");
    Tap(540, 500);
    // The list shrinks from the 400 of its template to fit three rows of 60.
    EXPECT_EQ(dropdown.List->GetTransform().Size().y, 180);
    // The list starts at 450 + 110 = 560, so its rows begin at 560, 620 and 680. The button
    // beneath covers this point too and must not be clicked.
    Tap(540, 690);  // on the third row, which begins at 680
    EXPECT_THAT(events, ElementsAre("2"));
    EXPECT_FALSE(dropdown.IsOpen());
    // The list leaves its dropdown while it is open, so closing has to bring it back and remove
    // the rows.
    EXPECT_EQ(dropdown.List->Parent(), &dropdown.Owner());
    EXPECT_TRUE(dropdown.Rows->Children().empty());
}

TEST_F(DropdownTest, OpensUpwardsIfThereIsNoSpaceBelowAndClosesOnATapOutside) {
    // Anchored positions have y pointing up, so this is 1860 below the top of the screen. The list
    // would begin at 1810 + 110 = 1920, the lower edge of the screen.
    dropdown.Owner().Parent()->GetTransform().SetAnchoredPosition({540, -1860});
    // The second round shows that closing restores the list well enough for it to open in the same
    // place.
    for (int attempt = 0; attempt < 2; ++attempt) {
        Tap(540, 1860);
        const auto corners = dropdown.List->GetTransform().WorldCorners();
        // The dropdown's upper edge is at 1810 from the top, or 110 from the bottom. The list ends
        // 10 above it, the same gap as when it opens downwards.
        EXPECT_NEAR(camera.Get<Camera>()->WorldToScreen(corners[0]).y, 120, 0.1f);
        Tap(540, 300);
        EXPECT_FALSE(dropdown.IsOpen());
    }
    Tap(540, 1860);
    // Destroyed while open: whatever was moved or added to the canvas for the list must go too,
    // leaving only "Masked".
    dropdown.Owner().Destroy();
    Step();
    EXPECT_EQ(canvas.Children().size(), 1u);
}

TEST_F(DropdownTest, ClosesEvenIfItsRowsHaveNoButtons) {
    // These rows cannot be clicked, so the tap outside is the only way left to close the list.
    dropdown.Row = std::make_shared<Template>(
        JsonTree::parse(R"({"name": "Row", "size": [300, 60], "components": {"Label": {}}})"));
    Tap(540, 500);
    EXPECT_TRUE(dropdown.List->IsActiveSelf());
    Tap(540, 300);
    EXPECT_FALSE(dropdown.List->IsActiveSelf());
}

}  // namespace
