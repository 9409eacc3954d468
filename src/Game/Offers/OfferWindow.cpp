/*
 * Shows offers as a window with products and as a widget that opens it. The window creates one
 * view per available product, gives each a handler that leads to `OfferModel::Purchase`, and hides
 * after a successful purchase. Window and widget both read the remaining time from the shared
 * offer model. The product views show their prices again when the purchase system reports that it
 * is ready.
 */
#include "Game/Offers/OfferWindow.h"

#include <algorithm>
#include <array>

namespace Game {

DESCRIBE(OfferProductView) {
    is.A<ListViewComponent<OfferProduct>>();
    is.Injected<&OfferProductView::_purchases, &OfferProductView::_items>();
    is.On<&OfferProductView::ShowPrice>(PurchaseEvent::READY);
    // `_others`, `_price` and `_buy` are used without a test and must be set, as must `_sale`
    // wherever `_badge` is. The other parts may be left out of a layout.
    is.Stored<&OfferProductView::_first>("First");
    is.Stored<&OfferProductView::_coins>("Coins");
    is.Stored<&OfferProductView::_others>("Others");
    is.Stored<&OfferProductView::_gift>("Gift");
    is.Stored<&OfferProductView::_price>("Price");
    is.Stored<&OfferProductView::_before>("Before");
    is.Stored<&OfferProductView::_fakePrice>("FakePrice");
    is.Stored<&OfferProductView::_badge>("Badge");
    is.Stored<&OfferProductView::_sale>("Sale");
    is.Stored<&OfferProductView::_buy>("Buy");
}
DESCRIBE(OfferWindowModel) { is.A<WindowModel>(); }
DESCRIBE(OfferWindow) {
    is.A<Window<OfferWindowModel>>();
    is.Stored<&OfferWindow::_products>("Products");
    is.Stored<&OfferWindow::_timer>("Timer");
}
DESCRIBE(ContextOfferWindow) { is.A<OfferWindow>(); }
DESCRIBE(OfferWidgetModel) { is.A<UIModuleInjection>(); }
DESCRIBE(OfferWidget) {
    is.A<UIModule<OfferWidgetModel>>();
    is.Stored<&OfferWidget::_timer>("Timer");
    is.Stored<&OfferWidget::_face>("Face");
    is.Stored<&OfferWidget::_button>("Button");
}

// ---- A product -----------------------------------------------------------------------------------------------------

static std::shared_ptr<const Sprite> HeapOfCoins(int64_t amount) {
    constexpr std::array<int64_t, 5> Heaps{600, 2000, 3000, 6000, 10000};
    // Counts the limits that `amount` has reached, plus one: 599 gives 1, 600 gives 2, 2500 gives
    // 3, and 10000 or more gives 6. Pictures numbered 1 to 6 must therefore exist.
    const auto heap = std::ranges::upper_bound(Heaps, amount) - Heaps.begin() + 1;
    return Current<Assets>().Load<const Sprite>("art/icons/coins-" + std::to_string(heap));
}

Task<> OfferProductView::OnInitialize(CancelToken token) {
    constexpr size_t MinForGift = 4;
    Packs packs = Model->Reward().AllPacks();
    if (_first && !packs.empty()) {
        _first->Setup(packs.front());
        if (_coins && packs.front().Reference == _items->Hard) _coins->sprite = HeapOfCoins(packs.front().Value);
        // Removed only after its last use above, so that it is not shown again among the others.
        packs.erase(packs.begin());
    }
    // Counts what is left after the first pack: with `_first`, five packs leave four and show the
    // gift, while four leave three and are listed singly.
    if (_gift) _gift->SetActive(packs.size() >= MinForGift);
    if (_gift && packs.size() >= MinForGift) packs.clear();
    // `Handler` is read at the click, because the window sets it only after the views have been
    // spawned.
    _buy->OnClick = [this] { return Handler ? Handler(Model) : Done(); };
    ShowPrice();
    co_await _others->Spawn(packs, std::move(token));
}

void OfferProductView::SetLook(size_t number) {
    // Looks repeat in turn: with three states, the product numbered 3 gets state 0. The container
    // must have at least one state.
    if (auto* look = Owner().Get<StateViewContainer>()) look->SetState(look->States()[number % look->States().size()]);
}

void OfferProductView::ShowPrice() {
    // The event for ready prices can call this at a time when the view has no model.
    if (!Model) return;
    // Stays 0 for products that are free or paid with items, which hides `_before` and the badge.
    int discount = 0;
    if (const auto* product = Model->ForMoney()) {
        discount = product->Discount;
        _price->UpdateText(_purchases->GetPrice(*product));
        if (_fakePrice) _fakePrice->Text = _purchases->GetFakePrice(*product);
    } else if (const Packs* price = Model->ForItems(); price && !price->empty()) {
        _price->UpdateText(FormatPack(price->front(), Format::ShortLiteral));
    } else {
        _price->UpdateKey("common.free");
    }
    if (_before) _before->SetActive(discount > 0);
    if (!_badge) return;
    _badge->SetActive(discount > 0);
    _sale->UpdateParameters({discount});
}

// ---- The window ----------------------------------------------------------------------------------------------------

Task<> OfferWindow::ShowInitiation(CancelToken token) {
    const std::shared_ptr<OfferModel> offer = Model()->Offer;
    // The function holds its own pointer to the offer, so the offer lives as long as the timer
    // asks it.
    if (_timer) _timer->Countdown([offer] { return offer->Countdown(); });
    // Awaited before the base class shows the window, so that the products and the final height
    // are in place by then.
    if (_products) co_await SpawnProducts(token);
    co_await WindowView::ShowInitiation(std::move(token));
}

Task<> OfferWindow::SpawnProducts(CancelToken token) {
    co_await _products->Spawn(Model()->Offer->AvailableProducts(), std::move(token));
    for (size_t number = 0; auto* view : _products->ActiveInstances<OfferProductView>()) {
        view->Handler = [this](std::shared_ptr<OfferProduct> product) { return Purchase(std::move(product)); };
        view->SetLook(number++);
    }
    // Must follow the spawning, as it adds up the heights of the views.
    FitProducts();
}

/// Reduces the height of the window by the unused space for products.
void OfferWindow::FitProducts() {
    Transform& window = GetTransform();
    // Remembered once, so that a repeated call starts from the full height and not from a reduced
    // one.
    if (!_fullHeight) _fullHeight = window.Size().y;
    float unused = _products->Owner().GetTransform().Size().y;
    for (const auto* view : _products->ActiveInstances()) unused -= view->GetTransform().Size().y;
    // With a full height of 900, an area of 600 and three views of 150, 150 is unused and the
    // window becomes 750 high. If the views need more than the area, the height stays full.
    window.SetSize({window.Size().x, *_fullHeight - std::max(unused, 0.0f)});
}

Task<> OfferWindow::Purchase(std::shared_ptr<OfferProduct> product) {
    // Keeps the offer alive while the purchase is awaited.
    const std::shared_ptr<OfferModel> offer = Model()->Offer;
    const OfferPurchase purchase = co_await offer->Purchase(std::move(product), Model()->Source);
    // After any other result the window stays open, so the player can choose again.
    if (purchase.Result == OfferPurchase::Success) co_await Hide();
}

void ContextOfferWindow::Refuse() {
    // The offer ends before the window starts to hide, so the refusal does not depend on the
    // hiding being completed.
    Model()->Offer->Fulfill(OfferStatus::Failure, Model()->Source);
    Hide().Forget();
}

// ---- The widget ----------------------------------------------------------------------------------------------------

Task<> OfferWidget::OnInitialize(CancelToken) {
    _button->OnClick = [this] { Offer().Display("Widget"); };
    if (_timer) _timer->Countdown([offer = Injection()->Offer] { return offer->Countdown(); });
    // Sets the face at once instead of waiting for the next update.
    OnUpdate();
    return Done();
}

void OfferWidget::OnUpdate() {
    // The time is 0 until the offer is first displayed, so the widget calls for attention until
    // then.
    const bool isNew = Offer().Record().DisplayTimestamp() == 0;
    _face->Show(isNew ? "calls" : "running");
}

/// Sorts widgets by priority. Of equal ones, that of the newest offer is first.
class OfferWidgetSorter final : public Component, public IModuleSorter {
    DESCRIBED(OfferWidgetSorter)
    bool IsBefore(const ModuleView& one, const ModuleView& other) const override {
        const auto time = [](const ModuleView& module) {
            const auto* widget = dynamic_cast<const OfferWidget*>(&module);
            return widget ? widget->Timestamp() : 0;
        };
        // The lower `Order` comes first. The time is negated to put later ones first: of 200 and
        // 100, -200 is the smaller. Modules that are not offer widgets have the time 0 and come
        // after offers of equal order.
        return std::pair(one.Order, -time(one)) < std::pair(other.Order, -time(other));
    }
};
DESCRIBE(OfferWidgetSorter) {
    is.A<Component>();
    is.A<IModuleSorter>();
}

}  // namespace Game
