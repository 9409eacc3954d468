/*
 * Runs purchases and adverts through the game's own managers while the store and the advert
 * network behind them are fakes that a test can make slow, silent or failing. A purchase goes from
 * the fixture's Buy to the fake store, and its outcome returns through OnPaid or OnFailed; an
 * advert goes through Load and Show and returns through OnCallback. The behaviour is set before
 * Start when the first fetch or load is to fail, and a hook before the call that uses it. After
 * bad answers, the tests check the player's balance and whether the next purchase or advert works.
 */
#include <deque>
#include <set>

#include "Core/Basics/Persistence.h"
#include "Core/Screens/Windows/TimeoutScreen.h"
#include "Fakes.h"
#include "Game/Adverts/AdvertJournal.h"
#include "Game/Adverts/AdvertManager.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Store/PurchaseManager.h"

namespace {

using namespace std::string_literals;

// NeverAnswers only concerns the store's Fetch and the network's Load. The store's Buy calls onBuy
// in that state as well, and it is onBuy that decides whether a purchase gets an answer at once.
enum class Behaviour { Works, NeverAnswers, Throws };

/// A fake store that answers when and as often as the test wants, or never.
class UnreliableStore final : public IPlatformStore {
public:
    Behaviour behaviour = Behaviour::Works;
    std::function<void(const std::string&)> onBuy = [](const std::string&) {};
    std::vector<StoreTransaction> paid;
    std::set<std::string> acknowledged;

    Task<std::string> Initialize(std::vector<std::string> storeIDs) override { return Fetch(std::move(storeIDs)); }
    // Throwing and returning an open task are two different failures for the caller: one comes out
    // of the call itself, the other has to be ended by a time limit, because nothing completes
    // _never. When the store works, it adds only unknown IDs, so repeated fetches leave one entry
    // each.
    Task<std::string> Fetch(std::vector<std::string> storeIDs) override {
        if (behaviour == Behaviour::Throws) throw std::runtime_error("Simulated store failure");
        if (behaviour == Behaviour::NeverAnswers) return _never.GetTask();
        for (const std::string& id : storeIDs) {
            if (!Find(id)) _products.push_back({id, 4.99, "$4.99", "USD"});
        }
        return Done(""s);
    }
    const StoreProduct* Find(const std::string& storeID) const override {
        const auto found = std::ranges::find(_products, storeID, &StoreProduct::StoreID);
        return found == _products.end() ? nullptr : &*found;
    }
    // onBuy comes first, so the call can throw although the payment was already reported.
    void Buy(const std::string& storeID) override {
        onBuy(storeID);
        if (behaviour == Behaviour::Throws) throw std::runtime_error("Simulated store failure");
    }
    void Acknowledge(const std::string& transactionID) override { acknowledged.insert(transactionID); }

    // The transaction is stored once and then reported as often as asked, each time with the same
    // ID, so that only one reward is due. It is copied out of the vector, whose elements may move
    // if a listener of OnPaid leads to another payment.
    void ReportPayment(const std::string& storeID, int times = 1) {
        const StoreTransaction payment = paid.emplace_back(Current<Chance>().NewGuid(), storeID, "");
        for (; times > 0; --times) OnPaid(payment);
    }

private:
    std::deque<StoreProduct> _products;
    const TaskSource<std::string> _never;
};

class UnreliableStoreTest : public GameFixture {
protected:
    static constexpr const char* Small = "streetkitchen.coins.1";
    static constexpr const char* Medium = "streetkitchen.coins.2";
    static constexpr const char* Large = "streetkitchen.coins.3";

