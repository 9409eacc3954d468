#pragma once

#include "Core/Player/Items/Pack.h"

namespace Core {

/// Packs that the player owns already, but that have not reached their counters yet. Counters exclude them until then.
class IncomingItems final : public Object {
    DESCRIBED(IncomingItems)
public:
    /// Excludes the packs from counters until the last copy of the returned pointer is released.
    [[nodiscard]] std::shared_ptr<const Packs> Hold(const Packs& packs);
    int64_t Amount(const ItemReference& item) const;

private:
    std::vector<std::weak_ptr<const Packs>> _held;
};

}  // namespace Core
