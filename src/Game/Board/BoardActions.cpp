/*
 * Carries out a move on the board, from the tapped block to the dish on the tray, and keeps model
 * and view in step. Removing a block updates the obstacles around it, while the block itself
 * travels to the hand, where three of a colour merge into a dish that may complete the tray.
 * Animations are awaited between changes of the model, and the view can disappear during such a
 * wait, so it is tested again after them. Without a view the same rules run on the model alone.
 */
#include "Game/Board/BoardActions.h"

#include <algorithm>

namespace Game {

DESCRIBE(BoardActions) {}

namespace {

constexpr double PollInterval = 0.1;

}  // namespace

// ---- Taking blocks -------------------------------------------------------------------------------------------------

Task<bool> BoardActions::TryRemoveBlock(GridPoint cell, std::function<Handle()> lockInput) {
    if (!view) {
        // Without a view nothing has to be animated, so the whole group is resolved at once and
        // each resulting dish is reported.
        for (const BlockType dish : CollectBlocks(model, cell)) OnBlockMerged(dish);
        co_return true;
    }
    const std::vector<GridPoint> group = GetGroupBlocks(model, cell);
    const bool isBand = group.size() > 1;
    const double delay = isBand ? view->RubberDelay(model.MechanicAt(cell).main) : 0;
    // Only a group takes the lock, since its blocks leave one after another and a tap in between
    // could disturb them.
    Handle lock = isBand ? lockInput() : Handle();
    std::vector<GridPoint> firstPath;
    std::vector<Task<>> moves;
    for (const GridPoint next : group) {
        if (next != group.front()) co_await Delay(delay);
        // The board may have changed during the delay, so the block is looked up again.
        if (!model.HasBlock(next)) co_return false;
        // The first block looks for the exit. The others walk to the place where it stood and then
        // follow its path, which is appended below.
        std::vector<GridPoint> path = firstPath.empty() ? FindWayOut(next) : FindPath(model, next, group.front());
        path.insert(path.end(), firstPath.begin(), firstPath.end());
        if (firstPath.empty()) firstPath = path;
        // View and type must be read before RemoveFromBoard clears the cell in both places.
        const BlockViewLink block = view ? view->BlockAt(next) : nullptr;
        const BlockType type = model.BlockAt(next);
        moves.push_back(RemoveFromBoard(next));
        moves.push_back(MoveToHand(type, block, std::move(path), isBand));
    }
    // Input is free again once all blocks have left their cells, without waiting for them to
    // arrive in the hand.
    lock.Release();
    co_await WhenAll(std::move(moves));
    co_return true;
}

/// Towards the middle of the exit; when something stands there, to the nearest cell of the exit that can be reached.
std::vector<GridPoint> BoardActions::FindWayOut(GridPoint cell) const {
    const int exit = model.Height() - 1;
    if (cell.y == exit) return {cell};
    std::vector<GridPoint> best = FindPath(model, cell, {model.Width() / 2, exit});
    if (!best.empty()) return best;
    for (int x = 0; x < model.Width(); ++x) {
        const std::vector<GridPoint> path = FindPath(model, cell, {x, exit});
        // Only a strictly shorter path replaces the best, so of equal ones the leftmost exit wins.
        if (!path.empty() && (best.empty() || path.size() < best.size())) best = path;
    }
    // Without any way out the path is just the cell itself. It is therefore never empty, which
    // TryRemoveBlock needs to recognize the first block.
    return best.empty() ? std::vector{cell} : best;
}

Task<> BoardActions::RemoveFromBoard(GridPoint cell) {
    model.ResetInteractionMap();
    RemoveBlockFromBoard(model, cell);
    if (view) {
        view->SetBlockAt(cell, nullptr);
        view->PlayHaptic(Haptic::LightImpact);
    }
    // The removed block may have freed its neighbours or touched obstacles, so the board is
    // updated after each single block of a group.
    co_await UpdateBoard();
}

Task<> BoardActions::MoveToHand(BlockType type, BlockViewLink block, std::vector<GridPoint> path, bool forcesMerge) {
    // The path ends at the first cell of the exit row. With a height of 9, a path over (2,7),
    // (2,8) and (3,8) is cut after (2,8).
    const auto exit = std::ranges::find(path, model.Height() - 1, &GridPoint::y);
    if (exit != path.end()) path.erase(exit + 1, path.end());
    if (block) co_await block->LiftUp();
    if (block) co_await block->Route(std::move(path));
    if (block && view) co_await view->Hand().AddBlock(block);
    if (block) co_await block->PutDown();
    if (block && view) view->BreakRubber(block);
    // The model receives the block only after its animation, so a merge cannot be decided while it
    // is still on its way.
    AddBlockToHand(model, type);
    co_await TryMergeBlocks(forcesMerge);
}

// ---- Dishes --------------------------------------------------------------------------------------------------------

Task<bool> BoardActions::TryMergeBlocks(bool force) {
    const BlockType type = Game::TryMergeBlocks(model, force);
    if (type == BlockType::None) co_return false;
    if (view) co_await ShowMerge(type);
    co_await PlaceFood(type);
    co_await TrySwitchTray();
    // Another dish may be possible now. As the call comes before the report, the last dish of such
    // a chain is reported first.
    co_await TryMergeBlocks(force);
    OnBlockMerged(type);
    co_return true;
}

/// Blocks may still be on their way to their places, and the tray may be leaving.
Task<> BoardActions::ShowMerge(BlockType type) {
    std::vector<BlockViewLink> three;
    while (view) {
        // Checked again every 0.1 seconds until the tray stands still and the hand shows enough
        // blocks of this type.
        if (!view->Trays().IsSwitching()) {
            three = view->Hand().BlockViews();
            std::erase_if(three, [=](const BlockViewLink& block) { return !block || block->Type() != type; });
            if (view->Trays().IsFinalPlate(type)) view->Trays().PlayHappy();
            if (three.size() >= BlocksForADish) break;
        }
        co_await Delay(PollInterval);
    }
    if (!view) co_return;
    std::ranges::reverse(three);
    // After the reversal this keeps the blocks that came last: of a, b, c, d it takes d, c, b. The
    // loop ended with at least that many, so the list is never extended.
    three.resize(BlocksForADish);
    view->PlayHaptic(Haptic::Success);
    co_await view->Hand().CollapseBlocks(three, view->Trays().FreePlate(type));
}

Task<> BoardActions::PlaceFood(BlockType type) {
    model.Trays.PlaceFood(type);
    if (view) co_await view->Trays().PlaceFood(type);
}

Task<bool> BoardActions::TrySwitchTray() {
    // The model switches first; the view follows once all food has landed on the old tray.
    if (!Game::TrySwitchTray(model)) co_return false;
    while (view && !view->Trays().IsAllFoodPlaced()) co_await Delay(PollInterval);
    if (view) co_await view->Trays().SwitchTray();
    co_return true;
}

// ---- What stands in the way ----------------------------------------------------------------------------------------

Task<bool> BoardActions::UpdateBoard() {
    const bool hasChanged = co_await UpdatePass(true);
    // One change can make another possible, so passes repeat until one changes nothing. The result
    // tells only whether the first pass changed something, which is enough, since no other follows
    // otherwise.
    for (bool goesOn = hasChanged; goesOn;) goesOn = co_await UpdatePass(false);
    co_return hasChanged;
}

Task<bool> BoardActions::UpdatePass(bool isFirst) {
    const TouchedMechanics touched = TouchMechanics(model, isFirst);
    if (view) co_await Show(touched);

    const Task<bool> keys = UnlockKeys();
    const std::vector<GridPoint> scoops = OpenScoops(model);
    std::vector<Task<>> openings;
    for (const GridPoint scoop : scoops) {
        if (view) openings.push_back(view->OpenScoop(scoop));
    }
    co_await WhenAll(std::move(openings));
    // The keys stand first so that they are awaited in every case; after a true operand the rest
    // would be skipped.
    co_return (co_await keys) || !scoops.empty() || !touched.IsEmpty();
}

/// Also blocks whose way has opened or closed since the move began.
Task<> BoardActions::Show(const TouchedMechanics& touched) {
    std::vector<Task<>> animations;
    for (const auto& [tunnel, cell, blocksLeft] : touched.popped) {
        animations.push_back(view->PopFromTunnel(tunnel, cell, blocksLeft));
    }
    for (const GridPoint box : touched.openedBoxes) animations.push_back(view->OpenBox(box));
    for (const GridPoint ice : touched.damagedIce) view->ShowIce(ice, model.MechanicAt(ice).durability);
    model.ForEachCell([&](GridPoint cell) {
        // Only cells whose state differs from before are animated.
        if (model.WasLocked(cell) == model.IsLocked(cell)) return;
        const BlockViewLink block = view->BlockAt(cell);
        if (block) animations.push_back(model.IsLocked(cell) ? block->Lock(false) : block->Unlock(false));
    });
    return WhenAll(std::move(animations));
}

Task<bool> BoardActions::UnlockKeys() {
    const ReachedKeys keys = FindReachedKeys(model);
    if (keys.IsEmpty()) co_return false;
    if (view) co_await view->OpenLocks(keys.matches, keys.otherKeys);
    // Keys and locks stay in the model until the view has opened them, so they still block the way
    // during the animation.
    RemoveKeysAndLocks(model, keys);
    co_return true;
}

}  // namespace Game
