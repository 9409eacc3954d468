#include "Game/Board/BoardRules.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"

namespace Game {

namespace {

void AddChange(BoardChanges* changes, BoardChange change) {
    if (changes) changes->push_back(std::move(change));
}

// ---- Mechanics -----------------------------------------------------------------------------------------------------

/// Moves a block out of each tunnel whose front cell is free. If several tunnels share that cell, only one of them does
/// so: the one above it, or else the one below, left or right of it.
std::vector<PoppedBlock> PopBlocksFromTunnels(BoardModel& board) {
    std::vector<PoppedBlock> popped;
    board.ForEachMechanic([&](const MechanicModel& tunnel) {
        if (!tunnel.IsTunnel() || tunnel.Blocks.empty()) return;
        const GridPoint cell = InFrontOf(tunnel.Position, tunnel.Type);
        const bool isFree = board.Contains(cell) && !board.HasBlock(cell) && !board.HasMechanic(cell);
        if (isFree) popped.push_back({tunnel.Position, cell});
    });
    if (popped.empty()) return popped;
    std::ranges::sort(popped, {}, [](const PoppedBlock& block) {
        const auto side =
            std::ranges::find_if(Steps, [&](GridPoint step) { return block.Cell + step == block.Tunnel; });
        return std::tuple(block.Cell.x, block.Cell.y, side);
    });
    const auto duplicates = std::ranges::unique(popped, {}, &PoppedBlock::Cell);
    popped.erase(duplicates.begin(), duplicates.end());
    for (PoppedBlock& block : popped) {
        std::vector<BlockType>& blocks = board.EditMechanic(block.Tunnel).Blocks;
        block.Type = Core::Pop(blocks);
        block.BlocksLeft = static_cast<int>(blocks.size());
        board.SetBlock(block.Cell, block.Type);
    }
    board.UpdateLockedMap();
    for (PoppedBlock& block : popped) block.IsLocked = board.IsLocked(block.Cell);
    return popped;
}

int CountMarksBeside(const BoardModel& board, GridPoint cell) {
    int count = 0;
    for (const GridPoint step : Steps) count += board.Contains(cell + step) && board.IsMarked(cell + step);
    return count;
}

std::vector<OpenedBox> OpenBoxes(BoardModel& board) {
    std::vector<OpenedBox> opened;
    board.ForEachMechanic([&](const MechanicModel& box) {
        const GridPoint cell = box.Position;
        if (!box.Is(MechanicType::Box) || CountMarksBeside(board, cell) == 0) return;
        board.SetBlock(cell, box.Hidden);
        board.RemoveMechanic(cell);
        opened.push_back({cell, board.BlockAt(cell), board.IsLocked(cell)});
    });
    return opened;
}

/// Hits ice once for each neighbour that lost its block. Ice without a block beneath it breaks at once.
std::vector<DamagedIce> DamageIce(BoardModel& board) {
    std::vector<DamagedIce> damaged;
    board.ForEachMechanic([&](const MechanicModel& ice) {
        if (!ice.Is(MechanicType::Ice)) return;
        const GridPoint cell = ice.Position;
        const int hits = CountMarksBeside(board, cell);
        if (board.HasBlock(cell) && hits == 0) return;
        int& durability = board.EditMechanic(cell).Durability;
        durability -= hits;
        if (durability <= 0 || !board.HasBlock(cell)) board.RemoveMechanic(cell);
        damaged.push_back({cell, ice.Durability});  // 0 if it was removed
    });
    return damaged;
}

bool RemoveEmptyRubber(BoardModel& board) {
    bool hasChanged = false;
    board.ForEachMechanic([&](const MechanicModel& rubber) {
        if (!rubber.Is(MechanicType::Rubber) || board.HasBlock(rubber.Position)) return;
        board.RemoveMechanic(rubber.Position);
        hasChanged = true;
    });
    return hasChanged;
}

/// Uses the keys that can be reached. A key opens all locks of its metal, and the other keys of that metal are removed.
void UseKeys(BoardModel& board, BoardUpdated& update) {
    board.ForEachMechanic([&](const MechanicModel& key) {
        if (!key.Is(MechanicType::Key) || board.IsLocked(key.Position)) return;
        board.ForEachMechanic([&](const MechanicModel& other) {
            if (other.LockType != key.LockType) return;
            if (other.Is(MechanicType::Lock)) update.Keys.push_back({key.Position, other.Position});
            if (other.Is(MechanicType::Key) && &other != &key) update.OtherKeys.push_back(other.Position);
        });
    });
    for (const auto& [key, lock] : update.Keys) {
        board.RemoveMechanic(lock);
        board.RemoveMechanic(key);
    }
    for (const GridPoint key : update.OtherKeys) board.RemoveMechanic(key);
}

/// Removes scoops whose front cell is free and reached. Returns their main cells.
std::vector<GridPoint> OpenScoops(BoardModel& board) {
    std::vector<GridPoint> opened;
    board.ForEachMechanic([&](const MechanicModel& scoop) {
        const GridPoint main = scoop.Main;
        if (!scoop.IsScoop() || scoop.Position != main) return;
        const GridPoint target = InFrontOf(main, scoop.Type);
        if (!board.Contains(target) || board.IsLocked(target) || board.IsObstacle(target)) return;
        board.ForEachMechanic([&](const MechanicModel& part) {
            if (part.IsScoop() && part.Main == main) board.RemoveMechanic(part.Position);
        });
        opened.push_back(main);
    });
    return opened;
}

/// Updates all mechanics until nothing changes any more. Ice is only hit in the first pass.
void UpdateBoard(BoardModel& board, BoardChanges* changes) {
    bool hasChanged = true;
    for (bool isFirstPass = true; hasChanged; isFirstPass = false) {
        BoardUpdated update;
        board.UpdateLockedMap();
        update.Popped = PopBlocksFromTunnels(board);
        update.OpenedBoxes = OpenBoxes(board);
        if (isFirstPass) update.DamagedIce = DamageIce(board);
        hasChanged = RemoveEmptyRubber(board);
        if (changes) {
            for (const GridPoint cell : board.TakeLockChanges())
                (board.IsLocked(cell) ? update.Locked : update.Freed).push_back(cell);
        }
        UseKeys(board, update);
        update.Scoops = OpenScoops(board);
        hasChanged |= !update.Popped.empty() || !update.OpenedBoxes.empty() || !update.DamagedIce.empty() ||
                      !update.Keys.empty() || !update.OtherKeys.empty() || !update.Scoops.empty();
        if (hasChanged || !update.Freed.empty() || !update.Locked.empty()) AddChange(changes, std::move(update));
    }
}

// ---- Dishes --------------------------------------------------------------------------------------------------------

/// Returns the colour of a dish that can be made, or `None`. An overfilled hand makes no dishes unless `force` is set.
BlockType FindDish(const BoardModel& board, bool force) {
    if (board.Hand.IsOverfilled() && !force) return BlockType::None;
    return board.Hand.FindBlock([&](const ColourCounts::Entry& entry) {
        return entry.Count >= BlocksForADish && board.Trays.CanPlaceFood(entry.Type);
    });
}

/// Makes all dishes that can be made now, and appends them to the list in reverse order.
void ServeDishes(BoardModel& board, bool force, Dishes& dishes, BoardChanges* changes) {
    const auto first = std::ssize(dishes);
    for (BlockType type; (type = FindDish(board, force)) != BlockType::None;) {
        board.Hand.RemoveBlock(type, BlocksForADish);
        board.Trays.PlaceFood(type);
        dishes.insert(dishes.begin() + first, type);
        AddChange(changes, DishMade{type});
    }
}

// ---- Taking blocks -------------------------------------------------------------------------------------------------

bool IsTiedTo(const BoardModel& board, GridPoint cell, GridPoint other) {
    const MechanicModel &one = board.MechanicAt(cell), &two = board.MechanicAt(other);
    return one.Is(MechanicType::Rubber) && two.Is(MechanicType::Rubber) && one.Main == two.Main;
}

/// Returns the blocks of a rubber band. Each one follows one of its neighbours in the list.
std::vector<GridPoint> FollowBand(const BoardModel& board, GridPoint start) {
    std::vector<GridPoint> band{start};
    if (!board.MechanicAt(start).Is(MechanicType::Rubber)) return band;
    for (size_t i = 0; i < band.size(); ++i) {
        for (const GridPoint step : Steps) {
            const GridPoint next = band[i] + step;
            if (!board.Contains(next) || !board.HasBlock(next) || !IsTiedTo(board, start, next)) continue;
            if (!Contains(band, next)) band.push_back(next);
        }
    }
    return band;
}

/// Returns the blocks that leave the board together with this one. The first one is reached from the exit; the others
/// follow, each after one of its neighbours.
std::vector<GridPoint> GetGroupBlocks(const BoardModel& board, GridPoint cell) {
    const std::vector<GridPoint> band = FollowBand(board, cell);
    if (band.size() == 1) return band;
    const auto first = std::ranges::find_if(band, [&](GridPoint one) { return board.IsReached(one); });
    return first == band.begin() || first == band.end() ? band : FollowBand(board, *first);
}

/// Returns the path to the middle of the exit row. If that is blocked, returns the shortest path to another cell of the
/// row.
std::vector<GridPoint> FindPathToExit(const BoardModel& board, GridPoint cell) {
    const int exit = board.Height() - 1;
    std::vector<GridPoint> best = FindPath(board, cell, {board.Width() / 2, exit});
    if (!best.empty()) return best;
    for (int x = 0; x < board.Width(); ++x) {
        const std::vector<GridPoint> path = FindPath(board, cell, {x, exit});
        if (!path.empty() && (best.empty() || path.size() < best.size())) best = path;
    }
    return best.empty() ? std::vector{cell} : best;
}

/// Returns a block's path to the exit. If it follows another block, it first moves to the start of that block's path,
/// `leader`.
std::vector<GridPoint> FindPathOfBlock(const BoardModel& board, GridPoint cell, const std::vector<GridPoint>& leader) {
    std::vector<GridPoint> path = leader.empty() ? FindPathToExit(board, cell) : FindPath(board, cell, leader.front());
    path.insert(path.end(), leader.begin(), leader.end());
    const auto exit = std::ranges::find(path, board.Height() - 1, &GridPoint::y);
    if (exit != path.end()) path.erase(exit + 1, path.end());
    return path;
}

}  // namespace

Dishes CollectBlocks(BoardModel& board, GridPoint cell, BoardChanges* changes) {
    Dishes dishes;
    std::vector<GridPoint> leader;
    const std::vector<GridPoint> group = GetGroupBlocks(board, cell);
    for (const GridPoint next : group) {
        if (changes) {
            changes->push_back(BlockTaken{next, FindPathOfBlock(board, next, leader)});
            if (leader.empty()) leader = std::get<BlockTaken>(changes->back()).Path;
        }
        const BlockType type = board.BlockAt(next);
        board.ResetInteractionMap();
        board.RemoveBlock(next);
        UpdateBoard(board, changes);
        board.Hand.AddBlock(type);
        ServeDishes(board, group.size() > 1, dishes, changes);
    }
    board.ResetInteractionMap();
    return dishes;
}

Dishes PushToShelf(BoardModel& board, int count, BoardChanges* changes) {
    count = std::min(count, board.Hand.Count());
    for (int i = 0; i < count; ++i) board.Hand.PushToAdditionalBlocks(board.Hand.Row().back());
    if (count > 0) AddChange(changes, BlocksShelved{count});
    return Settle(board, changes);
}

Dishes PopFromShelf(BoardModel& board, int slot, BoardChanges* changes) {
    board.Hand.PopFromAdditionalBlocks(slot);
    AddChange(changes, BlockUnshelved{slot});
    return Settle(board, changes);
}

Dishes FreeSpaceOnHand(BoardModel& board, BoardChanges* changes) {
    constexpr int SlotsToFree = 3;
    Dishes dishes;
    ServeDishes(board, true, dishes, changes);
    PushToShelf(board, SlotsToFree - board.Hand.FreeSlots(), changes);
    return dishes;
}

Dishes Settle(BoardModel& board, BoardChanges* changes) {
    Dishes dishes;
    UpdateBoard(board, changes);
    ServeDishes(board, false, dishes, changes);
    board.ResetInteractionMap();
    return dishes;
}

bool IsServed(const BoardModel& board) {
    return !board.HasBlocks() && !board.HasHiddenBlocks() && !board.Hand.HasBlocks() &&
           !board.Hand.HasAdditionalBlocks();
}

}  // namespace Game
