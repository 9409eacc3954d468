/*
 * Checks the cameras and the safe area against a display whose size, banner strip and simulated
 * device the tests change. The fixture sets up a portrait display first and then creates the
 * cameras. Layout follows such a change only when frames have run, so the tests call RunFor before
 * they measure. Results are compared as window pixels or as anchors, which are fractions of the
 * parent.
 */
#include "Core/Screens/UI/CameraStack.h"
#include "Core/Screens/UI/SafeArea.h"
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
        // The layer decides which camera shows the canvas; the banner test finds that camera
        // through it.
        canvas.Layer = 5;
        canvas.Add<Canvas>();
        return canvas;
    }
};

TEST_F(CamerasTest, CamerasSurviveLoadsAndApplyTheSettingsOfEachScene) {
    // The cameras outlive the clearing, so the second set is surplus and must be gone after a few
    // frames, leaving two cameras.
    Current<Scene>().Clear();
    Instantiate("interface/cameras");  // every scene contains one
    RunFor(0.05);
    EXPECT_EQ(Camera::All().size(), 2u);
    CameraStack& cameras = *CameraStack::Instance();
    cameras.SetOrthographicSize(12);
    const Template scene(ParseJson(
        R"({ "name": "Street", "components": { "CameraSettings": { "Position": [3, 4], "OrthographicSize": 9 } } })"));
    scene.Instantiate();
    EXPECT_EQ(cameras.CameraGameplay().OrthographicSize, 9);
    EXPECT_EQ(cameras.CameraGameplay().GetTransform().Position(), Vector2(3, 4));
    // Clearing goes back to the default size 18, not to the 12 set before the scene was loaded.
    Current<Scene>().Clear();
    EXPECT_EQ(cameras.CameraGameplay().GetTransform().Position(), Vector2());
    EXPECT_EQ(cameras.CameraGameplay().OrthographicSize, 18);
    EXPECT_EQ(cameras.CameraUI().OrthographicSize, 768);
}

TEST_F(CamerasTest, BannerShrinksEverythingExceptWholeScreenObjects) {
    struct Case {
        Display::Side side;
        Rect freeArea;  // the area that remains for the game, in pixels of the window
    };
    Display& display = Current<Display>();
    SceneObject& canvas = MakeCanvas();
    SceneObject& panel = Current<Scene>().Create("Panel", &canvas);
    panel.Add<SafeArea>();
    // With no extra size the panel is exactly as large as its anchors span, so it can be compared
    // with the free area.
    panel.GetTransform().SetSizeDelta({});
    SceneObject& wholeScreen = Template(ParseJson(R"({ "components": { "WholeScreen": {} } })")).Instantiate(&canvas);
    for (const Vector2 window : {Vector2{1080, 2400}, {1920, 1080}}) {
        display.SetSize(window);
        // Pixels count downwards from the top: a strip of 150 above a 1080 x 2400 window leaves an
        // area that starts at y = 150 and is 2250 high.
        for (const auto& [side, freeArea] : {Case{Display::Side::Top, {{0, 150}, {window.x, window.y - 150}}},
                                             {Display::Side::Bottom, {{0, 0}, {window.x, window.y - 150}}},
                                             {Display::Side::Left, {{150, 0}, {window.x - 150, window.y}}},
                                             {Display::Side::Right, {{0, 0}, {window.x - 150, window.y}}}}) {
            // Replaces the strip of the previous round; the expected areas allow for one strip at
            // a time.
            display.ReserveStrip(side, 150);
            RunFor(0.02);
            // Fetched anew in each round and after the frames, since window size and strip both
            // affect the conversion.
            const Matrix toPixels = Camera::Of(canvas.Layer)->ToPixels();
            const auto pixelsOf = [&](const SceneObject& object) {
                const auto corners = object.GetTransform().WorldCorners();  // from the lower left, clockwise
                const Vector2 upperLeft = toPixels * corners[1], lowerRight = toPixels * corners[3];
                return Rect{upperLeft, lowerRight - upperLeft};
            };
            const auto expectNear = [](Rect actual, Rect expected) {
                EXPECT_LT((actual.min - expected.min).Length(), 0.1f);
                EXPECT_LT((actual.size - expected.size).Length(), 0.1f);
            };
            SCOPED_TRACE(static_cast<int>(side));
            expectNear(pixelsOf(panel), freeArea);
            expectNear(pixelsOf(wholeScreen), {{0, 0}, window});
            // The game counts upwards, so the upper left corner of the free area has the full
            // display height as its y.
            EXPECT_EQ(display.FromWindow(freeArea.min), Vector2(0, display.Size().y))
                << "Touches should be converted to the area that the banner leaves free";
        }
    }
}

TEST_F(CamerasTest, SafeAreaAvoidsTheNotch) {
    SceneObject& panel = Current<Scene>().Create("Panel", &MakeCanvas());
    auto& area = panel.Add<SafeArea>();
    area.ConformX = false;
    // Runs frames before reading, as a changed setting shows in the anchors only after an update.
    const auto anchors = [&] {
        RunFor(0.02);
        return std::pair{panel.GetTransform().AnchorMin(), panel.GetTransform().AnchorMax()};
    };
    SafeArea::SetSim(SimDevice::iPhoneX);
    // Lower edge plus height, about 0.946, leaves some 5 percent for the notch. Adding the same
    // floats as the expected layout permits an exact comparison.
    const Vector2 below(1, 0.0418719f + 0.903941f);
    EXPECT_EQ(anchors(), std::pair(Vector2(0, 0.0418719f), below));
    // Only the lower edge moves to 0; the upper one must still stay below the notch.
    area.ConformFoot = false;
    EXPECT_EQ(anchors(), std::pair(Vector2(0, 0), below));
    area.ConformFoot = true;
    Current<Display>().SetSize({2400, 1080});
    EXPECT_EQ(anchors(), std::pair(Vector2(0, 0.056f), Vector2(1, 0.056f + 0.944f)));
    // The simulated device is static and would otherwise carry over into later tests.
    SafeArea::SetSim(SimDevice::None);
    EXPECT_EQ(anchors(), std::pair(Vector2(0, 0), Vector2(1, 1)));
}

TEST_F(CamerasTest, SafeAreaIsCentredAndLimitedInAWideWindow) {
    Current<Display>().SetSize({3000, 960});  // where the canvas is 6000 x 1920 units large
    SceneObject& panel = Current<Scene>().Create("Panel", &MakeCanvas());
    panel.Add<SafeArea>().MaxWidth = 4480;
    panel.GetTransform().SetSizeDelta({});
    RunFor(0.02);
    EXPECT_NEAR(panel.GetTransform().Size().x, 4480, 1);
    // Anchors that add up to 1 leave equal margins: 4480 of 6000 units leaves 760 on either side,
    // so they lie near 0.127 and 0.873.
    EXPECT_NEAR(panel.GetTransform().AnchorMin().x + panel.GetTransform().AnchorMax().x, 1, 0.001f);
}

}  // namespace
