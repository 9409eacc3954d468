/*
 * Tests how view modules are injected into a slot of a screen, sorted, updated, rejected and
 * scrolled. The fixture writes small JSON templates, registers their folder as assets and creates
 * a screen whose column already holds one hidden widget view. A test sends a Request through the
 * injector, steps the loop and reads the outcome from the active children of the column. By
 * holding back Request::loading, a test can reject or overtake a widget in the middle of its
 * initialization. The scrolling tests fill the same column with rows and compare positions.
 */
#include "Core/Basics/SceneExtensions.h"
#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/UIModules/UIScrollModuleRoot.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Device/Device.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Asks for the slot "column", which is the ID of the UIModuleRoot in screen.json. Requests with
// the same instance ID address the same module, even if their order, text or asset key differ.
struct Request : UIModuleInjection {
    explicit Request(std::string instanceID, int order = 0, std::string text = "", std::string key = "widget")
        : UIModuleInjection(std::move(key), "column", std::move(instanceID), order), text(std::move(text)) {}
    std::string text;
    // Delays the end of Widget::OnInitialize. A test that replaces it has to do so before
    // injecting the request, because the widget reads it when its initialization starts.
    Task<> loading = Done();
};

class Widget final : public UIModule<Request> {
    DESCRIBED(Widget)
public:
    std::string shownText;
    // Belongs to the latest OnInitialize call. The next call overwrites it, so a test has to copy
    // it first to see the old one canceled.
    CancelToken work;

private:
    Task<> OnInitialize(CancelToken token) override {
        work = token;
        // Copied before the wait, so an overtaken run that wrongly went on would write its own old
        // text and fail the checks on shownText.
        const std::string text = Injection()->text;
        co_await Injection()->loading.Until(token);
        shownText = text;
    }
};
DESCRIBE(Widget) { is.A<UIModule<Request>>(); }

class ByName final : public Component, public IModuleSorter {
    DESCRIBED(ByName)
    bool IsBefore(const ModuleView& one, const ModuleView& other) const override {
        return one.InstanceID < other.InstanceID;
    }
};
DESCRIBE(ByName) {
    is.A<Component>();
    is.A<IModuleSorter>();
}

class UIModulesTest : public testing::Test {
protected:
    // Instantiate looks templates up by name, so the files and Assets have to be ready before the
    // screen is created.
    UIModulesTest() {
        const auto folder = Current<DataFolder>().Path() / "assets";
        std::filesystem::create_directories(folder);
        WriteFileSafely(folder / "widget.json",
                        R"({"name": "Widget", "size": [400, 100], "components": {"Widget": {}}})");
        WriteFileSafely(folder / "plain.json", R"({"name": "Plain"})");
        // The view is 300 high and a slot 100, so three rows fit. The pivot of the column is at
        // its top edge, which makes it grow downwards as rows are added. "Placed" is a view that
        // exists before the first request and can serve requests for the asset "widget".
        WriteFileSafely(folder / "screen.json", R"({
            "name": "Screen",
            "size": [400, 300],
            "components": {
                "ScrollView": {"Content": "#Column"},
                "UIModuleInjector": {},
                "UIScrollModuleRoot": {"View": "#", "Root": "#Column", "SlotHeight": 100, "ArrowUp": "#Up", "ArrowDown": "#Down"}
            },
            "children": [
                {
                    "name": "Column",
                    "stretch": [0, 0, 0, 0], "pivot": [0.5, 1],
                    "components": {
                        "UIModuleRoot": {"ID": "column"},
                        "StackLayout": {"IsVertical": true, "Alignment": [0.5, 1]},
                        "SizeFitter": {"Width": false}
                    },
                    "children": [{"template": "widget", "name": "Placed", "components": {"Widget": {"AssetKey": "widget"}}}]
                },
                {"name": "Up", "components": {"Button": {}}},
                {"name": "Down", "components": {"Button": {}}}
            ]
        })");
        Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
        ContainerContext::Setup(container);
        screen = &Instantiate("screen");
        injector = screen->Get<UIModuleInjector>();
        column = screen->Find("Column");
    }

    // Steps the loop once without advancing time, so that a newly loaded view can be ready when
    // the result is read. The link is empty if the request did not lead to a module.
    Link<ModuleView> Inject(std::shared_ptr<Request> request) {
        const auto module = injector->Inject(std::move(request));
        Current<Loop>().Step(0);
        return module.Result();
    }
    Link<ModuleView> Inject(const std::string& id, int order = 0, const std::string& text = "") {
        return Inject(std::make_shared<Request>(id, order, text));
    }

    /// Returns the IDs of the visible modules, from top to bottom.
    std::vector<std::string> VisibleModules() const {
        std::vector<std::string> seen;
        // Hidden children are views kept for reuse. An active child is expected to have a
        // ModuleView.
        for (const auto& child : column->Children()) {
            if (child->IsActive()) seen.push_back(child->Get<ModuleView>()->InstanceID);
        }
        return seen;
    }

    const std::shared_ptr<Container> container = Container::Create();
    Link<SceneObject> screen;
    UIModuleInjector* injector = nullptr;
    Link<SceneObject> column;
};

