#include <fstream>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Flow/ActionQueue/ActionQueue.h"
#include "Core/Flow/GameState/GameStateManager.h"
#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/UI/UIManager.h"
#include "Core/Screens/Windows/Alert.h"
#include "Core/Screens/Windows/TimeoutScreen.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Device/Files.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Input/Input.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

namespace {

/// A window that says what happens to it.
class BellModel final : public WindowModel {
    DESCRIBED(BellModel)
public:
    explicit BellModel(std::string address = "bell") : WindowModel(std::move(address)) {}
    bool breaks = false;
};
DESCRIBE(BellModel) { is.A<WindowModel>(); }

class BellWindow final : public Window<BellModel>, public IWidgetVisibilityController {
    DESCRIBED(BellWindow)
public:
    WidgetState GetWidgetVisibility(const std::string&) const override { return WidgetState::Veil; }
    Task<> ShowInitiation(CancelToken) override {
        if (Model()->breaks) throw std::runtime_error("The bell is broken");
        return Done();
    }
};
DESCRIBE(BellWindow) {
    is.A<Window<BellModel>>();
    is.A<IWidgetVisibilityController>();
}

class WindowListener final : public Object {
    DESCRIBED(WindowListener)
public:
    std::vector<std::string> heard;
    void OnWindow(const WindowEvent& event) { heard.push_back(event.Type.substr(event.Type.find('.') + 1)); }
};
DESCRIBE(WindowListener) {
    for (const std::string_view type : {WindowEvent::SHOW_INITIATION, WindowEvent::SHOW_COMPLETION,
                                        WindowEvent::HIDE_INITIATION, WindowEvent::HIDE_COMPLETION})
        is.On<&WindowListener::OnWindow>(type);
}

/// A scene with the interface of every scene, and the services of the whole game.
class WindowsTest : public testing::Test {
protected:
    WindowsTest() {
        const auto folder = Current<DataFolder>().Path() / "templates";
        std::filesystem::create_directories(folder);
        std::ofstream(folder / "bell.json")
            << R"({ "template": "interface/window", "components": { "BellWindow": {} } })";
        std::ofstream(folder / "plain.json") << R"({ "name": "Plain" })";
        Current<Assets>().Add(folder);
        OpenScene();
        queue.Prepare();
        queue.Execute();
    }
    static Container& Install() {
        Container& container = *Current<RootContainer>().container;
        InstallProject(container);
        container.Bind<WindowListener>();
        container.Build();
        return container;
    }
    void OpenScene() {
        Current<Scene>().Clear();
        RunFor(0.05);
        const Template scene(ParseJson(R"({
            "name": "Scene", "components": { "SceneContext": {} },
            "children": [ { "template": "interface/cameras" }, { "template": "interface/canvases" } ] })"));
        scene.Instantiate();
    }

    std::shared_ptr<BellModel> Open(std::string address = "bell", bool breaks = false) {
        const auto model = std::make_shared<BellModel>(std::move(address));
        model->breaks = breaks;
        return windows.Show(model);
    }
    static void Tap(const SceneObject& object) {
        Current<Input>().Tap(Camera::Of(object.Layer)->WorldToScreen(object.GetTransform().Position()));
        RunFor(0.3);
    }
    static void TapBeside() {
        Current<Input>().Tap({10, 10});
        RunFor(0.3);
    }
    static void PressBack() {
        Current<Input>().PressKey(Input::Key::Back);
        Current<Input>().ReleaseKey(Input::Key::Back);
        RunFor(0.3);
    }

    SceneObject& Interface() { return *container.Resolve<IUIManager>().GetCanvas(UILayer::UI); }
    bool HasVeil() {
        const SceneObject* veil = Interface().Find("Veil (1)");
        return veil && veil->IsActive();
    }

