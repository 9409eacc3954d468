/*
 * Adds coins to an offer for won levels, shows the amount on a widget and in a window, and sells
 * the offer's product once the maximum is reached. A win event makes the model raise the stored
 * amount and remember the transaction; the widget's update notices it and starts the flight, and
 * the first coin to land clears it. Until then the widget subtracts the unseen coins, while the
 * window shows the whole amount. Opening the window on a full piggy bank sets the flag that ends
 * the widget's call for attention. After a successful purchase the window plays the crack
 * animation and hides.
 */
#include "Game/Offers/PiggyBank.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/TextExtensions.h"
#include "Core/Screens/Flies/FlySystem.h"
#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Game/Levels/LevelTracker.h"
#include "Game/Offers/OfferWindow.h"

namespace Game {

// Both the model, before it displays the purchase, and the window, before it hides, wait this
// long.
static constexpr double CrackTime = 0.8;  // seconds from the swing of the mallet until the coins are shown

// The amount and the seen flag live in the record's data, but the latest win only in this object.
// A new model therefore starts with no unseen coins.
class PiggyBankOfferModel final : public OfferModel {
    DESCRIBED(PiggyBankOfferModel)
public:
    using OfferModel::OfferModel;
    int MaxCoins() const { return dynamic_cast<const PiggyBankOfferConfig&>(Config()).MaxPiggyBankAmount; }
    int CollectedCoins() const { return Data().CollectedCoins(); }
    // An amount above the configured maximum also counts as full, and Progress caps it at 1.
    bool IsFull() const { return CollectedCoins() >= MaxCoins(); }
    // With 150 of 1000 coins collected and 50 unseen, this gives 100 / 1000 = 0.1. Without the
    // casts, integer division would give 0 until the bank is full.
    float Progress(int unseen = 0) const {
        return std::min(static_cast<float>(CollectedCoins() - unseen) / static_cast<float>(MaxCoins()), 1.0f);
    }
    bool IsSeenFull() const { return IsFull() && Data().IsSeenFull(); }
    void SetSeenFull() const { Data().SetSeenFull(); }
    std::string Figures(int unseen = 0) const {
        return ToNumberGroups(CollectedCoins() - unseen) + "/" + ToNumberGroups(MaxCoins());
    }

    /// The coins of the latest win, until the player has seen them fall into the piggy bank.
    std::optional<Transaction> LastTransaction;

