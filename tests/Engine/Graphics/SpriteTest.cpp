/*
 * Draws sprites, tile layers and overlays into the small screen of the fixture and checks single
 * pixels. One unit is one pixel unless a test resizes the window, so the expected edges follow
 * from position and size: a sprite reaches half its size to each side of its position. The tests
 * also cover damaged files, the reset of the graphics device and the sharing of atlas pages.
 */
#include "Engine/Graphics/RenderFixture.h"
#include "Engine/Graphics/Spotlight.h"
#include "Engine/Graphics/TileLayer.h"
#include "Engine/Interface/ScrollView.h"

namespace {

constexpr uint32_t Red = 0xFFFF0000, Green = 0xFF00FF00, Clear = 0;

class SpriteTest : public RenderFixture {};

TEST_F(SpriteTest, DrawsOnlyTheShownPartAtItsPosition) {
    // Row 0 is the top of the picture. Stretched to 20 by 40 around (30, 60), it covers x from 20
    // to 40 and y from 40 to 80, with red above 60 and green below.
    SpriteRenderer& sprite = Show(Make(20, 20, [](int, int y) { return y < 10 ? Red : Green; }), {30, 60}, {20, 40});
    Draw();
    EXPECT_EQ(At(30, 75), 0xFF0000u);
    EXPECT_EQ(At(30, 45), 0x00FF00u);
    EXPECT_EQ(At(30, 81), 0u);
    EXPECT_EQ(At(41, 60), 0u);
    // Only the lowest quarter remains, y from 40 to 50, so 45 is still green and 55 is empty.
    sprite.Shown = 0.25f;
    Draw();
    EXPECT_EQ(At(30, 45), 0x00FF00u);
    EXPECT_EQ(At(30, 55), 0u);
}

TEST_F(SpriteTest, DamagedFileIsLoggedOnceAndOtherSpritesAreDrawn) {
    const LogLines log;
    const auto whole = Make(20, 20, Green);
    constexpr int Lengths[] = {0, 10, 24};  // cut off before the signature, the size, and the pixels
    for (const int length : Lengths) {
        const std::filesystem::path cut = folder / ("cut-" + std::to_string(length) + ".png");
        // This is the file of the sprite above, the first one that the fixture saved in this test.
        std::filesystem::copy_file(folder / "0.png", cut);
        std::filesystem::resize_file(cut, static_cast<uintmax_t>(length));
        Show(Sprite::LoadAsset(cut), {30, 60}, {20, 20}).IsTiled = true;
    }
    Show(whole, {30, 30}, {20, 20});
    for (int frame = 0; frame < 3; ++frame) Draw();
    EXPECT_EQ(At(30, 30), 0x00FF00u);
    EXPECT_EQ(At(30, 60), 0u);
    // Three files drawn over three frames give three errors and not nine.
    EXPECT_EQ(log.errors.size(), std::size(Lengths));
}

TEST_F(SpriteTest, HasNoDarkEdgesWhenScaled) {
    // The transparent pixels around the disc are black. If their colour were mixed in when
    // scaling, it would darken the edge, which is visible because both the disc and the background
    // are white.
    const auto disc =
        Make(64, 64, [](int x, int y) { return std::hypot(x - 31.5, y - 31.5) < 28 ? 0xFFFFFFFF : Clear; });
    camera.Background = Colour{};
    for (const float size : {64.0f, 100.0f, 47.0f, 21.0f}) {
        SpriteRenderer& sprite = Show(disc, {36, 64}, {size, size});
        sprite.GetTransform().SetLocalRotation(30);
        Draw();
        for (int x = 0; x < Width; ++x)
            EXPECT_GE(At(x, 64) & 0xFF, 250u) << size << " is the size of the disc with a dark pixel at x = " << x;
        sprite.Owner().Destroy();
    }
}

TEST_F(SpriteTest, ShowsTheAverageOfItsPixelsWhenShrunk) {
    // Each screen pixel covers 4 by 4 pixels of the checkerboard, half of them white, so the
    // average is about 127. Picking single pixels would give 0 or 255 instead.
    Show(Make(64, 64, [](int x, int y) { return (x + y) % 2 ? 0xFFFFFFFF : 0xFF000000; }), {32, 64}, {16, 16});
    Draw();
    EXPECT_NEAR(At(30, 62) & 0xFF, 127, 3);
    EXPECT_NEAR(At(33, 66) & 0xFF, 127, 3);
}

TEST_F(SpriteTest, TilesRepeatInTheirOwnSizeFromTheTopLeft) {
    // The scale cancels the division, so the area is 25 by 10 pixels and holds two and a half
    // tiles. Each tile is red for 5 pixels and green for 5; the third is cut off at 25, after its
    // red half.
    auto& tiles =
        Show(Make(10, 10, [](int x, int) { return x < 5 ? Red : Green; }), {0, 0}, Vector2{25, 10} / PixelsPerUnit);
    tiles.IsTiled = true;
    tiles.Pivot = {0, 0};
    tiles.GetTransform().SetLocalScale(PixelsPerUnit);
    Draw();
    EXPECT_EQ(At(2, 5), 0xFF0000u);
    EXPECT_EQ(At(7, 5), 0x00FF00u);
    EXPECT_EQ(At(12, 5), 0xFF0000u);
    EXPECT_EQ(At(23, 5), 0xFF0000u);
    EXPECT_EQ(At(26, 5), 0u);
}

TEST_F(SpriteTest, AdditiveBlendingAddsToTheColourBelow) {
    Show(Make(8, 8, 0xFF400000), {20, 20}, {8, 8});
    Show(Make(8, 8, 0xFF208000), {20, 20}, {8, 8}).blend = Blend::Additive;
    Draw();
    // Red adds up to 0x40 + 0x20 = 0x60, and green to 0 + 0x80.
    EXPECT_EQ(At(20, 20), 0x608000u);
}

TEST_F(SpriteTest, IsHiddenOutsideItsMask) {
    SceneObject& mask = scene.Create("Mask");
    mask.Add<RectMask>();
    mask.GetTransform().UseRect();
    mask.GetTransform().SetPosition({20, 20});
    SpriteRenderer& sprite = Show(Make(8, 8, Red), {20, 20}, {40, 40});
    sprite.Owner().SetParent(&mask);
    // The sprite covers x from 0 to 40 and the larger mask only 10 to 30, so the pixel at 32 is
    // hidden by the mask. A mask of size 0 must hide everything and not count as absent.
    for (const float size : {20.0f, 0.0f}) {
        mask.GetTransform().SetSize({size, size});
        Draw();
        EXPECT_EQ(At(20, 20), size > 0 ? 0xFF0000u : 0u);
        EXPECT_EQ(At(32, 20), 0u);
    }
}

TEST_F(SpriteTest, IsDrawnAgainAfterTheGraphicsDeviceIsReset) {
    Show(Make(20, 20, Red), {20, 20}, {20, 20});
    Draw();
    // With this event SDL reports that the textures are lost, so the sprite has to be uploaded
    // again to appear in the next frame.
    SDL_Event event{.type = SDL_RENDER_DEVICE_RESET};
    SDL_PushEvent(&event);
    Draw();
    EXPECT_EQ(At(20, 20), 0xFF0000u);
}

TEST_F(SpriteTest, ScalesWithTheWindow) {
    Show(Make(36, 64, Red), {18, 32}, {36, 64});
    Draw();
    Current<Display>().SetSize({2 * Width, 2 * Height});
    Draw();
    // The camera still shows 72 units across, now on 144 pixels. The sprite ends at 36 units,
    // which is pixel 72, between the two tested points.
    EXPECT_EQ(At(70, 126), 0xFF0000u);
    EXPECT_EQ(At(74, 126), 0u);
}

TEST_F(SpriteTest, SmallSpritesShareAnAtlasPageAndFreeTheirSpace) {
    Atlas& atlas = Current<Display>().GetPainter().GetAtlas();
    const Patch first = atlas.Add(Pixels(100, 50));
    Rect freed;
    {
        // A patch holds its space for as long as it lives, so the end of this block frees the
        // area.
        const Patch second = atlas.Add(Pixels(90, 50));
        EXPECT_EQ(&first.Page(), &second.Page());
        EXPECT_GE(second.Area().min.x, first.Area().Max().x);
        freed = second.Area();
    }
    // The smaller picture fits into the gap that was just freed and starts at the same corner. The
    // first patch is still alive, so its space is not available.
    EXPECT_EQ(atlas.Add(Pixels(80, 48)).Area().min, freed.min);
    EXPECT_NE(&atlas.Add(Pixels(1000, 1000)).Page(), &first.Page()) << "A large picture should get a page of its own";
}

TEST_F(SpriteTest, TileLayerSelectsCornerPiecesByUnpaintedNeighbours) {
    auto& floor = scene.Create("Floor").Add<TileLayer>();
    floor.CellSize = {10, 10};
    floor.GetTransform().SetPosition({10, 10});
    // The blue value of each piece is 16 times its index, so dividing a drawn pixel by 16 gives
    // the index back.
    for (uint32_t index = 0; index < 16; ++index) floor.Corners.push_back(Make(10, 10, 0xFF000000 | index * 16));
    for (const auto& [x, y] : {std::pair{0, 0}, {1, 0}, {0, 1}}) floor.Paint(x, y);
    Draw();
    // The index of a piece adds up its unpainted neighbours: 1 upper left, 2 upper right, 4 lower right, 8 lower left.
    EXPECT_EQ(At(10, 10) / 16, 1u + 4 + 8);
    // Pieces are centred on the corners of cells. Three of the cells around (20, 20) are painted
    // and only the upper right one is not, which gives 2.
    EXPECT_EQ(At(20, 20) / 16, 2u);
    EXPECT_EQ(At(20, 10) / 16, 4u + 8);
    EXPECT_EQ(At(30, 20) / 16, 1u + 2 + 4);
    // None of the four cells around this corner is painted, so no piece is drawn.
    EXPECT_EQ(At(30, 30), 0u);
}

TEST_F(SpriteTest, TileLayerHasNoSeams) {
    auto& floor = scene.Create("Floor").Add<TileLayer>();
    floor.Tile = Make(10, 10, 0xFFFFFFFF);
    for (int cell = 0; cell < 100; ++cell) floor.Paint(cell % 10, cell / 10);
    // Most of these sizes and offsets put cell edges between pixels, where rounding could leave a
    // gap. The smallest layer is 63 pixels wide and the largest offset is 1.1, so the diagonal
    // from 2 to 61 is covered in each case.
    for (const float size : {6.3f, 20 / 3.0f, 6.5f, 7.0f}) {
        floor.CellSize = {size, size};
        for (const float from : {0.0f, 1.1f, 1 / 3.0f, 0.5f}) {
            floor.GetTransform().SetPosition({from, from});
            Draw();
            for (int pixel = 2; pixel < 62; ++pixel)
                EXPECT_EQ(At(pixel, pixel), 0xFFFFFFu)
                    << size << " is the cell size, " << from << " the offset of the layer with a seam at " << pixel;
        }
    }
}

TEST_F(SpriteTest, SpotlightsAndCutoutsLeaveTheirHolesUncovered) {
    Show(Make(8, 8, 0xFFFFFFFF), {36, 64}, {72, 128});
    SceneObject& spot = scene.Create("Spot");
    spot.GetTransform().UseRect();
    // The overlay covers only y from 0 to 60, so the white sprite must stay visible at y = 62.
    spot.GetTransform().SetSize({72, 60});
    spot.GetTransform().SetPosition({36, 30});
    auto& light = spot.Add<Spotlight>();
    light.colour = {0, 0, 0, 1};
    light.Radius = 0.2f;
    light.Softness = 0.2f;
    Draw();
    EXPECT_EQ(At(36, 30), 0xFFFFFFu);
    // Measured in widths of 72 pixels, the edge runs from 14.4 to 28.8 pixels from the centre, so
    // its middle is near 21.
    EXPECT_NEAR(At(36 + 21, 30) & 0xFF, 127, 12) << "The soft edge should be half transparent in its middle";
    EXPECT_EQ(At(70, 30), 0u);
    EXPECT_EQ(At(36, 62), 0xFFFFFFu);

    // The spotlight darkens the same area, so it has to go before the cutout can be judged by
    // itself.
    light.Destroy();
    SceneObject& hole = scene.Create("Hole");
    hole.GetTransform().UseRect();
    // The hole covers x from 10 to 30 and y from 20 to 40. The point (50, 30) lies outside it but
    // still within the overlay.
    hole.GetTransform().SetSize({20, 20});
    hole.GetTransform().SetPosition({20, 30});
    auto& cutout = spot.Add<Cutout>();
    cutout.colour = {0, 0, 0, 1};
    cutout.Hole = &hole;
    Draw();
    EXPECT_EQ(At(20, 30), 0xFFFFFFu);
    EXPECT_EQ(At(50, 30), 0u);
    EXPECT_FALSE(cutout.Covers({20, 30})) << "Touches should reach what is visible through the hole";
    EXPECT_TRUE(cutout.Covers({50, 30}));
}

}  // namespace
