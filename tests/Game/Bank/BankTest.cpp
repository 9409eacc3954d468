/*
 * Opens the bank in a running game and checks what the player sees, pays and receives there, from
 * declined payments and page swipes to the free gift for an advert and the confirmation of
 * purchases by a server. Show() returns a task that ends when the bank closes, and tests that do
 * not care about the end drop it. The lines of the bank are searched in the scene, while balances
 * and reports come from the services. Time has to run after each action, because windows, rewards
 * and animations need frames to follow.
 */
#include <set>

#include "Core/Basics/Json/Json.h"
#include "Core/Services/Web/ServerConfig.h"
#include "Fakes.h"
#include "Game/Adverts/AdvertJournal.h"
#include "Game/Adverts/PracticeAdverts.h"
#include "Game/Bank/BankManager.h"
#include "Game/Bank/BankWindow.h"
#include "Game/FakeAnalytics.h"
#include "Game/Gallery.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"
#include "Game/Store/PracticeStore.h"
#include "Game/Store/PurchaseManager.h"

namespace {

class BankTest : public GameFixture {
protected:
    BankTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }
    void Begin() {
        Start(5);
        Service<PracticeStore>().AsksPlayer = false;
        // Tests compare the complete list of bank events, so whatever the start has reported must
        // go first.
        analytics.events.clear();
    }
    // Collects the lines from the current scene, so it has to be called again after the bank has
    // been closed and reopened.
    static std::vector<BankItemView*> Lines() {
        std::vector<BankItemView*> lines;
        for (const auto& root : Current<Scene>().Roots())
            std::ranges::copy(root->GetAllInChildren<BankItemView>(), std::back_inserter(lines));
        return lines;
    }
    static void BuyCoins() {
        const auto type = [](const BankItemView* line) { return line->Model->Item->Type; };
        const auto lines = Lines();
        const auto coins = std::ranges::find(lines, BankItemType::Pack, type);
        // ASSERT_NE needs a function that returns void. On failure it leaves only this helper, and
        // the test goes on.
        ASSERT_NE(coins, lines.end());
        TapAt(*(*coins)->Owner().Find("Buy"));
    }
    /// Opens the bank at home and returns the position of the button that sells tricks for coins.
    Vector2 PriceOfTricks() {
        EXPECT_TRUE(TapButton("Bank"));
        RunFor(2);
        const auto lines = Lines();
        const auto box = std::ranges::find(lines, "tricks", [](const auto* line) { return line->Model->Item->ID; });
        // A position rather than the button is returned, so that tests can tap the same spot again
        // while another window covers it.
        return MiddleOf(*(*box)->Owner().Find("Buy"));
    }
    FakeAnalytics analytics;
    const LogLines log;
};

TEST_F(BankTest, PlayerCanBuyCoinsAndReturnToTheLevel) {
    Begin();
    const Task<BankResult> visit = Service<IBankManager>().Show("coins_buy_lives");
    RunFor(2);
    Service<PracticeStore>().Declines = true;
    BuyCoins();
    RunFor(2);
    // The declined payment changes nothing in the starting balance of 50, and the bank stays open
    // for a second try.
    EXPECT_EQ(Coins(), 50);
    Service<PracticeStore>().Declines = false;
    BuyCoins();
    RunFor(4);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), 50 + 200);
    EXPECT_FALSE(visit.HasEnded());
    ASSERT_TRUE(TapButton("Close"));
    RunFor(1);
    EXPECT_TRUE(visit.HasEnded());
    EXPECT_TRUE(CurrentBoard());
    // All four purchase reports end alike. The first pair belongs to the declined attempt, the
    // second to the successful one.
    const std::string line = " Default all pack coins.1 coins_buy_lives";
    EXPECT_THAT(
        analytics.Of("bank"),
        ElementsAre("bank_show Default all coins_buy_lives", "bank_purchase" + line, "bank_purchase_failure" + line,
                    "bank_purchase" + line, "bank_purchase_success" + line, "bank_hide Default all coins_buy_lives"));
    EXPECT_THAT(log.errors, ElementsAre("[Purchase] Failure: streetkitchen.coins.1 with reason: PaymentDeclined\n"));
}

