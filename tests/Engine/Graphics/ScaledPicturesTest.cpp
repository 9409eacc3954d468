#include "Engine/Graphics/ScaledPictures.h"

#include <gtest/gtest.h>

#include "Engine/Graphics/Painter.h"
#include "Engine/Graphics/Picture.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/ScrollView.h"

using namespace Engine;

namespace {

constexpr uint32_t Red = 0xFFFF0000, Blue = 0xFF0000FF;

struct ScaledPicturesTest : PictureFixture {
    static constexpr Vector2 Screen{600, 1066};

    ScaledPicturesTest() {
        Current<Display>().SetSize(Screen);
        camera.OrthographicSize = Screen.y / 2;
        camera.GetTransform().SetPosition(Screen / 2);
    }

    std::shared_ptr<const Sprite> MakeBackground(uint32_t colour) {
        return Make(720, 1000, [=](int x, int y) { return colour ^ static_cast<uint32_t>(x * y % 251 << 8); });
    }

    /// Not opaque, and so small that he shares a page.
    std::shared_ptr<const Sprite> MakeGuest(uint32_t colour) {
        return Make(100, 100, [=](int x, int y) { return colour ^ static_cast<uint32_t>(x * y % 97 << 24 | x << 8); });
    }

    static std::vector<uint32_t> NextFrame() {
        Current<Loop>().Step(1.0f / 60);
        return Current<Display>().Read().argb;
    }

    /// Drawn as if all pictures were seen for the first time.
    static std::vector<uint32_t> FreshFrame() {
        for (int frame = 0; frame < 20; ++frame) Current<ScaledPictures>().EndFrame();
        return NextFrame();
    }
};

}  // namespace

TEST_F(ScaledPicturesTest, NobodySeesThatTheyAreCopied) {
    SpriteRenderer& background = Show(MakeBackground(Red), Screen / 2, Screen);
    SpriteRenderer& guest = Show(MakeGuest(0x8000FF00), {300, 500}, {100, 100});
    SpriteRenderer& wall = Show(MakeBackground(Blue), {300, 200}, {500, 900});
    wall.Shown = 0.6f;
    SpriteRenderer* tiles = nullptr;
    Image* veil = nullptr;
    SceneObject& mask = scene.Create("Mask");
    mask.Add<RectMask>();
    mask.GetTransform().UseRect();
    mask.GetTransform().SetPosition({300, 300});
    mask.GetTransform().SetSize({300, 300});

    const std::pair<const char*, std::function<void()>> changes[] = {
        {"nothing", [] {}},
        {"a guest moves between them", [&] { guest.GetTransform().SetPosition({330, 480}); }},
        {"the guest grows", [&] { guest.Size = Vector2{130, 170}; }},
        {"the guest blushes", [&] { guest.colour = {1, 0.4f, 0.6f, 0.7f}; }},
        {"another guest takes his place", [&] { guest.sprite = nullptr, guest.sprite = MakeGuest(0xC0FF00FF); }},
        {"a veil falls",
         [&] {
             veil = &scene.Create("Veil").Add<Image>();
             veil->GetTransform().UseRect();
             veil->GetTransform().SetPosition({310, 440});
             veil->GetTransform().SetSize({407, 635});
             veil->colour = {0.2f, 0.1f, 0.3f, 0.4f};
         }},
        {"the veil rises", [&] { veil->Owner().Destroy(); }},
        {"the wall moves", [&] { wall.GetTransform().SetPosition({290, 207}); }},
        {"the wall grows", [&] { wall.Size = Vector2{510, 910}; }},
        {"less of the wall is shown", [&] { wall.Shown = 0.5f; }},
        {"the wall turns", [&] { wall.GetTransform().SetLocalRotation(10); }},
        {"the wall stands upright again", [&] { wall.GetTransform().SetLocalRotation(0); }},
        {"the wall is mirrored", [&] { wall.GetTransform().SetLocalScale({-1, 1}); }},
        {"the wall is as before", [&] { wall.GetTransform().SetLocalScale(1); }},
        {"the wall fades", [&] { wall.SetAlpha(0.5f); }},
        {"the wall is back", [&] { wall.SetAlpha(1); }},
        {"a mask cuts off the wall", [&] { wall.Owner().SetParent(&mask); }},
        {"the mask opens", [&] { mask.GetTransform().SetSize({400, 500}); }},
        {"the wall leaves the mask", [&] { wall.Owner().SetParent(nullptr); }},
        {"the background is tinted", [&] { background.colour = {1, 0.5f, 0.5f, 1}; }},
        {"the background is plain again", [&] { background.colour = {}; }},
        {"the background is another one",
         [&] { background.sprite = nullptr, background.sprite = MakeBackground(Blue); }},
        {"the pixels are lost", [] { Current<Display>().GetPainter().GetAtlas().Clear(); }},
        {"the camera moves", [&] { camera.GetTransform().SetPosition(Screen / 2 + Vector2{11, -7}); }},
        {"the camera goes back", [&] { camera.GetTransform().SetPosition(Screen / 2); }},
        {"tiles cover all",
         [&] {
             tiles = &Show(MakeBackground(Red), Screen / 2, {15, 20});
             tiles->GetTransform().SetLocalScale(40);
             tiles->IsTiled = true;
         }},
        {"the tiles are gone", [&] { tiles->Owner().Destroy(); }},
        {"the window grows", [] { Current<Display>().SetSize({700, 1100}); }},
        {"the window shrinks", [] { Current<Display>().SetSize({560, 1000}); }},
    };
    for (const auto& [name, change] : changes) {
        change();
        const auto changed = NextFrame();
        const auto fresh = FreshFrame();
        EXPECT_TRUE(changed == fresh) << "at once: " << name;
        for (int still = 0; still < 4; ++still) NextFrame();
        EXPECT_TRUE(NextFrame() == fresh) << "later: " << name;
    }
}
