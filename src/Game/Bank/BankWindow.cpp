/*
 * Displays an open bank as a row of sections, each of which spawns views for the models of its
 * item type. While the window opens, `ShowInitiation` spawns the items of all sections, then
 * `ShowCompletion` scrolls to the needed item and lets the items appear one by one. Afterwards,
 * purchases and item changes reach the window, which passes them through the sections to the
 * views, where the requirements are checked again. A click on a view's button hands its model and
 * the bank to `BankManager::Purchase`.
 */
#include "Game/Bank/BankWindow.h"

#include <algorithm>

#include "Core/Screens/UI/ClickHandler.h"
#include "Engine/Graphics/Layout.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

DESCRIBE(BankItemView) {
    is.A<ListViewComponent<BankItemModel>>();
    is.Injected<&BankItemView::_bank, &BankItemView::_checker>();
    // The price text set by `OnInitialize` may be outdated when this event arrives, so the model
    // is asked again.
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
    // Item changes matter as well as purchases, because the requirements that decide about
    // visibility may depend on what the player owns.
    is.On<&BankWindow::UpdateItemsVisibility>(ItemEvent::CHANGE);
    is.Stored<&BankWindow::_containers>("Containers");
    is.Stored<&BankWindow::_scrollView>("Street");
    is.Stored<&BankWindow::_look>("Look");
}

// ---- One item ------------------------------------------------------------------------------------------------------

Task<> BankItemView::OnInitialize(CancelToken token) {
    const BankItem& item = *Model->Item;
    Packs packs;
    // Hidden rewards are left out of both the title and the list of packs, though they remain part
    // of the model's reward.
    for (const RewardItem& reward : Model->Reward.Items) {
        if (!reward.Hidden) packs.push_back(reward.Pack);
    }
    // A configured title comes first. Without one, the first visible pack provides it: for 100
    // coins and 3 keys, the title is made from the 100 coins. With neither, the title stays as it
    // is.
    if (!item.Title.Key.empty())
        _title->UpdateKey(item.Title);
    else if (!packs.empty())
        _title->UpdateText(FormatPack(packs.front(), Format::DigitGrouping));
    if (_icon) {
        const bool hasIcon = Current<Assets>().Has<Sprite>(item.Icon);  // a server may name one of a later version
        _icon->Owner().SetActive(hasIcon);
        if (hasIcon) _icon->sprite = Current<Assets>().Load<const Sprite>(item.Icon);
    }
    if (_sale) {
        for (const auto& [flag, name] : NamesOf<BankSale>) {
            // Badges are found by the name of their flag, and a view may lack some of them. As
            // each flag is checked on its own, several badges can show at once.
            if (SceneObject* badge = _sale->Find(name)) badge->SetActive(HasOption(item.Sale, flag));
        }
    }
    if (_saleValue && Model->SaleValue > 0) _saleValue->UpdateParameters({Model->SaleValue});
    // `Bank` is read at the click and not here, because `BankItemContainer::Spawn` sets it only
    // after the views were spawned.
    _buy->OnClick = [this] { return _bank->Purchase(Bank, Model); };
    ShowPrice();
    if (_packs) co_await _packs->Spawn(packs, std::move(token));
}

void BankItemView::ShowPrice() {
    // An event can also trigger this, so it does not rely on a model being set.
    if (Model && Model->Price) _price->UpdateText(Model->Price());
}

void BankItemView::UpdateVisibility() {
    constexpr float Seconds = 0.25f;
    // Has to be read before `SetActive`, as only an item that changes from hidden to visible
    // should grow. One that was visible before keeps its scale.
    const bool wasActive = Owner().IsActive();
    Owner().SetActive(_checker->Check(Model->Item->VisibilityRequirements));
    if (wasActive || !Owner().IsActive()) return;
    GetTransform().SetLocalScale(0);
    const Tween growth = ScaleTo(GetTransform(), 1, Seconds).Ease(Ease::OutBack);
    // Releasing the handle completes the animation, so that the item does not remain at a scale
    // between 0 and 1.
    Keep(Handle([growth] { growth.Finish(); }));
}

// ---- All items of a type -------------------------------------------------------------------------------------------

Task<> BankItemContainer::Spawn(std::shared_ptr<BankWindowModel> bank, CancelToken token) {
    std::vector<std::shared_ptr<BankItemModel>> models;
    // Only items whose requirements are met now get a view. Later updates hide or show the views
    // spawned here.
    std::ranges::copy_if(bank->Items, std::back_inserter(models), [this](const auto& model) {
        return model->Item->Type == _type && _checker->Check(model->Item->VisibilityRequirements);
    });
    Owner().SetActive(!models.empty());
    co_await _list->Spawn(models, std::move(token), [this](const std::shared_ptr<BankItemModel>& model) {
        // An item may name a view of its own; if there is no such asset, the default element of
        // the list is used.
        return Current<Assets>().Has(model->Item->View) ? model->Item->View : _list->Element;
    });
    // Collected right after spawning, before an update can hide any of them. The list returns only
    // active instances, so asking it later would miss the hidden views.
    _views = _list->ActiveInstances<BankItemView>();
    for (BankItemView* view : _views) view->Bank = bank;
}

