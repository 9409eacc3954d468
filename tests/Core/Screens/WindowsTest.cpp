/*
 * Tests the life of windows, alerts, HUDs and widgets on top of WindowFixture. Open shows a
 * BellModel, whose tasks for showing and hiding tell how far its window has come. BellWindow takes
 * from the model whether to fail or to wait while opening, and writes back to rings when an event
 * reaches it, so exact counts reveal which events arrived. Views are reused by later windows,
 * which is why several tests open another window after the first and check that nothing was
 * carried over. Time passes only when a test runs the loop, so the durations between steps matter.
 */
#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/HUD/Overlay.h"
#include "Core/Screens/HUD/WidgetComponent.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/WindowFixture.h"
#include "Core/Screens/Windows/Alert.h"
#include "Core/Screens/Windows/TimeoutScreen.h"

using namespace Core;

namespace {

constexpr std::string_view RING = "BellEvent.RING", TOLL = "BellEvent.TOLL", LEAVE = "BellEvent.LEAVE";

class BellModel final : public WindowModel {
    DESCRIBED(BellModel)
public:
    explicit BellModel(std::string address = "bell") : WindowModel(std::move(address)) {}
    bool breaks = false;
    // OnInitialize waits for this task, so the window does not complete its show initiation before
    // the task has ended. Set it before the model is shown.
    Task<> preparation = Done();
    // Raised by both BellWindow and Clapper. OnLeave sets it to -1 to mark that it ran to its end.
    int rings = 0;
};
DESCRIBE(BellModel) { is.A<WindowModel>(); }

class BellWindow final : public Window<BellModel>, public IWidgetVisibilityController {
    DESCRIBED(BellWindow)
public:
    WidgetState GetWidgetVisibility(const std::string&) const override { return WidgetState::Veil; }
    Task<> OnInitialize() override { co_await Model()->preparation; }
    // This is no coroutine, so the exception leaves the call itself instead of being stored in the
    // returned task.
    Task<> ShowInitiation(CancelToken) override {
        if (Model()->breaks) throw std::runtime_error("Simulated failure");
        return Done();
    }
    void OnRing() { ++Model()->rings; }
    // Has no end of its own and stops only by being canceled. Within 0.25 seconds it counts at 0.1
    // and 0.2, which gives 2.
    Task<> OnToll() {
        while (true) {
            co_await Delay(0.1);
            ++Model()->rings;
        }
    }
    Task<> OnLeave() {
        // Keeps its own reference, because the window may no longer hold this model after Hide.
        const auto model = std::static_pointer_cast<BellModel>(GetModel());
        co_await Hide();
        model->rings = -1;
    }
};
DESCRIBE(BellWindow) {
    is.A<Window<BellModel>>();
    is.A<IWidgetVisibilityController>();
    is.On<&BellWindow::OnRing>(RING);
    is.On<&BellWindow::OnToll>(TOLL);
    is.On<&BellWindow::OnLeave>(LEAVE);
    // This event and UPDATE below raise rings as well, so the exact counts in the tests would be
    // too high if either of them reached the window.
    is.On<&BellWindow::OnRing>(WindowEvent::HIDE_COMPLETION);
    is.On<&BellWindow::OnRing>(WidgetVisibilityEvent::UPDATE);
}

/// A component inside the window, which receives events like the window itself.
class Clapper final : public Component {
    DESCRIBED(Clapper)
    void OnRing() { ++Owner().GetInParents<BellWindow>()->Model()->rings; }
};
DESCRIBE(Clapper) {
    is.A<Component>();
    is.On<&Clapper::OnRing>(RING);
}

class WindowListener final : public Object {
    DESCRIBED(WindowListener)
public:
    std::vector<std::string> events;
    // Keeps the part after the first dot, as "RING" from "BellEvent.RING". Without a dot, npos + 1
    // wraps to 0 and the whole type is kept.
    void OnWindow(const WindowEvent& event) { events.push_back(event.Type.substr(event.Type.find('.') + 1)); }
};
DESCRIBE(WindowListener) {
    for (const std::string_view type : {WindowEvent::SHOW_INITIATION, WindowEvent::SHOW_COMPLETION,
                                        WindowEvent::HIDE_INITIATION, WindowEvent::HIDE_COMPLETION})
        is.On<&WindowListener::OnWindow>(type);
}

class WindowsTest : public WindowFixture {
protected:
    // "bell" extends the common window with BellWindow and a child that hears the same events.
    // "plain" loads but has no view component, for the case in which opening fails.
    WindowsTest() {
        AddTemplate("bell", R"({ "template": "interface/window", "components": { "BellWindow": {} },
            "children": [ { "name": "Clapper", "components": { "Clapper": {} } } ] })");
        AddTemplate("plain", R"({ "name": "Plain" })");
    }

