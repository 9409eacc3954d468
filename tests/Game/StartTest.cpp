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

template<class T> T* Find() {
    for (const auto& root : Current<Scene>().Roots()) {
        if (T* found = root->GetInChildren<T>()) return found;
    }
    return nullptr;
}

/// Hears what the start tells everybody.
class StartListener final : public Object {
    DESCRIBED(StartListener)
public:
    std::vector<std::string> heard;
    void OnEvent(const Event& event) { heard.push_back(std::string(event.Type)); }
};
DESCRIBE(StartListener) {
    for (const std::string_view type :
         {ApplicationEventSignal::INITIAL, ApplicationEventSignal::STARTUP, ProfileEventSignal::LOADED,
          ApplicationEventSignal::SETUPED, GameStateEvent::CHANGED, ApplicationEventSignal::STARTED}) {
        is.On<&StartListener::OnEvent>(type);
    }
}

class OldFridge final : public Object, public ISetupable {
    DESCRIBED(OldFridge)
public:
    Task<bool> Setup() override { return Done(std::exchange(works, true)); }
    bool works = false;
};
DESCRIBE(OldFridge) {
    is.A<ISetupable>();
    is.Marked(SetupAttribute{.Grant = {SetupID::World}});
}

TEST(GameStartTest, TheGameStartsInItsOrderAndTriesAgainWhatFailed) {
    const LogLines log;
    Context::Get().Set(std::make_shared<Display>(Display::Kind::Nothing, Vector2{1080, 1920}, ""));
    Container& container = *Current<RootContainer>().container;
    container.Bind<StartListener>();
    container.Bind<OldFridge>();
    Current<RequiredSetup>().ids.push_back(SetupID::World);
    auto& listener = container.Resolve<StartListener>();
    const Task<> start = Launch();
    RunFor(2);
    EXPECT_FALSE(start.HasSucceeded());
    auto* screen = Find<InitialLoadingScreen>();
    ASSERT_TRUE(screen);
    const SceneObject* failure = screen->Owner().Find("Canvas/Middle/Failure");
    EXPECT_TRUE(failure->IsActive());
    EXPECT_EQ(failure->Find("Text")->Get<Label>()->Text, "The game could not start: OldFridge");
    EXPECT_EQ(screen->Owner().Find("Canvas/Middle/Percent")->Get<Label>()->Text, "75%");

    const SceneObject* tryAgain = failure->Find("TryAgain");
    Current<Input>().Tap(Camera::Of(tryAgain->Layer)->WorldToScreen(tryAgain->GetTransform().Position()));
    RunFor(2);
    EXPECT_TRUE(start.HasSucceeded());
    EXPECT_FALSE(Find<InitialLoadingScreen>());
    EXPECT_TRUE(Find<BoardsView>());
    EXPECT_THAT(listener.heard, ElementsAre("ApplicationEventSignal.INITIAL", "GameStateEvent.CHANGED",
                                            "ApplicationEventSignal.STARTUP", "ProfileEventSignal.LOADED",
                                            "ApplicationEventSignal.SETUPED", "GameStateEvent.CHANGED",
                                            "ApplicationEventSignal.STARTED"));
}

class BrokenOven final : public Object, public IInitializable {
    DESCRIBED(BrokenOven)
public:
    void Initialize() override { throw std::runtime_error("no gas"); }
};
DESCRIBE(BrokenOven) { is.A<IInitializable>(); }

class SlowOven final : public Object, public ISetupable {
    DESCRIBED(SlowOven)
public:
    Task<bool> Setup() override {
        co_await WaitUntil([] { return false; });
        co_return true;
    }
};
DESCRIBE(SlowOven) {
    is.A<ISetupable>();
    is.Marked(SetupAttribute{.Grant = {SetupID::World}});
}

class FailedStartTest : public testing::Test {
protected:
    /// Plays for half a minute. True when the player begins again.
    bool Play(const std::function<void()>& prepare) {
        return Current<Application>().Run({.isHeadless = true, .seconds = 30}, "", [&] {
            prepare();
            start = Launch();
        });
    }
    const LogLines log;
    FakeNative& native = Install<Native, FakeNative>();
    Task<> start = Done();
};

