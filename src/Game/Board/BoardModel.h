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

/// Something that stands in the way of blocks, as it is now.
struct MechanicModel {
    MechanicType type = MechanicType::None;
    GridPoint position = NoCell;
    GridPoint main = NoCell;  ///< shared by the cells of one scoop or rubber band
    LockMechanicType lockType = LockMechanicType::Bronze;
    int durability = 0;
    BlockType hidden = BlockType::None;  ///< in a box
    std::vector<BlockType> blocks;       ///< in a tunnel; the last one comes out first

    explicit operator bool() const { return type != MechanicType::None; }
    bool Is(MechanicType other) const { return type == other; }
    bool IsTunnel() const { return Game::IsTunnel(type); }
    bool IsScoop() const { return Game::IsScoop(type); }
    bool HidesBlocks() const { return hidden != BlockType::None || !blocks.empty(); }

    /// Bots may plan a way through it.
    bool IsPassable() const { return Is(MechanicType::Key) || Is(MechanicType::Rubber) || Is(MechanicType::None); }
};

inline const MechanicModel NoMechanic;

/// The cell in front of a tunnel or a scoop.
GridPoint InFrontOf(GridPoint position, MechanicType type);

/// One board while it is played. The same seed deals the same board, block for block and plate for plate.
/// Copies are cheap: players who look ahead play on one, and undo goes back to one.
class BoardModel {
public:
    /// Throws, with a sentence for the designer, when the board can't be built. One that can't be won is fine.
    explicit BoardModel(const BoardConfig& config);
    BoardModel(const BoardConfig& config, int32_t seed);  ///< whichever seeds are stored with it

    int Width() const { return _width; }
    int Height() const { return _height; }
    int32_t Seed() const { return _seed; }
    SeededRandom& Random() { return _random; }  ///< goes on where the deal ended

    HandModel Hand;
    TraysModel Trays;

    // ---- Cells ----

    bool Contains(GridPoint cell) const { return cell.x >= 0 && cell.y >= 0 && cell.x < _width && cell.y < _height; }
    BlockType BlockAt(GridPoint cell) const { return At(cell).block; }
    bool HasBlock(GridPoint cell) const { return BlockAt(cell) != BlockType::None; }
    bool IsWall(GridPoint cell) const { return At(cell).isWall; }
    bool HasMechanic(GridPoint cell) const { return At(cell).mechanic >= 0; }
    bool IsObstacle(GridPoint cell) const { return At(cell).IsObstacle(); }
    const MechanicModel& MechanicAt(GridPoint cell) const {  ///< one without a type when there is none
        return HasMechanic(cell) ? _mechanics[static_cast<size_t>(At(cell).mechanic)] : NoMechanic;
    }
    MechanicModel& EditMechanic(GridPoint cell);  ///< there must be one

    /// Column by column from the lower left: the order in which everything on the board happens.
    template<class Function> void ForEachCell(Function function) const {
        for (int x = 0; x < Width(); ++x) {
            for (int y = 0; y < Height(); ++y) function(GridPoint{x, y});
        }
    }
    /// The mechanics in the same order. The function may remove any of them; then this one has no type and no position.
    template<class Function> void ForEachMechanic(Function function) const {
        for (const MechanicModel& mechanic : _mechanics) {
            if (mechanic) function(mechanic);
        }
    }

    void SetBlock(GridPoint cell, BlockType type);
    void RemoveBlock(GridPoint cell);  ///< and marks the cell
    void RemoveMechanic(GridPoint cell);
    bool HasBlocks() const { return _blockCount > 0; }
    bool HasHiddenBlocks() const;  ///< in boxes and tunnels

    /// What boxes and ice react to: cells that lost their block in this move.
    void MarkInteracted(GridPoint cell);
    bool IsMarked(GridPoint cell) const { return At(cell).isMarked; }
    void ResetInteractionMap();

    // ---- What can be taken ----

    /// Free floor joins it to the exit.
    bool IsReached(GridPoint cell) const { return _isReached[PlaceOf(cell)]; }

    /// Reached, or tied with rubber to what is; but not under ice.
    bool IsLocked(GridPoint cell) const { return _isLocked[PlaceOf(cell)]; }
    void UpdateLockedMap();

    /// The cells that have been locked or freed since this was last asked.
    std::vector<GridPoint> TakeLockChanges();

    /// The colour of every block, also of those in boxes, tunnels and in the hand.
    std::vector<BlockType> GetAllBlocks() const;

    /// Goes back to a copy that was made earlier. Chance does not repeat itself.
    void ApplyBoardState(const BoardModel& state);

    // ---- Places ----
    // Each cell has a number, column by column, with a frame of walls around the board: whoever searches it goes from
    // neighbour to neighbour, and never asks where it ends.

    size_t PlaceOf(GridPoint cell) const {
        if (!Contains(cell)) throw std::out_of_range("The cell is outside the board");
        return static_cast<size_t>((cell.x + 1) * Column() + cell.y + 1);
    }
    GridPoint CellAt(size_t place) const {
        return {static_cast<int>(place) / Column() - 1, static_cast<int>(place) % Column() - 1};
    }
    int Column() const { return _height + 2; }  ///< from a place to its neighbour in the next column
    BlockType BlockAt(size_t place) const { return _cells[place].block; }

    /// What it costs bots to dig through each place: a block one, with a rubber band two.
    const std::vector<uint8_t>& DiggingCosts() const { return _diggingCosts; }
    static constexpr uint8_t Undiggable = 255;

private:
    struct Cell {
        BlockType block = BlockType::None;
        int16_t mechanic = -1;  // its place in the list
        bool isWall = true;
        bool isMarked = false;

        bool IsObstacle() const { return isWall || mechanic >= 0 || block != BlockType::None; }
    };
    Cell& At(GridPoint cell) { return _cells[PlaceOf(cell)]; }
    const Cell& At(GridPoint cell) const { return _cells[PlaceOf(cell)]; }
    std::array<size_t, 4> Beside(size_t place) const {
        const auto column = static_cast<size_t>(Column());
        return {place + 1, place - 1, place - column, place + column};
    }

    void PlaceBlocks(const BoardConfig& config, std::vector<BlockType>& randomBlocks);
    void PlaceMechanics(const BoardConfig& config, std::vector<BlockType>& randomBlocks);
    void PlaceMechanic(const MechanicConfig& config, std::vector<BlockType>& randomBlocks);
    void UpdateDiggingCost(GridPoint cell);
    void FloorChanged(GridPoint cell);
    void Reach(size_t place);
    void UnlockRubberBeside(size_t place);

    int32_t _seed;
    SeededRandom _random;
    int _width;
    int _height;
    std::vector<Cell> _cells;  // by their places, as all that follows
    std::vector<uint8_t> _isReached;
    std::vector<uint8_t> _isLocked;
    std::vector<uint8_t> _wasLocked;
    std::vector<uint8_t> _diggingCosts;
    std::vector<MechanicModel> _mechanics;  // column by column; those that are gone have no type
    std::vector<GridPoint> _marked;
    int _blockCount = 0;
    bool _isReachOld = true;  // floor that others were reached by is gone
};

/// The shortest way of free cells from a block to the exit, both ends included; the block itself stands on the first.
/// Empty when there is none.
std::vector<GridPoint> FindPath(const BoardModel& board, GridPoint start, GridPoint end);

}  // namespace Game
