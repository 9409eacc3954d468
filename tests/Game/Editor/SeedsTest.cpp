/*
 * Tests how a board is rated by letting a bot play it, and how the manager searches for seeds
 * whose win rate fits its settings. A search works in the background on behalf of one board and
 * reports through a shared progress object, which can still be read after the search has stopped.
 * Results arrive while the loop is stepped, so the tests use Wait or RunFor before they check
 * them.
 */
#include "Game/Editor/Seeds.h"

#include <thread>

#include "Core/Basics/Background.h"
#include "Engine/Assets/Assets.h"
#include "Game/Board/Boards.h"

using namespace Game;

namespace {

/// Runs frames until the condition holds, for up to 60 seconds, while other threads work.
bool Wait(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!condition() && std::chrono::steady_clock::now() < end) {
        Current<Loop>().Step(1.0f / 60);
        std::this_thread::yield();
    }
    return condition();
}

/// Returns a board that is won with any seed.
SharedBoard EasyBoard() { return std::make_shared<BoardConfig>(Read({"...", "000", "111"}, {Tray({0, 1})})); }

/// Returns a board that about half of the players win.
SharedBoard FairBoard() {
    return std::make_shared<BoardConfig>(Current<Assets>().Load<BoardConfigAsset>("levels/boards/029-1")->Board);
}

// ---- Rating --------------------------------------------------------------------------------------------------------

TEST(BoardSimulatorTest, ReportsEveryGameAndLeavesTheBoardUnchanged) {
    const SharedBoard board = EasyBoard();
    board->Seeds = {{5, 0.5f}, {6, 0.25f}};
    const std::string before = board->ToText();
    const auto simulator = std::make_shared<BoardSimulator>(*board, BotSettings(), 1, 20);
    std::vector<int> reported;
    const Handle listening = simulator->OnIterationFinished.Listen([&](int index, int total) {
        reported.push_back(index);
        EXPECT_EQ(total, 20);
    });
    const Task<float> rating = simulator->Simulate();
    ASSERT_TRUE(Wait([&] { return rating.HasEnded(); }));
    EXPECT_EQ(rating.Result(), 1);
    EXPECT_EQ(reported.size(), 20U);
    EXPECT_TRUE(std::ranges::is_sorted(reported));
    EXPECT_EQ(reported.front(), 0);
    EXPECT_EQ(board->ToText(), before);
}

TEST(BoardSimulatorTest, CanBeCancelledBetweenTwoGames) {
    const auto simulator = std::make_shared<BoardSimulator>(*EasyBoard(), BotSettings(), 1, 10);
    const CancelSource stop;
    std::vector<int> reported;
    const Handle listening = simulator->OnIterationFinished.Listen([&](int index, int) {
        reported.push_back(index);
        // Cancels from inside the report of the second game, so indexes 0 and 1 arrive and 2 must
        // not.
        if (index == 1) stop.Cancel();
    });
    const Task<float> rating = simulator->Simulate(stop.Token());
    ASSERT_TRUE(Wait([&] { return rating.HasEnded(); }));
    EXPECT_EQ(rating.Status(), TaskStatus::Canceled);
    EXPECT_THAT(reported, ElementsAre(0, 1));
}

// ---- Searching -----------------------------------------------------------------------------------------------------

class SeedsTest : public testing::Test {
protected:
    // Runs before the members are destroyed and so ends searches that a test left running. Dispose
    // must therefore accept a second call after the test that disposes the manager itself.
    ~SeedsTest() override { seeds->Dispose(); }

    // The settings apply to searches started from now on; those already running keep theirs. The
    // result is null if the board's search is still busy.
    SeedGenerationManager::Progress Start(const SharedBoard& board, SeedGenerationSettings settings = {}) const {
        seeds->SetSettings(settings, {});
        return seeds->StartSeedGeneration(board);
    }
    static bool WaitForSeeds(const GenerationSeedProgress& progress, size_t count) {
        return Wait([&] { return progress.GeneratedSeeds().size() >= count; });
    }

