/*
 * Keeps the hand and the shelf as two rows of slots that change at once, while the blocks catch up
 * in animations. A block enters through ReserveSlot and gets its room in Receive; a dish marks
 * three slots in TakeThree, waits in Gather and gives them up in Join. The flags of a slot carry
 * the state between these steps: layout counts slots with HasRoom, and slot numbers passed in skip
 * those with IsTaken. SetSize has to run first, since layout needs the row parents that it
 * creates.
 */
#include "Game/Stage/HandView.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/SceneExtensions.h"
#include "Core/Sound/IAudioManager.h"
#include "Core/Widgets/Animation/AnimatorAsync.h"
#include "Engine/Assets/Template.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/Scene.h"

namespace Game {

DESCRIBE(HandCellView) { is.A<Component>(); }
DESCRIBE(HandSlots) { is.A<Component>(); }
DESCRIBE(HandView) {
    is.A<Component>();
    is.Stored<&HandView::_shelfOffset>("ShelfOffset");
    is.Stored<&HandView::_shelfBoard>("Shelf");
    is.Stored<&HandView::_unfolding>("Unfolding");
    is.Stored<&HandView::_unfoldingDuration>("UnfoldingDuration");
    is.Stored<&HandView::_foldingDuration>("FoldingDuration");
    is.Stored<&HandView::_shelvingPause>("ShelvingPause");
}

namespace {

/// Returns the position of a slot in a row of `count`, relative to the centre of the row.
float OffsetInRow(int slot, int count) {
    // With 7 slots, slot 0 is at 1.125 * (0 - 3) = -3.375 and slot 6 at 3.375; with an even count,
    // the centre falls between two slots.
    return HandSlots::Spacing * (static_cast<float>(slot) - static_cast<float>(count - 1) / 2);
}

HandCellView& MakeCell(const std::string& address, SceneObject& parent, Vector2 position) {
    SceneObject& cell = Instantiate(address, &parent);
    cell.GetTransform().SetLocalPosition(position);
    return *cell.Get<HandCellView>();
}

}  // namespace

// ---- Slots ---------------------------------------------------------------------------------------------------------

void HandCellView::Initialize(bool isAdditional) {
    _isVisible = !isAdditional;
    if (isAdditional) Owner().Get<AnimatorAsync>()->SetTrigger("hidden");
}

void HandCellView::SetVisible(bool isVisible) {
    // A repeated call ends here, so ShowShelf can set all cells after a change without restarting
    // their animations.
    if (std::exchange(_isVisible, isVisible) == isVisible) return;
    Owner().Get<Animator>()->ResetTrigger(isVisible ? "hide" : "show");  // the opposite trigger may still be pending
    Owner().Get<AnimatorAsync>()->SetTrigger(isVisible ? "show" : "hide");
}

void HandCellView::Active() { Owner().Get<AnimatorAsync>()->SetTrigger("active"); }

// Reads the size of the hand, so HandView::SetSize must come before. The scale matches that of the
// hand's row, which keeps the blocks above their cells.
void HandSlots::Show(HandView& hand) {
    const int count = hand.Size();
    DestroyChildren(Owner());
    _cells.clear();
    GetTransform().SetLocalScale(SizeOfEach(count));
    for (int slot = 0; slot < count; ++slot) {
        _cells.push_back(&MakeCell("game/hand-cell", Owner(), {OffsetInRow(slot, count), 0}));
        _cells.back()->Initialize(false);
    }
    _shelved = hand.OnShelved.Listen([this](int slot) {
        // The hand can hold more blocks than it has slots, and the surplus ones have no cell to
        // animate.
        if (slot < std::ssize(_cells)) _cells[static_cast<size_t>(slot)]->Active();
    });
}

// ---- The hand ------------------------------------------------------------------------------------------------------

void HandView::SetSize(int size) {
    constexpr int ShelfSlots = 9;
    AddRow(_hand, size, 0, HandSlots::SizeOfEach(size));
    AddRow(_shelf, ShelfSlots, _shelfOffset, 1);
    for (int slot = 0; slot < ShelfSlots; ++slot) {
        // The row must exist by now, as its parent turns the offset into a world position. It is
        // still empty, so the cells get the normal spacing.
        const Vector2 position = _shelfBoard->GetTransform().ToLocal(ShelfPositionOf(slot));
        _shelfCells.push_back(&MakeCell("game/shelf-cell", *_shelfBoard, position));
        _shelfCells.back()->Initialize(true);
    }
    _shelfBoard->SetActive(false);
}

// Offsets within the row are scaled by its parent: with 9 slots in the hand, the scale is 7/9 and
// neighbours are 1.125 * 7/9 = 0.875 apart.
void HandView::AddRow(Row& row, int size, float height, float scale) {
    row.Size = size;
    row.Parent = &GetScene().Create("Row", &Owner());
    row.Parent->GetTransform().SetLocalPosition({0, height});
    row.Parent->GetTransform().SetLocalScale(scale);
}

// Includes blocks on their way and those of unfinished dishes. A Receive that is still waiting
// then finds no slot for its block and sets no flag.
std::vector<Link<BlockView>> HandView::TakeAll() {
    std::vector<Link<BlockView>> blocks;
    for (Row* row : {&_hand, &_shelf}) {
        for (const Slot& slot : row->Slots) blocks.push_back(slot.Block);
        row->Slots.clear();
    }
    return blocks;
}

void HandView::Restore(const HandModel& model, const std::function<BlockView&(BlockType)>& getBlock) {
    const auto fill = [&](Row& row, const std::vector<BlockType>& types) {
        for (const BlockType type : types) {
            BlockView& block = getBlock(type);
            block.SetTouchable(&row == &_shelf);
            block.SetLocked(false);  // the block may come from a locked cell
            // These blocks skip Receive, so they count as landed from the start; otherwise
            // IsAlmostFull would stay false.
            row.Slots.push_back({.Block = &block, .HasRoom = true, .IsDown = true});
        }
    };
    fill(_hand, model.Row());
    fill(_shelf, model.Shelf());
    // Both rows are complete before this, because positions depend on the number of blocks in a
    // row.
    Arrange(_hand);
    Arrange(_shelf);
}

// ---- Positions -----------------------------------------------------------------------------------------------------

Vector2 HandView::PositionIn(const Row& row, int slot) const {
    const auto count = std::ranges::count(row.Slots, true, &Slot::HasRoom);
    const float first = OffsetInRow(0, row.Size);
    // An overfull row keeps its width and narrows the step: 8 blocks in 7 slots start at -3.375
    // with a step of 6.75 / 7, about 0.96, so the last is at 3.375.
    const float step = count > row.Size ? -2 * first / static_cast<float>(count - 1) : HandSlots::Spacing;
    return row.Parent->GetTransform().ToWorld(Vector2{first + step * static_cast<float>(slot), 0});
}

int HandView::ShelfSlotOf(const BlockView& block) const {
    return Core::IndexOf(_shelf.Slots, [&](const Slot& slot) { return slot.Block == &block; });
}

HandView::Slot* HandView::Find(const BlockView& block) {
    for (Row* row : {&_hand, &_shelf}) {
        for (Slot& slot : row->Slots) {
            if (slot.Block == &block) return &slot;
        }
    }
    return nullptr;
}

// Inserting or erasing can move the slots in memory, so a pointer from Find must not be kept
// across a wait. A second slot for the same block is refused, since Find would see only the first.
void HandView::Enter(Row& row, BlockView& block, std::vector<Slot>::iterator next) {
    if (Contains(row.Slots, &block, [](const Slot& slot) { return slot.Block.Get(); }))
        throw std::logic_error(fmt::format("[BlockView] {} is already on {}", NameOf(block.Type()), row.Name));
    row.Slots.insert(next, {.Block = &block});
}

void HandView::Leave(Row& row, const BlockView& block) {
    if (std::erase_if(row.Slots, [&](const Slot& slot) { return slot.Block == &block; }) == 0)
        throw std::logic_error(fmt::format("[BlockView] {} is not on {}", NameOf(block.Type()), row.Name));
}

std::string HandView::Dump() const {
    const auto list = [](const Row& row) {
        std::vector<std::string> blocks;
        for (const Slot& slot : row.Slots)
            blocks.push_back(fmt::format("({})", slot.Block ? NameOf(slot.Block->Type()) : "gone"));
        return fmt::format("{}", fmt::join(blocks, ", "));
    };
    return fmt::format("Hand: {} | AdditionalHand: {}", list(_hand), list(_shelf));
}

void HandView::Arrange(Row& row) {
    constexpr float Noticed = 0.01f;
    int index = 0;
    // Blocks without room are left out of the numbering, so a reserved slot opens no gap until its
    // block sets off.
    for (const Slot& slot : row.Slots | std::views::filter(&Slot::HasRoom)) {
        const Vector2 target = PositionIn(row, index++);
        slot.Block->AttachTo(*row.Parent);
        // A block in motion is sent off again, because its target may have changed; one at rest in
        // its place is left alone.
        const bool isThere = !slot.Block->IsMoving() && (slot.Block->WorldPosition() - target).Length() < Noticed;
        if (!isThere) slot.Block->MoveTo(target, MoveType::Hand).Forget();
    }
    if (&row == &_shelf) ShowShelf();
}

void HandView::ShowShelf() {
    // Counts slots rather than landed blocks, so a cell is visible before its block arrives.
    for (size_t cell = 0; cell < _shelfCells.size(); ++cell) {
        if (cell < _shelf.Slots.size())
            _shelfCells[cell]->Show();
        else
            _shelfCells[cell]->Hide();
    }
    const bool isShown = !_shelf.Slots.empty();
    if (std::exchange(_isShelfShown, isShown) == isShown) return;
    Transform& board = _shelfBoard->GetTransform();
    const Vector2 folded{1, 0.3f};
    // The opposite animation may be unfinished, and two tweens would scale the board at the same
    // time.
    KillTweens(board);
    if (isShown) {
        _shelfBoard->SetActive(true);
        board.SetLocalScale(folded);
        ScaleTo(board, 1, _unfoldingDuration).Ease(_unfolding);
    } else {
        ScaleTo(board, folded, _foldingDuration).Then([this] { _shelfBoard->SetActive(false); });
    }
    OnShelfShown(isShown);
}

// ---- Adding blocks -------------------------------------------------------------------------------------------------

/// Reserves a slot beside blocks of the same colour, or at the end.
void HandView::ReserveSlot(BlockView& block) {
    block.SetTouchable(false);
    const auto isAlike = [&](const Slot& slot) { return !slot.IsTaken && slot.Block->Type() == block.Type(); };
    const auto last = std::ranges::find_if(_hand.Slots | std::views::reverse, isAlike);
    // The base of a reverse iterator is the element after the one found, which is where the new
    // block must be inserted.
    Enter(_hand, block, last == _hand.Slots.rend() ? _hand.Slots.end() : last.base());
}

Task<> HandView::Receive(Link<BlockView> block) {
    co_await MoveToSlot(_hand, block);
    // The block itself is not down yet, hence the 1: with three others down, it plays the fourth
    // sound. From the seventh on, the sound stays the same.
    const auto count = 1 + std::ranges::count(_hand.Slots, true, &Slot::IsDown);
    PlayAudio(fmt::format("audio/hand-land-{}", std::min<long>(count, 7)));
    co_await block->PutDown();
    // Looks the slot up again, since the row may have changed during the waits, or the block may
    // have left it.
    if (Slot* slot = Find(*block)) slot->IsDown = true;
    if (IsAlmostFull()) PlayAudio("audio/hand-almost-full");
}

/// Whether exactly one slot is free and no block is on its way.
bool HandView::IsAlmostFull() const {
    return std::ranges::count(_hand.Slots, false, &Slot::IsTaken) == Size() - 1 &&
           std::ranges::all_of(_hand.Slots, &Slot::IsDown);
}

// Not a coroutine: the room is made during the call, and only the wait is returned. The wait also
// ends if the block is destroyed.
Task<> HandView::MoveToSlot(Row& row, Link<BlockView> block) {
    if (Slot* slot = Find(*block)) slot->HasRoom = true;
    Arrange(row);
    return WaitUntil([block] { return !block || !block->IsMoving(); });
}

/// Moves the blocks one after another, so that the player can follow them.
Task<> HandView::PushToShelf(int count) {
    std::vector<Link<BlockView>> blocks;
    // Both rows are brought up to date before the first pause. Blocks leave from the end: A B C
    // with a count of 2 puts C, then B on the shelf. If the hand runs out, the slot becomes -1 and
    // BlockIn throws.
    for (; count > 0; --count) {
        const int slot = static_cast<int>(std::ranges::count(_hand.Slots, false, &Slot::IsTaken)) - 1;
        BlockView& last = TakeFromHand(slot);
        Enter(_shelf, last, _shelf.Slots.end());
        OnShelved(slot);
        blocks.push_back(&last);
    }
    // The blocks have no room on the shelf yet, but the board and cells must be visible before
    // they fly there.
    ShowShelf();
    std::vector<Task<>> moves;
    for (const Link<BlockView>& block : blocks) {
        moves.push_back(Shelve(block));
        co_await Delay(_shelvingPause);
    }
    co_await WhenAll(std::move(moves));
}

Task<> HandView::Shelve(Link<BlockView> block) {
    co_await block->LiftUp();
    co_await MoveToSlot(_shelf, block);
    co_await block->PutDown();
    // ReserveSlot made the block untouchable; it can be tapped again only once it lies on the
    // shelf.
    block->SetTouchable(true);
}

// ---- Removing blocks -----------------------------------------------------------------------------------------------

BlockView& HandView::BlockIn(const Row& row, int slot) const {
    for (const Slot& candidate : row.Slots) {
        // The number drops only at slots that are not taken: with three taken slots before A and
        // B, slot 1 is B. A negative number matches none and ends in the exception.
        if (!candidate.IsTaken && slot-- == 0) return *candidate.Block;
    }
    throw std::out_of_range(fmt::format("[HandView] There is no block in this slot of the {} | {}", row.Name, Dump()));
}

BlockView& HandView::Take(Row& row, int slot) {
    BlockView& block = BlockIn(row, slot);
    Leave(row, block);
    Arrange(row);
    return block;
}

/// Leaves a gap on the shelf for a while, so that the other blocks do not move while the player taps several.
BlockView& HandView::BringBack(int slot) {
    BlockView& block = BlockIn(_shelf, slot);
    Leave(_shelf, block);
    // An empty shelf folds at once; otherwise the cells stay until the timer runs out or something
    // else arranges the shelf.
    if (_shelf.Slots.empty()) ShowShelf();
    CloseShelfGaps(++_gapTimer).Forget();
    return block;
}

Task<> HandView::CloseShelfGaps(int timer) {
    constexpr float Pause = 2;  // in seconds, from the last block taken back
    co_await Delay(Pause);
    // With blocks taken back at 0 s and 1.5 s, the first timer ends at 2 s without effect, and the
    // second closes the gaps at 3.5 s.
    if (timer == _gapTimer) Arrange(_shelf);
}

HandView::Three HandView::TakeThree(BlockType type) {
    const auto isUsable = [=](const Slot& slot) { return !slot.IsTaken && slot.Block->Type() == type; };
    Three three;
    // Checked before marking, so a failure leaves the hand unchanged.
    if (std::ranges::count_if(_hand.Slots, isUsable) < std::ssize(three))
        throw std::logic_error(fmt::format("[BlockView] {} is not on hand", NameOf(type)));
    for (Link<BlockView>& block : three) {
        Slot& slot = *std::ranges::find_if(_hand.Slots, isUsable);
        // Marking makes the next search pass over this slot. The slot keeps its place in the row
        // until Join erases it.
        slot.IsTaken = true;
        block = slot.Block;
    }
    return three;
}

// Only slots still in the hand are checked, so a block that has left it does not hold up the wait.
// The three are captured by value, as the condition outlives this call.
Task<> HandView::Gather(Three three) {
    return WaitUntil([this, three] {
        return std::ranges::all_of(_hand.Slots,
                                   [&](const Slot& slot) { return slot.IsDown || !Contains(three, slot.Block); });
    });
}

Task<> HandView::Join(Three three, Vector2 position) {
    const auto isJoined = [&](const Slot& slot) { return Contains(three, slot.Block); };
    // The slots go before the blocks move, so the rest of the hand closes up while the three come
    // together.
    std::erase_if(_hand.Slots, isJoined);
    Arrange(_hand);
    std::vector<Task<>> moves;
    for (const Link<BlockView>& block : three) moves.push_back(block->MoveTo(position, MoveType::Collapse));
    co_await WhenAll(std::move(moves));
    three[0]->Remove();
    three[2]->Remove();
    // The middle block alone plays the collapse for all three, and Join completes without waiting
    // for it.
    Vanish(three[1]).Forget();
}

Task<> HandView::Vanish(Link<BlockView> block) {
    co_await block->Collapse();
    block->Remove();
}

}  // namespace Game
