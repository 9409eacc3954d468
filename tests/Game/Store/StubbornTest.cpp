/*
 * Tests purchases and adverts against a platform store and an advert network that answer late,
 * repeatedly, with errors or not at all. The fixtures bind the two fakes into the root container
 * before a test starts the game, so the game's managers call them like real ones. Answers go back
 * through OnPaid, OnFailed and OnCallback, either from hooks inside the call or later, when a test
 * reports them itself. The store keeps a list of what it has charged, and the tests compare the
 * player's coins with it.
 */
#include <deque>
#include <set>

#include "Core/Screens/Windows/TimeoutScreen.h"
#include "Game/Adverts/AdvertJournal.h"
#include "Game/Adverts/AdvertManager.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Store/PurchaseManager.h"

namespace {

using namespace std::string_literals;

// The store obeys this in Fetch and Buy, the network in Load. Silent affects only the store's
// fetches: its Buy still calls onBuy. The tests also use the numbers, 1 for Silent and 2 for
// Angry.
enum class Mood { Helpful, Silent, Angry };  // who is angry throws

/// A store at its worst: it answers when and as often as a test says, or never.
class StubbornStore final : public IPlatformStore {
public:
    Mood mood = Mood::Helpful;
    std::function<void(const std::string&)> onBuy = [](const std::string&) {};
    std::vector<StoreTransaction> paid;
    std::set<std::string> acknowledged;

    Task<std::string> Initialize(std::vector<std::string> storeIDs) override { return Fetch(std::move(storeIDs)); }
    // This is no coroutine, so the angry store throws straight out of the call instead of
    // returning a failed task. The silent one returns a task that stays open for good. Known
    // products are skipped, so a repeated fetch adds no second entry.
    Task<std::string> Fetch(std::vector<std::string> storeIDs) override {
        if (mood == Mood::Angry) throw std::runtime_error("The store is angry");
        if (mood == Mood::Silent) return _never.GetTask();
        for (const std::string& id : storeIDs) {
            if (!Find(id)) _products.push_back({id, 4.99, "$4.99", "USD"});
        }
        return Done(""s);
    }
    const StoreProduct* Find(const std::string& storeID) const override {
        const auto found = std::ranges::find(_products, storeID, &StoreProduct::StoreID);
        return found == _products.end() ? nullptr : &*found;
    }
    // The hook runs before the throw, so an angry store can report a payment and then fail the
    // same call. The game still has to grant it.
    void Buy(const std::string& storeID) override {
        onBuy(storeID);
        if (mood == Mood::Angry) throw std::runtime_error("The store is angry");
    }
    void Acknowledge(const std::string& transactionID) override { acknowledged.insert(transactionID); }

    // One call is one payment, however often it is told: with three tellings paid grows by one,
    // and OnPaid gets the same transaction ID three times. The local copy stays valid even if a
    // listener causes another payment and the vector moves its elements.
    void TakeMoney(const std::string& storeID, int tellings = 1) {
        const StoreTransaction payment = paid.emplace_back(Current<Chance>().NewGuid(), storeID, "");
        for (; tellings > 0; --tellings) OnPaid(payment);
    }

private:
    // Find returns pointers into this container, and push_back on a deque leaves them valid. A
    // vector could move the products when a later fetch adds one.
    std::deque<StoreProduct> _products;
    const TaskSource<std::string> _never;
};

class StubbornStoreTest : public GameFixture {
protected:
    static constexpr const char* Few = "streetkitchen.coins.1";
    static constexpr const char* More = "streetkitchen.coins.2";
    static constexpr const char* Many = "streetkitchen.coins.3";

