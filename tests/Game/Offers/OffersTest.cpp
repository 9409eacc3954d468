/*
 * Checks offers from their records in the profile up to their windows: when they start, what they
 * sell, how they end, and that payments survive a killed game. Most tests run the whole game with
 * fake analytics and a fake remote configuration, tap buttons by name and compare the record, the
 * coins and the reported events. One fixture uses the game's own offers; the one derived from it
 * adds assets of the tests, so that exact amounts can be expected. Taps act on what is on the
 * screen at that moment, so the waits between them belong to the test.
 */
#include <fstream>

#include "Core/Basics/Json/Json.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Engine/Loop/Clock.h"
#include "Game/Adverts/AdvertJournal.h"
#include "Game/Adverts/PracticeAdverts.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Home/WidgetFace.h"
#include "Game/Items/GameItems.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/Levels/LevelTracker.h"
#include "Game/Offers/OfferManager.h"
#include "Game/Offers/OfferWindow.h"
#include "Game/Store/PracticeStore.h"
#include "Game/StoredGift.h"
#include "Game/Tricks/TrickStock.h"
#include "TestersPage.h"

namespace {

TEST(OfferProfileTest, NumbersRecordsAndForgetsOldOnes) {
    constexpr int64_t Day = 86400;
    const int64_t now = TimeMachine::NowUnixSeconds(true);
    // Retentions are flags that can be combined, and a record stays if either of the two rules
    // keeps it.
    const auto both = static_cast<OfferRetention>(static_cast<int>(OfferRetention::KeepD7) |
                                                  static_cast<int>(OfferRetention::KeepLast));
    // KeepD7 drops a record at exactly 7 days and keeps it one second before. KeepLast keeps the
    // newest record, even at 99 days. Together they keep number 2 for its age and number 3 as the
    // last. Without a retention the finished record goes at once, while the running one stays
    // however old it is.
    const struct {
        OfferRetention retention;
        std::vector<int64_t> ages;  // in seconds, negative for an offer that is still running
        // The numbers of the records that should remain. Numbers start at 1 in the order of
        // creation.
        std::vector<int> kept;
    } cases[] = {{OfferRetention::KeepD7, {8 * Day, 7 * Day, 7 * Day - 1}, {3}},
                 {OfferRetention::KeepLast, {1, 1, 99 * Day}, {3}},
                 {both, {9 * Day, Day, 8 * Day}, {2, 3}},
                 {OfferRetention{}, {-99 * Day, 1}, {1}}};
    for (const auto& one : cases) {
        OfferProfile profile;
        for (const int64_t age : one.ages) {
            const auto record = profile.Create(OfferReference("a"), one.retention);
            // The sign of the age only selects the status, so the start lies in the past in both
            // cases.
            record->SetProduceTimestamp(now - std::abs(age));
            record->SetStatus(age < 0 ? OfferStatus::Initial : OfferStatus::Success);
        }
        // Each offer has its own numbering, so this record gets number 1 again. It is created last
        // and therefore stands last in the list, where the check below takes it off before the
        // numbers are compared.
        profile.Create(OfferReference("b"), OfferRetention::KeepLast);
        profile.Clean();
        std::vector<int> kept;
        for (const auto& record : profile.Offers()) kept.push_back(record->Number());
        EXPECT_EQ(kept.back(), 1) << "The record of the other offer, which hasn't started yet, should be kept";
        kept.pop_back();
        EXPECT_EQ(kept, one.kept);
    }
}

/// Example of preferences that are saved with the offers.
class SamplePreferences final : public OfferPreferences {
    DESCRIBED(SamplePreferences)
public:
    int Count = 0;
};
DESCRIBE(SamplePreferences) {
    is.A<OfferPreferences>();
    is.Marked(Polymorph{});
    is.Stored<&SamplePreferences::Count>("Count");
}

TEST(OfferProfileTest, SavesPreferencesBesideTheRecords) {
    OfferProfile profile, loaded;
    // Preferences come into being when they are first asked for, so an untouched profile writes
    // nothing about them.
    EXPECT_THAT(Json::Serialize(profile), testing::Not(testing::HasSubstr("Preferences")));
    profile.Get<SamplePreferences>().Count = 3;
    Json::Read(Json::Serialize(profile), loaded);
    EXPECT_EQ(loaded.Get<SamplePreferences>().Count, 3);
    for (int i = 0; i < 3; ++i) loaded.Create(OfferReference("a"), {});
    // The search returns newer records first: without number 3, the front is number 2 and not
    // number 1.
    EXPECT_EQ(loaded.Where([](const OfferRecord& record) { return record.Number() != 3; }).front()->Number(), 2);
}

/// A fake remote configuration with values from the test, as JSON.
class FakeRemoteConfig final : public IRemoteConfigRepository {
public:
    std::map<std::string, std::string> values;

private:
    // A key without a value gives null. Otherwise the text is parsed anew on each call, so a
    // changed value is seen by the next request. The requested class is ignored and `__type`
    // decides what is created, which lets a test deliver an object of the wrong kind.
    std::shared_ptr<Object> Get(const std::string& key, const ClassInfo&) override {
        if (!values.contains(key)) return nullptr;
        std::shared_ptr<HashObject> value;
        PolymorphicValue<HashObject>::Read(Json::Parse(values[key]), value, {});
        return value;
    }
};

/// Uses the game's real offers, which designers may change at any time.
class RealOffersTest : public GameFixture {
protected:
    // The fakes have to be bound before a test starts the game, so that services created during
    // the launch already receive them.
    RealOffersTest() {
        DisableEvents();
        Current<RootContainer>().container->BindExternal<ZUV>(analytics);
        Current<RootContainer>().container->BindExternal<IRemoteConfigRepository>(remoteConfig);
    }
    // The value is stored before the event goes out, because a listener may read it while the
    // event is being dispatched. Before the game has started, tests write to `remoteConfig.values`
    // directly instead.
    void UpdateRemoteConfig(const std::string& key, const std::string& value) {
        remoteConfig.values[key] = value;
        Service<EventDispatcher>().Dispatch(Event(RemoteConfigEvent::UPDATE));
    }
    // Hides the method of the base class in order to switch off the store's question first, so
    // that a tap on Buy leads to a payment without another tap. The game must have been started,
    // since the store is one of its services.
    void ComeHome() {
        Service<PracticeStore>().AsksPlayer = false;
        GameFixture::ComeHome();
    }
    // Gives null when the offer isn't running, so tests use the result both as a check and as
    // access to the offer. A model taken earlier can still be inspected after its offer has ended.
    static std::shared_ptr<OfferModel> Running(const std::string& offer) {
        return Service<OfferManager>().TryGet(Current<Assets>().Load<OfferConfig>("offers/" + offer)->Reference());
    }
    static std::shared_ptr<OfferModel> Special() { return Running("special"); }
    /// Starts an offer, even if its requirements do not hold.
    static std::shared_ptr<OfferModel> Produce(const std::string& offer) {
        // Compares controllers by the names of their offers. The name must belong to a registered
        // offer, because the result of the search is dereferenced at once.
        const auto name = [](const auto& controller) { return controller->Config->Name(); };
        return (*std::ranges::find(Service<OfferManager>().Controllers(), offer, name))->Produce("test");
    }
    // Pretends that an advert was shown, without playing one. The journal is written before the
    // event, so that a listener that looks up past adverts already finds this one.
    static void SeeAdvert(AdvertType type, const std::string& placement) {
        Service<AdvertJournal>().Log({placement, type, AdvertAction::Display});
        Service<EventDispatcher>().Dispatch(AdvertEvent(AdvertEvent::DISPLAY_SUCCESS, type, placement));
        RunFor(1);
    }
    // Makes one complete purchase and takes its reward. The waits give the window, the payment and
    // the reward screen time to finish. A failed assertion leaves only this method, so the calling
    // test goes on and reports its own failures as well.
    void Buy() {
        RunFor(1);
        ASSERT_TRUE(TapButton("Buy"));
        RunFor(4);
        ASSERT_TRUE(TapButton("Take"));
        RunFor(2);
    }

