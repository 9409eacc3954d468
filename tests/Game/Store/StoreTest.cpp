/*
 * Checks prices and payment figures, then follows purchases from the practice store to the
 * player's coins and to the handler that sold them. Begin launches the game and makes the store
 * sell without asking. Buy sends a product through the PurchaseManager, and GrantStoredRewards
 * turns the stored rewards into coins, which the tests compare with the 50 at the start plus the
 * paid contents. Several tests run the first part until it is killed and then call Begin again, so
 * that the second start has to work with what is on disk.
 */
#include "Core/Basics/Persistence.h"
#include "Core/Screens/Windows/TimeoutScreen.h"
#include "Engine/Application.h"
#include "Game/Bank/BankConfig.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"
#include "Game/Offers/OfferConfig.h"
#include "Game/Store/PracticeStore.h"
#include "Game/Store/PurchaseManager.h"

namespace {

constexpr const char* Box = "streetkitchen.lunch-box";

TEST(PriceTest, FullPriceHasTheFormatOfTheStore) {
    // The full price is the price divided by the share that is left: 9.99 / 0.7 = 14.27. Sign, its
    // place and the decimal separator are kept, while group separators and zero decimals are
    // dropped, so 1,299.00 / 0.5 gives 2598. A discount of 100 would divide by zero and is treated
    // like 99: 5 / 0.01 = 500. A text without a number stays as it is.
    const struct {
        const char* price;
        int discount;
        const char* full;
    } cases[] = {{"4,99 €", 50, "9,98 €"},   {"$4.99", 50, "$9.98"},  {"$9.99", 30, "$14.27"},
                 {"$1,299.00", 50, "$2598"}, {"¥1,200", 50, "¥2400"}, {"1.299,00 €", 0, "1299 €"},
                 {"$5", 100, "$500"},        {"free", 50, "free"}};
    for (const auto& one : cases) EXPECT_EQ(PriceBeforeDiscount(one.price, one.discount), one.full);
}

TEST(ProductTest, BankSettingsReferOnlyToExistingProducts) {
    // This ID lacks the hyphen of the existing product. Strict reading, meant for the game's own
    // settings, has to reject such a slip.
    const JsonTree line{{"ProductID", "streetkitchen.lunchbox"}};
    EXPECT_THROW(ReadObject(BankItemProduct::Class(), line, {.rejectsUnknownMembers = true}), JsonException);
    EXPECT_NO_THROW(ReadObject(BankItemProduct::Class(), line, {}))
        << "Unknown products from a server should be accepted";
    EXPECT_NO_THROW(ReadObject(BankItemProduct::Class(), {{"ProductID", Box}}, {.rejectsUnknownMembers = true}));
}

TEST(PaymentProfileTest, FiguresIncludeOnlyPaymentsOfTheirPeriod) {
    const int64_t now = TimeMachine::NowUnixMilliseconds(true);
    PaymentProfile payments;
    // The ages are in seconds. A payment exactly 30 days old is outside the period and one that is
    // a second younger is inside, so D30 holds 19.99 + 0.99 = 20.98, with an average of 10.49. The
    // factor is an int64_t because 40 days in milliseconds, 3456000 * 1000, don't fit into an int.
    for (const auto& [usd, age] :
         {std::pair{4.99f, 40 * 86400}, {9.99f, 30 * 86400}, {19.99f, 30 * 86400 - 1}, {0.99f, 60}})
        payments.AddProduct({.ID = "a", .USD = usd}, now - age * int64_t{1000});
    EXPECT_EQ(payments.GetPaymentCNT(Period::D30), 2);
    EXPECT_FLOAT_EQ(payments.GetPaymentSUM(Period::D30), 20.98f);
    EXPECT_FLOAT_EQ(payments.GetPaymentMAX(Period::D30), 19.99f);
    EXPECT_FLOAT_EQ(payments.GetPaymentAVG(Period::D30), 10.49f);
    EXPECT_FLOAT_EQ(payments.GetPaymentSUM(Period::Total), 35.96f);
    EXPECT_EQ(payments.GetPaymentAVG(Period::Undefined), 0);

    RequirementPaymentMAX requirement;
    // With an undefined period the D1 in the name has to come from the value: 86400 seconds are
    // one day, and the fraction must not get in the way.
    Json::Read(R"({"Period": "Undefined", "Value": 86400.9})", requirement);
    EXPECT_EQ(requirement.ToString(), "PaymentMAX_D1");

    payments.Clear();
    for (int i = 0; i < 3; ++i) payments.AddProduct({.ID = "a", .USD = 4.99f}, now);
    // The figures are compared as text, because a float's rounding error, such as 14.969999
    // instead of 14.97, would pass a comparison with tolerance.
    std::string figures;
    for (const auto& [name, value] : payments.Parameters()) {
        if (name == "payment_sum" || name.starts_with("payment_avg")) figures += value.dump() + " ";
    }
    EXPECT_EQ(figures, "14.97 4.99 4.99 ");
}

/// The number of products that the seller below has sold.
class SellerRecord final : public ProfileRecord {
    DESCRIBED(SellerRecord)
public:
    int Sold() const { return _sold; }
    void Sell() { Set(_sold, _sold + 1); }

private:
    int _sold = 0;
};
DESCRIBE(SellerRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    // Stored with the profile, so the count outlives the processes that the tests kill.
    is.Stored<&SellerRecord::_sold>("Sold");
}

class StoreTest : public GameFixture {
protected:
    void Begin() {
        Launch().Forget();
        RunFor(1);
        Store().AsksPlayer = false;
        Store().Delay = 0.1;
    }
    // The cast to a reference throws std::bad_cast if the game runs with another store, so no test
    // can go on with the wrong one.
    static PracticeStore& Store() { return dynamic_cast<PracticeStore&>(Service<IPlatformStore>()); }
    // The source says who is selling. "seller" is the ID of the handler below, which gets the
    // purchase if it completes later, while no Seller answers to "test".
    static Task<PurchaseResult> Buy(const std::string& id, const std::string& source = "test") {
        return Service<PurchaseManager>().Purchase(source, *Service<PurchasingSettings>().Config()->Get(id), {});
    }
    /// Sells products and records each sale, either at once or, if the game was killed meanwhile, after the next start.
    struct Seller final : IInventoryHandler {
        std::string ID() const override { return "seller"; }
        int Priority() const override { return 0; }
        // The comma operator records the sale first and then returns true to report the purchase
        // as handled.
        bool Handle(const Purchase&) override { return Record().Sell(), true; }
        static SellerRecord& Record() { return Service<ProfileManager>().Get<SellerRecord>(); }
        // The ID is taken by value, because the coroutine may outlive the caller's string.
        static Task<PurchaseResult> Sell(std::string id) {
            const PurchaseResult result = co_await Buy(id, "seller");
            if (result.Status == PurchaseStatus::Success) Record().Sell();
            co_return result;
        }
    };
    static int64_t CoinsInBox() {
        int64_t coins = 0;
        for (const RewardItem& item : Service<PurchasingSettings>().Config()->Get(Box)->Reward.Items)
            coins += CoinsIn({item.Pack});
        return coins;
    }
    /// Grants all stored rewards without showing them.
    void GrantStoredRewards() {
        Service<RewardManager>().Restore = nullptr;
        Play(1);
        RunFor(1);
    }
    const LogLines log;
};

TEST_F(StoreTest, GrantsAPurchaseOnceEvenIfReportedSeveralTimes) {
    Begin();
    // The store reports the same payment three times. The payment count of 1 and the coins of a
    // single box show that the repetitions are recognised.
    Store().Deliveries = 3;
    const Task<PurchaseResult> purchase = Buy(Box);
    RunFor(0.5);
    ASSERT_TRUE(purchase.HasSucceeded());
    EXPECT_EQ(purchase.Result().Status, PurchaseStatus::Success);
    EXPECT_EQ(Service<ProfileManager>().Get<PaymentProfile>().GetPaymentCNT(Period::Total), 1);
    GrantStoredRewards();
    EXPECT_EQ(Coins(), 50 + CoinsInBox());
    // The acknowledgement is checked after saving, since the store stops delivering an
    // acknowledged payment and its reward must be on disk by then.
    SaveProfile();
    RunFor(0.1);
    EXPECT_TRUE(Store().Payments().front().IsAcknowledged);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(StoreTest, StoreSellsAllProductsAtTheExpectedPrice) {
    Begin();
    // A copy, to which the products of all segments of all offers are added. ForMoney is null for
    // those that are not sold for money.
    std::vector<Product> products = Service<PurchasingSettings>().Config()->Products;
    for (const auto& offer : Service<OfferCatalog>().Offers) {
        for (const auto& segment : offer->Balance()->Segmentation) {
            for (const auto& product : segment->Products()) {
                if (product->ForMoney()) products.push_back(*product->ForMoney());
            }
        }
    }
    for (const Product& product : products) {
        const StoreProduct* sold = Store().Find(product.ID);
        ASSERT_TRUE(sold) << product.ID;
        EXPECT_FLOAT_EQ(static_cast<float>(sold->Price), product.USD) << product.ID;
        EXPECT_FALSE(product.Reward.Items.empty()) << product.ID;
    }
}

/// The payment succeeds after the player has stopped waiting for it.
TEST_F(StoreTest, LatePaymentReachesTheHandlerThatSoldTheProduct) {
    Seller seller;
    Begin();
    // The payment takes 40 seconds. The player gives up after 35, so the purchase ends as a
    // timeout while the payment is still open, and a second attempt is refused at once. The 10
    // seconds further down let the payment arrive.
    Store().Delay = 40;
    const Task<PurchaseResult> purchase = Buy(Box, "seller");
    RunFor(35);
    const auto screen = Service<WindowManager>().Find(TimeoutScreenModel::Class().name);
    dynamic_cast<TimeoutScreenModel&>(*screen).Cancel();
    RunFor(0.1);
    EXPECT_EQ(purchase.Result().Status, PurchaseStatus::Timeout);
    const Task<PurchaseResult> another = Buy(Box);
    EXPECT_EQ(another.Result().Reason, PurchaseFailureReason::ExistingPurchasePending);
    RunFor(10);
    // The payment arrived while no handler was known, so it was kept. Adding the handler has to
    // deliver it immediately, as no time passes before the check.
    Service<InventoryManager>().AddHandler(seller);
    EXPECT_EQ(Seller::Record().Sold(), 1);
    GrantStoredRewards();
    EXPECT_EQ(Coins(), 50 + CoinsInBox());
    Service<InventoryManager>().RemoveHandler(seller);
}

TEST_F(StoreTest, FailedPurchaseReportsItsReasonAndTheNextOneWorks) {
    Begin();
    // Waits 70 seconds, enough for the game to give up on a store that doesn't answer. Input has
    // to be free again afterwards, or the player would be stuck behind the waiting screen.
    const auto fail = [&](PurchaseFailureReason reason) {
        const Task<PurchaseResult> purchase = Buy(Box);
        RunFor(70);
        EXPECT_EQ(purchase.Result().Status, PurchaseStatus::Failure);
        EXPECT_EQ(purchase.Result().Reason, reason);
        EXPECT_TRUE(Current<EventSystemContainer>().IsFree());
    };
    Store().Declines = true;
    fail(PurchaseFailureReason::PaymentDeclined);
    Store().Declines = false;
    // Longer than the wait in fail, so the purchase has to end without any answer from the store.
    Store().Delay = 100;
    fail(PurchaseFailureReason::Unknown);
    struct Offline final : Network {
        bool IsReachable() const override { return false; }
    };
    const auto online = std::make_shared<Network>();
    Context::Get().Set<Network>(std::make_shared<Offline>());
    fail(PurchaseFailureReason::PurchasingUnavailable);
    Context::Get().Set<Network>(online);

    Store().AsksPlayer = true;
    Store().Delay = 0.1;
    // The player declines, and the same product can be bought right after that: a refusal must
    // leave no pending purchase behind.
    const Task<PurchaseResult> refused = Buy(Box);
    RunFor(0.5);
    EXPECT_TRUE(TapButton("Later"));
    RunFor(1);
    EXPECT_EQ(refused.Result().Reason, PurchaseFailureReason::UserCancelled);
    const Task<PurchaseResult> purchase = Buy(Box);
    RunFor(0.5);
    EXPECT_TRUE(TapButton("Buy"));
    RunFor(1);
    EXPECT_EQ(purchase.Result().Status, PurchaseStatus::Success);
}

TEST_F(StoreTest, GameCanEndWhilePurchasesArePending) {
    Begin();
    Store().Delay = 100;
    Buy(Box).Forget();
    Service<PurchaseManager>().Fetch({{.ID = "unknown"}}).Forget();
    // Nothing is checked after this. The test passes if the game can be taken down while a payment
    // and a request for an unknown product are open.
    RunFor(1);
}

/// New products are requested at once, together with those that were missing before.
TEST_F(StoreTest, MissingProductDoesNotDelayOthers) {
    Begin();
    auto& sold = Service<PracticeStoreConfig>().Products;
    // Gives a request 0.2 seconds and names its state, so that a failed comparison shows whether
    // it was incomplete or still waiting.
    const auto fetch = [&](const std::vector<Product>& products) {
        const Task<bool> search = Service<PurchaseManager>().Fetch(products);
        RunFor(0.2);
        return search.HasSucceeded() ? search.Result() ? "all" : "not all" : "pending";
    };
    EXPECT_STREQ(fetch({{.ID = Box}, {.ID = "late"}}), "not all");
    // The store has both products from here on, but the game learns of "late" with its next
    // request: 10 seconds later it is still unknown, and asking for "new" brings both.
    sold.push_back({.StoreID = "late", .Price = 1});
    sold.push_back({.StoreID = "new", .Price = 2});
    RunFor(10);
    EXPECT_FALSE(Store().Find("late"));
    EXPECT_STREQ(fetch({{.ID = "new"}}), "all");
    EXPECT_TRUE(Store().Find("late"));
    // An empty request has nothing left to find and counts as complete.
    EXPECT_STREQ(fetch({}), "all");
}

TEST_F(StoreTest, TestersCanBlockAndDeliverPurchases) {
    constexpr const char* Key = "System.Purchase.FailPurchase";
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Begin();
        // With this value the purchase is held back: it is neither acknowledged nor granted, even
        // after the next start. The value 1 and the test call further down release it.
        Current<Preferences>().Set(Key, 0);
        Buy(Box).Forget();
        RunFor(1);
        EXPECT_FALSE(Store().Payments().front().IsAcknowledged);
        // The loop has no end of its own, because the process is meant to be killed in it.
        for (;; RunFor(1)) reportStep();
    });
    Begin();
    GrantStoredRewards();
    EXPECT_EQ(Coins(), 50) << "The blocked purchase should not be granted yet";
    Current<Preferences>().Set(Key, 1);
    Service<PurchaseManager>().TestInventoryPurchase(Box);
    GrantStoredRewards();
    EXPECT_EQ(Coins(), 50 + CoinsInBox());
}

