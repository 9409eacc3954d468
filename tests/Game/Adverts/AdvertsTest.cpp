/*
 * Plays adverts of a practice network in a running game and checks their results, the journal, the
 * reported events and the rewards. A test asks the AdvertManager for a placement by its name; the
 * outcome then shows in the result of Watch(), in the AdvertJournal that limits later adverts, and
 * in the events that the fake analytics collect. RunFor() lets the game run, while TimeMachine and
 * MoveClock() move its clock ahead. Files are written in the background, so tests that read them
 * also sleep in real time. The second fixture covers the advert break at home, up to killing the
 * game during it.
 */
#include <regex>

#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Game/Adverts/AdvertManager.h"
#include "Game/Adverts/PracticeAdverts.h"
#include "Game/FakeAnalytics.h"
#include "Game/Gallery.h"
#include "Game/GameFixture.h"
#include "Game/Home/MetaHUD.h"
#include "Game/Items/GameItems.h"
#include "Game/Lives/LivesManager.h"
#include "Game/Store/PurchaseManager.h"
#include "Game/Tricks/TrickStock.h"
#include "TestersPage.h"

namespace {

// Runs the game with adverts that complete without a window, and collects the analytics events.
// Start() must come before the other helpers, because they look up services of the running game.
class AdvertsTest : public GameFixture {
protected:
    AdvertsTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }
    void Start(int level = 5) {
        GameFixture::Start(level);
        // An advert then ends within the half second that Watch() allows.
        Network().ShowsAdverts = false;
        // Removes the events of the start, so that a test sees only those that it causes itself.
        analytics.events.clear();
    }
    static PracticeAdverts& Network() { return Service<PracticeAdverts>(); }
    static AdvertManager& Adverts() { return Service<AdvertManager>(); }
    // Returns the state after half a second, which is the final result only if the advert has
    // ended by then.
    static AdvertResult Watch(const std::string& placement) {
        const auto watch = Adverts().Watch(placement);
        RunFor(0.5);
        return watch.Result();
    }
    FakeAnalytics analytics;
};

TEST_F(AdvertsTest, ReportsTheStepsOfAWatchedAdvertInOrder) {
    Start();
    std::vector<std::string> events;
    EXPECT_TRUE(Adverts().Offer("AdRefillLives"));
    EXPECT_EQ(Watch("AdRefillLives"), AdvertResult::Success);
    // An event is a line of text that begins with its name. Only the part before the first space
    // is compared.
    for (const std::string& event : analytics.events) events.push_back(event.substr(0, event.find(' ')));
    const std::vector<std::string> expected{"advert_placement_display",
                                            "advert_placement_click",
                                            "advert_display",
                                            "advert_placement_watch",
                                            "advert_display_success",
                                            "advert_reward",
                                            "advert_placement_watch_success",
                                            "advert_load"};
    // Ignores events after the expected ones. If there are too few, the shorter list still fails
    // the comparison.
    events.resize(std::min(events.size(), expected.size()));
    EXPECT_EQ(events, expected);
}

TEST_F(AdvertsTest, OnlyAdvertsThatPlayedCountAsWatched) {
    struct Case {
        const char* name;
        std::function<void()> prepare;
        AdvertResult result;
    };
    // The order matters: the entry of the successful case survives the second Start(), so the
    // count is 1 in both rounds. A failed advert that was counted would make it 2.
    for (const Case& one : {Case{"advert plays", [] {}, AdvertResult::Success},
                            Case{"advert fails", [] { Network().Fails = true; }, AdvertResult::Failure}}) {
        SCOPED_TRACE(one.name);
        Start();
        one.prepare();
        EXPECT_EQ(Watch("AdRefillLives"), one.result);
        const int watched = Service<AdvertJournal>().Count(AdvertType::Rewarded, "", AdvertAction::Watch, 100);
        EXPECT_EQ(watched, 1);  // that of the first case
    }
    EXPECT_EQ(Watch("Nowhere"), AdvertResult::NotReady);
}

TEST_F(AdvertsTest, PlaysOnlyOneAdvertAtATime) {
    Start();
    const auto first = Adverts().Watch("AdRefillLives");
    // Asking for the same placement again reports the advert that is playing, while another
    // placement is refused. Neither call may disturb the first advert, which still succeeds below.
    EXPECT_EQ(Adverts().Watch("AdRefillLives").Result(), AdvertResult::Progress);
    EXPECT_EQ(Adverts().Watch("AdOutOfSpace").Result(), AdvertResult::NotReady);
    RunFor(1);
    EXPECT_EQ(first.Result(), AdvertResult::Success);
}