TEST_F(UIModulesTest, AreSortedByTheOrderOfTheirRequests) {
    EXPECT_THAT(VisibleModules(), IsEmpty());
    EXPECT_THAT(injector->Get<ModuleView>(), IsEmpty());
    // "two" and "also two" share the order 2 and keep the sequence of their injection, while
    // "three" has to move behind both although it was injected earlier.
    for (const auto& [id, order] : {std::pair("one", 1), {"three", 3}, {"two", 2}, {"also two", 2}}) Inject(id, order);
    EXPECT_THAT(VisibleModules(), ElementsAre("one", "two", "also two", "three"));
    EXPECT_EQ(column->Children().size(), 4u)
        << "The view that the screen already contains should be used before new ones are created";

    // A new Request object is enough, so a rejection goes by the values of a request and not by
    // its address. The freed view stays in the column and serves "last", which keeps the count at
    // four.
    injector->Reject(Request("one", 1));
    EXPECT_THAT(VisibleModules(), ElementsAre("two", "also two", "three"));
    Inject("last", 4);
    EXPECT_THAT(VisibleModules(), ElementsAre("two", "also two", "three", "last"));
    EXPECT_EQ(column->Children().size(), 4u);

    // The sorter takes effect for modules already shown as well. By order, "b" with its 0 would
    // come first; by name it follows "also two".
    column->Add<ByName>();
    Inject("b");
    EXPECT_THAT(VisibleModules(), ElementsAre("also two", "b", "last", "three", "two"));
}

TEST_F(UIModulesTest, ShowTheNewestRequestOfTheirId) {
    const TaskSource<> icon;
    const auto request = std::make_shared<Request>("a", 0, "first");
    request->loading = icon.GetTask();
    const auto first = injector->Inject(request);
    // "a" is still waiting for its icon. A repeated request gets an empty result, and its text is
    // not taken over.
    EXPECT_FALSE(injector->Inject(std::make_shared<Request>("a", 0, "the same again")).Result());
    icon.TrySet();
    const auto* widget = dynamic_cast<Widget*>(first.Result().Get());
    EXPECT_EQ(widget->shownText, "first");

    const CancelToken work = widget->work;
    // The same widget is kept although the request names another asset and order. Its text changes
    // and the token of the previous run is canceled, but Order stays 0.
    EXPECT_EQ(injector->Inject(std::make_shared<Request>("a", 5, "other", "plain")).Result(), widget);
    EXPECT_EQ(widget->shownText, "other");
    EXPECT_TRUE(work.IsCanceled());
    EXPECT_EQ(widget->Order, 0);

    const auto earlier = injector->Inject(std::make_shared<Request>("b", 1));
    Inject("b", 2);
    EXPECT_FALSE(earlier.Result());

    const TaskSource<> image;
    const auto slow = std::make_shared<Request>("a", 1, "slow");
    slow->loading = image.GetTask();
    const auto overtaken = injector->Inject(slow);
    // Overtakes the slow run, which still waits for its image. Ending that wait afterwards must
    // not bring back the text "slow".
    Inject("a", 2, "quick");
    image.TryCancel();
    EXPECT_FALSE(overtaken.Result());
    EXPECT_EQ(widget->shownText, "quick");
    EXPECT_THAT(VisibleModules(), ElementsAre("a", "b"))
        << "A newer request should not move a module that is already shown";
}