    // Returns before the window is open. The caller has to run the loop and follow the tasks of
    // the model.
    std::shared_ptr<BellModel> Open(std::string address = "bell", bool breaks = false) {
        const auto model = std::make_shared<BellModel>(std::move(address));
        model->breaks = breaks;
        return windows.Show(model);
    }

    void Send(std::string_view event) { container.Resolve<EventDispatcher>().Dispatch(SignalEvent(event)); }
    void Ring() { Send(RING); }

    const std::shared_ptr<WindowListener> listener = container.Make<WindowListener>();
};

TEST_F(WindowsTest, WindowOpensAndClosesInOrder) {
    const auto bell = Open();
    EXPECT_FALSE(bell->ShowInitiation().HasEnded());
    RunFor(0.1);
    EXPECT_TRUE(bell->ShowInitiation().HasSucceeded());
    EXPECT_TRUE(HasVeil());
    EXPECT_FALSE(Current<EventSystemContainer>().IsFree());  // until the window is open
    RunFor(0.3);
    EXPECT_TRUE(bell->ShowCompletion().HasSucceeded());
    EXPECT_TRUE(Current<EventSystemContainer>().IsFree());
    EXPECT_TRUE(windows.IsShowCompleted("BellWindow"));
    EXPECT_FALSE(windows.IsHideInitiated("BellWindow"));

    // The veil goes at once, while the window needs time to close. The second call must change
    // nothing, as the listener expects a single HIDE_INITIATION.
    windows.Hide(*bell);
    windows.Hide(*bell);  // both the player and the caller may close it
    EXPECT_FALSE(HasVeil());
    EXPECT_TRUE(Interface().Find("Shade")) << "The shade should stay until the closing animation is over";
    RunFor(0.3);
    EXPECT_FALSE(Interface().Find("Shade"));
    EXPECT_TRUE(bell->HideCompletion().HasSucceeded());
    EXPECT_TRUE(bell->CancellationToken().IsCanceled());
    EXPECT_THAT(listener->events,
                ElementsAre("SHOW_INITIATION", "SHOW_COMPLETION", "HIDE_INITIATION", "HIDE_COMPLETION"));
}