TEST(InventoryTest, KeepsProductsThatWereAddedBeforeLoading) {
    // The file has "a" for 1 and "b". Before it is loaded, "a" is added for 2 and "c" is new. The
    // newer "a" has to win, and "b" and "c" are both kept, with 0 for the price they lack.
    Persistence::Save(InventoryManager::INVENTORY_FILE, R"({"Products": [{"ID": "a", "USD": 1}, {"ID": "b"}]})");
    InventoryManager inventory;
    inventory.AddProduct({.ID = "a", .USD = 2});
    inventory.AddProduct({.ID = "c"});
    inventory.Setup().Forget();
    RunFor(0.1);
    // Writes the merged list, which is then read back from the file.
    inventory.LateTick();
    std::string products;
    const JsonTree saved = Json::Parse(Persistence::Load(InventoryManager::INVENTORY_FILE).value());
    for (const JsonTree& product : saved["Products"])
        products += product["ID"].get<std::string>() + std::to_string(product["USD"].get<int>()) + " ";
    EXPECT_EQ(products, "a2 b0 c0 ");
}

/// The player received their rewards long ago, so this is not an error.
TEST(InventoryTest, ForgetsUnhandledPurchasesAfter90Days) {
    const LogLines log;
    Inventory inventory;
    // The limit lies between the two: the purchase of 89 days ago stays and the one of 91 days ago
    // goes.
    for (const int days : {89, 91})
        inventory.Unhandled.emplace_back().Timestamp =
            TimeMachine::NowUnixMilliseconds() - days * TimeMachine::DAY_IN_MS;
    inventory.Validate();
    EXPECT_EQ(inventory.Unhandled.size(), 1u);
    EXPECT_THAT(log.errors, testing::IsEmpty());
    EXPECT_THAT(log.others, ElementsAre(testing::HasSubstr("stale unhandled purchase")));
}

