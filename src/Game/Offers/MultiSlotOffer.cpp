/*
 * Shows the products of an offer as a row of slots and advances the row after each purchase.
 * SpawnProducts creates a view per available product, places it and wires its clicks. Purchase
 * then either hides the window or calls MoveToNextProduct. The front of _views stands for the
 * product on sale, so ShowLocks must run again whenever that vector changes. The slots give the
 * positions, and at least two are needed to work out the direction of leaving.
 */
#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Widgets/Animation/AnimatorAsync.h"
#include "Engine/Graphics/Layout.h"
#include "Game/Offers/OfferWindow.h"

namespace Game {

/// A list of rewards that shows two items larger than three.
class MultiSlotOfferRewardList final : public ListView {
    DESCRIBED(MultiSlotOfferRewardList)
    Task<> ShowAll(std::vector<Item> items, CancelToken token) override {
        constexpr float Scale = 1.2f, Spacing = 50;
        const bool isPair = items.size() == 2;
        // Read once, before the first pair overwrites it with 50; a later read could take that 50
        // for the template's own spacing.
        if (!_spacing) _spacing = Owner().Get<StackLayout>()->Spacing;
        co_await ListView::ShowAll(std::move(items), std::move(token));
        // Also sets the scale back to 1, so a view enlarged for a pair does not stay large in a
        // longer list.
        for (const auto* view : ActiveInstances()) view->GetTransform().SetLocalScale(isPair ? Scale : 1);
        Owner().Get<StackLayout>()->Spacing = isPair ? Spacing : *_spacing;
    }
    std::optional<float> _spacing;  // of the template
};
DESCRIBE(MultiSlotOfferRewardList) { is.A<ListView>(); }

/// Shows products in a row. Only the first one can be bought; then the others move up.
class MultiSlotOfferWindow final : public OfferWindow {
    DESCRIBED(MultiSlotOfferWindow)
    Task<> SpawnProducts(CancelToken token) override;
    Task<> Purchase(std::shared_ptr<OfferProduct> product) override;
    Task<> MoveToNextProduct();
    void ShowLocks();
    void ShowGiftTooltip(const OfferProductView& view) const;

    std::vector<Link<SceneObject>> _slots;  // positions of the first products; all others are hidden
    std::string _bonusElement;
    std::vector<Link<OfferProductView>> _views;
    TooltipController* _tooltips = nullptr;
};
DESCRIBE(MultiSlotOfferWindow) {
    is.A<OfferWindow>();
    is.Injected<&MultiSlotOfferWindow::_tooltips>();
    is.Stored<&MultiSlotOfferWindow::_slots>("Slots");
    is.Stored<&MultiSlotOfferWindow::_bonusElement>("BonusElement");
}

Task<> MultiSlotOfferWindow::SpawnProducts(CancelToken token) {
    // ForItems() returns a pointer to the price, which is not null even for an empty price, so
    // free products get the bonus template too.
    const auto templateOf = [this](const std::shared_ptr<OfferProduct>& product) {
        return product->ForItems() ? _bonusElement : _products->Element;
    };
    co_await _products->Spawn(Model()->Offer->AvailableProducts(), std::move(token), templateOf);
    _views.clear();
    for (auto* view : _products->ActiveInstances<OfferProductView>()) {
        // The size of _views is the index of the current view, as it is appended last. With 3
        // slots, views 0 to 4 get slots 0, 1, 2, 2, 2, so the hidden ones wait at the last
        // position.
        const size_t slot = std::min(_views.size(), _slots.size() - 1);
        view->GetTransform().SetLocalPosition(_slots[slot]->GetTransform().LocalPosition());
        view->Handler = [this](std::shared_ptr<OfferProduct> product) { return Purchase(std::move(product)); };
        view->Owner().Find("Locked")->Get<ClickHandler>()->OnClick = [this, view] {
            _tooltips->Show(TooltipModel::CreateTextTooltip({.Target = &view->Owner()}, "mso.popup.lock"));
        };
        view->Owner().Find("Present")->Get<ClickHandler>()->OnClick = [this, view] { ShowGiftTooltip(*view); };
        _views.emplace_back(view);
    }
    ShowLocks();
}

void MultiSlotOfferWindow::ShowLocks() {
    for (size_t number = 0; const auto& view : _views) {
        view->Owner().Get<StateViewContainer>()->SetState(number == 0 ? "open" : "locked");
        view->Owner().SetActive(number++ < _slots.size());
    }
}

void MultiSlotOfferWindow::ShowGiftTooltip(const OfferProductView& view) const {
    _tooltips->Show(
        TooltipModel::CreatePackTooltip({.Target = view.Owner().Find("Present")}, view.Model->Reward().AllPacks()));
}

/// Keeps the window open until everything has been bought, even if the time runs out meanwhile. The player may have
/// paid for a product only to get the free one behind it.
Task<> MultiSlotOfferWindow::Purchase(std::shared_ptr<OfferProduct> product) {
    const std::shared_ptr<OfferModel> offer = Model()->Offer;
    const OfferPurchase purchase = co_await offer->Purchase(std::move(product), Model()->Source);
    if (purchase.Result != OfferPurchase::Success) co_return;
    co_await purchase.Collected;
    // The bought view is still in _views here, so a size of 1 means that nothing is left to move
    // up.
    const bool isLast = offer->IsPurchased() || _views.size() == 1;
    co_await (isLast ? Hide() : MoveToNextProduct());
}

Task<> MultiSlotOfferWindow::MoveToNextProduct() {
    constexpr float Leaving = 0.4f, Moving = 0.7f, Distance = 600, Timeout = 3;
    // Copied before the erase, which destroys the element. Relies on the front view being the
    // bought one, the one that ShowLocks sets to "open".
    const Link<OfferProductView> bought = _views.front();
    _views.erase(_views.begin());
    Transform& transform = bought->GetTransform();
    // Points from the second slot to the first. With slots at x = -300 and 0 it is -300, so the
    // view leaves 600 to the left, away from the row.
    const float direction = _slots[0]->GetTransform().LocalPosition().x - _slots[1]->GetTransform().LocalPosition().x;
    MoveLocalXTo(transform, transform.LocalPosition().x + std::copysign(Distance, direction), Leaving)
        .Ease(Ease::InQuad);
    co_await Delay(Leaving);
    bought->Owner().SetActive(false);
    // Five products in 3 slots leave four views, of which the first three move. The third already
    // waits at the last slot and stays hidden until ShowLocks.
    for (size_t slot = 0; slot < std::min(_views.size(), _slots.size()); ++slot)
        MoveLocalTo(_views[slot]->GetTransform(), _slots[slot]->GetTransform().LocalPosition(), Moving)
            .Ease(Ease::InOutExpo);
    co_await Delay(Moving);
    const Link<OfferProductView> next = _views.front();
    co_await next->Owner().Get<AnimatorAsync>()->SetTriggerAsync("unlock", "unlock_completed", Timeout);
    // Comes after the unlock animation, as it switches the state to "open" at once.
    ShowLocks();
    // The last slot has a newcomer only if enough views remain: with 3 slots, 4 remaining views
    // reveal the one at index 2, while 2 leave the slot empty.
    if (_views.size() >= _slots.size())
        _views[_slots.size() - 1]->Owner().Get<AnimatorAsync>()->Play("ProductAppearance");
}

}  // namespace Game
