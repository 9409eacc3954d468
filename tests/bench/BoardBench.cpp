#include <benchmark/benchmark.h>

#include <ctime>
#include <thread>

#include "Core/Basics/Background.h"
#include "Engine/Loop/Clock.h"
#include "Game/Editor/Seeds.h"

// Measures how fast the bot plays that rates the deals of designers: on its own, and in the background of the editor.

using namespace Game;

namespace {

/// Returns a board of 10 x 13 cells with 90 blocks and every kind of mechanic.
BoardConfig FullBoard() {
    BoardConfig board(10, 13);
    const auto add = [&](MechanicType type, GridPoint cell, GridPoint main) -> MechanicConfig& {
        return board.Mechanics.emplace_back(MechanicConfig{.Type = type, .Position = cell, .MainCellPosition = main});
    };
    add(MechanicType::TunnelUp, {4, 0}, {}).Size = 3;
    add(MechanicType::TunnelDown, {5, 9}, {}).Size = 3;
    add(MechanicType::Key, {0, 5}, {});
    add(MechanicType::Lock, {9, 3}, {});
    for (int x = 0; x < 3; ++x) add(MechanicType::ScoopRight, {x, 2}, {2, 2});
    const std::vector<MechanicConfig> withoutBlocks = board.Mechanics;
    for (const GridPoint cell : {GridPoint{1, 7}, {8, 7}, {3, 4}}) add(MechanicType::Box, cell, {});
    for (const GridPoint cell : {GridPoint{2, 6}, {7, 6}, {6, 3}}) add(MechanicType::Ice, cell, {});
    for (int y = 6; y < 9; ++y) add(MechanicType::Rubber, {4, y}, {4, 6});

    for (int y = 0; y < 10; ++y) {
        for (int x = 0; x < 10; ++x) {
            const bool staysEmpty =
                std::ranges::find(withoutBlocks, GridPoint{x, y}, &MechanicConfig::Position) != withoutBlocks.end();
            if (!staysEmpty && board.Blocks.size() < 84) board.Blocks.push_back({BlockType::BlockRandom, {x, y}});
        }
    }
    board.LevelBlocks.resize(6);
    board.Seeds = {{7, 0}};
    return board;
}

double Now() { return Current<Clock>().Stopwatch(); }

/// Returns the CPU time of this process in seconds, so that other programs do not distort the result.
double CpuSeconds() { return static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }

/// Replays the moves of some of the bot's games without the bot. Returns the average CPU time of a game in seconds.
double TimeRulesAlone(const BoardModel& dealt) {
    constexpr int Games = 500;
    std::vector<std::vector<GridPoint>> games(Games);
    for (auto& taps : games) {
        BoardModel board = dealt;
        BotBlockPicker picker(board, {});
        while (!IsServed(board) && board.Hand.HasFreeSlots()) {
            const GridPoint cell = picker.SelectNextBlock();
            if (!board.HasBlock(cell) || board.IsLocked(cell)) break;
            CollectBlocks(board, taps.emplace_back(cell));
        }
    }
    const double start = CpuSeconds();
    for (const auto& taps : games) {
        BoardModel board = dealt;
        for (const GridPoint cell : taps) CollectBlocks(board, cell);
    }
    return (CpuSeconds() - start) / Games;
}

void Bot(benchmark::State& state) {
    const Context context;
    const BoardModel board(FullBoard());
    const double rulesTime = TimeRulesAlone(board);
    BotPlayerNoVisual bot({});
    int won = 0;
    const double start = CpuSeconds();
    for (auto _ : state) won += bot.Play(board);
    const double gameTime = (CpuSeconds() - start) / static_cast<double>(state.iterations());
    state.counters["games/s"] = 1 / gameTime;
    state.counters["won"] = benchmark::Counter(won, benchmark::Counter::kAvgIterations);
    state.counters["time/rules alone"] = gameTime / rulesTime;
}
BENCHMARK(Bot)->Name("Board/Bot")->Unit(benchmark::kMicrosecond);

/// Searches for seeds while the main loop runs at 60 frames per second. A game may take at most 1.3 times as long as
/// without the editor; `limit` is the number of games per second that this requires.
void Search(benchmark::State& state) {
    const Context context;
    const auto config = std::make_shared<BoardConfig>(FullBoard());
    const BoardModel board(*config);
    BotPlayerNoVisual bot({});
    const SeedGenerationSettings endless{.TargetWinrate = 2};
    constexpr int Games = 1000;
    double start = Now();
    for (int game = 0; game < Games; ++game) bot.Play(board);
    const double gamesPerSecond = Games / (Now() - start);

    const auto seeds = std::make_shared<SeedGenerationManager>();
    seeds->SetSettings(endless, {});
    const auto search = seeds->StartSeedGeneration(config);
    start = Now();
    for (auto _ : state) {
        Current<Loop>().Step(1.0f / 60);
        std::this_thread::sleep_for(std::chrono::microseconds(16'667));
    }
    const auto games = static_cast<double>(search->GeneratedSeeds().size()) * endless.SimulationsCount;
    state.counters["games/s"] = games / (Now() - start);
    state.counters["limit"] = gamesPerSecond * static_cast<double>(Core::ParallelBackground::Count()) / 1.3;
    seeds->Dispose();
}
BENCHMARK(Search)->Name("Board/Search")->Unit(benchmark::kMillisecond)->Iterations(180);

}  // namespace
