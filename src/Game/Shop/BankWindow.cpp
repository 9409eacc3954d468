/*
 * Builds the bank's view from the window's model and keeps it up to date while it is open. The
 * window has its containers spawn one after the other, and each takes the lines of its own type
 * whose requirements are met. When the window is up, the containers come in by turns, each handing
 * the next its starting time. Purchases and item changes make a container check its lines again,
 * and a tap on a line goes to BankManager.
 */
#include "Game/Shop/BankWindow.h"

#include <algorithm>

#include "Core/Screens/UI/ClickHandler.h"
#include "Engine/Graphics/Layout.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

DESCRIBE(BankItemView) {
    is.A<ListViewComponent<BankItemModel>>();
    is.Injected<&BankItemView::_bank, &BankItemView::_checker>();
    // Writes the price again once purchases are ready, as Price gives the text for the moment in
    // which it is called.
    is.On<&BankItemView::ShowPrice>(PurchaseEvent::READY);
    is.Stored<&BankItemView::_title>("Title");
    is.Stored<&BankItemView::_icon>("Icon");
    is.Stored<&BankItemView::_sale>("Sale");
    is.Stored<&BankItemView::_saleValue>("SaleValue");
    is.Stored<&BankItemView::_packs>("Packs");
    is.Stored<&BankItemView::_price>("Price");
    is.Stored<&BankItemView::_buy>("Buy");
}
DESCRIBE(BankItemContainer) {
    is.A<Component>();
    is.Injected<&BankItemContainer::_checker>();
    is.On<&BankItemContainer::UpdateItemsVisibility>(BankEvent::PURCHASED);
    is.On<&BankItemContainer::UpdateItemsVisibility>(ItemEvent::CHANGE);
    is.Stored<&BankItemContainer::_type>("Type");
    is.Stored<&BankItemContainer::_list>("List");
}
DESCRIBE(BankWindow) {
    is.A<Window<BankWindowModel>>();
    is.Stored<&BankWindow::_containers>("Containers");
    is.Stored<&BankWindow::_street>("Street");
    is.Stored<&BankWindow::_look>("Look");
}

// ---- A line --------------------------------------------------------------------------------------------------------

Task<> BankItemView::OnInitialize(CancelToken token) {
    const BankItem& item = *Model->Item;
    Packs packs;
    for (const RewardItem& reward : Model->Reward.Items) {
        // Hidden rewards appear neither in the title nor among the packs.
        if (!reward.Hidden) packs.push_back(reward.Pack);
    }
    // A title from the configuration comes first, then the first visible pack. With neither, the
    // template's text stays.
    if (!item.Title.Key.empty())
        _title->UpdateKey(item.Title);
    else if (!packs.empty())
        _title->UpdateText(FormatPack(packs.front(), Format::DigitGrouping));
    if (_icon && !item.Icon.empty()) _icon->sprite = Current<Assets>().Load<const Sprite>(item.Icon);
    if (_sale) _sale->SetState(EnumToText(item.Sale));
    if (_saleValue && Model->SaleValue > 0) _saleValue->UpdateParameters({Model->SaleValue});
    // Bank is read at the tap and not here, because the container fills it in only after spawning
    // the line.
    _buy->OnClick = [this] { return _bank->Purchase(Bank, Model); };
    ShowPrice();
    if (_packs) co_await _packs->Spawn(packs, std::move(token));
}

void BankItemView::ShowPrice() {
    // The event can arrive before the line has its model.
    if (Model && Model->Price) _price->UpdateText(Model->Price());
}

// ---- The lines of a kind -------------------------------------------------------------------------------------------

Task<> BankItemContainer::Spawn(std::shared_ptr<const BankWindowModel> bank, CancelToken token) {
    std::vector<std::shared_ptr<BankItemModel>> lines;
    std::ranges::copy_if(bank->Items, std::back_inserter(lines), [this](const auto& line) {
        return line->Item->Type == _type && _checker->Check(line->Item->VisibilityRequirements);
    });
    Owner().SetActive(!lines.empty());
    co_await _list->Spawn(lines, std::move(token), [this](const std::shared_ptr<BankItemModel>& line) {
        // A line without its own View uses the list's usual element.
        return line->Item->View.empty() ? _list->Element : line->Item->View;
    });
    // Remembered now, because lines hidden later would no longer be among the active ones and
    // could not be brought back.
    _lines = _list->ActiveInstances<BankItemView>();
    for (BankItemView* line : _lines) line->Bank = bank;
}

float BankItemContainer::ComeIn(float after) const {
    constexpr float Interval = 0.06f;
    // A hidden container takes no time, so the next one starts without a gap.
    if (!Owner().IsActive()) return after;
    _list->ComeIn(after, Interval);
    // Starting at 0.1 with three lines, the next container may start at 0.1 + 0.06 * 3 = 0.28.
    return after + Interval * static_cast<float>(_list->ActiveInstances().size());
}

void BankItemContainer::UpdateItemsVisibility() {
    // Covers only the lines that Spawn made. The container itself hides when none of them is
    // wanted, and returns with the first that is.
    for (const BankItemView* line : _lines) line->Owner().SetActive(line->IsWanted());
    Owner().SetActive(std::ranges::any_of(_lines, &BankItemView::IsWanted));
}

// ---- The window ----------------------------------------------------------------------------------------------------

/// At home it lies beneath what surrounds the street.
Task<> BankWindow::OnInitialize() {
    _look->SetState(Model()->IsPlace ? "place" : "window");
    if (Model()->IsPlace) Owner().SetAsFirstSibling();
    return WindowView::OnInitialize();
}

Task<> BankWindow::ShowInitiation(CancelToken token) {
    const auto bank = std::static_pointer_cast<const BankWindowModel>(GetModel());
    // Waits for all lines before the window starts to show, so that it doesn't appear half filled.
    for (const auto& container : _containers) co_await container->Spawn(bank, token);
    co_await WindowView::ShowInitiation(std::move(token));
}

/// Only what is active has a layout, by which one finds the cabinet with the coins.
Task<> BankWindow::ShowCompletion(CancelToken token) {
    Current<Layouts>().Run();
    // 1 scrolls to the far end of the street, for a player who came for coins; 0 stays at its
    // beginning.
    _street->SetPosition({Model()->WantsCoins ? 1.0f : 0.0f, 1});
    float after = 0.1f;
    for (const auto& container : _containers) after = container->ComeIn(after);
    co_await WindowView::ShowCompletion(std::move(token));
}

}  // namespace Game
