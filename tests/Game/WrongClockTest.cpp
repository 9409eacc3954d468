/*
 * Moves the clock far ahead or back and checks that the player neither loses nor gains anything by
 * it. Begin sets up a player with running timers, and ReadState captures them all in one map, so
 * that the state before and after a wrong clock can be compared at once. The remaining tests look
 * at single cases: lives, a duel, items received while the clock was wrong, and a clock that was
 * wrong from the start. All times are in seconds unless a line converts them.
 */
#include "Core/Player/Rewards/RewardManager.h"
#include "Engine/Loop/Clock.h"
#include "Game/Adverts/AdvertManager.h"
#include "Game/AngryGuest/AngryGuestManager.h"
#include "Game/BattlePass/BattlePassManager.h"
#include "Game/Duel/DuelManager.h"
#include "Game/GameFixture.h"
#include "Game/Leagues/LeaguesController.h"
#include "Game/Lives/LivesManager.h"
#include "Game/Offers/OfferManager.h"
#include "Game/WinStreak/WinStreakManager.h"

namespace {

constexpr int64_t Hour = 3600, Day = 24 * Hour;

/// Everything that depends on the clock is active for this player: lives, events, offers, the league and advert pauses.
class WrongClockTest : public GameFixture {
protected:
    static LivesManager& Lives() { return Service<LivesManager>(); }
    static AngryGuestModel& Guest() { return *Service<AngryGuestManager>().AngryGuests().front(); }
    static PlayersDuel& Duel() { return Service<PlayersDuelManager>().Duel(); }
    static void Earn(const ItemReference& token, int amount) {
        Service<ItemManager>().Apply({{ConsumablePack(token, amount)}, "test"});
    }
    static void Watch(const std::string& placement) {
        const auto watched = Service<AdvertManager>().Watch(placement);
        while (!watched.HasEnded()) RunFor(0.5);
        ASSERT_EQ(watched.Result(), AdvertResult::Success);
    }

    void Begin() {
        Start(20);
        MoveClock(4 * Day);
        ComeHome();
        CloseAll();
        Guest().AcceptChallenge();
        RunFor(1);
        CloseAll();
        Earn(Guest().Config().TokenItem, 2);
        Lives().AddUnlimitedLives(2 * Hour, "test");
        Service<LeaguesController>().StartFirstSeason().Forget();
        Service<LeaguesController>().SubmitScore(7);
        Watch("AdBankGift");
        Service<RewardManager>().Store(MakeReward({ConsumablePack(Service<GameItemConfig>().Hard, 5)}, "present"));
        // Half an hour passes after everything has started, so the countdowns are already running:
        // 1.5 of the 2 hours of unlimited lives are left.
        MoveClock(Hour / 2);
        RunFor(1);
    }

