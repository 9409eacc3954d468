#pragma once

#include <functional>
#include <vector>

#include "Engine/Basics/Signal.h"
#include "Game/Board/BoardViews.h"

namespace Game {

/// Plays the rules on one board and lets the pictures follow, if there are any. The models change at once; whoever
/// awaits an action waits for its pictures. Without them every action ends inside its call.
class BoardActions final : public Object {
    DESCRIBED(BoardActions)
public:
    explicit BoardActions(const BoardConfig& config) : model(config) {}

    BoardModel model;
    Link<IBoardView> view;
    Signal<BlockType> OnBlockMerged;

    /// Takes the block of a cell, or all blocks of its rubber band, to the hand. While a band is being started, the
    /// lock that `lockInput` gives is held. False when a block was gone before its turn came.
    Task<bool> TryRemoveBlock(GridPoint cell, std::function<Handle()> lockInput);

    /// Makes dishes of threes in the hand, as long as the tray has plates for them.
    Task<bool> TryMergeBlocks(bool force);

    Task<> PlaceFood(BlockType type);
    Task<bool> TrySwitchTray();

    /// Lets the mechanics answer, pass after pass, until nothing changes any more. Tells whether anything did.
    Task<bool> UpdateBoard();

private:
    Task<> RemoveFromBoard(GridPoint cell);
    Task<> MoveToHand(BlockType type, BlockViewLink block, std::vector<GridPoint> path, bool forcesMerge);
    Task<> ShowMerge(BlockType type);
    Task<bool> UpdatePass(bool isFirst);
    Task<> Show(const TouchedMechanics& touched);
    Task<bool> UnlockKeys();
    std::vector<GridPoint> FindWayOut(GridPoint cell) const;
};

}  // namespace Game
