/*
 * Edits a board in place, one designer action per function, and checks or compares whole boards.
 * `Layout` lists the cells in play, so a wall is made by taking a cell out of it, while blocks and
 * mechanics are kept in separate lists and found by their position. Edits that don't fit return
 * without an error and leave the board alone, whereas `ThrowIfUnsupported` throws. Rubber bands
 * also store the main cell of their group, so putting or removing one ends with `JoinBands`.
 */
#include "Game/Editor/FrameEdits.h"

#include <fmt/format.h>

#include <tuple>

#include "Core/Basics/Collections/Grid.h"
#include "Game/Board/BoardModel.h"

namespace Game {

namespace {

constexpr int ScoopLength = 3, NewTunnelSize = 9, LongestSide = 50;

void EraseAt(auto& things, GridPoint cell) {
    std::erase_if(things, [=](const auto& one) { return one.Position == cell; });
}

/// Joins adjacent rubber bands into one, which is identified by the cell of its first part. Only bands next to the
/// changed cell are updated; all others stay as they were stored.
void JoinBands(BoardConfig& frame, GridPoint changed) {
    // Marks bands that have no group at the moment, so it must differ from each cell of the grid.
    constexpr GridPoint Unjoined = NoCell;
    Core::Grid<MechanicConfig*> rubber(frame.LayoutSize.x, frame.LayoutSize.y);
    for (MechanicConfig& mechanic : frame.Mechanics) {
        if (mechanic.Type == MechanicType::Rubber && Contains(frame, mechanic.Position))
            rubber.At(mechanic.Position.x, mechanic.Position.y) = &mechanic;
    }
    // A flood fill with its own stack: gives `main` to the band at `start` and to those connected
    // with it. A band that already has this value ends its branch, which keeps the fill from going
    // in circles.
    const auto joinAll = [&](GridPoint start, GridPoint main) {
        std::vector<GridPoint> reached{start};
        while (!reached.empty()) {
            const GridPoint cell = reached.back();
            reached.pop_back();
            MechanicConfig* band = Contains(frame, cell) ? rubber.At(cell.x, cell.y) : nullptr;
            if (!band || band->MainCellPosition == main) continue;
            band->MainCellPosition = main;
            for (const GridPoint step : Steps) reached.push_back(cell + step);
        }
    };
    // The groups around the changed cell are dissolved first, because a removed band may have held
    // two parts together. Each neighbour needs its own start, as an emptied cell has no band to
    // spread from.
    joinAll(changed, Unjoined);
    for (const GridPoint step : Steps) joinAll(changed + step, Unjoined);
    // The order of the list then picks the main cells. Bands listed as (2,1), (1,1), (3,1) all get
    // (2,1); once (2,1) is removed, (1,1) and (3,1) each become their own main cell.
    for (const MechanicConfig& first : frame.Mechanics) {
        if (first.Type == MechanicType::Rubber && first.MainCellPosition == Unjoined)
            joinAll(first.Position, first.Position);
    }
}

/// Throws if a value is unknown, as in a file from another version of the game.
void Check(bool isKnown, const char* what, auto value) {
    if (!isKnown) throw std::invalid_argument(fmt::format("this version has no {} {}", what, static_cast<int>(value)));
}

}  // namespace

// Stops at the first value that isn't accepted. It only reads the board, so `SetModel` can call it
// before giving up the old one.
void ThrowIfUnsupported(const BoardConfig& frame) {
    const auto [width, height] = frame.LayoutSize;
    if (std::min(width, height) < 1 || std::max(width, height) > BoardConfig::MostCells)
        throw std::invalid_argument(fmt::format("no level can have {} x {} cells", width, height));
    // Blocks and plates may also be random or empty, unlike the level's own colours below, which
    // must be real ones.
    const auto checkColour = [](BlockType type) {
        Check(IsColour(type) || type == BlockType::BlockRandom || type == BlockType::None, "colour", type);
    };
    for (const CellConfig& block : frame.Blocks) checkColour(block.Type);
    for (const BlockType colour : frame.LevelBlocks) Check(IsColour(colour), "colour", colour);
    for (const TrayConfig& tray : frame.Trays.value_or(std::vector<TrayConfig>())) {
        for (const BlockType plate : tray.Plates) checkColour(plate);
    }
    // This relies on the order of the enum: `None` is the last accepted value.
    for (const DecorConfig& decor : frame.Decors)
        Check(decor.Type >= DecorType::Decor01 && decor.Type <= DecorType::None, "decoration", decor.Type);
    for (const MechanicConfig& mechanic : frame.Mechanics) {
        const LockMechanicType metal = mechanic.LockType;
        // Checked for each mechanic whatever its type, so even one without a lock needs a metal in
        // this range.
        Check(metal >= LockMechanicType::Bronze && metal <= LockMechanicType::Gold, "metal", metal);
        // 999 blocks pass, 1000 throw.
        if (mechanic.BlocksCount() > MostBlocksInTunnel)
            throw std::invalid_argument(fmt::format("no tunnel can hold {} blocks", mechanic.BlocksCount()));
    }
}

bool HaveEqualRules(const BoardConfig& one, const BoardConfig& other) {
    const auto rules = [](const BoardConfig& frame) {
        // The tuple holds references, so no list is copied. Lists are equal only in the same
        // order: a block that was removed and drawn again moves to the end, and then the boards
        // differ.
        return std::tie(frame.LayoutSize, frame.Layout, frame.Blocks, frame.Mechanics, frame.Trays, frame.LevelBlocks,
                        frame.HandSize, frame.TrayMinSize, frame.TrayMaxSize);
    };
    return rules(one) == rules(other);
}

bool HaveEqualContent(const BoardConfig& one, const BoardConfig& other) {
    const auto isSame = [](const SeedData& a, const SeedData& b) { return a.Seed == b.Seed && a.Winrate == b.Winrate; };
    // Group, level and version are not compared, so a new name alone is not a change.
    return HaveEqualRules(one, other) && one.Decors == other.Decors &&
           std::ranges::equal(one.Seeds, other.Seeds, isSame);
}

bool Contains(const BoardConfig& frame, GridPoint cell) {
    return cell.x >= 0 && cell.y >= 0 && cell.x < frame.LayoutSize.x && cell.y < frame.LayoutSize.y;
}

void Resize(BoardConfig& frame, int width, int height) {
    frame.ResizeLayout(std::clamp(width, 1, LongestSide), std::clamp(height, 1, LongestSide));
    Core::Grid<uint8_t> isListed(frame.LayoutSize.x, frame.LayoutSize.y);
    // `std::exchange` marks the cell and tells whether it was marked before, so the first of two
    // equal entries stays. `Contains` must come first, since the grid has no place for cells
    // outside.
    std::erase_if(frame.Layout, [&](GridPoint cell) {
        return !Contains(frame, cell) || std::exchange(isListed.At(cell.x, cell.y), true);
    });
}

void AddWall(BoardConfig& frame, GridPoint cell) {
    std::erase(frame.Layout, cell);
    EraseAt(frame.Blocks, cell);
}

void RemoveWall(BoardConfig& frame, GridPoint cell) {
    // Without this check, a cell that is already in play would be listed twice.
    if (!Contains(frame, cell) || !frame.HasWall(cell)) return;
    frame.Layout.push_back(cell);
    EraseAt(frame.Blocks, cell);
}

void PutBlock(BoardConfig& frame, GridPoint cell, BlockType type) {
    if (frame.HasWall(cell)) return;
    // The old block goes first, so that the cell never holds two.
    EraseAt(frame.Blocks, cell);
    if (type != BlockType::None) frame.Blocks.push_back({type, cell});
}

// The pointer leads into `frame.Mechanics`, so it must not be used after that list has changed.
const MechanicConfig* MechanicAt(const BoardConfig& frame, GridPoint cell) {
    const auto found = std::ranges::find(frame.Mechanics, cell, &MechanicConfig::Position);
    return found == frame.Mechanics.end() ? nullptr : &*found;
}

void RemoveMechanic(BoardConfig& frame, GridPoint cell) {
    const MechanicConfig* known = MechanicAt(frame, cell);
    if (!known) return;
    // Copied, because erasing moves the elements that `known` points to.
    const MechanicConfig removed = *known;
    std::erase_if(frame.Mechanics, [&](const MechanicConfig& one) {
        // All parts of a scoop share one main cell, so a touch on any part removes the whole
        // scoop.
        if (IsScoop(removed.Type)) return IsScoop(one.Type) && one.MainCellPosition == removed.MainCellPosition;
        return one.Position == cell;
    });
    if (removed.Type == MechanicType::Rubber) JoinBands(frame, cell);
}

void PutMechanic(BoardConfig& frame, GridPoint cell, MechanicType type) {
    if (type == MechanicType::None) return RemoveMechanic(frame, cell);
    if (frame.HasWall(cell)) return;
    // Everything is tried on a copy. If a part doesn't fit, the early return leaves `frame` with
    // its old mechanic.
    BoardConfig changed = frame;
    RemoveMechanic(changed, cell);
    const GridPoint ahead = InFrontOf({}, type);
    for (int i = 0; i < (IsScoop(type) ? ScoopLength : 1); ++i) {
        // The first part lies on the touched cell and the others behind it: with `ahead` (0,1), a
        // scoop put at (4,5) covers (4,5), (4,4) and (4,3).
        const GridPoint covered{cell.x - ahead.x * i, cell.y - ahead.y * i};
        if (!Contains(changed, covered) || MechanicAt(changed, covered)) return;
        changed.Mechanics.push_back({.Type = type,
                                     .Position = covered,
                                     .Size = IsTunnel(type) ? NewTunnelSize : 0,
                                     .MainCellPosition = IsScoop(type) ? cell : GridPoint{}});
    }
    if (type == MechanicType::Rubber) JoinBands(changed, cell);
    frame = std::move(changed);
}

}  // namespace Game
