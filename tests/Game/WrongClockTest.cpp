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

/// A player in the middle of everything: whatever comes, runs or pauses by the clock does so now.
class WrongClockTest : public GameFixture {
protected:
    static LivesManager& Lives() { return Service<LivesManager>(); }
    static AngryGuestModel& Guest() { return *Service<AngryGuestManager>().AngryGuests().front(); }
    static PlayersDuel& Duel() { return Service<PlayersDuelManager>().Duel(); }
    static void Earn(const ItemReference& token, int amount) {
        Service<ItemManager>().Apply({{ConsumablePack(token, amount)}, "test"});
    }
    static void Watch(const std::string& film) {
        const auto watched = Service<AdvertManager>().Watch(film);
        while (!watched.HasEnded()) RunFor(0.5);
        ASSERT_EQ(watched.Result(), AdvertResult::Success);
    }

    void Begin() {
        Start(20);
        After(4 * Day);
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
        After(Hour / 2);
        RunFor(1);
    }

    /// In seconds and pieces.
    using Belongings = std::map<std::string, int64_t>;
    static Belongings All() {
        auto& leagues = Service<LeaguesController>();
        leagues.Refresh().Forget();
        Belongings all{{"endless lives", Lives().UnlimitedLivesRemainingTime()},
                       {"duel", Duel().IsActive() ? Duel().Countdown() : -1},
                       {"guest", Guest().IsActive() ? Guest().Countdown() : -1},
                       {"his order", Guest().StageCountdown()},
                       {"his tokens", Guest().PointsAmount()},
                       {"gift of the bank", Service<AdvertManager>().IsReady("AdBankGift")},
                       {"points in the league", leagues.IsActive() ? leagues.GetSelf().Score : -1},
                       {"day", (TimeMachine::Today() - Service<ProfileManager>().InstallDay()).count()}};
        for (const auto& pass : Service<BattlePassManager>().ActiveBattlePasses()) all[pass->ID()] = pass->Countdown();
        for (const auto& reference : {"offers/special", "offers/piggy", "offers/dishes", "offers/film"}) {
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

TEST_F(WrongClockTest, OneThatWasWrongForADayHasNeverBeen) {
    Begin();
    const Belongings before = All();
    EXPECT_EQ(before.at("endless lives"), 2 * Hour - Hour / 2);
    EXPECT_TRUE(before.contains("special_1") && before.contains("bp_1"));
    for (const int64_t ahead : {30 * Day, 31 * Day, 33 * Day, Day, 12 * Hour, 400 * Day}) {
        After(ahead);
        ComeHome();
        CloseAll();
        ComeHome();
        After(-ahead);
        RunFor(2);
        ComeHome();
        CloseAll();
        EXPECT_EQ(All(), before) << ahead / Hour << " hours";
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(WrongClockTest, WhoLostAllHisLivesMeanwhilePlaysOnWithEndlessOnes) {
    Begin();
    After(Day);
    RunFor(1);
    Lives().RemoveLives(Lives().LivesAmount(), "test");
    ASSERT_FALSE(Lives().HasLives());
    After(-Day);
    RunFor(2);
    EXPECT_TRUE(Lives().HasUnlimitedLives());
    EXPECT_TRUE(Lives().HasLives());
}

/// Telephones that were without power begin long ago. Only pauses may be over sooner.
TEST_F(WrongClockTest, OneThatIsBehindForAWhileTakesNothing) {
    Begin();
    Belongings before = All();
    const int64_t now = TimeMachine::NowUnixSeconds();
    for (const int64_t behind : {100 * Day, now - Day}) {
        After(-behind);
        ComeHome();
        CloseAll();
        EXPECT_LE(Lives().UnlimitedLivesRemainingTime(), 4 * Hour);
        Lives().AddUnlimitedLives(60, "test");
        After(behind);
        RunFor(2);
        ComeHome();
        CloseAll();
        before["endless lives"] += 60;
        before["gift of the bank"] = All().at("gift of the bank");
        EXPECT_EQ(All(), before) << behind / Hour << " hours";
    }
    for (const int64_t behind : {2 * Hour, 10 * Hour, 3 * Day}) {  // when he wasn't there, so it may as well be right
        After(-behind);
        RunFor(1);
        Lives().AddUnlimitedLives(60, "test");
        After(behind);
        RunFor(1);
        EXPECT_EQ(Lives().UnlimitedLivesRemainingTime(), before["endless lives"] += 60) << "what is paid is sacred";
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// He plays on with it, and keeps what he gets; then the game ends suddenly, and the clock is right at the next start.
TEST_F(WrongClockTest, WhatHeGetsMeanwhileIsHis) {
    const auto turn = [](int64_t seconds) { static_cast<ManualClock&>(Current<Clock>()).now += seconds * 1000; };
    PlayUntilKilled(1, 0, [&](const auto& goOn) {
        Begin();
        SaveProfile();
        turn(30 * Day);
        ComeHome();
        CloseAll();
        Lives().AddUnlimitedLives(Hour, "test");
        turn(Hour / 2);
        Watch("AdBankGift");
        RunFor(1);
        SaveProfile();
        RunFor(1);
        SaveProfile();
        goOn();
        while (true) RunFor(1);
    });
    Launch().Forget();
    RunFor(4);
    CloseAll();
    EXPECT_EQ(Lives().UnlimitedLivesRemainingTime(), 2 * Hour - Hour / 2 + Hour / 2);
    EXPECT_EQ(Guest().PointsAmount(), 2);
    EXPECT_FALSE(Service<AdvertManager>().IsReady("AdBankGift"));
    turn(4 * Hour);
    RunFor(1);
    EXPECT_TRUE(Service<AdvertManager>().IsReady("AdBankGift")) << "four hours later, not thirty days";
}

TEST_F(WrongClockTest, ADuelThatBeganAYearAheadLastsItsFourHours) {
    Begin();
    After(365 * Day);
    ComeHome();
    CloseAll();
    if (!Duel().IsActive()) Duel().Start();
    ASSERT_TRUE(Duel().StartDuel());
    Duel().IncreaseScore();
    After(-365 * Day);
    RunFor(1);
    ASSERT_EQ(Duel().State(), PlayersDuelState::Started);
    EXPECT_EQ(Duel().DuelCountdown(), 4 * Hour);
    After(4 * Hour);
    RunFor(1);
    EXPECT_EQ(Duel().State(), PlayersDuelState::Expired);
}

/// Who has begun with a wrong clock, or had it for months, has a right one when it stays so for a day.
TEST_F(WrongClockTest, OneThatWasAlwaysAheadIsForgottenAfterADay) {
    Start(20);
    ComeHome();
    CloseAll();
    Lives().AddUnlimitedLives(Hour, "test");
    After(-30 * Day);
    RunFor(1);
    EXPECT_EQ(Lives().UnlimitedLivesRemainingTime(), Hour);
    After(Day);
    RunFor(1);
    const Belongings all = All();
    EXPECT_EQ(all.at("day"), 0);
    EXPECT_EQ(all.at("bp_1"), 14 * Day);
    After(2 * Day);
    ComeHome();
    CloseAll();
    EXPECT_TRUE(Guest().IsActive()) << "the calendar begins when he has come";
}

}  // namespace
