#include "Game/Stage/HandView.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Extensions/SceneExtensions.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/Scene.h"
#include "Game/Stage/Pictures.h"

namespace Game {

DESCRIBE(HandPlaces) { is.A<Component>(); }
DESCRIBE(HandView) {
    is.A<Component>();
    is.Stored<&HandView::_shelfOffset>("ShelfOffset");
    is.Stored<&HandView::_shelfBoard>("Shelf");
}

namespace {

/// Where a thing lies in a row of so many, from its middle.
float PlaceInRow(int number, int count) {
    return HandPlaces::Spacing * (static_cast<float>(number) - static_cast<float>(count - 1) / 2);
}

}  // namespace

void HandPlaces::Show(int count) {
    DestroyChildren(Owner());
    GetTransform().SetLocalScale(SizeOfEach(count));
    for (int place = 0; place < count; ++place) {
        AddPicture(Owner(), "art/level/hand-slot", {PlaceInRow(place, count), 0}).SortingOrder = 60;
    }
}

void HandView::SetSize(int size) {
    constexpr int ShelfPlaces = 9;
    AddRow(_hand, size, 0, HandPlaces::SizeOfEach(size));
    AddRow(_shelf, ShelfPlaces, _shelfOffset, 1);
    for (int slot = 0; slot < ShelfPlaces; ++slot) {
        const Vector2 place = _shelfBoard->GetTransform().ToLocal(ShelfPlaceOf(slot));
        AddPicture(*_shelfBoard, "art/level/hand-slot", place).SortingOrder = 64;
    }
    _shelfBoard->SetActive(false);
}

void HandView::AddRow(Row& row, int size, float height, float scale) {
    row.size = size;
    row.place = &GetScene().Create("Row", &Owner());
    row.place->GetTransform().SetLocalPosition({0, height});
    row.place->GetTransform().SetLocalScale(scale);
}

std::vector<Link<BlockView>> HandView::TakeAll() {
    std::vector<Link<BlockView>> blocks;
    for (Row* row : {&_hand, &_shelf}) {
        for (const Slot& slot : row->slots) blocks.push_back(slot.block);
        row->slots.clear();
    }
    return blocks;
}

void HandView::Restore(const HandModel& model, const std::function<BlockView&(BlockType)>& find) {
    const auto fill = [&](Row& row, const std::vector<BlockType>& types) {
        for (const BlockType type : types) {
            BlockView& block = find(type);
            block.SetTouchable(&row == &_shelf);
            row.slots.push_back({.block = &block, .hasRoom = true, .isDown = true});
        }
    };
    fill(_hand, model.Row());
    fill(_shelf, model.Shelf());
    Arrange();
}

// ---- Where blocks lie ----------------------------------------------------------------------------------------------

Vector2 HandView::PlaceIn(const Row& row, int slot) const {
    const auto count = std::ranges::count(row.slots, true, &Slot::hasRoom);
    const float first = PlaceInRow(0, row.size);
    const float step = count > row.size ? -2 * first / static_cast<float>(count - 1) : HandPlaces::Spacing;
    return row.place->GetTransform().ToWorld(Vector2{first + step * static_cast<float>(slot), 0});
}

int HandView::ShelfSlotOf(const BlockView& block) const {
    return Core::IndexOf(_shelf.slots, [&](const Slot& slot) { return slot.block == &block; });
}

HandView::Slot* HandView::Find(const BlockView& block) {
    for (Row* row : {&_hand, &_shelf}) {
        for (Slot& slot : row->slots) {
            if (slot.block == &block) return &slot;
        }
    }
    return nullptr;
}

void HandView::Arrange() {
    Arrange(_hand);
    Arrange(_shelf);
    ShowShelf();
}

void HandView::Arrange(Row& row) {
    constexpr float Noticed = 0.01f;
    int place = 0;
    for (const Slot& slot : row.slots | std::views::filter(&Slot::hasRoom)) {
        const Vector2 target = PlaceIn(row, place++);
        slot.block->SettleIn(*row.place);
        const bool isThere = !slot.block->IsMoving() && (slot.block->WorldPosition() - target).Length() < Noticed;
        if (!isThere) slot.block->MoveTo(target, MoveType::Hand).Forget();
    }
}

void HandView::ShowShelf() {
    const bool isShown = !_shelf.slots.empty();
    if (std::exchange(_isShelfShown, isShown) == isShown) return;
    Transform& board = _shelfBoard->GetTransform();
    const Vector2 folded{1, 0.3f};
    KillTweens(board);
    if (isShown) {
        _shelfBoard->SetActive(true);
        board.SetLocalScale(folded);
        ScaleTo(board, 1, 0.2f).Ease(Ease::OutBack);
    } else {
        ScaleTo(board, folded, 0.15f).Then([this] { _shelfBoard->SetActive(false); });
    }
    OnShelfShown(isShown);
}

// ---- Blocks that come ----------------------------------------------------------------------------------------------

/// Beside its own colour, or at the end.
void HandView::Expect(BlockView& block) {
    block.SetTouchable(false);
    const auto isAlike = [&](const Slot& slot) { return !slot.isTaken && slot.block->Type() == block.Type(); };
    const auto last = std::ranges::find_if(_hand.slots | std::views::reverse, isAlike);
    _hand.slots.insert(last == _hand.slots.rend() ? _hand.slots.end() : last.base(), {.block = &block});
}

Task<> HandView::Receive(Link<BlockView> block) {
    co_await MoveToPlace(block);
    const auto count = std::ranges::count(_hand.slots, true, &Slot::hasRoom);
    PlayAudio(fmt::format("audio/hand-land-{}", std::clamp<long>(count, 1, 7)));
    co_await block->PutDown();
    if (Slot* slot = Find(*block)) slot->isDown = true;
}

Task<> HandView::MoveToPlace(Link<BlockView> block) {
    if (Slot* slot = Find(*block)) slot->hasRoom = true;
    Arrange();
    return WaitUntil([block] { return !block || !block->IsMoving(); });
}

/// One after the other, so that one sees which.
Task<> HandView::PushToShelf(int count) {
    constexpr float Pause = 0.12f;
    std::vector<Link<BlockView>> blocks;
    for (; count > 0; --count) {
        BlockView& last = TakeFromHand(static_cast<int>(std::ranges::count(_hand.slots, false, &Slot::isTaken)) - 1);
        _shelf.slots.push_back({.block = &last});
        blocks.push_back(&last);
    }
    ShowShelf();
    std::vector<Task<>> moves;
    for (const Link<BlockView>& block : blocks) {
        moves.push_back(Shelve(block));
        co_await Delay(Pause);
    }
    co_await WhenAll(std::move(moves));
}

Task<> HandView::Shelve(Link<BlockView> block) {
    co_await block->LiftUp();
    co_await MoveToPlace(block);
    co_await block->PutDown();
    block->SetTouchable(true);
}

// ---- Blocks that go ------------------------------------------------------------------------------------------------

BlockView& HandView::Take(Row& row, int slot) {
    auto free = row.slots | std::views::filter([](const Slot& one) { return !one.isTaken; });
    const auto taken = std::ranges::next(free.begin(), slot);
    BlockView& block = *taken->block;
    row.slots.erase(taken.base());
    Arrange();
    return block;
}

HandView::Three HandView::TakeThree(BlockType type) {
    Three three;
    auto next = three.begin();
    for (Slot& slot : _hand.slots) {
        if (next == three.end() || slot.isTaken || slot.block->Type() != type) continue;
        slot.isTaken = true;
        *next++ = slot.block;
    }
    return three;
}

Task<> HandView::Gather(Three three) {
    return WaitUntil([this, three] {
        return std::ranges::all_of(_hand.slots, [&](const Slot& slot) {
            return slot.isDown || std::ranges::find(three, slot.block) == three.end();
        });
    });
}

Task<> HandView::Join(Three three, Vector2 place) {
    const auto goes = [&](const Slot& slot) { return std::ranges::find(three, slot.block) != three.end(); };
    std::erase_if(_hand.slots, goes);
    Arrange();
    std::vector<Task<>> moves;
    for (const Link<BlockView>& block : three) moves.push_back(block->MoveTo(place, MoveType::Collapse));
    co_await WhenAll(std::move(moves));
    three[0]->Remove();
    three[2]->Remove();
    Vanish(three[1]).Forget();
}

Task<> HandView::Vanish(Link<BlockView> block) {
    co_await block->Collapse();
    block->Remove();
}

}  // namespace Game