TEST_F(BankTest, CoinsButtonOpensThePageWithCoins) {
    Begin();
    const auto visit = [this](const char* button) {
        EXPECT_TRUE(TapButton(button)) << button;
        RunFor(2);
        std::set<BankItemType> visible;
        for (const BankItemView* line : Lines()) {
            const Transform& transform = line->GetTransform();
            const Vector2 middle = transform.ToWorld(transform.LocalRect().Center());
            const float x = Camera::Of(line->Owner().Layer)->WorldToScreen(middle).x;
            // Pages lie side by side, so the horizontal position alone decides what is visible.
            // Using the middle of a line keeps a neighbouring page from counting if only its edge
            // reaches the screen.
            if (x > 0 && x < Current<Display>().Size().x) visible.insert(line->Model->Item->Type);
        }
        return visible;
    };
    const std::set bundles{BankItemType::Bundle}, coins{BankItemType::Advert, BankItemType::Pack};
    EXPECT_EQ(visit("Coins"), coins) << "The button should open the page with coins during a level";
    CloseAll();
    ComeHome();
    EXPECT_EQ(visit("Bank"), bundles);
    EXPECT_EQ(visit("Coins"), coins) << "The button should open the page with coins from another page of the bank";
    EXPECT_TRUE(TapButton("Home"));
    RunFor(1);
    EXPECT_EQ(visit("Coins"), coins) << "The button should open the page with coins at home";
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// The bank opens within a few frames, and the player may receive something else in each of them.
TEST_F(BankTest, AllLinesAppearEvenIfItemsArriveWhileItOpens) {
    Begin();
    std::vector<size_t> lines;
    for (int frame = 0; frame < 8; ++frame) {
        Play(5);
        Service<IBankManager>().Show("test").Forget();
        // The coin arrives 0 to 7 frames after the request, which covers up to about 0.12 seconds
        // of the opening.
        RunFor(frame / 60.0);
        Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, 1)}, "test"});
        RunFor(2);
        lines.push_back(Lines().size());
    }
    // Rules out that all rounds agree only because no line ever appeared.
    EXPECT_GT(lines.front(), 0u);
    EXPECT_THAT(lines, testing::Each(lines.front()));
}

/// A long slow swipe or a short fast one turns the page. After any other, the old page returns.
TEST_F(BankTest, SwipeNeverEndsBetweenTwoPages) {
    Begin();
    Service<IBankManager>().Show("test").Forget();
    RunFor(2);
    const auto& street = *Lines().front()->Owner().GetInParents<ScrollView>();
    struct Swipe {
        float distance, seconds, position;
    };
    // The order matters, as each swipe starts on the page where the last one ended. From page 1,
    // 300 pixels are too few and 600 lead to page 0. There, 200 pixels back fail within a second
    // but succeed within a tenth of one.
    for (const Swipe& swipe : {Swipe{300, 1, 1}, {600, 1, 0}, {-200, 1, 0}, {-200, 0.1f, 1}}) {
        Vector2 finger{540, 1750};
        Current<Input>().Press(finger);
        // The step is the share of the swipe done per frame: 1/60 for one second, which moves 300
        // pixels by 5 at a time, and 1/6 for a tenth of a second, which moves 200 by about 33.
        for (float step = 1 / 60.0f / swipe.seconds, at = 0; at < 1; at += step) {
            finger.x += swipe.distance * step;
            Current<Input>().Move(finger);
            RunFor(0.01);
        }
        // Resting before the lift takes the speed out of a slow swipe, so that only its distance
        // counts.
        if (swipe.seconds == 1) RunFor(0.5);
        Current<Input>().Lift(finger);
        RunFor(1);
        EXPECT_NEAR(street.Position().x, swipe.position, 0.001f)
            << swipe.distance << " pixels in " << swipe.seconds << " s";
    }
}

