#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <vector>

#include "Engine/Basics/Signal.h"
#include "Game/Board/HandModel.h"
#include "Game/Stage/BlockView.h"

namespace Game {

class HandView;

/// The view of a slot for one block, in the hand or on the shelf.
class HandCellView final : public Component {
    DESCRIBED(HandCellView)
public:
    /// Slots on the shelf (`isAdditional`) are hidden until a block arrives.
    void Initialize(bool isAdditional);
    void Show() { SetVisible(true); }
    void Hide() { SetVisible(false); }
    void Active();  ///< called when its block moves to the shelf

private:
    void SetVisible(bool isVisible);
    bool _isVisible = true;
};

/// The slots of the hand on the counter. If there are more than seven, they are smaller, so that all fit.
class HandSlots final : public Component {
    DESCRIBED(HandSlots)
public:
    /// Shows as many slots as this hand has. Each is animated when its block moves to the shelf.
    void Show(HandView& hand);
    static float SizeOfEach(int count) { return std::min(7.0f / static_cast<float>(count), 1.0f); }
    static constexpr float Spacing = 1.125f;

private:
    std::vector<Link<HandCellView>> _cells;
    Handle _shelved;
};

/// The blocks in the hand, grouped by colour, and those on the shelf above it.
///
/// The rows change at once, like the model. The other blocks make room for a new one only when it moves to its slot,
/// and the blocks of a dish stay in the hand until all three have arrived.
class HandView final : public Component {
    DESCRIBED(HandView)
public:
    void SetSize(int size);
    int Size() const { return _hand.Size; }

    /// Removes all blocks and returns them.
    std::vector<Link<BlockView>> TakeAll();

    /// Fills the empty hand and shelf as in the model, with blocks that `getBlock` returns for their colours.
    void Restore(const HandModel& model, const std::function<BlockView&(BlockType)>& getBlock);

    // Positions of blocks in the world.
    Vector2 PositionOf(int slot) const { return PositionIn(_hand, slot); }
    Vector2 ShelfPositionOf(int slot) const { return PositionIn(_shelf, slot); }
    int ShelfSlotOf(const BlockView& block) const;  ///< -1 if it is not on the shelf
    const BlockView* FirstOnShelf() const { return _shelf.Slots.empty() ? nullptr : _shelf.Slots.front().Block.Get(); }

    // ---- Adding blocks ----

    void ReserveSlot(BlockView& block);
    Task<> Receive(Link<BlockView> block);
    Task<> PushToShelf(int count);

    // ---- Removing blocks ----

    BlockView& TakeFromHand(int slot) { return Take(_hand, slot); }
    BlockView& TakeFromShelf(int slot) { return Take(_shelf, slot); }
    BlockView& BringBack(int slot);  ///< takes a block from the shelf; its gap closes later

    using Three = std::array<Link<BlockView>, 3>;
    Three TakeThree(BlockType type);
    Task<> Gather(Three three);                  ///< completes when all three have arrived in the hand
    Task<> Join(Three three, Vector2 position);  ///< moves the blocks together and destroys them

    /// Raised when the shelf appears or disappears.
    Signal<bool> OnShelfShown;

    /// Raised with the slot of a block that moves from the hand to the shelf.
    Signal<int> OnShelved;

    /// Returns all blocks, including those on their way, for logs.
    std::string Dump() const;

private:
    struct Slot {
        Link<BlockView> Block;
        bool HasRoom = false;  // the other blocks have made room for it
        bool IsDown = false;   // it has arrived and was put down
        bool IsTaken = false;  // it belongs to a dish that is being made
    };
    struct Row {
        const char* Name;
        Link<SceneObject> Parent;
        std::vector<Slot> Slots;
        int Size = 0;  // number of slots; more blocks lie closer together
    };
    Vector2 PositionIn(const Row& row, int slot) const;
    Slot* Find(const BlockView& block);
    BlockView& BlockIn(const Row& row, int slot) const;
    void Enter(Row& row, BlockView& block, std::vector<Slot>::iterator next);
    void Leave(Row& row, const BlockView& block);
    BlockView& Take(Row& row, int slot);
    void AddRow(Row& row, int size, float height, float scale);
    void Arrange(Row& row);
    Task<> CloseShelfGaps(int timer);
    void ShowShelf();
    bool IsAlmostFull() const;
    Task<> MoveToSlot(Row& row, Link<BlockView> block);
    Task<> Shelve(Link<BlockView> block);
    Task<> Vanish(Link<BlockView> block);

    // Parts of its template.
    float _shelfOffset = 1;
    Link<SceneObject> _shelfBoard;
    Curve _unfolding = Ease::OutBack;
    float _unfoldingDuration = 0.2f;
    float _foldingDuration = 0.15f;
    float _shelvingPause = 0.12f;  // seconds between two blocks

    Row _hand{"hand"};
    Row _shelf{"additional hand"};
    std::vector<Link<HandCellView>> _shelfCells;
    bool _isShelfShown = false;
    int _gapTimer = 0;  // number of the latest timer, which alone closes the gaps in the shelf
};

}  // namespace Game