TEST_F(AdvertsTest, WaitsLongerAfterEachFailedLoad) {
    Start();
    Network().HasAdverts = false;
    // Loads fail immediately, so the time between two failures consists only of the wait.
    Network().LoadTime = 0;
    // Uses up the advert that was loaded at the start, so that the network has to load again.
    Watch("AdRefillLives");
    std::vector<double> times;
    const Handle loads = Network().OnCallback.Listen([&](AdvertCallback what, const AdvertData&) {
        if (what == AdvertCallback::LoadFailed) times.push_back(Current<Loop>().UnscaledTime());
    });
    RunFor(200);
    ASSERT_GE(times.size(), 6);
    // The waits are 4, 8, 16, 32 and 64 seconds. Together they take 124 seconds, so six failures
    // fit into the 200 seconds above.
    for (size_t wait = 0; wait < 5; ++wait)
        EXPECT_NEAR(times[wait + 1] - times[wait], std::min(4 << wait, 64), 0.1) << wait;
}

TEST_F(AdvertsTest, JournalKeepsTheLastThousandEntries) {
    JsonTree entries = JsonTree::array();
    // The number serves as the timestamp, which later shows which entries were dropped.
    for (int number = 0; number < 1200; ++number)
        entries.push_back({{"Placement", "Old"}, {"Type", 0}, {"Action", 0}, {"Timestamp", number}});
    Persistence::Save(AdvertJournal::FILE_PATH, Json::ToText(entries));
    Start();
    Service<AdvertJournal>().Log({"New", AdvertType::Rewarded, AdvertAction::Watch});
    JsonTree saved;
    // The file exists from the beginning, so its size tells when the new version has been written.
    for (int wait = 0; wait < 100 && saved.size() != 1000; ++wait) {
        RunFor(0.1);
        usleep(5000);  // the profile is saved in the background
        saved = Json::Parse(*Persistence::Load(AdvertJournal::FILE_PATH));
    }
    ASSERT_EQ(saved.size(), 1000);
    // With the new entry there are 1201, so the oldest 201, numbered 0 to 200, are dropped.
    EXPECT_EQ(saved.front()["Timestamp"], 201);
    EXPECT_EQ(saved.back()["Placement"], "New");

    // A journal made from a damaged file must start without entries instead of throwing.
    Persistence::Save(AdvertJournal::FILE_PATH, "[{");
    EXPECT_EQ(AdvertJournal().Count(AdvertType::Rewarded, "Old", AdvertAction::Display, 100), 0);
}

/// A journal entry must not be saved before the profile with the reward. When the first entry is saved, the reward for
/// the second advert is not on disk yet.
TEST_F(AdvertsTest, JournalEntriesAreSavedAfterTheProfileWithTheReward) {
    Start();
    // The short run between the entries lets the first one begin its way to the disk before the
    // second is logged.
    for (const char* placement : {"First", "Second"}) {
        Service<AdvertJournal>().Log({placement, AdvertType::Rewarded, AdvertAction::Watch});
        RunFor(0.02);
    }
    std::vector<size_t> savedCounts;
    for (int wait = 0; wait < 1000 && savedCounts.size() < 2; ++wait) {
        RunFor(0.02);
        usleep(1000);  // the profile is saved in the background
        const auto text = Persistence::Load(AdvertJournal::FILE_PATH);
        const size_t entries = text ? Json::Parse(*text).size() : 0;
        // Notes the number of entries only when it changes. If both entries were written together,
        // the list would be just 2 instead of 1 and 2.
        if (entries > 0 && (savedCounts.empty() || savedCounts.back() != entries)) savedCounts.push_back(entries);
    }
    EXPECT_THAT(savedCounts, ElementsAre(1, 2));
}