    /// Returns the number of collected coins that have not fallen in on the screen yet.
    int UnseenCoins() const { return LastTransaction ? std::max(CollectedCoins() - _seenCoins, 0) : 0; }

private:
    PiggyBankOfferData& Data() const { return Record().GetData<PiggyBankOfferData>(); }
    void AddCoinsForWin();
    void Track(const std::string& event, const Parameters& parameters) const override;
    Task<> DisplayPurchase(OfferPurchase purchase) const override;
    GameItemConfig* _items = nullptr;
    // The amount on show before the unseen wins. Has a meaning only while LastTransaction is set.
    int _seenCoins = 0;
};

DESCRIBE(PiggyBankOfferConfig) {
    is.A<OfferConfig>();
    is.Stored<&PiggyBankOfferConfig::MaxPiggyBankAmount>("MaxPiggyBankAmount");
    is.Stored<&PiggyBankOfferConfig::WinIncrementAmount>("WinIncrementAmount");
}
DESCRIBE(PiggyBankOfferData) {
    is.A<OfferData>();
    is.Marked(Polymorph{});
    is.Stored<&PiggyBankOfferData::_collectedCoins>("CollectedCoins");
    is.Stored<&PiggyBankOfferData::_isSeenFull>("IsSeenFull");
}
DESCRIBE(PiggyBankOfferModel) {
    is.A<OfferModel>();
    is.MadeFrom<const OfferConfig*, std::shared_ptr<OfferRecord>, std::shared_ptr<const OfferParams>>();
    // This subscription is what feeds the piggy bank; nothing here calls AddCoinsForWin directly.
    is.On<&PiggyBankOfferModel::AddCoinsForWin>(LevelEvent::WIN);
    is.Injected<&PiggyBankOfferModel::_items>();
}

std::shared_ptr<OfferModel> PiggyBankOfferConfig::MakeModel(Container& container, std::shared_ptr<OfferRecord> record,
                                                            std::shared_ptr<const OfferParams> params) const {
    return container.Make<PiggyBankOfferModel>(static_cast<const OfferConfig*>(this), std::move(record),
                                               std::move(params));
}

void PiggyBankOfferModel::AddCoinsForWin() {
    if (!IsFull()) {
        const int coins = dynamic_cast<const PiggyBankOfferConfig&>(Config()).WinIncrementAmount;
        // Must precede the new transaction and amount, since UnseenCoins depends on both. Unseen
        // wins add up: at 150 coins with 50 unseen, this stays 100, and a further win of 50 leaves
        // 100 unseen.
        _seenCoins = CollectedCoins() - UnseenCoins();
        LastTransaction.emplace(Packs{ConsumablePack(_items->Hard, coins)}, TransactionSource::LEVEL_COMPLETE);
        // Caps the last win: 980 + 50 becomes 1000, so only 20 coins count as unseen.
        Data().SetCollectedCoins(std::min(CollectedCoins() + coins, MaxCoins()));
        Track("piggy_bank_collect", {{"source", "level_win"}, {"payload", LastTransaction->Payload}});
    }
    // Checked again after adding, so the win that fills the bank sends both events, and wins after
    // that only this one.
    if (IsFull()) Track("piggy_bank_full", {});
}

/// Sends an additional event of the piggy bank before most of the common offer events.
void PiggyBankOfferModel::Track(const std::string& event, const Parameters& parameters) const {
    // Maps a common event to the one sent in addition. Common events not listed here go out once,
    // unchanged.
    static const std::map<std::string, std::string> Own{{"offer_produce", "piggy_bank_produce"},
                                                        {"offer_display", "piggy_bank_display"},
                                                        {"offer_purchase_success", "piggy_bank_purchase"},
                                                        {"offer_fulfill", "piggy_bank_fulfill"}};
    const auto own = Own.find(event);
    const bool isOwn = event.starts_with("piggy_bank");
    if (isOwn || own != Own.end()) {
        Parameters all = parameters;
        // For these two, the additional event carries only the balance; the common event below
        // keeps its parameters.
        if (event == "offer_produce" || event == "offer_fulfill") all = {};
        // The qualified call skips this override, which would otherwise call itself endlessly for
        // the piggy bank events.
        OfferModel::Track(isOwn ? event : own->second, all.Merge("piggy_balance", CollectedCoins()));
    }
    if (!isOwn) OfferModel::Track(event, parameters);
}

/// Shows the coins after the animation in which the piggy bank is cracked.
Task<> PiggyBankOfferModel::DisplayPurchase(OfferPurchase purchase) const {
    co_await Delay(CrackTime);
    co_await OfferModel::DisplayPurchase(std::move(purchase));
}

// ---- Display -------------------------------------------------------------------------------------------------------

/// Shows how the coins of a win fall in. A full piggy bank asks for attention until the player has opened its window.
class PiggyBankOfferWidget final : public OfferWidget {
    DESCRIBED(PiggyBankOfferWidget)
    void OnUpdate() override;
    PiggyBankOfferModel& Piggy() const { return dynamic_cast<PiggyBankOfferModel&>(Offer()); }
    bool IsSeen() const;
    Task<> LetCoinsFly();

