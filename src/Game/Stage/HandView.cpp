#include "Game/Stage/HandView.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "Core/Sound/IAudioManager.h"
#include "Game/Stage/Pictures.h"

namespace Game {

DESCRIBE(HandView) {
    is.A<Component>();
    is.Stored<&HandView::_spacing>("Spacing");
    is.Stored<&HandView::_shelfOffset>("ShelfOffset");
    is.Stored<&HandView::_shelf>("Shelf");
}

namespace {

constexpr int ShelfSlots = 9;

BlockView* AsView(const BlockViewLink& block) { return static_cast<BlockView*>(block.Get()); }

}  // namespace

std::vector<BlockViewLink> HandView::FromTheEnd(const Views& views) {
    std::vector<BlockViewLink> all;
    for (const Link<BlockView>& view : views | std::views::reverse) all.push_back(view.Get());
    return all;
}

bool HandView::Erase(Views& views, const BlockView* block) {
    return std::erase_if(views, [=](const Link<BlockView>& view) { return view == block; }) > 0;
}

void HandView::SetSize(int size) {
    _size = size;
    for (int slot = 0; slot < size; ++slot) {
        AddPicture(Owner(), "art/level/hand-slot", GetTransform().ToLocal(PlaceOf(slot))).SortingOrder = 60;
    }
    for (int slot = 0; slot < ShelfSlots; ++slot) {
        AddPicture(*_shelf, "art/level/hand-slot", _shelf->GetTransform().ToLocal(ShelfPlaceOf(slot))).SortingOrder =
            64;
    }
    _shelf->SetActive(false);
}

Vector2 HandView::PlaceOf(int slot) const {
    const auto middle = static_cast<float>(_size - 1) / 2;
    return GetTransform().ToWorld(Vector2{_spacing * (static_cast<float>(slot) - middle), 0});
}

Vector2 HandView::ShelfPlaceOf(int slot) const {
    constexpr auto Middle = static_cast<float>(ShelfSlots - 1) / 2;
    return GetTransform().ToWorld(Vector2{_spacing * (static_cast<float>(slot) - Middle), _shelfOffset});
}

/// Beside its own colour, or at the end.
void HandView::Insert(BlockView& block) {
    const auto isAlike = [&](const Link<BlockView>& other) { return other && other->Type() == block.Type(); };
    const auto last = std::ranges::find_if(_blocks | std::views::reverse, isAlike);
    _blocks.insert(last == _blocks.rend() ? _blocks.end() : last.base(), &block);
}

Task<> HandView::AddBlock(BlockViewLink link) {
    BlockView& block = *AsView(link);
    block.Owner().SetParent(&Owner());
    block.PushedOnHand();
    Insert(block);
    SyncBlockPositions().Forget();
    co_await WaitUntil([link] { return !link || !AsView(link)->IsMoving(); });
    PlayAudio(fmt::format("audio/hand-land-{}", std::clamp<size_t>(_blocks.size(), 1, 7)));
}

Task<> HandView::SyncBlockPositions() {
    std::vector<Task<>> moves;
    const auto send = [&](const Views& views, auto placeOf) {
        for (size_t slot = 0; slot < views.size(); ++slot) {
            if (views[slot]) moves.push_back(views[slot]->MoveTo(placeOf(static_cast<int>(slot)), MoveType::Hand));
        }
    };
    send(_blocks, [this](int slot) { return PlaceOf(slot); });
    send(_additionalBlocks, [this](int slot) { return ShelfPlaceOf(slot); });
    co_await WhenAll(std::move(moves));
}

void HandView::ShowShelf() {
    const bool isShown = !_additionalBlocks.empty();
    if (_shelf->IsActiveSelf() == isShown) return;
    _shelf->SetActive(isShown);
    if (isShown) {
        _shelf->GetTransform().SetLocalScale({1, 0.3f});
        ScaleTo(_shelf->GetTransform(), 1, 0.2f).Ease(Ease::OutBack);
    }
    OnShelfShown(isShown);
}

Task<> HandView::PushMoveToAdditionalBlocks(BlockViewLink link) {
    BlockView& block = *AsView(link);
    block.PoppedFromHand();
    block.PushedOnAdditionalHand();
    Erase(_blocks, &block);
    _additionalBlocks.push_back(&block);
    ShowShelf();
    co_await block.LiftUp();
    co_await SyncBlockPositions();
    if (link) co_await link->PutDown();
}

Task<> HandView::PopFromAdditionalHand(BlockViewLink link) {
    AsView(link)->PoppedFromAdditionalHand();
    Erase(_additionalBlocks, AsView(link));
    co_await link->LiftUp();
    if (link) co_await AddBlock(link);
    if (link) co_await link->PutDown();
    ShowShelf();
}

void HandView::DetachBlock(BlockViewLink link) {
    if (!Erase(_blocks, AsView(link)) && !Erase(_additionalBlocks, AsView(link))) return;
    SyncBlockPositions().Forget();
    ShowShelf();
}

Task<> HandView::Vanish(Link<BlockView> block) {
    co_await block->Collapse();
    if (block) block->Remove();
}

/// The outer two fly into the middle one, which goes up in steam over the plate.
Task<> HandView::CollapseBlocks(std::vector<BlockViewLink> three, Vector2 plate) {
    for (const BlockViewLink& block : three) Erase(_blocks, AsView(block));
    co_await WaitUntil([three] {
        return std::ranges::none_of(
            three, [](const BlockViewLink& block) { return block && AsView(block)->IsMovingOrLifted(); });
    });
    SyncBlockPositions().Forget();
    std::vector<Task<>> moves;
    for (const BlockViewLink& block : three) {
        if (block) moves.push_back(block->MoveTo(plate, MoveType::Collapse));
    }
    co_await WhenAll(std::move(moves));
    for (size_t i = 0; i < three.size(); ++i) {
        if (three[i] && i == 1)
            Vanish(AsView(three[i])).Forget();
        else if (three[i])
            three[i]->Remove();
    }
}

void HandView::RebuildModel(const HandModel& model, const std::function<BlockView&(BlockType)>& create) {
    for (Views* views : {&_blocks, &_additionalBlocks}) {
        for (const Link<BlockView>& block : *views) {
            if (block) block->Remove();
        }
        views->clear();
    }
    const auto fill = [&](const std::vector<ColourCounts::Entry>& entries, Views& views) {
        for (const auto& [type, count] : entries) {
            for (int i = 0; i < count; ++i) {
                BlockView& block = create(type);
                block.Owner().SetParent(&Owner());
                views.push_back(&block);
            }
        }
    };
    fill(model.GetBlocks(), _blocks);
    fill(model.GetAdditionalBlocks(), _additionalBlocks);
    for (size_t slot = 0; slot < _blocks.size(); ++slot) {
        _blocks[slot]->PushedOnHand();
        _blocks[slot]->PlaceAt(PlaceOf(static_cast<int>(slot)));
    }
    for (size_t slot = 0; slot < _additionalBlocks.size(); ++slot) {
        _additionalBlocks[slot]->PushedOnAdditionalHand();
        _additionalBlocks[slot]->PlaceAt(ShelfPlaceOf(static_cast<int>(slot)));
    }
    ShowShelf();
}

}  // namespace Game