TEST_F(FailedStartTest, APlayerWithoutALoadingScreenIsAsked) {
    const auto breakOven = [] { Current<RootContainer>().container->Bind<BrokenOven>().Eagerly(); };
    EXPECT_TRUE(Play(breakOven));
    EXPECT_THAT(native.questions, ElementsAre("That didn’t work: Something went wrong on the way."));
    EXPECT_THROW(start.Result(), std::runtime_error);
}

TEST_F(FailedStartTest, WhoDoesNotWantAFailedLevelLeaves) {
    native.answer = 1;
    EXPECT_FALSE(Play([] {
        const std::filesystem::path folder = Current<DataFolder>().Path() / "assets";
        std::filesystem::create_directories(folder / "scenes");
        std::ofstream(folder / "scenes/level.json") << "{";
        Current<Assets>().Add(folder);
    }));
    EXPECT_EQ(native.questions.size(), 1u);
    EXPECT_THROW(start.Result(), std::runtime_error);
    EXPECT_TRUE(Find<InitialLoadingScreen>()) << "there is something to see while he thinks";
}

/// What the loading screen says by then.
Task<std::string> TryAgainAfter(double seconds) {
    const auto failure = [] { return Find<InitialLoadingScreen>()->Owner().Find("Canvas/Middle/Failure"); };
    co_await Delay(10);
    EXPECT_FALSE(failure()->IsActive());
    co_await Delay(seconds - 10);
    const SceneObject* button = failure()->Find("TryAgain");
    Current<Input>().Tap(Camera::Of(button->Layer)->WorldToScreen(button->GetTransform().Position()));
    co_return failure()->Find("Text")->Get<Label>()->Text;
}

TEST_F(FailedStartTest, WhenNothingMovesThePlayerMayBeginAgain) {
    Task<std::string> said = Done(std::string());
    EXPECT_TRUE(Play([&] {
        Current<RootContainer>().container->Bind<SlowOven>();
        Current<RequiredSetup>().ids.push_back(SetupID::World);
        said = TryAgainAfter(25);
    }));
    EXPECT_EQ(said.Result(), "This takes longer than usual.");
}

TEST_F(FailedStartTest, WhoReadsTheTermsMayTakeHisTime) {
    EXPECT_FALSE(Play([] { Current<DeviceFacts>().country = "DE"; }));
    ASSERT_TRUE(Find<GDPRWindow>());
    EXPECT_FALSE(Find<InitialLoadingScreen>()->Owner().Find("Canvas/Middle/Failure")->IsActive());
}

TEST_F(FailedStartTest, ASecondGameLeavesTheFirstOneAlone) {
    DataFolder first(Current<DataFolder>().Path());
    EXPECT_TRUE(first.Claim());
    EXPECT_FALSE(Play([] {}));
    EXPECT_THAT(native.questions, ElementsAre(testing::HasSubstr("already open")));
    EXPECT_FALSE(std::filesystem::exists(first.Path() / "Profile.json"));
}

TEST_F(FailedStartTest, WhoReadsArabicIsToldInLettersThatTheSystemHas) {
    Language::Set(Locale::AR);
    TellPlayer("failure.running").Result();
    EXPECT_THAT(native.questions, ElementsAre(testing::HasSubstr("already open")));
}

/// A widget without its offer, a part of a running level, one that asks for the profile.
class LonelyTemplateTest : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(, LonelyTemplateTest, testing::Values("offers/widget", "game/hud", "game/windows/settings"));

TEST_P(LonelyTemplateTest, CanBeLookedAt) {
    const LogLines log;
    ShowTemplate(GetParam());
    RunFor(0.1);
    EXPECT_FALSE(Current<Scene>().Roots().empty());
    Current<Application>().Notify(Notification::Quit);
    EXPECT_FALSE(std::filesystem::exists(Current<DataFolder>().Path() / "Profile.json"));
}

}  // namespace