TEST_F(WindowsTest, TopmostWindowClosesFirst) {
    const auto below = Open();
    RunFor(0.6);
    const auto above = Open();  // opens on top at once
    RunFor(0.6);
    ASSERT_TRUE(above->ShowCompletion().HasSucceeded());
    EXPECT_EQ(Interface().Children()[1]->Name, "Veil (1)");  // the veil lies between both windows
    TapOutside();
    EXPECT_TRUE(above->HideCompletion().HasSucceeded());
    EXPECT_FALSE(below->HideInitiation().HasEnded());
    // The veil now serves the remaining window instead of disappearing with the upper one.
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
        // The path stays "Window (1)" in all ten rounds because the view of the first window is
        // used again.
        Tap(*Interface().Find("Window (1)/Close"));
        EXPECT_TRUE(bells.back()->HideCompletion().HasSucceeded());
    }
    EXPECT_EQ(Interface().Children().size(), 2);  // the veil and one window are kept for reuse
    EXPECT_FALSE(HasVeil());
    EXPECT_TRUE(Current<EventSystemContainer>().IsFree());
    // With no window open, the back key must not cause an error.
    PressBack();
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(WindowsTest, WindowThatCannotOpenCancelsItsTasks) {
    struct Case {
        const char* address;
        bool breaks;
        const char* error;
    };
    for (const auto& [address, breaks, error] :
         {Case{"nowhere", false, "There is no asset \"nowhere\""},
          Case{"plain", false, "UI <UIView> not found on path: plain"}, Case{"bell", true, "Simulated failure"}}) {
        // The list is shared, so an error from the previous case could otherwise satisfy the check
        // of this one.
        LogLines::errors.clear();
        const auto bell = Open(address, breaks);
        RunFor(0.6);
        EXPECT_EQ(bell->HideCompletion().Status(), TaskStatus::Canceled) << address;
        EXPECT_THAT(LogLines::errors, testing::Contains(testing::HasSubstr(error)));
        EXPECT_TRUE(Current<EventSystemContainer>().IsFree());
        EXPECT_FALSE(HasVeil());
    }
    // Once the queue is terminated, a new window does not open: its model is canceled without a
    // step of the loop.
    queue.Terminate();
    EXPECT_EQ(Open()->HideCompletion().Status(), TaskStatus::Canceled);
}

/// A coroutine that waits for a window keeps its model alive, and continues only when the window closes.
class OpenWindowTest : public WindowsTest, public testing::WithParamInterface<int> {
protected:
    static Task<> WaitUntilClosed(std::shared_ptr<BellModel> bell) { co_await bell->HideCompletion(); }
};

TEST_P(OpenWindowTest, IsDestroyedWhenTheGameEnds) {
    const auto bell = Open();
    WaitUntilClosed(bell).Forget();
    leakCheck = bell;
    // Ends the test after 0 to 4 frames of 1/60 second, so that the window is caught at different
    // moments of opening while the coroutine still waits for it.
    for (int frame = 0; frame < GetParam(); ++frame) Current<Loop>().Step(1.0f / 60);
}
INSTANTIATE_TEST_SUITE_P(Frames, OpenWindowTest, testing::Range(0, 5));

