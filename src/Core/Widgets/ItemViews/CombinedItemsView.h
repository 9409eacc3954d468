#pragma once

#include <vector>

#include "Core/Player/Items/Pack.h"
#include "Engine/Text/Label.h"

namespace Core {

/// A slot in a `CombinedItemsPatternLayout`. Shows the total amount of its items.
class CombinedItemComponent final : public Component {
    DESCRIBED(CombinedItemComponent)
public:
    const std::vector<ItemReference>& References() const { return _references; }
    void SetCount(int64_t count) { _counter->Text = FormatDigitGrouping(count); }

private:
    Link<Label> _counter;
    std::vector<ItemReference> _references;
};

/// An arrangement of items, designed by hand. Each item may be listed in only one slot.
class CombinedItemsPatternLayout final : public Component {
    DESCRIBED(CombinedItemsPatternLayout)
public:
    int GetPossibility(const Packs& packs) const;  ///< number of packs that have a slot
    void SetUp(const Packs& packs);
    bool ValidateItems() const;
    void OnCreated() override;

private:
    std::vector<ItemReference> References() const;
    std::vector<Link<CombinedItemComponent>> _items;
};

/// Shows several packs in little space. Uses the pattern that has slots for the largest number of them. If several are
/// equally good, uses the first.
class CombinedItemsView final : public Component {
    DESCRIBED(CombinedItemsView)
public:
    void Initialize(const Packs& packs);

private:
    std::vector<Link<CombinedItemsPatternLayout>> _patterns;
};

}  // namespace Core
