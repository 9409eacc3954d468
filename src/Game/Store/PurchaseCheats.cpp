/*
 * Builds the testers' purchase menu and runs the test purchase. The buttons reach different
 * depths: one buys through the store, one reports a payment that never took place, and one only
 * adds to the payment history. The callbacks run after Cheats has returned, so they share the
 * chosen product, the period and the statistics text through shared pointers.
 */
#include <fmt/format.h>

#include "Core/Basics/CheatList.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

class PurchaseCheats final : public Object, public ICheatProvider {
    DESCRIBED(PurchaseCheats)
    std::vector<CheatList> Cheats() override;
    Task<> TestPurchase();
    PaymentProfile& Payments() const { return _profile->Get<PaymentProfile>(); }

    PurchaseManager* _purchases = nullptr;
    PurchasingSettings* _settings = nullptr;
    ProfileManager* _profile = nullptr;
};
DESCRIBE(PurchaseCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&PurchaseCheats::_purchases, &PurchaseCheats::_settings, &PurchaseCheats::_profile>();
}

std::vector<CheatList> PurchaseCheats::Cheats() {
    std::vector<std::string> products, periods;
    for (const Product& product : _settings->Config()->Products) products.push_back(product.ID);
    for (const auto& [period, name] : NamesOf<Period>) periods.emplace_back(name);
    const auto selectedProduct = std::make_shared<std::string>(products.empty() ? "" : products.front());
    const auto chooseProduct = [selectedProduct](const std::string& id) { return *selectedProduct = id; };

    const auto withProduct = [this, selectedProduct](const std::function<void(const Product&)>& act) {
        const auto catalogue = _settings->Config();
        // Searches at each tap, so a product that has left the config since the menu was built
        // leads to the error below.
        const Product* product = catalogue->Get(*selectedProduct);
        if (product)
            act(*product);
        else
            Log::Error("Choose Product from Dropdown!");
    };

    // This same object is also placed in the menu, so show can update the text by changing its
    // Value.
    const auto statistics = std::make_shared<CheatItem::Text>("");
    const auto selectedPeriod = std::make_shared<Period>(Period::D7);
    const auto show = [this, statistics, selectedPeriod] {
        const Period period = *selectedPeriod;
        statistics->Value = fmt::format("Payment Sum {:.2f}\nPayment Cnt {}\nPayment Avg {:.2f}\nPayment Max {:.2f}",
                                        Payments().GetPaymentSUM(period), Payments().GetPaymentCNT(period),
                                        Payments().GetPaymentAVG(period), Payments().GetPaymentMAX(period));
    };
    show();
    const auto choosePeriod = [show, selectedPeriod](const std::string& name) {
        *selectedPeriod = EnumFromText<Period>(name).value_or(Period::D7);
        show();
        return name;
    };
    const auto eraseHistory = [this, show] {
        Payments().Clear();
        show();
    };
    // Changes only the history and the statistics made from it. No reward is given and no
    // transaction is recorded.
    const auto addPayment = [this, withProduct, show] {
        withProduct(
            [this](const Product& product) { Payments().AddProduct(product, TimeMachine::NowUnixMilliseconds()); });
        show();
    };
    // Passes a made-up transaction to OnPaid. It takes the same path as a real payment, so it is
    // ignored if processing is off for an admin, and needs a waiting request or a purchase that
    // the inventory finds.
    const auto deliver = [this, withProduct] {
        withProduct([this](const Product& product) { _purchases->TestInventoryPurchase(product.ID); });
    };
    const auto setProcessing = [](bool isOn) {
        // Despite the key's name, 1 means that payments are processed and 0 that OnPaid ignores
        // them. OnPaid heeds this only if the Admin constant is set.
        Current<Preferences>().Set(PurchaseManager::FAIL_KEY, isOn ? 1 : 0);
        return isOn;
    };
    // The default has to match the one in OnPaid, otherwise the checkbox would be wrong until it
    // is first used.
    const bool isProcessing = Current<Preferences>().GetNumber(PurchaseManager::FAIL_KEY, 1) != 0;
    return {
        {"Purchasing",
         {CheatChoice("", *selectedProduct, products, chooseProduct),
          CheatButton(
              "Make Test Purchase", [this] { TestPurchase().Forget(); }, CheatAction::Hide),
          CheatButton("Make History Purchase", addPayment), CheatButton("Make Inventory Purchase", deliver),
          CheatButton("Erase Purchase History", eraseHistory),
          std::make_shared<CheatItem::Checkbox>("Process Purchases", isProcessing, setProcessing),
          CheatColumn("Purchase Statistics",
                      {CheatChoice("Payment Period", EnumToText(*selectedPeriod), periods, choosePeriod), statistics})},
         200}};
}

Task<> PurchaseCheats::TestPurchase() {
    const std::string id = _settings->TestIAP;
    const PurchaseStatistic statistic{
        .Category = PurchaseCategory::TEST, .Type = "Test", .Item = id, .Segment = PurchaseCategory::TEST};
    // The product has only an ID, so its reward is empty and its USD is 0 in the payment history.
    // Purchase itself adds the current screen to the statistic.
    const auto result = co_await _purchases->Purchase(PurchaseCategory::TEST, {.ID = id}, statistic);
    switch (result.Status) {
        case PurchaseStatus::Success: co_return Log::Info("[Purchase] Test IAP - SUCCESS!");
        case PurchaseStatus::Failure:
            co_return Log::Info("[Purchase] Test IAP - FAILURE with reason: {}", EnumToText(result.Reason));
        // Only the waiting has ended here. PurchaseManager still processes a payment that is
        // reported later.
        case PurchaseStatus::Timeout: co_return Log::Info("[Purchase] Test IAP - TIMEOUT!");
    }
}

}  // namespace Game