    StubbornStoreTest() {
        SkipEvents();
        Current<RootContainer>().container->BindExternal<IPlatformStore>(store);
    }
    static Task<PurchaseResult> Buy(const std::string& id) {
        return Service<PurchaseManager>().Purchase("bank", *Service<PurchasingSettings>().Config()->Get(id), {});
    }
    static std::string How(const Task<PurchaseResult>& purchase) {
        if (!purchase.HasEnded()) return "waiting";
        const PurchaseResult result = purchase.Result();
        if (result.Status == PurchaseStatus::Failure) return EnumToText(result.Reason);
        return result.Status == PurchaseStatus::Success ? "bought" : "left";
    }
    static void GiveUp() {
        Current<Input>().PressKey(Input::Key::Back);
        Current<Input>().ReleaseKey(Input::Key::Back);
        RunFor(1);
    }
    // Counts what was charged, not what was told, so a payment that is told three times counts
    // once. The tests expect 50 coins besides.
    int64_t CoinsPaid() const {
        int64_t coins = 0;
        for (const StoreTransaction& payment : store.paid)
            coins += CoinsIn(Service<PurchasingSettings>().Config()->Get(payment.StoreID)->Reward.AllPacks());
        return coins;
    }
    static void Take() {
        Service<RewardManager>().Restore = nullptr;
        Play(1);
        RunFor(1);
    }
    StubbornStore store;
    const LogLines log;
};

TEST_F(StubbornStoreTest, WhoseStoreNeverAnswersCanBuyOtherThings) {
    Start(5);
    const Task<PurchaseResult> first = Buy(Few);
    RunFor(10);
    GiveUp();
    EXPECT_EQ(How(first), "waiting") << "it may still come";
    EXPECT_EQ(How(Buy(More)), "ExistingPurchasePending") << "one at a time";
    // With the first 10 seconds and the one in GiveUp, these 25 make 36, and now the back key ends
    // the wait. The product itself stays blocked because its payment may still come.
    RunFor(25);
    GiveUp();
    EXPECT_EQ(How(first), "left");
    EXPECT_STREQ(first.Result().Explanation(), "purchase.pending") << "perhaps he has paid";
    EXPECT_EQ(How(Buy(Few)), "ExistingPurchasePending") << "he might pay twice";

    store.onBuy = [&](const std::string& id) { store.TakeMoney(id); };
    EXPECT_EQ(How(Buy(More)), "bought");
    store.onBuy = [](const std::string&) {};
    const Task<PurchaseResult> another = Buy(Many);
    // A failure reported for Few must not touch the open purchase of Many, even though Few was
    // left without an answer earlier.
    store.OnFailed(Few, PurchaseFailureReason::Unknown, "after a long time");
    EXPECT_EQ(How(another), "waiting") << "that was another one";
    store.OnFailed("", PurchaseFailureReason::PaymentDeclined, "");
    EXPECT_EQ(How(another), "PaymentDeclined");
    EXPECT_STREQ(another.Result().Explanation(), "purchase.failure.title");
    store.onBuy = [&](const std::string& id) { store.OnFailed(id, PurchaseFailureReason::Unknown, ""); };
    EXPECT_STREQ(Buy(Many).Result().Explanation(), "purchase.pending") << "the store doesn't know either";
    store.onBuy = [](const std::string&) {};

    Buy(Few).Forget();
    RunFor(35);
    GiveUp();
    RunFor(300);
    store.onBuy = [&](const std::string& id) { store.TakeMoney(id); };
    EXPECT_EQ(How(Buy(Few)), "bought");
    Take();
    EXPECT_EQ(Coins(), 50 + CoinsPaid());
}

TEST_F(StubbornStoreTest, WhatComesLateIsShownAtOnce) {
    Start(5);
    const Task<PurchaseResult> purchase = Buy(Few);
    RunFor(35);
    GiveUp();
    EXPECT_EQ(How(purchase), "left");
    store.TakeMoney(Few);
    RunFor(4);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), 50 + CoinsPaid());
}

/// He has paid, and the game has ended before the store could say so. It does when he is home again.
TEST_F(StubbornStoreTest, WhatWasPaidBeforeTheStartIsShownAtOnceToo) {
    Start(5);
    ComeHome();
    CloseAll();
    store.TakeMoney(Few);
    RunFor(4);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), 50 + CoinsPaid());
}