    Link<Label> _coinsText;
    Link<Animator> _animator;
    Link<SceneObject> _coinsEndPoint;
    FlySystem* _flies = nullptr;
    SwarmsConfig* _swarms = nullptr;
    WindowManager* _windows = nullptr;
    // Covers the delay and all flights, so that later updates do not start a second swarm for the
    // same win.
    bool _isAnimating = false;
};
DESCRIBE(PiggyBankOfferWidget) {
    is.A<OfferWidget>();
    is.Injected<&PiggyBankOfferWidget::_flies, &PiggyBankOfferWidget::_swarms, &PiggyBankOfferWidget::_windows>();
    is.Stored<&PiggyBankOfferWidget::_coinsText>("CoinsText");
    is.Stored<&PiggyBankOfferWidget::_animator>("Animator");
    is.Stored<&PiggyBankOfferWidget::_coinsEndPoint>("CoinsEndPoint");
}

void PiggyBankOfferWidget::OnUpdate() {
    const PiggyBankOfferModel& piggy = Piggy();
    const int unseen = piggy.UnseenCoins();
    const bool isFull = piggy.IsFull() && unseen == 0;
    // The order of the cases matters: a bank that was seen full is also full, so "done" is tested
    // first. While the filling coins are unseen, isFull is false and the face stays "running".
    _face->Show(piggy.IsSeenFull() ? "done" : isFull ? "calls" : "running", piggy.Progress(unseen));
    _coinsText->Text = piggy.Figures(unseen);
    // The transaction waits here until the widget is visible, so a win made elsewhere is animated
    // later.
    if (piggy.LastTransaction && !_isAnimating && IsSeen()) LetCoinsFly().Forget();
}

// A widget without a HUD above it only needs that no window is showing.
bool PiggyBankOfferWidget::IsSeen() const {
    const auto* hud = Owner().GetInParents<HUD>();
    return (!hud || hud->HUDVisibility() == 0) && !_windows->IsShowing();
}

Task<> PiggyBankOfferWidget::LetCoinsFly() {
    _isAnimating = true;
    // Resets the flag on each way out, including the early return and exceptions, so that a later
    // update can try again.
    const Finally end([this] { _isAnimating = false; });
    co_await Delay(0.8);  // gives the player time to look around
    // The delay may have changed both conditions, for example by opening a window. The transaction
    // then stays for the next attempt.
    if (!IsSeen() || !Piggy().LastTransaction) co_return;
    const Pack coins = Piggy().LastTransaction->Packs.front();
    const FlyProjectile& coin = *_swarms->GetFlyProjectile("piggy-coin");
    AnimationData fly{.Projectile = coin.Projectile,
                      .SwarmConfig = coin.SwarmConfig,
                      .Source = *_flies->FlightCanvas(),
                      .Target = *_coinsEndPoint};  // without an item, so that no counter reacts
    // All flights start before the first is awaited, so they overlap. The index of the animation
    // data doubles as the loop counter and gives each coin its own number.
    std::vector<Task<>> flies;
    for (const int count = _swarms->GetItem(coins.Reference).GetLimit(coins.Value); fly.Index < count; ++fly.Index)
        flies.push_back(_flies->Play(fly));
    for (const Task<>& flight : flies) {
        co_await flight;
        // The first landing makes UnseenCoins return 0, so the next update shows the full amount.
        // For the other coins this changes nothing.
        Piggy().LastTransaction.reset();
        _animator->SetTrigger("React");
    }
    if (Piggy().IsFull()) PlayAudio("audio/pig-full");
}

class PiggyBankOfferWindow final : public OfferWindow {
    DESCRIBED(PiggyBankOfferWindow)
    Task<> OnInitialize() override;
    void ShowPrice();
    Task<> Collect();
    Task<> Purchase(std::shared_ptr<OfferProduct> product) override;
    // Takes the first available product, or null if there is none; ShowPrice and Collect both
    // handle null.
    std::shared_ptr<OfferProduct> Product() const {
        const auto products = Model()->Offer->AvailableProducts();
        return products.empty() ? nullptr : products.front();
    }

