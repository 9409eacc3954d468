#pragma once

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/UIModules/UIModuleInjector.h"
#include "Core/Widgets/Components/Timer.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Home/WidgetFace.h"
#include "Game/Items/GameItems.h"
#include "Game/Offers/OfferModel.h"

namespace Game {

// ---- A product -----------------------------------------------------------------------------------------------------

/// Shows the contents and the price of a product.
class OfferProductView final : public ListViewComponent<OfferProduct> {
    DESCRIBED(OfferProductView)
public:
    using Buyer = std::function<Task<>(std::shared_ptr<OfferProduct>)>;
    Buyer Handler;
    void SetLook(size_t number);  ///< selects the colour, which differs between neighbours

private:
    Task<> OnInitialize(CancelToken token) override;
    void ShowPrice();

    Link<ItemPackView> _first;  // the first pack, shown larger; not in every template
    Link<Image> _coins;         // a heap of coins instead of the first pack's icon
    Link<ListView> _others;
    Link<SceneObject> _gift;  // replaces the others if there are many
    Link<LocalizationModule> _price;
    Link<SceneObject> _before;  // shows the price before the discount, struck out
    Link<Label> _fakePrice;     // that price
    Link<SceneObject> _badge;
    Link<LocalizationModule> _sale;
    Link<ClickHandler> _buy;
    PurchaseManager* _purchases = nullptr;
    GameItemConfig* _items = nullptr;
};

// ---- The window ----------------------------------------------------------------------------------------------------

class OfferWindowModel final : public WindowModel {
    DESCRIBED(OfferWindowModel)
public:
    OfferWindowModel(std::shared_ptr<OfferModel> offer, std::string source)
        : WindowModel(offer->Visual().Window), Offer(std::move(offer)), Source(std::move(source)) {}
    const std::shared_ptr<OfferModel> Offer;
    const std::string Source;  ///< why it opens, for analytics
};

/// Shows and sells the products of an offer.
class OfferWindow : public Window<OfferWindowModel> {
    DESCRIBED(OfferWindow)
protected:
    Task<> ShowInitiation(CancelToken token) override;
    virtual Task<> Purchase(std::shared_ptr<OfferProduct> product);

    virtual Task<> SpawnProducts(CancelToken token);
    Link<ListView> _products;

private:
    void FitProducts();
    Link<Timer> _timer;
    std::optional<float> _fullHeight;  // with the maximum number of products
};

/// The window of an offer for an occasion. Closing it declines the offer.
class ContextOfferWindow final : public OfferWindow {
    DESCRIBED(ContextOfferWindow)
    void OnBackButton() override { Refuse(); }
    void OnVeilClick() override { Refuse(); }
    void OnCloseClick() override { Refuse(); }
    void Refuse();
};

// ---- The widget ----------------------------------------------------------------------------------------------------

class OfferWidgetModel final : public UIModuleInjection {
    DESCRIBED(OfferWidgetModel)
public:
    explicit OfferWidgetModel(std::shared_ptr<OfferModel> offer)
        : UIModuleInjection(offer->Visual().Widget, offer->Visual().RootID.empty() ? "offers" : offer->Visual().RootID,
                            offer->ID(), -offer->Visual().Priority),
          Offer(std::move(offer)) {}
    const std::shared_ptr<OfferModel> Offer;
};

/// Reminds the player of an offer, and opens its window.
class OfferWidget : public UIModule<OfferWidgetModel> {
    DESCRIBED(OfferWidget)
public:
    int64_t Timestamp() const { return Offer().Record().ProduceTimestamp(); }

protected:
    Task<> OnInitialize(CancelToken token) override;
    void OnUpdate() override;
    OfferModel& Offer() const { return *Injection()->Offer; }
    Link<WidgetFace> _face;

private:
    Link<Timer> _timer;
    Link<ClickHandler> _button;
};

}  // namespace Game
