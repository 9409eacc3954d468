/*
 * Keeps weak pointers to copies of packs, so the callers' shared pointers alone decide how long
 * each batch counts in `Amount`.
 */
#include "Core/Player/Items/IncomingItems.h"

namespace Core {

DESCRIBE(IncomingItems) { is.Marked(Service{}); }

std::shared_ptr<const Packs> IncomingItems::Hold(const Packs& packs) {
    // Expired entries are removed here because `Amount` is const and can only skip them.
    std::erase_if(_held, [](const auto& held) { return held.expired(); });
    const auto held = std::make_shared<const Packs>(packs);
    _held.push_back(held);
    return held;
}

int64_t IncomingItems::Amount(const ItemReference& item) const {
    int64_t amount = 0;
    for (const auto& held : _held) {
        const auto packs = held.lock();
        if (!packs) continue;
        for (const Pack& pack : *packs) {
            if (pack.Kind == PackKind::Consumable && pack.Reference == item) amount += pack.Value;
        }
    }
    return amount;
}

}  // namespace Core