    const LogLines log;
    const std::shared_ptr<SeedGenerationManager> seeds = std::make_shared<SeedGenerationManager>();
    // Win rates from 0 to 1 differ by at most 1 from a target in that range, so the first five
    // seeds are all valid.
    const SeedGenerationSettings all{.SeedsToGenerate = 5, .SimulationsCount = 4, .Threshold = 1};
    // No win rate comes near a target of 2, so the search does not end by itself.
    const SeedGenerationSettings endless{.SimulationsCount = 4, .TargetWinrate = 2};
};

TEST_F(SeedsTest, SearchEndsWhenItHasFoundEnoughSeeds) {
    const SharedBoard board = FairBoard();
    const auto progress = Start(board, {.SeedsToGenerate = 3, .SimulationsCount = 10, .Threshold = 0.2f});
    ASSERT_TRUE(Wait([&] { return progress->ValidCount() == 3; }));
    const size_t found = progress->GeneratedSeeds().size();
    EXPECT_TRUE(progress->Settings.WinrateIsValid(progress->GeneratedSeeds().back().Winrate));
    RunFor(1);
    EXPECT_EQ(progress->GeneratedSeeds().size(), found);

    EXPECT_TRUE(progress->IsBusy());  // until it is stopped
    // A busy search refuses a second start. After Stop the same progress object goes on, and new
    // seeds are added to the old ones.
    EXPECT_EQ(Start(board, all), nullptr);
    progress->Stop();
    EXPECT_EQ(Start(board, all), progress);
    EXPECT_TRUE(WaitForSeeds(*progress, found + 5));
}

TEST_F(SeedsTest, StoppedSearchKeepsItsSeeds) {
    const auto progress = Start(EasyBoard(), endless);
    const Handle listening = progress->OnSeedAdded.Listen([&](SeedData) {
        // Stopping inside the event must take effect at once, so no third seed may follow.
        if (progress->GeneratedSeeds().size() == 2) progress->Stop();
    });
    ASSERT_TRUE(WaitForSeeds(*progress, 2));
    RunFor(1);
    EXPECT_EQ(progress->GeneratedSeeds().size(), 2U);
    EXPECT_FALSE(progress->IsBusy());
}

TEST_F(SeedsTest, QuickGamesKeepAllCoresBusyUntilTheNextFrame) {
    const auto progress = Start(EasyBoard(), endless);
    size_t max = 0;
    for (int frame = 0; frame < 10; ++frame) {
        const size_t before = progress->GeneratedSeeds().size();
        // Finish waits for the background work and the step collects its results, so the
        // difference below is the yield of one frame.
        Current<Core::ParallelBackground>().Finish();
        Current<Loop>().Step(1.0f / 60);
        max = std::max(max, progress->GeneratedSeeds().size() - before);
    }
    // With a Count of 8, some frame has to bring more than 80 seeds, so one seed per worker and
    // frame would not do.
    EXPECT_GT(max, 10 * Core::ParallelBackground::Count());
}

TEST_F(SeedsTest, SearchesRunInParallelAndRestartWhenTheirBoardChanges) {
    const SharedBoard one = EasyBoard(), other = EasyBoard();
    const auto first = Start(one, endless), second = Start(other, all);
    EXPECT_TRUE(WaitForSeeds(*second, 5) && WaitForSeeds(*first, 50));
    one->HandSize = 2;  // now it cannot be won any more
    // The number falls below 50 when the search starts over, and zero rates throughout show that
    // no seed of the old board remained.
    EXPECT_TRUE(Wait([&] { return first->GeneratedSeeds().size() < 50; }) && WaitForSeeds(*first, 50));
    for (const SeedData& seed : first->GeneratedSeeds()) EXPECT_EQ(seed.Winrate, 0);
    EXPECT_EQ(second->GeneratedSeeds().size(), 5U);
    EXPECT_THAT(seeds->GenerationSeedProgresses(), ElementsAre(first, second));
    seeds->RemoveGenerationSeedProgress(first);
    EXPECT_EQ(seeds->Find(one), nullptr);
    EXPECT_FALSE(first->IsBusy());
}

