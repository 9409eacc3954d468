#pragma once

#include "Core/Player/Items/Item.h"
#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Screens/Flies/FlySystem.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// Where items fly to: a counter, or a button behind which they are. By default it is for the item of the `ItemView`
/// around it.
///
///     "ItemAnchor": { "Items": ["items/magnet", "items/undo"] }, "Animator": { ... }, "FlyReaction": {}
class ItemAnchor final : public BaseSceneAnchor {
    DESCRIBED(ItemAnchor)
public:
    std::vector<std::string> Ids() const override;

    /// Those that set off together land side by side on these, from the first that is free; without any, all land here.
    std::vector<Link<SceneObject>> Places;
    size_t FirstFree = 0;
    const SceneObject& PlaceOf(int fly) const;

private:
    std::vector<ItemReference> _items;
};

/// Lets an animator answer to each of these items that lands, by the trigger "React". By default it is what lands on
/// the `ItemAnchor` beside it, and the animator is there too.
class FlyReaction : public Component {
    DESCRIBED(FlyReaction)
public:
    virtual bool CanReact(const ItemReference& item) const;

private:
    void OnFly(const FlyEvent& event);
    std::vector<ItemReference> _items;
    Link<Animator> _animator;
};

/// Where a pack is shown, from which it flies when it is given.
class PackAnchor final : public BaseSceneAnchor {
    DESCRIBED(PackAnchor)
public:
    std::vector<std::string> Ids() const override;
};

}  // namespace Core
