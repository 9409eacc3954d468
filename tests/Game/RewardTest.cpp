/*
 * Tests that gifts are granted once, shown properly and survive the end of the game. A gift is
 * either applied at once or stored and shown at home, and its payload tells the RewardManager
 * whether it is the same gift as one before. Most tests compare the coin balance before and after,
 * with taps on "Take" in between. The kill test also counts its promises in a record of the same
 * profile, so that count and coins are saved together.
 */
#include "Core/Screens/Rewards/RewardScreen.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"

namespace {

/// The number of gifts that the player has been promised.
class PromisedGifts final : public ProfileRecord {
    DESCRIBED(PromisedGifts)
public:
    int Count() const { return _count; }
    void SetCount(int count) { Set(_count, count); }

private:
    int _count = 0;
};
DESCRIBE(PromisedGifts) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    // Saved with the profile, so the count survives each kill and goes on from there after the
    // next start.
    is.Stored<&PromisedGifts::_count>("Count");
}

class RewardTest : public GameFixture {
protected:
    int64_t Coins() { return Service<ItemManager>().Amount(Service<GameItemConfig>().Hard); }
    // Each gift is worth 7 coins, so the balance shows how many were granted.
    RewardModel Gift(std::string payload) {
        return {std::move(payload), {Reward({ConsumablePack(Service<GameItemConfig>().Hard, 7)})}, "test"};
    }
};

