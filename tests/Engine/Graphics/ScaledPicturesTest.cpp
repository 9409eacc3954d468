/*
 * Checks that drawing with cached scaled pictures gives exactly the same pixels as drawing without
 * them. One scene goes through a long list of changes, each building on the one before. After each
 * change, the next frame is compared with a frame drawn from an expired cache, and so is a later
 * frame, when pictures may have been cached again. The sprites have irregular patterns, so a stale
 * or shifted picture shows up as a difference.
 */
#include "Engine/Graphics/ScaledPictures.h"

#include <gtest/gtest.h>

#include "Engine/Graphics/Painter.h"
#include "Engine/Graphics/RenderFixture.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/ScrollView.h"

using namespace Engine;

namespace {

constexpr uint32_t Red = 0xFFFF0000, Blue = 0xFF0000FF;

struct ScaledPicturesTest : RenderFixture {
    static constexpr Vector2 Screen{600, 1066};

    // The base class has set up a 72 by 128 screen. This enlarges it and fits the camera again, so
    // that one unit is still one pixel.
    ScaledPicturesTest() {
        Current<Display>().SetSize(Screen);
        camera.OrthographicSize = Screen.y / 2;
        camera.GetTransform().SetPosition(Screen / 2);
    }

    std::shared_ptr<const Sprite> MakeBackground(uint32_t colour) {
        // Changes the green channel by 0 to 250 in a pattern that differs from row to row, so that
        // a wrong offset or scale alters the pixels.
        return Make(720, 1000, [=](int x, int y) { return colour ^ static_cast<uint32_t>(x * y % 251 << 8); });
    }

    /// Returns a translucent sprite that is small enough to share an atlas page.
    std::shared_ptr<const Sprite> MakeGuest(uint32_t colour) {
        // Changes the opacity by a value from 0 to 96 and the green channel by x. For a colour
        // with opacity 0x80 this gives 128 to 224, so every pixel stays translucent.
        return Make(100, 100, [=](int x, int y) { return colour ^ static_cast<uint32_t>(x * y % 97 << 24 | x << 8); });
    }

    static std::vector<uint32_t> NextFrame() {
        Current<Loop>().Step(1.0f / 60);
        return Current<Display>().Read().argb;
    }

    /// Draws the next frame after all cached pictures have expired.
    static std::vector<uint32_t> FreshFrame() {
        // Ends 20 frames without drawing anything, so no picture counts as recently used.
        for (int frame = 0; frame < 20; ++frame) Current<ScaledPictures>().EndFrame();
        return NextFrame();
    }
};

}  // namespace

TEST_F(ScaledPicturesTest, CachedPicturesLookTheSameAsFreshOnes) {
    SpriteRenderer& background = Show(MakeBackground(Red), Screen / 2, Screen);
    SpriteRenderer& guest = Show(MakeGuest(0x8000FF00), {300, 500}, {100, 100});
    SpriteRenderer& wall = Show(MakeBackground(Blue), {300, 200}, {500, 900});
    wall.Shown = 0.6f;
    // One change creates each of these objects and a later one destroys it, so those entries must
    // keep their order.
    SpriteRenderer* tiles = nullptr;
    Image* veil = nullptr;
    SceneObject& mask = scene.Create("Mask");
    mask.Add<RectMask>();
    mask.GetTransform().UseRect();
    mask.GetTransform().SetPosition({300, 300});
    mask.GetTransform().SetSize({300, 300});

    // The changes are cumulative: "rotated back" or "leaves the mask" undo earlier entries. Where
    // a sprite is replaced, it is set to null first, which releases the old one before the new one
    // is made. The new sprite may then get the same address, which a cache that compares only
    // pointers would mistake for the old one.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"no change", [] {}},
        {"the guest moves", [&] { guest.GetTransform().SetPosition({330, 480}); }},
        {"the guest grows", [&] { guest.Size = Vector2{130, 170}; }},
        {"the guest changes colour", [&] { guest.colour = {1, 0.4f, 0.6f, 0.7f}; }},
        {"the guest gets another sprite", [&] { guest.sprite = nullptr, guest.sprite = MakeGuest(0xC0FF00FF); }},
        {"a veil appears",
         [&] {
             veil = &scene.Create("Veil").Add<Image>();
             veil->GetTransform().UseRect();
             veil->GetTransform().SetPosition({310, 440});
             veil->GetTransform().SetSize({407, 635});
             veil->colour = {0.2f, 0.1f, 0.3f, 0.4f};
         }},
        {"the veil is removed", [&] { veil->Owner().Destroy(); }},
        {"the wall moves", [&] { wall.GetTransform().SetPosition({290, 207}); }},
        {"the wall grows", [&] { wall.Size = Vector2{510, 910}; }},
        {"a smaller part of the wall is shown", [&] { wall.Shown = 0.5f; }},
        {"the wall is rotated", [&] { wall.GetTransform().SetLocalRotation(10); }},
        {"the wall is rotated back", [&] { wall.GetTransform().SetLocalRotation(0); }},
        {"the wall is mirrored", [&] { wall.GetTransform().SetLocalScale({-1, 1}); }},
        {"the wall is no longer mirrored", [&] { wall.GetTransform().SetLocalScale(1); }},
        {"the wall becomes transparent", [&] { wall.SetAlpha(0.5f); }},
        {"the wall becomes opaque", [&] { wall.SetAlpha(1); }},
        {"a mask clips the wall", [&] { wall.Owner().SetParent(&mask); }},
        {"the mask grows", [&] { mask.GetTransform().SetSize({400, 500}); }},
        {"the wall leaves the mask", [&] { wall.Owner().SetParent(nullptr); }},
        {"the background is tinted", [&] { background.colour = {1, 0.5f, 0.5f, 1}; }},
        {"the background is no longer tinted", [&] { background.colour = {}; }},
        {"the background gets another sprite",
         [&] { background.sprite = nullptr, background.sprite = MakeBackground(Blue); }},
        {"the atlas is cleared", [] { Current<Display>().GetPainter().GetAtlas().Clear(); }},
        {"the camera moves", [&] { camera.GetTransform().SetPosition(Screen / 2 + Vector2{11, -7}); }},
        {"the camera moves back", [&] { camera.GetTransform().SetPosition(Screen / 2); }},
        {"tiles cover the screen",
         [&] {
             tiles = &Show(MakeBackground(Red), Screen / 2, {15, 20});
             tiles->GetTransform().SetLocalScale(40);
             tiles->IsTiled = true;
         }},
        {"the tiles are removed", [&] { tiles->Owner().Destroy(); }},
        {"the window grows", [] { Current<Display>().SetSize({700, 1100}); }},
        {"the window shrinks", [] { Current<Display>().SetSize({560, 1000}); }},
    };
    for (const auto& [name, change] : changes) {
        change();
        // Must be drawn before the fresh frame, because that one empties the cache and would hide
        // a picture that should have been renewed.
        const auto changed = NextFrame();
        const auto fresh = FreshFrame();
        // Comparing inside EXPECT_TRUE keeps a failure from printing the vectors, which hold about
        // 640,000 pixels each at the initial size.
        EXPECT_TRUE(changed == fresh) << "The next frame differs from a fresh one after this change: " << name;
        // These frames give the cache time to fill again with the unchanged scene, so the fifth
        // frame tests newly cached pictures.
        for (int frame = 0; frame < 4; ++frame) NextFrame();
        EXPECT_TRUE(NextFrame() == fresh) << "The fifth frame differs from a fresh one after this change: " << name;
    }
}