TEST_F(BankTest, BankWithAutoCloseClosesAfterAPurchase) {
    Begin();
    const auto corner = std::make_shared<BankSettings>();
    // The view and the icon do not exist, and the line has to appear all the same. Its requirement
    // demands that the player does not have 100 coins: it shows at 50, hides at 150 and returns at
    // 50.
    Json::Read(R"({"Config": {"ID": "corner", "Reference": "items/life", "Options": "AutoClose, ShowClose",
        "Items": [{"__type": "BankItemProduct", "Type": "Pack", "ID": "a", "Sale": "Best, Sale",
                   "View": "bank/of-a-later-version", "Icon": "art/of-a-later-version",
                   "ProductID": "streetkitchen.coins.1",
                   "VisibilityRequirements": [{"__type": "RequirementItemCheck", "Operator": "==", "Value": false,
                       "Packs": [{"__type": "ConsumablePack", "Reference": "items/coin", "Amount": 100}]}]}],
        "Segments": [{"Items": ["a"]}]}})",
               *corner);
    Service<BankRepository>().Register(corner);
    auto& bank = Service<IBankManager>();
    // An unknown ID gives a finished task at once, so its result can be read without letting time
    // pass.
    EXPECT_EQ(bank.Show("none", "test").Result(), BankResult::Unknown);
    EXPECT_THAT(log.errors, ElementsAre("[Bank] Can't open bank with ID: none - doesn't exist!"));

    // This time the bank is found by the item in its "Reference", not by its ID.
    const Task<BankResult> visit = bank.Show(Service<GameItemConfig>().Lives, "test");
    RunFor(2);
    const auto lines = Lines();
    const auto found = std::ranges::find(lines, "a", [](const auto* line) { return line->Model->Item->ID; });
    ASSERT_NE(found, lines.end());
    // A hidden line is only deactivated, so this reference stays good while the line goes and
    // comes back.
    const SceneObject& line = (*found)->Owner();
    for (const auto& [badge, isShown] : {std::pair{"Best", true}, {"Popular", false}, {"Sale", true}})
        EXPECT_EQ(line.Find(std::string("Sale/") + badge)->IsActive(), isShown) << badge;
    const auto add = [](int coins) {
        Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, coins)}, "test"});
        // Short enough that the line is still growing when its scale is checked below.
        RunFor(0.1);
    };
    add(100);
    EXPECT_FALSE(line.IsActive());
    add(-100);
    EXPECT_TRUE(line.IsActive());
    EXPECT_NE(line.GetTransform().LocalScale().x, 1) << "The line should appear with an animation";
    RunFor(1);

    BuyCoins();
    RunFor(4);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    ASSERT_TRUE(visit.HasEnded()) << "The bank should close by itself after the purchase";
    EXPECT_EQ(visit.Result(), BankResult::Success);
}

/// The button that closes the reward screen covers a price.
TEST_F(BankTest, RepeatedTapsOnTheRewardScreenBuyNothingElse) {
    Begin();
    ComeHome();
    CloseAll();
    // Enough coins for further purchases. With too few, a stray tap would buy nothing anyway and
    // the test would prove nothing.
    Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, 5000)}, "test"});
    const Vector2 button = PriceOfTricks();
    struct TapSeries {
        int taps;
        double pause;
    };
    for (const auto [taps, pause] :
         {TapSeries{2, 0.2}, TapSeries{2, 0.5}, TapSeries{3, 0.5}, TapSeries{5, 0.3}, TapSeries{10, 0.2}}) {
        const int64_t before = Coins();
        Current<Input>().Tap(button);
        RunFor(4);
        const int64_t cost = before - Coins();
        EXPECT_GT(cost, 0);
        for (int tap = 0; tap < taps; ++tap) {
            // The first tap closes the reward screen, and the following ones come down on the spot
            // where the price lies beneath it.
            Current<Input>().Tap(button);
            RunFor(pause);
        }
        RunFor(2);
        EXPECT_EQ(before - Coins(), cost) << taps << " taps, one every " << pause << " s, should buy nothing else";
        // Shows that the taps did reach the reward screen, and that no second one has opened.
        EXPECT_FALSE(Service<WindowManager>().Find("RewardScreenModel"));
    }
}

TEST_F(BankTest, TapRightAfterTheBankHasOpenedBuysNothing) {
    Begin();
    ComeHome();
    CloseAll();
    Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, 5000)}, "test"});
    const int64_t before = Coins();
    // The layout is the same at each opening, so the position measured now serves for all the taps
    // below.
    const Vector2 button = PriceOfTricks();
    for (const double delay : {0.2, 0.4, 0.5}) {
        ASSERT_TRUE(TapButton("Home"));
        RunFor(2);
        ASSERT_TRUE(TapButton("Bank"));
        RunFor(delay);
        Current<Input>().Tap(button);
        RunFor(2);
        EXPECT_EQ(Coins(), before) << delay;
    }
    // The same tap buys once the bank has been open for a while, which proves that the position
    // was right all along.
    Current<Input>().Tap(button);
    RunFor(2);
    EXPECT_LT(Coins(), before);
}

