/*
 * Tests when timed events start, wait, end and show their invitations, mostly with the real
 * managers of a running game. Coming home is the step that drives them: there the calendar
 * launches events, waiting events check their requirements and invitations open. The tests
 * therefore move the clock and then call ComeHome, often after Play to show that nothing opens
 * during a level. Where DisableEvents is used, it comes before Start. Changes to the config
 * services act on the running game, as the tests hold references to them.
 */
#include "Engine/Loop/Clock.h"
#include "Game/AngryGuest/AngryGuestManager.h"
#include "Game/BattlePass/BattlePassManager.h"
#include "Game/Duel/DuelManager.h"
#include "Game/GameFixture.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/LiveOps/LiveOpsManager.h"
#include "Game/WinStreak/WinStreakManager.h"

namespace {

// In seconds, like the durations and start times of events. The clock counts milliseconds, hence
// the factor of 1000 below.
constexpr int64_t Hour = 3600, Day = 24 * Hour;

/// The time of day in the calendar is the player's local time.
TEST(LiveOpsEntryTest, StartsAtLocalTimeAndOnlyBeforeTheCutoff) {
    const auto clock = std::make_shared<ManualClock>();
    Context::Get().Set<Clock>(clock);
    const std::chrono::local_days installDay = std::chrono::local_days(std::chrono::days(20000));
    const LiveOpsEntryConfig entry{.DaysFromStart = 1, .Hours = 8, .Minutes = 30, .EndDateCutoff = Hour};
    for (const int64_t zone : {0, -8, 10}) {
        clock->zone = std::chrono::hours(zone);
        // The entry is due one day after day 20000, at 8:30 local time. For zone -8 the
        // subtraction adds 8 hours, which makes it 16:30 UTC.
        const int64_t start = 20001 * Day + 8 * Hour + 1800 - zone * Hour;
        EXPECT_EQ(entry.GetStartTimestamp(installDay), start);
        // The event lasts 6 hours and the cutoff is one, so it may start during the first 5 hours.
        // Both ends belong to that span; one second later is too late.
        const struct {
            int64_t after;
            bool isActive;
        } cases[] = {{-1, false}, {0, true}, {5 * Hour, true}, {5 * Hour + 1, false}};
        for (const auto& test : cases) {
            clock->now = (start + test.after) * 1000;
            EXPECT_EQ(entry.IsEventActive(installDay, 6 * Hour), test.isActive)
                << zone << " is the time zone in hours; seconds after the start: " << test.after;
        }
    }
}

class LiveOpsTest : public GameFixture {
protected:
    // An event that only notes when it is launched. The start is stored before the answer is
    // given, so refused launches count as well.
    struct FakeLaunchable final : ILaunchable {
        std::string EventType() const override { return "party"; }
        int64_t Duration() const override { return 2 * Day; }
        bool Launch(int64_t start) override { return starts.push_back(start), accepts; }
        std::vector<int64_t> starts;
        bool accepts = true;
    };
};

/// Records the events that are sent about timed events.
class TimedEventRecorder final : public Object {
    DESCRIBED(TimedEventRecorder)
public:
    std::vector<std::string> received;

private:
    void OnUpdate(const TimedEventUpdate& update) { received.push_back(update.Type); }
};
DESCRIBE(TimedEventRecorder) {
    for (const auto event :
         {BattlePassEvent::STARTED, BattlePassEvent::STOPPED, AngryGuestEvent::STARTED, AngryGuestEvent::STATE_CHANGED,
          AngryGuestEvent::STOPPED, PlayersDuelEvent::STARTED, PlayersDuelEvent::STOPPED})
        is.On<&TimedEventRecorder::OnUpdate>(event);
}

/// The invitation is next in the queue, but another window is open at home. Then the player starts a level.
TEST_F(LiveOpsTest, InvitationDoesNotFollowThePlayerIntoALevel) {
    DisableEvents();
    Start(20);
    ComeHome();
    CloseAll();
    auto& windows = Service<WindowManager>();
    // Keeps the place at home taken, so that the guest's invitation has to wait in the queue.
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
    // The invitation was held back, not dropped: it opens at the next visit.
    ComeHome();
    EXPECT_TRUE(windows.Find(invitation));
}

/// Starting or ending an event twice reports it once.
TEST_F(LiveOpsTest, StartAndEndOfEventsAreReported) {
    Start(5);
    ComeHome();
    const auto recorder = Current<RootContainer>().container->Make<TimedEventRecorder>();
    const auto guest = Service<AngryGuestManager>().AngryGuests().front();
    const struct {
        TimedEvent& event;
        std::vector<std::string> received;
    } cases[] = {
        {*Service<BattlePassManager>().BattlePasses().front(), {"BattlePassEvent.STARTED", "BattlePassEvent.STOPPED"}},
        {*guest,
         {"AngryGuestEvent.STARTED", "AngryGuestEvent.STATE_CHANGED", "AngryGuestEvent.STATE_CHANGED",
          "AngryGuestEvent.STOPPED"}},
        {Service<PlayersDuelManager>().Duel(), {"PlayersDuelEvent.STARTED", "PlayersDuelEvent.STOPPED"}}};
    for (const auto& [event, received] : cases) {
        recorder->received.clear();
        event.Start();
        event.Start();
        // Only the guest has a challenge to accept, and it is recognised by its address, since the
        // loop knows the events just by their base class.
        if (&event == guest.get()) guest->AcceptChallenge();
        event.Complete().Forget();
        event.Complete().Forget();
        EXPECT_EQ(recorder->received, received);
    }
}

TEST_F(LiveOpsTest, CalendarEntriesStartOnceAndOnlyAtHome) {
    FakeLaunchable party;
    Start(5);
    // The entries are due after one day, after five days and at once. The last has a type nobody
    // has registered, so it must start nothing and not disturb the others.
    Service<LiveOpsConfig>().Entries = {{.EventId = "first", .EventType = "party", .DaysFromStart = 1},
                                        {.EventId = "second", .EventType = "party", .DaysFromStart = 5},
                                        {.EventId = "nobody's", .EventType = "unknown"}};
    Service<LiveOpsManager>().Register(party);
    ComeHome();
    EXPECT_THAT(party.starts, ElementsAre()) << "The event should not start before its day";
    // Only "first" is due now, as 2 days lie between its 1 and the 5 of "second".
    MoveClock(2 * Day);
    Play(5);
    EXPECT_THAT(party.starts, ElementsAre()) << "The event should not start during a level";
    // The three visits are a refused launch, an accepted one and one that must launch nothing,
    // which makes two starts in all.
    party.accepts = false;
    ComeHome();
    party.accepts = true;
    ComeHome();
    ComeHome();
    ASSERT_EQ(party.starts.size(), 2u)
        << "The event should be started once more after it was refused, and then no more";
    // The launch is given the entry's own time, which lies in the past by now, so a late player
    // does not get the full duration.
    EXPECT_LT(party.starts.back(), TimeMachine::NowUnixSeconds())
        << "The event should have begun at its time in the calendar, not now";
    // Day 32 is far beyond the end of "second", which would have run from day 5 to day 7.
    MoveClock(30 * Day);
    ComeHome();
    EXPECT_EQ(party.starts.size(), 2u) << "An event whose time has passed should not start";
}

TEST_F(LiveOpsTest, AllEventsOfTheCalendarStart) {
    Start(20);
    const auto& calendar = Service<LiveOpsConfig>().Entries;
    std::set<std::string> awaited;
    for (const LiveOpsEntryConfig& entry : calendar) awaited.insert(entry.EventType);
    // Goes day by day with a visit on each, as a larger step could jump over a short event.
    // Windows are closed so that they do not pile up from one visit to the next.
    for (int day = 0; day < 50; ++day) {
        MoveClock(Day);
        ComeHome();
        CloseAll();
        for (const LiveOpsEntryConfig& entry : calendar) {
            // One launched entry is enough for its type, even if the calendar has more of them.
            if (Service<ProfileManager>().Get<LiveOpsRecord>().ContainsLiveOps(entry)) awaited.erase(entry.EventType);
        }
    }
    EXPECT_THAT(awaited, testing::IsEmpty());
}

/// A launched event waits for as long as it would last. Then it can be launched again.
TEST_F(LiveOpsTest, LaunchedEventsWaitForTheirRequirements) {
    DisableEvents();
    Start(20);
    Service<LiveOpsConfig>().Entries.clear();
    // These are references into the live config, so replacing the requirements below changes what
    // the game checks.
    auto& duel = Service<PlayersDuelConfig>().StartRequirements;
    auto& streak = Service<WinStreakConfig>().StartRequirements;
    const std::pair<TimedEvent&, Requirements&> events[] = {{Service<PlayersDuelManager>().Duel(), duel},
                                                            {Service<WinStreakManager>().Streak(), streak}};
    for (const auto& [event, conditions] : events) {
        SCOPED_TRACE(event.EventType());
        // In the first round the wait runs out, and the second Launch succeeds only because of
        // that. In the second round the event is left waiting and starts once its requirements are
        // gone.
        for (const bool isInTime : {false, true}) {
            conditions = {std::make_shared<RequirementDISABLED>()};
            EXPECT_TRUE(event.Launch(TimeMachine::NowUnixSeconds()));
            for (int state = 0; state < 2; ++state) ComeHome();
            EXPECT_FALSE(event.IsActive());
            // One second more than the event would have lasted, so that its wait is certainly
            // over.
            if (!isInTime) MoveClock(event.Duration() + 1);
            if (!isInTime) ComeHome();
            EXPECT_FALSE(event.IsActive());
        }
        conditions.clear();
        ComeHome();
        EXPECT_TRUE(event.IsActive());
        CloseAll();
    }
}

/// An event does not start for its last minutes only. By then, its entry in the calendar is over, too.
TEST_F(LiveOpsTest, WaitingEventsDoNotStartShortlyBeforeTheirEnd) {
    DisableEvents();
    Start(20);
    auto& calendar = Service<LiveOpsConfig>().Entries;
    const std::pair<TimedEvent&, Requirements&> events[] = {
        {Service<PlayersDuelManager>().Duel(), Service<PlayersDuelConfig>().StartRequirements},
        {Service<WinStreakManager>().Streak(), Service<WinStreakConfig>().StartRequirements}};
    for (const auto& [event, conditions] : events) {
        event.Start();  // uses up the first run, which may start without the calendar
        event.Complete().Forget();
        // One second less than the cutoff of an hour is too short for a start, and a minute more
        // than it is enough.
        for (const int64_t remaining : {Hour - 1, Hour + 60}) {
            SCOPED_TRACE(event.EventType() + " " + std::to_string(remaining));
            conditions = {std::make_shared<RequirementDISABLED>()};
            // The calendar counts days from the installation. With this number and hour 0, the
            // entry has begun today at midnight.
            const auto today = (TimeMachine::Today() - Service<ProfileManager>().InstallDay()).count();
            // The remaining time serves as the id too, so the entry of the second round is not
            // taken for the one already launched.
            calendar = {{.EventId = std::to_string(remaining),
                         .EventType = event.EventType(),
                         .DaysFromStart = static_cast<int>(today),
                         .Hours = 0,
                         .EndDateCutoff = Hour}};
            ComeHome();
            ASSERT_GT(event.Countdown(), 0) << "The calendar should have launched the event";
            // Leaves exactly the remaining seconds. The requirements are lifted only afterwards,
            // or the event would have started with plenty of time left.
            MoveClock(event.Countdown() - remaining);
            conditions.clear();
            ComeHome();
            EXPECT_EQ(event.IsActive(), remaining > Hour);
            // Ends the event whether it has started or not, so that the next round can launch it
            // again.
            event.Complete().Forget();
            CloseAll();
        }
    }
}

/// If the player starts a level at that moment, the invitation opens when they return home, and only once.
TEST_F(LiveOpsTest, InvitationOpensOnceAtHome) {
    DisableEvents();
    Start(20);
    Service<LiveOpsConfig>().Entries.clear();
    ComeHome();
    CloseAll();
    const auto& guest = Service<AngryGuestManager>().AngryGuests().front();
    const auto& feast = Service<BattlePassManager>().BattlePasses().front();
    // Each event comes with its record and the asset key of the window that invites to it.
    const std::tuple<TimedEvent&, TimedEventRecord&, std::string_view> events[] = {
        {*guest, guest->Record(), "guest/start"},
        {*feast, feast->Record(), "pass/window"},
        {Service<PlayersDuelManager>().Duel(), Service<PlayersDuelManager>().Duel().Record(), "duel/window"},
        {Service<WinStreakManager>().Streak(), Service<WinStreakManager>().Streak().Record(), "streak/window"}};
    // Finds the windows by the class of their model and then compares the asset key, so another
    // window with the same model does not count as the invitation.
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
        // Follows the start without any time in between, so the invitation has no chance to open
        // at home first.
        Play(20);
        EXPECT_TRUE(event.IsActive());
        EXPECT_FALSE(isShown(window)) << "The invitation should not open during a level";
        ComeHome();
        EXPECT_TRUE(isShown(window));
        // Showing the invitation uses up the first show in the record, which is why the next visit
        // does not open it again.
        EXPECT_FALSE(record.FirstShow());
        CloseAll();
        ComeHome();
        EXPECT_FALSE(isShown(window)) << "The invitation should open only once";
        // Each event ends before the next one starts, so its state cannot affect the following
        // round.
        event.Complete().Forget();
        RunFor(1);
    }
}

}  // namespace