    FakeAnalytics analytics;
    FakeRemoteConfig remoteConfig;
    const LogLines log;
};

/// Uses offers that belong to the tests and never change, and a store that sells them.
class OffersTest : public RealOffersTest {
protected:
    // The folder is located next to this source file through `__FILE__`, so the working directory
    // of the test run doesn't matter. It is added before any test starts the game and loads its
    // offers.
    OffersTest() { Current<Assets>().Add(std::filesystem::path(__FILE__).parent_path() / "assets"); }
};

TEST_F(OffersTest, SoldOutOfferReturnsAfterThreeDays) {
    Start(20);
    EXPECT_FALSE(Special());
    ComeHome();
    auto offer = Special();
    ASSERT_TRUE(offer);
    EXPECT_TRUE(offer->IsDisplayed());
    // The offer has three products, and each round buys the one that the Buy button reaches, so 3,
    // 2 and then 1 are available.
    for (int remaining = 3; remaining > 0; --remaining) {
        EXPECT_EQ(std::ssize(offer->AvailableProducts()), remaining);
        // The offer opens by itself when the player comes home, but the later rounds may find it
        // closed after the purchase.
        if (!offer->IsDisplayed()) offer->Display("test");
        RunFor(1);
        for (const auto& root : Current<Scene>().Roots()) {
            for (const auto* product : root->GetAllInChildren<OfferProductView>()) {
                // The lower corner of each product is converted from its own coordinates to those
                // of the window. A value below the window's own minimum would mean that the
                // product sticks out at the bottom.
                const Transform& window = product->Owner().GetInParents<OfferWindow>()->GetTransform();
                const Vector2 corner = product->GetTransform().LocalRect().min;
                EXPECT_GE(window.ToLocal(product->GetTransform().ToWorld(corner)).y, window.LocalRect().min.y);
            }
        }
        Buy();
    }
    EXPECT_EQ(offer->Record().Status(), OfferStatus::Success);
    EXPECT_FALSE(Special());
    // A new player has 50 coins, and the three products bring 900, 3600 and 12000.
    EXPECT_EQ(Coins(), 50 + 900 + 3600 + 12000);
    ComeHome();
    EXPECT_FALSE(Special()) << "The offer should not return at once";
    MoveClock(3 * 86400);
    ComeHome();
    ASSERT_TRUE(Special());
    // An ID consists of the name and the number of the record, so the second run of this offer is
    // `special_2`.
    EXPECT_EQ(Special()->ID(), "special_2");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(OffersTest, OfferContinuesAfterARestartAndEndsOnTime) {
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Start(20);
        ComeHome();
        RunFor(3);
        // The loop after this report has no end, so the game can't shut down in an orderly way.
        // The next launch has only what was saved up to the kill.
        reportStep();
        while (true) RunFor(1);
    });
    Launch().Forget();
    RunFor(2);
    const auto offer = Special();
    ASSERT_TRUE(offer);
    EXPECT_FALSE(offer->IsDisplayed()) << "An offer that was already shown should not open again after a restart";
    EXPECT_EQ(offer->Countdown(), 6 * 3600);
    // The offer must still run one second before its end, and the next move of the clock takes it
    // 99 seconds past it.
    MoveClock(6 * 3600 - 1);
    RunFor(2);
    EXPECT_TRUE(Special());
    MoveClock(100);
    RunFor(2);
    EXPECT_FALSE(Special());
    EXPECT_EQ(offer->Record().Status(), OfferStatus::Timeout);
    // The record holds the moment at which the offer was due to end, not the later one at which
    // the game noticed it.
    EXPECT_EQ(offer->Record().FulfillTimestamp(), offer->Record().ProduceTimestamp() + 6 * 3600);
}

TEST_F(OffersTest, TimeOfDayOfferRunsAgainIfMissed) {
    remoteConfig.values["offer_special_timing"] = R"({"__type": "TimeOfDayOfferTiming", "Hour": 20})";
    Start(20);
    ComeHome();
    const auto first = Special();
    const int64_t countdown = first->Countdown();
    EXPECT_GT(countdown, 0);
    EXPECT_LE(countdown, 86400);
    auto& offers = Service<OfferManager>();
    // While the offer is unregistered, nothing in the manager ends it when its time runs out, just
    // as if the game had been closed. Registering it again then meets a record whose end has
    // passed.
    offers.Unregister(first->Config());
    MoveClock(countdown + 3600);
    offers.Register(first->Config()).Forget();
    ASSERT_TRUE(Special());
    EXPECT_EQ(Special()->ID(), first->ID());
    // The clock stands one hour after the time of day at which the offer starts again, so 23 of
    // the 24 hours remain. The ID is unchanged, since the missed offer is continued and not
    // counted as a new one.
    EXPECT_NEAR(static_cast<double>(Special()->Countdown()), 23 * 3600, 10);
    // The extra 10 seconds cover the tolerance of the comparison above, so the end has certainly
    // been passed.
    MoveClock(23 * 3600 + 10);
    RunFor(2);
    EXPECT_FALSE(Special()) << "An offer that has ended during the game should not start again";
}

