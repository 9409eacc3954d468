#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Screens/States/LoadingScreen.h"
#include "Core/Start/Launcher.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Input/Input.h"
#include "Engine/Scene/Scene.h"
#include "Game/Level/BoardsView.h"
#include "Support.h"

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
    is.Marked(SetupAttribute{.Grant = {SetupID::GDPR}});
}

TEST(GameStartTest, TheGameStartsInItsOrderAndTriesAgainWhatFailed) {
    const LogLines log;
    Context::Get().Set(std::make_shared<Display>(Display::Kind::Nothing, Vector2{1080, 1920}, ""));
    Container& container = *Current<RootContainer>().container;
    container.Bind<StartListener>();
    container.Bind<OldFridge>();
    auto& listener = container.Resolve<StartListener>();
    const Task<> start = Launch();
    RunFor(2);
    EXPECT_FALSE(start.HasSucceeded());
    auto* screen = Find<InitialLoadingScreen>();
    ASSERT_TRUE(screen);
    const SceneObject* failure = screen->Owner().Find("Canvas/Failure");
    EXPECT_TRUE(failure->IsActive());
    EXPECT_EQ(failure->Find("Text")->Get<Label>()->Text, "The game could not start: OldFridge");
    EXPECT_EQ(screen->Owner().Find("Canvas/Percent")->Get<Label>()->Text, "67%");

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

}  // namespace
