#include "Core/Screens/UIModules/UIModuleInjector.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/Offers/OfferManager.h"
#include "Game/Offers/OfferWindow.h"

namespace Game {

/// Adds the widgets of offers to a window that has slots for them.
class OfferWidgetInjector final : public UIModuleInjector {
    DESCRIBED(OfferWidgetInjector)
    void OnEnabled() override {
        for (auto& widget : _offers->GetWidgets()) Place(std::move(widget)).Forget();
    }
    void OnProduce(const OfferEvent& event) { Place(event.Offer->GetWidget()).Forget(); }
    void OnFinish(const OfferEvent& event) {
        if (event.Offer->Visual().Widget.empty()) return;
        const OfferWidgetModel widget(event.Offer);
        Reject(widget);
        _dispatcher->Dispatch(WidgetEvent(WidgetEvent::REJECT, widget.InstanceID));
    }
    Task<> Place(std::shared_ptr<UIModuleInjection> widget) {
        if (widget && co_await Inject(widget))
            _dispatcher->Dispatch(WidgetEvent(WidgetEvent::INJECT, widget->InstanceID));
    }
    OfferManager* _offers = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};
DESCRIBE(OfferWidgetInjector) {
    is.A<UIModuleInjector>();
    is.Injected<&OfferWidgetInjector::_offers, &OfferWidgetInjector::_dispatcher>();
    is.On<&OfferWidgetInjector::OnProduce>(OfferEvent::PRODUCE);
    is.On<&OfferWidgetInjector::OnFinish>(OfferEvent::FULFILL);
    is.On<&OfferWidgetInjector::OnFinish>(OfferEvent::DESTROY);
}

/// Offers help to players who have run out of space on a hard level, while the window asks whether to continue.
class HardLevelHelp final : public Object, public ILossHelp {
    DESCRIBED(HardLevelHelp)
    Handle Offer() override {
        const auto offer = _offers->TryProduce(OfferContext::HardLevelLose);
        if (!offer) return {};
        return Handle([offer] { offer->Fulfill(OfferStatus::Failure, "level_lose"); });
    }
    OfferManager* _offers = nullptr;
};
DESCRIBE(HardLevelHelp) {
    is.A<ILossHelp>();
    is.Marked(Service{});
    is.Injected<&HardLevelHelp::_offers>();
}

/// A widget that sells its product directly, without a window. It disappears after the purchase.
class HardLevelOfferWidget final : public UIModule<OfferWidgetModel> {
    DESCRIBED(HardLevelOfferWidget)
    static constexpr const char* Source = "OutOfSpaceWindow";

    Task<> OnInitialize(CancelToken token) override {
        Injection()->Offer->TrackDisplay(Source);
        co_await _product->Spawn(Injection()->Offer->AvailableProducts(), std::move(token));
        for (auto* view : _product->ActiveInstances<OfferProductView>())
            view->Handler = [offer = Injection()->Offer](std::shared_ptr<OfferProduct> product) {
                return Sell(offer, std::move(product));
            };
    }

    /// Sells a product. Input is blocked for a second afterwards, so that a player who keeps tapping does not press
    /// what is below the widget. The widget may already be destroyed then, since it disappears once everything is sold.
    static Task<> Sell(std::shared_ptr<OfferModel> offer, std::shared_ptr<OfferProduct> product) {
        const OfferPurchase purchase = co_await offer->Purchase(std::move(product), Source);
        if (purchase.Result != OfferPurchase::Success) co_return;
        co_await purchase.Collected;
        const Handle blocker = EventSystemContainer::Block("offer");
        co_await Delay(1);
    }
    Link<ListView> _product;
};
DESCRIBE(HardLevelOfferWidget) {
    is.A<UIModule<OfferWidgetModel>>();
    is.Stored<&HardLevelOfferWidget::_product>("Product");
}

}  // namespace Game