TEST_F(AdvertsTest, RequirementsCheckTheJournal) {
    Start();
    auto& journal = Service<AdvertJournal>();
    journal.Log({"Gift", AdvertType::Rewarded, AdvertAction::Watch});
    // The reader expects a list, so the single requirement is wrapped in brackets.
    const auto holds = [](const char* text) {
        Requirements requirements;
        PolymorphicList<IRequirement>::Read(Json::Parse("[" + std::string(text) + "]"), requirements, {});
        return Service<RequirementChecker>().Check(requirements);
    };
    // Holds once at least 600 seconds have passed since the last rewarded advert. Without a
    // placement, an advert of any placement counts; the next one names a placement that was never
    // watched and therefore holds at once.
    const char* interval = R"({"__type": "RequirementAdvertWatchInterval", "Operator": ">=", "Value": 600})";
    const char* other =
        R"({"__type": "RequirementAdvertWatchInterval", "AdvertPlacement": "Other", "Operator": ">=", "Value": 600})";
    const char* count = R"({"__type": "RequirementAdvertWatchCount", "Operator": "<", "Value": 1, "Period": "D1"})";
    EXPECT_FALSE(holds(interval));
    EXPECT_TRUE(holds(other));
    EXPECT_FALSE(holds(count));
    // 700 seconds are enough for the interval, but the advert still counts for the day.
    TimeMachine::SetTimelapse(700);
    EXPECT_TRUE(holds(interval));
    EXPECT_FALSE(holds(count));
    // 90000 seconds are 25 hours, so the advert is more than a day old.
    TimeMachine::SetTimelapse(90000);
    EXPECT_TRUE(holds(count));
}

TEST_F(AdvertsTest, WatchingARewardedAdvertPostponesAdvertsBetweenLevels) {
    Start();
    Play(12);
    RunFor(70);
    // Shows that the advert could play before the rewarded one, so that only the latter can
    // explain the refusal below.
    ASSERT_TRUE(Adverts().IsReady("AdInterLevelLoss"));
    EXPECT_EQ(Watch("AdOutOfSpace"), AdvertResult::Success);
    // Leaves time after the advert, so that the refusal is not just due to one that is still
    // playing.
    RunFor(10);
    EXPECT_FALSE(Adverts().IsReady("AdInterLevelLoss"));
    EXPECT_FALSE(Adverts().IsReady("AdInterLevelWin"));
    TimeMachine::SetTimelapse(200);
    EXPECT_TRUE(Adverts().IsReady("AdInterLevelLoss"));
}

TEST_F(AdvertsTest, NoAdvertsPlayBetweenLevelsForBeginnersAndBuyers) {
    Start();
    // The time is long enough, as the check after level 12 shows, so here only the low level
    // prevents the advert.
    RunFor(70);
    EXPECT_FALSE(Adverts().IsReady("AdInterLevelWin"));
    Play(12);
    EXPECT_TRUE(Adverts().IsReady("AdInterLevelWin"));
    // Starting a purchase begins a pause. It still lasts after 30 seconds and is over after 61.
    Service<EventDispatcher>().Dispatch(PurchaseEvent(PurchaseEvent::START));
    RunFor(30);
    EXPECT_FALSE(Adverts().IsReady("AdInterLevelWin"));
    RunFor(31);
    EXPECT_TRUE(Adverts().Offer("AdInterLevelWin"));
    EXPECT_EQ(Watch("AdInterLevelWin"), AdvertResult::Success)
        << "Offering an advert should not start the pause after which it can play";
    RunFor(1);
    // The advert after a win also delays the one after a loss, so both share one pause.
    EXPECT_FALSE(Adverts().IsReady("AdInterLevelLoss"));
    TimeMachine::SetTimelapse(200);
    EXPECT_TRUE(Adverts().IsReady("AdInterLevelLoss"));
    // The item removes the adverts between levels, but those that the player chooses to watch
    // remain.
    Service<ItemManager>().Apply({{PermanentPack(Service<GameItemConfig>().NoAds, Acquired)}, "test"});
    EXPECT_FALSE(Adverts().IsReady("AdInterLevelLoss"));
    EXPECT_TRUE(Adverts().IsReady("AdOutOfSpace"));
}

TEST_F(AdvertsTest, PlacementsStopListeningWhenTheirStateEnds) {
    Start();
    // Counts the listeners by the log lines that appear while an event is dispatched, so the
    // number is only useful for comparison.
    const auto listeners = [] {
        const LogLines log;
        Service<EventDispatcher>().Dispatch(PurchaseEvent(PurchaseEvent::START));
        return LogLines::others.size();
    };
    const size_t before = listeners();
    EXPECT_GT(before, 0);
    // A placement that kept listening after its level would add to the count with every turn. Each
    // turn ends in the same kind of state as the first count.
    for (int turn = 0; turn < 3; ++turn) Play(5);
    EXPECT_EQ(listeners(), before);
}

