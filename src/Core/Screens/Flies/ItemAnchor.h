#pragma once

#include "Core/Player/Items/Item.h"
#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Screens/Flies/FlySystem.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// Where an item flies to: its counter. By default the item is that of the `ItemView` around it. An animator beside it
/// reacts to each that lands, by the trigger "React".
class ItemAnchor final : public BaseSceneAnchor {
    DESCRIBED(ItemAnchor)
public:
    std::string Id() const override;

    /// Those that set off together land side by side on these, from the first that is free; without any, all land here.
    std::vector<Link<SceneObject>> Places;
    size_t FirstFree = 0;
    const SceneObject& PlaceOf(int fly) const;

private:
    void OnFly(const FlyEvent& event);
    ItemReference _item;
};

/// Where a pack is shown, from which it flies when it is given.
class PackAnchor final : public BaseSceneAnchor {
    DESCRIBED(PackAnchor)
public:
    std::string Id() const override;
};

}  // namespace Core
