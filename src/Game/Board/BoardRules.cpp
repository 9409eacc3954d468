#include "Game/Board/BoardRules.h"

#include <algorithm>

namespace Game {

DESCRIBE(BoardRules) {}

namespace {

constexpr int BlocksForADish = 3;
constexpr double PollInterval = 0.1;

}  // namespace

// ---- Taking blocks -------------------------------------------------------------------------------------------------

bool BoardRules::IsSameBand(GridPoint a, GridPoint b) const {
    const MechanicModel &one = model.MechanicAt(a), &other = model.MechanicAt(b);
    return one.Is(MechanicType::Rubber) && other.Is(MechanicType::Rubber) && one.main == other.main;
}

/// The block of the band that can leave the board by itself and is nearest to the one that was tapped.
GridPoint BoardRules::GetClosestInteractableCell(GridPoint cell) const {
    if (!model.MechanicAt(cell).Is(MechanicType::Rubber)) return cell;
    const Flags locked = model.ComputeReach();
    std::vector<GridPoint> queue{cell};
    for (size_t i = 0; i < queue.size(); ++i) {
        const GridPoint next = queue[i];
        if (!locked.At(next.x, next.y)) return next;
        for (const GridPoint step : Steps) {
            const GridPoint neighbour = next + step;
            if (model.Contains(neighbour) && IsSameBand(cell, neighbour) && std::ranges::find(queue, neighbour) == queue.end()) queue.push_back(neighbour);
        }
    }
    return cell;
}

std::vector<BoardRules::GroupBlock> BoardRules::GetGroupBlocks(GridPoint cell) const {
    const GridPoint start = GetClosestInteractableCell(cell);
    std::vector<GroupBlock> group{{start, 0}};
    for (size_t i = 0; i < group.size(); ++i) {
        for (const GridPoint step : Steps) {
            const GridPoint neighbour = group[i].cell + step;
            if (!model.Contains(neighbour) || !IsSameBand(start, neighbour) || std::ranges::find(group, neighbour, &GroupBlock::cell) != group.end()) continue;
            group.push_back({neighbour, view ? view->RubberDelay(model.MechanicAt(start).main) : 0});
        }
    }
    return group;
}

/// Towards the middle of the exit; when something stands there, to the nearest cell of the exit that can be reached.
std::vector<GridPoint> BoardRules::FindWayOut(GridPoint cell) const {
    const int exit = model.Height() - 1;
    std::vector<GridPoint> path = FindPath(model, cell, {model.Width() / 2, exit});
    for (int x = 0; x < model.Width() && path.empty(); ++x) {
        const int distance = (x + 1) / 2 * (x % 2 == 0 ? 1 : -1);
        const GridPoint end{cell.x + distance, exit};
        if (model.Contains(end)) path = FindPath(model, cell, end);
    }
    return path.empty() ? std::vector{cell} : path;
}

Task<bool> BoardRules::TryRemoveBlock(GridPoint cell, std::function<Handle()> lockInput) {
    const std::vector<GroupBlock> group = GetGroupBlocks(cell);
    const bool isBand = group.size() > 1;
    std::vector<GridPoint> firstPath;
    std::vector<Task<>> moves;
    {
        const Handle lock = isBand && lockInput ? lockInput() : Handle();
        for (const auto& [next, delay] : group) {
            if (view) co_await Delay(delay);
            const BlockType type = model.BlockAt(next);
            if (type == BlockType::None) co_return false;
            const BlockViewLink block = view ? view->BlockAt(next) : nullptr;
            model.ResetInteractionMap();
            std::vector<GridPoint> path;
            if (view && firstPath.empty()) {
                path = firstPath = FindWayOut(next);
            } else if (view) {
                path = FindPath(model, next, group.front().cell);
                path.insert(path.end(), firstPath.begin(), firstPath.end());
            }
            model.Hand.AddMovingBlock(type);
            moves.push_back(RemoveFromBoard(next));
            moves.push_back(MoveToHand(type, block, std::move(path), isBand));
        }
    }
    co_await WhenAll(std::move(moves));
    co_return true;
}

Task<> BoardRules::RemoveFromBoard(GridPoint cell) {
    model.RemoveBlock(cell);
    model.UpdateLockedMap();
    if (view) view->SetBlockAt(cell, nullptr);
    co_await UpdateBoard();
}

Task<> BoardRules::MoveToHand(BlockType type, BlockViewLink block, std::vector<GridPoint> path, bool forcesMerge) {
    if (block) {
        const auto exit = std::ranges::find(path, model.Height() - 1, &GridPoint::y);
        if (exit != path.end()) path.erase(exit + 1, path.end());
        co_await block->LiftUp();
        if (block) co_await block->Route(std::move(path));
        if (block && view) co_await view->Hand().AddBlock(block);
        if (block) co_await block->PutDown();
        if (block && view) view->BreakRubber(block);
    }
    model.Hand.AddBlock(type);
    model.Hand.RemoveMovingBlock(type);
    co_await TryMergeBlocks(forcesMerge);
}

// ---- Dishes --------------------------------------------------------------------------------------------------------

Task<bool> BoardRules::TryMergeBlocks(bool force) {
    if (!model.IsActive || (model.Hand.IsOverfilled() && !force)) co_return false;
    const auto blocks = model.Hand.GetBlocks();
    const auto merged = std::ranges::find_if(blocks, [this](const auto& entry) { return entry.count >= BlocksForADish && model.Trays.CanPlaceFood(entry.type); });
    if (merged == blocks.end()) co_return false;
    const BlockType type = merged->type;
    model.Hand.RemoveBlock(type, BlocksForADish);
    model.Trays.ReservePlate(type);
    if (view) co_await ShowMerge(type);
    co_await PlaceFood(type);
    co_await TrySwitchTray();
    co_await TryMergeBlocks(force);
    OnBlockMerged(type);
    co_return true;
}

/// Blocks may still be on their way to their places, and the tray may be leaving.
Task<> BoardRules::ShowMerge(BlockType type) {
    std::vector<BlockViewLink> three;
    while (view) {
        while (view && view->Trays().IsSwitching()) co_await Delay(PollInterval);
        if (!view) break;
        three = view->Hand().BlockViews();
        std::erase_if(three, [=](const BlockViewLink& block) { return !block || block->Type() != type; });
        std::ranges::reverse(three);
        if (view->Trays().IsFinalPlate(type)) view->Trays().PlayHappy();
        if (three.size() >= BlocksForADish) break;
        co_await Delay(PollInterval);
    }
    if (!view) co_return;
    three.resize(BlocksForADish);
    co_await view->Hand().CollapseBlocks(three, view->Trays().FreePlate(type));
}

Task<> BoardRules::PlaceFood(BlockType type) {
    model.Trays.PlaceFood(type);
    if (view) co_await view->Trays().PlaceFood(type);
}

Task<bool> BoardRules::TrySwitchTray() {
    if (!model.Trays.ActiveTray() || !model.Trays.ActiveTray()->IsFull()) co_return false;
    model.Trays.SwitchTray();
    while (view && !view->Trays().IsAllFoodPlaced()) co_await Delay(PollInterval);
    if (view) co_await view->Trays().SwitchTray();
    co_return true;
}

// ---- What stands in the way ----------------------------------------------------------------------------------------

Task<bool> BoardRules::UpdateBoard() {
    const bool hasChanged = co_await UpdatePass(model.Marks());
    while (hasChanged && co_await UpdatePass({})) {
    }
    co_return hasChanged;
}

/// The marks are only for ice, which breaks in the first pass.
Task<bool> BoardRules::UpdatePass(Flags marks) {
    model.UpdateLockedMap();
    std::vector<Task<>> animations = PopBlocksFromTunnels();
    bool hasChanged = !animations.empty();
    for (Task<>& opening : OpenBoxes()) {
        hasChanged = true;
        animations.push_back(std::move(opening));
    }
    hasChanged |= DamageIce(marks);
    hasChanged |= RemoveEmptyRubber();
    ShowLocks(animations);
    co_await WhenAll(std::move(animations));

    bool hasOpenedScoops = false;
    const Task<bool> keys = TryUnlockKeys();
    std::vector<Task<>> scoops = OpenScoops(hasOpenedScoops);
    hasChanged |= co_await keys;
    co_await WhenAll(std::move(scoops));
    co_return hasChanged || hasOpenedScoops;
}

std::vector<Task<>> BoardRules::PopBlocksFromTunnels() {
    struct Popped {
        GridPoint tunnel, cell;
        int left;
    };
    std::vector<Popped> popped;
    model.ForEachMechanic([&](GridPoint tunnel) {
        MechanicModel& mechanic = model.MechanicAt(tunnel);
        if (!mechanic.IsTunnel() || mechanic.blocks.empty()) return;
        const GridPoint cell = InFrontOf(tunnel, mechanic.type);
        if (model.Contains(cell) && !model.HasBlock(cell) && !model.MechanicAt(cell)) popped.push_back({tunnel, cell, 0});
    });
    // Of several tunnels before one cell, the one above it goes first, then below, left and right.
    const auto rank = [](const Popped& one) { return std::ranges::find(Steps, GridPoint{one.tunnel.x - one.cell.x, one.tunnel.y - one.cell.y}) - Steps.begin(); };
    std::ranges::stable_sort(popped, {}, [&](const Popped& one) { return std::tuple(one.cell.x, one.cell.y, rank(one)); });
    const auto repeated = std::ranges::unique(popped, {}, &Popped::cell);
    popped.erase(repeated.begin(), repeated.end());

    std::vector<Task<>> animations;
    for (Popped& one : popped) {
        std::vector<BlockType>& blocks = model.MechanicAt(one.tunnel).blocks;
        model.SetBlock(one.cell, blocks.back());
        blocks.pop_back();
        one.left = static_cast<int>(blocks.size());
    }
    if (!popped.empty()) model.UpdateLockedMap();
    for (const Popped& one : popped) animations.push_back(view ? view->PopFromTunnel(one.tunnel, one.cell, one.left) : Done());
    return animations;
}

std::vector<Task<>> BoardRules::OpenBoxes() {
    std::vector<GridPoint> opened;
    model.ForEachMechanic([&](GridPoint box) {
        if (!model.MechanicAt(box).Is(MechanicType::Box)) return;
        const bool isTouched = std::ranges::any_of(Steps, [&](GridPoint step) { return model.Contains(box + step) && model.IsMarked(box + step); });
        if (isTouched) opened.push_back(box);
    });
    std::vector<Task<>> animations;
    for (const GridPoint box : opened) {
        model.SetBlock(box, model.MechanicAt(box).hidden);
        model.RemoveMechanic(box);
    }
    for (const GridPoint box : opened) animations.push_back(view ? view->OpenBox(box) : Done());
    return animations;
}

bool BoardRules::DamageIce(const Flags& marks) {
    if (marks.Width() == 0) return false;
    bool hasChanged = false;
    model.ForEachMechanic([&](GridPoint cell) {
        MechanicModel& ice = model.MechanicAt(cell);
        if (!ice.Is(MechanicType::Ice)) return;
        const auto isHit = [&](GridPoint step) { return marks.Contains(cell.x + step.x, cell.y + step.y) && marks.At(cell.x + step.x, cell.y + step.y); };
        const int damage = model.HasBlock(cell) ? static_cast<int>(std::ranges::count_if(Steps, isHit)) : ice.durability;
        if (damage == 0 && model.HasBlock(cell)) return;
        hasChanged = true;
        const int left = std::max(ice.durability - damage, 0);
        ice.durability = left;
        if (left == 0) model.RemoveMechanic(cell);
        if (view) view->ShowIce(cell, left);
    });
    return hasChanged;
}

bool BoardRules::RemoveEmptyRubber() {
    bool hasChanged = false;
    model.ForEachMechanic([&](GridPoint cell) {
        if (!model.MechanicAt(cell).Is(MechanicType::Rubber) || model.HasBlock(cell)) return;
        model.RemoveMechanic(cell);
        hasChanged = true;
    });
    return hasChanged;
}

/// Blocks whose way has opened or closed since the move began.
void BoardRules::ShowLocks(std::vector<Task<>>& animations) {
    if (!view) return;
    model.ForEachCell([&](GridPoint cell) {
        if (model.WasLocked(cell) == model.IsLocked(cell)) return;
        const BlockViewLink block = view->BlockAt(cell);
        if (block) animations.push_back(model.IsLocked(cell) ? block->Lock(false) : block->Unlock(false));
    });
}

/// Keys and locks stay where they are until the key has arrived.
Task<bool> BoardRules::TryUnlockKeys() {
    std::vector<KeyMatch> matches;
    std::vector<GridPoint> otherKeys;
    model.ForEachMechanic([&](GridPoint key) {
        if (!model.MechanicAt(key).Is(MechanicType::Key) || model.IsLocked(key)) return;
        model.ForEachMechanic([&](GridPoint other) {
            const MechanicModel& mechanic = model.MechanicAt(other);
            if (other == key || mechanic.lockType != model.MechanicAt(key).lockType) return;
            if (mechanic.Is(MechanicType::Lock)) matches.push_back({key, other});
            if (mechanic.Is(MechanicType::Key)) otherKeys.push_back(other);
        });
    });
    if (matches.empty() && otherKeys.empty()) co_return false;
    if (view) co_await view->OpenLocks(matches, otherKeys);
    for (const auto& [key, lock] : matches) {
        model.RemoveMechanic(lock);
        model.RemoveMechanic(key);
    }
    for (const GridPoint key : otherKeys) model.RemoveMechanic(key);
    co_return true;
}

std::vector<Task<>> BoardRules::OpenScoops(bool& hasOpened) {
    std::vector<GridPoint> opened;
    model.ForEachMechanic([&](GridPoint cell) {
        const MechanicModel& scoop = model.MechanicAt(cell);
        if (!scoop.IsScoop() || scoop.main != cell) return;
        const GridPoint target = InFrontOf(cell, scoop.type);
        if (!model.Contains(target) || model.IsLocked(target) || model.IsObstacle(target)) return;
        opened.push_back(cell);
        model.ForEachMechanic([&](GridPoint part) {
            if (model.MechanicAt(part).IsScoop() && model.MechanicAt(part).main == cell) model.RemoveMechanic(part);
        });
    });
    hasOpened = !opened.empty();
    std::vector<Task<>> animations;
    for (const GridPoint main : opened) {
        if (view) animations.push_back(view->OpenScoop(main));
    }
    return animations;
}

}  // namespace Game