TEST_F(WindowsTest, WindowReceivesEventsOnlyWhileVisible) {
    Ring();
    const auto first = Open();
    RunFor(0.6);
    Ring();
    EXPECT_EQ(first->rings, 2) << "The event should reach the window and its child component once each";
    windows.Hide(*first);
    Ring();
    EXPECT_EQ(first->rings, 4) << "A closing window should receive events until it has disappeared";
    RunFor(0.3);
    Ring();
    const auto second = Open();
    RunFor(0.6);
    Ring();
    EXPECT_EQ(second->rings, 2);
    second->Destroy();
    Ring();
    // The sum is 4 + 2. The rings sent before the first window, between the two and after Destroy
    // were not counted.
    EXPECT_EQ(first->rings + second->rings, 6);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(WindowsTest, ClosingAWindowCancelsAllTasksButTheClosingOne) {
    for (const bool isDestroyed : {false, true}) {
        const auto bell = Open();
        RunFor(0.6);
        Send(TOLL);
        RunFor(0.25);
        EXPECT_EQ(bell->rings, 2);
        if (isDestroyed)
            bell->Destroy();
        else
            Send(LEAVE);
        RunFor(0.4);
        // The -1 also proves that the toll has stopped, since one more stroke would have raised it
        // to 0.
        EXPECT_EQ(bell->rings, isDestroyed ? 2 : -1)
            << "Closing should cancel all tasks of the window except the one that closes it";
        const auto next = Open();
        RunFor(0.6);
        // The next window must not inherit the toll, even if it gets the same view.
        EXPECT_EQ(next->rings, 0);
        windows.Hide(*next);
        RunFor(0.3);
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(WindowsTest, WindowDestroyedWhileOpeningDoesNotAffectTheNext) {
    const TaskSource<> never, later;
    const auto first = std::make_shared<BellModel>(), second = std::make_shared<BellModel>();
    first->preparation = never.GetTask();
    second->preparation = later.GetTask();
    windows.Show(first);
    RunFor(0.2);
    EXPECT_FALSE(Current<EventSystemContainer>().IsFree());
    first->Destroy();
    EXPECT_TRUE(Current<EventSystemContainer>().IsFree());

    windows.Show(second);
    RunFor(0.2);
    // Completes the preparation of the destroyed window late. Whatever continues there must not
    // open the second window.
    never.TrySet();
    RunFor(0.6);
    EXPECT_FALSE(second->ShowInitiation().HasEnded()) << "The second window should wait for its own preparation";
    later.TrySet();
    RunFor(0.6);
    EXPECT_TRUE(second->ShowCompletion().HasSucceeded());
}

TEST_F(WindowsTest, TwoQuickTapsOpenOneWindow) {
    SceneObject& button = Template(ParseJson(R"({ "name": "Bell", "components": {
        "Image": {}, "Button": {}, "ClickHandler": {} } })"))
                              .Instantiate(&Interface());
    std::vector<std::shared_ptr<BellModel>> bells;
    button.Get<ClickHandler>()->OnClick = [&] { bells.push_back(Open()); };
    const Vector2 position = Camera::Of(button.Layer)->WorldToScreen(button.GetTransform().Position());
    // Both taps arrive without a step of the loop between them. The fixture's Tap would not do
    // here, as it runs 0.3 seconds after the tap.
    Current<Input>().Tap(position);
    Current<Input>().Tap(position, 1);
    RunFor(0.6);
    EXPECT_EQ(bells.size(), 1);
}

TEST_F(WindowsTest, WindowThatWaitsUntilSeenIgnoresEarlyTaps) {
    AddTemplate("alarm",
                R"({ "template": "bell", "name": "Alarm", "components": { "UIContainer": { "WaitsUntilSeen": true } },
        "children": [ { "name": "Stop", "size": [300, 200], "components": { "Image": {}, "Button": { "OnClick": ["#.Close"] } } } ] })");
    const auto alarm = Open("alarm");
    RunFor(0.2);
    const SceneObject& stop = *Interface().Find("Alarm (1)/Stop");
    // A tap takes 0.3 seconds, so these five fall between 0.2 and 1.4 seconds after opening. The
    // one that has to work comes at 0.2 + 1.5 + 0.8 = 2.5 seconds.
    for (int taps = 0; taps < 5; ++taps) Tap(stop);
    EXPECT_FALSE(alarm->HideInitiation().HasEnded());
    RunFor(0.8);
    Tap(stop);
    EXPECT_TRUE(alarm->HideInitiation().HasEnded())
        << "A tap should close the window once the player has had time to see it";
}

TEST_F(WindowsTest, ClickHandlerIgnoresClicksUntilItsTaskCompletes) {
    SceneObject& button = Interface().GetScene().Create("Button", &Interface());
    auto& click = button.Add<ClickHandler>();
    int begun = 0;
    const TaskSource<> advert;
    // The comma operator counts the click and then returns the task, which keeps the handler busy
    // until advert is set.
    click.OnClick = [&, task = advert.GetTask()] { return ++begun, task; };
    for (int tap = 0; tap < 3; ++tap) click.OnBackButton();
    EXPECT_EQ(begun, 1);
    advert.TrySet();
    click.OnBackButton();
    EXPECT_EQ(begun, 2);
    // An empty action must be accepted when the click arrives.
    click.OnClick = nullptr;
    click.OnBackButton();
}

class BellQuestion final : public QuestionModel<int> {
    DESCRIBED(BellQuestion)
public:
    BellQuestion() : QuestionModel("bell", 7) {}
};
DESCRIBE(BellQuestion) { is.A<QuestionModel<int>>(); }

TEST_F(WindowsTest, ClosedQuestionReturnsItsDefaultAnswer) {
    const auto question = std::make_shared<BellQuestion>();
    // AskAgain discards the answer 1, so Wait is pending again. After Destroy it no longer reopens
    // the question, and the default answer 7 remains.
    question->Give(1);
    question->AskAgain();
    EXPECT_FALSE(question->Wait().HasEnded());
    question->Destroy();
    question->AskAgain();
    EXPECT_EQ(question->Wait().Result(), 7);
}

TEST_F(WindowsTest, ChangingTheSceneRemovesTheWindowAndItsVeil) {
    const auto bell = Open();
    RunFor(0.6);
    // The queue ends before its scene and starts again when the new scene is there. The window
    // opened afterwards shows that the old one left nothing that blocks the queue or the veil.
    queue.Terminate();
    OpenScene();
    EXPECT_EQ(bell->HideCompletion().Status(), TaskStatus::Canceled);
    queue.Prepare();
    queue.Execute();
    EXPECT_FALSE(HasVeil());
    Open();
    RunFor(0.7);
    EXPECT_TRUE(HasVeil());
    TapOutside();
    EXPECT_FALSE(HasVeil());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(WindowsTest, WaitingScreenCanBeClosedOnlyAfterItsTimeout) {
    const auto wait = windows.Show(std::make_shared<TimeoutScreenModel>(2));
    // The timeout is 2 seconds. The first tap comes at 1.5 and is ignored, the second at 1.5 + 0.3
    // + 1 = 2.8 and closes the screen.
    RunFor(1.5);
    TapOutside();
    EXPECT_FALSE(wait->HideInitiation().HasEnded());
    RunFor(1);
    TapOutside();
    EXPECT_TRUE(wait->HideCompletion().HasSucceeded());
    // Tells the two endings apart: the token is canceled if the player closes the screen, but not
    // if EndWait does.
    EXPECT_TRUE(wait->CloseToken().IsCanceled());

    const auto quick = windows.Show(std::make_shared<TimeoutScreenModel>(2));
    quick->EndWait();
    RunFor(0.6);
    EXPECT_TRUE(quick->HideCompletion().HasSucceeded());
    EXPECT_FALSE(quick->CloseToken().IsCanceled());
}

TEST_F(WindowsTest, WaitingScreenAppearsWithoutAnimation) {
    for (int time = 0; time < 2; ++time) {  // the second screen reuses the view of the first
        const auto wait = windows.Show(std::make_shared<TimeoutScreenModel>(30));
        RunFor(0.1);
        EXPECT_TRUE(wait->ShowCompletion().HasSucceeded());
        const auto* screen = Interface().GetInChildren<TimeoutScreen>();
        ASSERT_TRUE(screen);
        // Closing may have changed the scale and alpha of the view, so the second round shows
        // whether they are reset.
        EXPECT_EQ(screen->GetTransform().LocalScale().x, 1);
        EXPECT_EQ(screen->Group().Alpha, 1);
        wait->EndWait();
        RunFor(0.5);
        EXPECT_TRUE(wait->HideCompletion().HasSucceeded());
    }
}

TEST_F(WindowsTest, WindowWithoutAVeilStillBlocksButtonsBesideIt) {
    AddTemplate("bare", R"({ "template": "interface/window", "components": {
        "BellWindow": {}, "UIContainer": { "UseVeil": false, "ListenOnVeilClick": false } } })");
    // "Pressed" starts hidden and is turned on by the button, so it records whether the tap got
    // through. The button sits in a corner, where the window does not cover it.
    const Template beneath(ParseJson(R"({ "name": "Play", "anchor": [0, 0], "at": [50, -50], "size": [100, 100],
        "components": { "Image": {}, "Button": { "OnClick": [{ "#Pressed.SetActive": true }] } },
        "children": [ { "name": "Pressed", "active": false } ] })"));
    const SceneObject& play = beneath.Instantiate(&Interface());
    Open("bare");
    RunFor(0.6);
    Tap(play);
    EXPECT_FALSE(play.Find("Pressed")->IsActiveSelf());
}

