#include "Core/Widgets/ItemViews/ItemViews.h"

#include <fmt/format.h>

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
    is.Injected<&ItemAmountView::_items, &ItemAmountView::_underway>();
    is.Stored<&ItemAmountView::_amount>("Amount");
    is.Stored<&ItemAmountView::_animationDuration>("AnimationDuration");
    is.On<&ItemAmountView::OnTransactionComplete, &TransactionEvent::Transaction>(TransactionEvent::COMPLETE);
}
DESCRIBE(ItemPackView) {
    is.A<ListViewComponent<Pack>>();
    is.A<ILocalizable>();
    is.InjectedBy<&ItemPackView::Inject>(Optional);
    is.Stored<&ItemPackView::_icon>("Icon");
    is.Stored<&ItemPackView::_amount>("Amount");
    is.Stored<&ItemPackView::_amountFormat>("AmountFormat");
    is.Stored<&ItemPackView::_animator>("Animator");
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
    const auto item = IsReferenceExist(_item) ? _item.Load() : nullptr;
    if (_icon) {
        const auto* changing = dynamic_cast<const VolatileItem*>(item.get());
        _icon->SetEnabled(item != nullptr);
        if (item)
            _icon->sprite =
                changing && !_state.empty() ? changing->GetStateSprite(_state) : item->GetSpriteData(_state).sprite;
    }
    if (_name && item) _name->UpdateKey(item->Name);
}

// ---- What the player has -------------------------------------------------------------------------------------------

void ItemAmountView::UpdateAmount(bool animate) {
    if (!_amount) return;
    _count.Kill();
    const auto show = [this](int64_t amount) {
        _shown = amount;
        _amount->Text = FormatDigitGrouping(amount);
    };
    _awaited = _underway->Amount(Item());
    const int64_t amount = std::max<int64_t>(_items->Amount(Item()) - _awaited, 0);
    const auto* group = Owner().GetInParents<CanvasGroup>();
    const bool isSeen = !group || group->Alpha > 0;
    if (animate && isSeen && amount != _shown)
        _count = Change<int64_t>(*this, _shown, amount, _animationDuration, show).Ease(Ease::OutCubic);
    else
        show(amount);
}

void ItemAmountView::OnUpdate() {
    if (_underway->Amount(Item()) != _awaited) UpdateAmount(true);
    const int64_t left = _items->Get(PackKind::Unlimited, Item()).Value;
    const bool wasUnlimited = std::exchange(_isUnlimited, left > 0);
    if (_isUnlimited != wasUnlimited) {
        SetStateSprite(_isUnlimited ? "unlimited" : "");
        UpdateAmount(false);
    }
    if (_isUnlimited && _amount) {
        _count.Kill();
        _amount->Text = Time::WidgetFormat(left);
    }
}

Task<> ItemAmountView::OnTransactionComplete(std::shared_ptr<const Transaction> transaction) {
    co_await transaction->Context->GetAnimationSource(Item());
    UpdateAmount(true);
}

// ---- A pack --------------------------------------------------------------------------------------------------------

void ItemPackView::Setup(const Pack& pack) {
    Model = pack;
    if (_icon && IsReferenceExist(pack.Reference))
        _icon->sprite =
            pack.Reference.Load()->GetSpriteData(pack.Kind == PackKind::Unlimited ? "unlimited" : "").sprite;
    ShowAmount();
}

void ItemPackView::Inject(ILocalizationManager* texts) {
    if (texts) _language = texts->AddLocalizable(*this);
}

void ItemPackView::ShowAmount() {
    if (_amount) _amount->Text = fmt::format(fmt::runtime(_amountFormat), FormatPack(Model, Format::DigitGrouping));
}

Task<> ItemPackView::OnInitialize(CancelToken) {
    Setup(Model);
    return Done();
}

void ItemPackView::Trigger(const char* name) {
    if (_animator) _animator->SetTrigger(name);
}

}  // namespace Core
