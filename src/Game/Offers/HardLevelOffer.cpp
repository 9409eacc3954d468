#include "Core/Screens/UIModules/UIModuleInjector.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/Offers/OfferManager.h"
#include "Game/Offers/OfferWindow.h"

namespace Game {

/// Brings the widgets of offers into a window that has room for them.
class OfferWidgetInjector final : public UIModuleInjector {
    DESCRIBED(OfferWidgetInjector)
    void OnEnabled() override {
        for (auto& widget : _offers->GetWidgets()) Inject(std::move(widget)).Forget();
    }
    void OnFinish(const OfferEvent& event) { Reject(OfferWidgetModel(event.Offer)); }
    OfferManager* _offers = nullptr;
};
DESCRIBE(OfferWidgetInjector) {
    is.A<UIModuleInjector>();
    is.Injected<&OfferWidgetInjector::_offers>();
    is.On<&OfferWidgetInjector::OnFinish>(OfferEvent::FULFILL);
    is.On<&OfferWidgetInjector::OnFinish>(OfferEvent::DESTROY);
}

/// First aid for who has no space left on a hard level, as long as the window asks whether to go on.
class HardLevelHelp final : public Object, public ILossHelp {
    DESCRIBED(HardLevelHelp)
    Handle Offer() override {
        std::shared_ptr<OfferModel> offer;
        if (!_offers->TryProduce(OfferContext::HardLevelLose, offer) || !offer) return {};
        return Handle([offer] { offer->Fulfill(OfferStatus::Failure, "level_lose"); });
    }
    OfferManager* _offers = nullptr;
};
DESCRIBE(HardLevelHelp) {
    is.A<ILossHelp>();
    is.Marked(Service{});
    is.Injected<&HardLevelHelp::_offers>();
}

/// Has no window of its own, but sells by itself. It leaves as soon as it has.
class HardLevelOfferWidget final : public UIModule<OfferWidgetModel> {
    DESCRIBED(HardLevelOfferWidget)
    Task<> OnInitialize(CancelToken token) override {
        co_await _product->Spawn(Injection()->Offer->AvailableProducts(), std::move(token));
        for (auto* view : _product->ActiveInstances<OfferProductView>())
            view->Handler = [this](std::shared_ptr<OfferProduct> product) { return Purchase(std::move(product)); };
    }
    Task<> Purchase(std::shared_ptr<OfferProduct> product) {
        co_await Injection()->Offer->Purchase(std::move(product), "OutOfSpaceWindow");
    }
    Link<ListView> _product;
};
DESCRIBE(HardLevelOfferWidget) {
    is.A<UIModule<OfferWidgetModel>>();
    is.Stored<&HardLevelOfferWidget::_product>("Product");
}

}  // namespace Game
