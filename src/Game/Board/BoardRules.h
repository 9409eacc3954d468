#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Engine/Signal.h"
#include "Game/Board/BoardModel.h"
#include "Game/Board/BoardViews.h"

namespace Game {

/// Everything that happens on a board after a move. Each change is made in the models at once and in one piece; only then
/// the pictures follow, if there are any, and whoever awaits the move waits for them.
class BoardRules final : public Object {
    DESCRIBED(BoardRules)
public:
    explicit BoardRules(const BoardConfig& config) : model(config) {}

    BoardModel model;
    Link<IBoardView> view;
    Signal<BlockType> OnBlockMerged;

    /// Takes the block of a cell, or all blocks of its rubber band, to the hand. While a band is being started, the lock
    /// that `lockInput` gives is held.
    Task<bool> TryRemoveBlock(GridPoint cell, std::function<Handle()> lockInput);

    /// Makes dishes of threes in the hand, as long as the tray has plates for them. An overfilled hand only merges when
    /// it is forced to.
    Task<bool> TryMergeBlocks(bool force);

    Task<> PlaceFood(BlockType type);
    Task<bool> TrySwitchTray();

    /// Lets the mechanics answer, pass after pass, until nothing changes any more.
    Task<bool> UpdateBoard();

private:
    struct GroupBlock {
        GridPoint cell;
        float delay;
    };
    std::vector<GroupBlock> GetGroupBlocks(GridPoint cell) const;
    GridPoint GetClosestInteractableCell(GridPoint cell) const;
    bool IsSameBand(GridPoint a, GridPoint b) const;
    std::vector<GridPoint> FindWayOut(GridPoint cell) const;

    Task<> RemoveFromBoard(GridPoint cell);
    Task<> MoveToHand(BlockType type, BlockViewLink block, std::vector<GridPoint> path, bool forcesMerge);
    Task<> ShowMerge(BlockType type);

    Task<bool> UpdatePass(Flags marks);
    std::vector<Task<>> PopBlocksFromTunnels();
    std::vector<Task<>> OpenBoxes();
    bool DamageIce(const Flags& marks);
    bool RemoveEmptyRubber();
    void ShowLocks(std::vector<Task<>>& animations);
    Task<bool> TryUnlockKeys();
    std::vector<Task<>> OpenScoops(bool& hasOpened);
};

}  // namespace Game