float BankItemContainer::AppearOneByOne(float delay) const {
    constexpr float Interval = 0.06f;
    if (!Owner().IsActive()) return delay;
    _list->AppearOneByOne(delay, Interval);
    return delay + Interval * static_cast<float>(_list->ActiveInstances().size());
}

void BankItemContainer::UpdateItemsVisibility() {
    Owner().SetActive(true);  // otherwise none of its items would count as active
    for (BankItemView* view : _views) view->UpdateVisibility();
    Owner().SetActive(std::ranges::any_of(_views, [](const auto* view) { return view->Owner().IsActive(); }));
}

/// Whether one of the visible bank items consists of this item alone.
bool BankItemContainer::Sells(const ItemReference& item) const {
    return Owner().IsActive() && std::ranges::any_of(_views, [&](const BankItemView* view) {
               const Packs packs = view->Model->Reward.AllPacks();
               // Compares the kind of item and not the amount, so a pack of 500 coins matches a
               // need for coins, while coins together with a booster do not.
               return packs.size() == 1 && packs.front().Reference == item;
           });
}

// ---- The window ----------------------------------------------------------------------------------------------------

/// As a place at home, the bank is drawn beneath everything else around the street.
Task<> BankWindow::OnInitialize() {
    _look->SetState(Model()->IsPlace ? "place" : "window");
    if (Settings().Close) Settings().Close->Owner().SetActive(HasOption(Model()->Option, BankOption::ShowClose));
    if (Model()->IsPlace) Owner().SetAsFirstSibling();
    // The handle is a member, so the listener, which uses `this`, does not outlive the window.
    _neededItemChange = Model()->OnNeededItemChanged.Listen([this] { ScrollToNeededItem(0.4f); });
    return WindowView::OnInitialize();
}

Task<> BankWindow::ShowInitiation(CancelToken token) {
    const auto bank = std::static_pointer_cast<BankWindowModel>(GetModel());
    // Waits for each section in turn, so all items exist before the base class continues. Each
    // section gets a copy of the token, which is moved only at its last use.
    for (const auto& container : _containers) co_await container->Spawn(bank, token);
    co_await WindowView::ShowInitiation(std::move(token));
}

Task<> BankWindow::ShowCompletion(CancelToken token) {
    // Needs the spawned views, since `Sells` looks into them. With zero seconds, the position is
    // reached before the items start to appear.
    ScrollToNeededItem(0);
    float delay = 0.1f;
    for (const auto& container : _containers) delay = container->AppearOneByOne(delay);
    co_await WindowView::ShowCompletion(std::move(token));
}

/// Scrolls to the section that sells the needed item, or else to the first visible one. Positions are only valid after
/// the layouts of active objects were updated.
void BankWindow::ScrollToNeededItem(float seconds) {
    Current<Layouts>().Run();
    auto section =
        std::ranges::find_if(_containers, [&](const auto& container) { return container->Sells(Model()->NeededItem); });
    if (section == _containers.end())
        section =
            std::ranges::find_if(_containers, [](const auto& container) { return container->Owner().IsActive(); });
    if (section != _containers.end()) ScrollTo((*section)->Owner(), seconds);
}

/// Updates all sections from here, because empty ones are hidden and receive no events themselves. While the window is
/// still opening, they have no items yet.
void BankWindow::UpdateItemsVisibility() {
    if (!IsActive()) return;
    for (const auto& container : _containers) container->UpdateItemsVisibility();
}

/// Scrolls until a section is in the middle. Adds up positions within the content only, because the window itself may
/// still be scaled down to nothing.
void BankWindow::ScrollTo(const SceneObject& section, float seconds) {
    const Transform& content = _scrollView->Content->GetTransform();
    // Starts with the middle of the section in its own coordinates. Each step of the loop adds the
    // position within the next parent, up to but not including the content.
    float middle = section.GetTransform().LocalRect().Center().x;
    for (const SceneObject* part = &section; part != _scrollView->Content.Get(); part = part->Parent())
        middle += part->GetTransform().LocalPosition().x;
    const float visibleWidth = _scrollView->GetTransform().Size().x;
    const float hiddenWidth = content.Size().x - visibleWidth;
    // If everything fits, there is nothing to scroll, and the division below would have no valid
    // divisor.
    if (hiddenWidth <= 0) return;
    // For a content 3000 wide that starts at 0, a visible width of 1000 and a middle at 1200, 1200
    // - 0 - 500 = 700 are hidden on the left. Of the 2000 hidden in total, this gives 0.35. A
    // middle at 300 would give -0.1, which is clamped to 0, so the first section rests at the
    // edge.
    const float hiddenOnTheLeft = middle - content.LocalRect().min.x - visibleWidth / 2;
    const float target = std::clamp(hiddenOnTheLeft / hiddenWidth, 0.0f, 1.0f);
    // Ends a movement that is still going on, which would otherwise compete with the new one for
    // the position.
    _scrollView->Stop();
    const Tween scrolling = Change(*this, _scrollView->Position().x, target, seconds,
                                   [this](float x) { _scrollView->SetPosition({x, 1}); });
    if (seconds == 0) scrolling.Finish();
}

}  // namespace Game