/// The gift in the bank, which is free for watching an advert.
class BankGiftTest : public BankTest {
protected:
    void Open() {
        Begin();
        Service<PracticeAdverts>().ShowsAdverts = false;
        OpenBank();
    }
    static void OpenBank() {
        Service<IBankManager>().Show("test").Forget();
        RunFor(2);
    }
    // Searches anew on each call and needs an open bank with an advert among its lines.
    static const BankItemView& Line() {
        const auto lines = Lines();
        const auto type = [](const BankItemView* line) { return line->Model->Item->Type; };
        return **std::ranges::find(lines, BankItemType::Advert, type);
    }
    static const SceneObject& Gift() { return Line().Owner(); }
    static int64_t CoinsInGift() { return CoinsIn(Line().Model->Reward.AllPacks()); }
    static std::string State() { return Gift().Get<StateViewContainer>()->State(); }
};

TEST_F(BankGiftTest, ReturnsAfterItsPause) {
    Gallery gallery({1080, 1920});
    Open();
    EXPECT_EQ(State(), "Ready");
    for (int day = 1; day <= 2; ++day) {
        TapAt(*Gift().Find("Buy"));
        RunFor(2);
        ASSERT_TRUE(TapButton("Take"));
        RunFor(2);
        EXPECT_EQ(Coins(), 50 + CoinsInGift() * day);
        EXPECT_EQ(State(), "Timer");
        if (day == 1) gallery.Save("bank-gift-waits");
        // The pause lasts 14400 seconds. Stopping ten short leaves room for the few seconds played
        // since the gift was taken, and the last ten then carry the clock past the end.
        MoveClock(14400 - 10);
        RunFor(1);
        EXPECT_EQ(State(), "Timer");
        MoveClock(10);
        RunFor(1);
        EXPECT_EQ(State(), "Ready");
    }
    EXPECT_EQ(analytics.Of("bank_purchase_success").front(),
              "bank_purchase_success Default all advert AdBankGift test");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(BankGiftTest, ShowsNoCountdownWhileOnlyAnAdvertIsMissing) {
    struct Offline final : Network {
        bool IsReachable() const override { return false; }
    };
    const auto online = std::make_shared<Network>();
    Gallery gallery({1080, 1920});
    Begin();
    // Replaced after the start but before the bank opens, so the gift is due and lacks only the
    // connection.
    Context::Get().Set<Network>(std::make_shared<Offline>());
    OpenBank();
    EXPECT_EQ(State(), "Wait");
    gallery.Save("bank-gift-due");
    Context::Get().Set<Network>(online);
    // The open line has to notice the connection by itself, without a new visit to the bank.
    RunFor(0.1);
    EXPECT_EQ(State(), "Ready");
}

/// Whenever the game is killed, every advert that counts as watched has granted its gift, and none has done so twice.
TEST_F(BankGiftTest, KillingTheGameNeitherLosesNorDuplicatesIt) {
    constexpr int Rounds = 8;
    for (int round = 0; round < Rounds; ++round) {
        // The first number grows from 1 to 43 and the second one jumps between 0 and 8655, so the
        // rounds are cut off at different moments.
        PlayUntilKilled(1 + 6 * round, round * 1731 % 9000, [&](const auto& reportStep) {
            Open();
            // Ends the pause that a gift from the round before may have started, so the button is
            // ready again.
            MoveClock(14400);
            RunFor(1);
            TapAt(*Gift().Find("Buy"));
            for (int step = 0; true; ++step) {
                reportStep();
                RunFor(0.05);
                // Comes about one and a half seconds after the tap on the gift, so kills can fall
                // before and after the reward is taken.
                if (step == 30) TapButton("Take");
            }
        });
    }
    Start(5);
    Service<RewardManager>().Restore = nullptr;  // grants the gifts without showing them
    Play(5);
    const int64_t given = Coins() - 50;
    OpenBank();
    // Only whole gifts may have been paid: at least one for each advert in the journal, and at
    // most one per round.
    EXPECT_EQ(given % CoinsInGift(), 0);
    EXPECT_GT(given, 0);
    EXPECT_GE(given, CoinsInGift() * Service<AdvertJournal>().CountAll(AdvertAction::Watch));
    EXPECT_LE(given, CoinsInGift() * Rounds);
}

TEST_F(BankTest, PurchaseIsReportedUntilTheServerConfirmsIt) {
    FakeWeb& web = Install<Web, FakeWeb>();
    const auto buy = [&] {
        const Product product = *Service<PurchasingSettings>().Config()->Get("streetkitchen.coins.2");
        Service<PurchaseManager>().Purchase("bank", product, {.Category = "bank", .Item = "coins.2"}).Forget();
        RunFor(2);
    };
    Begin();
    // A reference, so the later checks see the list as it is at that moment.
    const auto& waiting = Service<InventoryManager>().GetUnverified();
    buy();
    EXPECT_EQ(waiting.size(), 1u);
    EXPECT_TRUE(web.requests.empty()) << "Nothing should be sent while no server is configured";
    EXPECT_EQ(analytics.Of("payments_client").size(), 1u);

    Json::Read(R"({"Servers": [{"Server": "Purchase", "Production": "https://server"}]})", Service<ServerConfig>());
    // The first three answers leave the purchase waiting for another attempt, and only the last
    // one settles it.
    std::vector<std::string> answers{"", "nonsense", R"({"status": "PENDING"})",
                                     R"({"status": "PURCHASED", "message": null})"};
    web.answer = [&](const WebRequest&) {
        const std::string answer = answers.front();
        // Each request uses up one answer, so the four passes below must not send more than one
        // request each.
        answers.erase(answers.begin());
        return WebResponse{.status = 200, .body = answer};
    };
    for (size_t pass = 1; pass <= 4; ++pass) {
        EXPECT_EQ(waiting.size(), 1u);
        // At a hundredfold speed, 6.1 seconds stand for about ten minutes, in which exactly one
        // attempt is due.
        Current<Loop>().TimeScale = 100;
        RunFor(6.1);
        Current<Loop>().TimeScale = 1;
        EXPECT_EQ(web.requests.size(), pass);
    }
    EXPECT_TRUE(waiting.empty());
    const JsonTree report = Json::Parse(web.requests.back().body);
    EXPECT_EQ(web.requests.back().address, "https://server/purchase/verify");
    EXPECT_LT(web.requests.back().maxResponseSize, 100'000u)
        << "The size of the answer should be limited, since the game freezes while it reads it";
    EXPECT_EQ(report["statistic"]["price"], 499);
    EXPECT_EQ(report["statistic"]["tags"]["value"], 1100);
    EXPECT_EQ(report["purchase"]["token"], Service<PracticeStore>().Payments().front().ID);
    // The pending answer is a regular one and logs nothing, so four answers leave two errors.
    EXPECT_THAT(log.errors, ElementsAre("[Purchase] OnVerifyFailure: Malformed response: EMPTY!",
                                        "[Purchase] OnVerifyFailure: Malformed response: "
                                        "unable to parse json - nonsense"));
}

/// There is one error, and no further attempt.
TEST_F(BankTest, UnreadableReceiptIsNotSentToTheServer) {
    FakeWeb& web = Install<Web, FakeWeb>();
    Begin();
    // With a server configured, the lack of requests at the end can only come from the receipts
    // themselves.
    Json::Read(R"({"Servers": [{"Server": "Purchase", "Production": "https://server"}]})", Service<ServerConfig>());
    for (const char* receipt : {"a scrap of paper", R"({"Payload": "ThisIsFakeReceiptData"})"}) {
        Service<IPlatformStore>().OnPaid({receipt, "streetkitchen.coins.2", receipt});
        RunFor(0.1);
        // Both purchases leave the waiting list at once, which is what prevents later attempts.
        EXPECT_TRUE(Service<InventoryManager>().GetUnverified().empty());
    }
    EXPECT_EQ(log.errors.size(), 1u);
    EXPECT_TRUE(web.requests.empty());
}

}  // namespace
