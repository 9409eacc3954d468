#include "Game/Bank/BankWindow.h"

#include <algorithm>

#include "Core/Screens/UI/ClickHandler.h"
#include "Engine/Graphics/Layout.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

DESCRIBE(BankItemView) {
    is.A<ListViewComponent<BankItemModel>>();
    is.Injected<&BankItemView::_bank, &BankItemView::_checker>();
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
    is.Stored<&BankItemContainer::_type>("Type");
    is.Stored<&BankItemContainer::_list>("List");
}
DESCRIBE(BankWindow) {
    is.A<Window<BankWindowModel>>();
    is.On<&BankWindow::UpdateItemsVisibility>(BankEvent::PURCHASED);
    is.On<&BankWindow::UpdateItemsVisibility>(ItemEvent::CHANGE);
    is.Stored<&BankWindow::_containers>("Containers");
    is.Stored<&BankWindow::_street>("Street");
    is.Stored<&BankWindow::_look>("Look");
}

// ---- One item ------------------------------------------------------------------------------------------------------

Task<> BankItemView::OnInitialize(CancelToken token) {
    const BankItem& item = *Model->Item;
    Packs packs;
    for (const RewardItem& reward : Model->Reward.Items) {
        if (!reward.Hidden) packs.push_back(reward.Pack);
    }
    if (!item.Title.Key.empty())
        _title->UpdateKey(item.Title);
    else if (!packs.empty())
        _title->UpdateText(FormatPack(packs.front(), Format::DigitGrouping));
    if (_icon && !item.Icon.empty()) _icon->sprite = Current<Assets>().Load<const Sprite>(item.Icon);
    if (_sale) {
        for (const auto& [praise, name] : NamesOf<BankSale>) {
            if (SceneObject* badge = _sale->Find(name)) badge->SetActive(HasOption(item.Sale, praise));
        }
    }
    if (_saleValue && Model->SaleValue > 0) _saleValue->UpdateParameters({Model->SaleValue});
    _buy->OnClick = [this] { return _bank->Purchase(Bank, Model); };
    ShowPrice();
    if (_packs) co_await _packs->Spawn(packs, std::move(token));
}

void BankItemView::ShowPrice() {
    if (Model && Model->Price) _price->UpdateText(Model->Price());
}

void BankItemView::UpdateVisibility() {
    constexpr float Seconds = 0.25f;
    const bool wasActive = Owner().IsActive();
    Owner().SetActive(_checker->Check(Model->Item->VisibilityRequirements));
    if (wasActive || !Owner().IsActive()) return;
    GetTransform().SetLocalScale(0);
    const Tween growth = ScaleTo(GetTransform(), 1, Seconds).Ease(Ease::OutBack);
    Keep(Handle([growth] { growth.Finish(); }));
}

// ---- All items of a type -------------------------------------------------------------------------------------------

Task<> BankItemContainer::Spawn(std::shared_ptr<BankWindowModel> bank, CancelToken token) {
    std::vector<std::shared_ptr<BankItemModel>> lines;
    std::ranges::copy_if(bank->Items, std::back_inserter(lines), [this](const auto& line) {
        return line->Item->Type == _type && _checker->Check(line->Item->VisibilityRequirements);
    });
    Owner().SetActive(!lines.empty());
    co_await _list->Spawn(lines, std::move(token), [this](const std::shared_ptr<BankItemModel>& line) {
        return line->Item->View.empty() ? _list->Element : line->Item->View;
    });
    _lines = _list->ActiveInstances<BankItemView>();
    for (BankItemView* line : _lines) line->Bank = bank;
}

float BankItemContainer::AppearOneByOne(float after) const {
    constexpr float Interval = 0.06f;
    if (!Owner().IsActive()) return after;
    _list->AppearOneByOne(after, Interval);
    return after + Interval * static_cast<float>(_list->ActiveInstances().size());
}

void BankItemContainer::UpdateItemsVisibility() {
    Owner().SetActive(true);  // otherwise none of its items would count as active
    for (BankItemView* line : _lines) line->UpdateVisibility();
    Owner().SetActive(std::ranges::any_of(_lines, [](const auto* line) { return line->Owner().IsActive(); }));
}

/// Whether one of the visible bank items consists of this item alone.
bool BankItemContainer::Sells(const ItemReference& item) const {
    return Owner().IsActive() && std::ranges::any_of(_lines, [&](const BankItemView* line) {
               const Packs packs = line->Model->Reward.AllPacks();
               return packs.size() == 1 && packs.front().Reference == item;
           });
}

// ---- The window ----------------------------------------------------------------------------------------------------

/// As a place at home, the bank is drawn beneath everything else around the street.
Task<> BankWindow::OnInitialize() {
    _look->SetState(Model()->IsPlace ? "place" : "window");
    if (Settings().Close) Settings().Close->Owner().SetActive(HasOption(Model()->Option, BankOption::ShowClose));
    if (Model()->IsPlace) Owner().SetAsFirstSibling();
    _wishes = Model()->OnWantedChanged.Listen([this] { ShowWanted(0.4f); });
    return WindowView::OnInitialize();
}

Task<> BankWindow::ShowInitiation(CancelToken token) {
    const auto bank = std::static_pointer_cast<BankWindowModel>(GetModel());
    for (const auto& container : _containers) co_await container->Spawn(bank, token);
    co_await WindowView::ShowInitiation(std::move(token));
}

Task<> BankWindow::ShowCompletion(CancelToken token) {
    ShowWanted(0);
    float after = 0.1f;
    for (const auto& container : _containers) after = container->AppearOneByOne(after);
    co_await WindowView::ShowCompletion(std::move(token));
}

/// Scrolls to the section that sells the wanted item, or else to the first one. Positions are only valid after the
/// layouts of active objects were updated.
void BankWindow::ShowWanted(float seconds) {
    Current<Layouts>().Run();
    auto stall = std::ranges::find_if(_containers, [&](const auto& one) { return one->Sells(Model()->Wanted); });
    if (stall == _containers.end())
        stall = std::ranges::find_if(_containers, [](const auto& one) { return one->Owner().IsActive(); });
    if (stall != _containers.end()) ShowMiddleOf((*stall)->Owner(), seconds);
}

/// Updates all sections from here, because empty ones are hidden and receive no events themselves. While the window is
/// still opening, they have no items yet.
void BankWindow::UpdateItemsVisibility() {
    if (!IsActive()) return;
    for (const auto& container : _containers) container->UpdateItemsVisibility();
}

/// Scrolls the street to the middle of a section. Adds up positions within the street only, because the window itself
/// may still be scaled down to nothing.
void BankWindow::ShowMiddleOf(const SceneObject& stall, float seconds) {
    const Transform& street = _street->Content->GetTransform();
    float middle = stall.GetTransform().LocalRect().Center().x;
    for (const SceneObject* place = &stall; place != _street->Content.Get(); place = place->Parent())
        middle += place->GetTransform().LocalPosition().x;
    const float seen = _street->GetTransform().Size().x;
    const float rest = street.Size().x - seen;
    const float left = middle - street.LocalRect().min.x - seen / 2;
    if (rest <= 0) return;
    _street->Stop();
    const Tween way = Change(*this, _street->Position().x, std::clamp(left / rest, 0.0f, 1.0f), seconds,
                             [this](float x) { _street->SetPosition({x, 1}); });
    if (seconds == 0) way.Finish();
}

}  // namespace Game