TEST(OfferConfigTest, RejectsInvalidSettings) {
    // The text stops inside the GUID of the second segment, and each case completes it: with 2 the
    // two differ, with 1 they are equal, and with a quotation mark alone the GUID is empty.
    const std::string balance = R"("Balance": {"Segmentation": [
        {"__type": "PluralProductOfferSegment", "ID": "a", "GUID": "1"},
        {"__type": "PluralProductOfferSegment", "ID": "b", "GUID": ")";
    const std::string otherParts = R"("Timing": {"__type": "DurationOfferTiming"}, "Visual": {},
        "Settings": {"__type": "TriggerOfferSettings"})";
    // Reads the members as an object of the given class and then calls `OnLoaded` itself, so that
    // errors from reading and from checking the finished object both reach the expectations.
    const auto load = [](const std::string& json, const char* kind = "OfferConfig") {
        const auto config = ReadObject(*Classes::Find(kind), Json::Parse("{" + json + "}"), {});
        dynamic_cast<OfferConfig&>(*config).OnLoaded();
    };
    EXPECT_NO_THROW(load(balance + "2\"}]}, " + otherParts));
    EXPECT_THROW(load(balance + "1\"}]}, " + otherParts), std::runtime_error)
        << "Two segments with the same GUID should be rejected, since saves refer to it";
    EXPECT_THROW(load(balance + "\"}]}, " + otherParts), std::runtime_error);
    // Here the balance is missing altogether.
    EXPECT_THROW(load(otherParts), std::runtime_error);

    // Left open before the number of the step, so that both sides of the limit can be tried: step
    // 6 is accepted and step 7 is not.
    const std::string film = balance + "2\"}]}, " + otherParts + ", \"Steps\": [{\"Step\": ";
    EXPECT_NO_THROW(load(film + "6}]", "AdsStreakOfferConfig"));
    EXPECT_THROW(load(film + "7}]", "AdsStreakOfferConfig"), std::runtime_error)
        << "An offer with more adverts than there are placements should be rejected";

    EXPECT_THROW(ReadObject(*Classes::Find("ContextOfferSettings"), {{"Context", "core.hard_level.loose"}},
                            {.rejectsUnknownMembers = true}),
                 JsonException);
}

TEST_F(OffersTest, LatePaymentCountsForTheOffer) {
    Start(20);
    ComeHome();
    // The payment needs 50 seconds. The player gives up waiting after 35, nothing may be recorded
    // after 40, and after 55 the purchase must have reached the offer.
    Service<PracticeStore>().Delay = 50;
    ASSERT_TRUE(TapButton("Buy"));
    RunFor(35);
    Current<Input>().PressKey(Input::Key::Back);
    RunFor(5);
    EXPECT_THAT(Special()->Record().Purchases(), ElementsAre()) << "The late payment should not have arrived yet";
    EXPECT_TRUE(Special()->IsDisplayed());
    RunFor(15);
    EXPECT_THAT(Special()->Record().Purchases(), ElementsAre("small"));
    EXPECT_FALSE(Special()->IsDisplayed())
        << "The offer should close, so that the player doesn't pay for the same product again";
}

/// The new offer has the same ID as one that was sold out and forgotten long ago.
TEST_F(OffersTest, OldPurchasesDoNotCountForANewOffer) {
    Start(20);
    ComeHome();
    ASSERT_EQ(Special()->Record().Purchases().size(), 0u);
    // The purchase matches the running offer in both its ID and its product, so only its time can
    // tell that it belongs to an earlier one.
    Purchase late(Special()->ID(), *Special()->AvailableProducts().front()->ForMoney(), {});
    // The timestamp is in milliseconds and must be set back before the purchase is handled, since
    // a current one would count for the offer.
    late.Timestamp -= 40 * TimeMachine::DAY_IN_MS;
    Service<InventoryManager>().HandlePurchase(late);
    EXPECT_EQ(Special()->AvailableProducts().size(), 3u);
}