TEST_F(AdvertsTest, GameStartsEvenIfTheAdvertNetworkNeverAnswers) {
    // Must be saved before the launch, which is when the game reads it.
    Persistence::Save(AutomationEnvironmentParameterizerJson::FILE_PATH, R"({"silent_ads": true})");
    Launch().Forget();
    // The game has to stop waiting for the silent network within this time.
    RunFor(12);
    Start();
    EXPECT_TRUE(CurrentBoard());
    EXPECT_FALSE(Adverts().IsReady("AdOutOfSpace"));
    EXPECT_THAT(analytics.Of("advert_initialized"), testing::IsEmpty());
}

TEST_F(AdvertsTest, TrackersThatThrowDoNotDisturbTheAdvert) {
    struct ThrowingTracker final : IAdvertTracker {
        void Track(const AdvertData&) override { throw std::runtime_error("Simulated failure of a tracker"); }
    } tracker;
    // Binds the tracker before the game starts, so that it is there when the adverts are set up.
    Current<RootContainer>().container->BindExternal<IAdvertTracker>(tracker);
    Start();
    const LogLines log;
    // The second turn shows that the exception has left nothing behind that blocks the next
    // advert.
    for (int turn = 0; turn < 2; ++turn) {
        EXPECT_EQ(Watch("AdRefillLives"), AdvertResult::Success) << turn;
        RunFor(1);
    }
    // The message names the callback in which the tracker failed.
    EXPECT_THAT(log.errors, testing::Contains(testing::StartsWith("[Advert] 'OnRewardedAdRevenuePaid' failed")));
}

// Throws as soon as something asks for its advert unit, to simulate a failure in the middle of
// Watch(). Everything else is inherited.
class ThrowingPlacement final : public AdvertPlacement {
    DESCRIBED(ThrowingPlacement)
public:
    using AdvertPlacement::AdvertPlacement;
    const AdUnit& Unit() const override { throw std::runtime_error("Simulated failure of a placement"); }
};
// Tells the container the base class and the arguments of the constructor, so that Make() can
// create the placement. The arguments passed there have to match these types, which is why the
// test wraps "Main" in a std::string.
DESCRIBE(ThrowingPlacement) {
    is.A<AdvertPlacement>();
    is.MadeFrom<const AdvertPlacementConfig*, std::string, AdUnit>();
}

TEST_F(AdvertsTest, FailedAdvertDoesNotBlockTheNextOne) {
    Start();
    // Borrows the configuration and unit of a working placement, so that the exception is the only
    // difference.
    const AdvertPlacement& good = *Adverts().Find("AdRefillLives");
    const auto failing =
        Current<RootContainer>().container->Make<ThrowingPlacement>(&good.Config(), std::string("Main"), good.Unit());
    // The exception must become a result, since a watch without an end would keep the next advert
    // from playing.
    EXPECT_EQ(failing->Watch().Result(), AdvertResult::Failure);
    EXPECT_EQ(Watch("AdRefillLives"), AdvertResult::Success);
}

TEST_F(AdvertsTest, PlacementsExistOnlyWhileTheirRequirementsHold) {
    std::vector<std::shared_ptr<AdvertPlacementConfig>> placements;
    PolymorphicList<AdvertPlacementConfig>::Read(Json::Parse(R"([{
        "__type": "AdvertRewardedPlacementConfig", "ID": "Home",
        "ProduceRequirements": [{"__type": "RequirementGameStateCheck", "GameState": "MetaState", "Value": true}]
    }])"),
                                                 placements, {});
    Start();
    // The settings are changed after the start. The placement appears only when the game next
    // enters a state that meets its requirement.
    Service<AdvertSettings>().Configs.front()->Placements.push_back(placements.front());
    Play(5);
    EXPECT_FALSE(Adverts().Find("Home"));
    ComeHome();
    EXPECT_TRUE(Adverts().Find("Home"));
    // Going back to a level checks that the placement is also removed again, not only created.
    Play(5);
    EXPECT_FALSE(Adverts().Find("Home"));
}