    UnreliableStoreTest() {
        DisableEvents();
        Current<RootContainer>().container->BindExternal<IPlatformStore>(store);
    }
    static Task<PurchaseResult> Buy(const std::string& id) {
        return Service<PurchaseManager>().Purchase("bank", *Service<PurchasingSettings>().Config()->Get(id), {});
    }
    // A purchase that is still running has no result to read, so HasEnded is asked first. Every
    // status other than failure and success becomes "timeout", which also covers a purchase that
    // ended with its level.
    static std::string ResultOf(const Task<PurchaseResult>& purchase) {
        if (!purchase.HasEnded()) return "pending";
        const PurchaseResult result = purchase.Result();
        if (result.Status == PurchaseStatus::Failure) return EnumToText(result.Reason);
        return result.Status == PurchaseStatus::Success ? "bought" : "timeout";
    }
    static void PressBack() {
        Current<Input>().PressKey(Input::Key::Back);
        Current<Input>().ReleaseKey(Input::Key::Back);
        RunFor(1);
    }
    int64_t CoinsPaid() const {
        int64_t coins = 0;
        for (const StoreTransaction& payment : store.paid)
            coins += CoinsIn(Service<PurchasingSettings>().Config()->Get(payment.StoreID)->Reward.AllPacks());
        return coins;
    }
    // Tests that compare coins without tapping Take call this first, so that rewards still waiting
    // reach the balance when a level is played.
    static void GrantStoredRewards() {
        Service<RewardManager>().Restore = nullptr;
        Play(1);
        RunFor(1);
    }
    UnreliableStore store;
    const LogLines log;
};

TEST_F(UnreliableStoreTest, OtherProductsCanBeBoughtWhileOnePurchaseIsPending) {
    Start(5);
    const Task<PurchaseResult> first = Buy(Small);
    RunFor(10);
    PressBack();
    EXPECT_EQ(ResultOf(first), "pending")
        << "The player should not be able to leave the purchase after only ten seconds";
    EXPECT_EQ(ResultOf(Buy(Medium)), "ExistingPurchasePending")
        << "A second purchase should not start while the first is pending";
    // 10 + 1 + 25 = 36 seconds after the start of the purchase, the player may leave it. Leaving
    // doesn't settle the payment, which is why Small stays blocked below while Medium can be
    // bought.
    RunFor(25);
    PressBack();
    EXPECT_EQ(ResultOf(first), "timeout");
    EXPECT_STREQ(first.Result().Explanation(), "purchase.pending")
        << "The player should be told that the payment may still arrive";
    EXPECT_EQ(ResultOf(Buy(Small)), "ExistingPurchasePending")
        << "The same product should stay blocked, or the player might pay twice";

    store.onBuy = [&](const std::string& id) { store.ReportPayment(id); };
    EXPECT_EQ(ResultOf(Buy(Medium)), "bought");
    store.onBuy = [](const std::string&) {};
    const Task<PurchaseResult> another = Buy(Large);
    store.OnFailed(Small, PurchaseFailureReason::Unknown, "after a long time");
    EXPECT_EQ(ResultOf(another), "pending") << "The failure of another product should not end this purchase";
    store.OnFailed("", PurchaseFailureReason::PaymentDeclined, "");
    EXPECT_EQ(ResultOf(another), "PaymentDeclined");
    EXPECT_STREQ(another.Result().Explanation(), "purchase.failure.title");
    store.onBuy = [&](const std::string& id) { store.OnFailed(id, PurchaseFailureReason::Unknown, ""); };
    EXPECT_STREQ(Buy(Large).Result().Explanation(), "purchase.pending")
        << "After an unknown failure, the payment should count as pending";
    store.onBuy = [](const std::string&) {};

    // Nothing answers this purchase. 35 + 1 + 300 = 336 seconds later the product must be free
    // again. The test has then made two payments, for Medium and Small, and the balance is 50
    // coins plus the rewards of both.
    Buy(Small).Forget();
    RunFor(35);
    PressBack();
    RunFor(300);
    store.onBuy = [&](const std::string& id) { store.ReportPayment(id); };
    EXPECT_EQ(ResultOf(Buy(Small)), "bought");
    GrantStoredRewards();
    EXPECT_EQ(Coins(), 50 + CoinsPaid());
}

/// Otherwise its seller and parts of its reward would be unknown if the game ended and the store reported the payment
/// at the next start.
TEST_F(UnreliableStoreTest, PurchaseIsRefusedBeforeThePaymentIfItCantBeSaved) {
    FakeNative& native = Install<Native, FakeNative>();
    Start(5);
    // Finishes what the start had to save, so that the links below are met by the save that the
    // purchase makes and not by an earlier one.
    SaveProfile();
    WaitForDisk();
    store.onBuy = [&](const std::string& id) { store.ReportPayment(id); };
    for (size_t refusals = 1; refusals <= 2; ++refusals) {
        // On Linux, each write to /dev/full fails as if the disk had no room, so a link under the
        // temporary name makes the save fail. create_symlink throws if the name exists, so the
        // second round also needs the first links to be gone. For the same reason the last
        // purchase works without any cleaning up.
        for (const char* file : {"Inventory.json.tmp", "Profile.json.tmp"})  // the next attempt to save fails
            std::filesystem::create_symlink("/dev/full", Persistence::FullPath(file));
        const Task<PurchaseResult> refused = Buy(Small);
        EXPECT_EQ(ResultOf(refused), "PurchasingUnavailable");
        EXPECT_STREQ(refused.Result().Explanation(), "purchase.failure.title");
        // onBuy would pay at once, so an empty list shows that the purchase was refused before it
        // reached the store's Buy.
        EXPECT_THAT(store.paid, testing::IsEmpty());
        // Gives the game time before and after the disk has finished, so that it can act on the
        // failed write. The count is cumulative: one question after the first refusal, two after
        // the second.
        RunFor(0.1);
        WaitForDisk();
        RunFor(0.1);
        EXPECT_EQ(native.questions.size(), refusals) << "The player should be told the reason each time";
    }
    EXPECT_THAT(native.questions, testing::Each(testing::HasSubstr("There is no room left on this device")));
    EXPECT_EQ(ResultOf(Buy(Small)), "bought") << "There is room again";
}

TEST_F(UnreliableStoreTest, LatePurchaseIsShownAtOnce) {
    Start(5);
    const Task<PurchaseResult> purchase = Buy(Small);
    RunFor(35);
    PressBack();
    EXPECT_EQ(ResultOf(purchase), "timeout");
    // The purchase has ended, so nobody waits for this payment. The game must offer the reward by
    // itself within four seconds, and the tap on Take grants it without GrantStoredRewards.
    store.ReportPayment(Small);
    RunFor(4);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), 50 + CoinsPaid());
}

