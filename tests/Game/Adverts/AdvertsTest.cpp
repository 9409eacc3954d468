#include "Core/Basics/Files/Persistence.h"
#include "Core/Basics/Json/Json.h"
#include "Game/Adverts/AdvertManager.h"
#include "Game/Adverts/PracticeAdverts.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"
#include "Game/Store/PurchaseManager.h"

namespace {

class AdvertsTest : public GameFixture {
protected:
    AdvertsTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }
    void Start(int level = 5) {
        GameFixture::Start(level);
        Network().PlaysFilm = false;
        analytics.events.clear();
    }
    static PracticeAdverts& Network() { return Service<PracticeAdverts>(); }
    static AdvertManager& Adverts() { return Service<AdvertManager>(); }
    static AdvertResult Watch(const std::string& placement) {
        const auto watch = Adverts().Watch(placement);
        RunFor(0.5);
        return watch.Result();
    }
    FakeAnalytics analytics;
};

TEST_F(AdvertsTest, AWatchedAdvertIsToldInItsOrder) {
    Start();
    std::vector<std::string> told;
    EXPECT_TRUE(Adverts().Offer("AdRefillLives"));
    EXPECT_EQ(Watch("AdRefillLives"), AdvertResult::Success);
    for (const std::string& line : analytics.events) told.push_back(line.substr(0, line.find(' ')));
    const std::vector<std::string> expected{
        "advert_placement_display",       "advert_placement_click", "advert_display",
        "advert_placement_watch",         "advert_display_success", "advert_reward",
        "advert_placement_watch_success", "advert_dismiss",         "advert_load"};
    told.resize(std::min(told.size(), expected.size()));
    EXPECT_EQ(told, expected);
}

TEST_F(AdvertsTest, NobodyIsRewardedForWhatHeHasNotSeen) {
    struct Case {
        const char* name;
        std::function<void()> prepare;
        AdvertResult result;
    };
    for (const Case& one : {Case{"there", [] {}, AdvertResult::Success},
                            Case{"torn", [] { Network().Fails = true; }, AdvertResult::Failure}}) {
        SCOPED_TRACE(one.name);
        Start();
        one.prepare();
        EXPECT_EQ(Watch("AdRefillLives"), one.result);
        const int watched = Service<AdvertJournal>().Count(AdvertType::Rewarded, "", AdvertAction::Watch, 100);
        EXPECT_EQ(watched, 1);  // of the first
    }
    EXPECT_EQ(Watch("Nowhere"), AdvertResult::NotReady);
}

TEST_F(AdvertsTest, OneAdvertFillsTheScreenAtATime) {
    Start();
    const auto first = Adverts().Watch("AdRefillLives");
    EXPECT_EQ(Adverts().Watch("AdRefillLives").Result(), AdvertResult::Progress);
    EXPECT_EQ(Adverts().Watch("AdOutOfSpace").Result(), AdvertResult::NotReady);
    RunFor(1);
    EXPECT_EQ(first.Result(), AdvertResult::Success);
}

TEST_F(AdvertsTest, LoadsLessAndLessOftenWhileThereIsNothing) {
    Start();
    Network().HasAdverts = false;
    Network().LoadTime = 0;
    Watch("AdRefillLives");
    std::vector<double> times;
    const Handle loads = Network().OnCallback.Listen([&](AdvertCallback what, const AdvertData&) {
        if (what == AdvertCallback::LoadFailed) times.push_back(Current<Loop>().UnscaledTime());
    });
    RunFor(200);
    ASSERT_GE(times.size(), 6);
    for (size_t wait = 0; wait < 5; ++wait)
        EXPECT_NEAR(times[wait + 1] - times[wait], std::min(4 << wait, 64), 0.1) << wait;
}

