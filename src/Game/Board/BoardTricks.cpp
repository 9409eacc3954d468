/*
 * Changes a board outside the normal taking of blocks: swaps blocks at random, turns three blocks
 * of one colour directly into a dish, or goes back to an earlier state. Each move edits the model
 * first, appends its own entry to `changes` if that is given, and ends with `Settle`, which
 * updates the mechanics, makes dishes and clears the marks. The moves do not repeat the checks of
 * `CanReshuffle` and `CanUseMagnet`, so callers ask those first. Random choices draw from the
 * board's own generator and therefore advance its sequence.
 */
#include "Game/Board/BoardTricks.h"

#include <algorithm>
#include <array>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Random/Random.h"

namespace Game {

// ---- Reshuffle -----------------------------------------------------------------------------------------------------

namespace {

// Leaves out blocks that share their cell with a mechanic, such as ice or rubber, so these stay
// where they are.
std::vector<GridPoint> GetBlocksToReshuffle(const BoardModel& board) {
    std::vector<GridPoint> cells;
    board.ForEachCell([&](GridPoint cell) {
        if (board.HasBlock(cell) && !board.MechanicAt(cell)) cells.push_back(cell);
    });
    return cells;
}

}  // namespace

bool CanReshuffle(const BoardModel& board) {
    const auto cells = GetBlocksToReshuffle(board);
    const auto isOther = [&](GridPoint cell) { return board.BlockAt(cell) != board.BlockAt(cells.front()); };
    // The size is tested first, so `isOther` never calls `front()` on an empty list. If no block
    // differs from the first, all have one colour and swapping would change nothing.
    return cells.size() >= 3 && std::ranges::any_of(cells, isOther);
}

Dishes Reshuffle(BoardModel& board, BoardChanges* changes) {
    auto cells = GetBlocksToReshuffle(board);
    Shuffle(cells, board.Random());
    BlocksSwapped swapped;
    // Swaps neighbours in the shuffled list. With five cells, 0 and 1 swap, then 2 and 3, and the
    // last keeps its block. Writing `i + 1 < size` also keeps an empty list from underflowing.
    for (size_t i = 0; i + 1 < cells.size(); i += 2) {
        const BlockType type = board.BlockAt(cells[i]);
        board.SetBlock(cells[i], board.BlockAt(cells[i + 1]));
        board.SetBlock(cells[i + 1], type);
        swapped.Pairs.emplace_back(cells[i], cells[i + 1]);
    }
    if (changes) changes->push_back(std::move(swapped));
    return Settle(board, changes);
}

// ---- Magnet --------------------------------------------------------------------------------------------------------

namespace {

using Source = AttractedBlock::Source;

BlockType NextPlate(const BoardModel& board) {
    const auto& tray = board.Trays.ActiveTray();
    return tray ? tray->GetFreeType() : BlockType::None;
}

/// Chooses three blocks of the colour, preferably from the hand, then from the shelf, free cells, locked cells, tunnels
/// and boxes.
std::vector<AttractedBlock> ChooseBlocks(BoardModel& board, BlockType type) {
    std::array<std::vector<AttractedBlock>, 4> sources;
    const auto addSlots = [type](const std::vector<BlockType>& row, Source from, auto& source) {
        for (int slot = static_cast<int>(row.size()) - 1; slot >= 0; --slot) {
            if (row[static_cast<size_t>(slot)] == type) source.push_back({.From = from, .Slot = slot});
        }
    };
    addSlots(board.Hand.Row(), Source::Hand, sources[0]);
    addSlots(board.Hand.Shelf(), Source::Shelf, sources[1]);
    board.ForEachCell([&](GridPoint cell) {
        if (board.BlockAt(cell) == type) sources[board.IsLocked(cell) ? 3 : 2].push_back({Source::Board, cell});
    });
    std::vector<AttractedBlock> chosen;
    // A later source is used only once the earlier ones are empty; the choice within a source is
    // random. With one match in the hand, one on the shelf and four in free cells, the first two
    // are taken and one of the four is drawn.
    for (std::vector<AttractedBlock>& source : sources) {
        while (!source.empty() && chosen.size() < BlocksForADish)
            chosen.push_back(Core::Pop(source, board.Random().Next(0, static_cast<int>(source.size()))));
    }
    for (const Source from : {Source::Tunnel, Source::Box}) {
        board.ForEachMechanic([&](const MechanicModel& mechanic) {
            if (mechanic.IsTunnel() != (from == Source::Tunnel)) return;
            // A tunnel with two matching blocks can be listed twice; each entry later removes one
            // block.
            auto count = std::ranges::count(mechanic.Blocks, type) + (mechanic.Hidden == type);
            for (; count > 0 && chosen.size() < BlocksForADish; --count) chosen.push_back({from, mechanic.Position});
        });
    }
    // Nothing has been taken yet, so the blocks are still in place when this throws.
    if (chosen.size() < BlocksForADish) throw std::logic_error("Can't find block to remove");
    // Higher slots go first, so that taking one shelf block does not shift the slot of another
    // that is still to be taken.
    std::ranges::stable_sort(chosen, std::greater(), &AttractedBlock::Slot);
    return chosen;
}

void Take(BoardModel& board, BlockType type, AttractedBlock& block) {
    switch (block.From) {
        case Source::Hand: return board.Hand.RemoveBlock(type, 1);
        case Source::Shelf: board.Hand.RemoveAdditionalBlock(block.Slot); return;
        case Source::Board: return board.RemoveBlock(block.Cell);
        case Source::Tunnel: {
            std::vector<BlockType>& blocks = board.EditMechanic(block.Cell).Blocks;
            // Takes the match that would come out last: {A, B, A} becomes {B, A}. `ChooseBlocks`
            // has counted the matches, so `find` succeeds.
            blocks.erase(std::ranges::find(blocks, type));
            block.BlocksLeft = static_cast<int>(blocks.size());
            return;
        }
        // The hidden block goes with its box and never enters the cell. The cell is marked here so
        // that boxes and ice beside it react in `Settle`.
        case Source::Box: board.RemoveMechanic(block.Cell); board.MarkInteracted(block.Cell);
    }
}

}  // namespace

/// Whether there is an empty plate, and at least three blocks of its colour.
bool CanUseMagnet(const BoardModel& board) {
    const BlockType type = NextPlate(board);
    // `GetAllBlocks` leaves out the shelf, so it is counted separately.
    const auto count = std::ranges::count(board.GetAllBlocks(), type) + std::ranges::count(board.Hand.Shelf(), type);
    return type != BlockType::None && count >= BlocksForADish;
}

Dishes UseMagnet(BoardModel& board, BoardChanges* changes) {
    const BlockType type = NextPlate(board);
    DishAttracted dish{type, ChooseBlocks(board, type)};
    // Also fills in `BlocksLeft` for tunnels, so the dish is recorded only afterwards.
    for (AttractedBlock& block : dish.Blocks) Take(board, type, block);
    board.Trays.PlaceFood(type);
    if (changes) changes->push_back(std::move(dish));
    return Settle(board, changes);
}

// ---- Undo ----------------------------------------------------------------------------------------------------------

Dishes UndoMove(BoardModel& board, std::shared_ptr<const BoardModel> earlier, BoardChanges* changes) {
    // The current state is copied before the next line overwrites it. `earlier` must not be null.
    if (changes) changes->push_back(MoveUndone{std::make_shared<const BoardModel>(board), earlier});
    board.ApplyBoardState(*earlier);
    return Settle(board, changes);
}

}  // namespace Game