/// The player has paid, but the game ended before the store could report it. The store reports it when the player is
/// home again.
TEST_F(UnreliableStoreTest, PurchaseFromBeforeTheStartIsShownAtOnce) {
    Start(5);
    ComeHome();
    CloseAll();
    store.ReportPayment(Small);
    RunFor(4);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), 50 + CoinsPaid());
}

/// The level ends while the purchase is still pending.
TEST_F(UnreliableStoreTest, PurchaseThatOutlivesItsLevelDoesNotBlockOthers) {
    Start(5);
    const Task<PurchaseResult> purchase = Buy(Small);
    RunFor(3);
    Play(6);
    EXPECT_EQ(ResultOf(purchase), "timeout");
    store.onBuy = [&](const std::string& id) { store.ReportPayment(id); };
    EXPECT_EQ(ResultOf(Buy(Medium)), "bought");
    store.ReportPayment(Small);
    GrantStoredRewards();
    EXPECT_EQ(Coins(), 50 + CoinsPaid());
}

class LateStoreTest : public UnreliableStoreTest, public testing::WithParamInterface<Behaviour> {};
INSTANTIATE_TEST_SUITE_P(UnreliableStoreTest, LateStoreTest,
                         testing::Values(Behaviour::NeverAnswers, Behaviour::Throws));