TEST_F(AdvertsTest, TheJournalKeepsTheLastThousand) {
    JsonTree entries = JsonTree::array();
    for (int number = 0; number < 1200; ++number)
        entries.push_back({{"Placement", "Old"}, {"Type", 0}, {"Action", 0}, {"Timestamp", number}});
    Persistence::Save(AdvertJournal::FILE_PATH, Json::ToText(entries));
    Start();
    Service<AdvertJournal>().Log({"New", AdvertType::Rewarded, AdvertAction::Watch});
    JsonTree saved;
    for (int wait = 0; wait < 100 && saved.size() != 1000; ++wait) {
        RunFor(0.1);
        usleep(5000);  // the profile is written beside the game
        saved = Json::Parse(*Persistence::Load(AdvertJournal::FILE_PATH));
    }
    ASSERT_EQ(saved.size(), 1000);
    EXPECT_EQ(saved.front()["Timestamp"], 201);
    EXPECT_EQ(saved.back()["Placement"], "New");

    Persistence::Save(AdvertJournal::FILE_PATH, "[{");
    EXPECT_EQ(AdvertJournal().Count(AdvertType::Rewarded, "Old", AdvertAction::Display, 100), 0);
}

TEST_F(AdvertsTest, ConditionsAskTheJournal) {
    Start();
    auto& journal = Service<AdvertJournal>();
    journal.Log({"Gift", AdvertType::Rewarded, AdvertAction::Watch});
    const auto holds = [](const char* text) {
        Requirements one;
        PolymorphicList<IRequirement>::Read(Json::Parse("[" + std::string(text) + "]"), one, {});
        return Service<RequirementChecker>().Check(one);
    };
    const char* interval = R"({"__type": "RequirementAdvertWatchInterval", "Operator": ">=", "Value": 600})";
    const char* other =
        R"({"__type": "RequirementAdvertWatchInterval", "AdvertPlacement": "Other", "Operator": ">=", "Value": 600})";
    const char* count = R"({"__type": "RequirementAdvertWatchCount", "Operator": "<", "Value": 1, "Period": "D1"})";
    EXPECT_FALSE(holds(interval));
    EXPECT_TRUE(holds(other));
    EXPECT_FALSE(holds(count));
    TimeMachine::SetTimelapse(700);
    EXPECT_TRUE(holds(interval));
    EXPECT_FALSE(holds(count));
    TimeMachine::SetTimelapse(90000);
    EXPECT_TRUE(holds(count));
}

TEST_F(AdvertsTest, AdvertsBetweenLevelsLeaveBeginnersAndBuyersInPeace) {
    Start();
    RunFor(70);
    EXPECT_FALSE(Adverts().IsReady("AdInterLevelWin"));
    Play(12);
    EXPECT_TRUE(Adverts().IsReady("AdInterLevelWin"));
    Service<EventDispatcher>().Dispatch(PurchaseEvent(PurchaseEvent::START));
    RunFor(30);
    EXPECT_FALSE(Adverts().IsReady("AdInterLevelWin"));
    RunFor(31);
    EXPECT_TRUE(Adverts().Offer("AdInterLevelWin"));
    EXPECT_FALSE(Adverts().IsReady("AdInterLevelLoss"));
    TimeMachine::SetTimelapse(200);
    EXPECT_TRUE(Adverts().IsReady("AdInterLevelLoss"));
    Service<ItemManager>().Apply({{PermanentPack(Service<GameItemConfig>().NoAds, Acquired)}, "test"});
    EXPECT_FALSE(Adverts().IsReady("AdInterLevelLoss"));
    EXPECT_TRUE(Adverts().IsReady("AdOutOfSpace"));
}

TEST_F(AdvertsTest, APlaceHearsNothingMoreOnceItsStateIsOver) {
    Start();
    const auto listeners = [] {
        const LogLines log;
        Service<EventDispatcher>().Dispatch(PurchaseEvent(PurchaseEvent::START));
        return LogLines::others.size();
    };
    const size_t first = listeners();
    EXPECT_GT(first, 0);
    for (int turn = 0; turn < 3; ++turn) Play(5);
    EXPECT_EQ(listeners(), first);
}

TEST_F(AdvertsTest, TheGameStartsWithoutAnAnswerFromTheNetwork) {
    Persistence::Save(AutomationEnvironmentParameterizerJson::FILE_PATH, R"({"silent_ads": true})");
    Launch().Forget();
    RunFor(12);
    Start();
    EXPECT_TRUE(CurrentBoard());
    EXPECT_FALSE(Adverts().IsReady("AdOutOfSpace"));
}

}  // namespace