    /// What the player has, in seconds and amounts.
    using PlayerState = std::map<std::string, int64_t>;
    static PlayerState ReadState() {
        auto& leagues = Service<LeaguesController>();
        // The league is refreshed first, so that its score belongs to the current time.
        leagues.Refresh().Forget();
        PlayerState all{{"unlimited lives", Lives().UnlimitedLivesRemainingTime()},
                        {"duel", Duel().IsActive() ? Duel().Countdown() : -1},
                        {"guest", Guest().IsActive() ? Guest().Countdown() : -1},
                        {"guest's order", Guest().StageCountdown()},
                        {"guest's tokens", Guest().PointsAmount()},
                        {"bank's advert is ready", Service<AdvertManager>().IsReady("AdBankGift")},
                        {"league points", leagues.IsActive() ? leagues.GetSelf().Score : -1},
                        {"day", (TimeMachine::Today() - Service<ProfileManager>().InstallDay()).count()}};
        for (const auto& pass : Service<BattlePassManager>().ActiveBattlePasses()) all[pass->ID()] = pass->Countdown();
        for (const auto& reference : {"offers/special", "offers/piggy", "offers/dishes", "offers/film"}) {
            // Offers that do not exist are left out of the map. Since maps are also compared by
            // their keys, an offer that appears or vanishes is noticed as well.
            if (const auto offer = Service<OfferManager>().TryGet(OfferReference(reference)))
                all[offer->ID()] = offer->Countdown();
        }
        for (const LiveOpsEntryConfig& entry : Service<LiveOpsConfig>().Entries) {
            if (Service<ProfileManager>().Get<LiveOpsRecord>().ContainsLiveOps(entry)) all[entry.EventId] = 1;
        }
        return all;
    }
    const LogLines log;
};

TEST_F(WrongClockTest, ClockThatWasAheadLeavesNoTrace) {
    Begin();
    const PlayerState before = ReadState();
    EXPECT_EQ(before.at("unlimited lives"), 2 * Hour - Hour / 2);
    EXPECT_TRUE(before.contains("special_1") && before.contains("bp_1"));
    for (const int64_t ahead : {30 * Day, 31 * Day, 33 * Day, Day, 12 * Hour, 400 * Day}) {
        MoveClock(ahead);
        // Visits the home screen while the clock is wrong, so that events and offers get the
        // chance to start or expire by the wrong time.
        ComeHome();
        CloseAll();
        ComeHome();
        MoveClock(-ahead);
        RunFor(2);
        ComeHome();
        CloseAll();
        EXPECT_EQ(ReadState(), before) << ahead / Hour << " hours ahead should change nothing";
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(WrongClockTest, UnlimitedLivesReturnWhenTheClockIsCorrected) {
    Begin();
    MoveClock(Day);
    RunFor(1);
    // The day ahead has used up the unlimited lives, so without ordinary ones the player has none.
    // Once the clock is back, HasLives can be true only because of the unlimited lives.
    Lives().RemoveLives(Lives().LivesAmount(), "test");
    ASSERT_FALSE(Lives().HasLives());
    MoveClock(-Day);
    RunFor(2);
    EXPECT_TRUE(Lives().HasUnlimitedLives());
    EXPECT_TRUE(Lives().HasLives());
}

/// Phones that had no power start with a time long ago. Only advert pauses may end earlier than they should.
TEST_F(WrongClockTest, ClockThatWasBehindCostsThePlayerNothing) {
    Begin();
    PlayerState before = ReadState();
    const int64_t now = TimeMachine::NowUnixSeconds();
    // The second value sets the clock to one day after the start of Unix time, as on a phone that
    // has lost its time.
    for (const int64_t behind : {100 * Day, now - Day}) {
        MoveClock(-behind);
        ComeHome();
        CloseAll();
        // Measured against a clock 100 days behind, the end of the lives would be more than 100
        // days away. The remaining time must be limited instead.
        EXPECT_LE(Lives().UnlimitedLivesRemainingTime(), 4 * Hour);
        Lives().AddUnlimitedLives(60, "test");
        MoveClock(behind);
        RunFor(2);
        ComeHome();
        CloseAll();
        before["unlimited lives"] += 60;
        // Takes over the current value, so that the advert is left out of the comparison.
        before["bank's advert is ready"] = ReadState().at("bank's advert is ready");
        EXPECT_EQ(ReadState(), before) << behind / Hour << " hours behind should change nothing";
    }
    // The player was not there at these times, so this clock may be the right one.
    for (const int64_t behind : {2 * Hour, 10 * Hour, 3 * Day}) {
        MoveClock(-behind);
        RunFor(1);
        Lives().AddUnlimitedLives(60, "test");
        MoveClock(behind);
        RunFor(1);
        // The assignment raises the expected time by 60 seconds in each round and compares with
        // the result, so all earlier additions are still included.
        EXPECT_EQ(Lives().UnlimitedLivesRemainingTime(), before["unlimited lives"] += 60)
            << "Unlimited lives received with a wrong clock should be kept";
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// The player continues with a wrong clock and receives something. Then the game is killed, and the clock is right at
/// the next start.
TEST_F(WrongClockTest, ItemsReceivedWithAWrongClockAreKept) {
    const auto advanceClock = [](int64_t seconds) {
        // The manual clock counts milliseconds.
        static_cast<ManualClock&>(Current<Clock>()).now += seconds * 1000;
    };
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Begin();
        SaveProfile();
        advanceClock(30 * Day);
        ComeHome();
        CloseAll();
        Lives().AddUnlimitedLives(Hour, "test");
        advanceClock(Hour / 2);
        Watch("AdBankGift");
        RunFor(1);
        SaveProfile();
        RunFor(1);
        SaveProfile();
        // Reported only after the last save, so that everything the player received is in the
        // profile when the game is killed. The loop below then waits for that.
        reportStep();
        while (true) RunFor(1);
    });
    Launch().Forget();
    RunFor(4);
    CloseAll();
    // From Begin, 1.5 hours are left. Of the hour received with the wrong clock, half an hour was
    // used, so 2 hours remain.
    EXPECT_EQ(Lives().UnlimitedLivesRemainingTime(), 2 * Hour - Hour / 2 + Hour / 2);
    EXPECT_EQ(Guest().PointsAmount(), 2);
    EXPECT_FALSE(Service<AdvertManager>().IsReady("AdBankGift"));
    advanceClock(4 * Hour);
    RunFor(1);
    EXPECT_TRUE(Service<AdvertManager>().IsReady("AdBankGift"))
        << "The advert should be ready after its pause of four hours, not only after thirty days";
}

TEST_F(WrongClockTest, DuelStartedAYearAheadStillLastsFourHours) {
    Begin();
    MoveClock(365 * Day);
    ComeHome();
    CloseAll();
    if (!Duel().IsActive()) Duel().Start();
    ASSERT_TRUE(Duel().StartDuel());
    Duel().IncreaseScore();
    MoveClock(-365 * Day);
    RunFor(1);
    ASSERT_EQ(Duel().State(), PlayersDuelState::Started);
    // The end was stored a year ahead, yet the countdown may show no more than the full length of
    // a duel.
    EXPECT_EQ(Duel().DuelCountdown(), 4 * Hour);
    MoveClock(4 * Hour);
    RunFor(1);
    EXPECT_EQ(Duel().State(), PlayersDuelState::Expired);
}

/// If the clock was wrong from the beginning or for months, the new time is accepted once it has lasted for a day.
TEST_F(WrongClockTest, ClockThatWasAlwaysAheadIsCorrectedAfterADay) {
    Start(20);
    ComeHome();
    CloseAll();
    Lives().AddUnlimitedLives(Hour, "test");
    MoveClock(-30 * Day);
    RunFor(1);
    // The hour neither expires nor grows by the 30 days while the new time is still on trial.
    EXPECT_EQ(Lives().UnlimitedLivesRemainingTime(), Hour);
    MoveClock(Day);
    RunFor(1);
    const PlayerState all = ReadState();
    // The day of installation has moved along with the accepted time, and the pass begins again
    // with its full 14 days.
    EXPECT_EQ(all.at("day"), 0);
    EXPECT_EQ(all.at("bp_1"), 14 * Day);
    MoveClock(2 * Day);
    ComeHome();
    CloseAll();
    EXPECT_TRUE(Guest().IsActive()) << "The calendar of events should begin on the corrected day of installation";
}

}  // namespace