TEST_P(LateStoreTest, SellsProductsOnceItWorks) {
    store.behaviour = GetParam();
    Start(5);
    EXPECT_EQ(ResultOf(Buy(Small)), "PurchasingUnavailable");
    store.behaviour = Behaviour::Works;
    RunFor(130);
    store.onBuy = [&](const std::string& id) { store.ReportPayment(id); };
    EXPECT_EQ(ResultOf(Buy(Small)), "bought");
}

TEST_F(UnreliableStoreTest, FailedFetchDoesNotBlockTheNextOne) {
    Start(5);
    for (const Behaviour behaviour : {Behaviour::NeverAnswers, Behaviour::Throws}) {
        store.behaviour = behaviour;
        // Makes new.1 and new.2, as the value goes through int. 61 seconds are enough for either
        // search to fail. The last check finds this ID in the store although the second search
        // names another, so the failed one has been repeated by then.
        const std::string id = "new." + std::to_string(static_cast<int>(behaviour));
        const Task<bool> search = Service<PurchaseManager>().Fetch({{.ID = id}});
        RunFor(61);
        EXPECT_FALSE(search.Result());
        store.behaviour = Behaviour::Works;
        const Task<bool> next = Service<PurchaseManager>().Fetch({{.ID = "after " + id}});
        RunFor(1);
        EXPECT_TRUE(next.Result());
        EXPECT_TRUE(store.Find(id));
    }
}

/// Whatever the store does, every payment is granted exactly once, and the player can continue to buy.
TEST_F(UnreliableStoreTest, GrantsEveryPaymentOnceWithRandomAnswers) {
    Start(5);
    // With a fixed seed each run draws the same numbers. The modulo keeps this so across standard
    // libraries, which may implement the standard distributions differently.
    std::mt19937 chance(7);
    const auto draw = [&](size_t count) { return chance() % count; };
    std::vector<std::string> open;  // purchases that the store has not answered yet
    const auto answer = [&](const std::string& id) {
        switch (draw(5)) {
            case 0: return store.ReportPayment(id);
            case 1: return store.ReportPayment(id, 3);
            case 2: return store.OnFailed(id, PurchaseFailureReason::UserCancelled, "");
            case 3: return store.OnFailed(id, PurchaseFailureReason::Unknown, ""), store.ReportPayment(id);
            default: open.push_back(id);
        }
    };
    int bought = 0;
    for (int turn = 0; turn < 30; ++turn) {
        std::string unanswered;
        store.behaviour = draw(6) == 0 ? Behaviour::Throws : Behaviour::Works;
        const bool isQuick = draw(2) == 0;
        // The hook captures variables of this turn, so it must be replaced before the next Buy. If
        // the answer isn't quick, it comes after a wait of 0 to 39 seconds.
        store.onBuy = [&](const std::string& id) {
            if (isQuick)
                answer(id);
            else
                unanswered = id;
        };
        const Task<PurchaseResult> purchase = Buy(std::array{Small, Medium, Large}[draw(3)]);
        RunFor(static_cast<double>(draw(40)));
        if (!unanswered.empty()) answer(unanswered);
        if (!open.empty() && draw(3) == 0) {
            answer(std::string(open.back()));
            open.pop_back();
        }
        if (!purchase.HasEnded()) {
            // 40 seconds are more than the 35 after which the back key works in the other tests,
            // so the purchase must have ended at the assertion, whatever was drawn.
            RunFor(40);
            PressBack();
        }
        ASSERT_TRUE(purchase.HasEnded()) << turn;
        bought += ResultOf(purchase) == "bought";
    }
    EXPECT_GT(bought, 5);
    RunFor(300);
    store.behaviour = Behaviour::Works;
    store.onBuy = [&](const std::string& id) { store.ReportPayment(id); };
    for (const char* id : {Small, Medium, Large}) EXPECT_EQ(ResultOf(Buy(id)), "bought");
    GrantStoredRewards();
    EXPECT_EQ(Coins(), 50 + CoinsPaid());
    EXPECT_EQ(Service<ProfileManager>().Get<PaymentProfile>().GetPaymentCNT(Period::Total), std::ssize(store.paid));
    // Acknowledgements are compared after a save. They are kept in a set, so repeated ones can't
    // make up for a missing one.
    SaveProfile();
    RunFor(0.1);
    EXPECT_EQ(store.acknowledged.size(), store.paid.size());
}

