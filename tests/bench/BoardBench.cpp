#include <benchmark/benchmark.h>

#include "Core/Basics/Random/Random.h"
#include "Engine/Basics/Log.h"
#include "Game/Play/Bot.h"

// What a game without pictures costs: once with the bot that rates the deals of designers, once with taps at random.

using namespace Game;

namespace {

/// 10 x 13 cells, 90 blocks and every kind of mechanic.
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
    const std::vector<MechanicConfig> bare = board.Mechanics;  // no blocks stand there
    for (const GridPoint cell : {GridPoint{1, 7}, {8, 7}, {3, 4}}) add(MechanicType::Box, cell, {});
    for (const GridPoint cell : {GridPoint{2, 6}, {7, 6}, {6, 3}}) add(MechanicType::Ice, cell, {});
    for (int y = 6; y < 9; ++y) add(MechanicType::Rubber, {4, y}, {4, 6});

    for (int y = 0; y < 10; ++y) {
        for (int x = 0; x < 10; ++x) {
            const bool isTaken = std::ranges::find(bare, GridPoint{x, y}, &MechanicConfig::Position) != bare.end();
            if (!isTaken && board.Blocks.size() < 84) board.Blocks.push_back({BlockType::BlockRandom, {x, y}});
        }
    }
    board.LevelBlocks.resize(6);
    board.Seeds = {{7, 0}};
    return board;
}

void Bot(benchmark::State& state) {
    Context context;
    Log::SetSink([](Log::Level, std::string_view) {});
    const BoardConfig board = FullBoard();
    int won = 0;
    for (auto _ : state) won += SimulateGame(board).Result();
    state.counters["games"] = benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
    state.counters["won"] = benchmark::Counter(won, benchmark::Counter::kAvgIterations);
}
BENCHMARK(Bot)->Name("Board/Bot")->Unit(benchmark::kMicrosecond);

/// The hand never fills, so that every game goes on as long as anything can be taken.
void RulesAlone(benchmark::State& state) {
    const Context context;
    BoardConfig config = FullBoard();
    config.HandSize = 1000;
    const BoardModel dealt(config);
    std::vector<GridPoint> free;
    int taps = 0;
    for (auto _ : state) {
        for (BoardModel board = dealt;; ++taps) {
            free.clear();
            board.ForEachCell([&](GridPoint cell) {
                if (board.HasBlock(cell) && !board.IsLocked(cell)) free.push_back(cell);
            });
            if (free.empty()) break;
            CollectBlocks(board, Core::Random(free));
        }
    }
    state.counters["games"] = benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
    state.counters["taps"] = benchmark::Counter(taps, benchmark::Counter::kAvgIterations);
}
BENCHMARK(RulesAlone)->Name("Board/Rules")->Unit(benchmark::kMicrosecond);

}  // namespace
