#include "Engine/Loop/Clock.h"
#include "Game/AngryGuest/AngryGuestManager.h"
#include "Game/BattlePass/BattlePassManager.h"
#include "Game/Duel/DuelManager.h"
#include "Game/GameFixture.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/LiveOps/LiveOpsManager.h"
#include "Game/WinStreak/WinStreakManager.h"

namespace {

constexpr int64_t Hour = 3600, Day = 24 * Hour;

/// It is eight o'clock by the player's own clock, wherever he is.
TEST(LiveOpsEntryTest, ItBeginsByThePlayersClockAndEndsInTime) {
    const auto clock = std::make_shared<ManualClock>();
    Context::Get().Set<Clock>(clock);
    const std::chrono::local_days came = std::chrono::local_days(std::chrono::days(20000));
    const LiveOpsEntryConfig entry{.DaysFromStart = 1, .Hours = 8, .Minutes = 30, .EndDateCutoff = Hour};
    for (const int64_t zone : {0, -8, 10}) {
        clock->zone = std::chrono::hours(zone);
        const int64_t start = 20001 * Day + 8 * Hour + 1800 - zone * Hour;
        EXPECT_EQ(entry.GetStartTimestamp(came), start);
        const struct {
            int64_t after;
            bool isActive;
        } cases[] = {{-1, false}, {0, true}, {5 * Hour, true}, {5 * Hour + 1, false}};
        for (const auto& one : cases) {
            clock->now = (start + one.after) * 1000;
            EXPECT_EQ(entry.IsEventActive(came, 6 * Hour), one.isActive) << zone << " " << one.after;
        }
    }
}

class LiveOpsTest : public GameFixture {
protected:
    struct Party final : ILaunchable {
        std::string EventType() const override { return "party"; }
        int64_t Duration() const override { return 2 * Day; }
        bool Launch(int64_t start) override { return starts.push_back(start), accepts; }
        std::vector<int64_t> starts;
        bool accepts = true;
    };
};

/// Writes down what everybody hears of timed events.
class Neighbour final : public Object {
    DESCRIBED(Neighbour)
public:
    std::vector<std::string> heard;

private:
    void OnNews(const TimedEventNews& news) { heard.push_back(news.Type); }
};
DESCRIBE(Neighbour) {
    for (const auto event :
         {BattlePassEvent::STARTED, BattlePassEvent::STOPPED, AngryGuestEvent::STARTED, AngryGuestEvent::STATE_CHANGED,
          AngryGuestEvent::STOPPED, PlayersDuelEvent::STARTED, PlayersDuelEvent::STOPPED})
        is.On<&Neighbour::OnNews>(event);
}

/// It has its turn, but something lies over the street; then he leaves.
TEST_F(LiveOpsTest, AnInvitationThatWaitsAtHomeDoesNotFollowHimIntoALevel) {
    SkipEvents();
    Start(20);
    ComeHome();
    CloseAll();
    auto& windows = Service<WindowManager>();
    windows.ShowInstant(std::make_shared<WindowModel>("offers/film-info"));
    RunFor(1);
    const auto guest = Service<AngryGuestManager>().AngryGuests().front();
    guest->Start();
    RunFor(2);
    const std::string_view invitation = AngryGuestWindowModel::Class().name;
    EXPECT_FALSE(windows.Find(invitation));
    const LogLines log;
    Play(20);
    RunFor(3);
    EXPECT_FALSE(windows.Find(invitation));
    EXPECT_THAT(log.errors, testing::IsEmpty());
    ComeHome();
    EXPECT_TRUE(windows.Find(invitation));
}

/// The end is told once, however often somebody ends it.
TEST_F(LiveOpsTest, EverybodyHearsHowEventsBeginAndEnd) {
    Start(5);
    ComeHome();
    const auto neighbour = Current<RootContainer>().container->Make<Neighbour>();
    const auto guest = Service<AngryGuestManager>().AngryGuests().front();
    const struct {
        TimedEvent& event;
        std::vector<std::string> heard;
    } cases[] = {
        {*Service<BattlePassManager>().BattlePasses().front(), {"BattlePassEvent.STARTED", "BattlePassEvent.STOPPED"}},
        {*guest,
         {"AngryGuestEvent.STARTED", "AngryGuestEvent.STATE_CHANGED", "AngryGuestEvent.STATE_CHANGED",
          "AngryGuestEvent.STOPPED"}},
        {Service<PlayersDuelManager>().Duel(), {"PlayersDuelEvent.STARTED", "PlayersDuelEvent.STOPPED"}}};
    for (const auto& [event, heard] : cases) {
        neighbour->heard.clear();
        event.Start();
        event.Start();
        if (&event == guest.get()) guest->AcceptChallenge();
        event.Complete().Forget();
        event.Complete().Forget();
        EXPECT_EQ(neighbour->heard, heard);
    }
}

TEST_F(LiveOpsTest, EachLineOfTheCalendarBeginsOnceAndOnlyAtHome) {
    Party party;
    Start(5);
    Service<LiveOpsConfig>().Entries = {{.EventId = "first", .EventType = "party", .DaysFromStart = 1},
                                        {.EventId = "second", .EventType = "party", .DaysFromStart = 5},
                                        {.EventId = "nobody's", .EventType = "unknown"}};
    Service<LiveOpsManager>().Register(party);
    ComeHome();
    EXPECT_THAT(party.starts, ElementsAre()) << "tomorrow";
    After(2 * Day);
    Play(5);
    EXPECT_THAT(party.starts, ElementsAre()) << "he is busy";
    party.accepts = false;
    ComeHome();
    party.accepts = true;
    ComeHome();
    ComeHome();
    ASSERT_EQ(party.starts.size(), 2u) << "refused, and begun";
    EXPECT_LT(party.starts.back(), TimeMachine::NowUnixSeconds()) << "it began by the calendar, not now";
    After(30 * Day);
    ComeHome();
    EXPECT_EQ(party.starts.size(), 2u) << "he has missed the second one";
}

TEST_F(LiveOpsTest, EverythingThatStandsInTheCalendarComes) {
    Start(20);
    const auto& calendar = Service<LiveOpsConfig>().Entries;
    std::set<std::string> awaited;
    for (const LiveOpsEntryConfig& entry : calendar) awaited.insert(entry.EventType);
    for (int day = 0; day < 50; ++day) {
        After(Day);
        ComeHome();
        CloseAll();
        for (const LiveOpsEntryConfig& entry : calendar) {
            if (Service<ProfileManager>().Get<LiveOpsRecord>().ContainsLiveOps(entry)) awaited.erase(entry.EventType);
        }
    }
    EXPECT_THAT(awaited, testing::IsEmpty());
}

/// For as long as it would last, and then the next one has its turn.
TEST_F(LiveOpsTest, WhatTheCalendarBeginsWaitsForItsConditions) {
    SkipEvents();
    Start(20);
    Service<LiveOpsConfig>().Entries.clear();
    auto& duel = Service<PlayersDuelConfig>().StartRequirements;
    auto& streak = Service<WinStreakConfig>().StartRequirements;
    const std::pair<TimedEvent&, Requirements&> events[] = {{Service<PlayersDuelManager>().Duel(), duel},
                                                            {Service<WinStreakManager>().Streak(), streak}};
    for (const auto& [event, conditions] : events) {
        SCOPED_TRACE(event.EventType());
        for (const bool isInTime : {false, true}) {
            conditions = {std::make_shared<RequirementDISABLED>()};
            EXPECT_TRUE(event.Launch(TimeMachine::NowUnixSeconds()));
            for (int state = 0; state < 2; ++state) ComeHome();
            EXPECT_FALSE(event.IsActive());
            if (!isInTime) After(event.Duration() + 1);
            if (!isInTime) ComeHome();
            EXPECT_FALSE(event.IsActive());
        }
        conditions.clear();
        ComeHome();
        EXPECT_TRUE(event.IsActive());
        CloseAll();
    }
}

/// Not for its last minutes: then its line of the calendar is over, too.
TEST_F(LiveOpsTest, WhatHasWaitedBeginsOnlyWhileItIsWorthIt) {
    SkipEvents();
    Start(20);
    auto& calendar = Service<LiveOpsConfig>().Entries;
    const std::pair<TimedEvent&, Requirements&> events[] = {
        {Service<PlayersDuelManager>().Duel(), Service<PlayersDuelConfig>().StartRequirements},
        {Service<WinStreakManager>().Streak(), Service<WinStreakConfig>().StartRequirements}};
    for (const auto& [event, conditions] : events) {
        event.Start();  // the first one may come by itself
        event.Complete().Forget();
        for (const int64_t left : {Hour - 1, Hour + 60}) {
            SCOPED_TRACE(event.EventType() + " " + std::to_string(left));
            conditions = {std::make_shared<RequirementDISABLED>()};
            const auto today = (TimeMachine::Today() - Service<ProfileManager>().InstallDay()).count();
            calendar = {{.EventId = std::to_string(left),
                         .EventType = event.EventType(),
                         .DaysFromStart = static_cast<int>(today),
                         .Hours = 0,
                         .EndDateCutoff = Hour}};
            ComeHome();
            ASSERT_GT(event.Countdown(), 0) << "it has been launched";
            After(event.Countdown() - left);
            conditions.clear();
            ComeHome();
            EXPECT_EQ(event.IsActive(), left > Hour);
            event.Complete().Forget();
            CloseAll();
        }
    }
}

/// Who begins a level at that moment hears of it when he comes home, and then no more.
TEST_F(LiveOpsTest, AnInvitationComesUntilItIsSeen) {
    SkipEvents();
    Start(20);
    Service<LiveOpsConfig>().Entries.clear();
    ComeHome();
    CloseAll();
    const auto& guest = Service<AngryGuestManager>().AngryGuests().front();
    const auto& feast = Service<BattlePassManager>().BattlePasses().front();
    const std::tuple<TimedEvent&, TimedEventRecord&, std::string_view> events[] = {
        {*guest, guest->Record(), "guest/start"},
        {*feast, feast->Record(), "pass/window"},
        {Service<PlayersDuelManager>().Duel(), Service<PlayersDuelManager>().Duel().Record(), "duel/window"},
        {Service<WinStreakManager>().Streak(), Service<WinStreakManager>().Streak().Record(), "streak/window"}};
    const auto isShown = [](std::string_view window) {
        const auto& windows = Service<WindowManager>();
        for (const auto& model : {AngryGuestWindowModel::Class().name, BattlePassWindowModel::Class().name,
                                  PlayersDuelWindowModel::Class().name, std::string_view("WinStreakWindowModel")}) {
            const auto shown = windows.Find(model);
            if (shown && shown->AssetKey == window) return true;
        }
        return false;
    };
    for (const auto& [event, record, window] : events) {
        SCOPED_TRACE(window);
        event.Start();
        Play(20);
        EXPECT_TRUE(event.IsActive());
        EXPECT_FALSE(isShown(window)) << "not over the board";
        ComeHome();
        EXPECT_TRUE(isShown(window));
        EXPECT_FALSE(record.FirstShow());
        CloseAll();
        ComeHome();
        EXPECT_FALSE(isShown(window)) << "he knows";
        event.Complete().Forget();
        RunFor(1);
    }
}

}  // namespace
