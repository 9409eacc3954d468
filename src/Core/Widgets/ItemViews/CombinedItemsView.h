#pragma once

#include <vector>

#include "Core/Player/Items/Pack.h"
#include "Engine/Text/Label.h"

namespace Core {

/// A place in a pattern. It shows how many the player gets of its items together.
class CombinedItemComponent final : public Component {
    DESCRIBED(CombinedItemComponent)
public:
    const std::vector<ItemReference>& References() const { return _references; }
    void SetCount(int64_t count) { _counter->Text = FormatDigitGrouping(count); }

private:
    Link<Label> _counter;
    std::vector<ItemReference> _references;
};

/// One arrangement of items, made by hand. No item has two places in it.
class CombinedItemsPatternLayout final : public Component {
    DESCRIBED(CombinedItemsPatternLayout)
public:
    int GetPossibility(const Packs& packs) const;  ///< so many of the packs have a place
    void SetUp(const Packs& packs);
    bool ValidateItems() const;
    void OnCreated() override;

private:
    std::vector<ItemReference> References() const;
    std::vector<Link<CombinedItemComponent>> _items;
};

/// Several packs in little room: the pattern that has places for most of them, with the amounts. Where two are as good,
/// the first counts.
class CombinedItemsView final : public Component {
    DESCRIBED(CombinedItemsView)
public:
    void Initialize(const Packs& packs);

private:
    std::vector<Link<CombinedItemsPatternLayout>> _patterns;
};

}  // namespace Core
