/*
 * Steps a whole running game and times each step, with the scene prepared beforehand. LevelFrame
 * adds moving pictures to it, LargeBoardFrame starts a level on a board of 50 x 50 cells, and
 * StreetFrame opens the home screen and moves a held pointer. Registered adds them for both render
 * drivers and several window sizes, before main runs.
 */
#include <benchmark/benchmark.h>

#include "Engine/Input/Input.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/Scene.h"
#include "Game/Home/LocationsManager.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/Stage/Pictures.h"
#include "bench/RunningGame.h"

// Measures complete frames, including rendering: of a level while nothing happens and while many blocks fly, and of the
// street while the player drags it.

using namespace Game;

namespace {

void LevelFrame(benchmark::State& state, const char* renderer, Vector2 size, int flying) {
    const RunningGame game(renderer, size);
    for (int index = 0; index < flying; ++index) {
        // Ten pictures fill a row: index 23 starts at (3, 2) and flies to the mirrored place (6,
        // 10).
        const float x = static_cast<float>(index % 10), y = static_cast<float>(index / 10);
        auto& block =
            AddPicture(Current<Scene>().Create("Flying"), PictureOf(static_cast<BlockType>(index % 10)), {x, y});
        block.SortingOrder = 100;
        MoveTo(block.GetTransform(), {9 - x, 12 - y}, 0.7f).Yoyo();
    }
    for (const auto _ : state) game.Step();
}

/// Uses a board of the largest size that the editor allows.
void LargeBoardFrame(benchmark::State& state, const char* renderer) {
    constexpr int Size = 50;
    const RunningGame game(renderer, {1080, 1920});
    BoardConfig board(Size, Size);
    // Fills the 2,500 cells; without the last block, 2,499 = 3 * 833 remain.
    for (const GridPoint cell : board.Layout) board.Blocks.push_back({BlockType::BlockRandom, cell});
    board.Blocks.pop_back();  // leaves a multiple of three
    game.Service<ILevelStarter>().Play({.Index = 1, .Boards = {board}});
    // Three seconds of game time pass untimed, so that the opening of the level is not measured.
    for (int frame = 0; frame < 180; ++frame) game.Step();
    for (const auto _ : state) game.Step();
}

void StreetFrame(benchmark::State& state, const char* renderer, Vector2 size) {
    const RunningGame game(renderer, size);
    auto& locations = game.Service<LocationsManager>();
    // Completes two locations, so that the street has more to show than a new player's.
    for (int location = 0; location < 2; ++location) {
        locations.AddProgress(locations.CurrentLocationConfig().TotalRequiredLevelsAmount());
        locations.CompleteLocation(false);
    }
    locations.ClearNotProcessedLevels();
    game.Service<IHomeScreen>().Enter();
    for (int frame = 0; frame < 180; ++frame) game.Step();

    const Vector2 middle = size / 2;
    // The pointer is pressed once and not released, so each later move continues the same drag.
    Current<Input>().Press(middle);
    int frame = 0;
    for (const auto _ : state) {
        // At a width of 1080, the pointer swings 360 pixels to either side of the middle. One
        // swing there and back takes about 126 frames.
        const float offset = std::sin(static_cast<float>(++frame) / 20) * size.x / 3;
        Current<Input>().Move(middle + Vector2{offset, 0});
        game.Step();
    }
}

// The variable exists for its initialiser, which registers the benchmarks at program start. The
// macros can't be used here, as names and arguments come from loops.
const int Registered = [] {
    const auto add = [](const std::string& name, const char* renderer, Vector2 size, int flying) {
        benchmark::RegisterBenchmark(("Level/" + name).c_str(), LevelFrame, renderer, size, flying)
            ->Unit(benchmark::kMillisecond)
            ->MeasureProcessCPUTime()
            ->UseRealTime();
    };
    // The benchmarks run long after this loop, so they may keep these pointers only because string
    // literals live as long as the program.
    for (const char* renderer : {"opengl", "software"}) {
        const std::string name = renderer;
        add(name + "/still", renderer, {1080, 1920}, 0);
        add(name + "/60 flying", renderer, {1080, 1920}, 60);
        add(name + "/wide", renderer, {1920, 1080}, 60);
        benchmark::RegisterBenchmark(("Level/" + name + "/50 x 50").c_str(), LargeBoardFrame, renderer)
            ->Unit(benchmark::kMillisecond)
            ->MeasureProcessCPUTime()
            ->UseRealTime();
        for (const Vector2 size : {Vector2{1080, 1920}, {1920, 1080}}) {
            benchmark::RegisterBenchmark(("Street/" + name + (size.x > size.y ? "/wide" : "")).c_str(), StreetFrame,
                                         renderer, size)
                ->Unit(benchmark::kMillisecond)
                ->MeasureProcessCPUTime()
                ->UseRealTime();
        }
    }
    return 0;
}();

}  // namespace
