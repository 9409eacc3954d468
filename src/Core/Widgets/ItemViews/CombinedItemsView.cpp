/*
 * Picks the pattern that suits a set of packs best and fills its slots. `Initialize` deactivates
 * all patterns, compares them by `GetPossibility`, and hands the packs to the `SetUp` of the
 * winner, which activates itself again.
 */
#include "Core/Widgets/ItemViews/CombinedItemsView.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"

namespace Core {

DESCRIBE(CombinedItemComponent) {
    is.A<Component>();
    is.Stored<&CombinedItemComponent::_counter>("Counter");
    is.Stored<&CombinedItemComponent::_references>("References");
}
DESCRIBE(CombinedItemsPatternLayout) {
    is.A<Component>();
    is.Stored<&CombinedItemsPatternLayout::_items>("Items");
}
DESCRIBE(CombinedItemsView) {
    is.A<Component>();
    is.Stored<&CombinedItemsView::_patterns>("Patterns");
}

static bool Has(const std::vector<ItemReference>& items, const Pack& pack) { return Contains(items, pack.Reference); }

std::vector<ItemReference> CombinedItemsPatternLayout::References() const {
    std::vector<ItemReference> references;
    for (const auto& item : _items) std::ranges::copy(item->References(), std::back_inserter(references));
    return references;
}

int CombinedItemsPatternLayout::GetPossibility(const Packs& packs) const {
    const auto references = References();
    // Counts packs, not different items: two packs of one listed item give 2.
    return static_cast<int>(std::ranges::count_if(packs, [&](const Pack& pack) { return Has(references, pack); }));
}

void CombinedItemsPatternLayout::SetUp(const Packs& packs) {
    for (const auto& item : _items) {
        int64_t count = 0;
        // The value of an unlimited pack is a duration and can't be added to amounts. A slot for
        // two items with consumable packs of 5 and 10 shows 15, and a slot without packs shows 0.
        for (const Pack& pack : packs)
            if (pack.Kind == PackKind::Consumable && Has(item->References(), pack)) count += pack.Value;
        item->SetCount(count);
    }
    Owner().SetActive(true);
}

bool CombinedItemsPatternLayout::ValidateItems() const {
    const auto references = References();
    // An item in two slots would have its amount shown in both.
    return std::ranges::all_of(references,
                               [&](const auto& reference) { return std::ranges::count(references, reference) == 1; });
}

void CombinedItemsPatternLayout::OnCreated() {
    if (!ValidateItems()) Log::Warning("[CombinedItems] {} lists an item more than once", Owner().Name);
}

void CombinedItemsView::Initialize(const Packs& packs) {
    for (const auto& pattern : _patterns) pattern->Owner().SetActive(false);
    const auto best =
        std::ranges::max_element(_patterns, {}, [&](const auto& pattern) { return pattern->GetPossibility(packs); });
    // A pattern is shown even if no pack has a slot in it. Without patterns, `best` is the end and
    // nothing happens.
    if (best != _patterns.end()) (*best)->SetUp(packs);
}

}  // namespace Core