TEST_F(RewardTest, GrantsAGiftWhenThePlayerTakesIt) {
    const LogLines log;
    Start(5);
    const int64_t coins = Coins();
    auto& rewards = Service<RewardManager>();
    rewards.Apply(Gift("one"), rewards.Restore).Forget();
    RunFor(2.5);
    // Showing the gift must not grant it yet. The coins come with the tap.
    EXPECT_EQ(Coins(), coins);
    EXPECT_TRUE(TapButton("Take"));
    RunFor(0.1);
    EXPECT_EQ(Coins(), coins + 7);
    RunFor(3);
    EXPECT_FALSE(TapButton("Take"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// Two gifts are stored and shown at home. While the player looks at the first one, both are granted elsewhere.
TEST_F(RewardTest, DoesNotGrantGiftsAgainThatWereGrantedElsewhere) {
    Start(5);
    const int64_t coins = Coins();
    auto& rewards = Service<RewardManager>();
    for (const char* payload : {"one", "two"}) rewards.Store(Gift(payload));
    ComeHome();
    // Without a function that shows the gift, Apply grants it within the call: the next line
    // checks the coins before another frame has run.
    for (const char* payload : {"one", "two"}) rewards.Apply(Gift(payload)).Forget();
    EXPECT_EQ(Coins(), coins + 14);
    while (TapButton("Take")) RunFor(4);
    EXPECT_EQ(Coins(), coins + 14);
}

/// The gift is stored and is to be shown after a celebration. The player has left the celebration and taken the gift at
/// home.
TEST_F(RewardTest, CollectIgnoresAGiftThatWasAlreadyTaken) {
    Start(5);
    const int64_t coins = Coins();
    auto& rewards = Service<RewardManager>();
    rewards.Store(Gift("one"));
    ComeHome();
    EXPECT_TRUE(TapButton("Take"));
    RunFor(4);
    // The payload equals that of the gift taken above, so this must neither show a screen nor add
    // another 7 coins.
    rewards.Collect(Gift("one"), rewards.Restore).Forget();
    RunFor(4);
    EXPECT_FALSE(TapButton("Take"));
    EXPECT_EQ(Coins(), coins + 7);
}

TEST_F(RewardTest, GroupsHaveTheirOwnPageAndEqualItemsAreMerged) {
    Start(5);
    const auto& items = Service<GameItemConfig>();
    std::vector<Reward> rewards{Reward({ConsumablePack(items.Hard, 5), ConsumablePack(items.Soft, 1)}),
                                Reward({ConsumablePack(items.Hard, 5)}), Reward({ConsumablePack(items.Lives, 1)})};
    rewards[2].Group = "a";
    rewards[1].Items.push_back({.Pack = ConsumablePack(items.NoAds, 1), .Hidden = true});
    std::vector<Packs> pages;
    for (const auto& page : RewardScreenModel(rewards).Pages) {
        pages.emplace_back();
        for (const RewardItem& item : page) pages.back().push_back(item.Pack);
    }
    // The grouped reward comes first on a page of its own. The other two share a page, where 5 and
    // 5 coins become 10, and the hidden item is left out.
    EXPECT_EQ(pages, (std::vector<Packs>{{ConsumablePack(items.Lives, 1)},
                                         {ConsumablePack(items.Hard, 10), ConsumablePack(items.Soft, 1)}}));
    EXPECT_TRUE(RewardScreenModel({Reward()}).Pages.empty());
}

/// The gift has two pages. One disappears before the next appears, and a tap in between must not skip the next one.
TEST_F(RewardTest, ShowsThePagesOfAGiftOneAfterAnother) {
    const LogLines log;
    Start(5);
    const auto& items = Service<GameItemConfig>();
    // Gives the amounts on all open reward screens, each followed by a space, such as "5 ", or an
    // empty text while no item is visible.
    const auto amounts = [] {
        std::string text;
        for (const auto& root : Current<Scene>().Roots()) {
            for (const RewardScreen* screen : root->GetAllInChildren<RewardScreen>()) {
                for (const ItemPackView* pack : screen->Owner().GetAllInChildren<ItemPackView>())
                    text += std::to_string(pack->Model.Value) + " ";
            }
        }
        return text;
    };
    // A screen that opens by itself needs one tap for each of its two pages. Otherwise one more
    // tap opens it first, and with automatic taking it needs none.
    const struct {
        bool opens, takes;
        int taps;  // until the screen closes
    } cases[] = {{true, false, 2}, {false, false, 3}, {true, true, 0}};
    for (const auto& [opens, takes, taps] : cases) {
        SCOPED_TRACE(taps);
        std::vector<Reward> rewards{Reward({ConsumablePack(items.Hard, 5)}), Reward({ConsumablePack(items.Soft, 6)})};
        rewards[0].Group = "a";
        const auto screen = std::make_shared<RewardScreenModel>(rewards, PurchaseTexts());
        screen->AutoOpen = opens;
        screen->AutoTake = takes;
        Service<WindowManager>().Show(screen);
        for (int tap = 0; tap < taps; ++tap) {
            RunFor(3);
            if (tap == 0) EXPECT_EQ(amounts(), opens ? "5 " : "");
            EXPECT_FALSE(screen->HideInitiation().HasEnded());
            EXPECT_TRUE(TapButton("Take"));
            RunFor(0.1);
            // This tap falls into the moment when a page is closing. Whether it hits a button
            // doesn't matter, so its result is ignored.
            TapButton("Take");
            // The last tap takes the second page, so the one before it takes the first: tap 0 of
            // 2, or tap 1 of 3.
            if (tap == taps - 2)
                EXPECT_EQ(amounts(), "5 ") << "The first page should still be closing after a second tap";
        }
        RunFor(taps == 0 ? 5 : 1);
        EXPECT_TRUE(screen->HideCompletion().HasSucceeded());
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(RewardTest, GiftsWithABrokenViewCanBeTaken) {
    for (const char* look : {"interface/window", "settings/items", "art/icons/check"}) {
        SCOPED_TRACE(look);
        const LogLines log;
        Start(5);
        const int64_t coins = Coins();
        auto& rewards = Service<RewardManager>();
        // The payload differs in each round, so that no gift is mistaken for the one granted
        // before.
        RewardModel gift = Gift(look);
        gift.Rewards[0].Items[0].View = AssetReference<>(look);
        rewards.Apply(gift, rewards.Restore).Forget();
        RunFor(3);
        EXPECT_FALSE(log.errors.empty());
        EXPECT_TRUE(TapButton("Take"));
        RunFor(2);
        EXPECT_EQ(Coins(), coins + 7);
        EXPECT_FALSE(TapButton("Take"));
    }
}

TEST_F(RewardTest, OnlyUnpaidGiftsExpire) {
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Start(5);
        RewardModel paid = Gift("paid");
        paid.IsPaid = true;
        Service<RewardManager>().Store(paid);
        Service<RewardManager>().Store(Gift("present"));
        // Moves the clock by 400 days, long enough for the unpaid gift to expire.
        MoveClock(400 * 86400);
        SaveProfile();
        reportStep();
        while (true) RunFor(1);
    });
    Launch().Forget();
    RunFor(5);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(3);
    EXPECT_FALSE(TapButton("Take"));
    // A profile without gifts has 50 coins. Only the paid gift adds its 7, as both would give 64.
    EXPECT_EQ(Coins(), 50 + 7);
}

/// Whenever the game is killed, every promised gift is granted exactly once, either before or after the next start.
TEST_F(RewardTest, KillingTheGameNeitherLosesNorDuplicatesGifts) {
    for (int round = 0; round < 12; ++round) {
        PlayUntilKilled(1 + round, round * 1731, [&](const auto& reportStep) {
            Start(5);
            auto& promised = Service<ProfileManager>().Get<PromisedGifts>();
            while (true) {
                // The count is raised before the gift is applied, and it also serves as the
                // payload. Since it is never reset, payloads stay unique across restarts.
                promised.SetCount(promised.Count() + 1);
                // Showing takes 0.05 seconds but a new gift follows after 0.04, so gifts overlap
                // and the kills hit them at different stages.
                const auto show = [](RewardModel) { return Delay(0.05); };
                Service<RewardManager>().Apply(Gift(std::to_string(promised.Count())), show).Forget();
                RunFor(0.04);
                reportStep();
            }
        });
    }
    Launch().Forget();
    RunFor(0.05);
    Service<RewardManager>().Restore = nullptr;  // grants the gifts without showing them
    // Starts several times, so that gifts still waiting get the chance to be granted before the
    // coins are counted.
    for (int change = 0; change < 4; ++change) Start(5);
    const int promised = Service<ProfileManager>().Get<PromisedGifts>().Count();
    // Without this check the test would also pass if no promise had ever been saved.
    EXPECT_GT(promised, 0);
    // With 30 promises the balance must be 260. One lost gift would make it 253, and one granted
    // twice 267.
    EXPECT_EQ(Coins(), 50 + 7 * promised);
}

}  // namespace
