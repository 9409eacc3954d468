#pragma once

#include <vector>

#include "Engine/Scene/Component.h"
#include "Game/Board/BoardRules.h"

namespace Game {

// What the rules ask of the pictures of a board. Without any, the same rules run at once and whole. Every task ends
// when its animation has ended; none of them changes a model.

/// How a block moves: each kind has its own speed and curve.
enum class MoveType {
    BoardToHand = 1,
    Hand = 2,
    Collapse = 4,
    TrickReshuffle = 8,
    PopFromTunnel = 16,
    TrickMagnet = 32,
    TrickUndo = 64
};

/// What the player's hand feels.
enum class Haptic { LightImpact, Success };

class IBlockView {
public:
    virtual ~IBlockView() = default;
    virtual BlockType Type() const = 0;
    virtual GridPoint Position() const = 0;
    virtual void SetPosition(GridPoint cell) = 0;  ///< which cell it belongs to; it does not move
    virtual bool IsOnHand() const = 0;
    virtual bool IsOnAdditionalHand() const = 0;

    virtual Task<> Tap() = 0;  ///< it can't be taken, and says so
    virtual Task<> Appear() = 0;
    virtual Task<> Collapse() = 0;
    virtual Task<> LiftUp() = 0;
    virtual Task<> PutDown() = 0;
    virtual Task<> Lock(bool force) = 0;
    virtual Task<> Unlock(bool force) = 0;
    virtual Task<> MoveTo(Vector2 worldPosition, MoveType kind) = 0;
    virtual Task<> Route(std::vector<GridPoint> cells) = 0;  ///< from its own cell through all others

    virtual Vector2 WorldPosition() const = 0;
    virtual void PlaceAt(Vector2 worldPosition) = 0;
    virtual void SetForeground(bool isForeground) = 0;
    virtual void SetVisible(bool isVisible) = 0;
    virtual void Remove() = 0;
};
using BlockViewLink = Link<IBlockView>;

class IHandView {
public:
    virtual ~IHandView() = default;

    /// Both from the last place to the first.
    virtual std::vector<BlockViewLink> BlockViews() const = 0;
    virtual std::vector<BlockViewLink> AdditionalBlockViews() const = 0;

    virtual Task<> AddBlock(BlockViewLink block) = 0;
    virtual Task<> CollapseBlocks(std::vector<BlockViewLink> three, Vector2 plate) = 0;
    virtual Task<> PushMoveToAdditionalBlocks(BlockViewLink block) = 0;
    virtual Task<> PopFromAdditionalHand(BlockViewLink block) = 0;
    virtual void DetachBlock(BlockViewLink block) = 0;  ///< from the hand or the shelf
    virtual Vector2 PlaceOf(int slot) const = 0;        ///< in the world
};

class ITraysView {
public:
    virtual ~ITraysView() = default;
    virtual bool IsSwitching() const = 0;
    virtual bool IsFinalPlate(BlockType type) const = 0;  ///< the only one that is still empty
    virtual bool IsAllFoodPlaced() const = 0;
    virtual Vector2 FreePlate(BlockType type) const = 0;  ///< in the world
    virtual void PlayHappy() = 0;
    virtual Task<> PlaceFood(BlockType type) = 0;
    virtual Task<> SwitchTray() = 0;
};

class IBoardView {
public:
    virtual ~IBoardView() = default;
    virtual IHandView& Hand() = 0;
    virtual ITraysView& Trays() = 0;

    virtual BlockViewLink BlockAt(GridPoint cell) const = 0;
    virtual void SetBlockAt(GridPoint cell, BlockViewLink block) = 0;
    virtual BlockViewLink CreateBlock(GridPoint cell, BlockType type) = 0;  ///< belongs to no cell yet
    virtual Vector2 PlaceOf(GridPoint cell) const = 0;                      ///< where a block of this cell lies
    virtual Vector2 Middle() const = 0;
    virtual void RebuildModel() = 0;  ///< shows the models as they are now

    virtual float RubberDelay(GridPoint main) const = 0;  ///< seconds between the blocks of one band
    virtual void BreakRubber(BlockViewLink block) = 0;
    virtual Task<> PopFromTunnel(GridPoint tunnel, GridPoint cell, int blocksLeft) = 0;
    virtual void ShowTunnel(GridPoint tunnel, int blocksLeft) = 0;
    virtual Task<> OpenBox(GridPoint box) = 0;  ///< and shows the block that stands there now
    virtual Task<> RemoveBox(GridPoint box) = 0;
    virtual void ShowIce(GridPoint ice, int durability) = 0;
    virtual Task<> OpenLocks(std::vector<KeyMatch> matches, std::vector<GridPoint> otherKeys) = 0;
    virtual Task<> OpenScoop(GridPoint main) = 0;

    virtual void PlayHaptic(Haptic) {}
    virtual Task<> ShowReshuffleFx() = 0;
    virtual Task<> ShowMagnetFx() = 0;
    virtual Task<> ShowUndoFx() = 0;
    virtual void PlayFreeSpaceOnHand() = 0;
};

}  // namespace Game
