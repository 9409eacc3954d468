#include "Engine/Interface/Layout.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/Slider.h"
#include "Engine/Interface/TextInput.h"
#include "ScreenFixture.h"

namespace {

class WidgetsTest : public ScreenFixture {
protected:
    Button& AddButton(const char* json) {
        auto& button = *Add(json).GetInChildren<Button>();
        handles.push_back(button.OnClick.Listen([this, name = button.Owner().Name] { clicks.push_back(name); }));
        return button;
    }
    std::vector<std::string> clicks;
    std::vector<Handle> handles;
};

TEST_F(WidgetsTest, ATapHitsTheTopmostButtonThatIsSeen) {
    AddButton(R"({"name": "below", "at": [540, 600], "size": [400, 400], "components": {"Image": {}, "Button": {}}})");
    Button& above = AddButton(R"({"name": "above", "at": [640, 600], "size": [200, 200], "components": {"Image": {}, "Button": {}, "CanvasGroup": {}}})");
    Tap(400, 600);
    Tap(640, 600);
    above.Owner().Get<CanvasGroup>()->BlocksRaycasts = false;
    Tap(640, 600);
    above.Owner().Get<CanvasGroup>()->BlocksRaycasts = true;
    above.Owner().Get<CanvasGroup>()->IsInteractable = false;
    Tap(640, 600);
    Tap(100, 100);
    EXPECT_THAT(clicks, ElementsAre("below", "above", "below"));
}

TEST_F(WidgetsTest, EveryOneOfSeveralQuickTapsArrives) {
    AddButton(R"({"name": "a", "at": [100, 100], "components": {"Image": {}, "Button": {}}})");
    AddButton(R"({"name": "b", "at": [300, 100], "components": {"Image": {}, "Button": {}}})");
    Input& input = Current<Input>();
    input.Press({100, 1820}, 1);
    input.Tap({300, 1820}, 2);
    input.Tap({300, 1820}, 2);
    input.Lift({100, 1820}, 1);
    Current<Loop>().Step(0);
    EXPECT_THAT(clicks, ElementsAre("b", "b", "a"));
}

TEST_F(WidgetsTest, APressedButtonLooksPressedAndLetsGoWhenInputIsSwitchedOff) {
    const Button& button = AddButton(R"({"name": "a", "at": [100, 100], "size": [100, 100],
        "components": {"Image": {}, "Button": {"PressedScale": 0.5, "Content": "#Icon", "PressedOffset": [0, -8]}}, "children": [{"name": "Icon"}]})");
    Current<Loop>().Step(0);
    Current<Input>().Press({100, 1820});
    Current<Loop>().Step(0);
    EXPECT_EQ(button.GetTransform().LocalScale().x, 0.5f);
    EXPECT_EQ(button.Owner().Find("Icon")->GetTransform().LocalPosition().y, -8);
    Current<Input>().SetInterfaceEnabled(false);
    Current<Input>().Lift({100, 1820});
    Current<Loop>().Step(0);
    EXPECT_EQ(button.GetTransform().LocalScale().x, 1);
    EXPECT_EQ(button.Owner().Find("Icon")->GetTransform().LocalPosition().y, 0);
    EXPECT_TRUE(clicks.empty());
}

TEST_F(WidgetsTest, TogglesOfOneGroupSwitchEachOtherOff) {
    Add(R"({"name": "Tabs", "at": [540, 100], "children": [
        {"name": "a", "at": [0, 0], "components": {"Image": {}, "Toggle": {"Group": "#", "IsOn": true, "AllowsNone": false}}},
        {"name": "b", "at": [300, 0], "components": {"Image": {}, "Toggle": {"Group": "#", "AllowsNone": false}}}]})");
    const auto toggles = canvas.GetAllInChildren<Toggle>();
    Tap(790, 50);
    Tap(790, 50);
    EXPECT_FALSE(toggles[0]->IsOn());
    EXPECT_TRUE(toggles[1]->IsOn());
}

TEST_F(WidgetsTest, AListMovesUnderTheFingerKeepsItsButtonsQuietAndSpringsBack) {
    AddButton(R"({"name": "list", "at": [540, 500], "size": [400, 400], "components": {"RectMask": {}, "ScrollView": {"Content": "#Content"}},
        "children": [{"name": "Content", "from": [0, 0], "size": [400, 1000], "components": {"Image": {}},
            "children": [{"name": "row", "at": [200, 300], "size": [400, 100], "components": {"Image": {}, "Button": {}}}]}]})");
    auto& list = *canvas.GetInChildren<ScrollView>();
    Current<Loop>().Step(0);
    EXPECT_EQ(list.Position().y, 1);
    Drag({540, 600}, {540, 400}, 10);
    EXPECT_TRUE(clicks.empty());
    EXPECT_LT(list.Position().y, 0.75f);
    list.SetPosition({0, 1});
    Drag({540, 400}, {540, 640}, 10);
    EXPECT_GT(list.Position().y, 1.05f);
    RunFor(1);
    EXPECT_NEAR(list.Position().y, 1, 0.01f);
    Tap(540, 750);  // outside the view, though the content reaches there
    Tap(540, 600);
    EXPECT_THAT(clicks, ElementsAre("row"));
}