TEST_F(OffersTest, ContextOfferEndsWhenItIsClosed) {
    remoteConfig.values["offer_quiet_settings"] = R"({"__type": "ContextOfferSettings", "Context": "show.no_ads"})";
    Start(20);
    Service<PracticeStore>().AsksPlayer = false;
    analytics.events.clear();
    // A context that no offer asks for gives an empty result.
    EXPECT_FALSE(Service<OfferManager>().TryProduce("nothing"));
    const auto offer = Service<OfferManager>().TryProduce(OfferContext::ShowNoAds);
    ASSERT_TRUE(offer);
    RunFor(1);
    EXPECT_TRUE(offer->IsDisplayed());
    // The new settings no longer name the context. The request after them still succeeds because
    // it meets the offer that is already open.
    UpdateRemoteConfig("offer_quiet_settings", R"({"__type": "TriggerOfferSettings", "AutoProduce": false})");
    EXPECT_TRUE(Service<OfferManager>().TryProduce(OfferContext::ShowNoAds))
        << "New settings should not affect an offer that is open";
    EXPECT_TRUE(TapButton("Close"));
    RunFor(1);
    EXPECT_EQ(offer->Record().Status(), OfferStatus::Failure);
    // The list is exact: neither the second request nor the changed settings may report another
    // start. Closing the window counts as a failure, as the context offer ends with it.
    EXPECT_THAT(analytics.events, ElementsAre("offer_produce quiet_1 quiet null all Initial show.no_ads",
                                              "offer_display quiet_1 quiet null all Initial show.no_ads",
                                              "offer_fulfill quiet_1 quiet null all Failure show.no_ads"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// Another offer for the same context may start instead.
TEST_F(OffersTest, OfferWithoutProductsForThePlayerDoesNotStart) {
    remoteConfig.values["offer_quiet_settings"] = R"({"__type": "ContextOfferSettings", "Context": "show.no_ads"})";
    // With an empty segmentation no segment fits the player, so there is nothing to sell. The
    // request must then come back empty, although the settings match the context.
    remoteConfig.values["offer_quiet_balance"] = R"({"__type": "SegmentationOfferBalance", "Segmentation": []})";
    Start(20);
    EXPECT_FALSE(Service<OfferManager>().TryProduce(OfferContext::ShowNoAds));
}

TEST_F(OffersTest, FeaturesCanRegisterAndUnregisterOffers) {
    // The campaign named here has to turn up in the event that reports the start of the offer.
    struct SummerParams final : OfferParams, ILiveopsOfferParams {
        std::string Campaign() const override { return "summer"; }
    };
    const auto config = Current<Assets>().Load<OfferConfig>("offers/special");
    Launch().Forget();
    while (!Current<RootContainer>().container->TryResolve<OfferManager>()) RunFor(0.01);
    auto& offers = Service<OfferManager>();
    // The offer is taken out of the catalog as soon as the manager exists, before the game
    // registers the catalog's offers. Otherwise the game's own registration would compete with
    // those of this test.
    std::erase(Service<OfferCatalog>().Offers, config);
    // The game isn't ready yet, so this registration stays pending and completes during `Start`.
    const Task<bool> early = offers.Register(*config, std::make_shared<SummerParams>());
    EXPECT_FALSE(offers.Register(*config).Result())
        << "An offer that waits for its registration should not be registered twice";
    EXPECT_FALSE(early.HasEnded());
    Start(20);
    EXPECT_TRUE(early.Result());
    EXPECT_FALSE(offers.Register(*config).Result()) << "A registered offer should not be registered again";
    analytics.events.clear();
    ComeHome();
    const std::string id = Special()->ID();
    EXPECT_THAT(analytics.Of("offer_produce special"), ElementsAre(testing::HasSubstr(" summer ")));
    offers.Unregister(*config);
    EXPECT_FALSE(Special());
    // The record remains in the profile while the offer is unregistered, so registering it again
    // continues the same offer under the same ID.
    EXPECT_TRUE(offers.Register(*config).Result());
    EXPECT_EQ(Special()->ID(), id);
}

TEST_F(OffersTest, NoAdvertsOfferOpensAtHomeAfterAnAdvert) {
    Start(11);
    SeeAdvert(AdvertType::Rewarded, "AdRefillLives");
    ComeHome();
    EXPECT_FALSE(Running("quiet")) << "An advert that the player has chosen should not start the offer";
    // The first pass closes the offer and checks that a second advert on the same day doesn't
    // bring it back. A day later, the second pass starts it again and leaves the loop with the
    // window open, ready for the purchase.
    for (const bool isFirst : {true, false}) {
        Play(11);
        SeeAdvert(AdvertType::Interstitial, "AdInterLevelWin");
        ASSERT_TRUE(Running("quiet"));
        EXPECT_FALSE(Running("quiet")->IsDisplayed()) << "The offer should not open before the player is home";
        ComeHome();
        if (!Running("quiet")->IsDisplayed() && TapButton("Close")) RunFor(2);  // another window may open first
        ASSERT_TRUE(Running("quiet")->IsDisplayed());
        if (!isFirst) break;
        ASSERT_TRUE(TapButton("Close"));
        RunFor(1);
        Play(11);
        SeeAdvert(AdvertType::Interstitial, "AdInterLevelWin");
        EXPECT_FALSE(Running("quiet")) << "The offer should start only once a day";
        MoveClock(86400);
    }
    Buy();
    const auto& items = Service<GameItemConfig>();
    EXPECT_TRUE(Service<ItemManager>().Has(PermanentPack(items.NoAds, Acquired)));
    EXPECT_EQ(Coins(), 50 + 500);
    // A new day would allow the offer again, as the loop has shown, so now only the purchase can
    // hold it back.
    MoveClock(86400);
    SeeAdvert(AdvertType::Interstitial, "AdInterLevelWin");
    EXPECT_FALSE(Running("quiet"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(OffersTest, BuyingNoAdvertsHidesTheBannerAtOnce) {
    Start(48);
    Service<PracticeStore>().AsksPlayer = false;
    // The banner takes part of the height of 1920, and the whole height must be available right
    // after the purchase.
    EXPECT_LT(Current<Display>().Size().y, 1920);
    Produce("quiet")->Display("test");
    Buy();
    EXPECT_EQ(Current<Display>().Size().y, 1920);
}

TEST_F(OffersTest, RemoteConfigurationDoesNotChangeAnOpenOffer) {
    Start(20);
    ComeHome();
    const auto special = Special();
    ASSERT_TRUE(special->IsDisplayed());
    // The new balance sells a single gift in place of the three products. While the window is
    // open, the purchase must still bring the 900 coins that the player saw.
    UpdateRemoteConfig("offer_special_balance", R"({"__type": "SegmentationOfferBalance", "Segmentation": [
        {"__type": "SingleProductOfferSegment", "ID": "new", "GUID": "new",
         "Product": {"__type": "OfferProductPack", "ID": "gift"}}]})");
    Buy();
    EXPECT_EQ(Coins(), 50 + 900);
    EXPECT_EQ(special->Record().Status(), OfferStatus::Initial)
        << "The offer should continue while two of its products are left";
    RunFor(1);
    ASSERT_TRUE(Special());
    // Once the window has closed, the same record goes on with the new balance: the ID stays, and
    // only the segment changes.
    EXPECT_EQ(Special()->ID(), special->ID());
    EXPECT_EQ(Special()->SegmentID(), "new");
}

/// Blocks the queue of pop-ups until `end` is set.
class BlockingAction final : public QueueAction {
    DESCRIBED(BlockingAction)
public:
    // Tests set this through the shared action, which ends `Execute` and lets the queue go on.
    const TaskSource<> end;

private:
    Task<> Execute(CancelToken) override { return end.GetTask(); }
};
DESCRIBE(BlockingAction) { is.A<QueueAction>(); }

TEST_F(OffersTest, RemoteConfigurationKeepsOffersThatWaitInTheQueue) {
    // With `AutoProduce` off, the offer depends on its trigger, so that the test decides when it
    // starts.
    remoteConfig.values["offer_special_settings"] = R"({"__type": "TriggerOfferSettings", "AutoProduce": false,
        "ProduceTriggers": [{"Trigger": "ApplicationStartedTrigger"}]})";
    Start(20);
    ASSERT_TRUE(Special()) << "The offer should start together with the game";
    ComeHome();
    CloseAll();
    RunFor(3);
    // Removes the running offer so that the trigger can start a new one.
    Service<OfferManager>().Find(Special()->Config().Reference())->Cleanup();
    // Occupies the queue, runs the given steps and then frees the queue. The short wait lets the
    // blocking action begin first, and the last one gives whatever was waiting time to start and
    // open.
    const auto whileQueueIsBlocked = [](const std::function<void()>& act) {
        const auto action = std::make_shared<BlockingAction>();
        Service<IActionQueue>().Enqueue("Trigger", action);
        RunFor(0.1);
        act();
        RunFor(1);
        action->end.TrySet();
        RunFor(2);
    };
    // First case: the offer is still waiting to be started when its timing changes. It must not
    // get lost, and it has to start with the new 1000 seconds.
    whileQueueIsBlocked([&] {
        EXPECT_FALSE(Service<OfferManager>().TryProduce("ApplicationStartedTrigger"))
            << "The offer should wait while another action runs in the queue";
        UpdateRemoteConfig("offer_special_timing", R"({"__type": "DurationOfferTiming", "Duration": 1000})");
    });
    ASSERT_TRUE(Special());
    EXPECT_LE(Special()->Countdown(), 1000);
    EXPECT_TRUE(Special()->IsDisplayed());
    CloseAll();

    // The loop runs over a copy, since the changed configuration may make the manager alter its
    // own list meanwhile.
    for (const auto& controller : std::vector(Service<OfferManager>().Controllers())) {
        if (controller->Config->Name() != "special") continue;
        controller->Cleanup();
        // Second case: the offer has started, but its window still waits in the queue. A countdown
        // above 1000 proves that the new 2000 seconds have replaced the earlier timing.
        whileQueueIsBlocked([&] {
            controller->Produce("test");
            UpdateRemoteConfig("offer_special_timing", R"({"__type": "DurationOfferTiming", "Duration": 2000})");
        });
    }
    ASSERT_TRUE(Special());
    EXPECT_GT(Special()->Countdown(), 1000);
    EXPECT_TRUE(Special()->IsDisplayed()) << "The offer should open, since it has not been shown yet";
}

TEST_F(OffersTest, RemoteConfigurationOfTheWrongTypeIsIgnored) {
    Start(20);
    ComeHome();
    // The value is valid JSON of a known class, but its settings stand where a timing belongs. The
    // offer must keep running with a timing that works.
    UpdateRemoteConfig("offer_special_timing", R"({"__type": "TriggerOfferSettings"})");
    RunFor(1);
    EXPECT_GT(Special()->Countdown(), 0);
}

TEST_F(OffersTest, TestersCanPressButtonsOfAnOfferThatHasEnded) {
    Start(20);
    ComeHome();
    CloseAll();
    for (const char* name : {"special", "piggy"}) {
        // The page is built while both offers are running, so its buttons were made for offers
        // that no longer exist when they are pressed.
        const CheatItems page = TestersPage("Offers");
        const auto offer = std::ranges::find(page, name, [](const auto& column) { return column->Title.Get(); });
        Running(name)->Destroy();
        RunFor(1);
        for (const auto& item : dynamic_cast<const CheatItem::Group&>(**offer).Cheats) {
            const auto* row = dynamic_cast<const CheatItem::Group*>(item.get());
            // A column holds rows as well as single buttons. A single one is wrapped in a list of
            // its own, so that the same loop presses both kinds.
            for (const auto& cheat : row ? row->Cheats : CheatItems{item}) cheat->Execute(1);
        }
    }
    EXPECT_FALSE(Special());
}

TEST_F(OffersTest, OfferChangedByRemoteConfigurationCountsEachWinOnce) {
    Start(9);
    ComeHome();
    // Two changes in a row would leave two outdated listeners behind if a replaced offer went on
    // counting wins. One win must give one event with 50 coins.
    for (const char* duration : {"1000", "2000"})
        UpdateRemoteConfig("offer_piggy_timing",
                           std::string(R"({"__type": "DurationOfferTiming", "Duration": )") + duration + "}");
    RunFor(1);
    analytics.events.clear();
    Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, 9));
    EXPECT_THAT(
        analytics.Of("piggy"),
        ElementsAre(testing::MatchesRegex("piggy_bank_collect piggy_1 piggy null all .+:[0-9]+ Initial level_win 50")));
    // More than 1900 seconds can only come from the second change.
    EXPECT_GT(Running("piggy")->Countdown(), 1900);
}

