#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <vector>

#include "Engine/Basics/Signal.h"
#include "Game/Board/HandModel.h"
#include "Game/Stage/BlockView.h"

namespace Game {

/// The places of the hand on the counter. They are seven; more are smaller, and fit as well.
class HandPlaces final : public Component {
    DESCRIBED(HandPlaces)
public:
    void Show(int count);
    static float SizeOfEach(int count) { return std::min(7.0f / static_cast<float>(count), 1.0f); }
    static constexpr float Spacing = 1.125f;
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

    // ---- Blocks that come ----

    void Expect(BlockView& block);
    Task<> Receive(Link<BlockView> block);
    Task<> PushToShelf(int count);

    // ---- Blocks that go ----

    BlockView& TakeFromHand(int slot) { return Take(_hand, slot); }
    BlockView& TakeFromShelf(int slot) { return Take(_shelf, slot); }

    using Three = std::array<Link<BlockView>, 3>;
    Three TakeThree(BlockType type);
    Task<> Gather(Three three);               ///< ends when they all lie there
    Task<> Join(Three three, Vector2 place);  ///< they fly together, and go up in steam

    /// The shelf has come or gone.
    Signal<bool> OnShelfShown;

private:
    struct Slot {
        Link<BlockView> block;
        bool hasRoom = false;
        bool isDown = false;
        bool isTaken = false;
    };
    struct Row {
        Link<SceneObject> place;
        std::vector<Slot> slots;
        int size = 0;  // so many places; more blocks lie closer together
    };
    Vector2 PlaceIn(const Row& row, int slot) const;
    Slot* Find(const BlockView& block);
    BlockView& Take(Row& row, int slot);
    void AddRow(Row& row, int size, float height, float scale);
    void Arrange();
    void Arrange(Row& row);
    void ShowShelf();
    Task<> MoveToPlace(Link<BlockView> block);
    Task<> Shelve(Link<BlockView> block);
    Task<> Vanish(Link<BlockView> block);

    // Parts of its template.
    float _shelfOffset = 1;
    Link<SceneObject> _shelfBoard;

    Row _hand;
    Row _shelf;
    bool _isShelfShown = false;
};

}  // namespace Game