// ---- Adverts -------------------------------------------------------------------------------------------------------

/// A fake advert network that fails in all possible ways.
class UnreliableAdverts final : public IAdvertNetwork {
public:
    Behaviour behaviour = Behaviour::Works;  // while loading
    int answers = 1;                         // number of answers to each load
    int loads = 0;
    std::function<void(AdvertData)> onShow;
    std::set<std::string> loaded;

    std::string Name() const override { return "Unreliable"; }
    // The game must load adverts although this fails, because IsInitialized still says that it
    // may.
    Task<> Initialize(Account) override { throw std::runtime_error("Simulated network failure"); }
    bool IsInitialized() const override { return true; }
    // The count comes first, so loads that throw or get no answer are included. answers is a
    // number of callbacks and also the outcome: 1 means loaded, 2 means two LoadFailed for the
    // same load and no advert.
    void Load(AdvertType type, const std::string& unitID) override {
        if (type == AdvertType::Rewarded) ++loads;
        if (behaviour == Behaviour::Throws) throw std::runtime_error("Simulated network failure");
        if (behaviour == Behaviour::NeverAnswers) return;
        if (answers == 1) loaded.insert(unitID);
        for (int answer = 0; answer < answers; ++answer)
            OnCallback(answers == 1 ? AdvertCallback::Loaded : AdvertCallback::LoadFailed,
                       {.Type = type, .UnitID = unitID});
    }
    bool IsReady(AdvertType, const std::string& unitID) const override { return loaded.contains(unitID); }
    void Show(AdvertType type, const std::string& unitID, const std::string& placement, bool) override {
        loaded.erase(unitID);
        onShow({.Type = type, .UnitID = unitID, .Placement = placement});
    }
    void ShowBanner(const std::string&, const std::string&) override {}
    void HideBanner(const std::string&) override {}
    float BannerHeight() const override { return 0; }
    bool IsConsentRequired() const override { return false; }
    bool HasUserConsent() const override { return false; }
    void SetUserConsent(bool) override {}
    Task<bool> ShowConsent() override { return Done(false); }
    void ShowDebugger() override {}
};

class UnreliableAdvertsTest : public GameFixture {
protected:
    UnreliableAdvertsTest() {
        Current<RootContainer>().container->BindExternal<IAdvertNetwork>(network);
        Current<RootContainer>().container->BindExternal<ZUV>(analytics);
    }
    static bool IsReady() { return Service<AdvertManager>().IsReady("AdRefillLives"); }
    UnreliableAdverts network;
    FakeAnalytics analytics;
    const LogLines log;
};