TEST_F(OffersTest, PiggyBankFillsWithWinsAndIsSoldWhenFull) {
    Start(9);
    ComeHome();
    const auto win = [] { Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, 9)); };
    const auto piggy = Running("piggy");
    ASSERT_TRUE(piggy);
    // A win adds 50 coins, so 19 wins make 950 and the bank lacks one win to hold 1000.
    for (int level = 0; level < 19; ++level) win();
    analytics.events.clear();
    piggy->Display("test");
    RunFor(1);
    ASSERT_TRUE(TapButton("Buy"));
    RunFor(1);
    // The display is still the last event, so the tap on Buy has started nothing.
    EXPECT_TRUE(analytics.events.back().starts_with("offer_display"))
        << "The piggy bank should not be sold before it is full";
    ASSERT_TRUE(TapButton("Close"));
    RunFor(1);
    analytics.events.clear();
    win();
    EXPECT_THAT(analytics.events, ElementsAre(testing::EndsWith("Initial level_win 1000"),
                                              "piggy_bank_full piggy_1 piggy null all Initial 1000"));
    // The coins are only collected in the piggy bank and reach the player's balance when it is
    // bought.
    EXPECT_EQ(Coins(), 50);
    // Finds the widget by the text key of its label and returns the state of its view, or an empty
    // string if no widget says that it is full. The short run lets the widget take up the latest
    // change first.
    const auto look = [&] {
        RunFor(0.1);
        for (const auto& root : Current<Scene>().Roots()) {
            for (const WidgetFace* face : root->GetAllInChildren<WidgetFace>()) {
                if (face->Owner().Find("Chip/Word")->Get<LocalizationModule>()->Key() == "widget.full")
                    return face->Owner().Get<StateViewContainer>()->State();
            }
        }
        return std::string();
    };
    EXPECT_EQ(look(), "running") << "The widget should not call the player before the last coins have landed";
    RunFor(3);
    EXPECT_EQ(look(), "calls");
    piggy->Display("test");
    RunFor(1);
    ASSERT_TRUE(TapButton("Close"));
    RunFor(1);
    EXPECT_EQ(look(), "done") << "The widget should stop calling once the player has opened the full piggy bank";
    piggy->Display("test");
    Buy();
    EXPECT_EQ(Coins(), 50 + 1000);
    EXPECT_EQ(piggy->Record().Status(), OfferStatus::Success);
    EXPECT_FALSE(Running("piggy"));
    for (const auto& controller : Service<OfferManager>().Controllers()) {
        // The sold bank was number 1, so the next one is counted as number 2.
        if (controller->Config == &piggy->Config()) EXPECT_EQ(controller->Produce("test")->ID(), "piggy_2");
    }
    analytics.events.clear();
    win();
    // The amount at the end of the event would be 1050 if the coins of the sold bank had been
    // carried over.
    EXPECT_TRUE(analytics.events.front().ends_with(" 50"))
        << "A new piggy bank should contain only the coins of one win";
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// Offers must not keep the player from playing.
TEST_F(RealOffersTest, AtMostOneOfferStartsAndOpensPerVisit) {
    Start(59);
    SeeAdvert(AdvertType::Interstitial, "AdInterLevelWin");
    const std::string hint = "too many offers; check RequirementOfferProduceTimeout and RequirementOfferDisplayTimeout";
    size_t all = 0;
    // Each visit has two stays at home with a level after each, and six hours pass between visits.
    // The limits apply to the whole visit, so the events are cleared only at its beginning.
    for (int visit = 1; visit <= 3; ++visit) {
        analytics.events.clear();
        for (int turn = 0; turn < 2; ++turn) {
            ComeHome();
            CloseAll();
            RunFor(3);
            Play(59);
        }
        size_t begun = 0;
        // Starts are counted for these three offers alone, whereas the displays below are counted
        // for whichever offer opens.
        for (const char* offer : {"special", "dishes", "film"})
            begun += analytics.Of(std::string("offer_produce ") + offer).size();
        EXPECT_LE(begun, 1u) << "visit " << visit << ": " << hint;
        EXPECT_LE(analytics.Of("offer_display").size(), 1u) << "visit " << visit << ": " << hint;
        all += begun;
        MoveClock(6 * 3600);
    }
    // Without this check the test would also pass if no offer ever started.
    EXPECT_GT(all, 0u);
}

