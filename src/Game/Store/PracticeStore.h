#pragma once

#include <set>

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Store/PlatformStore.h"

namespace Game {

/// What the practice store has on its shelves.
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

/// One payment, on disk before anybody hears of it.
struct PracticePayment {
    DESCRIBED_STRUCT(PracticePayment)
    std::string ID;
    std::string StoreID;
    bool IsAcknowledged = false;
};

/// A store that takes no money, for machines without one. It behaves as others do, and as badly as testers want.
class PracticeStore final : public Object, public IPlatformStore, public ICheatProvider {
    DESCRIBED(PracticeStore)
public:
    static constexpr const char* LEDGER_FILE = "PracticeStore.json";

    bool AsksPlayer = true;
    bool Declines = false;
    bool DeliversLater = false;     ///< the money comes with the next start
    int Deliveries = 1;             ///< so often it tells of each payment
    double Delay = 0.7;             ///< seconds until the money has come
    std::set<std::string> Missing;  ///< products that it lacks

    Task<std::string> Initialize(std::vector<std::string> storeIDs) override;
    Task<std::string> Fetch(std::vector<std::string> storeIDs) override;
    const StoreProduct* Find(const std::string& storeID) const override;
    void Buy(const std::string& storeID) override { Sell(storeID).Forget(); }
    void Acknowledge(const std::string& transactionID) override;

    /// Everything that was ever paid.
    const std::vector<PracticePayment>& Payments() const { return _ledger; }

    std::vector<CheatList> Cheats() override;

private:
    Task<> Sell(std::string storeID);
    Task<std::optional<PurchaseFailureReason>> Charge(StoreProduct product);
    void Deliver(const PracticePayment& payment);
    Task<> DeliverOldOnes();
    bool SaveLedger() const;

    PracticeStoreConfig* _config = nullptr;
    WindowManager* _windows = nullptr;
    std::vector<StoreProduct> _products;
    std::vector<PracticePayment> _ledger;
};

// ---- The sheet -----------------------------------------------------------------------------------------------------

/// The store's own sheet, over the game: "Buy" or "Not now".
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
    Link<ClickHandler> _later;
    StateViewContainer* _look = nullptr;
    Handle _state;
};

}  // namespace Game
