/*
 * Checks the events and parameters that the game reports while levels, items, lives and locations
 * change. The fixture binds a recording analytics fake before the game starts; the tests then play
 * through buttons, services and the manual clock. TakeEvents picks the events of interest and
 * clears the record, so a call with no texts discards what the start has reported. Time spent in
 * RunFor does not count in the reported timers; only Wait does.
 */
#include "Core/Basics/Persistence.h"
#include "Engine/Application.h"
#include "Engine/Loop/Clock.h"
#include "Fakes.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Home/LocationsManager.h"
#include "Game/Items/GameItems.h"
#include "Game/Levels/LevelTracker.h"
#include "Game/Lives/RefillLivesWindow.h"

namespace {

class TrackersTest : public GameFixture {
protected:
    // Only binds the fake and leaves the launch to the tests, because one of them must first let
    // another process play and be killed.
    TrackersTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }

    /// Ends the current board.
    static void End(bool isWon) {
        CurrentBoard()->OnGameFinished(CurrentBoard()->Index, isWon);
        RunFor(2);
    }
    bool Tap(const std::string& name) {
        const bool hasTapped = TapButton(name);
        RunFor(2);
        return hasTapped;
    }
    /// Returns the events since the last call that begin with one of these texts. Game IDs are replaced by "ID".
    std::vector<std::string> TakeEvents(const std::vector<std::string>& beginnings) {
        std::vector<std::string> events;
        // Events that fit none of the texts are lost too, since the whole record is taken. A test
        // must therefore ask for everything it needs in one call.
        for (std::string& event : std::exchange(analytics.namedEvents, {})) {
            const auto fits = [&](const std::string& begin) { return event.starts_with(begin); };
            if (std::ranges::none_of(beginnings, fits)) continue;
            const size_t id = event.find("game_id=");
            // Skips the eight characters of the key and replaces the 36 of the GUID, which differs
            // from game to game.
            if (id != std::string::npos) event.replace(id + 8, 36, "ID");
            events.push_back(event);
        }
        return events;
    }
    static void Wait(double seconds) { dynamic_cast<ManualClock&>(Current<Clock>()).Advance(seconds); }
    FakeAnalytics analytics;
    const LogLines log;
};

/// A level with two boards, in which all tricks are available.
constexpr int Level = 12;
const std::string NoTricks = "undo_use=0 up_shelf_use=0 reshuffle_use=0 magnet_use=0";

TEST_F(TrackersTest, ReportsAWonLevelBoardByBoard) {
    Start(Level);
    const std::string common = " game_id=ID level_number=12 ";
    // Reads the seed from the current board, so it must be called while that board is being
    // played: before the first End for board 1 and after it for board 2. The first board's layout
    // is 012-1, and with seed 5 its name would be Lvl12_N_012-1_5.
    const auto boardValues = [&](int number, int attempt) {
        const std::string layout = "012-" + std::to_string(number);
        const int seed = CurrentBoard()->Model().Seed();
        return fmt::format("{}level_name=Lvl12_N_{}_{} frame_number={} attempt={} layout_id={} seed={} loop=0", common,
                           layout, seed, number, attempt, layout, seed);
    };
    const std::string first = boardValues(1, 2);
    EXPECT_THAT(TakeEvents({"level_", "frame_"}),
                testing::IsSupersetOf({"level_start" + common + "attempt=2 difficulty=Normal loop=0 source=meta_screen",
                                       "frame_start" + first}));
    EXPECT_TRUE(Service<LevelTracker>().GameId());
    // This is the first board's timer; the second lasts 5 seconds, and the level adds them up to
    // 25. The single reshuffle likewise appears for the first board and for the level.
    Wait(20);
    ASSERT_TRUE(Tap("Reshuffle"));
    End(true);
    const std::string second = boardValues(2, 1);
    Wait(5);
    End(true);
    const std::string shuffled = "undo_use=0 up_shelf_use=0 reshuffle_use=1 magnet_use=0";
    // The order is checked too: the second board starts before the win of the first is reported,
    // and the level's win comes last.
    EXPECT_THAT(
        TakeEvents({"level_", "frame_"}),
        ElementsAre("frame_start" + second, "frame_win" + first + " timer=20 " + shuffled + " out_of_space=0",
                    "frame_win" + second + " timer=5 " + NoTricks + " out_of_space=0",
                    "level_win" + common + "attempt=2 difficulty=Normal loop=0 timer=25 out_of_space=0 " + shuffled));
    EXPECT_EQ(Service<LevelTracker>().LevelAttempts(), 0);
    EXPECT_FALSE(Service<LevelTracker>().GameId());
    EXPECT_EQ(analytics.parameters["global_level"], "13");
    EXPECT_EQ(analytics.parameters["global_win_rate"], "1.0");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(TrackersTest, ReportsALostLevelAndThePlayersChoices) {
    Start(Level);
    // Pays for the continue at 75; the second one, offered at 125, is declined.
    Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, 1000)}, "test"});
    TakeEvents({});
    End(false);
    ASSERT_TRUE(Tap("Continue"));
    End(false);
    ASSERT_TRUE(Tap("GiveUp"));
    ASSERT_TRUE(Tap("Again"));
    const std::string board = " game_id=ID level_number=12 frame_number=1";
    const std::string end = fmt::format("out_of_space=1 {}", NoTricks);
    const auto events = TakeEvents({"level_", "frame_loss", "out_of_space", "try_again", "jump_"});
    // Three events belong to the paid continue, one to the second offer and three to the retry.
    // The losses of board and level follow only then, before the new start and the screen change.
    ASSERT_EQ(events.size(), 11u);
    EXPECT_THAT(
        std::vector(events.begin(), events.begin() + 7),
        ElementsAre("out_of_space_show" + board + " price=75", "out_of_space_tap_continue" + board + " price=75",
                    "out_of_space_continue" + board + " price=75", "out_of_space_show" + board + " price=125",
                    "try_again_show" + board, "try_again_tap_continue" + board, "try_again_continue" + board));
    EXPECT_THAT(events[7], testing::MatchesRegex("frame_loss.* loop=0 timer=0 blocks_remained=[1-9][0-9]* " + end +
                                                 " tray_number=1 plate_complete=0"));
    EXPECT_THAT(events[8],
                testing::MatchesRegex("level_loss game_id=ID level_number=12 attempt=2 difficulty=Normal loop=0 "
                                      "timer=0 blocks_remained=[1-9][0-9]* frame_number=1 " +
                                      end));
    EXPECT_EQ(events[9],
              "level_start game_id=ID level_number=12 attempt=3 difficulty=Normal loop=0 source=loss_screen");
    EXPECT_EQ(events[10], "jump_screen_finished game_id=ID screen=TryAgainCore -> MainScreenCore timer=0.00");
    EXPECT_EQ(analytics.parameters["global_win_rate"], "0.0");
    EXPECT_EQ(analytics.parameters["global_lives"], "4");
}

