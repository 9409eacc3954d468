#pragma once

#include "Core/Player/Items/ItemManager.h"
#include "Core/Player/Items/ItemsUnderway.h"
#include "Core/Player/Rewards/Reward.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Lists/ListView.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/Image.h"
#include "Engine/Motion/Animator.h"
#include "Engine/Motion/Tween.h"

namespace Core {

/// The picture of an item, and its name where there is room for it.
class ItemView : public Component {
    DESCRIBED(ItemView)
public:
    const ItemReference& Item() const { return _item; }
    void SetItem(const ItemReference& item);

    /// Another picture of the same item: "unlimited".
    void SetStateSprite(const std::string& state);

    void OnCreated() override { Refresh(); }

private:
    void Refresh();
    Link<Image> _icon;
    Link<LocalizationModule> _name;
    ItemReference _item;
    std::string _state;
};

/// How much the player has of an item. It counts when that changes and what flies to it has arrived.
///
/// While he has it without limit, it shows how long that lasts.
class ItemAmountView final : public ItemView {
    DESCRIBED(ItemAmountView)
public:
    void UpdateAmount(bool animate);
    void OnUpdate() override;
    void OnEnabled() override { UpdateAmount(false); }  // a closed window hears of no change

private:
    Task<> OnTransactionComplete(std::shared_ptr<const Transaction> transaction);
    void Write(const std::string& amount);
    Link<Label> _amount;
    std::string _amountFormat = "{}";
    float _animationDuration = 0.5f;
    ItemManager* _items = nullptr;
    ItemsUnderway* _underway = nullptr;
    int64_t _shown = 0;
    int64_t _awaited = 0;
    bool _isUnlimited = false;
    Tween _count;
};

/// A pack as it lies in a reward or a price. Lists of packs and of reward items fill it by themselves.
///
/// Its template may have a look for each kind: a `StateViewContainer` with the states "ConsumablePack", "UnlimitedPack"
/// and so on; in a list of reward items, "RewardItem" and "RewardItemExtended".
class ItemPackView final : public ListElement, public ILocalizable {
    DESCRIBED(ItemPackView)
public:
    Pack Model;
    void Setup(const Pack& pack);
    void Localize() override { ShowAmount(); }  // a duration has words

    /// Only where its template moves: jumps up, or stands still at once.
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
    std::string _spriteID;  // which of the item's pictures; what is unlimited has one of its own
    Link<Label> _amount;
    std::string _amountFormat = "{}";
    std::optional<Format> _format;  // by default digits stand in groups
    Link<Animator> _animator;
    Handle _language;
    std::string _look;
    std::optional<Vector2> _iconSize;  // as its template has it
};

/// Packs of this item look different from the others of their list.
struct PackViewOverride {
    DESCRIBED_STRUCT(PackViewOverride)
    ItemReference Item;
    std::string View;  ///< the template; without one they look as all
};

/// A list of packs, or of reward items, of which some have a view of their own: those that bring one, and those of
/// items that the list names.
///
///     "PackListView": { "Element": "interface/reward", "Overrides": [ { "Item": "items/supplies", "View": "..." } ] }
class PackListView final : public ListView {
    DESCRIBED(PackListView)
    std::string ElementFor(const std::any& model) const override;
    std::vector<PackViewOverride> _overrides;
};

}  // namespace Core
