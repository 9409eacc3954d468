/*
 * Determines which IDs an anchor answers to, and lets an animator react when a matching item
 * lands. Flights look up their target by the item's GUID, and the `FlyEvent` sent after landing
 * leads to `OnFly`.
 */
#include "Core/Screens/Flies/ItemAnchor.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Widgets/ItemViews/ItemViews.h"

namespace Core {

DESCRIBE(ItemAnchor) {
    is.A<BaseSceneAnchor>();
    is.Stored<&ItemAnchor::_items>("Items");
    is.Stored<&ItemAnchor::Slots>("Slots");
}
DESCRIBE(FlyReaction) {
    is.A<Component>();
    is.Stored<&FlyReaction::_items>("Items");
    is.Stored<&FlyReaction::_animator>("Animator");
    is.On<&FlyReaction::OnFly>(FlyEvent::COMPLETE);
}
DESCRIBE(PackAnchor) { is.A<BaseSceneAnchor>(); }

std::vector<std::string> ItemAnchor::Ids() const {
    std::vector<std::string> ids;
    std::ranges::transform(_items, std::back_inserter(ids), &ItemReference::Guid);
    // The view is only consulted if no items are listed, so a list replaces the view's item
    // instead of adding to it.
    const auto* view = ids.empty() ? Owner().GetInParents<ItemView>() : nullptr;
    if (view && IsReferenceValid(view->Item())) ids.push_back(view->Item().Guid());
    return ids;
}

const SceneObject& ItemAnchor::SlotOf(int itemIndex) const {
    // With `FirstFree` 2 and five slots, item 0 lands in slot 2 and item 2 in slot 4. Item 3 would
    // need slot 5, so it lands on the anchor's own object.
    const size_t slot = FirstFree + static_cast<size_t>(itemIndex);
    return slot < Slots.size() ? *Slots[slot] : Owner();
}

bool FlyReaction::CanReact(const ItemReference& item) const {
    const auto* anchor = _items.empty() ? Owner().Get<ItemAnchor>() : nullptr;
    // Several anchors may have the same item. Only the one that the manager returns is the target
    // of flights, so the others stay still.
    if (anchor) return Current<AnchorManager>().GetAnchor(item.Guid()) == anchor;
    return Contains(_items, item);
}

void FlyReaction::OnFly(const FlyEvent& event) {
    Animator* animator = _animator ? _animator.Get() : Owner().Get<Animator>();
    if (IsActive() && animator && CanReact(event.ItemReference)) animator->SetTrigger("React");
}

/// Returns the ID that `AnchorContext::AddPacks` uses for the pack.
std::vector<std::string> PackAnchor::Ids() const {
    const auto* view = Owner().Get<ItemPackView>();
    const bool isShown = view && IsReferenceValid(view->Model.Reference);
    return isShown ? std::vector{"pack_" + view->Model.Reference.Guid()} : std::vector<std::string>{};
}

}  // namespace Core
