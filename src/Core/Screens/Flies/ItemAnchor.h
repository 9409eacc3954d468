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
