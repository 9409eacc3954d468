/*
 * Checks the life of a tooltip: when it opens and closes, where it is placed, and what it
 * contains. The fixture installs the project and builds a canvas with two targets, Gift and Coin,
 * while the tooltips themselves are looked up on the UI canvas. Tests show a model through the
 * TooltipController, let time pass with RunFor, and then read the tasks of the model for its
 * opening and closing or measure the visible bubble. Showing an equal tooltip again closes it, so
 * a test that reuses a target has to let the previous tooltip go first.
 */
#include <fstream>

#include "Core/Basics/SceneExtensions.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/Tooltips/TooltipContents.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Toolbox/TooltipPresenter.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Device/Files.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Input/Input.h"
#include "Support.h"

using namespace Core;
using testing::IsEmpty;

namespace {

class TooltipsTest : public testing::Test {
protected:
    TooltipsTest() {
        const Template scene(ParseJson(R"({
            "name": "Scene", "components": { "SceneContext": {} },
            "children": [
                { "template": "interface/cameras" }, { "template": "interface/canvases" },
                { "name": "Canvas", "layer": 5, "components": { "Canvas": {}, "GraphicRaycaster": {} }, "children": [
                    { "name": "Gift", "at": [540, 960], "size": [100, 100], "components": { "Image": {} } },
                    { "name": "Coin", "at": [1040, 400], "size": [60, 60], "components": { "Image": {} } }
                ] }
            ] })"));
        canvas = scene.Instantiate().Find("Canvas");
        RunFor(0.05);
    }

    static Container& Install() {
        Container& container = *Current<RootContainer>().container;
        InstallProject(container);
        container.Build();
        return container;
    }

    // Returns the model even if its tooltip does not open; its ShowInitiation is then canceled.
    std::shared_ptr<TooltipModel> Show(TooltipParameters parameters, LocalizationText text = "Hello") {
        return tooltips.Show(TooltipModel::CreateTextTooltip(std::move(parameters), std::move(text)));
    }
    // Waits long enough for the opening to finish, so that IsShown can hold on return.
    std::shared_ptr<TooltipModel> ShowOn(SceneObject& target) {
        auto model = Show({.Target = &target});
        RunFor(0.5);
        return model;
    }
    // True only between the end of the opening and the start of the closing; while either is in
    // progress, the tooltip does not count as shown.
    static bool IsShown(const std::shared_ptr<TooltipModel>& model) {
        return model->ShowCompletion().HasSucceeded() && !model->HideInitiation().HasEnded();
    }

    std::vector<Tooltip*> VisibleTooltips() {
        return container.Resolve<IUIManager>().GetCanvas(UILayer::UI)->GetAllInChildren<Tooltip>();
    }
    // Expressed in the space of the test canvas, as At is, so that bubble and target can be
    // compared although they are on different canvases. Without a tooltip, at(0) throws.
    Rect Bubble() { return TransformBoundsTo(VisibleTooltips().at(0)->Root(), *canvas); }
    Rect At(const SceneObject& object) const { return TransformBoundsTo(object, *canvas); }

    // Input expects screen coordinates, so the centre of the object goes through the camera that
    // shows it. Some time passes here, but not in TapOutside, whose callers have to run it
    // themselves.
    static void Tap(const SceneObject& object) {
        Current<Input>().Tap(GetCamera(object).WorldToScreen(GetWorldRect(object).Center()));
        RunFor(0.05);
    }
    void TapOutside() { Current<Input>().Tap({5, 5}); }

    SceneObject& Gift() { return *canvas->Find("Gift"); }
    SceneObject& Coin() { return *canvas->Find("Coin"); }

