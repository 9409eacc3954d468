/*
 * Fills the widgets for an item, the player's amount of it, a pack and a list of packs. `ItemView`
 * redraws only when its item or state changes. `ItemAmountView` extends it and compares the stored
 * amounts with what it shows in each update, so it reacts to items in flight and to unlimited
 * periods without an event. `ItemPackView` first stores a model in `Take` and then draws from it
 * in `Refresh`, while `PackListView` only chooses the template for each model.
 */
#include "Core/Widgets/ItemViews/ItemViews.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Time/Time.h"
#include "Engine/Graphics/Canvas.h"

namespace Core {

DESCRIBE(ItemView) {
    is.A<Component>();
    is.Stored<&ItemView::_icon>("Icon");
    is.Stored<&ItemView::_name>("Name");
    is.Stored<&ItemView::_item>("Item");
}
DESCRIBE(ItemAmountView) {
    is.A<ItemView>();
    is.Injected<&ItemAmountView::_items, &ItemAmountView::_incoming>();
    is.Stored<&ItemAmountView::_amount>("Amount");
    is.Stored<&ItemAmountView::_amountFormat>("AmountFormat");
    is.Stored<&ItemAmountView::_animationDuration>("AnimationDuration");
    is.On<&ItemAmountView::OnTransactionComplete, &TransactionEvent::Transaction>(TransactionEvent::COMPLETE);
}
DESCRIBE(ItemPackView) {
    is.A<ListElement>();
    is.A<ILocalizable>();
    is.InjectedBy<&ItemPackView::Inject>(Optional);
    is.Stored<&ItemPackView::_container>("Container");
    is.Stored<&ItemPackView::_icon>("Icon");
    is.Stored<&ItemPackView::_spriteID>("SpriteID");
    is.Stored<&ItemPackView::_amount>("Amount");
    is.Stored<&ItemPackView::_amountFormat>("AmountFormat");
    is.Stored<&ItemPackView::_format>("Format");
    is.Stored<&ItemPackView::_animator>("Animator");
}

DESCRIBE(PackViewOverride) {
    is.Stored<&PackViewOverride::Item>("Item");
    is.Stored<&PackViewOverride::View, KnownAsset>("View");
}
DESCRIBE(PackListView) {
    is.A<ListView>();
    is.Stored<&PackListView::_overrides>("Overrides");
}

// ---- An item -------------------------------------------------------------------------------------------------------

void ItemView::SetItem(const ItemReference& item) {
    if (_item == item) return;
    _item = item;
    Refresh();
}

void ItemView::SetStateSprite(const std::string& state) {
    if (_state == state) return;
    _state = state;
    Refresh();
}

void ItemView::Refresh() {
    // If the item doesn't exist, the icon is disabled, but the name keeps its previous text.
    const auto item = IsReferenceExist(_item) ? _item.Load() : nullptr;
    if (_icon) {
        const auto* volatileItem = _state.empty() ? nullptr : dynamic_cast<const VolatileItem*>(item.get());
        _icon->SetEnabled(item != nullptr);
        if (item)
            _icon->sprite = volatileItem ? volatileItem->GetStateSprite(_state) : item->GetSpriteData(_state).Sprite;
        // A state without a sprite of its own falls back to the item's general icon.
        if (item && !_icon->sprite) _icon->sprite = item->Icon;
    }
    if (_name && item) _name->UpdateKey(item->Name);
}

// ---- The player's amount -------------------------------------------------------------------------------------------

void ItemAmountView::UpdateAmount(bool animate) {
    if (!_amount) return;
    // A count that is still running would overwrite the new number. The next one continues from
    // `_shownAmount`, which `show` updates at each step, so the number doesn't jump.
    _counting.Kill();
    const auto show = [this](int64_t amount) {
        _shownAmount = amount;
        // During an unlimited period the label belongs to the remaining time, so the amount is
        // only remembered.
        if (!_isUnlimited) Write(FormatDigitGrouping(amount));
    };
    _inFlight = _incoming->Amount(Item());
    // The stored amount already includes items in flight. With 120 stored and 20 flying, the view
    // shows 100. If the player has spent some meanwhile and 10 are left, it shows 0 instead of
    // -10.
    const int64_t amount = std::max<int64_t>(_items->Amount(Item()) - _inFlight, 0);
    const auto* group = Owner().GetInParents<CanvasGroup>();
    const bool isSeen = !group || group->Alpha > 0;
    if (animate && isSeen && amount != _shownAmount)
        _counting = Change<int64_t>(*this, _shownAmount, amount, _animationDuration, show).Ease(Ease::OutCubic);
    else
        show(amount);
}

void ItemAmountView::Write(const std::string& amount) {
    _amount->Text = fmt::format(fmt::runtime(_amountFormat), amount);
}

void ItemAmountView::OnUpdate() {
    // `_inFlight` is the value from the last update, so a difference means that items have set off
    // or arrived since.
    if (_incoming->Amount(Item()) != _inFlight) UpdateAmount(true);
    const int64_t secondsLeft = _items->Get(PackKind::Unlimited, Item()).Value;
    // `_isUnlimited` must change before `UpdateAmount` runs below. When the period ends, `show`
    // may then write again and replaces the time with the number.
    const bool wasUnlimited = std::exchange(_isUnlimited, secondsLeft > 0);
    if (_isUnlimited != wasUnlimited) {
        SetStateSprite(_isUnlimited ? "unlimited" : "");
        UpdateAmount(false);
    }
    if (_isUnlimited && _amount) {
        _counting.Kill();
        _amount->Text = Time::WidgetFormat(secondsLeft);
    }
}

/// Updates the amount once the transaction's items have arrived. Transactions without this item are ignored, since an
/// update would count items that are still flying.
Task<> ItemAmountView::OnTransactionComplete(std::shared_ptr<const Transaction> transaction) {
    if (!Contains(transaction->Packs, Item(), &Pack::Reference)) co_return;
    co_await transaction->Context->GetAnimationSource(Item());
    UpdateAmount(true);
}

// ---- A pack --------------------------------------------------------------------------------------------------------

void ItemPackView::Setup(const Pack& pack) {
    // The result needs no check, since `Take` accepts every `Pack`.
    Take(pack);
    Refresh();
}

// The pointer form of `std::any_cast` returns null for another type instead of throwing, so both
// model types can be tried in turn. A model of any other type leaves the view unchanged.
bool ItemPackView::Take(const std::any& model) {
    const auto* item = std::any_cast<RewardItem>(&model);
    const Pack* pack = item ? &item->Pack : std::any_cast<Pack>(&model);
    if (!pack) return false;
    Model = *pack;
    _look = !item ? NameOf(pack->Kind) : item->IsExtended() ? "RewardItemExtended" : "RewardItem";
    return true;
}

Task<> ItemPackView::OnInitialize(CancelToken) {
    Refresh();
    return Done();
}

void ItemPackView::Refresh() {
    if (_container) _container->SetState(_look);
    const bool isKnown = IsReferenceExist(Model.Reference);
    if (_icon) _icon->SetEnabled(isKnown);
    if (_icon && isKnown)
        ShowIcon(Model.Reference.Load()->GetSpriteData(Model.Kind == PackKind::Unlimited ? "unlimited" : _spriteID));
    ShowAmount();
}

void ItemPackView::Inject(ILocalizationManager* texts) {
    // The manager is optional. Without it, the view works but isn't told to localize its text
    // again.
    if (texts) _language = texts->AddLocalizable(*this);
}

void ItemPackView::ShowAmount() {
    // The format comes from the template, so it can't be checked at compile time, and a malformed
    // one throws here. "+{}" turns 50 into "+50".
    if (_amount) _amount->Text = fmt::format(fmt::runtime(_amountFormat), Amount());
}

void ItemPackView::ShowIcon(const SpriteData& data) {
    if (!data.Sprite) return;
    Transform& transform = _icon->GetTransform();
    _icon->sprite = data.Sprite;
    // The template's size is saved before the first icon with a native size replaces it, because
    // the view may later show an ordinary icon. If the template has 100 x 100 and a native icon
    // makes it 160 x 120, the next ordinary icon gets 100 x 100 again.
    if (data.NativeSize && !_iconSize) _iconSize = transform.Size();
    if (_iconSize) transform.SetSize(data.NativeSize ? _icon->NaturalSize() : *_iconSize);
    // A scale of 0 keeps the current scale.
    if (data.Scale != 0) transform.SetLocalScale(data.Scale);
}

// A format set in the template also applies to unlimited packs, which otherwise show a duration.
std::string ItemPackView::Amount() const {
    if (!_format && Model.Kind == PackKind::Unlimited) return Time::WidgetFormat(Model.Value);
    return FormatPack(Model, _format.value_or(Format::DigitGrouping));
}

void ItemPackView::Trigger(const char* name) {
    if (_animator) _animator->SetTrigger(name);
}

// ---- A list of packs -----------------------------------------------------------------------------------------------

std::string PackListView::ElementFor(const std::any& model) const {
    // A reward item's own view comes before the overrides, and these before `Element`.
    const auto* reward = std::any_cast<RewardItem>(&model);
    if (reward && IsReferenceExist(reward->View)) return reward->View.Guid();
    const Pack* pack = reward ? &reward->Pack : std::any_cast<Pack>(&model);
    // The first matching entry counts. If its `View` is empty, later entries for the same item are
    // not tried.
    const auto found = std::ranges::find_if(
        _overrides, [&](const PackViewOverride& entry) { return pack && entry.Item == pack->Reference; });
    return found != _overrides.end() && !found->View.empty() ? found->View : Element;
}

}  // namespace Core