/// A misspelt name would cause no error: the advert would never appear, or play all the time.
TEST_F(AdvertsTest, SettingsReferOnlyToExistingPlacements) {
    Start();
    // Matches the members that name a placement, and captures the name. For example,
    // "PlacementID": "Home" gives Home. Empty names do not match, so they are allowed.
    const std::regex mention(R"re("(?:AdvertPlacement|Placement|PlacementID)": *"([^"]+)")re");
    size_t count = 0;
    for (const Assets::Entry* asset : Current<Assets>().Under("")) {
        if (asset->file.extension() != ".json") continue;
        const std::string text = ReadFile(asset->file).value_or("");
        for (std::sregex_iterator found(text.begin(), text.end(), mention), end; found != end; ++found, ++count)
            EXPECT_TRUE(Service<AdvertSettings>().Configs.front()->GetPlacement((*found)[1])) << (*found)[0];
    }
    // If the expression or the list of assets matched nothing, the loop would pass without
    // checking anything.
    EXPECT_GT(count, 0u);
    // A misspelt member must be an error as well when unknown members are rejected, instead of
    // being skipped.
    const JsonTree misspelt{{"BannerAdUnit", {{"_androidId", "banner"}}}};
    EXPECT_THROW(ReadObject(AdvertConfig::Class(), misspelt, {.rejectsUnknownMembers = true}), JsonException);
}

TEST_F(AdvertsTest, FeaturesCanRegisterConfigsAndPlacements) {
    Start();
    const auto config = std::make_shared<AdvertConfig>(), second = std::make_shared<AdvertConfig>();
    // Both have the same ID, so the second registration changes nothing: the first one stays, and
    // the number grows by one only.
    config->ID = second->ID = "Feature";
    auto& repository = Service<AdvertRepository>();
    const size_t count = repository.Configs().size();
    repository.Register(config);
    repository.Register(second);
    EXPECT_EQ(repository.Get("Feature"), config);
    EXPECT_EQ(repository.Configs().size(), count + 1);
    repository.Unregister(*config);
    EXPECT_FALSE(repository.Get("Feature"));

    const auto placementConfig = std::make_shared<AdvertRewardedPlacementConfig>();
    placementConfig->ID = "Feature";
    const auto placement = Adverts().Make(*placementConfig);
    EXPECT_TRUE(Adverts().Register(placement));
    // Placements follow the same rule, and here the return value tells that the name is taken.
    EXPECT_FALSE(Adverts().Register(Adverts().Make(*placementConfig)));
    // A registered placement plays like one from the settings, although no settings mention it.
    EXPECT_EQ(Watch("Feature"), AdvertResult::Success);
    Adverts().Unregister(*placement);
    EXPECT_FALSE(Adverts().Find("Feature"));
}

TEST_F(AdvertsTest, AdvertsWatchedByTestersAreNotCounted) {
    Start();
    int watched = 0;
    const CheatItems page = TestersPage("Advert");
    // The page must begin with a group, since the cast to a reference throws otherwise. The
    // pointer cast below skips cheats that are not buttons.
    for (const auto& cheat : dynamic_cast<const CheatItem::Group&>(*page.front()).Cheats) {
        auto* button = dynamic_cast<CheatItem::Button*>(cheat.get());
        if (!button || !button->Label.Get().starts_with("Watch")) continue;
        button->Execute({});
        // Lets the advert finish, because only one can play at a time.
        RunFor(2);
        ++watched;
    }
    // Makes sure that the buttons were found. Otherwise the checks below would hold without any
    // advert.
    EXPECT_EQ(watched, 2);
    EXPECT_EQ(Service<AdvertJournal>().CountAll(AdvertAction::Watch), 0);
    // Loading is still reported, but none of the steps of watching are.
    EXPECT_THAT(analytics.events, testing::Each(testing::StartsWith("advert_load")));
    EXPECT_TRUE(Adverts().IsReady("AdRefillLives"));
}

/// A break at home, from level 20 on: a screen announces an advert and the reward for watching it.
class AdvertBreakTest : public GameFixture {
protected:
    AdvertBreakTest() { DisableEvents(); }
    static bool IsOpen(const char* window) { return Service<WindowManager>().Find(window) != nullptr; }
    static bool IsBreakOpen() { return IsOpen("InterstitialScreenModel"); }
    static bool IsAdvertOpen() { return IsOpen("PracticeAdvertModel"); }
    // Runs the game in steps of 0.1 seconds while the condition holds, and returns how long that
    // took. It gives up after about 60 seconds, so a window that never closes makes a check fail
    // instead of hanging the test.
    static double SecondsWhile(bool (*condition)()) {
        double seconds = 0;
        for (; condition() && seconds < 60; seconds += 0.1) RunFor(0.1);
        return seconds;
    }
    static int Undos() { return Service<ITrickStock>().Count(TrickType::Undo); }

    /// Goes home after a while, and closes all other windows until the break appears.
    void AwaitBreak() {
        Start(20);
        RunFor(60);
        MoveClock(1800);
        Service<IHomeScreen>().Enter();
        // Waits for up to 30 seconds. Other windows would keep the break from opening, so each
        // round closes what it can.
        for (int wait = 0; wait < 60 && !IsBreakOpen(); ++wait) {
            RunFor(0.5);
            TapButton("Close");
        }
        // A failed assertion leaves only this helper, and the calling test goes on.
        ASSERT_TRUE(IsBreakOpen());
    }
    /// Opens the lives window when a break is due, with one life and no coins, and taps a button there. The break waits
    /// until this window closes. At the same moment, the advert or the bank opens that the player has chosen.
    void TapWhenBreakIsDue(const char* button) {
        Start(20);
        ComeHome();
        // Lets a minute pass at home while closing the windows that appear, so that none covers
        // the button for the lives.
        for (int second = 0; second < 60; ++second) {
            RunFor(1);
            TapButton("Close");
        }
        MoveClock(1800);
        // Leaves exactly one life, whatever the number was: with 5 lives, 4 are removed. Without
        // coins, the player cannot pay for a refill.
        Service<LivesManager>().RemoveLives(Service<LivesManager>().LivesAmount() - 1, "test");
        Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, -Coins())}, "test"});
        ASSERT_TRUE(TapButton("Lives"));
        RunFor(1);
        // Announces the home screen again while the lives window is open. The break becomes due
        // now but has to wait, and the tap below competes with it.
        Service<EventDispatcher>().Dispatch(Event(MetaHUD::META_HUD_SHOWN));
        ASSERT_TRUE(TapButton(button));
    }
    /// Waits until the break is over and its advert plays.
    void AwaitAdvert() {
        SecondsWhile(IsBreakOpen);
        // The advert opens shortly after the break has closed, not in the same step.
        RunFor(0.5);
        ASSERT_TRUE(IsAdvertOpen());
    }
};