TEST_F(UIModulesTest, AreRemovedIfRejectedWhileLoading) {
    Inject("uses the existing view");
    const auto request = std::make_shared<Request>("a");
    const auto rejected = injector->Inject(request);
    injector->Reject(*request);
    const auto again = injector->Inject(request);  // requested again before the first one was loaded
    Current<Loop>().Step(0);
    EXPECT_FALSE(rejected.Result());
    EXPECT_TRUE(again.Result());
    injector->Reject(*request);

    const TaskSource<> image;
    request->loading = image.GetTask();
    // This time the rejection comes after loading was given an unfinished task. The injection
    // stays pending until the image is set, then ends without a module.
    const auto initializing = injector->Inject(request);
    injector->Reject(*request);
    EXPECT_FALSE(initializing.HasEnded());
    image.TrySet();
    EXPECT_FALSE(initializing.Result());
    EXPECT_THAT(VisibleModules(), ElementsAre("uses the existing view"));

    injector->RejectAll();
    EXPECT_THAT(VisibleModules(), IsEmpty());
    EXPECT_EQ(column->Children().size(), 2u);
}

TEST_F(UIModulesTest, AreNotAddedIfTheirRequestIsInvalid) {
    const LogLines log;
    EXPECT_FALSE(injector->Inject(nullptr).Result());
    EXPECT_FALSE(injector->Inject(std::make_shared<UIModuleInjection>("widget", "no slot", "a")).Result());
    EXPECT_THAT(log.errors, IsEmpty());

    // From here on the failures are logged, in this order: a template without a module, a missing
    // asset, a request of the wrong type and a missing container context. The context is cleared
    // last because the test does not set it up again.
    EXPECT_FALSE(Inject(std::make_shared<Request>("a", 0, "", "plain")));
    EXPECT_FALSE(Inject(std::make_shared<Request>("a", 0, "", "nowhere")));
    EXPECT_FALSE(injector->Inject(std::make_shared<UIModuleInjection>("widget", "column", "a")).Result());
    ContainerContext::Clear();
    EXPECT_FALSE(Inject("a"));
    EXPECT_THAT(log.errors, ElementsAre(HasSubstr("Module is null; root is "), HasSubstr("nowhere"),
                                        HasSubstr("Invalid argument type"), HasSubstr("container context")));
    EXPECT_THAT(VisibleModules(), IsEmpty());
}

// ---- Scrolling slots -----------------------------------------------------------------------------------------------

class ScrollModuleRootTest : public UIModulesTest {
protected:
    // Row numbers serve as IDs, so calling Fill(3) and then Fill(8) gives eight rows, not eleven.
    // The time at the end lets the layout and the arrows follow.
    void Fill(int count) {
        for (int i = 0; i < count; ++i) Inject(std::to_string(i), i);
        RunFor(0.1);
    }
    // Measures the distance scrolled from the top. Unscrolled, the top edge of the column lies 150
    // above the centre of the 300 high view, so a local y of 350 means 200.
    float ScrollPosition() const { return column->GetTransform().LocalPosition().y - 150; }
    bool IsShown(const char* arrow) const { return screen->Find(arrow)->IsActiveSelf(); }
    void Tap(const char* arrow) const { screen->Find(arrow)->Get<Button>()->OnClick(); }

    UIScrollModuleRoot& scroll = *screen->Get<UIScrollModuleRoot>();
};

TEST_F(ScrollModuleRootTest, ShowsArrowsOnlyWhereItCanScroll) {
    Fill(3);
    EXPECT_FALSE(IsShown("Up") || IsShown("Down"));
    Fill(8);
    EXPECT_TRUE(!IsShown("Up") && IsShown("Down"));
    Tap("Down");
    RunFor(0.4);
    EXPECT_TRUE(IsShown("Up") && IsShown("Down"));
    screen->Get<ScrollView>()->SetPosition({0, 0});
    RunFor(0.1);
    EXPECT_TRUE(IsShown("Up") && !IsShown("Down"));
}