/// New players go straight to the next level, since home opens later.
TEST_F(TrackersTest, DoesNotMeasureScreenChangesBeforeHomeOpens) {
    LaunchUnlessRunning();
    End(true);
    ASSERT_TRUE(Tap("Next"));
    EXPECT_EQ(Levels().CurrentLevel(), 2);
    EXPECT_TRUE(CurrentBoard());
    EXPECT_THAT(TakeEvents({"jump_"}), testing::IsEmpty());
}

TEST_F(TrackersTest, ReportsLeavingALevelThroughTheSettings) {
    Start(Level);
    TakeEvents({});
    ASSERT_TRUE(Tap("Settings"));
    ASSERT_TRUE(Tap("Exit"));
    const std::string settings = " popup_type=core sound_on=true haptic_on=false";
    std::vector<std::string> events = TakeEvents({"settings_", "frame_", "level_", "jump_"});
    ASSERT_EQ(events.size(), 6u);
    // Only the settings events are compared in full. The others are cut at their first space, so
    // that "frame_exit game_id=ID" becomes "frame_exit".
    for (std::string& line : events) {
        if (!line.starts_with("settings")) line.resize(line.find(' '));
    }
    EXPECT_THAT(events, ElementsAre("settings_open" + settings, "settings_exit_game" + settings, "frame_exit",
                                    "level_exit", "settings_hide" + settings, "jump_screen_finished"));
}

/// The game is killed some time after it has lost the focus.
TEST_F(TrackersTest, NextStartReportsTheInterruptedLevel) {
    // The level is played in another process, since this one has to survive the kill. What the
    // next launch knows about the level therefore comes from the saved files alone.
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Start(Level);
        Service<LevelTracker>().AddTrickUse(TrickType::Magnet);
        Wait(10);
        // Losing the focus makes the game save its closing time. The loop runs frames until that
        // time is in the file; reporting the step earlier could let the kill come before the save.
        Current<Application>().Notify(Engine::Notification::Unfocus);
        while (Persistence::Load(UserProfile::FILE_NAME)->find(R"("AppCloseTime": 17)") == std::string::npos) RunFor(1);
        reportStep();
        // Sleeps until the kill arrives, so the level is never ended in an orderly way.
        pause();
    });
    // The ten seconds above passed only on the killed process's clock. Here the clock still stands
    // at the start of the level, hence timer=100.
    Wait(100);
    Launch().Forget();
    RunFor(1);
    const std::vector<std::string> events = TakeEvents({"level_", "frame_"});
    ASSERT_EQ(events.size(), 2u);
    EXPECT_THAT(events[0], testing::MatchesRegex("frame_exit game_id=ID level_number=12 level_name=Lvl12_N_012-1_.* "
                                                 "timer=100 blocks_remained=[1-9].* out_of_space=0 undo_use=0 "
                                                 "up_shelf_use=0 reshuffle_use=0 magnet_use=1 tray_number=1 "
                                                 "plate_complete=0"));
    EXPECT_THAT(events[1],
                testing::MatchesRegex("level_exit game_id=ID level_number=12 attempt=2 difficulty=Normal .*"));
    EXPECT_EQ(analytics.parameters["global_win_rate"], "0.0");
}