TEST_F(AdvertBreakTest, GrantsTheRewardOnceAfterTheAdvert) {
    Gallery gallery({1080, 1920});
    AwaitBreak();
    gallery.Save("break");
    AwaitAdvert();
    // Taken while the advert plays, before any reward, so that the differences below are the
    // reward alone.
    const int64_t coins = Coins();
    const int undos = Undos();
    RunFor(1);
    gallery.Save("break-advert-begins");
    RunFor(5);
    gallery.Save("break-advert");
    // About six seconds of the advert have passed, and it must still go on for more than two.
    EXPECT_GT(SecondsWhile(IsAdvertOpen), 2);
    RunFor(3);
    gallery.Save("break-reward");
    EXPECT_TRUE(TapButton("Take"));
    // A quick second tap must not grant the reward again. Its own result does not matter, because
    // the button may still be there.
    TapButton("Take");
    RunFor(3);
    EXPECT_EQ(Coins(), coins + 25);
    EXPECT_EQ(Undos(), undos + 1);
    EXPECT_FALSE(TapButton("Take"));
    // Coming home is what opens a break, so this would show one that follows too early.
    ComeHome();
    EXPECT_FALSE(IsBreakOpen()) << "The next break should not follow at once";
}

TEST_F(AdvertBreakTest, GrantsNothingIfThePlayerLeavesTheAdvert) {
    AwaitBreak();
    AwaitAdvert();
    const int64_t coins = Coins();
    // Leaves early, while the advert is still playing. There must be neither a reward to take nor
    // an entry in the journal.
    RunFor(3);
    EXPECT_TRUE(TapButton("Leave"));
    RunFor(5);
    EXPECT_FALSE(IsAdvertOpen());
    EXPECT_FALSE(TapButton("Take"));
    EXPECT_EQ(Coins(), coins);
    EXPECT_EQ(Service<AdvertJournal>().CountAll(AdvertAction::Watch), 0);
}