TEST_F(WidgetsTest, ASliderFollowsTheFinger) {
    Slider& slider = *Add(R"({"name": "s", "at": [540, 500], "size": [400, 50], "components": {"Image": {}, "Slider": {"Most": 10, "IsWhole": true, "Fill": "#Fill"}},
        "children": [{"name": "Fill", "from": [0, 0], "size": [0, 50], "pivot": [0, 0.5]}]})").Get<Slider>();
    Drag({400, 500}, {640, 500}, 5);
    EXPECT_EQ(slider.Value(), 8);
    EXPECT_EQ(slider.Fill->GetTransform().Size().x, 320);
}

TEST_F(WidgetsTest, ATextIsWrittenCheckedAndSubmitted) {
    auto& input = *Add(R"({"name": "n", "at": [540, 500], "size": [400, 90], "components": {"Image": {}, "TextInput": {"Text": "#Text", "MostCharacters": 5, "Value": "a"}},
        "children": [{"name": "Text", "stretch": [0, 0, 0, 0], "components": {"Label": {}}}]})").Get<TextInput>();
    input.Validator = [](const std::string&, char32_t added) { return added == '1' ? 0 : added; };
    std::vector<std::string> heard;
    handles.push_back(input.OnSubmit.Listen([&](const std::string& text) { heard.push_back("submit " + text); }));
    handles.push_back(input.OnEndEdit.Listen([&](const std::string& text) { heard.push_back("end " + text); }));
    Current<Input>().Type("ignored");
    Tap(540, 500);
    Current<Input>().Type("é1бcdef");
    Current<Input>().PressKey(Key::Left);
    Current<Input>().PressKey(Key::Backspace);
    Current<Loop>().Step(0);
    Current<Input>().PressKey(Key::Enter);
    Current<Loop>().Step(0);
    EXPECT_THAT(heard, ElementsAre("submit aéбc", "end aéбc"));
}

struct LayoutCase {
    const char* layout;
    std::vector<Vector2> lowerLeft;  // of the children, measured from the group's lower left corner
};

TEST_F(WidgetsTest, LayoutsPutTheirChildrenInOrder) {
    const LayoutCase cases[] = {
        {R"("StackLayout": {"Spacing": 10, "Alignment": [0, 0]})", {{0, 0}, {60, 0}}},
        {R"("StackLayout": {"Spacing": 10, "Padding": [5, 5, 5, 5]})", {{145, 135}, {205, 125}}},
        {R"("StackLayout": {"IsVertical": true, "Alignment": [0, 1], "StretchesAcross": true})", {{0, 270}, {0, 220}}},
        {R"("StackLayout": {"Alignment": [0, 0], "FitsWidth": true, "IsReversed": true})", {{50, 0}, {0, 0}}},
        {R"("GridLayout": {"CellSize": [200, 100], "Alignment": [0, 1]})", {{0, 200}, {200, 200}}},
        {R"("GridLayout": {"CellSize": [200, 100], "Columns": 1, "Spacing": [0, 20], "Alignment": [0.5, 0]})", {{100, 120}, {100, 0}}},
    };
    for (const auto& [layout, expected] : cases) {
        SceneObject& group = Add((R"({"name": "g", "at": [540, 500], "size": [400, 300], "components": {)" + std::string(layout) + R"(},
            "children": [{"name": "a", "at": [0, 0], "size": [50, 30]}, {"name": "b", "at": [0, 0], "size": [50, 50]}]})").c_str());
        Current<Loop>().Step(0);
        const Vector2 corner = group.GetTransform().LocalRect().min;
        for (size_t i = 0; i < expected.size(); ++i) {
            const Transform& child = group.Children()[i]->GetTransform();
            const Vector2 at = child.LocalPosition() + child.LocalRect().min - corner;
            EXPECT_NEAR(at.x, expected[i].x, 0.01f) << layout << i;
            EXPECT_NEAR(at.y, expected[i].y, 0.01f) << layout << i;
        }
        group.Destroy();
    }
}

}  // namespace
