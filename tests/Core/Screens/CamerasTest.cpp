#include "Core/Screens/UI/CameraStack.h"
#include "Core/Screens/UI/SafeArea.h"
#include "Core/Widgets/Components/WorldAttachTarget.h"
#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

namespace {

class CamerasTest : public testing::Test {
protected:
    CamerasTest() {
        Context::Get().Set(std::make_shared<Display>(Display::Kind::Nothing, Vector2{1080, 2400}, ""));
        Instantiate("interface/cameras");
    }
    SceneObject& MakeCanvas() {
        SceneObject& canvas = Current<Scene>().Create("Canvas");
        canvas.Layer = 5;
        canvas.Add<Canvas>();
        return canvas;
    }
};

TEST_F(CamerasTest, TheRigStaysAndEachSceneFindsItAsItWants) {
    Current<Scene>().Clear();
    Instantiate("interface/cameras");  // every scene brings one
    RunFor(0.05);
    EXPECT_EQ(Camera::All().size(), 2u);
    CameraStack& cameras = *CameraStack::Instance();
    cameras.SetOrthographicSize(12);
    const Template scene(ParseJson(
        R"({ "name": "Street", "components": { "CameraSettings": { "Position": [3, 4], "OrthographicSize": 9 } } })"));
    scene.Instantiate();
    EXPECT_EQ(cameras.CameraGameplay().OrthographicSize, 9);
    EXPECT_EQ(cameras.CameraGameplay().GetTransform().Position(), Vector2(3, 4));
    cameras.Reset();
    EXPECT_EQ(cameras.CameraGameplay().OrthographicSize, 18);
    EXPECT_EQ(cameras.CameraUI().OrthographicSize, 768);
}

TEST_F(CamerasTest, ABannerTakesItsRoomFromTheWholeScreen) {
    SceneObject& panel = Current<Scene>().Create("Panel", &MakeCanvas());
    Current<Display>().GiveAway(168);
    RunFor(0.02);
    const Camera& camera = *Camera::Of(panel.Layer);
    EXPECT_EQ(camera.WorldToScreen(camera.ViewportToWorld({0.5f, 1})).y, 2232);
    EXPECT_NEAR(camera.ViewSize().x / camera.ViewSize().y, 1080 / 2232.0f, 0.001f);
}

TEST_F(CamerasTest, AFilmCoversTheBannerToo) {
    for (const Vector2 window : {Vector2{1080, 2400}, {1080, 1920}, {1920, 1080}}) {
        Current<Display>().SetSize(window);
        Current<Display>().GiveAway(100);
        const Template film(ParseJson(R"({ "name": "Film", "components": { "WholeScreen": {} } })"));
        SceneObject& screen = film.Instantiate(&MakeCanvas());
        RunFor(0.02);
        const auto corners = screen.GetTransform().WorldCorners();
        const Camera& camera = *Camera::Of(screen.Layer);
        const Vector2 low = camera.WorldToScreen(corners[0]), high = camera.WorldToScreen(corners[2]);
        EXPECT_NEAR(low.x, 0, 0.1f);
        EXPECT_NEAR(low.y, -100, 0.1f) << "below what is left to the game";
        EXPECT_NEAR(high.x, window.x, 0.1f);
        EXPECT_NEAR(high.y, window.y - 100, 0.1f);
    }
}

TEST_F(CamerasTest, APanelStaysWithinReachInAVeryWideWindow) {
    Current<Display>().SetSize({3000, 960});  // with half the pixels of a large screen
    SceneObject& panel = Current<Scene>().Create("Panel", &MakeCanvas());
    panel.Add<SafeArea>().Widest = 4480;
    panel.GetTransform().SetSizeDelta({});
    RunFor(0.02);
    EXPECT_NEAR(panel.GetTransform().Size().x, 4480, 1);
    EXPECT_NEAR(panel.GetTransform().AnchorMin().x + panel.GetTransform().AnchorMax().x, 1, 0.001f);
}

TEST_F(CamerasTest, ABubbleStaysOverItsGuest) {
    SceneObject& guest = Current<Scene>().Create("Guest");
    SceneObject& bubble = Current<Scene>().Create("Bubble", &MakeCanvas());
    SceneObject& head = Template(ParseJson(R"({ "position": [0, 2], "components": { "Pivot": { "Type": "Top" } } })"))
                            .Instantiate(&guest);
    auto& target = bubble.Add<WorldAttachTarget>();
    target.Pivot = &guest;
    for (const PivotType type : {PivotType::Middle, PivotType::Top}) {
        target.Type = type;
        guest.GetTransform().SetPosition({4, -7});
        RunFor(0.05);
        const SceneObject& meant = type == PivotType::Top ? head : guest;
        const Vector2 ofGuest = Camera::Of(0)->WorldToScreen(meant.GetTransform().Position());
        const Vector2 ofBubble = Camera::Of(5)->WorldToScreen(bubble.GetTransform().Position());
        EXPECT_LT((ofGuest - ofBubble).Length(), 0.1f);
    }
}

}  // namespace