/// The player taps twice, but pays once.
TEST_F(TrackersTest, ReportsThePriceOfRefillingLives) {
    Start(Level);
    auto& lives = Service<LivesManager>();
    Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, 100)}, "test"});
    lives.RemoveLives(3, "test");
    const auto window = Service<WindowManager>().Show(std::make_shared<RefillLivesWindowModel>(
        "test", RefillLivesOptions{.GameId = Service<LevelTracker>().GameId()}));
    RunFor(1);
    EXPECT_TRUE(TapButton("Refill"));
    // The result is left unchecked, as the button may no longer react; what counts is that only
    // one buy event follows.
    TapButton("Refill");
    RunFor(2);
    EXPECT_TRUE(lives.LivesIsFull());
    EXPECT_TRUE(window->HideCompletion().HasSucceeded()) << "The window should close once all lives are refilled";
    const std::string events = " source=test price=60 game_id=ID";
    EXPECT_THAT(TakeEvents({"refill_"}),
                ElementsAre("refill_lives_popup_open" + events, "refill_lives_popup_buy" + events));
}

TEST_F(TrackersTest, ReportsEveryChangeOfThePlayersItems) {
    Start(Level);
    TakeEvents({});
    const auto& items = Service<GameItemConfig>();
    const ItemReference magnet("9b05b220-fd7c-42ab-9223-12d3571a0b95");
    // One change holds a spending, a gain, an unlimited item and a permanent one, so that four
    // kinds of event result. A negative amount is reported as a spend of its positive value: -50
    // becomes amount=50.
    Transaction change({ConsumablePack(items.Hard, -50), ConsumablePack(magnet, 1), UnlimitedPack(items.Lives, 600),
                        PermanentPack(items.NoAds, Acquired | Obtained)},
                       "test", "G");
    change.Payload = "P";
    ASSERT_TRUE(Service<ItemManager>().Apply(change));
    const auto line = [](const char* event, const ItemReference& item, const char* name, const char* value) {
        return fmt::format("{} payload=P item={} item_name={} {} source=test", event, item.Guid(), name, value);
    };
    // Compares the whole record without TakeEvents, which would replace the game ID G and so hide
    // it. The permanent item is reported without a game ID.
    EXPECT_THAT(analytics.namedEvents,
                ElementsAre(line("consumable_item_spend", items.Hard, "coin", "amount=50") + " game_id=G",
                            line("consumable_item_hoard", magnet, "magnet", "amount=1") + " game_id=G",
                            line("unlimited", items.Lives, "life", "period=600") + " game_id=G",
                            line("permanent", items.NoAds, "no-adverts", "status=Acquired, Obtained")));
    EXPECT_EQ(analytics.parameters["global_coin"], "0");
    // Stands for unlimited lives; after 601 seconds the 600 are over and the count is a plain
    // number again.
    EXPECT_EQ(analytics.parameters["global_lives"], "-1");
    Wait(601);
    RunFor(0.1);
    EXPECT_EQ(analytics.parameters["global_lives"], "5");
}

TEST_F(TrackersTest, ReportsEveryStateOfTheLocations) {
    Start(Level);
    TakeEvents({});
    auto& locations = Service<LocationsManager>();
    const auto state = [](const char* event, const char* location, int number) {
        return fmt::format("{} location_id={} state_id={}_State_0{}", event, location, location, number);
    };
    locations.AddProgress(7);  // completes the first two steps of the location
    EXPECT_THAT(TakeEvents({"state", "location"}),
                ElementsAre(state("state_complete", "L_001BW", 0), state("state_unlock", "L_001BW", 1),
                            state("state_complete", "L_001BW", 1), state("state_unlock", "L_001BW", 2)));
    EXPECT_EQ(analytics.parameters["global_location_state"], "L_001BW_State_02");
    // Finishes the third step, and the location is then completed from state 3. That state is
    // unlocked but not reported as complete.
    locations.AddProgress(5);
    locations.CompleteLocation(false);
    EXPECT_THAT(TakeEvents({"state", "location"}),
                ElementsAre(state("state_complete", "L_001BW", 2), state("state_unlock", "L_001BW", 3),
                            "location_complete location_id=L_001BW", "location_unlock location_id=L_002CK",
                            state("state_unlock", "L_002CK", 0)));
    EXPECT_EQ(analytics.parameters["global_location"], "L_002CK");
    while (locations.HasLocationForUpgrade()) locations.CompleteLocation(false);
    EXPECT_EQ(analytics.parameters["global_location"], "ComingSoon");
    EXPECT_EQ(analytics.parameters["global_location_state"], "ComingSoon_State_00");
}

}  // namespace
