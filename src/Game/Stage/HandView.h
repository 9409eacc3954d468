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

/// One place for a block, in the hand or on the shelf.
class HandCellView final : public Component {
    DESCRIBED(HandCellView)
public:
    /// Those of the shelf are hidden until a block comes.
    void Initialize(bool isAdditional);
    void Show() { SetVisible(true); }
    void Hide() { SetVisible(false); }
    void Active();  ///< its block has gone to the shelf

private:
    void SetVisible(bool isVisible);
    bool _isVisible = true;
};

/// The places of the hand on the counter. They are seven; more are smaller, and fit as well.
class HandPlaces final : public Component {
    DESCRIBED(HandPlaces)
public:
    /// As many as this hand has. They follow what happens in it.
    void Show(HandView& hand);
    static float SizeOfEach(int count) { return std::min(7.0f / static_cast<float>(count), 1.0f); }
    static constexpr float Spacing = 1.125f;

private:
    std::vector<Link<HandCellView>> _cells;
    Handle _shelved;
};

/// The blocks in the hand, one colour beside the other, and those on the shelf above it.
///
/// It knows at once what belongs where, as the model does. Blocks that are still on their way take no room yet, and
/// those that are to become a dish lie there until all three have come.
class HandView final : public Component {
    DESCRIBED(HandView)
public:
    void SetSize(int size);
    int Size() const { return _hand.size; }

    /// Lets everything go, or fly to where the model says. The function gives the blocks that are needed.
    std::vector<Link<BlockView>> TakeAll();
    void Restore(const HandModel& model, const std::function<BlockView&(BlockType)>& find);

    // Where blocks lie, in the world.
    Vector2 PlaceOf(int slot) const { return PlaceIn(_hand, slot); }
    Vector2 ShelfPlaceOf(int slot) const { return PlaceIn(_shelf, slot); }
    int ShelfSlotOf(const BlockView& block) const;  ///< -1 when it lies elsewhere
    const BlockView* FirstOnShelf() const { return _shelf.slots.empty() ? nullptr : _shelf.slots.front().block.Get(); }

    // ---- Blocks that come ----

    void Expect(BlockView& block);
    Task<> Receive(Link<BlockView> block);
    Task<> PushToShelf(int count);

    // ---- Blocks that go ----

    BlockView& TakeFromHand(int slot) { return Take(_hand, slot); }
    BlockView& TakeFromShelf(int slot) { return Take(_shelf, slot); }
    BlockView& BringBack(int slot);  ///< from the shelf, where the others close up once nobody brings any more

    using Three = std::array<Link<BlockView>, 3>;
    Three TakeThree(BlockType type);
    Task<> Gather(Three three);               ///< ends when they all lie there
    Task<> Join(Three three, Vector2 place);  ///< they fly together, and go up in steam

    /// The shelf has come or gone.
    Signal<bool> OnShelfShown;

    /// The block in this place goes to the shelf.
    Signal<int> OnShelved;

    /// All blocks that lie here or are on their way, for the log.
    std::string Dump() const;

private:
    struct Slot {
        Link<BlockView> block;
        bool hasRoom = false;
        bool isDown = false;
        bool isTaken = false;
    };
    struct Row {
        const char* name;
        Link<SceneObject> place;
        std::vector<Slot> slots;
        int size = 0;  // so many places; more blocks lie closer together
    };
    Vector2 PlaceIn(const Row& row, int slot) const;
    Slot* Find(const BlockView& block);
    BlockView& BlockIn(const Row& row, int slot) const;
    void Enter(Row& row, BlockView& block, std::vector<Slot>::iterator place);
    void Leave(Row& row, const BlockView& block);
    BlockView& Take(Row& row, int slot);
    void AddRow(Row& row, int size, float height, float scale);
    void Arrange(Row& row);
    Task<> CloseUpShelf(int number);
    void ShowShelf();
    bool IsAlmostFull() const;
    Task<> MoveToPlace(Row& row, Link<BlockView> block);
    Task<> Shelve(Link<BlockView> block);
    Task<> Vanish(Link<BlockView> block);

    // Parts of its template.
    float _shelfOffset = 1;
    Link<SceneObject> _shelfBoard;
    Curve _unfolding = Ease::OutBack;
    float _unfoldingDuration = 0.2f;
    float _foldingDuration = 0.15f;
    float _shelvingPause = 0.12f;  // from one block to the next

    Row _hand{"hand"};
    Row _shelf{"additional hand"};
    std::vector<Link<HandCellView>> _shelfCells;
    bool _isShelfShown = false;
    int _broughtBack = 0;  // so many; the last one lets the shelf close up
};

}  // namespace Game