    // The order of these members matters: the log exists before the project is installed, and the
    // container before the controller is resolved from it.
    const LogLines log;
    Container& container = Install();
    TooltipController& tooltips = container.Resolve<TooltipController>();
    Link<SceneObject> canvas;
};

TEST_F(TooltipsTest, ShowingATooltipAgainClosesIt) {
    const auto first = Show({.Target = &Gift()});
    RunFor(0.3);
    // This call comes 0.3 s after the first, too early to count as a wish to close.
    ShowOn(Gift());  // a double tap does not close it
    EXPECT_TRUE(IsShown(first));
    // The text differs, yet it counts as the same tooltip: the open one closes and this one is
    // canceled before it opens.
    const auto second = Show({.Target = &Gift()}, "Other words");
    RunFor(0.5);
    EXPECT_TRUE(first->HideCompletion().HasSucceeded());
    EXPECT_EQ(second->ShowInitiation().Status(), TaskStatus::Canceled);
    EXPECT_THAT(VisibleTooltips(), IsEmpty());

    const auto third = ShowOn(Gift());
    // Another target replaces the tooltip instead of just closing it, and only one stays visible.
    const auto elsewhere = ShowOn(Coin());
    EXPECT_TRUE(third->HideCompletion().HasSucceeded());
    EXPECT_TRUE(IsShown(elsewhere));
    EXPECT_EQ(VisibleTooltips().size(), 1u);
}

TEST_F(TooltipsTest, ClosesOnATapElsewhere) {
    const auto model = ShowOn(Gift());
    int clicks = 0, closed = 0;
    model->ClickCallback = [&] { ++clicks; };
    model->CloseCallback = [&] { ++closed; };
    // A tap on the bubble reports a click, and one on the target does not; neither closes the
    // tooltip.
    Tap(VisibleTooltips().at(0)->Root());
    Tap(Gift());
    EXPECT_TRUE(IsShown(model));
    EXPECT_EQ(clicks, 1);
    TapOutside();
    RunFor(0.5);
    EXPECT_THAT(VisibleTooltips(), IsEmpty());
    EXPECT_EQ(closed, 1);
}

TEST_F(TooltipsTest, ClosesAfterItsTimeout) {
    // Without a timeout the tooltip stays for 3 s.
    for (const auto& [timeout, seconds] : {std::pair(std::optional(1.0f), 1.0), {5.0f, 5.0}, {std::nullopt, 3.0}}) {
        const auto model = Show({.Target = &Gift(), .Timeout = timeout});
        // The timeout starts once the tooltip has opened, not with the call. For 1 s the tooltip
        // is checked at 1.3 s, when a timeout counted from the call would have closed it, and must
        // be gone by 1.9 s. It has to be gone anyway before the next round, which would otherwise
        // close it by showing it again.
        RunFor(0.4 + seconds - 0.1);
        EXPECT_TRUE(IsShown(model)) << seconds;
        RunFor(0.6);
        EXPECT_TRUE(model->HideCompletion().HasSucceeded()) << seconds;
    }
}

TEST_F(TooltipsTest, ClosesForOtherScreensIfConfigured) {
    WindowModel window("window");
    // The event is made by hand, so no real window has to open.
    const WindowEvent windowOpens(WindowEvent::SHOW_INITIATION, WindowView::Class(), window);
    const std::filesystem::path folder = Current<DataFolder>().Path() / "templates";
    std::filesystem::create_directories(folder);
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // before its folder is added.
    std::ofstream(folder / "shy.json")
        << R"({ "template": "interface/tooltip", "components": { "Tooltip": { "HideOnWindowOpen": true } } })";
    Current<Assets>().Add(folder);
    // Opens a tooltip, sends one event before the other and tells whether the second closed it.
    const auto closes = [this](const Event& event, bool removesOnWindow, const char* bubble = TooltipModel::Bubble,
                               std::string_view before = "") {
        const auto model = tooltips.Show(std::make_shared<TooltipModel>(
            TooltipParameters{.Target = &Gift(), .RemoveOnWindow = removesOnWindow}, bubble));
        RunFor(0.5);
        container.Dispatcher().Dispatch(SignalEvent(before));
        container.Dispatcher().Dispatch(event);
        // Has to be read before HIDE_ACTIVE, which closes the tooltip in any case so that the next
        // call starts without one.
        const bool isShown = IsShown(model);
        container.Dispatcher().Dispatch(SignalEvent(TooltipEvent::HIDE_ACTIVE));
        RunFor(0.5);
        EXPECT_TRUE(model->HideCompletion().HasSucceeded());
        return !isShown;
    };
    EXPECT_TRUE(closes(windowOpens, true));
    EXPECT_FALSE(closes(windowOpens, false));
    // Hiding the HUD closes a tooltip even without RemoveOnWindow.
    EXPECT_TRUE(closes(SignalEvent(HUDEvent::HIDE), false));
    EXPECT_TRUE(closes(windowOpens, false, "shy"));
    EXPECT_FALSE(closes(windowOpens, false, "shy", TooltipEvent::TURN_OFF_AUTO_HIDE));
    EXPECT_TRUE(closes(windowOpens, false, "shy")) << "TURN_OFF_AUTO_HIDE should affect only the tooltip that was open";
}

TEST_F(TooltipsTest, IsPlacedWhereItFitsAndPointsAtItsTarget) {
    // The direction leads from the target to the bubble, and the arrow is on the opposite side,
    // facing the target: a bubble above, {0, 1}, has its arrow at the "Bottom". The two Auto cases
    // differ only in x: near the left edge the bubble goes to the right, further in it goes below.
    const struct {
        Vector2 target;  // from the centre of the screen
        TooltipPosition position;
        Vector2 direction;
        const char* arrow;
    } cases[] = {
        {{0, -10}, TooltipPosition::AutoVertical, {0, 1}, "Bottom"},
        {{0, 500}, TooltipPosition::AutoVertical, {0, -1}, "Top"},
        {{-300, 0}, TooltipPosition::AutoHorizontal, {1, 0}, "Left"},
        {{300, 0}, TooltipPosition::AutoHorizontal, {-1, 0}, "Right"},
        {{-440, 500}, TooltipPosition::Auto, {1, 0}, "Left"},
        {{-100, 500}, TooltipPosition::Auto, {0, -1}, "Top"},
        {{0, 500}, TooltipPosition::Above, {0, 1}, "Bottom"},
        {{490, -500}, TooltipPosition::Above, {0, 1}, "Bottom"},  // at the right edge
        {{-490, -500}, TooltipPosition::Below, {0, -1}, "Top"},
        {{-400, -900}, TooltipPosition::Right, {1, 0}, "Left"},  // at the lower edge
    };
    for (const auto& [offset, position, direction, arrow] : cases) {
        SCOPED_TRACE(arrow + std::to_string(offset.x));
        Gift().GetTransform().SetLocalPosition(offset);
        const auto model = Show({.Target = &Gift(), .Position = position}, "A few words that need some room");
        RunFor(0.6);
        ASSERT_TRUE(IsShown(model));
        const Rect bubble = Bubble(), target = At(Gift()), screen = canvas->GetTransform().LocalRect();
        // Touching is the distance of the centres at which the two would just meet, half of both
        // sizes together.
        const Vector2 apart = bubble.Center() - target.Center(), touching = (bubble.size + target.size) / 2;
        // Projects both vectors onto the direction, which leaves the distance along it, and
        // expects a gap of 48. With a target 100 high and a bubble 200 high, say, the centres are
        // 150 + 48 = 198 apart.
        EXPECT_NEAR(apart.x * direction.x + apart.y * direction.y,
                    std::abs(touching.x * direction.x + touching.y * direction.y) + 48, 0.5);
        EXPECT_TRUE(screen.Contains(bubble.min) && screen.Contains(bubble.Max()));

        const SceneObject& root = VisibleTooltips().at(0)->Root();
        for (const char* name : {"Left", "Top", "Right", "Bottom"})
            EXPECT_EQ(root.Find(name)->IsActive(), std::string_view(name) == arrow) << name;
        // The swapped direction keeps only the part across it: {0, 1} becomes the factor {1, 0},
        // which leaves x. Near an edge the bubble is pushed inwards, but its arrow has to stay
        // within 80 of the centre of the target.
        const Vector2 aside = (At(*root.Find(arrow)).Center() - target.Center()) * Vector2{direction.y, direction.x};
        EXPECT_LT(aside.Length(), 80);
        // Neighbouring cases can share target and position, so a tooltip left open would be closed
        // by the next Show instead of being replaced.
        tooltips.Hide(*model);
        RunFor(0.5);
    }
}

TEST_F(TooltipsTest, FollowsItsTargetIfConfigured) {
    const auto model = Show({.Target = &Gift(), .Position = TooltipPosition::Above, .UpdatePosition = true});
    RunFor(0.5);
    const Rect before = Bubble();
    Gift().GetTransform().SetLocalPosition(Gift().GetTransform().LocalPosition() + Vector2{-50, 200});
    RunFor(0.02);
    // The bubble has to move by the same offset as its target within this short time.
    EXPECT_NEAR((Bubble().min - before.min - Vector2{-50, 200}).Length(), 0, 0.5);
    // The tooltip has to stay open without its target. Gift() must not be called after this, as it
    // dereferences the result of Find.
    Gift().Destroy();
    RunFor(0.1);
    EXPECT_TRUE(IsShown(model));
}

TEST_F(TooltipsTest, ShowsItsContentsFromTopToBottom) {
    const auto packs = [](int64_t coins) { return Packs{ConsumablePack(ItemReference("coin"), coins)}; };
    bool isPressed = false;
    const auto model = TooltipModel::CreatePackTooltip({.Target = &Gift()}, "Header", packs(5));
    // Added after the header and the pack, so its label is expected last. The callback refers to a
    // local variable, which outlives the taps below.
    model->AddContent(std::make_shared<TooltipContentButtonInjection>("Take", [&] { isPressed = true; }, 2));
    tooltips.Show(model);
    RunFor(0.6);
    std::vector<std::string> texts;
    for (const Label* label : VisibleTooltips().at(0)->Owner().GetAllInChildren<Label>()) texts.push_back(label->Text);
    EXPECT_THAT(texts, ElementsAre("Header", "5", "Take"));
    Tap(VisibleTooltips().at(0)->Root().GetInChildren<Button>()->Owner());
    EXPECT_TRUE(isPressed);

    tooltips.Show(TooltipModel::CreateCoreDescriptionTooltip({.Target = &Coin()}, "Title", "Words"));
    // Long enough for the first tooltip to close and the second to open, so that at(0) below is
    // the new one.
    RunFor(0.9);
    texts.clear();
    for (const Label* label : VisibleTooltips().at(0)->Owner().GetAllInChildren<Label>()) texts.push_back(label->Text);
    EXPECT_THAT(texts, ElementsAre("Title", "Words"));
}

TEST_F(TooltipsTest, AreEqualIfContentTypesTargetAndPositionAre) {
    const auto text = TooltipModel::CreateTextTooltip({.Target = &Gift()}, "A");
    const auto equals = [&](const std::shared_ptr<TooltipModel>& other) { return text->ContentEquals(*other); };
    // Neither the words nor the width matter for equality. The target, the position and the types
    // of the contents do, as the cases below show one by one.
    EXPECT_TRUE(equals(TooltipModel::CreateTextTooltip({.Target = &Gift(), .MaxWidth = 300}, "B")));
    EXPECT_FALSE(equals(TooltipModel::CreateTextTooltip({.Target = &Coin()}, "A")));
    EXPECT_FALSE(equals(TooltipModel::CreateTextTooltip({&Gift(), TooltipPosition::Above}, "A")));
    EXPECT_FALSE(equals(TooltipModel::CreateCoreDescriptionTooltip({.Target = &Gift()}, "A", "B")));
    EXPECT_FALSE(equals(TooltipModel::CreatePackTooltip({.Target = &Gift()}, Packs{})));
}

TEST_F(TooltipsTest, TextShrinksIfTheTooltipHasAMaximumHeight) {
    // Zero means no limit, so the text keeps its full size; with 200 it has to be shown smaller.
    for (const int max : {0, 200}) {
        Show({.Target = &Gift(), .MaxWidth = 500, .MaxHeight = max},
             "This bubble is small, and yet there is a lot to say about all that may be in such a gift");
        RunFor(0.5);
        Label& text = *VisibleTooltips().back()->Root().GetInChildren<Label>();
        EXPECT_EQ(text.ShownSize() < text.Size, max > 0);
        TapOutside();
        // The next round uses the same target, so this tooltip has to be gone by then.
        RunFor(1);
    }
}

TEST_F(TooltipsTest, ButtonSettingsTakePrecedence) {
    const Template button(ParseJson(R"({ "name": "Help", "at": [200, 900], "components": { "Image": {}, "Button": {},
        "TooltipTextButton": { "Text": "It helps", "Position": "Right", "MaxWidth": 400, "Timeout": 0 } } })"));
    SceneObject& help = button.Instantiate(canvas.Get());
    // The arguments are only defaults: the button replaces Above by Right and 900 by 400, and its
    // Timeout of 0 results in no timeout at all.
    const TooltipParameters parameters = TooltipParameters::Of(help, TooltipPosition::Above, 900);
    EXPECT_EQ(parameters.Position, TooltipPosition::Right);
    EXPECT_EQ(parameters.MaxWidth, 400);
    EXPECT_FALSE(parameters.Timeout);
    // Gift has no TooltipTextButton, so the width passed in is used.
    EXPECT_EQ(TooltipParameters::Of(Gift(), TooltipPosition::Above, 900).MaxWidth, 900);

    RunFor(0.02);
    Tap(help);
    RunFor(0.7);
    EXPECT_EQ(VisibleTooltips().size(), 1u);
    // A second tap on the button closes its tooltip, just as showing it again does.
    Tap(help);
    RunFor(0.5);
    EXPECT_THAT(VisibleTooltips(), IsEmpty());
}

}  // namespace