TEST_F(ScrollModuleRootTest, ScrollsOneRowPerTapOnAnArrow) {
    Fill(10);
    Tap("Down");
    RunFor(0.05);
    // Comes shortly after the first tap. The end at 200 shows that it adds a row to the target of
    // that scroll, not to the place reached so far.
    Tap("Down");
    RunFor(0.4);
    EXPECT_FLOAT_EQ(ScrollPosition(), 200);
    // Ten rows are 1000 high, so positions run from 0 to 700. The expected values fit rounding to
    // the nearest row, halves to the even one, then moving one row within these limits: 250 counts
    // as row 2 and goes down to 300, 350 counts as row 4 and goes down to 500, and 680 stops at
    // 700.
    for (const auto& [from, arrow, to] :
         {std::tuple(250, "Down", 300), {350, "Down", 500}, {250, "Up", 100}, {50, "Up", 0}, {680, "Down", 700}}) {
        // The scroll view counts from 1 at the top to 0 at the bottom, so 350 becomes 1 - 0.5 =
        // 0.5.
        screen->Get<ScrollView>()->SetPosition({0, 1 - from / 700.0f});
        Tap(arrow);
        RunFor(0.4);
        EXPECT_NEAR(ScrollPosition(), to, 0.01) << from << " was the position before the tap on " << arrow;
    }
}

TEST_F(ScrollModuleRootTest, StopsScrollingWhenThePlayerMovesTheView) {
    Fill(10);
    Tap("Down");
    RunFor(0.1);
    screen->Get<ScrollView>()->SetPosition({0, 0.5f});
    RunFor(0.4);
    EXPECT_NEAR(ScrollPosition(), 350, 0.01);
}

TEST_F(ScrollModuleRootTest, ScrollsAModuleToTheCentre) {
    Fill(10);
    EXPECT_TRUE(scroll.ScrollTo("nobody").HasEnded());
    const ModuleView& sixth = *injector->Get<ModuleView>()[5];
    EXPECT_FALSE(scroll.IsFullyVisible(sixth));
    container->Inject(scroll);
    container->Dispatcher().Dispatch(ScrollerEvent(ScrollerEvent::SCROLL, "5"));
    RunFor(0.2);
    // The sixth row covers 500 to 600. Its centre, 550, minus half the view, 150, gives 400.
    EXPECT_NEAR(ScrollPosition(), 400, 0.01);
    EXPECT_TRUE(scroll.IsFullyVisible(sixth));

    // With 0 as the last argument the position changes without running the loop. Row 3 has its
    // centre at 350, which gives 200.
    ScrollToCenter(*screen->Get<ScrollView>(), injector->Get<ModuleView>()[3]->Owner(), 0).Forget();
    EXPECT_NEAR(ScrollPosition(), 200, 0.01);
}

class PiggyBank final : public Object, public IWidgetSource {
    DESCRIBED(PiggyBank)
public:
    Widgets GetWidgets() const override {
        return isActive ? Widgets{std::make_shared<Request>("piggy"), std::make_shared<Request>("coins")}
                        : Widgets{std::make_shared<Request>("coins")};
    }
    bool isActive = true;
};
DESCRIBE(PiggyBank) { is.A<IWidgetSource>(); }

class StreetHUD final : public HUD {
    DESCRIBED(StreetHUD)
};
DESCRIBE(StreetHUD) { is.A<HUD>(); }

TEST_F(UIModulesTest, HUDShowsAndRefreshesTheWidgetsOfFeatures) {
    container->Bind<WidgetController>();
    container->Bind<PiggyBank>();
    const Template hud(ParseJson(R"({"template": "screen", "components": {"StreetHUD": {"Modules": "#"}}})"));
    SceneObject& object = hud.Instantiate();
    // The HUD brings its own copy of the screen, and VisibleModules has to look into that one.
    column = object.Find("Column");
    object.Get<StreetHUD>()->Show().Forget();
    RunFor(0.1);
    EXPECT_THAT(VisibleModules(), ElementsAre("piggy", "coins"));
    container->Resolve<PiggyBank>().isActive = false;
    // Makes the HUD ask its sources again: "piggy" is no longer offered and disappears, while
    // "coins" stays.
    container->Dispatcher().Dispatch(SignalEvent(HUDEvent::REFRESH));
    RunFor(0.1);
    EXPECT_THAT(VisibleModules(), ElementsAre("coins"));
}

}  // namespace
