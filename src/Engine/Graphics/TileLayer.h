#pragma once

#include <set>
#include <vector>

#include "Engine/Graphics/Visual.h"

namespace Engine {

/// A grid of cells that can be painted. The lower left corner of cell (0, 0) is at the object's position; x runs to the
/// right and y up. Both can be negative.
class TileLayer final : public Visual {
    DESCRIBED(TileLayer)
public:
    Vector2 CellSize{1, 1};

    /// Drawn on every painted cell.
    std::shared_ptr<const Sprite> Tile;

    /// Sixteen sprites for the corners of the grid. Each covers a quarter of the four cells around its corner. Its
    /// index is the sum of the cells that are not painted: 1 upper left, 2 upper right, 4 lower right, 8 lower left.
    std::vector<std::shared_ptr<const Sprite>> Corners;

    void Paint(int x, int y);
    void Erase(int x, int y);
    void Clear();
    bool IsPainted(int x, int y) const { return _cells.contains({x, y}); }

    /// Return points of a cell in world coordinates.
    Vector2 CellCorner(int x, int y) const;  ///< its lower left corner
    Vector2 CellCenter(int x, int y) const;

    Rect LocalBounds() const override;
    void Draw(Painter& painter, Colour tint) override;

private:
    struct Piece {
        Vector2 corner;  // in cells
        size_t sprite;   // index in `Corners`
    };
    void Arrange();

    std::set<std::pair<int, int>> _cells;
    std::vector<Piece> _pieces;  // for the current cells; empty until the next drawing
};

}  // namespace Engine
