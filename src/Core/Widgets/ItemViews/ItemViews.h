#pragma once

#include "Core/Player/Items/ItemManager.h"
#include "Core/Player/Items/ItemsUnderway.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Lists/ListView.h"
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
    Link<Label> _amount;
    float _animationDuration = 0.5f;
    ItemManager* _items = nullptr;
    ItemsUnderway* _underway = nullptr;
    int64_t _shown = 0;
    int64_t _awaited = 0;
    bool _isUnlimited = false;
    Tween _count;
};

/// A pack as it lies in a reward or a price. Lists fill it by themselves.
class ItemPackView final : public ListViewComponent<Pack>, public ILocalizable {
    DESCRIBED(ItemPackView)
public:
    void Setup(const Pack& pack);
    void Localize() override { ShowAmount(); }  // a duration has words

    /// Only where its template moves: jumps up, or stands still at once.
    void Show() { Trigger("Show"); }
    void ForceIdle() { Trigger("Idle"); }

private:
    Task<> OnInitialize(CancelToken) override;
    void Inject(ILocalizationManager* texts);
    void ShowAmount();
    void Trigger(const char* name);
    Link<Image> _icon;
    Link<Label> _amount;
    std::string _amountFormat = "{}";
    Link<Animator> _animator;
    Handle _language;
};

}  // namespace Core
