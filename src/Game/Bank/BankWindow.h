#pragma once

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/ScrollView.h"
#include "Game/Bank/BankManager.h"

namespace Game {

/// Shows a bank item with its contents and its price.
class BankItemView : public ListViewComponent<BankItemModel> {
    DESCRIBED(BankItemView)
public:
    std::shared_ptr<BankWindowModel> Bank;
    void UpdateVisibility();  ///< plays an animation if the item appears

protected:
    Task<> OnInitialize(CancelToken token) override;

private:
    void ShowPrice();

    Link<LocalizationModule> _title;
    Link<Image> _icon;
    Link<SceneObject> _sale;  // contains a badge for each `BankSale`
    Link<LocalizationModule> _saleValue;
    Link<ListView> _packs;
    Link<LocalizationModule> _price;
    Link<ClickHandler> _buy;
    BankManager* _bank = nullptr;
    RequirementChecker* _checker = nullptr;
};

/// Shows all bank items of one type.
class BankItemContainer final : public Component {
    DESCRIBED(BankItemContainer)
public:
    Task<> Spawn(std::shared_ptr<BankWindowModel> bank, CancelToken token);
    float AppearOneByOne(float delay) const;  ///< returns the delay for the next container, in seconds
    bool Sells(const ItemReference& item) const;
    void UpdateItemsVisibility();

private:
    BankItemType _type = BankItemType::Bundle;
    Link<ListView> _list;
    std::vector<BankItemView*> _views;  // including hidden ones
    RequirementChecker* _checker = nullptr;
};

class BankWindow final : public Window<BankWindowModel> {
    DESCRIBED(BankWindow)
    Task<> OnInitialize() override;
    Task<> ShowInitiation(CancelToken token) override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnVeilClick() override {}
    void ScrollToNeededItem(float seconds);
    void ScrollTo(const SceneObject& section, float seconds);
    void UpdateItemsVisibility();

    std::vector<Link<BankItemContainer>> _containers;  // in the order in which they appear
    Link<ScrollView> _scrollView;
    Link<StateViewContainer> _look;
    Handle _neededItemChange;
};

}  // namespace Game
