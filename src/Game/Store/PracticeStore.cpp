/*
 * Simulates a store: products come from a config, and payments go into a ledger file. Initialize
 * has to run first, because it loads the ledger and lets Fetch fill _products, where Sell looks up
 * what is bought. A sale runs from Charge through the saved ledger to Deliver, which raises
 * OnPaid. A payment stays open until Acknowledge marks it, and open ones are reported again after
 * the next Initialize.
 */
#include "Game/Store/PracticeStore.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Game {

DESCRIBE(PracticeProduct) {
    is.Stored<&PracticeProduct::StoreID>("StoreID");
    is.Stored<&PracticeProduct::Title>("Title");
    is.Stored<&PracticeProduct::Price>("Price");
}
DESCRIBE(PracticeStoreConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/practice-store"});
    is.Stored<&PracticeStoreConfig::Products>("Products");
}
DESCRIBE(PracticePayment) {
    is.Stored<&PracticePayment::ID>("ID");
    is.Stored<&PracticePayment::StoreID>("StoreID");
    is.Stored<&PracticePayment::IsAcknowledged>("IsAcknowledged");
}
DESCRIBE(PracticeStore) {
    is.A<IPlatformStore>();
    is.Injected<&PracticeStore::_config, &PracticeStore::_windows>();
}

/// Binds the practice store if the platform has no store.
class PracticeStoreInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(PracticeStoreInstaller)
    void InstallBindings(Container& container) override {
        // Sees only what is bound so far, so a platform's store has to be bound before this runs.
        if (!container.TryResolve<IPlatformStore>()) container.Bind<PracticeStore>().Eagerly();
    }
};
DESCRIBE(PracticeStoreInstaller) { is.A<IProjectInstaller>(); }

// ---- Products ------------------------------------------------------------------------------------------------------

Task<std::string> PracticeStore::Initialize(std::vector<std::string> storeIDs) {
    try {
        if (const auto text = Persistence::Load(LEDGER_FILE)) Json::Read(*text, _ledger);
    } catch (const JsonException& error) {
        Log::Error("[PracticeStore] The ledger can't be read: {}", error.what());
        // Drops entries that were read before the error. The file is renamed so that the next
        // SaveLedger does not overwrite it.
        _ledger.clear();
        Persistence::RenameBroken(LEDGER_FILE);
    }
    // The result is ignored: missing products do not make Initialize fail, and the caller notices
    // them with Find.
    co_await Fetch(std::move(storeIDs));
    DeliverUnacknowledged().Forget();
    co_return "";
}

// Returns an empty text if all products are available, otherwise the missing IDs. If only "b" of
// "a" and "b" is missing, that is "ProductUnavailable - b".
Task<std::string> PracticeStore::Fetch(std::vector<std::string> storeIDs) {
    co_await NextFrame();
    std::string missing;
    for (const std::string& storeID : storeIDs) {
        const auto product = std::ranges::find(_config->Products, storeID, &PracticeProduct::StoreID);
        const bool isAvailable = product != _config->Products.end() && !Missing.contains(storeID);
        if (!isAvailable) missing += " " + storeID;
        if (isAvailable && !Find(storeID))
            _products.push_back({storeID, product->Price, fmt::format("${:.2f}", product->Price), "USD"});
    }
    co_return missing.empty() ? "" : "ProductUnavailable -" + missing;
}

// The pointer leads into _products and may dangle once Fetch adds a product. Charge gets a copy,
// which stays valid while it waits.
const StoreProduct* PracticeStore::Find(const std::string& storeID) const {
    const auto found = std::ranges::find(_products, storeID, &StoreProduct::StoreID);
    return found == _products.end() ? nullptr : &*found;
}

// ---- Payments ------------------------------------------------------------------------------------------------------

Task<> PracticeStore::Sell(std::string storeID) {
    const StoreProduct* product = Find(storeID);
    const auto failure = product ? co_await Charge(*product) : PurchaseFailureReason::ProductUnavailable;
    if (failure) {
        OnFailed(storeID, *failure, "");
        co_return;
    }
    // A copy, because listeners of OnPaid may call Acknowledge or Buy, and a growing ledger can
    // move its entries.
    const PracticePayment payment = _ledger.emplace_back(Current<Chance>().NewGuid(), storeID);
    if (!SaveLedger()) {  // a payment that cannot be saved is declined
        _ledger.pop_back();
        OnFailed(storeID, PurchaseFailureReason::PaymentDeclined, "The payment can't be saved");
        co_return;
    }
    // DeliversLater skips the loop, so the payment stays open until DeliverUnacknowledged reports
    // it. With two Deliveries, the same ID is reported twice.
    for (int delivery = 0; delivery < Deliveries && !DeliversLater; ++delivery) Deliver(payment);
}

