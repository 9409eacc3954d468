/*
 * Turns configured bank items into models that can be sold, and carries out the sale, either for
 * real money or for items that the player owns. `Generate` picks the items of its own type by a
 * dynamic cast and skips the others, so both processors can be given the same list. It gives each
 * model a closure for the price and one for the purchase. Calling `Process` leads to `Sell`, which
 * takes the payment first, then awaits `Present` and returns how the attempt ended.
 */
#include "Core/Basics/Constants.h"
#include "Game/Bank/BankProcessor.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

// The three pointers of the base class are injected here, so the derived processors describe only
// those that they add.
DESCRIBE(BankProcessor) {
    is.A<IBankProcessor>();
    is.Injected<&BankProcessor::_rewards, &BankProcessor::_presenter, &BankProcessor::_alerts>();
}

/// Sells products for real money.
class BankProcessorProduct final : public BankProcessor {
    DESCRIBED(BankProcessorProduct)
    std::vector<std::shared_ptr<BankItemModel>> Generate(const std::vector<std::shared_ptr<BankItem>>& items) override {
        std::vector<std::shared_ptr<BankItemModel>> models;
        for (const auto& item : items) {
            const auto productItem = std::dynamic_pointer_cast<BankItemProduct>(item);
            if (!productItem) continue;
            const auto products = _settings->Config();
            const Product* product = products->Get(productItem->ProductID);
            if (!product) {
                // An unknown product costs only this one item; the others are still generated.
                Log::Error("[Bank] {} sells an unknown product: {}", productItem->ID, productItem->ProductID);
                continue;
            }
            const auto model = std::make_shared<BankItemModel>();
            model->Item = productItem;
            model->Reward = product->Reward;
            model->SaleValue = product->Discount;
            // Holds its own copy of the product, so it does not depend on the config in which the
            // product was found. The price is requested at each call, so a later call can return a
            // newer text.
            model->Price = [this, product = *product] { return _purchases->GetPrice(product); };
            model->Process = [this, productItem, product = *product](std::string segment, std::string source) {
                return Sell(productItem, product, std::move(segment), std::move(source));
            };
            models.push_back(model);
        }
        return models;
    }

    // All parameters are values, because the coroutine still needs them after waiting for the
    // payment, when the caller's own variables may be gone.
    Task<BankResult> Sell(std::shared_ptr<const BankItem> item, Product product, std::string segment,
                          std::string source) {
        const PurchaseStatistic statistic{
            .Category = PurchaseCategory::BANK, .Type = EnumToText(item->Type), .Item = item->ID, .Segment = segment};
        const PurchaseResult result = co_await _purchases->Purchase(PurchaseCategory::BANK, product, statistic);
        if (result.Status == PurchaseStatus::Success) {
            Log::Info("[Bank] Purchase Success: {}", item->ID);
            co_await Present({result.Purchase.Payload, {product.Reward}, source, {}});
            co_return BankResult::Success;
        }
        if (result.Status == PurchaseStatus::Timeout)
            Log::Warning("[Bank] Purchase Timeout: {}", item->ID);
        else
            Log::Warning("[Bank] Purchase Failure: {} - reason: {}", item->ID, EnumToText(result.Reason));
        // Only a failure with this reason counts as `Cancel`; a timeout becomes `Failure`. For the
        // best result of a visit, a timeout (100) therefore wins over a cancellation (500).
        const bool isCancelled =
            result.Status == PurchaseStatus::Failure && result.Reason == PurchaseFailureReason::UserCancelled;
        co_return isCancelled ? BankResult::Cancel : BankResult::Failure;
    }

    PurchasingSettings* _settings = nullptr;
    PurchaseManager* _purchases = nullptr;
};
DESCRIBE(BankProcessorProduct) {
    is.A<BankProcessor>();
    is.Marked(Service{});
    is.Injected<&BankProcessorProduct::_settings, &BankProcessorProduct::_purchases>();
}

/// Sells rewards for items that the player owns.
class BankProcessorReward final : public BankProcessor {
    DESCRIBED(BankProcessorReward)
    std::vector<std::shared_ptr<BankItemModel>> Generate(const std::vector<std::shared_ptr<BankItem>>& items) override {
        std::vector<std::shared_ptr<BankItemModel>> models;
        for (const auto& item : items) {
            const auto rewardItem = std::dynamic_pointer_cast<BankItemReward>(item);
            if (!rewardItem) continue;
            const auto model = std::make_shared<BankItemModel>();
            model->Item = rewardItem;
            model->Reward = rewardItem->Reward;
            // Shares ownership of the item, which keeps it alive as long as the model can be asked
            // for its price.
            model->Price = [rewardItem] { return FormatPack(rewardItem->Price, Format::ShortLiteral); };
            model->Process = [this, rewardItem](std::string, std::string source) {
                return Sell(rewardItem, std::move(source));
            };
            models.push_back(model);
        }
        return models;
    }

    /// Takes the price and stores the reward without waiting in between, so that both are saved together.
    Task<BankResult> Sell(std::shared_ptr<const BankItemReward> item, std::string source) {
        // The price enters the transaction negated: a price of 50 is applied as -50.
        const Transaction transaction({item->Price.Negate()}, source);
        if (!_items->Apply(transaction)) {
            Log::Warning("[Bank] Purchase Failure: {} - Not Enough consumables to pay the price {}", item->ID,
                         FormatPack(item->Price, Format::ShortLiteral));
            // The alert is not awaited, so the failure is returned while it may still be open.
            // Nothing has been stored at this point.
            ShowAlert("purchase.too-expensive");
            co_return BankResult::Failure;
        }
        Log::Info("[Bank] Purchase Success: {}", item->ID);
        const RewardModel bought{
            .Payload = transaction.Payload, .Rewards = {item->Reward}, .Source = source, .IsPaid = true};
        // Has to stay ahead of the `co_await` below: if the presentation were interrupted before
        // the reward was stored, the price would be gone without anything in return.
        _rewards->Store(bought);
        co_await Present(bought);
        co_return BankResult::Success;
    }

    ItemManager* _items = nullptr;
};
DESCRIBE(BankProcessorReward) {
    is.A<BankProcessor>();
    is.Marked(Service{});
    is.Injected<&BankProcessorReward::_items>();
}

}  // namespace Game
