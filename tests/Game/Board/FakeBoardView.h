/*
 * Stands in for the graphics of a board: one object implements the board, the hand and the trays,
 * and keeps its blocks in memory. A map holds the blocks on cells, `hand` and `shelf` those in the
 * hand, and `all` owns whatever was made since the last rebuild. Calls arrive with links, which
 * `Keep` turns back into shared pointers before a block changes its container. Animations only
 * wait for `pace` seconds, while each block notes in `acts` what it was asked to show.
 */
#pragma once

#include <map>
#include <memory>

#include "Game/Play/BoardController.h"
#include "Support.h"

namespace Game {

/// A block of the fake view: all of its animations take `pace` seconds.
class FakeBlock final : public Object, public IBlockView {
    DESCRIBED_HERE(FakeBlock) {}

public:
    // `pace` is kept as a reference, so it must be a variable that outlives the block, not a
    // temporary value. A later change of the view's pace also applies to blocks that already
    // exist.
    FakeBlock(BlockType type, GridPoint cell, const double& pace) : type(type), cell(cell), pace(pace) {}

    BlockType Type() const override { return type; }
    GridPoint Position() const override { return cell; }
    void SetPosition(GridPoint position) override { cell = position; }
    bool IsOnHand() const override { return place == Place::Hand; }
    bool IsOnAdditionalHand() const override { return place == Place::Shelf; }
    bool IsDestroyed() const override { return isRemoved; }

    Task<> Tap() override { return Say("tap"); }
    Task<> Appear() override { return Say("appear"); }
    Task<> Collapse() override { return Say("collapse"); }
    Task<> LiftUp() override { return Say("lift"); }
    Task<> PutDown() override { return Say("put"); }
    Task<> Lock(bool) override { return Say("lock"); }
    Task<> Unlock(bool) override { return Say("unlock"); }
    Task<> MoveTo(Vector2, MoveType) override { return Say("move"); }
    // Keeps the path as well, since `acts` would only tell that there was one. A second route
    // replaces the first.
    Task<> Route(std::vector<GridPoint> cells) override {
        route = std::move(cells);
        return Say("route");
    }
    Vector2 WorldPosition() const override { return {}; }
    void PlaceAt(Vector2) override {}
    void SetForeground(bool) override {}
    void SetVisible(bool) override {}
    void Remove() override { isRemoved = true; }

    // This is a plain function, not a coroutine: the act is noted at the moment of the call, even
    // if nobody awaits the returned task.
    Task<> Say(std::string act) {
        acts.push_back(std::move(act));
        return Delay(pace);
    }

    enum class Place { Board, Hand, Shelf };
    BlockType type;
    GridPoint cell;
    const double& pace;
    // Set by the view when it moves the block. `DetachBlock` leaves it unchanged, so it tells the
    // last place, not whether the block is still there.
    Place place = Place::Board;
    bool isRemoved = false;
    std::vector<GridPoint> route;
    std::vector<std::string> acts;
};

/// Shows a board to nobody. With a pace of 0 every animation ends at once.
class FakeBoardView final : public Object, public IBoardView, public IHandView, public ITraysView {
    DESCRIBED_HERE(FakeBoardView) {}

public:
    // `pace` and `model` must be initialised before `RebuildModel`, which reads both. The model is
    // only referenced, so it has to outlive the view.
    explicit FakeBoardView(BoardController& board, double pace = 0) : pace(pace), model(board.Model()) {
        RebuildModel();
    }

    double pace;
    int foodOnTray = 0;
    BoardModel& model;
    std::map<std::pair<int, int>, std::shared_ptr<FakeBlock>> blocks;
    std::vector<std::shared_ptr<FakeBlock>> hand, shelf, all;

    // The cell must hold a block. `at` throws for a cell that has no entry.
    FakeBlock& At(int x, int y) { return *blocks.at({x, y}); }

    // ---- The board ----

    IHandView& Hand() override { return *this; }
    ITraysView& Trays() override { return *this; }
    BlockViewLink BlockAt(GridPoint cell) const override {
        const auto found = blocks.find({cell.x, cell.y});
        return found == blocks.end() ? nullptr : found->second.get();
    }
    // A null link leaves an entry with a null pointer, which `BlockAt` reports just like a missing
    // entry. The block that was there before stays alive in `all`.
    void SetBlockAt(GridPoint cell, BlockViewLink block) override { blocks[{cell.x, cell.y}] = Keep(block); }
    // The new block knows its cell, but `BlockAt` does not find it until `SetBlockAt` is called.
    // Until then only `all` keeps it alive.
    BlockViewLink CreateBlock(GridPoint cell, BlockType type) override { return Make(type, cell).get(); }
    Vector2 PlaceOf(GridPoint) const override { return {}; }
    Vector2 Middle() const override { return {}; }
    // The old blocks are marked as removed before they are dropped, so that whoever still holds
    // one sees `IsDestroyed`. Then the views are made anew from the current state of the model.
    void RebuildModel() override {
        for (const auto& block : all) block->Remove();
        blocks.clear(), hand.clear(), shelf.clear(), all.clear();
        model.ForEachCell([this](GridPoint cell) {
            if (model.HasBlock(cell)) blocks[{cell.x, cell.y}] = Make(model.BlockAt(cell), cell);
        });
        // Turns counts into single views: two of colour 1 and one of colour 4 become 1, 1, 4. They
        // get `NoCell` because they lie on no cell of the board.
        const auto fill = [this](const std::vector<ColourCounts::Entry>& entries, auto& views, FakeBlock::Place place) {
            for (const auto& [type, count] : entries) {
                for (int i = 0; i < count; ++i) views.push_back(Make(type, NoCell)), views.back()->place = place;
            }
        };
        fill(model.Hand.GetBlocks(), hand, FakeBlock::Place::Hand);
        fill(model.Hand.GetAdditionalBlocks(), shelf, FakeBlock::Place::Shelf);
        // Only a rebuild updates this number; `PlaceFood` does not change it.
        foodOnTray = model.Trays.ActiveTray() ? model.Trays.ActiveTray()->CompletedCount() : 0;
    }
    float RubberDelay(GridPoint) const override { return static_cast<float>(pace); }
    void BreakRubber(BlockViewLink) override {}
    Task<> PopFromTunnel(GridPoint, GridPoint cell, int) override { return Spawn(cell); }
    void ShowTunnel(GridPoint, int) override {}
    Task<> OpenBox(GridPoint box) override { return Spawn(box); }
    Task<> RemoveBox(GridPoint) override { return Delay(pace); }
    void ShowIce(GridPoint, int) override {}
    Task<> OpenLocks(std::vector<KeyMatch>, std::vector<GridPoint>) override { return Delay(pace); }
    Task<> OpenScoop(GridPoint) override { return Delay(pace); }
    Task<> ShowReshuffleFx() override { return Delay(pace); }
    Task<> ShowMagnetFx() override { return Delay(pace); }
    Task<> ShowUndoFx() override { return Delay(pace); }
    void PlayFreeSpaceOnHand() override {}

