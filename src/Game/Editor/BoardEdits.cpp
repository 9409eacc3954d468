/*
 * Edits, checks and compares boards by working directly on the lists of their config. The layout
 * lists the open cells, so adding a wall removes an entry and removing a wall appends one.
 * PutMechanic() builds on RemoveMechanic(), and both rejoin the rubber bands afterwards, since the
 * main cell of a band depends on its neighbours.
 */
#include "Game/Editor/BoardEdits.h"

#include <fmt/format.h>

#include <tuple>

#include "Core/Basics/Collections/Grid.h"
#include "Game/Board/BoardModel.h"

namespace Game {

namespace {

constexpr int ScoopLength = 3, NewTunnelSize = 9, MaxSide = 50;

void EraseAt(auto& objects, GridPoint cell) {
    std::erase_if(objects, [=](const auto& object) { return object.Position == cell; });
}

/// Joins adjacent rubber bands into one, which is identified by the cell of its first part. Only bands next to the
/// changed cell are updated; all others stay as they were stored.
void JoinBands(BoardConfig& board, GridPoint changed) {
    constexpr GridPoint Unjoined = NoCell;
    Core::Grid<MechanicConfig*> rubber(board.LayoutSize.x, board.LayoutSize.y);
    for (MechanicConfig& mechanic : board.Mechanics) {
        if (mechanic.Type == MechanicType::Rubber && IsOnGrid(board, mechanic.Position))
            rubber.At(mechanic.Position.x, mechanic.Position.y) = &mechanic;
    }
    // Changes the main cell of the band at `start`, and of all that are connected with it.
    const auto setMainCell = [&](GridPoint start, GridPoint main) {
        std::vector<GridPoint> reached{start};
        while (!reached.empty()) {
            const GridPoint cell = reached.back();
            reached.pop_back();
            MechanicConfig* band = IsOnGrid(board, cell) ? rubber.At(cell.x, cell.y) : nullptr;
            // A band that already has this main cell counts as visited, which ends the walk where
            // bands form a loop.
            if (!band || band->MainCellPosition == main) continue;
            band->MainCellPosition = main;
            for (const GridPoint step : Steps) reached.push_back(cell + step);
        }
    };
    // After a removal the changed cell is empty, so the remaining parts can only be reached from
    // its neighbours.
    setMainCell(changed, Unjoined);
    for (const GridPoint step : Steps) setMainCell(changed + step, Unjoined);
    // The first unjoined part in the list gives its cell to everything connected with it. If
    // rubber at (0, 0), (1, 0) and (2, 0) loses its middle, both ends are unjoined above and
    // become separate bands with the main cells (0, 0) and (2, 0).
    for (const MechanicConfig& first : board.Mechanics) {
        if (first.Type == MechanicType::Rubber && first.MainCellPosition == Unjoined)
            setMainCell(first.Position, first.Position);
    }
}

/// Throws if a value is unknown, as in a file from another version of the game.
void Check(bool isKnown, const char* what, auto value) {
    if (!isKnown) throw std::invalid_argument(fmt::format("this version has no {} {}", what, static_cast<int>(value)));
}

}  // namespace

void ThrowIfUnsupported(const BoardConfig& board) {
    const auto [width, height] = board.LayoutSize;
    if (std::min(width, height) < 1 || std::max(width, height) > BoardConfig::MaxCells)
        throw std::invalid_argument(fmt::format("no level can have {} x {} cells", width, height));
    const auto checkColour = [](BlockType type) {
        Check(IsColour(type) || type == BlockType::BlockRandom || type == BlockType::None, "colour", type);
    };
    for (const CellConfig& block : board.Blocks) checkColour(block.Type);
    // The colours of a level must be real ones, whereas blocks and plates may also be random or
    // None.
    for (const BlockType colour : board.LevelBlocks) Check(IsColour(colour), "colour", colour);
    for (const TrayConfig& tray : board.Trays.value_or(std::vector<TrayConfig>())) {
        for (const BlockType plate : tray.Plates) checkColour(plate);
    }
    for (const DecorConfig& decor : board.Decors)
        Check(decor.Type >= DecorType::Decor01 && decor.Type <= DecorType::None, "decoration", decor.Type);
    for (const MechanicConfig& mechanic : board.Mechanics) {
        const LockMechanicType metal = mechanic.LockType;
        // The metal is checked for mechanics of all types, not just for locks and keys.
        Check(metal >= LockMechanicType::Bronze && metal <= LockMechanicType::Gold, "metal", metal);
        if (mechanic.BlocksCount() > MaxBlocksInTunnel)
            throw std::invalid_argument(fmt::format("no tunnel can hold {} blocks", mechanic.BlocksCount()));
    }
}

bool HaveEqualRules(const BoardConfig& one, const BoardConfig& other) {
    const auto rules = [](const BoardConfig& board) {
        // Ties references, so nothing is copied. Lists are compared in order: the same blocks in
        // another order make the boards unequal.
        return std::tie(board.LayoutSize, board.Layout, board.Blocks, board.Mechanics, board.Trays, board.LevelBlocks,
                        board.HandSize, board.TrayMinSize, board.TrayMaxSize);
    };
    return rules(one) == rules(other);
}

bool HaveEqualContent(const BoardConfig& one, const BoardConfig& other) {
    const auto isSame = [](const SeedData& a, const SeedData& b) { return a.Seed == b.Seed && a.Winrate == b.Winrate; };
    return HaveEqualRules(one, other) && one.Decors == other.Decors &&
           std::ranges::equal(one.Seeds, other.Seeds, isSame);
}

bool IsOnGrid(const BoardConfig& board, GridPoint cell) {
    return cell.x >= 0 && cell.y >= 0 && cell.x < board.LayoutSize.x && cell.y < board.LayoutSize.y;
}

/// The walls of the last column and row only disappear if the board grows there.
void Resize(BoardConfig& board, int width, int height) {
    const BoardConfig old = board;
    board.ResizeLayout(std::clamp(width, 1, MaxSide), std::clamp(height, 1, MaxSide));
    const GridPoint size = board.LayoutSize, last{old.LayoutSize.x - 1, old.LayoutSize.y - 1};
    const auto staysWall = [&](GridPoint cell) {
        // Growing from 5 to 7 columns gives last.x = 4, and as 7 > 5, the old walls of column 4
        // are not kept. Those of columns 0 to 3 stay, unless the last row opens them.
        const bool isOpened = (cell.x == last.x && size.x > last.x + 1) || (cell.y == last.y && size.y > last.y + 1);
        return !isOpened && IsOnGrid(old, cell) && old.HasWall(cell);
    };
    Core::Grid<uint8_t> isListed(size.x, size.y);
    std::erase_if(board.Layout, [&](GridPoint cell) {
        // The grid test must come first, as it keeps the lookup within its bounds. exchange()
        // returns the former mark, so the first entry of a cell stays and its repeats are dropped.
        return !IsOnGrid(board, cell) || staysWall(cell) || std::exchange(isListed.At(cell.x, cell.y), true);
    });
}

void AddWall(BoardConfig& board, GridPoint cell) {
    std::erase(board.Layout, cell);
    EraseAt(board.Blocks, cell);
}

void RemoveWall(BoardConfig& board, GridPoint cell) {
    // Without the wall test, a second call would list the cell twice.
    if (!IsOnGrid(board, cell) || !board.HasWall(cell)) return;
    board.Layout.push_back(cell);
    // A block stored under the wall would otherwise come to light.
    EraseAt(board.Blocks, cell);
}

void PutBlock(BoardConfig& board, GridPoint cell, BlockType type) {
    if (board.HasWall(cell)) return;
    // Even a block of the same type is erased and added again, which moves it to the end of the
    // list.
    EraseAt(board.Blocks, cell);
    if (type != BlockType::None) board.Blocks.push_back({type, cell});
}

const MechanicConfig* MechanicAt(const BoardConfig& board, GridPoint cell) {
    const auto found = std::ranges::find(board.Mechanics, cell, &MechanicConfig::Position);
    return found == board.Mechanics.end() ? nullptr : &*found;
}

void RemoveMechanic(BoardConfig& board, GridPoint cell) {
    const MechanicConfig* found = MechanicAt(board, cell);
    if (!found) return;
    // This must be a copy, because erase_if() shifts the elements to which `found` points.
    const MechanicConfig removed = *found;
    std::erase_if(board.Mechanics, [&](const MechanicConfig& mechanic) {
        // A scoop is stored as one mechanic per covered cell, all with the same main cell, so it
        // can be removed from each of them.
        if (IsScoop(removed.Type))
            return IsScoop(mechanic.Type) && mechanic.MainCellPosition == removed.MainCellPosition;
        return mechanic.Position == cell;
    });
    if (removed.Type == MechanicType::Rubber) JoinBands(board, cell);
}

void PutMechanic(BoardConfig& board, GridPoint cell, MechanicType type) {
    if (type == MechanicType::None) return RemoveMechanic(board, cell);
    if (board.HasWall(cell)) return;
    // Works on a copy, so that a scoop that does not fit leaves the board as it was, including the
    // mechanic it should have replaced.
    BoardConfig changed = board;
    RemoveMechanic(changed, cell);
    const GridPoint ahead = InFrontOf({}, type);
    for (int i = 0; i < (IsScoop(type) ? ScoopLength : 1); ++i) {
        // The given cell is the main cell, and a scoop extends backwards from it. With `ahead` =
        // (0, 1) and the cell (4, 5), it covers (4, 5), (4, 4) and (4, 3).
        const GridPoint covered{cell.x - ahead.x * i, cell.y - ahead.y * i};
        if (!IsOnGrid(changed, covered) || MechanicAt(changed, covered)) return;
        changed.Mechanics.push_back({.Type = type,
                                     .Position = covered,
                                     .Size = IsTunnel(type) ? NewTunnelSize : 0,
                                     .MainCellPosition = IsScoop(type) ? cell : GridPoint{}});
    }
    // If another mechanic replaces a band, RemoveMechanic() has already updated the neighbours.
    if (type == MechanicType::Rubber) JoinBands(changed, cell);
    board = std::move(changed);
}

}  // namespace Game