TEST_F(WindowsTest, NewAlertReplacesThePreviousOne) {
    auto& alerts = container.Resolve<AlertManager>();
    const auto first = std::make_shared<AlertModel>("one"), second = std::make_shared<AlertModel>("two");
    alerts.ShowAlert(first).Forget();
    RunFor(1);
    alerts.ShowAlert(second).Forget();
    RunFor(0.1);
    EXPECT_EQ(first->HideCompletion().Status(), TaskStatus::Canceled);
    // Counted from the second alert, this is 2.6 seconds, when it must still be there. By 3.2
    // seconds it has closed.
    RunFor(2.5);
    EXPECT_FALSE(second->HideCompletion().HasEnded());
    RunFor(0.6);
    EXPECT_TRUE(second->HideCompletion().HasSucceeded());
}

TEST_F(WindowsTest, AlertWithoutACanvasEndsWithoutErrors) {
    const LogLines log;
    const auto alert = std::make_shared<AlertModel>("one");
    container.Resolve<IUIManager>().GetCanvas(alert->Layer)->Destroy();
    RunFor(0.1);
    container.Resolve<AlertManager>().ShowAlert(alert).Forget();
    // The task has to end although there is nowhere to show the alert, or code waiting for it
    // would hang.
    EXPECT_TRUE(alert->HideCompletion().HasEnded());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

// ---- The HUD -------------------------------------------------------------------------------------------------------

class BellHUD final : public HUD {
    DESCRIBED(BellHUD)
};
DESCRIBE(BellHUD) { is.A<HUD>(); }

TEST_F(WindowsTest, HUDNeedsOneShowEventPerHideEvent) {
    const Template hud(ParseJson(R"({
        "name": "HUD", "stretch": [0, 0, 0, 0], "components": {
            "UIAnimator": { "Show": "TopToCenter", "Hide": "CenterToTop" }, "BellHUD": { "UIAnimator": "#" } } })"));
    SceneObject& object = hud.Instantiate(&Interface());
    object.Get<BellHUD>()->Show().Forget();
    const auto sendAndWait = [&](std::string_view event) {
        container.Resolve<EventDispatcher>().Dispatch(SignalEvent(event));
        RunFor(0.3);
    };
    // If this counted as -1, two HIDE events and one SHOW would add up to 0 and the HUD would
    // already be visible at the next check. Ignored, they leave 1 and the HUD stays hidden.
    sendAndWait(HUDEvent::SHOW);  // has no effect without an earlier HIDE
    EXPECT_TRUE(object.IsActive());
    sendAndWait(HUDEvent::HIDE);
    sendAndWait(HUDEvent::HIDE);
    sendAndWait(HUDEvent::SHOW);
    EXPECT_FALSE(object.IsActive());
    sendAndWait(HUDEvent::SHOW);
    EXPECT_TRUE(object.IsActive());
    EXPECT_EQ(object.GetTransform().AnchoredPosition(), Vector2());
}

TEST_F(WindowsTest, HiddenHUDReturnsAfterHideAndShowEvents) {
    const Template hud(ParseJson(R"({ "name": "HUD", "stretch": [0, 0, 0, 0], "components": { "BellHUD": {} } })"));
    SceneObject& object = hud.Instantiate(&Interface());
    object.Get<BellHUD>()->Show().Forget();
    // Hiding by method does not count as a HIDE event, so the first SHOW has nothing to undo.
    // Without a UIAnimator the HUD changes at once and the loop need not run.
    object.Get<BellHUD>()->Hide().Forget();
    Send(HUDEvent::SHOW);
    EXPECT_FALSE(object.IsActive());  // SHOW has no effect without an earlier HIDE
    Send(HUDEvent::HIDE);
    Send(HUDEvent::SHOW);
    EXPECT_TRUE(object.IsActive());
}

// ---- Widgets -------------------------------------------------------------------------------------------------------

TEST_F(WindowsTest, PushLayerRaisesAWidgetUntilPopLayer) {
    const Template widget(ParseJson(R"({ "components": { "Button": {}, "WidgetComponent": {} } })"));
    SceneObject& object = widget.Instantiate(&Interface());
    auto& chest = *object.Get<WidgetComponent>();
    chest.PushLayer();
    chest.PushLayer();
    EXPECT_EQ(object.Get<Canvas>()->SortingOrder, 20);
    EXPECT_TRUE(object.Get<GraphicRaycaster>());
    // A single PopLayer is enough after two pushes to remove the added Canvas.
    chest.PopLayer();
    RunFor(0.1);
    EXPECT_FALSE(object.Get<Canvas>());
    chest.SetInteractable(false);
    EXPECT_FALSE(object.Get<Button>()->IsUsable());
}

class GoodNews final : public UIModule<> {
    DESCRIBED(GoodNews)
};
DESCRIBE(GoodNews) { is.A<UIModule<>>(); }

TEST_F(WindowsTest, OverlayEventsAddAndRemoveModules) {
    AddTemplate("news", R"({ "components": { "GoodNews": {} } })");
    const auto news = std::make_shared<UIModuleInjection>("news", "overlay", "news");
    const auto isShownAfter = [&](std::string_view event) {
        // The same request object is used to inject and to reject the module.
        container.Resolve<EventDispatcher>().Dispatch(OverlayEvent(event, news));
        RunFor(0.1);
        return container.Resolve<IUIManager>().GetCanvas(UILayer::Overlay)->GetInChildren<GoodNews>() != nullptr;
    };
    RunFor(0.1);
    EXPECT_TRUE(isShownAfter(OverlayEvent::INJECT));
    EXPECT_FALSE(isShownAfter(OverlayEvent::REJECT));
}

class BellTower final : public UIComponent<>, public ISingleInstance {
    // Runs on injection, so an instance made without CreateUI also reports itself. That is how the
    // manager notices the second tower below.
    DESCRIBED(BellTower)
    void Join(IUIManager* manager) { manager->Register(*this); }
};
DESCRIBE(BellTower) {
    is.A<UIComponent<>>();
    is.InjectedBy<&BellTower::Join>();
}

TEST_F(WindowsTest, SingleInstanceViewIsCreatedOnlyOnce) {
    AddTemplate("tower", R"({ "components": { "BellTower": {} } })");
    auto& screens = container.Resolve<IUIManager>();
    const auto create = [&] { return screens.CreateUI<BellTower>("tower", UILayer::None).Result(); };
    const Link<BellTower> first = create();
    ASSERT_TRUE(first);
    EXPECT_FALSE(first->Owner().Parent());
    EXPECT_FALSE(first->IsActive());
    EXPECT_EQ(create(), first);
    // Goes past CreateUI, which would have returned the existing tower.
    Instantiate("tower");
    EXPECT_THAT(log.errors, ElementsAre("[UI Manager] singleton instance of BellTower already exists!"));
    screens.Unregister(*first);
    EXPECT_NE(create(), first);
}

TEST_F(WindowsTest, HUDStaysVisibleUntilItsPanelsHaveMovedOut) {
    const Template hud(ParseJson(R"({
        "name": "HUD", "stretch": [0, 0, 0, 0], "components": {
            "UIAnimator": { "Panels": [ { "Panel": "#Bar", "Show": "BottomToCenter", "Hide": "CenterToBottom", "Distance": 200 } ] },
            "BellHUD": { "UIAnimator": "#" } },
        "children": [ { "name": "Bar", "stretch": [0, 0, 0, 0] } ] })"));
    SceneObject& object = hud.Instantiate(&Interface());
    object.Get<BellHUD>()->Show().Forget();
    container.Resolve<EventDispatcher>().Dispatch(SignalEvent(HUDEvent::HIDE));
    const auto barOffset = [&] { return object.Find("Bar")->GetTransform().AnchoredPosition().y; };
    // Halfway through, the bar has moved about 100 of its 200 units down, and the HUD has to stay
    // active for the movement to be seen. The tolerance of 50 leaves room for a speed that is not
    // constant.
    RunFor(UIAnimator::DURATION / 2);
    EXPECT_TRUE(object.IsActive());
    EXPECT_NEAR(barOffset(), -100, 50);
    RunFor(UIAnimator::DURATION);
    EXPECT_FALSE(object.IsActive());
    EXPECT_EQ(barOffset(), -200);
}

}  // namespace