    Link<StateViewContainer> _look;
    Link<Label> _coinsText;
    Link<ProgressBar> _bar;
    Link<SceneObject> _coins;  // rise with the amount
    Link<Animator> _scene;
    Link<LocalizationModule> _price;
    Link<ClickHandler> _collect;
    PurchaseManager* _purchases = nullptr;
};
DESCRIBE(PiggyBankOfferWindow) {
    is.A<OfferWindow>();
    is.Injected<&PiggyBankOfferWindow::_purchases>();
    is.On<&PiggyBankOfferWindow::ShowPrice>(PurchaseEvent::READY);
    is.Stored<&PiggyBankOfferWindow::_look>("Look");
    is.Stored<&PiggyBankOfferWindow::_coinsText>("CoinsText");
    is.Stored<&PiggyBankOfferWindow::_bar>("Bar");
    is.Stored<&PiggyBankOfferWindow::_coins>("Coins");
    is.Stored<&PiggyBankOfferWindow::_scene>("Scene");
    is.Stored<&PiggyBankOfferWindow::_price>("Price");
    is.Stored<&PiggyBankOfferWindow::_collect>("Collect");
}

Task<> PiggyBankOfferWindow::OnInitialize() {
    constexpr float Height = 260;
    _scene->Rebind();
    const auto& piggy = dynamic_cast<const PiggyBankOfferModel&>(*Model()->Offer);
    // Makes the widget switch from "calls" to "done".
    if (piggy.IsFull()) piggy.SetSeenFull();
    _look->SetState(piggy.IsFull() ? "full" : "filling");
    _coinsText->Text = piggy.Figures();
    _bar->SetValue(piggy.Progress());
    // Moves the heap linearly: at half the maximum it stands at 130 of 260.
    _coins->GetTransform().SetAnchoredPosition({0, Height * piggy.Progress()});
    // The button stays disabled until the bank is full, so Collect cannot be started from it
    // earlier.
    _collect->Owner().Get<Button>()->IsInteractable = piggy.IsFull();
    _collect->OnClick = [this] { return Collect(); };
    ShowPrice();
    return OfferWindow::OnInitialize();
}

// Runs at initialization and again when purchases become ready, so it must cope with a missing
// model. Without a product for money the label stays as it is.
void PiggyBankOfferWindow::ShowPrice() {
    const auto product = Model() ? Product() : nullptr;
    if (!product || !product->ForMoney()) return;
    const std::string price = _purchases->GetPrice(*product->ForMoney());
    // A full bank shows the price inside a translated text, one still filling only the bare price.
    if (dynamic_cast<const PiggyBankOfferModel&>(*Model()->Offer).IsFull())
        _price->UpdateKey({"piggy.buy", {price}});
    else
        _price->UpdateText(price);
}

/// Buys the piggy bank. Closes the window if there is no product, or if the purchase throws, so that it does not stay
/// open without a function.
Task<> PiggyBankOfferWindow::Collect() {
    try {
        // Awaiting inside the try block lets the handlers below see exceptions of the purchase.
        // The return skips the Hide below, because Purchase hides the window itself on success.
        if (auto product = Product()) co_return co_await Purchase(std::move(product));
    } catch (const Canceled&) { throw; } catch (const std::exception&) {
        Log::Error("Failed to purchase piggy bank offer: {}", Log::Describe(std::current_exception()));
    }
    // Stands after the handlers because co_await is not allowed inside a catch block. Cancellation
    // is rethrown and never gets here.
    co_await Hide();
}

Task<> PiggyBankOfferWindow::Purchase(std::shared_ptr<OfferProduct> product) {
    // This copy keeps the offer alive while the purchase is pending, whatever happens to the
    // window's model.
    const std::shared_ptr<OfferModel> offer = Model()->Offer;
    const OfferPurchase purchase = co_await offer->Purchase(std::move(product), Model()->Source);
    // Any other result leaves the window open, so the player can try again.
    if (purchase.Result != OfferPurchase::Success) co_return;
    // Held until the coroutine ends, and so through the animation and the hiding.
    const Handle blocker = EventSystemContainer::Block(ClassName());
    _scene->Play("Crack");
    co_await Delay(CrackTime);
    co_await Hide();
}

}  // namespace Game