/// The store delivers a purchase again and again until the game acknowledges it.
TEST_F(StoreTest, PurchaseIsNotLostIfTheProfileCantBeSaved) {
    // A directory with the name of the temporary file makes each attempt to save the profile fail.
    const std::filesystem::path obstacle = Current<DataFolder>().Path() / "Profile.json.tmp";
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Begin();
        // Saved before the obstacle is there, so the next start finds a profile that knows nothing
        // of the purchase.
        SaveProfile();
        std::filesystem::create_directory(obstacle);
        Buy(Box).Forget();
        // Passes 20 seconds of game time, with a real pause of a millisecond in each round, so
        // that work outside the game loop gets its turn too.
        for (int i = 0; i < 100; ++i, usleep(1000)) RunFor(0.2);
        for (;; RunFor(1)) reportStep();
    });
    // With the way clear, the store delivers the unacknowledged payment again, and the box has to
    // be granted exactly once.
    std::filesystem::remove(obstacle);
    Begin();
    RunFor(1);
    GrantStoredRewards();
    EXPECT_EQ(Coins(), 50 + CoinsInBox());
}

/// The inventory can't be saved when the payment arrives, and the player quits soon after making room.
TEST_F(StoreTest, LatePaymentReachesItsHandlerAfterARestartEvenIfTheDiskWasFull) {
    const std::filesystem::path obstacle = Current<DataFolder>().Path() / "Inventory.json.tmp";
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Begin();
        Store().Delay = 40;
        Buy(Box, "seller").Forget();
        RunFor(35);
        const auto screen = Service<WindowManager>().Find(TimeoutScreenModel::Class().name);
        dynamic_cast<TimeoutScreenModel&>(*screen).Cancel();
        // Created after 35 of the 40 seconds, so the payment arrives while the inventory can't be
        // written.
        std::filesystem::create_directory(obstacle);
        RunFor(10);
        std::filesystem::remove(obstacle);
        // Quitting is the last chance to write the inventory, since no further frame runs after
        // it.
        Current<Application>().Notify(Engine::Notification::Quit);
        reportStep();
        // Waits for the signal that kills the process and does no more work until then.
        pause();
    });
    Seller seller;
    Begin();
    Service<InventoryManager>().AddHandler(seller);
    RunFor(1);
    EXPECT_EQ(Seller::Record().Sold(), 1);
}

