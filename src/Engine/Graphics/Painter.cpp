/*
 * Collects sprites, fills and meshes as triangles in pixels, and gives them to SDL in batches. A
 * batch grows while the atlas page, the blend mode and the clip area stay the same; `Use`,
 * `SetClip` and `PatchOf` flush it before they change what it depends on. `Begin` has to come
 * first, since it sets the view and the screen size with which shapes are converted and culled,
 * and `End` draws what is still waiting. Under a software renderer each rectangle is drawn alone,
 * so that `DrawTriangles` can replace slow operations by a direct fill or a picture scaled
 * beforehand.
 */
#include "Engine/Graphics/Painter.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <bit>

#include "Engine/Basics/Context.h"
#include "Engine/Graphics/ScaledPictures.h"
#include "Engine/Graphics/ScreenFill.h"

namespace Engine {

namespace {

SDL_BlendMode ToSdl(Blend blend) {
    switch (blend) {
        case Blend::Additive: return SDL_BLENDMODE_ADD;
        case Blend::Multiply: return SDL_BLENDMODE_MUL;
        default: return SDL_BLENDMODE_BLEND;
    }
}

constexpr Rect Whole{{0, 0}, {1, 1}};

bool IsSoftware(SDL_Renderer* renderer) {
    SDL_RendererInfo info{};
    // If the query fails, the renderer counts as accelerated and the general path is used.
    return SDL_GetRendererInfo(renderer, &info) == 0 && info.flags & SDL_RENDERER_SOFTWARE;
}

/// Rounds to the nearest pixel. Halves are frequent, and must all be rounded up despite floating-point errors.
float ToWholePixel(float value) { return std::floor(value + 0.501f); }

/// Whether each pixel of the page is drawn exactly on one pixel of the screen. Linear filtering would then change
/// nothing, but it is slow without a graphics card.
bool FitsPixels(const auto& vertices, Vector2 pageSize) {
    constexpr float Tolerance = 0.01f;
    const auto shiftOf = [&](const auto& vertex) { return vertex.position - vertex.texturePoint * pageSize; };
    // At a scale of 1 without rotation, all vertices have the same distance from their point on
    // the page, and it is a whole number. On a page 1000 pixels wide, the points 0.2 and 0.5 drawn
    // at 244 and 544 both give 44. The first vertex sets the distance, so the list must not be
    // empty.
    const Vector2 shift = shiftOf(vertices.front()), whole{std::round(shift.x), std::round(shift.y)};
    return std::ranges::all_of(vertices, [&](const auto& vertex) {
        const Vector2 deviation = shiftOf(vertex) - whole;
        return std::abs(deviation.x) < Tolerance && std::abs(deviation.y) < Tolerance;
    });
}

/// Whether the vertices are a single axis-aligned rectangle of one colour, with or without a picture.
bool IsPlainRectangle(const auto& corners) {
    if (corners.size() != 4) return false;
    const auto& first = corners[0];
    const auto& last = corners[2];
    const auto hasAxesOf = [](const auto& corner, const auto& ofX, const auto& ofY) {
        // Expects the corner order of `AddRect`: 0 and 2 are opposite, and each of the others
        // shares one coordinate with either. The comparison is exact, so the result is reliable
        // only after the positions have been rounded to whole pixels.
        return corner.position == Vector2{ofX.position.x, ofY.position.y} &&
               corner.texturePoint == Vector2{ofX.texturePoint.x, ofY.texturePoint.y};
    };
    return first.position.x < last.position.x && first.position.y < last.position.y &&
           hasAxesOf(corners[1], last, first) && hasAxesOf(corners[3], first, last) &&
           std::ranges::all_of(
               corners,
               [&](const auto& corner) {
                   return std::bit_cast<uint32_t>(corner.colour) == std::bit_cast<uint32_t>(first.colour);
               });
}

SDL_Rect BoundsOf(const auto& rectangle) {
    const Vector2 corner = rectangle[0].position, size = rectangle[2].position - corner;
    // The casts lose nothing, because `DrawTriangles` has already rounded the positions when it
    // calls this.
    return {static_cast<int>(corner.x), static_cast<int>(corner.y), static_cast<int>(size.x), static_cast<int>(size.y)};
}

/// Whether a part of the rectangle is clipped. SDL would then scale only the visible part of a picture, which looks
/// different.
bool IsClipped(SDL_Renderer* renderer, const SDL_Rect& rect) {
    if (!SDL_RenderIsClipEnabled(renderer)) return false;
    SDL_Rect clip, visible;
    SDL_RenderGetClipRect(renderer, &clip);
    // `SDL_IntersectRect` returns false if the two do not overlap, which also counts as clipped.
    return !SDL_IntersectRect(&clip, &rect, &visible) || !SDL_RectEquals(&visible, &rect);
}

/// Returns the texture to draw: a copy that is already scaled, if there is one. Adapts the texture coordinates to it.
SDL_Texture* UseScaledCopy(SDL_Renderer* renderer, SDL_Texture* page, auto& rectangle) {
    const SDL_Rect bounds = BoundsOf(rectangle);
    if (IsClipped(renderer, bounds)) return page;
    const Vector2 from = rectangle[0].texturePoint, to = rectangle[2].texturePoint;
    SDL_Texture* scaled = Current<ScaledPictures>().Find(
        renderer, page, {SDL_GetTextureUserData(page), from.x, from.y, to.x, to.y, bounds.w, bounds.h});
    if (!scaled) return page;
    // The copy holds only this part of the page, so its corners are 0 and 1. Exact comparison
    // works because `IsPlainRectangle` has found the corners to share these very values.
    for (auto& [position, colour, point] : rectangle)
        point = {point.x == from.x ? 0.0f : 1.0f, point.y == from.y ? 0.0f : 1.0f};
    return scaled;
}

}  // namespace

Painter::Painter(SDL_Renderer* renderer) : _renderer(renderer), _atlas(renderer), _isSoftware(IsSoftware(renderer)) {}

Painter::Bytes Painter::ToBytes(Colour colour) {
    const auto toByte = [](float value) {
        // Clamping comes first, as converting a float outside the range of the type is undefined.
        // Adding 0.5 rounds to the nearest value: 0.5 becomes 128.
        return static_cast<unsigned char>(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f);
    };
    return {toByte(colour.r), toByte(colour.g), toByte(colour.b), toByte(colour.a)};
}

void Painter::Begin(const Matrix& worldToPixels) {
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(_renderer, &width, &height);
    _screen = {static_cast<float>(width), static_cast<float>(height)};
    _view = worldToPixels;
}

void Painter::End() {
    // Removing the clip draws the waiting triangles while it still applies. The `Flush` after it
    // is needed if there was no clip, since `SetClip` then returns at once.
    SetClip({});
    Flush();
    _page = nullptr;
}

void Painter::Use(const AtlasPage* page, Blend blend) {
    if (page == _page && blend == _blend) return;
    // Must come before the assignments, because `DrawTriangles` reads the page and the blend mode
    // of the waiting triangles from these fields.
    Flush();
    _page = page;
    _blend = blend;
}

void Painter::Flush() {
    // `DrawTriangles` reads the first vertex and so needs a batch that is not empty. The lists are
    // cleared here and not there, so that its early return leaves nothing behind.
    if (_indices.empty()) return;
    DrawTriangles();
    _vertices.clear();
    _indices.clear();
}

void Painter::DrawTriangles() {
    if (_isSoftware) {  // it drops fractions, which would leave gaps between neighbours
        for (auto& [position, colour, point] : _vertices)
            position = {ToWholePixel(position.x), ToWholePixel(position.y)};
    }
    SDL_Texture* texture = _page ? _page->texture : nullptr;
    const bool fitsPixels = texture && FitsPixels(_vertices, _page->size);
    // By now the positions are rounded, which both tests depend on. A picture that fits the pixels
    // needs no scaling and skips this branch.
    if (_isSoftware && !fitsPixels && IsPlainRectangle(_vertices)) {  // SDL fills and scales these slowly
        const PixelVertex& first = _vertices.front();
        // A plain fill has the same texture point at all corners, a picture has not. If
        // `FillScreen` returns false, the fill is drawn as ordinary triangles below.
        const bool isPicture = first.texturePoint != _vertices[2].texturePoint;
        if (!isPicture && _blend == Blend::Normal &&
            FillScreen(_renderer, BoundsOf(_vertices), std::bit_cast<SDL_Color>(first.colour)))
            return;
        if (isPicture && texture) texture = UseScaledCopy(_renderer, texture, _vertices);
    }
    // Blending can be switched off only if neither the page nor any vertex colour lets the
    // background through. One translucent vertex makes the whole batch blend.
    const bool isOpaque =
        _page && _page->isOpaque && _blend == Blend::Normal &&
        std::ranges::all_of(_vertices, [](const PixelVertex& vertex) { return vertex.colour.a == 255; });
    if (texture) {
        // SDL keeps these modes in the texture, so they are set for each batch; an earlier one may
        // have left others. Without a texture, the blend mode of the renderer applies instead.
        SDL_SetTextureBlendMode(texture, isOpaque ? SDL_BLENDMODE_NONE : ToSdl(_blend));
        SDL_SetTextureScaleMode(texture, isOpaque && fitsPixels ? SDL_ScaleModeNearest : SDL_ScaleModeLinear);
    } else {
        SDL_SetRenderDrawBlendMode(_renderer, ToSdl(_blend));
    }
    const PixelVertex& first = _vertices.front();
    // Positions, colours and texture points lie interleaved in one array. SDL gets a pointer to
    // each within the first vertex, and the size of a whole vertex as the step to the next.
    SDL_RenderGeometryRaw(_renderer, texture, &first.position.x, sizeof first,
                          reinterpret_cast<const SDL_Color*>(&first.colour), sizeof first, &first.texturePoint.x,
                          sizeof first, static_cast<int>(_vertices.size()), _indices.data(),
                          static_cast<int>(_indices.size()), sizeof(int));
}

const Patch& Painter::PatchOf(const Sprite& sprite, float scale) {
    const Patch* patch = sprite.Find(scale);
    if (!patch) {
        Flush();  // waiting triangles may use the area that the new pixels overwrite
        // Forgetting the page makes the next `Use` set it anew. Callers therefore have to get the
        // patch first and call `Use` afterwards, and the flush above still needs the old page.
        _page = nullptr;
        sprite.Load(_atlas, scale);
        patch = sprite.Find(scale);
    }
    return *patch;
}

bool Painter::IsOnScreen(const Matrix& toPixels, Rect rect) const {
    const Vector2 middle = toPixels * rect.Center(), right = toPixels.right * rect.size.x,
                  up = toPixels.up * rect.size.y;
    // Half the size of the upright box around the rectangle, even if it is rotated. A rectangle of
    // 100 x 50 turned by 90 degrees reaches 25 sideways and 50 up and down. The box may touch the
    // screen when the rectangle does not, but a visible rectangle is not dropped.
    const Vector2 reach{(std::abs(right.x) + std::abs(up.x)) / 2, (std::abs(right.y) + std::abs(up.y)) / 2};
    return middle.x + reach.x >= 0 && middle.x - reach.x <= _screen.x && middle.y + reach.y >= 0 &&
           middle.y - reach.y <= _screen.y;
}

/// Adds a rectangle that shows a part of the current page.
void Painter::AddRect(const Matrix& toPixels, Rect rect, Rect textureArea, Bytes colour) {
    if (_isSoftware) Flush();  // drawn alone, a picture may be replaced by a scaled copy
    // Local y points up, while the texture area starts at its top. The corners therefore begin at
    // the upper left and go down along the negative `up` axis.
    const Vector2 corner = toPixels * Vector2{rect.min.x, rect.Max().y}, right = toPixels.right * rect.size.x,
                  down = toPixels.up * -rect.size.y;
    AddQuad({corner, corner + right, corner + right + down, corner + down}, textureArea, colour);
}

void Painter::AddQuad(const std::array<Vector2, 4>& pixels, Rect textureArea, Bytes colour) {
    const int first = static_cast<int>(_vertices.size());
    const Vector2 begin = textureArea.min, end = textureArea.Max();
    _vertices.insert(_vertices.end(), {{pixels[0], colour, begin},
                                       {pixels[1], colour, {end.x, begin.y}},
                                       {pixels[2], colour, end},
                                       {pixels[3], colour, {begin.x, end.y}}});
    // Two triangles share the diagonal from corner 0 to corner 2. Indices count from the start of
    // the batch: if it already has 8 vertices, they are 8, 9, 10 and 8, 10, 11.
    _indices.insert(_indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void Painter::Fill(const Matrix& toWorld, Rect rect, Colour colour, Blend blend) {
    // Keeps the current page, so that fills between sprites do not break the batch. All corners
    // then use the single point `white` of that page; without a page, no texture is used.
    Use(_page, blend);
    AddRect(_view * toWorld, rect, {_page ? _page->white : Vector2{}, {}}, ToBytes(colour));
}

void Painter::Quad(const Patch& patch, const std::array<Vector2, 4>& pixels, Colour colour) {
    // The corners are already in pixels, so the view is not applied. They have to be in the order
    // of `AddQuad`, starting with the one that shows the beginning of the texture area.
    Use(&patch.Page(), Blend::Normal);
    AddQuad(pixels, patch.Area(), ToBytes(colour));
}

void Painter::Mesh(const Sprite* sprite, std::span<const Vertex> vertices, std::span<const int> indices, Blend blend) {
    if (vertices.size() < 3) return;
    Rect textureArea;
    if (sprite) {
        const Vector2 side = _view.Turn(vertices[1].position - vertices[0].position);
        const Vector2 spriteSide = (vertices[1].spritePoint - vertices[0].spritePoint) * sprite->size;
        // The scale is estimated from the first edge alone: 200 pixels on the screen for 50 pixels
        // of the sprite give 4. The lower limit of 1 avoids a division by zero if both vertices
        // show the same point of the sprite.
        const Patch& patch = PatchOf(*sprite, side.Length() / std::max(spriteSide.Length(), 1.0f));
        Use(&patch.Page(), blend);
        textureArea = patch.Area();
    } else {
        Use(_page, blend);
        // The area keeps no extent, so every vertex ends up at `white`, whatever its sprite point
        // is.
        if (_page) textureArea.min = _page->white;
    }
    const int first = static_cast<int>(_vertices.size());
    for (const Vertex& vertex : vertices)
        _vertices.push_back(
            {_view * vertex.position, ToBytes(vertex.colour), textureArea.min + vertex.spritePoint * textureArea.size});
    // The caller counts from its own first vertex, but the batch may already contain others.
    for (const int index : indices) _indices.push_back(first + index);
}

namespace {

/// Fills a rectangle with tiles from the top left. Calls `add` for each tile, with its area and the part of the sprite
/// that it shows, in pixels from the sprite's top left.
template<class Add> void AddTiles(Rect rect, const Sprite& sprite, Vector2 unitsPerPixel, const Add& add) {
    const Vector2 tile = sprite.size * unitsPerPixel;
    const float right = rect.Max().x, bottom = rect.min.y;
    // The tolerance of a thousandth of a tile prevents an extra sliver when rounding errors leave
    // the last step just short of the edge. A tile without extent would never reach it.
    for (float y = rect.Max().y; y > bottom + tile.y * 0.001f; y -= tile.y) {
        for (float x = rect.min.x; x < right - tile.x * 0.001f; x += tile.x) {
            // Tiles at the right and bottom edges are cut off, not squeezed: a width of 250 with
            // tiles of 100 gives 100, 100 and 50. The part of the sprite is shortened to match.
            const Vector2 size{std::min(tile.x, right - x), std::min(tile.y, y - bottom)};
            add({{x, y - size.y}, size}, {{}, size / unitsPerPixel});
        }
    }
}

/// Divides a rectangle into three rows and three columns, so that the borders of the sprite keep their size. Borders
/// that do not fit into the rectangle all shrink by the same factor. Calls `add` like `AddTiles`.
template<class Add> void AddSlices(Rect rect, const Sprite& sprite, Vector2 unitsPerPixel, const Add& add) {
    const Sprite::Border& border = sprite.border;
    // Borders of 30 + 30 in a width of 40 at one unit per pixel shrink to 2/3, so each takes 20
    // and the middle column vanishes. The inner limits of 1 avoid a division by zero for sprites
    // without borders on an axis.
    const float shrink = std::min({1.0f, rect.size.x / unitsPerPixel.x / std::max(border.left + border.right, 1.0f),
                                   rect.size.y / unitsPerPixel.y / std::max(border.top + border.bottom, 1.0f)});
    const float unit = shrink * unitsPerPixel.x;
    const float left = rect.min.x, right = rect.Max().x, top = rect.Max().y, bottom = rect.min.y;
    const float xs[] = {left, left + border.left * unit, right - border.right * unit, right};
    // Runs from top to bottom like `vs`, so its values fall while those of `vs` rise. This is why
    // a slice takes its lower edge from `row + 1`.
    const float ys[] = {top, top - border.top * unit, bottom + border.bottom * unit, bottom};
    const float us[] = {0, border.left, sprite.size.x - border.right, sprite.size.x};
    const float vs[] = {0, border.top, sprite.size.y - border.bottom, sprite.size.y};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Rect slice{{xs[column], ys[row + 1]}, {xs[column + 1] - xs[column], ys[row] - ys[row + 1]}};
            if (slice.size.x > 0 && slice.size.y > 0)
                add(slice, {{us[column], vs[row]}, {us[column + 1] - us[column], vs[row + 1] - vs[row]}});
        }
    }
}

}  // namespace

void Painter::Draw(const Sprite& sprite, const Matrix& toWorld, Rect rect, Colour colour, const Filling& filling) {
    if (rect.size.x == 0 || rect.size.y == 0 || colour.a <= 0) return;
    const Matrix toPixels = _view * toWorld;
    if (!IsOnScreen(toPixels, rect)) return;
    const Vector2 size = sprite.size;
    const bool keepsSize = filling.isTiled || sprite.IsSliced();
    // Tiled and sliced sprites have a fixed size per pixel, any other is stretched to the
    // rectangle.
    const Vector2 unitsPerPixel = keepsSize ? Vector2{1, 1} / filling.pixelsPerUnit : rect.size / size;
    // Screen pixels per sprite pixel, on the axis that is enlarged more. A sprite of 100 x 100 in
    // a rectangle of 200 x 50, viewed at 1.5 pixels per unit, gives 3 and 0.75, so it is loaded
    // for 3.
    const float scale =
        std::max(toPixels.right.Length() * std::abs(unitsPerPixel.x), toPixels.up.Length() * std::abs(unitsPerPixel.y));
    const Patch& patch = PatchOf(sprite, scale);
    Use(&patch.Page(), filling.blend);
    const Bytes bytes = ToBytes(colour);

    // Draws a part of the sprite (in its pixels) into a cell of the rectangle, clipped to `filling.shown`.
    const Rect area = patch.Area(), shown{rect.min + filling.shown.min * rect.size, filling.shown.size * rect.size};
    const auto add = [&](Rect cell, Rect part) {
        // The whole rectangle may be partly visible, so tiles and slices outside the screen are
        // skipped one by one.
        if (!IsOnScreen(toPixels, cell)) return;
        part = {area.min + part.min / size * area.size, part.size / size * area.size};
        if (filling.shown != Whole) {
            const Vector2 from{std::max(cell.min.x, shown.min.x), std::max(cell.min.y, shown.min.y)};
            const Vector2 to{std::min(cell.Max().x, shown.Max().x), std::min(cell.Max().y, shown.Max().y)};
            if (from.x >= to.x || from.y >= to.y) return;
            const Vector2 perUnit = part.size / cell.size;
            // What the cell loses has to be cut from the picture too, or it would be squeezed. The
            // texture runs downwards, so its start moves by what is cut at the top of the cell: 20
            // of 100 units skip the first fifth.
            part = {{part.min.x + (from.x - cell.min.x) * perUnit.x, part.min.y + (cell.Max().y - to.y) * perUnit.y},
                    (to - from) * perUnit};
            cell = {from, to - from};
        }
        AddRect(toPixels, cell, part, bytes);
    };
    // A sliced sprite at its own size is drawn in one piece, since its slices would join to the
    // same picture.
    if (filling.isTiled)
        AddTiles(rect, sprite, unitsPerPixel, add);
    else if (!sprite.IsSliced() || rect.size == size * unitsPerPixel)
        add(rect, {{}, size});
    else
        AddSlices(rect, sprite, unitsPerPixel, add);
}

void Painter::SetClip(std::optional<Rect> area) {
    if (area == _clip) return;
    // SDL applies the clip when it receives the triangles, so those added under the old area must
    // be drawn before it changes.
    Flush();
    _clip = area;
    if (!area) {
        SDL_RenderSetClipRect(_renderer, nullptr);
        return;
    }
    // The view may flip an axis, so either corner can be the upper or left one in pixels.
    const Vector2 a = _view * area->min, b = _view * area->Max();
    const auto left = static_cast<int>(std::lround(std::min(a.x, b.x))),
               top = static_cast<int>(std::lround(std::min(a.y, b.y)));
    // The edges are rounded, not the size, so that areas with a common edge neither overlap nor
    // leave a gap. Edges at 10.4 and 20.6 become 10 and 21, a width of 11.
    const SDL_Rect pixels{left, top, static_cast<int>(std::lround(std::max(a.x, b.x))) - left,
                          static_cast<int>(std::lround(std::max(a.y, b.y))) - top};
    SDL_RenderSetClipRect(_renderer, &pixels);
}

}  // namespace Engine
