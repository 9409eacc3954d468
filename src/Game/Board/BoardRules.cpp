#include "Game/Board/BoardRules.h"

#include <algorithm>

namespace Game {

namespace {

bool IsTiedTo(const BoardModel& board, GridPoint cell, GridPoint other) {
    const MechanicModel &one = board.MechanicAt(cell), &two = board.MechanicAt(other);
    return one.Is(MechanicType::Rubber) && two.Is(MechanicType::Rubber) && one.main == two.main;
}

/// The blocks of one rubber band, from neighbour to neighbour.
std::vector<GridPoint> FollowBand(const BoardModel& board, GridPoint start) {
    std::vector<GridPoint> band{start};
    if (!board.MechanicAt(start).Is(MechanicType::Rubber)) return band;
    for (size_t i = 0; i < band.size(); ++i) {
        for (const GridPoint step : Steps) {
            const GridPoint next = band[i] + step;
            if (!board.Contains(next) || !board.HasBlock(next) || !IsTiedTo(board, start, next)) continue;
            if (std::ranges::find(band, next) == band.end()) band.push_back(next);
        }
    }
    return band;
}

/// Makes all dishes that can be made now.
void ServeDishes(BoardModel& board, bool force, std::vector<BlockType>& dishes) {
    const size_t place = dishes.size();
    for (BlockType type; (type = TryMergeBlocks(board, force)) != BlockType::None;) {
        board.Trays.PlaceFood(type);
        TrySwitchTray(board);
        dishes.insert(dishes.begin() + static_cast<ptrdiff_t>(place), type);
    }
}

void UpdateBoard(BoardModel& board) {
    bool hasChanged = true;
    for (bool isFirstPass = true; hasChanged; isFirstPass = false) {
        hasChanged = !TouchMechanics(board, isFirstPass).IsEmpty();
        const ReachedKeys keys = FindReachedKeys(board);
        RemoveKeysAndLocks(board, keys);
        hasChanged |= !keys.IsEmpty();
        hasChanged |= !OpenScoops(board).empty();
    }
}

}  // namespace

std::vector<BlockType> CollectBlocks(BoardModel& board, GridPoint cell) {
    std::vector<BlockType> dishes;
    const std::vector<GridPoint> group = GetGroupBlocks(board, cell);
    for (const GridPoint next : group) {
        board.ResetInteractionMap();
        const BlockType type = RemoveBlockFromBoard(board, next);
        UpdateBoard(board);
        AddBlockToHand(board, type);
        ServeDishes(board, group.size() > 1, dishes);
    }
    board.ResetInteractionMap();
    return dishes;
}

bool IsServed(const BoardModel& board) {
    const HandModel& hand = board.Hand;
    return !board.HasBlocks() && !board.HasHiddenBlocks() && !hand.HasBlocks() && !hand.HasAdditionalBlocks() &&
           !hand.HasMovingBlocks();
}

// ---- Taking blocks -------------------------------------------------------------------------------------------------

std::vector<GridPoint> GetGroupBlocks(const BoardModel& board, GridPoint cell) {
    const std::vector<GridPoint> band = FollowBand(board, cell);
    if (band.size() == 1) return band;
    const auto first = std::ranges::find_if(band, [&](GridPoint one) { return board.IsReached(one); });
    return first == band.begin() || first == band.end() ? band : FollowBand(board, *first);
}

BlockType RemoveBlockFromBoard(BoardModel& board, GridPoint cell) {
    const BlockType type = board.BlockAt(cell);
    board.Hand.AddMovingBlock(type);
    board.RemoveBlock(cell);
    return type;
}

void AddBlockToHand(BoardModel& board, BlockType type) {
    board.Hand.AddBlock(type);
    board.Hand.RemoveMovingBlock(type);
}

// ---- Dishes --------------------------------------------------------------------------------------------------------

BlockType TryMergeBlocks(BoardModel& board, bool force) {
    if (!board.IsActive || (board.Hand.IsOverfilled() && !force)) return BlockType::None;
    const BlockType type = board.Hand.FindBlock([&](const ColourCounts::Entry& entry) {
        return entry.count >= BlocksForADish && board.Trays.CanPlaceFood(entry.type);
    });
    if (type == BlockType::None) return type;
    board.Hand.RemoveBlock(type, BlocksForADish);
    board.Trays.ReservePlate(type);
    return type;
}

bool TrySwitchTray(BoardModel& board) {
    if (!board.Trays.ActiveTray() || !board.Trays.ActiveTray()->IsFull()) return false;
    board.Trays.SwitchTray();
    return true;
}

// ---- What stands in the way ----------------------------------------------------------------------------------------

namespace {

/// Of several tunnels before one cell, the one above it goes first, then the ones below, left and right of it.
std::vector<PoppedBlock> PopBlocksFromTunnels(BoardModel& board) {
    std::vector<PoppedBlock> popped;
    board.ForEachMechanic([&](GridPoint tunnel) {
        const MechanicModel& mechanic = board.MechanicAt(tunnel);
        if (!mechanic.IsTunnel() || mechanic.blocks.empty()) return;
        const GridPoint cell = InFrontOf(tunnel, mechanic.type);
        const bool isFree = board.Contains(cell) && !board.HasBlock(cell) && !board.HasMechanic(cell);
        if (isFree) popped.push_back({tunnel, cell, 0});
    });
    if (popped.empty()) return popped;
    std::ranges::sort(popped, {}, [](const PoppedBlock& one) {
        const auto side = std::ranges::find_if(Steps, [&](GridPoint step) { return one.cell + step == one.tunnel; });
        return std::tuple(one.cell.x, one.cell.y, side);
    });
    const auto late = std::ranges::unique(popped, {}, &PoppedBlock::cell);
    popped.erase(late.begin(), late.end());
    for (auto& [tunnel, cell, blocksLeft] : popped) {
        std::vector<BlockType>& blocks = board.EditMechanic(tunnel).blocks;
        board.SetBlock(cell, blocks.back());
        blocks.pop_back();
        blocksLeft = static_cast<int>(blocks.size());
    }
    board.UpdateLockedMap();
    return popped;
}

int CountMarksBeside(const BoardModel& board, GridPoint cell) {
    int count = 0;
    for (const GridPoint step : Steps) count += board.Contains(cell + step) && board.IsMarked(cell + step);
    return count;
}

std::vector<GridPoint> OpenBoxes(BoardModel& board) {
    std::vector<GridPoint> opened;
    board.ForEachMechanic([&](GridPoint box) {
        if (!board.MechanicAt(box).Is(MechanicType::Box) || CountMarksBeside(board, box) == 0) return;
        board.SetBlock(box, board.MechanicAt(box).hidden);
        board.RemoveMechanic(box);
        opened.push_back(box);
    });
    return opened;
}

/// Each neighbour that left is a blow. Without a block beneath it, ice breaks at once.
std::vector<GridPoint> DamageIce(BoardModel& board) {
    std::vector<GridPoint> damaged;
    board.ForEachMechanic([&](GridPoint cell) {
        if (!board.MechanicAt(cell).Is(MechanicType::Ice)) return;
        const int blows = CountMarksBeside(board, cell);
        if (board.HasBlock(cell) && blows == 0) return;
        int& durability = board.EditMechanic(cell).durability;
        durability -= blows;
        if (durability <= 0 || !board.HasBlock(cell)) board.RemoveMechanic(cell);
        damaged.push_back(cell);
    });
    return damaged;
}

bool RemoveEmptyRubber(BoardModel& board) {
    bool hasChanged = false;
    board.ForEachMechanic([&](GridPoint cell) {
        if (!board.MechanicAt(cell).Is(MechanicType::Rubber) || board.HasBlock(cell)) return;
        board.RemoveMechanic(cell);
        hasChanged = true;
    });
    return hasChanged;
}

}  // namespace

TouchedMechanics TouchMechanics(BoardModel& board, bool isFirstPass) {
    board.UpdateLockedMap();
    TouchedMechanics touched;
    touched.popped = PopBlocksFromTunnels(board);
    touched.openedBoxes = OpenBoxes(board);
    if (isFirstPass) touched.damagedIce = DamageIce(board);
    touched.hasLostRubber = RemoveEmptyRubber(board);
    return touched;
}

ReachedKeys FindReachedKeys(const BoardModel& board) {
    ReachedKeys reached;
    board.ForEachMechanic([&](GridPoint key) {
        if (!board.MechanicAt(key).Is(MechanicType::Key) || board.IsLocked(key)) return;
        board.ForEachMechanic([&](GridPoint other) {
            const MechanicModel& mechanic = board.MechanicAt(other);
            if (mechanic.lockType != board.MechanicAt(key).lockType) return;
            if (mechanic.Is(MechanicType::Lock)) reached.matches.push_back({key, other});
            if (mechanic.Is(MechanicType::Key) && other != key) reached.otherKeys.push_back(other);
        });
    });
    return reached;
}

void RemoveKeysAndLocks(BoardModel& board, const ReachedKeys& keys) {
    for (const auto& [key, lock] : keys.matches) {
        board.RemoveMechanic(lock);
        board.RemoveMechanic(key);
    }
    for (const GridPoint key : keys.otherKeys) board.RemoveMechanic(key);
}

std::vector<GridPoint> OpenScoops(BoardModel& board) {
    std::vector<GridPoint> opened;
    board.ForEachMechanic([&](GridPoint main) {
        const MechanicModel& scoop = board.MechanicAt(main);
        if (!scoop.IsScoop() || scoop.main != main) return;
        const GridPoint target = InFrontOf(main, scoop.type);
        if (!board.Contains(target) || board.IsLocked(target) || board.IsObstacle(target)) return;
        board.ForEachMechanic([&](GridPoint part) {
            if (board.MechanicAt(part).IsScoop() && board.MechanicAt(part).main == main) board.RemoveMechanic(part);
        });
        opened.push_back(main);
    });
    return opened;
}

}  // namespace Game
