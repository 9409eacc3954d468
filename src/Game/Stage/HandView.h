#pragma once

#include <functional>
#include <vector>

#include "Engine/Basics/Signal.h"
#include "Engine/Motion/Tween.h"
#include "Game/Board/HandModel.h"
#include "Game/Stage/BlockView.h"

namespace Game {

/// The blocks in the hand, one colour beside the other, and those on the shelf above it.
class HandView final : public Component, public IHandView {
    DESCRIBED(HandView)
public:
    void SetSize(int size);

    std::vector<BlockViewLink> BlockViews() const override { return FromTheEnd(_blocks); }
    std::vector<BlockViewLink> AdditionalBlockViews() const override { return FromTheEnd(_additionalBlocks); }
    Vector2 PlaceOf(int slot) const override;

    Task<> AddBlock(BlockViewLink block) override;
    Task<> CollapseBlocks(std::vector<BlockViewLink> three, Vector2 plate) override;
    Task<> PushMoveToAdditionalBlocks(BlockViewLink block) override;
    Task<> PopFromAdditionalHand(BlockViewLink block) override;
    void DetachBlock(BlockViewLink block) override;

    /// Puts everything where the model says, at once.
    void RebuildModel(const HandModel& model, const std::function<BlockView&(BlockType)>& create);

    /// The shelf has come or gone.
    Signal<bool> OnShelfShown;

private:
    using Views = std::vector<Link<BlockView>>;
    static std::vector<BlockViewLink> FromTheEnd(const Views& views);
    static bool Erase(Views& views, const BlockView* block);

    Vector2 ShelfPlaceOf(int slot) const;
    void Insert(BlockView& block);
    Task<> SyncBlockPositions();
    void ShowShelf();
    Task<> Vanish(Link<BlockView> block);

    float _spacing = 1;
    float _shelfOffset = 1;

    Link<SceneObject> _shelf;
    Views _blocks;
    Views _additionalBlocks;
    int _size = 0;
};

}  // namespace Game
