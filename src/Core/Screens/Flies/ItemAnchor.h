#pragma once

#include "Core/Player/Items/Item.h"
#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Screens/Flies/FlySystem.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// The target of flying items: a counter, or a button that leads to them. By default, it receives the item of the
/// `ItemView` on its object or the nearest parent.
///
///     "ItemAnchor": { "Items": ["items/magnet", "items/undo"] }, "Animator": { ... }, "FlyReaction": {}
class ItemAnchor final : public BaseSceneAnchor {
    DESCRIBED(ItemAnchor)
public:
    std::vector<std::string> Ids() const override;

    /// Where items land if several arrive together. The first item lands in the slot with the index `FirstFree`, the
    /// second in the next slot, and so on. Items without a slot land on the anchor's own object.
    std::vector<Link<SceneObject>> Slots;
    size_t FirstFree = 0;
    const SceneObject& SlotOf(int itemIndex) const;

private:
    std::vector<ItemReference> _items;
};

/// Sets an animator's trigger "React" whenever one of the given items lands. By default, it reacts to items that land
/// on the `ItemAnchor` of the same object, and uses the animator there.
class FlyReaction : public Component {
    DESCRIBED(FlyReaction)
public:
    virtual bool CanReact(const ItemReference& item) const;

private:
    void OnFly(const FlyEvent& event);
    std::vector<ItemReference> _items;
    Link<Animator> _animator;
};

/// The starting point of a pack that is shown by the `ItemPackView` of the same object. The pack flies from here when
/// the player receives it.
class PackAnchor final : public BaseSceneAnchor {
    DESCRIBED(PackAnchor)
public:
    std::vector<std::string> Ids() const override;
};

}  // namespace Core
