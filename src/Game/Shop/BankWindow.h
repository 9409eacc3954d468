#pragma once

#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/ScrollView.h"
#include "Game/Shop/BankManager.h"

namespace Game {

/// One line: what it has, and for how much.
class BankItemView : public ListViewComponent<BankItemModel> {
    DESCRIBED(BankItemView)
public:
    std::shared_ptr<const BankWindowModel> Bank;
    bool IsWanted() const { return _checker->Check(Model->Item->VisibilityRequirements); }

protected:
    Task<> OnInitialize(CancelToken token) override;

private:
    void ShowPrice();

    Link<LocalizationModule> _title;
    Link<Image> _icon;
    Link<StateViewContainer> _sale;
    Link<LocalizationModule> _saleValue;
    Link<ListView> _packs;
    Link<LocalizationModule> _price;
    Link<ClickHandler> _buy;
    BankManager* _bank = nullptr;
    RequirementChecker* _checker = nullptr;
};

/// All lines of one kind.
class BankItemContainer final : public Component {
    DESCRIBED(BankItemContainer)
public:
    Task<> Spawn(std::shared_ptr<const BankWindowModel> bank, CancelToken token);
    float ComeIn(float after) const;  ///< returns when the next lines may

private:
    void UpdateItemsVisibility();
    BankItemType _type = BankItemType::Bundle;
    Link<ListView> _list;
    std::vector<BankItemView*> _lines;  // also those that are hidden meanwhile
    RequirementChecker* _checker = nullptr;
};

class BankWindow final : public Window<BankWindowModel> {
    DESCRIBED(BankWindow)
    Task<> OnInitialize() override;
    Task<> ShowInitiation(CancelToken token) override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnVeilClick() override {}

    std::vector<Link<BankItemContainer>> _containers;  // in the order in which they come in
    Link<ScrollView> _street;
    Link<StateViewContainer> _look;
};

}  // namespace Game