TEST_F(OffersTest, DishesAreSoldOneAfterAnother) {
    Start(25);
    ComeHome();
    CloseAll();
    const auto dishes = Produce("dishes");
    ASSERT_TRUE(dishes);
    dishes->Display("test");
    RunFor(1);
    // Counts the item views in the whole scene, so only the difference before and after a tap says
    // something.
    const auto countPacks = [] {
        size_t count = 0;
        for (const auto& root : Current<Scene>().Roots()) count += root->GetAllInChildren<ItemPackView>().size();
        return count;
    };
    const size_t packs = countPacks();
    ASSERT_TRUE(TapButton("Present"));
    RunFor(1);
    EXPECT_EQ(countPacks(), packs + 4) << "A tap on the present should show its four items";
    RunFor(4);
    // A tap on a locked dish must not buy it out of turn.
    ASSERT_TRUE(TapButton("Locked"));
    RunFor(1);
    EXPECT_THAT(dishes->Record().Purchases(), ElementsAre());
    int64_t coins = Coins();
    for (int dish = 1; dish <= 6; ++dish) {
        EXPECT_EQ(dishes->AvailableProducts().front()->ID, "dish." + std::to_string(dish));
        EXPECT_TRUE(dishes->IsDisplayed());
        // The coins are added up before the purchase, because afterwards the first available
        // product is the next dish.
        coins += CoinsIn(dishes->AvailableProducts().front()->Reward().AllPacks());
        Buy();
    }
    EXPECT_EQ(dishes->Record().Status(), OfferStatus::Success);
    RunFor(1);
    EXPECT_FALSE(dishes->IsDisplayed());
    EXPECT_EQ(Coins(), coins);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(OffersTest, PaidDishUnlocksFreeDishesAfterTheTimeout) {
    Start(25);
    ComeHome();
    CloseAll();
    const auto dishes = Produce("dishes");
    ASSERT_TRUE(dishes);
    int64_t coins = 50;
    // The first dish is paid for and unlocks the two free ones after it, so the rewards of three
    // dishes are expected on top of the 50 coins.
    for (const auto& dish : dishes->AvailableProducts() | std::views::take(3))
        coins += CoinsIn(dish->Reward().AllPacks());
    dishes->Display("test");
    Buy();
    // The time runs out between the paid dish and the free ones. The two purchases that follow
    // must still work, since the player has already paid for them, and the offer is gone only
    // after its window is closed.
    dishes->Fulfill(OfferStatus::Timeout, "test");
    Buy();
    Buy();
    EXPECT_EQ(Coins(), coins);
    EXPECT_TRUE(dishes->IsDisplayed());
    ASSERT_TRUE(TapButton("Close"));
    RunFor(1);
    EXPECT_FALSE(Running("dishes"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

class FirstAidTest : public OffersTest {
protected:
    // Goes forward from level 20 to the next hard level and plays it. The loop relies on there
    // being one.
    void StartHardLevel() {
        Start(20);
        Service<PracticeStore>().AsksPlayer = false;
        while (Levels().GetCurrentLevelConfig().Type != LevelType::Hard)
            Levels().SetCurrentLevel(Levels().CurrentLevel() + 1);
        Play(Levels().CurrentLevel());
    }
    // Reports a lost game to the current board directly, so that no moves have to be played. The
    // wait lets the window that follows a loss open.
    static void Lose() {
        CurrentBoard()->OnGameFinished(CurrentBoard()->Index, false);
        RunFor(2);
    }
};

TEST_F(FirstAidTest, CanBeBoughtAfterALossToContinue) {
    StartHardLevel();
    const auto board = CurrentBoard();
    Lose();
    const auto aid = Running("aid");
    ASSERT_TRUE(aid);
    // The product is sold inside the window that follows the loss, which is why the display is
    // reported with `OutOfSpaceWindow`.
    Buy();
    EXPECT_EQ(Coins(), 50 + 500);
    EXPECT_EQ(aid->Record().Status(), OfferStatus::Success);
    EXPECT_THAT(analytics.Of("offer_display aid"), ElementsAre(testing::EndsWith(" OutOfSpaceWindow")));
    EXPECT_FALSE(TapButton("Buy")) << "The product should not be offered again after the purchase";
    const auto& controllers = Service<OfferManager>().Controllers();
    // Finds the controller by the address of its configuration, which the running offer shares
    // with it.
    const auto controller = std::ranges::find(controllers, &aid->Config(), &OfferController::Config);
    // Looks for a product anywhere in the scene, which also covers products inside windows that
    // belong to something else.
    const auto isOffered = [] {
        return std::ranges::any_of(Current<Scene>().Roots(), [](const auto& root) {
            return !root->template GetAllInChildren<OfferProductView>().empty();
        });
    };
    EXPECT_FALSE(isOffered());
    (*controller)->Produce("test");
    RunFor(0.1);
    EXPECT_TRUE(isOffered()) << "A new offer should appear in the window that is already open";
    (*controller)->Cleanup();
    RunFor(0.1);
    EXPECT_FALSE(isOffered());
    EXPECT_FALSE(board->IsActive()) << "The board should not continue before the player taps Continue";
    ASSERT_TRUE(TapButton("Continue"));
    RunFor(2);
    EXPECT_TRUE(board->IsActive());

    // On the second loss the player continues without buying, and this refusal ends the offer as a
    // failure.
    Lose();
    const auto refused = Running("aid");
    ASSERT_TRUE(refused);
    ASSERT_TRUE(TapButton("Continue"));
    RunFor(2);
    EXPECT_EQ(refused->Record().Status(), OfferStatus::Failure);
    Start(20);
    EXPECT_FALSE(Service<ILossHelp>().Offer()) << "The offer should start only in hard levels";
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(FirstAidTest, CanBeBoughtEvenIfTheStoreIsSlow) {
    StartHardLevel();
    Lose();
    // The payment arrives 40 seconds after the tap. Back is pressed at 35, and by 45 the reward
    // has to be there, although the player had stopped waiting.
    Service<PracticeStore>().Delay = 40;
    ASSERT_TRUE(TapButton("Buy"));
    RunFor(35);
    Current<Input>().PressKey(Input::Key::Back);
    Current<Input>().ReleaseKey(Input::Key::Back);
    RunFor(10);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), 50 + 500);
    EXPECT_FALSE(TapButton("Buy")) << "The product should not be offered again after the purchase";
    ASSERT_TRUE(TapButton("Continue")) << "The window should still be open after the late purchase";
    RunFor(2);
    EXPECT_TRUE(CurrentBoard()->IsActive());
}

TEST_F(FirstAidTest, RemoteConfigurationDoesNotChangeItDuringAPurchase) {
    StartHardLevel();
    Lose();
    const auto aid = Running("aid");
    // The payment takes 5 seconds, and the configuration changes after the first of them, in the
    // middle of the purchase.
    Service<PracticeStore>().Delay = 5;
    ASSERT_TRUE(TapButton("Buy"));
    RunFor(1);
    UpdateRemoteConfig("offer_aid_timing", R"({"__type": "DurationOfferTiming", "Duration": 1000})");
    RunFor(1);
    // Compares the models themselves: replacing the offer now would leave the payment with one
    // that is no longer shown.
    EXPECT_EQ(Running("aid"), aid);
    RunFor(6);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), 50 + 500);
    EXPECT_EQ(aid->Record().Status(), OfferStatus::Success);
    EXPECT_FALSE(TapButton("Buy")) << "The product should not be offered again after the purchase";
}

/// Whenever the game is killed, every first aid that was paid for is granted exactly once.
TEST_F(FirstAidTest, KillingTheGameNeitherLosesNorDuplicatesIt) {
    for (int round = 0; round < 8; ++round) {
        // The arguments differ from round to round, from 1 and 0 over 2 and 1731 up to 8 and 3117,
        // so that the game is killed at different places.
        PlayUntilKilled(1 + round, round * 1731 % 9000, [&](const auto& reportStep) {
            // A fixed seed for each round makes a failure repeatable.
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            StartHardLevel();
            Service<PracticeStore>().Delay = 0;
            while (true) {
                // The results of the taps are ignored on purpose, since a reward left over from
                // before the kill can change which buttons are on the screen.
                Lose();
                TapButton("Buy");
                // Steps are reported right after the tap that pays, after the payment has had time
                // to finish and after the reward is taken, since these are the moments at which
                // money or coins could get lost.
                reportStep();
                RunFor(2.5);
                reportStep();
                TapButton("Take");
                RunFor(0.1);
                reportStep();
                RunFor(2);
                TapButton("GiveUp");
                RunFor(1);
                Play(Levels().CurrentLevel());
            }
        });
    }
    Start(20);
    ComeHome();
    while (TapButton("Take")) RunFor(3);
    // The store's own list of payments serves as the measure, because it doesn't depend on what
    // the game has recorded. Each paid first aid must have brought exactly 500 coins.
    int64_t paid = 0;
    for (const PracticePayment& payment : Service<PracticeStore>().Payments())
        paid += payment.StoreID.ends_with("aid") ? 1 : 0;
    EXPECT_GT(paid, 0);
    EXPECT_EQ(Coins(), 50 + 500 * paid);
}

/// Whenever the game is killed, every product that was paid for is granted, and the same offer does not sell it again.
TEST_F(OffersTest, KillingTheGameNeverSellsAProductTwice) {
    // Starts the offer if necessary and opens it, whatever state the last kill has left it in.
    const auto open = [] {
        for (const auto& controller : Service<OfferManager>().Controllers()) {
            if (controller->Config->Name() == "special") controller->Produce("test")->Display("test");
        }
        RunFor(1);
    };
    for (int round = 0; round < 8; ++round) {
        PlayUntilKilled(1 + round, round * 1731 % 9000, [&](const auto& reportStep) {
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            Start(20);
            Service<PracticeStore>().AsksPlayer = false;
            Service<PracticeStore>().Delay = 0;
            // In rounds 0 and 4 the store delivers later, so that this path is interrupted as
            // well.
            Service<PracticeStore>().DeliversLater = round % 4 == 0;
            Service<IHomeScreen>().Enter();
            RunFor(4);
            while (true) {
                open();
                TapButton("Buy");
                reportStep();
                RunFor(0.3);
                reportStep();
                RunFor(3);
                if (TapButton("Take")) RunFor(2);
            }
        });
    }
    Start(20);
    ComeHome();
    RunFor(5);
    while (TapButton("Take")) RunFor(3);
    // If something was bought from the last offer before it was ever saved, this one replaces it and receives its
    // payments.
    open();
    // Purchases are counted once from the store and once from the offers' records, under the same
    // store IDs. Equal maps mean that no payment is missing from the records and that no record
    // lacks its payment.
    std::map<std::string, int> paid, sold;
    for (const PracticePayment& payment : Service<PracticeStore>().Payments()) ++paid[payment.StoreID];
    for (const auto& record : Service<ProfileManager>().Get<OfferProfile>().Offers()) {
        for (const std::string& product : record->Purchases()) {
            ++sold["streetkitchen.special." + product];
            // The same product may be sold again by a later offer, but not twice by one, so this
            // is checked for each record.
            EXPECT_EQ(record->CountPurchases(product), 1) << record->Number();
        }
    }
    EXPECT_FALSE(paid.empty());
    EXPECT_EQ(sold, paid);
    const std::string id = "streetkitchen.special.";
    EXPECT_EQ(Coins(), 50 + 900 * paid[id + "small"] + 3600 * paid[id + "middle"] + 12000 * paid[id + "large"]);
}

TEST_F(OffersTest, RequirementsCheckThePlayersEarlierOffers) {
    Start(1);
    const int64_t now = TimeMachine::NowUnixSeconds(true);
    const OfferReference reference = Current<Assets>().Load<OfferConfig>("offers/quiet")->Reference();
    auto& offers = Service<ProfileManager>().Get<OfferProfile>();
    // The history consists of a sale 200000 seconds ago, which is more than two days, and a
    // timeout 5000 seconds ago.
    for (const auto& [status, age] : {std::pair{OfferStatus::Success, 200000}, {OfferStatus::Timeout, 5000}}) {
        const auto record = offers.Create(reference, OfferRetention::KeepLast);
        record->SetStatus(status);
        record->SetFulfillTimestamp(now - age);
    }
    // Only the timeout lies within the last day, so `Count` is 1 for D1 and 2 in total, and no
    // success falls into D1. A timeout counts as a failure. As it was exactly 5000 seconds ago,
    // `FulfillTimeout` equals 5000 and "less than 5000" fails.
    const struct {
        const char* condition;
        // A piece of JSON that begins with the operator and goes on with the value and, where
        // needed, the period. It is inserted right behind the "Operator" key.
        const char* comparison;
        bool holds;
    } cases[] = {{"Active", R"("==", "Value": false)", true},
                 {"FulfillTimeout", R"("==", "Value": 5000)", true},
                 {"SuccessTimeout", R"(">=", "Value": 200000)", true},
                 {"FailureTimeout", R"("<", "Value": 5000)", false},
                 {"ProduceTimeout", R"(">", "Value": 1000000000)", true},
                 {"Count", R"("==", "Value": 1, "Period": "D1")", true},
                 {"Count", R"("==", "Value": 2, "Period": "Total")", true},
                 {"SuccessCount", R"("==", "Value": 0, "Period": "D1")", true},
                 {"FailureCount", R"("==", "Value": 1, "Period": "D7")", true},
                 {"Countdown", R"("==", "Value": 0)", true},
                 {"Result", R"("==", "Value": "Timeout")", true},
                 {"Result", R"("<", "Value": "Timeout")", false},
                 {"DisplayInSession", R"("==", "Value": false)", true}};
    for (const auto& one : cases) {
        const std::string json = std::string(R"([{"__type": "RequirementOffer)") + one.condition +
                                 R"(", "Reference": "offers/quiet", "Operator": )" + one.comparison + "}]";
        Requirements conditions;
        PolymorphicList<IRequirement>::Read(Json::Parse(json), conditions, {});
        EXPECT_EQ(Service<RequirementChecker>().Check(conditions), one.holds) << json;
    }
}

