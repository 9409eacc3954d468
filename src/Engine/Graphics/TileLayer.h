#pragma once

#include <set>
#include <vector>

#include "Engine/Graphics/Visual.h"

namespace Engine {

/// Cells of one grid that are painted or not. Cell (0, 0) has its lower left corner at the object's place; x runs to
/// the right and y up, also below 0.
class TileLayer final : public Visual {
    DESCRIBED(TileLayer)
public:
    Vector2 CellSize{1, 1};

    /// Lies on every painted cell.
    std::shared_ptr<const Sprite> Tile;

    /// Or sixteen pieces that lie on the corners of the grid, each half a cell into its four neighbours. A piece's
    /// number tells which of them are not painted: 1 upper left, 2 upper right, 4 lower right, 8 lower left.
    std::vector<std::shared_ptr<const Sprite>> Corners;

    void Paint(int x, int y);
    void Erase(int x, int y);
    void Clear();
    bool IsPainted(int x, int y) const { return _cells.contains({x, y}); }

    /// In the world.
    Vector2 CellCorner(int x, int y) const;  ///< the lower left one
    Vector2 CellCenter(int x, int y) const;

    Rect LocalBounds() const override;
    void Draw(Painter& painter, Colour tint) override;

private:
    struct Piece {
        Vector2 corner;  // of the grid
        size_t number;
    };
    void Arrange();

    std::set<std::pair<int, int>> _cells;
    std::vector<Piece> _pieces;  // for the cells as they are; none until they are drawn
};

}  // namespace Engine