TEST_F(AdvertBreakTest, DoesNotReplaceAnAdvertThatThePlayerHasChosen) {
    TapWhenBreakIsDue("Watch");
    // Small steps notice the advert soon after it opens, so that the loop below watches nearly all
    // of it.
    for (int wait = 0; wait < 60 && !IsAdvertOpen(); ++wait) RunFor(0.02);
    while (IsAdvertOpen()) {
        RunFor(0.1);
        ASSERT_FALSE(IsBreakOpen()) << "A break should not open while another advert plays";
    }
    RunFor(3);
    // One life was left by the preparation, and the advert adds one.
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 2);
}

TEST_F(AdvertBreakTest, DoesNotAppearWhenThePlayerOpensTheBank) {
    // Without coins, the refill leads to the bank. The break that was waiting must then be
    // dropped, not shown on top of it.
    TapWhenBreakIsDue("Refill");
    RunFor(2);
    EXPECT_TRUE(IsOpen("BankWindowModel"));
    EXPECT_FALSE(IsBreakOpen());
}

TEST_F(AdvertBreakTest, PlaysTheAdvertEvenIfTheNetworkIsLost) {
    struct Offline final : Network {
        bool IsReachable() const override { return false; }
    };
    AwaitBreak();
    // The connection is lost only after the break has opened. The promised advert must still play.
    Context::Get().Set<Network>(std::make_shared<Offline>());
    SecondsWhile(IsBreakOpen);
    RunFor(0.5);
    EXPECT_TRUE(IsAdvertOpen());
}

TEST_F(AdvertBreakTest, PlaysTheAdvertAtOnceIfItsTimeoutIsZero) {
    Start(20);
    auto& all = Service<AdvertSettings>().Configs.front()->Placements;
    using Form = PolymorphicList<AdvertPlacementConfig>;
    // Writes the placements to JSON, sets the timeout in all of them and reads them back into the
    // same list. This has to happen before the break opens.
    JsonTree placements = Form::Write(all, {});
    for (JsonTree& placement : placements) placement["InterstitialTimeout"] = 0;
    Form::Read(placements, all, {});
    AwaitBreak();
    EXPECT_LT(SecondsWhile(IsBreakOpen), 2);
    AwaitAdvert();
}

/// Whenever the game is killed, every advert that counts as watched has granted its reward, and none has done so twice.
TEST_F(AdvertBreakTest, KillingTheGameNeitherLosesNorDuplicatesTheReward) {
    constexpr int Rounds = 6;
    for (int round = 0; round < Rounds; ++round) {
        // The numbers differ in each round, so that the game ends at different moments: the first
        // runs from 1 to 41 in steps of 8, the second from 0 to 8655.
        PlayUntilKilled(1 + 8 * round, round * 1731 % 9000, [&](const auto& reportStep) {
            AwaitBreak();
            AwaitAdvert();
            SecondsWhile(IsAdvertOpen);
            // Ends only when the game is killed. Reporting every 0.02 seconds offers many moments
            // for this while the reward is granted and saved.
            while (true) {
                reportStep();
                RunFor(0.02);
            }
        });
    }
    // Starts from what the killed rounds have left on the disk, so rewards that were still open
    // can be granted now.
    Start(20);
    Service<RewardManager>().Restore = nullptr;  // grants the rewards without showing them
    Play(20);
    // The player has 50 coins without any reward, and each reward adds 25. A remainder would mean
    // that part of a reward was lost.
    const int64_t given = Coins() - 50;
    EXPECT_EQ(given % 25, 0);
    EXPECT_GT(given, 0);
    // More may be given than the journal shows, because the profile with the reward is saved
    // before the entry, and the game may be killed in between. Fewer would mean a lost reward.
    EXPECT_GE(given, 25 * Service<AdvertJournal>().CountAll(AdvertAction::Watch));
    // Each round plays one advert, so six rounds give at most 150 coins. More would mean that a
    // reward was granted twice.
    EXPECT_LE(given, 25 * Rounds);
}

}  // namespace
