#pragma once

#include "Core/Player/Items/IncomingItems.h"
#include "Core/Player/Items/ItemManager.h"
#include "Core/Player/Rewards/Reward.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Lists/ListView.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/Image.h"
#include "Engine/Motion/Animator.h"
#include "Engine/Motion/Tween.h"

namespace Core {

/// Shows the icon of an item and, if the template has a label for it, its name.
class ItemView : public Component {
    DESCRIBED(ItemView)
public:
    const ItemReference& Item() const { return _item; }
    void SetItem(const ItemReference& item);

    /// Selects another icon of the item, like "unlimited".
    void SetStateSprite(const std::string& state);

    void OnCreated() override { Refresh(); }

private:
    void Refresh();
    Link<Image> _icon;
    Link<LocalizationModule> _name;
    ItemReference _item;
    std::string _state;
};

/// Shows how much of an item the player has. After a change, the number counts up or down to the new amount once the
/// items that fly to it have arrived. While the player has an unlimited amount, the view shows the remaining time.
class ItemAmountView final : public ItemView {
    DESCRIBED(ItemAmountView)
public:
    void UpdateAmount(bool animate);
    void OnUpdate() override;
    void OnEnabled() override { UpdateAmount(false); }  // closed windows receive no events

private:
    Task<> OnTransactionComplete(std::shared_ptr<const Transaction> transaction);
    void Write(const std::string& amount);
    Link<Label> _amount;
    std::string _amountFormat = "{}";
    float _animationDuration = 0.5f;
    ItemManager* _items = nullptr;
    IncomingItems* _incoming = nullptr;
    int64_t _shownAmount = 0;
    int64_t _inFlight = 0;
    bool _isUnlimited = false;
    Tween _counting;
};

/// Shows a pack, for example in a reward or a price. Lists of packs and of reward items fill it automatically.
///
/// Its template can define a look for each kind, with a `StateViewContainer` that has the states "ConsumablePack",
/// "UnlimitedPack" and so on. In a list of reward items, the states are "RewardItem" and "RewardItemExtended".
class ItemPackView final : public ListElement, public ILocalizable {
    DESCRIBED(ItemPackView)
public:
    Pack Model;
    void Setup(const Pack& pack);
    void Localize() override { ShowAmount(); }  // durations contain words

    // ---- Both set a trigger of the template's animator, if it has one ----

    void Show() { Trigger("Show"); }
    void ForceIdle() { Trigger("Idle"); }

private:
    bool Take(const std::any& model) override;
    Task<> OnInitialize(CancelToken) override;
    void Inject(ILocalizationManager* texts);
    void Refresh();
    void ShowIcon(const SpriteData& data);
    void ShowAmount();
    std::string Amount() const;
    void Trigger(const char* name);

    Link<StateViewContainer> _container;
    Link<Image> _icon;
    std::string _spriteID;  // selects an icon of the item; unlimited packs always use "unlimited"
    Link<Label> _amount;
    std::string _amountFormat = "{}";
    std::optional<Format> _format;  // by default, with digit grouping
    Link<Animator> _animator;
    Handle _language;
    std::string _look;
    std::optional<Vector2> _iconSize;  // the icon's size in the template
};

/// Another view for packs of one item in a `PackListView`.
struct PackViewOverride {
    DESCRIBED_STRUCT(PackViewOverride)
    ItemReference Item;
    std::string View;  ///< address of the template; if empty, the list's `Element`
};

/// A list of packs or of reward items. Some can have views of their own: reward items that define one, and items in the
/// list's "Overrides".
///
///     "PackListView": { "Element": "interface/reward", "Overrides": [ { "Item": "items/supplies", "View": "..." } ] }
class PackListView final : public ListView {
    DESCRIBED(PackListView)
    std::string ElementFor(const std::any& model) const override;
    std::vector<PackViewOverride> _overrides;
};

}  // namespace Core