/// The level ends while the store still thinks about it.
TEST_F(StubbornStoreTest, WhatIsOpenWhenALevelEndsStopsNothingElse) {
    Start(5);
    const Task<PurchaseResult> purchase = Buy(Few);
    RunFor(3);
    // Three seconds are too few for the back key, so it is the end of the level that ends the
    // purchase. The payment for Few comes later and still counts.
    Play(6);
    EXPECT_EQ(How(purchase), "left");
    store.onBuy = [&](const std::string& id) { store.TakeMoney(id); };
    EXPECT_EQ(How(Buy(More)), "bought");
    store.TakeMoney(Few);
    Take();
    EXPECT_EQ(Coins(), 50 + CoinsPaid());
}

class LateStoreTest : public StubbornStoreTest, public testing::WithParamInterface<Mood> {};
INSTANTIATE_TEST_SUITE_P(StubbornStoreTest, LateStoreTest, testing::Values(Mood::Silent, Mood::Angry));

TEST_P(LateStoreTest, SellsOnceItIsOpen) {
    // Set before Start, so that the first fetch fails too. The test asks for no other: within 130
    // seconds the game must do so itself, even if the silent store has left the first task open.
    store.mood = GetParam();
    Start(5);
    EXPECT_EQ(How(Buy(Few)), "PurchasingUnavailable");
    store.mood = Mood::Helpful;
    RunFor(130);
    store.onBuy = [&](const std::string& id) { store.TakeMoney(id); };
    EXPECT_EQ(How(Buy(Few)), "bought");
}

TEST_F(StubbornStoreTest, OneSearchThatFailsStopsNoOther) {
    Start(5);
    for (const Mood mood : {Mood::Silent, Mood::Angry}) {
        store.mood = mood;
        // Gives new.1 and new.2. Both searches must end without success within 61 seconds, even
        // the one whose task stays open. The second search asks for another ID, yet this one must
        // be known afterwards, so what failed has to be fetched again.
        const std::string id = "new." + std::to_string(static_cast<int>(mood));
        const Task<bool> search = Service<PurchaseManager>().Fetch({{.ID = id}});
        RunFor(61);
        EXPECT_FALSE(search.Result());
        store.mood = Mood::Helpful;
        const Task<bool> next = Service<PurchaseManager>().Fetch({{.ID = "after " + id}});
        RunFor(1);
        EXPECT_TRUE(next.Result());
        EXPECT_TRUE(store.Find(id));
    }
}

/// Whatever the store does, what he has paid is his, once, and he can go on buying.
TEST_F(StubbornStoreTest, NoMoneyIsLostWhateverItSays) {
    Start(5);
    std::mt19937 chance(7);
    const auto draw = [&](size_t count) { return chance() % count; };
    std::vector<std::string> open;  // what it hasn't answered
    // Draws one of five answers: a payment, a payment told three times, a cancellation, an unknown
    // failure followed by the payment, or none for now. In the last case the ID waits in open for
    // a later turn.
    const auto answer = [&](const std::string& id) {
        switch (draw(5)) {
            case 0: return store.TakeMoney(id);
            case 1: return store.TakeMoney(id, 3);
            case 2: return store.OnFailed(id, PurchaseFailureReason::UserCancelled, "");
            case 3: return store.OnFailed(id, PurchaseFailureReason::Unknown, ""), store.TakeMoney(id);
            default: open.push_back(id);
        }
    };
    int bought = 0;
    for (int turn = 0; turn < 30; ++turn) {
        std::string wanted;
        store.mood = draw(6) == 0 ? Mood::Angry : Mood::Helpful;
        const bool isQuick = draw(2) == 0;
        // A quick store answers inside Buy, a slow one only after the wait below. The cast gives
        // both branches the type void. The hook refers to variables of this turn, so it must be
        // replaced before the next Buy.
        store.onBuy = [&](const std::string& id) { isQuick ? answer(id) : void(wanted = id); };
        const Task<PurchaseResult> purchase = Buy(std::array{Few, More, Many}[draw(3)]);
        RunFor(static_cast<double>(draw(40)));
        if (!wanted.empty()) answer(wanted);
        if (!open.empty() && draw(3) == 0) {
            // A copy, because answer may add to open. If it draws no answer again, {A} becomes {A,
            // A} and pop_back leaves {A}, so the purchase stays open once.
            answer(std::string(open.back()));
            open.pop_back();
        }
        if (!purchase.HasEnded()) RunFor(40), GiveUp();
        ASSERT_TRUE(purchase.HasEnded()) << turn;
        bought += How(purchase) == "bought";
    }
    EXPECT_GT(bought, 5);
    RunFor(300);
    store.mood = Mood::Helpful;
    store.onBuy = [&](const std::string& id) { store.TakeMoney(id); };
    for (const char* id : {Few, More, Many}) EXPECT_EQ(How(Buy(id)), "bought");
    Take();
    EXPECT_EQ(Coins(), 50 + CoinsPaid());
    EXPECT_EQ(Service<ProfileManager>().Get<PaymentProfile>().GetPaymentCNT(Period::Total), std::ssize(store.paid));
    SaveProfile();
    RunFor(0.1);
    EXPECT_EQ(store.acknowledged.size(), store.paid.size());
}

