/*
 * Draws painted cells with one tile sprite, then lays corner sprites over the grid points around
 * them. `Paint`, `Erase` and `Clear` change the set of cells and discard the derived corner
 * pieces, which `Draw` rebuilds through `Arrange` when it needs them. Pieces are stored in cells,
 * so moving the object or changing `CellSize` does not invalidate them.
 */
#include "Engine/Graphics/TileLayer.h"

#include <algorithm>

namespace Engine {

DESCRIBE(TileLayer) {
    is.A<Visual>();
    is.Stored<&TileLayer::CellSize>("CellSize");
    is.Stored<&TileLayer::Tile>("Tile");
    is.Stored<&TileLayer::Corners>("Corners");
}

namespace {

Vector2 ToPoint(int x, int y) { return {static_cast<float>(x), static_cast<float>(y)}; }

}  // namespace

Vector2 TileLayer::CellCorner(int x, int y) const { return GetTransform().ToWorld(ToPoint(x, y) * CellSize); }
Vector2 TileLayer::CellCenter(int x, int y) const {
    return GetTransform().ToWorld((ToPoint(x, y) + Vector2{0.5f, 0.5f}) * CellSize);
}

Rect TileLayer::LocalBounds() const {
    if (_cells.empty()) return {};
    const auto [left, right] = std::ranges::minmax(_cells, {}, &std::pair<int, int>::first);
    const auto [low, high] = std::ranges::minmax(_cells, {}, &std::pair<int, int>::second);
    // One is added because a cell reaches to the next grid point: cells (0, 0) and (2, 1) span 3 x
    // 2 cells.
    const Vector2 min = ToPoint(left.first, low.second), max = ToPoint(right.first + 1, high.second + 1);
    return {min * CellSize, (max - min) * CellSize};
}

void TileLayer::Paint(int x, int y) {
    _cells.insert({x, y});
    _pieces.clear();
}

void TileLayer::Erase(int x, int y) {
    _cells.erase({x, y});
    _pieces.clear();
}

void TileLayer::Clear() {
    _cells.clear();
    _pieces.clear();
}

// Appends to `_pieces`, which must be empty before. The set keeps a corner shared by several cells
// from being drawn twice.
void TileLayer::Arrange() {
    std::set<std::pair<int, int>> corners;
    for (const auto& [x, y] : _cells) corners.insert({{x, y}, {x + 1, y}, {x, y + 1}, {x + 1, y + 1}});
    for (const auto& [x, y] : corners) {
        // Cell (x, y) is the upper right one of corner (x, y). If only cell (0, 0) is painted, its
        // lower left corner gets 1 + 4 + 8 = 13. The index 15 cannot occur, as each corner touches
        // a painted cell.
        const size_t sprite =
            !IsPainted(x - 1, y) * 1 + !IsPainted(x, y) * 2 + !IsPainted(x, y - 1) * 4 + !IsPainted(x - 1, y - 1) * 8;
        _pieces.push_back({ToPoint(x, y), sprite});
    }
}

void TileLayer::Draw(Painter& painter, Colour tint) {
    const auto draw = [&](const std::shared_ptr<const Sprite>& sprite, Vector2 lowerLeft) {
        if (sprite) painter.Draw(*sprite, GetTransform().ToWorld(), {lowerLeft * CellSize, CellSize}, colour * tint);
    };
    for (const auto& [x, y] : _cells) draw(Tile, ToPoint(x, y));
    if (Corners.size() != 16) return;
    if (_pieces.empty()) Arrange();
    // Moves the sprite back by half a cell, so that its middle lies on the corner.
    for (const Piece& piece : _pieces) draw(Corners[piece.sprite], piece.corner - Vector2{0.5f, 0.5f});
}

}  // namespace Engine
