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

/// What one gets, and for how much.
class OfferProductView final : public ListViewComponent<OfferProduct> {
    DESCRIBED(OfferProductView)
public:
    using Buyer = std::function<Task<>(std::shared_ptr<OfferProduct>)>;
    Buyer Handler;
    void SetLook(size_t number);  ///< neighbours have different colours

private:
    Task<> OnInitialize(CancelToken token) override;
    void ShowPrice();

    Link<ItemPackView> _first;  // larger than the others, where the template has room for that
    Link<Image> _coins;         // a heap of them, in place of the one on the first pack
    Link<ListView> _others;
    Link<SceneObject> _gift;  // in place of the others, when they are many
    Link<LocalizationModule> _price;
    Link<SceneObject> _before;  // what it cost, struck out
    Link<Label> _fakePrice;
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
    const std::string Source;  ///< why it opens, for statistics
};

/// Shows what an offer has, and sells it.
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
    std::optional<float> _height;  // with all products it can hold
};

/// Of an offer for an occasion: who closes it doesn't want it.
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

/// Reminds of an offer, and leads to its window.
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