// ---- Adverts -------------------------------------------------------------------------------------------------------

/// An advert network at its worst.
class StubbornAdverts final : public IAdvertNetwork {
public:
    Mood mood = Mood::Helpful;  // while it loads
    int answers = 1;            // to each load
    int loads = 0;
    std::function<void(AdvertData)> onShow;
    std::set<std::string> loaded;

    std::string Name() const override { return "Stubborn"; }
    Task<> Initialize(Account) override { throw std::runtime_error("The network is angry"); }
    bool IsInitialized() const override { return true; }
    // Loads count before the mood can stop them, but only those of rewarded films. With one answer
    // the unit is ready before the callback says so. With two, LoadFailed comes twice for one load
    // and nothing becomes ready.
    void Load(AdvertType type, const std::string& unitID) override {
        if (type == AdvertType::Rewarded) ++loads;
        if (mood == Mood::Angry) throw std::runtime_error("The network is angry");
        if (mood == Mood::Silent) return;
        if (answers == 1) loaded.insert(unitID);
        for (int answer = 0; answer < answers; ++answer)
            OnCallback(answers == 1 ? AdvertCallback::Loaded : AdvertCallback::LoadFailed,
                       {.Type = type, .UnitID = unitID});
    }
    bool IsReady(AdvertType, const std::string& unitID) const override { return loaded.contains(unitID); }
    // The film is used up before the hook runs, so a new load that one of its callbacks starts
    // isn't erased. onShow has no default: it must be set before a film is shown, since an empty
    // std::function throws.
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

class StubbornAdvertsTest : public GameFixture {
protected:
    StubbornAdvertsTest() {
        Current<RootContainer>().container->BindExternal<IAdvertNetwork>(network);
        Current<RootContainer>().container->BindExternal<ZUV>(analytics);
    }
    static bool IsReady() { return Service<AdvertManager>().IsReady("AdRefillLives"); }
    StubbornAdverts network;
    FakeAnalytics analytics;
    const LogLines log;
};

TEST_F(StubbornAdvertsTest, WhoHasSeenAFilmIsRewardedAndNobodyWaitsForEver) {
    using enum AdvertCallback;
    struct Case {
        const char* name;
        std::vector<AdvertCallback> said;
        AdvertResult result;
        double seconds;  // until he knows
    };
    const Case cases[] = {{"seen", {Displayed, ReceivedReward, Hidden}, AdvertResult::Success, 0},
                          {"in another order", {Displayed, Hidden, ReceivedReward}, AdvertResult::Success, 0},
                          {"left", {Displayed, Hidden}, AdvertResult::Dismiss, 0.5},
                          {"all of it twice",
                           {Displayed, Displayed, ReceivedReward, ReceivedReward, Hidden, Hidden},
                           AdvertResult::Success,
                           0},
                          {"silent", {}, AdvertResult::Failure, 10},
                          {"stuck", {Displayed}, AdvertResult::Failure, 120},
                          {"never gone", {Displayed, ReceivedReward}, AdvertResult::Success, 0}};
    Start(5);
    auto& journal = Service<AdvertJournal>();
    for (const Case& one : cases) {
        SCOPED_TRACE(one.name);
        journal.Reset();
        analytics.events.clear();
        network.onShow = [&](const AdvertData& advert) {
            for (const AdvertCallback what : one.said) network.OnCallback(what, advert);
        };
        const auto watch = Service<AdvertManager>().Watch("AdRefillLives");
        // Looks shortly before and after the limit: with 0.5 the film must still be open at 0.3
        // seconds and be over at 0.8, with 120 at 119.8 and 120.3. Zero means that Watch returns a
        // task that has ended already.
        if (one.seconds > 0) RunFor(one.seconds - 0.2);
        EXPECT_EQ(watch.HasEnded(), one.seconds == 0);
        RunFor(0.5);
        ASSERT_TRUE(watch.HasEnded());
        EXPECT_EQ(watch.Result(), one.result);
        EXPECT_EQ(journal.CountAll(AdvertAction::Watch), one.result == AdvertResult::Success ? 1 : 0);
        EXPECT_EQ(analytics.Of("advert_dismiss").size(), one.result == AdvertResult::Dismiss ? 1u : 0u);
        RunFor(125);
        EXPECT_TRUE(IsReady()) << "the next one can play";
    }
}

/// Only whether it was seen decides, and not when the network says what.
TEST_F(StubbornAdvertsTest, AFilmEndsInWhateverOrderItIsTold) {
    using enum AdvertCallback;
    Start(5);
    for (const bool isSeen : {true, false}) {
        std::vector<AdvertCallback> said{Displayed, Clicked, Hidden, Hidden, RevenuePaid};
        if (isSeen) said.push_back(ReceivedReward);
        // next_permutation stops when it is back at the sorted order, so only a sorted start
        // covers every order. Hidden occurs twice, which makes 6! / 2 = 360 orders with the reward
        // and 5! / 2 = 60 without.
        std::ranges::sort(said);
        do {
            Service<AdvertJournal>().Reset();
            network.onShow = [&](const AdvertData& advert) {
                for (const AdvertCallback what : said) network.OnCallback(what, advert);
            };
            const auto watch = Service<AdvertManager>().Watch("AdRefillLives");
            RunFor(0.6);
            ASSERT_TRUE(watch.HasEnded() && IsReady()) << testing::PrintToString(said);
            ASSERT_EQ(watch.Result(), isSeen ? AdvertResult::Success : AdvertResult::Dismiss)
                << testing::PrintToString(said);
        } while (std::ranges::next_permutation(said).found);
    }
}

TEST_F(StubbornAdvertsTest, ItIsAskedForAnotherFilmUntilItHasOne) {
    const auto fail = [&] {
        Service<AdvertManager>().Watch("AdRefillLives").Forget();
        RunFor(0.1);
    };
    network.onShow = [&](const AdvertData& advert) { network.OnCallback(AdvertCallback::DisplayFailed, advert); };
    network.mood = Mood::Silent;
    Start(5);
    EXPECT_FALSE(IsReady());
    network.mood = Mood::Helpful;
    RunFor(65);
    EXPECT_TRUE(IsReady());

    network.mood = Mood::Angry;
    fail();
    EXPECT_FALSE(IsReady());
    network.mood = Mood::Helpful;
    RunFor(3);
    EXPECT_TRUE(IsReady());

    network.answers = 2;
    // Reset before fail, so that the first load after the lost film counts. Six loads bring twelve
    // refusals, and the second refusal of a load must not start another one.
    network.loads = 0;
    fail();
    RunFor(65);
    EXPECT_EQ(network.loads, 6) << "whoever says no twice is not asked twice as often";
}

}  // namespace