TEST_F(StoreTest, UnreadableInventoryIsKeptInAnotherFile) {
    // The brackets are opened 100,000 times and not closed, so the text is no valid JSON and is
    // also nested very deeply. It has to be kept unchanged under another name, and purchases have
    // to work with a new inventory.
    const std::string nested(100'000, '[');
    Persistence::SaveBytes(InventoryManager::INVENTORY_FILE, nested);
    Begin();
    Buy(Box).Forget();
    RunFor(1);
    SaveProfile();
    RunFor(0.1);
    EXPECT_EQ(Persistence::Load("Inventory.json.bad"), nested);
    EXPECT_TRUE(Store().Payments().front().IsAcknowledged);
}

/// Split into parts that can run in parallel.
class KilledStoreTest : public StoreTest, public testing::WithParamInterface<int> {};
// Each value is the first of 20 rounds, so the three parts cover the rounds 0 to 59 without
// overlap.
INSTANTIATE_TEST_SUITE_P(StoreTest, KilledStoreTest, testing::Values(0, 20, 40));

/// Whenever the game is killed, every payment is granted to the player and reported to its seller exactly once.
TEST_P(KilledStoreTest, GrantsAndReportsEveryPaymentOnce) {
    for (int round = GetParam(); round < GetParam() + 20; ++round) {
        // Both numbers are computed from the round, so the kill comes at varied moments and yet a
        // failing round can be repeated. Round 7 gives 8 and 12117 % 9000 = 3117. All rounds of a
        // part share the same files, so payments and rewards left open by one are met by the next.
        PlayUntilKilled(1 + round % 9, round * 1731 % 9000, [&](const auto& reportStep) {
            // Gives each round its own random sequence, which is the same in each run of the test.
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            Begin();
            Store().Delay = 0;
            Store().Deliveries = 1 + round % 2;
            Store().DeliversLater = round % 5 == 0;
            // Stands in for the reward window. It takes a moment, so that the kill can also fall
            // between showing a reward and finishing it.
            const auto show = [](RewardModel) { return Delay(0.03); };
            Seller seller;
            const std::string id = round % 3 == 0 ? "streetkitchen.coins.3" : Box;
            for (int turn = 0;; ++turn) {
                // The handler joins after 0 to 3 purchases: in round 6, for instance, at turn 2.
                // Payments made before that may have to wait for it.
                if (turn == round % 4) Service<InventoryManager>().AddHandler(seller);
                const Task<PurchaseResult> purchase = Seller::Sell(id);
                RunFor(0.05);
                // On even turns the reward is applied at once, under the payload of its purchase.
                // On odd turns it stays stored, so both ways are interrupted by kills.
                if (turn % 2 == 0 && purchase.HasSucceeded() && purchase.Result().Status == PurchaseStatus::Success) {
                    const Purchase& bought = purchase.Result().Purchase;
                    Service<RewardManager>()
                        .Apply({bought.Payload, {bought.Product.Reward}, "test", {}}, show)
                        .Forget();
                }
                reportStep();
            }
        });
    }
    Begin();
    Seller seller;
    Service<InventoryManager>().AddHandler(seller);
    RunFor(1);
    GrantStoredRewards();
    // The coins are compared after two rounds of granting, so a reward that the second one gave
    // again would show in the sum.
    GrantStoredRewards();
    SaveProfile();
    RunFor(0.1);
    // The player starts with 50 coins and each payment in the store's own list adds its contents.
    // Two boxes and one pack of coins, for example, make 50 + 2 * CoinsInBox() + 2400.
    int64_t paid = 50;
    for (const PracticePayment& payment : Store().Payments()) {
        paid += payment.StoreID == Box ? CoinsInBox() : 2400;
        EXPECT_TRUE(payment.IsAcknowledged);
    }
    // Without any payment the two comparisons below would hold and prove nothing.
    EXPECT_GT(Store().Payments().size(), 0u);
    EXPECT_EQ(Coins(), paid);
    EXPECT_EQ(Seller::Record().Sold(), std::ssize(Store().Payments()));
    Service<InventoryManager>().RemoveHandler(seller);
}

}  // namespace
