#pragma once

#include <array>
#include <cstdint>
#include <stdexcept>
#include <vector>

#include "Core/Basics/Random/SeededRandom.h"
#include "Game/Board/BoardConfig.h"
#include "Game/Board/HandModel.h"
#include "Game/Board/TraysModel.h"

namespace Game {

/// The current state of a mechanic.
struct MechanicModel {
    MechanicType Type = MechanicType::None;
    GridPoint Position = NoCell;
    GridPoint Main = NoCell;  ///< the same for all cells of one scoop or rubber band
    LockMechanicType LockType = LockMechanicType::Bronze;
    int Durability = 0;
    BlockType Hidden = BlockType::None;  ///< the block in a box
    std::vector<BlockType> Blocks;       ///< the blocks in a tunnel; the last one comes out first

    explicit operator bool() const { return Type != MechanicType::None; }
    bool Is(MechanicType other) const { return Type == other; }
    bool IsTunnel() const { return Game::IsTunnel(Type); }
    bool IsScoop() const { return Game::IsScoop(Type); }
    bool HidesBlocks() const { return Hidden != BlockType::None || !Blocks.empty(); }

    /// Whether bots may plan a path through this cell.
    bool IsPassable() const { return Is(MechanicType::Key) || Is(MechanicType::Rubber) || Is(MechanicType::None); }
};

inline const MechanicModel NoMechanic;

/// Returns the cell in front of a tunnel or a scoop.
GridPoint InFrontOf(GridPoint position, MechanicType type);

/// The state of a board in play. The same seed always deals the same blocks and trays. Copies are cheap: bots play on a
/// copy, and undo restores one.
class BoardModel {
public:
    /// Throws `std::invalid_argument` with a message for the designer if the board cannot be dealt. Does not check
    /// whether it can be won.
    explicit BoardModel(const BoardConfig& config);
    BoardModel(const BoardConfig& config, int32_t seed);  ///< ignores the stored seeds

    int Width() const { return _width; }
    int Height() const { return _height; }
    int32_t Seed() const { return _seed; }
    SeededRandom& Random() { return _random; }  ///< continues the sequence that dealt the random blocks

    HandModel Hand;
    TraysModel Trays;

    // ---- Cells ----

    bool Contains(GridPoint cell) const { return cell.x >= 0 && cell.y >= 0 && cell.x < _width && cell.y < _height; }
    BlockType BlockAt(GridPoint cell) const { return At(cell).Block; }
    bool HasBlock(GridPoint cell) const { return BlockAt(cell) != BlockType::None; }
    bool IsWall(GridPoint cell) const { return At(cell).IsWall; }
    bool HasMechanic(GridPoint cell) const { return At(cell).Mechanic >= 0; }
    bool IsObstacle(GridPoint cell) const { return At(cell).IsObstacle(); }
    const MechanicModel& MechanicAt(GridPoint cell) const {  ///< `NoMechanic` if there is none
        return HasMechanic(cell) ? _mechanics[static_cast<size_t>(At(cell).Mechanic)] : NoMechanic;
    }
    MechanicModel& EditMechanic(GridPoint cell);  ///< throws if there is none

    /// Calls the function for each cell, column by column from the lower left. Mechanics are updated in this order,
    /// too.
    template<class Function> void ForEachCell(Function function) const {
        for (int x = 0; x < Width(); ++x) {
            for (int y = 0; y < Height(); ++y) function(GridPoint{x, y});
        }
    }
    /// Calls the function for each mechanic, in the same order. The function may remove any of them. A removed mechanic
    /// loses its type and position at once, even while the function still refers to it.
    template<class Function> void ForEachMechanic(Function function) const {
        for (const MechanicModel& mechanic : _mechanics) {
            if (mechanic) function(mechanic);
        }
    }

    void SetBlock(GridPoint cell, BlockType type);
    void RemoveBlock(GridPoint cell);  ///< also marks the cell
    void RemoveMechanic(GridPoint cell);
    bool HasBlocks() const { return _blockCount > 0; }
    bool HasHiddenBlocks() const;  ///< in boxes and tunnels