TEST_F(OffersTest, ProductsCanBePaidForWithAnAdvert) {
    Start(20);
    const auto config = Current<Assets>().Load<OfferConfig>("offers/special");
    // The loaded configuration is changed in place, which has to happen before the player comes
    // home and the offer starts with its products.
    auto& balance = const_cast<SegmentationOfferBalance&>(*config->Balance());
    PolymorphicList<OfferSegment>::Read(Json::Parse(R"([{"__type": "SingleProductOfferSegment", "GUID": "all",
        "Product": {"__type": "OfferProductAdvert", "ID": "film", "Placement": {"ID": "film", "Reward": {"Items": [
            {"Pack": {"__type": "ConsumablePack", "Reference": "items/coin", "Amount": 30}}]}}}}])"),
                                        balance.Segmentation, {});
    ComeHome();
    Service<PracticeAdverts>().ShowsAdverts = false;
    // An advert that fails must neither give the reward nor use up the offer, so the same product
    // can be bought again below.
    Service<PracticeAdverts>().Fails = true;
    EXPECT_TRUE(TapButton("Buy"));
    RunFor(3);
    EXPECT_FALSE(TapButton("Take"));
    EXPECT_FALSE(Special()->Record().IsFulfill());
    Service<PracticeAdverts>().Fails = false;
    const int64_t coins = Coins();
    Buy();
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 30);
    EXPECT_FALSE(Special());
}

