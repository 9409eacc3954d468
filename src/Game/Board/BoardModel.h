#pragma once

#include <cstdint>
#include <vector>

#include "Core/Collections/Grid.h"
#include "Core/Random/SeededRandom.h"
#include "Game/Board/BoardConfig.h"
#include "Game/Board/HandModel.h"
#include "Game/Board/TraysModel.h"

namespace Game {

/// Something that stands in the way of blocks, as it is now.
struct MechanicModel {
    MechanicType type = MechanicType::None;
    GridPoint main;                      ///< shared by the cells of one scoop or rubber band
    LockMechanicType lockType = LockMechanicType::Bronze;
    int durability = 0;
    BlockType hidden = BlockType::None;  ///< in a box
    std::vector<BlockType> blocks;       ///< in a tunnel; the last one comes out first

    explicit operator bool() const { return type != MechanicType::None; }
    bool Is(MechanicType other) const { return type == other; }
    bool IsTunnel() const { return type <= MechanicType::TunnelUp; }
    bool IsScoop() const { return type >= MechanicType::ScoopDown && type <= MechanicType::ScoopUp; }

    /// Bots may plan a way through it.
    bool IsPassable() const { return type == MechanicType::Key || type == MechanicType::Rubber || type == MechanicType::None; }
};

/// The cell in front of a tunnel or a scoop.
GridPoint InFrontOf(GridPoint position, MechanicType type);

using Flags = Grid<uint8_t>;

/// One board while it is played. The same seed deals the same board, block for block and plate for plate.
class BoardModel {
public:
    /// Throws, with a sentence for the designer, when the board can't be built. One that can't be won is fine.
    explicit BoardModel(const BoardConfig& config);

    int Width() const { return _width; }
    int Height() const { return _height; }
    int32_t Seed() const { return _seed; }
    SeededRandom& Random() { return _random; }

    bool IsActive = true;  ///< while it is not, nothing merges
    HandModel Hand;
    TraysModel Trays;

    // ---- Cells ----

    bool Contains(GridPoint cell) const { return _blocks.Contains(cell.x, cell.y); }
    BlockType BlockAt(GridPoint cell) const { return _blocks.At(cell.x, cell.y); }
    const MechanicModel& MechanicAt(GridPoint cell) const { return _mechanics.At(cell.x, cell.y); }
    MechanicModel& MechanicAt(GridPoint cell) { return _mechanics.At(cell.x, cell.y); }
    bool HasBlock(GridPoint cell) const { return BlockAt(cell) != BlockType::None; }
    bool IsWall(GridPoint cell) const { return _walls.At(cell.x, cell.y); }
    bool IsObstacle(GridPoint cell) const { return HasBlock(cell) || IsWall(cell) || MechanicAt(cell); }

    /// Column by column from the lower left: the order in which everything on the board happens.
    template<class Function>
    void ForEachCell(Function function) const {
        for (int x = 0; x < _width; ++x) {
            for (int y = 0; y < _height; ++y) function(GridPoint{x, y});
        }
    }
    /// The same for cells with a mechanic; they are few.
    template<class Function>
    void ForEachMechanic(Function function) const {
        for (const GridPoint cell : _mechanicCells) {
            if (MechanicAt(cell)) function(cell);
        }
    }

    void SetBlock(GridPoint cell, BlockType type);
    void RemoveBlock(GridPoint cell);  ///< and marks the cell
    void RemoveMechanic(GridPoint cell) { MechanicAt(cell) = {}; }
    bool HasBlocks() const { return _blockCount > 0; }
    bool HasHiddenBlocks() const;  ///< in boxes and tunnels

    /// What boxes and ice react to: cells that lost their block in this move.
    void MarkInteracted(GridPoint cell) { _marks.At(cell.x, cell.y) = true; }
    bool IsMarked(GridPoint cell) const { return _marks.At(cell.x, cell.y); }
    const Flags& Marks() const { return _marks; }
    void ResetInteractionMap() { _marks.Fill(false); }

    // ---- What can be taken ----

    bool IsLocked(GridPoint cell) const { return _locked.At(cell.x, cell.y); }
    bool WasLocked(GridPoint cell) const { return _lockedBefore.At(cell.x, cell.y); }
    void PreserveLockedMap() { _lockedBefore = _locked; }
    void UpdateLockedMap();

    /// The locks without what rubber bands and ice add to them.
    Flags ComputeReach() const;

    /// The colour of every block, also of those in boxes, tunnels and in the hand.
    std::vector<BlockType> GetAllBlocks() const;

    /// Goes back to a copy that was made earlier. What was flying then has arrived.
    void ApplyBoardState(const BoardModel& state);

private:
    void Place(const BoardConfig& config, std::vector<BlockType>& stack);
    void FloodFrom(GridPoint cell, Flags& locked) const;
    void UnlockRubber();

    int _width;
    int _height;
    int32_t _seed;
    SeededRandom _random;
    Grid<BlockType> _blocks;
    int _blockCount = 0;
    Grid<MechanicModel> _mechanics;
    std::vector<GridPoint> _mechanicCells;
    Flags _walls;
    Flags _marks;
    Flags _locked;
    Flags _lockedBefore;
    mutable std::vector<GridPoint> _open;  // kept for its memory
};

/// The shortest way of free cells from a block to the exit, both ends included; the block itself stands on the first.
/// Empty when there is none.
std::vector<GridPoint> FindPath(const BoardModel& board, GridPoint start, GridPoint end);

}  // namespace Game
