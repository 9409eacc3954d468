/*
 * Follows the game's launch when it works, fails, hangs or is not allowed to go on, and shows
 * single templates without any launch. FailedStartTest::Play runs the application for up to 30
 * seconds and calls a function just before the launch, in which each test plants its trouble. The
 * tests then look at the questions put to the fake system, at the loading screen and at the result
 * of the launch. A result of true from Play means that the player chose to start again.
 */
#include <fstream>

#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Screens/States/LoadingScreen.h"
#include "Core/Services/Consent/GDPRWindow.h"
#include "Core/Start/Launcher.h"
#include "Core/Texts/Locale.h"
#include "Core/Texts/SystemMessages.h"
#include "Engine/Application.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Device/Files.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Input/Input.h"
#include "Engine/Scene/Scene.h"
#include "Fakes.h"
#include "Game/Level/BoardsView.h"

using namespace Game;

namespace {

// Returns the first match among all objects of the scene, or null. The tests also use null as
// proof that a screen is gone.
template<class T> T* Find() {
    for (const auto& root : Current<Scene>().Roots()) {
        if (T* found = root->GetInChildren<T>()) return found;
    }
    return nullptr;
}

/// Records the events that are sent during the start.
class StartListener final : public Object {
    DESCRIBED(StartListener)
public:
    std::vector<std::string> received;
    void OnEvent(const Event& event) { received.push_back(std::string(event.Type)); }
};
// One handler serves all six types. Events of other types are not recorded and can't disturb the
// comparison of the order.
DESCRIBE(StartListener) {
    for (const std::string_view type :
         {ApplicationEventSignal::INITIAL, ApplicationEventSignal::STARTUP, ProfileEventSignal::LOADED,
          ApplicationEventSignal::SETUPED, GameStateEvent::CHANGED, ApplicationEventSignal::STARTED}) {
        is.On<&StartListener::OnEvent>(type);
    }
}

class FlakySetup final : public Object, public ISetupable {
    DESCRIBED(FlakySetup)
public:
    // Returns the old value of works and sets it to true, so the first call fails and each later
    // one succeeds.
    Task<bool> Setup() override { return Done(std::exchange(works, true)); }
    bool works = false;
};
DESCRIBE(FlakySetup) {
    is.A<ISetupable>();
    is.Marked(SetupAttribute{.Grant = {SetupID::World}});
}

TEST(GameStartTest, SendsItsEventsInOrderAndRetriesAFailedSetup) {
    const LogLines log;
    Context::Get().Set(std::make_shared<Display>(Display::Kind::Nothing, Vector2{1080, 1920}, ""));
    Container& container = *Current<RootContainer>().container;
    container.Bind<StartListener>();
    container.Bind<FlakySetup>();
    // Makes the start depend on the setup that FlakySetup grants, so that its failure can't be
    // passed over.
    Current<RequiredSetup>().Ids.push_back(SetupID::World);
    // Resolved before the launch, so that the listener exists when the first event is sent.
    auto& listener = container.Resolve<StartListener>();
    const Task<> start = Launch();
    RunFor(2);
    // The same task succeeds after the retry below. Until the player decides, the launch is
    // waiting and not over.
    EXPECT_FALSE(start.HasSucceeded());
    auto* screen = Find<InitialLoadingScreen>();
    ASSERT_TRUE(screen);
    const SceneObject* failure = screen->Owner().Find("Canvas/Middle/Failure");
    EXPECT_TRUE(failure->IsActive());
    EXPECT_EQ(failure->Find("Text")->Get<Label>()->Text, "The game could not start: FlakySetup");
    EXPECT_EQ(screen->Owner().Find("Canvas/Middle/Percent")->Get<Label>()->Text, "75%");

    const SceneObject* tryAgain = failure->Find("TryAgain");
    Current<Input>().Tap(Camera::Of(tryAgain->Layer)->WorldToScreen(tryAgain->GetTransform().Position()));
    RunFor(2);
    EXPECT_TRUE(start.HasSucceeded());
    EXPECT_FALSE(Find<InitialLoadingScreen>());
    EXPECT_TRUE(Find<BoardsView>());
    // The retry must not send earlier events again: STARTUP and LOADED appear once although the
    // setup ran twice. SETUPED comes after the setup has succeeded.
    EXPECT_THAT(listener.received, ElementsAre("ApplicationEventSignal.INITIAL", "GameStateEvent.CHANGED",
                                               "ApplicationEventSignal.STARTUP", "ProfileEventSignal.LOADED",
                                               "ApplicationEventSignal.SETUPED", "GameStateEvent.CHANGED",
                                               "ApplicationEventSignal.STARTED"));
}

class ThrowingService final : public Object, public IInitializable {
    DESCRIBED(ThrowingService)
public:
    void Initialize() override { throw std::runtime_error("Simulated failure of a service"); }
};
DESCRIBE(ThrowingService) { is.A<IInitializable>(); }

class HangingSetup final : public Object, public ISetupable {
    DESCRIBED(HangingSetup)
public:
    Task<bool> Setup() override {
        // The condition stays false, so this setup neither succeeds nor fails.
        co_await WaitUntil([] { return false; });
        co_return true;
    }
};
DESCRIBE(HangingSetup) {
    is.A<ISetupable>();
    is.Marked(SetupAttribute{.Grant = {SetupID::World}});
}

class FailedStartTest : public testing::Test {
protected:
    /// Runs the game for 30 seconds. Returns true if the player chooses to start it again.
    bool Play(const std::function<void()>& prepare) {
        return Current<Application>().Run({.isHeadless = true, .seconds = 30}, "", [&] {
            prepare();
            // Kept in a member, so that a test can still ask for the outcome after the run has
            // ended.
            start = Launch();
        });
    }
    const LogLines log;
    FakeNative& native = Install<Native, FakeNative>();
    Task<> start = Done();
};

TEST_F(FailedStartTest, UsesASystemDialogWithoutALoadingScreen) {
    // No other code asks for this service, so it has to be created eagerly for its exception to
    // reach the start.
    const auto bindThrowingService = [] { Current<RootContainer>().container->Bind<ThrowingService>().Eagerly(); };
    EXPECT_TRUE(Play(bindThrowingService));
    EXPECT_THAT(native.questions, ElementsAre("That didn’t work: Something went wrong on the way."));
    EXPECT_THROW(start.Result(), std::runtime_error);
}

TEST_F(FailedStartTest, PlayerCanQuitIfTheLevelFailsToLoad) {
    // Makes the fake choose to quit. With its initial answer the game would start again, as in the
    // previous test.
    native.answer = 1;
    EXPECT_FALSE(Play([] {
        // Adds a folder whose level scene breaks off after the opening brace, so the level can't
        // be read.
        const std::filesystem::path folder = Current<DataFolder>().Path() / "assets";
        std::filesystem::create_directories(folder / "scenes");
        std::ofstream(folder / "scenes/level.json") << "{";
        Current<Assets>().Add(folder);
    }));
    EXPECT_EQ(native.questions.size(), 1u);
    EXPECT_THROW(start.Result(), std::runtime_error);
    EXPECT_TRUE(Find<InitialLoadingScreen>()) << "The loading screen should stay open while the player decides";
}

/// Checks that the loading screen shows no failure after 10 seconds. Taps "Try again" after the given time and returns
/// the message above it.
Task<std::string> TryAgainAfter(double seconds) {
    // Looks the object up anew at each call. The loading screen must exist whenever it is used,
    // since the result of Find is not checked.
    const auto failure = [] { return Find<InitialLoadingScreen>()->Owner().Find("Canvas/Middle/Failure"); };
    co_await Delay(10);
    EXPECT_FALSE(failure()->IsActive());
    // Completes the given time, counted from the call: for 25 seconds it waits 10 and then 15. The
    // argument must therefore be at least 10, and less than the 30 seconds of the run.
    co_await Delay(seconds - 10);
    const SceneObject* button = failure()->Find("TryAgain");
    Current<Input>().Tap(Camera::Of(button->Layer)->WorldToScreen(button->GetTransform().Position()));
    co_return failure()->Find("Text")->Get<Label>()->Text;
}

TEST_F(FailedStartTest, PlayerCanRestartIfTheStartHangs) {
    Task<std::string> message = Done(std::string());
    EXPECT_TRUE(Play([&] {
        Current<RootContainer>().container->Bind<HangingSetup>();
        Current<RequiredSetup>().Ids.push_back(SetupID::World);
        message = TryAgainAfter(25);
    }));
    EXPECT_EQ(message.Result(), "This takes longer than usual.");
}

TEST_F(FailedStartTest, ShowsNoFailureWhileThePlayerReadsTheTerms) {
    // The result is false because the run reaches its 30 seconds with the terms still open. That
    // is longer than the 25 seconds after which the hanging start above already shows its failure.
    EXPECT_FALSE(Play([] { Current<DeviceFacts>().country = "DE"; }));
    ASSERT_TRUE(Find<GDPRWindow>());
    EXPECT_FALSE(Find<InitialLoadingScreen>()->Owner().Find("Canvas/Middle/Failure")->IsActive());
}

TEST_F(FailedStartTest, SecondInstanceOfTheGameDoesNotTouchTheProfile) {
    // Plays the part of the instance that is already running. It claims the folder before the
    // launch and exists until the end of the test, so the game has to find the folder taken.
    DataFolder first(Current<DataFolder>().Path());
    EXPECT_TRUE(first.Claim());
    EXPECT_FALSE(Play([] {}));
    EXPECT_THAT(native.questions, ElementsAre(testing::HasSubstr("already open")));
    EXPECT_FALSE(std::filesystem::exists(first.Path() / "Profile.json"));
}

TEST_F(FailedStartTest, SystemDialogsAreEnglishIfTheLanguageIsArabic) {
    Language::Set(Locale::AR);
    ShowErrorMessage("failure.running").Result();
    EXPECT_THAT(native.questions, ElementsAre(testing::HasSubstr("already open")));
}

/// Templates that lack their surroundings: a widget without its offer, a part of a running level, and a window that
/// needs the profile.
class StandaloneTemplateTest : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(, StandaloneTemplateTest,
                         testing::Values("offers/widget", "game/hud", "game/windows/settings"));

TEST_P(StandaloneTemplateTest, CanBeShownWithoutTheGame) {
    const LogLines log;
    ShowTemplate(GetParam());
    RunFor(0.1);
    EXPECT_FALSE(Current<Scene>().Roots().empty());
    // Quitting is an occasion to save, but without a loaded profile no file may be written, as it
    // could replace the player's real one.
    Current<Application>().Notify(Notification::Quit);
    EXPECT_FALSE(std::filesystem::exists(Current<DataFolder>().Path() / "Profile.json"));
}

}  // namespace