    // ---- The hand ----

    std::vector<BlockViewLink> BlockViews() const override { return FromTheLast(hand); }
    std::vector<BlockViewLink> AdditionalBlockViews() const override { return FromTheLast(shelf); }
    // Inserts the block behind the last one of its colour: 1, 2, 1, 3 and a new 1 become 1, 2, 1,
    // 1, 3. The search runs backwards, and `base()` points just behind the match. A new colour
    // needs its own case, because `base()` of `rend()` is the front, not the end.
    Task<> AddBlock(BlockViewLink block) override {
        const auto added = Keep(block);
        added->place = FakeBlock::Place::Hand;
        const auto same =
            std::ranges::find(hand.rbegin(), hand.rend(), added->type, [](const auto& one) { return one->type; });
        hand.insert(same == hand.rend() ? hand.end() : same.base(), added);
        return Delay(pace);
    }
    // The collapsed blocks leave the hand at once, before the delay. They stay in `all` until the
    // next rebuild, so a test can still inspect their `acts`.
    Task<> CollapseBlocks(std::vector<BlockViewLink> three, Vector2) override {
        for (const BlockViewLink& block : three) {
            DetachBlock(block);
            Keep(block)->Remove();
        }
        return Delay(pace);
    }
    Task<> PushMoveToAdditionalBlocks(BlockViewLink block) override {
        const auto pushed = Keep(block);
        DetachBlock(block);
        pushed->place = FakeBlock::Place::Shelf;
        shelf.push_back(pushed);
        return Delay(pace);
    }
    // Detaches first, or the block would be in both lists. `AddBlock` then picks the position by
    // colour, so the block need not return to its former one.
    Task<> PopFromAdditionalHand(BlockViewLink block) override {
        DetachBlock(block);
        return AddBlock(block);
    }
    // Looks in both lists, so callers need not know where the block is. Nothing happens if it is
    // in neither.
    void DetachBlock(BlockViewLink block) override {
        for (auto* views : {&hand, &shelf}) std::erase(*views, Keep(block));
    }
    Vector2 PlaceOf(int) const override { return {}; }

    // ---- The trays ----

    bool IsSwitching() const override { return isSwitching; }
    bool IsFinalPlate(BlockType) const override { return false; }
    bool IsAllFoodPlaced() const override { return true; }
    Vector2 FreePlate(BlockType) const override { return {}; }
    void PlayHappy() override {}
    Task<> PlaceFood(BlockType) override { return Delay(pace); }
    // `isSwitching` stays true for as long as the delay runs, so with a pace above 0 a test can
    // act in the middle of the switch.
    Task<> SwitchTray() override {
        isSwitching = true;
        co_await Delay(pace);
        isSwitching = false;
    }
    bool isSwitching = false;

private:
    std::shared_ptr<FakeBlock> Make(BlockType type, GridPoint cell) {
        return all.emplace_back(std::make_shared<FakeBlock>(type, cell, pace));
    }
    // The cast is unchecked: the link must be null or lead to a `FakeBlock`. `shared_from_this`
    // shares the ownership that `Make` has established, instead of creating a second owner.
    static std::shared_ptr<FakeBlock> Keep(const BlockViewLink& block) {
        auto* fake = static_cast<FakeBlock*>(block.Get());
        return fake ? std::static_pointer_cast<FakeBlock>(fake->shared_from_this()) : nullptr;
    }
    // Reverses the order: views 1, 1, 2 are returned as 2, 1, 1.
    static std::vector<BlockViewLink> FromTheLast(const std::vector<std::shared_ptr<FakeBlock>>& views) {
        std::vector<BlockViewLink> links;
        for (auto view = views.rbegin(); view != views.rend(); ++view) links.push_back(view->get());
        return links;
    }
    // Reads the model only after the delay, because it may have changed in the meantime. A cell
    // that has received a view by then keeps it, so no block is shown twice.
    Task<> Spawn(GridPoint cell) {
        co_await Delay(pace);
        if (model.HasBlock(cell) && !BlockAt(cell)) blocks[{cell.x, cell.y}] = Make(model.BlockAt(cell), cell);
    }
};

}  // namespace Game