/// Returns nothing if the player has paid, otherwise the reason why not.
Task<std::optional<PurchaseFailureReason>> PracticeStore::Charge(StoreProduct product) {
    constexpr double Timeout = 60;
    // A Delay of 90 ends after 60 seconds with Unknown, even if Declines is set. Exactly 60 is
    // still in time.
    const bool isTooSlow = Delay > Timeout;
    const double delay = std::min(Delay, Timeout);
    if (!AsksPlayer) {
        co_await Engine::Delay(delay);
        if (isTooSlow) co_return PurchaseFailureReason::Unknown;
        if (Declines) co_return PurchaseFailureReason::PaymentDeclined;
        co_return std::nullopt;
    }
    const auto title = std::ranges::find(_config->Products, product.StoreID, &PracticeProduct::StoreID)->Title;
    const auto sheet = _windows->ShowInstant(std::make_shared<PracticeStoreModel>(title, product.PriceString));
    const Finally close([&] { _windows->Hide(*sheet); });
    // Reported if the player leaves before trying to pay. After a failed try, "Not now" reports
    // that failure instead, and PurchaseManager removes a purchase only if it was cancelled.
    auto reason = PurchaseFailureReason::UserCancelled;
    while (co_await sheet->Wait()) {
        sheet->OnState("waiting");
        co_await Engine::Delay(delay);
        // Declines is read again after each wait, so a tester can switch it off and the next try
        // succeeds.
        if (!isTooSlow && !Declines) co_return std::nullopt;
        reason = isTooSlow ? PurchaseFailureReason::Unknown : PurchaseFailureReason::PaymentDeclined;
        sheet->AskAgain();
        sheet->OnState("failed");
    }
    co_return reason;
}

// The receipt is JSON nested as text: a reader has to parse it, then its Payload, then the "json"
// text in that to reach the purchase token.
void PracticeStore::Deliver(const PracticePayment& payment) {
    const JsonTree token{{"json", Json::ToText({{"productId", payment.StoreID}, {"purchaseToken", payment.ID}})}};
    const JsonTree receipt{{"Store", "Practice"}, {"TransactionID", payment.ID}, {"Payload", Json::ToText(token)}};
    OnPaid({payment.ID, payment.StoreID, Json::ToText(receipt)});
}

/// Reports payments that the game had not acknowledged when it ended.
Task<> PracticeStore::DeliverUnacknowledged() {
    co_await Frames(2);
    // Loops over a copy, because a listener may add payments to the ledger meanwhile.
    for (const PracticePayment& payment : std::vector(_ledger)) {
        if (!payment.IsAcknowledged) Deliver(payment);
    }
}

// Unknown IDs are ignored. They do occur, since PurchaseManager::TestInventoryPurchase makes up
// its own.
void PracticeStore::Acknowledge(const std::string& transactionID) {
    const auto payment = std::ranges::find(_ledger, transactionID, &PracticePayment::ID);
    if (payment == _ledger.end()) return;
    payment->IsAcknowledged = true;
    SaveLedger();
}

bool PracticeStore::SaveLedger() const { return Persistence::Save(LEDGER_FILE, Json::Serialize(_ledger)); }

// ---- The payment sheet ---------------------------------------------------------------------------------------------

DESCRIBE(PracticeStoreModel) { is.A<QuestionModel<bool>>(); }
DESCRIBE(PracticeStoreSheet) {
    is.A<Window<PracticeStoreModel>>();
    is.Stored<&PracticeStoreSheet::_title>("Title");
    is.Stored<&PracticeStoreSheet::_price>("Price");
    is.Stored<&PracticeStoreSheet::_buy>("Buy");
    is.Stored<&PracticeStoreSheet::_later>("Later");
}

Task<> PracticeStoreSheet::OnInitialize() {
    _look = Owner().Get<StateViewContainer>();
    _look->SetState("offer");
    _state = Model()->OnState.Listen([this](const std::string& state) { _look->SetState(state); });
    _title->UpdateKey(Model()->Title);
    _price->Text = Model()->Price;
    _buy->OnClick = [this] { Model()->Give(true); };
    _later->OnClick = [this] { Model()->Give(false); };
    return WindowView::OnInitialize();
}

// Answers like the "Not now" button, so that Charge does not keep waiting.
void PracticeStoreSheet::OnBackButton() { Model()->Give(false); }

}  // namespace Game