TEST_F(UnreliableAdvertsTest, WatchedAdvertsSucceedAndSilentOnesTimeOut) {
    using enum AdvertCallback;
    struct Case {
        const char* name;
        std::vector<AdvertCallback> callbacks;
        AdvertResult result;
        double seconds;  // until the result is known
    };
    const Case cases[] = {{"watched", {Displayed, ReceivedReward, Hidden}, AdvertResult::Success, 0},
                          {"rewarded after closing", {Displayed, Hidden, ReceivedReward}, AdvertResult::Success, 0},
                          {"closed early", {Displayed, Hidden}, AdvertResult::Dismiss, 0.5},
                          {"every callback twice",
                           {Displayed, Displayed, ReceivedReward, ReceivedReward, Hidden, Hidden},
                           AdvertResult::Success,
                           0},
                          {"no callback", {}, AdvertResult::Failure, 10},
                          {"displayed, but never closed", {Displayed}, AdvertResult::Failure, 120},
                          {"rewarded, but never closed", {Displayed, ReceivedReward}, AdvertResult::Success, 0}};
    Start(5);
    auto& journal = Service<AdvertJournal>();
    for (const Case& one : cases) {
        SCOPED_TRACE(one.name);
        journal.Reset();
        analytics.events.clear();
        network.onShow = [&](const AdvertData& advert) {
            for (const AdvertCallback what : one.callbacks) network.OnCallback(what, advert);
        };
        const auto watch = Service<AdvertManager>().Watch("AdRefillLives");
        // 0.2 seconds before the limit the result must still be open, and 0.3 seconds after the
        // limit it must be there: 9.8 and 10.3 seconds for "no callback". With zero, it is there
        // as soon as Watch returns. An early close takes half a second because ReceivedReward may
        // follow Hidden.
        if (one.seconds > 0) RunFor(one.seconds - 0.2);
        EXPECT_EQ(watch.HasEnded(), one.seconds == 0);
        RunFor(0.5);
        ASSERT_TRUE(watch.HasEnded());
        EXPECT_EQ(watch.Result(), one.result);
        EXPECT_EQ(journal.CountAll(AdvertAction::Watch), one.result == AdvertResult::Success ? 1 : 0);
        EXPECT_EQ(analytics.Of("advert_dismiss").size(), one.result == AdvertResult::Dismiss ? 1u : 0u);
        RunFor(125);
        EXPECT_TRUE(IsReady()) << "The next advert should be ready";
    }
}

/// The result depends only on whether the network reports a reward, not on the order of its callbacks.
TEST_F(UnreliableAdvertsTest, CallbacksMayArriveInAnyOrder) {
    using enum AdvertCallback;
    Start(5);
    for (const bool isSeen : {true, false}) {
        std::vector<AdvertCallback> callbacks{Displayed, Clicked, Hidden, Hidden, RevenuePaid};
        if (isSeen) callbacks.push_back(ReceivedReward);
        // Starting in sorted order is what lets the loop see all orders. As Hidden is there twice,
        // these are 360 with the reward and 60 without.
        std::ranges::sort(callbacks);
        do {
            Service<AdvertJournal>().Reset();
            network.onShow = [&](const AdvertData& advert) {
                for (const AdvertCallback what : callbacks) network.OnCallback(what, advert);
            };
            const auto watch = Service<AdvertManager>().Watch("AdRefillLives");
            RunFor(0.6);
            ASSERT_TRUE(watch.HasEnded() && IsReady()) << testing::PrintToString(callbacks);
            ASSERT_EQ(watch.Result(), isSeen ? AdvertResult::Success : AdvertResult::Dismiss)
                << testing::PrintToString(callbacks);
        } while (std::ranges::next_permutation(callbacks).found);
    }
}

TEST_F(UnreliableAdvertsTest, LoadsAgainUntilThereIsAnAdvert) {
    const auto fail = [&] {
        Service<AdvertManager>().Watch("AdRefillLives").Forget();
        RunFor(0.1);
    };
    network.onShow = [&](const AdvertData& advert) { network.OnCallback(AdvertCallback::DisplayFailed, advert); };
    network.behaviour = Behaviour::NeverAnswers;
    Start(5);
    EXPECT_FALSE(IsReady());
    network.behaviour = Behaviour::Works;
    RunFor(65);
    EXPECT_TRUE(IsReady());

    network.behaviour = Behaviour::Throws;
    fail();
    EXPECT_FALSE(IsReady());
    network.behaviour = Behaviour::Works;
    RunFor(3);
    EXPECT_TRUE(IsReady());

    network.answers = 2;
    // Set to zero before fail, because the load after the failed display counts as well. Each of
    // the six loads is answered by two LoadFailed, twelve in all.
    network.loads = 0;
    fail();
    RunFor(65);
    EXPECT_EQ(network.loads, 6) << "Two failure callbacks for each load should not double the number of loads";
}

}  // namespace
