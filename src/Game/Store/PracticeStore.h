#pragma once

#include <set>

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Store/PlatformStore.h"

namespace Game {

/// A product of the practice store.
struct PracticeProduct {
    DESCRIBED_STRUCT(PracticeProduct)
    std::string StoreID;
    LocalizationText Title;
    double Price = 0;  ///< in dollars
};

class PracticeStoreConfig final : public DataAsset {
    DESCRIBED(PracticeStoreConfig)
public:
    std::vector<PracticeProduct> Products;
};

/// A payment. It is saved before the game is notified.
struct PracticePayment {
    DESCRIBED_STRUCT(PracticePayment)
    std::string ID;
    std::string StoreID;
    bool IsAcknowledged = false;
};

/// The store on platforms that have none. It takes no money, but otherwise behaves like a real store. Testers can make
/// it fail.
class PracticeStore final : public Object, public IPlatformStore {
    DESCRIBED(PracticeStore)
public:
    static constexpr const char* LEDGER_FILE = "PracticeStore.json";

    bool AsksPlayer = true;
    bool Declines = false;
    bool DeliversLater = false;     ///< payments are only reported at the next start
    int Deliveries = 1;             ///< how often each payment is reported
    double Delay = 0.7;             ///< seconds that a payment takes
    std::set<std::string> Missing;  ///< IDs of unavailable products

    Task<std::string> Initialize(std::vector<std::string> storeIDs) override;
    Task<std::string> Fetch(std::vector<std::string> storeIDs) override;
    const StoreProduct* Find(const std::string& storeID) const override;
    void Buy(const std::string& storeID) override { Sell(storeID).Forget(); }
    void Acknowledge(const std::string& transactionID) override;

    /// All payments that were ever made.
    const std::vector<PracticePayment>& Payments() const { return _ledger; }

private:
    Task<> Sell(std::string storeID);
    Task<std::optional<PurchaseFailureReason>> Charge(StoreProduct product);
    void Deliver(const PracticePayment& payment);
    Task<> DeliverUnacknowledged();
    bool SaveLedger() const;

    PracticeStoreConfig* _config = nullptr;
    WindowManager* _windows = nullptr;
    std::vector<StoreProduct> _products;
    std::vector<PracticePayment> _ledger;
};

// ---- The payment sheet ---------------------------------------------------------------------------------------------

/// The store's payment sheet above the game, with "Buy" and "Not now".
class PracticeStoreModel final : public QuestionModel<bool> {
    DESCRIBED(PracticeStoreModel)
public:
    PracticeStoreModel(LocalizationText title, std::string price)
        : QuestionModel("store/sheet", false), Title(std::move(title)), Price(std::move(price)) {
        Layer = UILayer::Overlay;
    }
    const LocalizationText Title;
    const std::string Price;

    Signal<const std::string&> OnState;  ///< "offer", "waiting" or "failed"
};

class PracticeStoreSheet final : public Window<PracticeStoreModel> {
    DESCRIBED(PracticeStoreSheet)
    Task<> OnInitialize() override;
    void OnBackButton() override;

    Link<LocalizationModule> _title;
    Link<Label> _price;
    Link<ClickHandler> _buy;
    Link<ClickHandler> _later;  // declines
    StateViewContainer* _look = nullptr;
    Handle _state;
};

}  // namespace Game