TEST_F(OffersTest, FilmNightTreatIsGrantedWithoutItsWindow) {
    Start(20);
    Service<PracticeAdverts>().ShowsAdverts = false;
    ComeHome();
    CloseAll();
    const auto film = Produce("film");
    ASSERT_TRUE(film);
    const auto& magnet = Service<TricksConfig>().Get(TrickType::Magnet).Item;
    const int64_t magnets = Service<ItemManager>().Amount(magnet);
    film->Display("test");
    RunFor(1);
    ASSERT_TRUE(TapButton("Watch"));
    RunFor(2);
    EXPECT_FALSE(TapButton("Take")) << "The first advert should grant no treat";
    ASSERT_TRUE(TapButton("Watch"));
    // The window is closed shortly after the second advert was chosen, before its treat has been
    // offered. The treat must appear all the same.
    RunFor(0.2);
    ASSERT_TRUE(TapButton("Close"));
    RunFor(3);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(1);
    EXPECT_EQ(Service<ItemManager>().Amount(magnet), magnets + 1);
    film->Display("test");
    RunFor(1);
    film->Fulfill(OfferStatus::Timeout, "test");
    RunFor(1);
    EXPECT_FALSE(film->IsDisplayed()) << "The window should close once the offer is over";
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// Whenever the game is killed, each treat of film night is granted exactly once, and only for adverts that were
/// watched.
TEST_F(OffersTest, KillingTheGameNeitherLosesNorDuplicatesFilmNightTreats) {
    // Repeats the whole preparation, because a restarted game has new services with their own
    // settings. The windows are closed so that film night can be opened alone.
    const auto begin = [&] {
        Start(20);
        ComeHome();
        Service<PracticeAdverts>().ShowsAdverts = false;
        Service<PracticeAdverts>().LoadTime = 0;
        CloseAll();
    };
    const auto open = [&] {
        Produce("film")->Display("test");
        RunFor(1);
    };
    for (int round = 0; round < 8; ++round) {
        PlayUntilKilled(1 + round % 2, round * 3500, [&](const auto& reportStep) {
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            begin();
            while (true) {
                open();
                for (int advert = 0; advert < 4; ++advert) {
                    // The step is reported around the moment of the gift, where a kill could
                    // separate the watched advert from its treat.
                    PauseAfterGift([&] { TapButton("Watch"); }, reportStep);
                    RunFor(2);
                    if (TapButton("Take")) RunFor(2);
                }
            }
        });
    }
    begin();
    // The profile is read as plain JSON, so the expected treats are worked out from what is really
    // saved and not by the code under test.
    const JsonTree offers = Json::Parse(Json::Serialize(Service<ProfileManager>().Get<OfferProfile>()));
    const JsonTree config = JsonTree::parse(std::ifstream(Current<Assets>().Find("offers/film")->file));
    const auto& magnet = Service<TricksConfig>().Get(TrickType::Magnet).Item;
    // These are the amounts a player has at the start, 50 coins and 2 magnets, to which the treats
    // are added.
    int64_t coins = 50, magnets = 2, watchedAdverts = 0;
    for (const JsonTree& offer : offers["Offers"]) {
        // Records of other offers have no count of adverts and are passed over.
        if (!offer.contains("Data") || !offer["Data"].contains("AdsSeen")) continue;
        const int adsSeen = offer["Data"]["AdsSeen"];
        watchedAdverts += adsSeen;
        for (const JsonTree& step : config["Steps"]) {
            // A step is reached once as many adverts have been seen as it asks for: with 3 seen,
            // the treats of steps up to 3 count and a step 4 doesn't.
            if (step["Step"] > adsSeen) continue;
            const auto treat = Json::Deserialize<Packs>(step["Rewards"].dump());
            coins += CoinsIn(treat);
            for (const Pack& pack : treat) magnets += pack.Reference == magnet ? pack.Value : 0;
        }
    }
    // If no advert had been watched, the comparisons below would hold without proving anything.
    EXPECT_GT(watchedAdverts, 0);
    EXPECT_EQ(Coins(), coins);
    EXPECT_EQ(Service<ItemManager>().Amount(magnet), magnets);
}

}  // namespace
