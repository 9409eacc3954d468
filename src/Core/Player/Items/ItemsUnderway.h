#pragma once

#include "Core/Player/Items/Pack.h"

namespace Core {

/// What the player has already, and has still to see arriving. Counters leave it out for so long.
class ItemsUnderway final : public Object {
    DESCRIBED(ItemsUnderway)
public:
    /// They have arrived when the last holder of the result lets it go.
    [[nodiscard]] std::shared_ptr<const Packs> Hold(const Packs& packs);
    int64_t Amount(const ItemReference& item) const;

private:
    std::vector<std::weak_ptr<const Packs>> _held;
};

}  // namespace Core