TEST_F(SeedsTest, ReportsWhyASearchCantRun) {
    const SharedBoard empty = std::make_shared<BoardConfig>(3, 3);
    const SharedBoard few = std::make_shared<BoardConfig>(3, 3);
    for (int x = 0; x < 3; ++x) few->Blocks.push_back({BlockType::BlockRandom, {x, 0}});
    struct {
        SharedBoard board;
        SeedGenerationSettings settings;
        std::string failure;
    } cases[] = {
        {empty, all, "Tray minimum size is bigger then plates count."},
        {few, all, "Amount should be greater than available blocks count"},
        {EasyBoard(), {.SimulationsCount = 0}, "The number of simulations must be at least 1"},
    };
    for (const auto& [board, settings, failure] : cases) {
        // No frame is run here, so the failure must be set by the time Start returns.
        const auto progress = Start(board, settings);
        EXPECT_EQ(progress->Failure, failure);
        EXPECT_FALSE(progress->IsBusy());
    }
    const auto late = Start(EasyBoard(), {.Timeout = 0});
    RunFor(1);
    EXPECT_THAT(late->GeneratedSeeds(), testing::IsEmpty());
}

TEST_F(SeedsTest, SeedCanBeRatedAgainUnlessItsBoardIsBusy) {
    const auto progress = std::make_shared<GenerationSeedProgress>(EasyBoard());
    const auto rating = seeds->RateAgain(progress, {}, 7);
    // The first rating is still busy, so this one has its empty result at once, without waiting.
    EXPECT_EQ(seeds->RateAgain(progress, {}, 8).Result(), std::nullopt);
    ASSERT_TRUE(Wait([&] { return rating.HasEnded(); }));
    EXPECT_EQ(rating.Result()->Winrate, 1);
    EXPECT_FALSE(progress->IsBusy());

    const auto stopped = seeds->RateAgain(progress, {}, 7);
    progress->Stop();
    const CancelSource next = progress->Begin();  // the end of the cancelled work must not end the next one
    EXPECT_EQ(stopped.Status(), TaskStatus::Canceled);
    RunFor(0.1);
    EXPECT_TRUE(progress->IsBusy() && !next.IsCanceled());
}

TEST_F(SeedsTest, SearchStopsWhenTheManagerIsDisposed) {
    // A weak pointer counts the owners without being one. A count of 1 at the end leaves the
    // fixture as the sole owner, so no background work keeps the manager alive.
    const std::weak_ptr<void> manager = seeds;
    const auto progress = Start(EasyBoard(), endless);
    EXPECT_TRUE(WaitForSeeds(*progress, 1));
    seeds->Dispose();
    const size_t found = progress->GeneratedSeeds().size();
    RunFor(0.5);
    EXPECT_EQ(progress->GeneratedSeeds().size(), found);
    EXPECT_EQ(manager.use_count(), 1);
}

TEST(SeedGenerationSettingsTest, AcceptsWinRatesAtBothLimits) {
    // Both limits belong to the range 0.45 to 0.55. As floats they differ from 0.5 by about
    // 0.05000001, slightly more than 0.05f, so a bare comparison with the threshold would reject
    // them.
    const SeedGenerationSettings half{.TargetWinrate = 0.5f, .Threshold = 0.05f};
    for (const float winrate : {0.45f, 0.46f, 0.54f, 0.55f}) EXPECT_TRUE(half.WinrateIsValid(winrate)) << winrate;
    // Comparisons with NaN are false, so a check that looks for a difference above the threshold
    // would let it through.
    for (const float winrate : {0.44f, 0.56f, std::nanf("")}) EXPECT_FALSE(half.WinrateIsValid(winrate)) << winrate;
}

}  // namespace
