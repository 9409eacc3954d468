/*
 * Plays through the event of the angry guest and checks its stages, countdowns, tips and
 * analytics, even when the clock jumps or the game is killed. The fixture replaces the analytics
 * by a fake, leaves only this event in the calendar and moves the clock two days on, since the
 * guest stays away on the first day. From there the tests tap buttons or call the model directly,
 * and then let the game run so that windows and timers can react. What they compare is mainly the
 * stage, the asset of the open window and the balance of coins.
 */
#include "Game/AngryGuest/AngryGuestManager.h"
#include "Game/AngryGuest/AngryGuestWindows.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"
#include "Game/StoredGift.h"
#include "TestersPage.h"

namespace {

constexpr int64_t Hour = 3600, Day = 24 * Hour;

class AngryGuestTest : public GameFixture {
protected:
    AngryGuestTest() {
        DisableEvents();
        Current<RootContainer>().container->BindExternal<ZUV>(analytics);
    }
    // Looks the guest up on each call, so a test that restarts the game does not hold on to the
    // model of an earlier run. The game has to be running, with at least one guest configured.
    static AngryGuestModel& Guest() { return *Service<AngryGuestManager>().AngryGuests().front(); }
    static void Earn(int tokens) {
        Service<ItemManager>().Apply({{ConsumablePack(Guest().Config().TokenItem, tokens)}, "test"});
    }
    /// Starts the game with the angry guest as the only event in the calendar.
    void StartAlone() {
        Start(20);
        std::erase_if(Service<LiveOpsConfig>().Entries, [](const auto& entry) { return entry.EventType != "angry_1"; });
    }
    /// Goes home on the day on which the guest appears, and closes all windows.
    void Begin() {
        StartAlone();
        // The clock moves before the player comes home, so that the guest's day has already come
        // on arrival.
        MoveClock(2 * Day);
        ComeHome();
        CloseAll();
    }
    // All stages share one window class and differ in the asset, so the key tells which stage is
    // on show. It is empty while no such window is open.
    static std::string Shown() {
        const auto window = Service<WindowManager>().Find(AngryGuestWindowModel::Class().name);
        return window ? window->AssetKey : "";
    }
    static const AngryGuestWidget* Widget() {
        for (const auto& root : Current<Scene>().Roots()) {
            // The loop returns at its first element, which picks the first widget of a list that
            // may be empty.
            for (const auto* widget : root->GetAllInChildren<AngryGuestWidget>()) return widget;
        }
        return nullptr;
    }
    static void PressCheat(const std::string& label) {
        const CheatItems guests = TestersPage("AG");
        // The first entry of the page has to be a group, or the cast to a reference throws. Cheats
        // that are not buttons give a null pointer below and are passed over. A label that matches
        // no button presses nothing and reports nothing.
        for (const auto& cheat : dynamic_cast<CheatItem::Group&>(*guests.front()).Cheats) {
            const auto* button = dynamic_cast<CheatItem::Button*>(cheat.get());
            if (button && button->Label == label) cheat->Execute({});
        }
        RunFor(1);
    }
    FakeAnalytics analytics;
    const LogLines log;
};

TEST_F(AngryGuestTest, ServedGuestTipsAndOrdersMore) {
    StartAlone();
    ComeHome();
    EXPECT_FALSE(Guest().IsActive()) << "The guest should not appear on the first day";
    CloseAll();
    MoveClock(2 * Day);
    ComeHome();
    ASSERT_TRUE(Guest().IsActive());
    EXPECT_EQ(Shown(), "guest/start");
    const ILevelFollower& event = Service<AngryGuestManager>();
    EXPECT_TRUE(event.GetRewardForLevel(20).empty()) << "Levels should earn no tokens before the order is accepted";
    ASSERT_TRUE(TapButton("Accept"));
    RunFor(2);
    EXPECT_EQ(Shown(), "guest/window");
    CloseAll();
    EXPECT_EQ(event.GetRewardForLevel(20), Packs{ConsumablePack(Guest().Config().TokenItem, 1)});
    const int target = Guest().TargetPoints();
    Earn(target);
    EXPECT_TRUE(event.GetRewardForLevel(20).empty()) << "Levels should earn no more tokens once the guest is served";
    // Two hours are twice the time of an order, so an order that was still open would be lost by
    // now.
    MoveClock(2 * Hour);
    Guest().ShowStage("test");
    RunFor(2);
    EXPECT_EQ(Shown(), "guest/won") << "An order that was served in time should stay won";
    const int64_t coins = Coins();
    Current<Input>().PressKey(Input::Key::Back);  // closing the window takes the tip as well
    RunFor(3);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + CoinsIn(Guest().Config().Rewards.front()));
    EXPECT_EQ(Guest().Stage(), AngryGuestStage::Announced);
    EXPECT_GT(Guest().TargetPoints(), target);
    EXPECT_EQ(Guest().PointsAmount(), 0);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(AngryGuestTest, PlayerCanRetryAnExpiredOrder) {
    Begin();
    Guest().AcceptChallenge();
    // One token short of the target, so the order still fails, and the retry has a balance that it
    // must set back to zero.
    Earn(Guest().TargetPoints() - 1);
    RunFor(2);
    MoveClock(Hour);
    RunFor(2);
    EXPECT_EQ(Shown(), "guest/lost") << "The window of the lost order should open by itself";
    ASSERT_TRUE(TapButton("Again"));
    RunFor(2);
    EXPECT_EQ(Shown(), "guest/window");
    EXPECT_EQ(Guest().Record().Attempts(), 2);
    EXPECT_EQ(Guest().PointsAmount(), 0);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// The time of the order runs out just while its window opens.
TEST_F(AngryGuestTest, OpeningTheWindowShowsAnExpiredOrder) {
    Begin();
    for (const bool isLastOrder : {false, true}) {
        SCOPED_TRACE(isLastOrder);
        // Leaves the event 600 seconds for the second round. The order lasts 3600, so after the
        // jump of 1200 below the event is 600 seconds over while the order still has about 2400
        // left. "Again" then finds no event to continue, and no window opens.
        if (isLastOrder) MoveClock(Guest().Countdown() - 600);
        Guest().AcceptChallenge();
        RunFor(2);
        CloseAll();
        MoveClock(1200);  // in the second round, only the order keeps the event running by now
        RunFor(1);
        TapAt(Widget()->Owner());
        RunFor(0.1);
        // Only a tenth of a second after the tap, so the order runs out while its window is still
        // opening.
        MoveClock(Hour);
        RunFor(2);
        EXPECT_EQ(Shown(), "guest/lost");
        ASSERT_TRUE(TapButton("Again"));
        RunFor(2);
        EXPECT_EQ(Shown(), isLastOrder ? "" : "guest/window");
        EXPECT_EQ(Guest().IsActive(), !isLastOrder);
        CloseAll();
        // "Again" has accepted another order in the first round. It is dropped here so that the
        // next round accepts a fresh one.
        Guest().ResetChallenge();
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(AngryGuestTest, PaysTheTipWhenTheEventEndsAndReturnsLater) {
    Begin();
    Guest().AcceptChallenge();
    RunFor(1);
    CloseAll();
    Earn(Guest().TargetPoints());
    const int64_t coins = Coins();
    // Two days go beyond the end of the event, with the order served but its tip not yet taken.
    MoveClock(2 * Day);
    RunFor(3);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + CoinsIn(Guest().Config().Rewards.front()));
    EXPECT_FALSE(Guest().IsActive());
    MoveClock(Day);
    ComeHome();
    CloseAll();
    EXPECT_TRUE(Guest().IsActive());
    EXPECT_EQ(Guest().Record().CompletedStages(), 0);
    EXPECT_EQ(analytics.Of("challenge_get_reward").size(), 1u);
    EXPECT_EQ(analytics.Of("challenge_complete").size(), 1u);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// The event starts for beginners too, but its window does not open over a board.
TEST_F(AngryGuestTest, WindowOpensOnlyAtHome) {
    // StartAlone() is repeated by hand here because it would start with 20 instead of 5.
    Start(5);
    std::erase_if(Service<LiveOpsConfig>().Entries, [](const auto& entry) { return entry.EventType != "angry_1"; });
    MoveClock(2 * Day);
    ComeHome();
    CloseAll();
    Play(5);
    EXPECT_TRUE(Guest().IsActive());
    EXPECT_EQ(Shown(), "");
    ComeHome();
    EXPECT_EQ(Shown(), "guest/start");
}

TEST_F(AngryGuestTest, ReportsALossWhenTheOrderOrTheEventEnds) {
    Begin();
    const auto losses = [&] { return analytics.Of("challenge_stage_loss").size(); };
    Guest().AcceptChallenge();
    RunFor(1);
    CloseAll();
    Play(20);
    MoveClock(Hour);
    RunFor(1);
    EXPECT_EQ(losses(), 1u) << "The loss should be reported during a level, without any window";
    ComeHome();
    // Replacing an order whose loss is already reported must not report it again, so the count
    // stays at one.
    Guest().ResetChallenge();
    Guest().AcceptChallenge();
    EXPECT_EQ(losses(), 1u);
    MoveClock(Guest().Countdown() + 1);
    ComeHome();
    EXPECT_FALSE(Guest().IsActive());
    EXPECT_EQ(losses(), 2u);
    EXPECT_EQ(analytics.Of("challenge_complete").size(), 1u);
}

/// An order takes sixty minutes, even if it is accepted in the last ten minutes of the event.
TEST_F(AngryGuestTest, EventContinuesUntilTheAcceptedOrderIsOver) {
    Begin();
    for (const bool isServed : {true, false}) {
        SCOPED_TRACE(isServed);
        // Starts the event anew in each round, since the round before has ended it.
        Guest().Start();
        RunFor(1);
        CloseAll();
        MoveClock(Guest().Countdown() - 600);
        Guest().AcceptChallenge();
        // The event had 600 seconds left, so it is over by 1200 seconds now, and the order alone
        // keeps the guest for another 1800.
        MoveClock(Hour / 2);
        RunFor(1);
        EXPECT_EQ(Shown(), "guest/window");
        EXPECT_EQ(Guest().StageCountdown(), Hour / 2);
        CloseAll();
        Play(20);
        if (isServed) Earn(Guest().TargetPoints());
        // Read before the player comes home, because a served order ends the event there.
        const int64_t coins = Coins(), tip = CoinsIn(Guest().Tip());
        ComeHome();
        EXPECT_EQ(Guest().IsActive(), !isServed);
        MoveClock(Hour / 2);
        RunFor(2);
        EXPECT_EQ(TapButton("Take"), isServed);
        RunFor(2);
        EXPECT_FALSE(Guest().IsActive());
        EXPECT_EQ(Coins(), coins + (isServed ? tip : 0));
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(AngryGuestTest, OrderStillExpiresIfTheClockIsTurnedBack) {
    Begin();
    Guest().AcceptChallenge();
    // A countdown taken simply as end minus now would show six hours here. It has to stay within
    // the hour of an order and then run on from the new time.
    MoveClock(-5 * Hour);
    RunFor(1);
    EXPECT_EQ(Guest().StageCountdown(), Hour);
    MoveClock(Hour / 2);
    EXPECT_EQ(Guest().StageCountdown(), Hour / 2);
}

TEST_F(AngryGuestTest, WidgetCountsDownTheEventOrTheOrder) {
    Begin();
    const auto widgetTime = [] { return Widget()->Owner().Find("Chip/Time")->Get<Label>()->Text; };
    EXPECT_EQ(widgetTime(), Time::WidgetFormat(Guest().Countdown()));
    Guest().AcceptChallenge();
    RunFor(1);
    CloseAll();
    EXPECT_EQ(widgetTime(), Time::WidgetFormat(Guest().StageCountdown()));
    // Ends the order without touching the clock, so the event itself still runs while the widget
    // changes its text.
    Guest().Record().Expire();
    RunFor(1);
    EXPECT_EQ(widgetTime(), "Hungry");
}

TEST_F(AngryGuestTest, ReportsTheEventAndItsOrders) {
    StartAlone();
    MoveClock(2 * Day);
    ComeHome();
    Guest().AcceptChallenge();
    Earn(1);
    // Ends the event with the order open and one token earned, hence complete_goal=1 in the
    // reported loss.
    PressCheat("Complete");
    const std::string visit = "challenge_name=angry_1 timer=[0-9]+ challenge_segment=none";
    const std::string beginning = " stage_number=1 attempt=1 balance_goal=3 " + visit;
    for (const std::string& event :
         {"challenge_start " + visit, "challenge_start_popup_play" + beginning, "challenge_stage_start" + beginning,
          "challenge_complete " + visit,
          "challenge_stage_loss " + visit + " complete_goal=1 stage_number=1 attempt=1 balance_goal=3 timer_stage=0"})
        EXPECT_THAT(analytics.namedEvents, testing::Contains(testing::MatchesRegex(event)));
}

TEST_F(AngryGuestTest, TestersCanCompleteResetAndAcceptOrders) {
    Begin();
    PressCheat("Complete Stage");
    EXPECT_EQ(Guest().Record().CompletedStages(), 1)
        << "Testers should be able to complete an order that was not accepted";
    CloseAll();
    Earn(Guest().TargetPoints());
    PressCheat("Reset Stage");
    EXPECT_EQ(Guest().Stage(), AngryGuestStage::Announced)
        << "The reset should announce a new order, without a tip for the served one";
    EXPECT_EQ(Guest().Record().CompletedStages(), 1);
    PressCheat("Accept Stage");
    // The two tokens belong to the order that expires next, and accepting again must not carry
    // them over.
    Earn(2);
    Guest().Record().Expire();
    PressCheat("Accept Stage");
    EXPECT_EQ(Guest().Stage(), AngryGuestStage::Accepted);
    EXPECT_EQ(Guest().PointsAmount(), 0);
}

/// Whenever the game is killed, the tip of every stage that counts as completed is paid exactly once.
TEST_F(AngryGuestTest, KillingTheGameNeitherLosesNorDuplicatesTips) {
    // Prepares the saved profile for the rounds below. The step is reported only after saving, and
    // the endless loop leaves it to the kill to end the run.
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Begin();
        SaveProfile();
        reportStep();
        while (true) RunFor(1);
    });
    for (int round = 0; round < 6; ++round) {
        PlayUntilKilled(1 + round % 2, round * 5000, [&](const auto& reportStep) {
            // Another seed in each round, from 2 to 7, keeps the rounds from repeating the same
            // random choices.
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            Launch().Forget();
            RunFor(1);
            while (true) {
                const auto serve = [] {
                    Guest().AcceptChallenge();
                    Earn(Guest().TargetPoints());
                    // Nobody waits for the completion, so a kill can fall between the finished
                    // stage and the payment of its tip.
                    Guest().CompleteChallenge().Forget();
                };
                PauseAfterGift(serve, reportStep);
                RunFor(1.2);
                TapButton("Take");
                RunFor(0.05);
                PauseForDisk(reportStep);
            }
        });
    }
    Launch().Forget();
    RunFor(1);
    Service<RewardManager>().Restore = nullptr;
    for (int state = 0; state < 3; ++state) ComeHome();
    const auto& tips = Guest().Config().Rewards;
    // The player starts with 50 coins. Stages beyond the end of the list pay its last tip again:
    // with three tips, stage index 3 and later ones use index 2.
    int64_t coins = 50;
    for (int stage = 0; stage < Guest().Record().CompletedStages(); ++stage)
        coins += tips[std::min(static_cast<size_t>(stage), tips.size() - 1)].front().Value;
    // Without a completed stage, the comparison below would hold trivially at 50 coins.
    EXPECT_GT(Guest().Record().CompletedStages(), 0);
    EXPECT_EQ(Coins(), coins);
}

}  // namespace