    const LogLines log;
    Container& container = Install();
    WindowManager& windows = container.Resolve<WindowManager>();
    IActionQueueExecutor& queue = container.Resolve<IActionQueueExecutor>();
    WindowListener& listener = container.Resolve<WindowListener>();
};

TEST_F(WindowsTest, AWindowComesAndGoesInItsOrder) {
    const auto bell = Open();
    EXPECT_FALSE(bell->ShowInitiation().HasEnded());
    RunFor(0.1);
    EXPECT_TRUE(bell->ShowInitiation().HasSucceeded());
    EXPECT_TRUE(HasVeil());
    EXPECT_FALSE(Current<EventSystemContainer>().IsFree());  // until it is there
    RunFor(0.3);
    EXPECT_TRUE(bell->ShowCompletion().HasSucceeded());
    EXPECT_TRUE(Current<EventSystemContainer>().IsFree());

    windows.Hide(*bell);
    windows.Hide(*bell);  // the player, and the one who opened it
    EXPECT_FALSE(HasVeil());
    RunFor(0.3);
    EXPECT_TRUE(bell->HideCompletion().HasSucceeded());
    EXPECT_TRUE(bell->CancellationToken().IsCanceled());
    EXPECT_THAT(listener.heard,
                ElementsAre("SHOW_INITIATION", "SHOW_COMPLETION", "HIDE_INITIATION", "HIDE_COMPLETION"));
}

TEST_F(WindowsTest, ThePlayerClosesTheUpperWindowFirst) {
    const auto below = Open();
    RunFor(0.6);
    const auto above = Open();  // on top, at once
    RunFor(0.6);
    ASSERT_TRUE(above->ShowCompletion().HasSucceeded());
    EXPECT_EQ(Interface().Children()[1]->Name, "Veil (1)");  // between the two
    TapBeside();
    EXPECT_TRUE(above->HideCompletion().HasSucceeded());
    EXPECT_FALSE(below->HideInitiation().HasEnded());
    EXPECT_TRUE(HasVeil());
    PressBack();
    EXPECT_TRUE(below->HideCompletion().HasSucceeded());
    EXPECT_FALSE(HasVeil());
}

TEST_F(WindowsTest, TenWindowsInARowLeaveNothingBehind) {
    std::vector<std::shared_ptr<BellModel>> bells;
    for (int i = 0; i < 10; ++i) {
        bells.push_back(Open());
        RunFor(0.6);
        Tap(*Interface().Find("Window (1)/Close"));
        EXPECT_TRUE(bells.back()->HideCompletion().HasSucceeded());
    }
    EXPECT_EQ(Interface().Children().size(), 2);  // the veil and one window wait to be used again
    EXPECT_FALSE(HasVeil());
    EXPECT_TRUE(Current<EventSystemContainer>().IsFree());
    PressBack();
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(WindowsTest, WhoeverWaitsForAWindowThatCannotBeLearnsIt) {
    struct Case {
        const char* address;
        bool breaks;
        const char* error;
    };
    for (const auto& [address, breaks, error] :
         {Case{"nowhere", false, "There is no asset \"nowhere\""},
          Case{"plain", false, "UI <UIView> not found on path: plain"}, Case{"bell", true, "The bell is broken"}}) {
        LogLines::errors.clear();
        const auto bell = Open(address, breaks);
        RunFor(0.6);
        EXPECT_EQ(bell->HideCompletion().Status(), TaskStatus::Canceled) << address;
        EXPECT_THAT(LogLines::errors, testing::Contains(testing::HasSubstr(error)));
        EXPECT_TRUE(Current<EventSystemContainer>().IsFree());
        EXPECT_FALSE(HasVeil());
    }
    queue.Terminate();
    EXPECT_EQ(Open()->HideCompletion().Status(), TaskStatus::Canceled);
}

TEST_F(WindowsTest, AChangeOfSceneTakesTheWindowAndItsVeil) {
    const auto bell = Open();
    RunFor(0.6);
    queue.Terminate();
    OpenScene();
    EXPECT_EQ(bell->HideCompletion().Status(), TaskStatus::Canceled);
    queue.Prepare();
    queue.Execute();
    EXPECT_FALSE(HasVeil());
    Open();
    RunFor(0.6);
    EXPECT_TRUE(HasVeil());
    TapBeside();
    EXPECT_FALSE(HasVeil());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(WindowsTest, AWaitCanBeGivenUpOnlyAfterAWhile) {
    const auto wait = windows.Show(std::make_shared<TimeoutScreenModel>(2));
    RunFor(1.5);
    TapBeside();
    EXPECT_FALSE(wait->HideInitiation().HasEnded());
    RunFor(1);
    TapBeside();
    EXPECT_TRUE(wait->HideCompletion().HasSucceeded());
    EXPECT_TRUE(wait->GaveUp().IsCanceled());

    const auto quick = windows.Show(std::make_shared<TimeoutScreenModel>(2));
    quick->EndWait();
    RunFor(0.6);
    EXPECT_TRUE(quick->HideCompletion().HasSucceeded());
    EXPECT_FALSE(quick->GaveUp().IsCanceled());
}

TEST_F(WindowsTest, ANewAlertTakesThePlaceOfTheOld) {
    auto& alerts = container.Resolve<AlertManager>();
    const auto first = std::make_shared<AlertModel>("one"), second = std::make_shared<AlertModel>("two");
    alerts.ShowAlert(first).Forget();
    RunFor(1);
    alerts.ShowAlert(second).Forget();
    RunFor(0.1);
    EXPECT_EQ(first->HideCompletion().Status(), TaskStatus::Canceled);
    RunFor(2.5);
    EXPECT_FALSE(second->HideCompletion().HasEnded());
    RunFor(0.6);
    EXPECT_TRUE(second->HideCompletion().HasSucceeded());
}

// ---- The HUD -------------------------------------------------------------------------------------------------------

class BellHUD final : public HUD {
    DESCRIBED(BellHUD)
};
DESCRIBE(BellHUD) { is.A<HUD>(); }

TEST_F(WindowsTest, TheHUDComesBackWhenEverybodyHasLetIt) {
    const Template hud(ParseJson(R"({
        "name": "HUD", "stretch": [0, 0, 0, 0], "components": {
            "UIAnimator": { "Show": "TopToCenter", "Hide": "CenterToTop" }, "BellHUD": { "UIAnimator": "#" } } })"));
    SceneObject& object = hud.Instantiate(&Interface());
    object.Get<BellHUD>()->Show().Forget();
    const auto say = [&](std::string_view event) {
        container.Resolve<EventDispatcher>().Dispatch(SignalEvent(event));
        RunFor(0.3);
    };
    say(HUDEvent::SHOW);  // nobody has asked it to go
    EXPECT_TRUE(object.IsActive());
    say(HUDEvent::HIDE);
    say(HUDEvent::HIDE);
    say(HUDEvent::SHOW);
    EXPECT_FALSE(object.IsActive());
    say(HUDEvent::SHOW);
    EXPECT_TRUE(object.IsActive());
    EXPECT_EQ(object.GetTransform().AnchoredPosition(), Vector2());
}

TEST_F(WindowsTest, TheHUDIsSeenUntilItsPanelsHaveLeft) {
    const Template hud(ParseJson(R"({
        "name": "HUD", "stretch": [0, 0, 0, 0], "components": {
            "UIAnimator": { "Panels": [ { "Panel": "#Bar", "Show": "BottomToCenter", "Hide": "CenterToBottom", "Distance": 200 } ] },
            "BellHUD": { "UIAnimator": "#" } },
        "children": [ { "name": "Bar", "stretch": [0, 0, 0, 0] } ] })"));
    SceneObject& object = hud.Instantiate(&Interface());
    object.Get<BellHUD>()->Show().Forget();
    container.Resolve<EventDispatcher>().Dispatch(SignalEvent(HUDEvent::HIDE));
    const auto wayOfBar = [&] { return object.Find("Bar")->GetTransform().AnchoredPosition().y; };
    RunFor(UIAnimator::DURATION / 2);
    EXPECT_TRUE(object.IsActive());
    EXPECT_NEAR(wayOfBar(), -100, 50);
    RunFor(UIAnimator::DURATION);
    EXPECT_FALSE(object.IsActive());
    EXPECT_EQ(wayOfBar(), -200);
}

}  // namespace