    /// Marks a cell that has lost its block in this move. Boxes and ice beside it react to that.
    void MarkInteracted(GridPoint cell);
    bool IsMarked(GridPoint cell) const { return At(cell).IsMarked; }
    void ResetInteractionMap();

    // ---- Free and locked cells ----

    /// Whether the cell is in the exit row, or free cells connect it to that row.
    bool IsReached(GridPoint cell) const { return _isReached[CellIndex(cell)]; }

    /// Whether the block in this cell cannot be taken now. A cell is free if it is reached, or if it has rubber that is
    /// connected to reached rubber. Ice always locks its cell.
    bool IsLocked(GridPoint cell) const { return _isLocked[CellIndex(cell)]; }
    void UpdateLockedMap();

    /// Returns the cells that have been locked or freed since the last call.
    std::vector<GridPoint> TakeLockChanges();

    /// Returns the colours of all blocks on the board, in boxes and tunnels, and in the hand, but not on the shelf.
    std::vector<BlockType> GetAllBlocks() const;

    /// Restores an earlier copy, except for the random generator, so that random results do not repeat.
    void ApplyBoardState(const BoardModel& state);

    // ---- Cell indexes ----
    // Cells are counted column by column. A border of walls surrounds the board, so that searches need no checks at its
    // edges.

    size_t CellIndex(GridPoint cell) const {
        if (!Contains(cell)) throw std::out_of_range("The cell is outside the board");
        return static_cast<size_t>((cell.x + 1) * ColumnStep() + cell.y + 1);
    }
    GridPoint CellAt(size_t index) const {
        return {static_cast<int>(index) / ColumnStep() - 1, static_cast<int>(index) % ColumnStep() - 1};
    }
    int ColumnStep() const { return _height + 2; }  ///< difference between the indexes of neighbours in a row
    BlockType BlockAt(size_t index) const { return _cells[index].Block; }

    /// What it costs bots to dig through each cell: 1 for a block, 1 more for a rubber band.
    const std::vector<uint8_t>& DiggingCosts() const { return _diggingCosts; }
    static constexpr uint8_t Undiggable = 255;

private:
    struct Cell {
        BlockType Block = BlockType::None;
        int16_t Mechanic = -1;  // index in `_mechanics`, or -1
        bool IsWall = true;
        bool IsMarked = false;

        bool IsObstacle() const { return IsWall || Mechanic >= 0 || Block != BlockType::None; }
    };
    Cell& At(GridPoint cell) { return _cells[CellIndex(cell)]; }
    const Cell& At(GridPoint cell) const { return _cells[CellIndex(cell)]; }
    std::array<size_t, 4> Beside(size_t index) const {
        const auto column = static_cast<size_t>(ColumnStep());
        return {index + 1, index - 1, index - column, index + column};
    }

    void PlaceBlocks(const BoardConfig& config, std::vector<BlockType>& randomBlocks);
    void PlaceMechanics(const BoardConfig& config, std::vector<BlockType>& randomBlocks);
    void PlaceMechanic(const MechanicConfig& config, std::vector<BlockType>& randomBlocks);
    void UpdateDiggingCost(GridPoint cell);
    void UpdateReach(GridPoint cell);
    void Reach(size_t index);
    void UnlockRubberBeside(size_t index);

    int32_t _seed;
    SeededRandom _random;
    int _width;
    int _height;
    std::vector<Cell> _cells;  // by cell index, like the four vectors below
    std::vector<uint8_t> _isReached;
    std::vector<uint8_t> _isLocked;
    std::vector<uint8_t> _wasLocked;
    std::vector<uint8_t> _diggingCosts;
    std::vector<MechanicModel> _mechanics;  // column by column; removed ones have no type
    std::vector<GridPoint> _marked;
    int _blockCount = 0;
    bool _isReachOutdated = true;  // a reached cell was blocked, so `_isReached` must be computed again
};

/// Returns the shortest path over free cells, including both ends. The start may contain the block that moves. Empty if
/// there is no path.
std::vector<GridPoint> FindPath(const BoardModel& board, GridPoint start, GridPoint end);

}  // namespace Game
