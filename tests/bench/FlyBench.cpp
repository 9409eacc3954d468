#include <benchmark/benchmark.h>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/Flies/FlySystem.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"
#include "Engine/Scene/Scene.h"

// What a frame costs while so many coins fly with their trails, and the longest of these frames, in which they set off.

using namespace Core;

namespace {

void Flies(benchmark::State& state) {
    Context context;
    Log::SetSink([](Log::Level, std::string_view) {});
    context.Set(std::make_shared<Display>(Display::Kind::Picture, Vector2{540, 960}, ""));
    const Renderer renderer;
    Container& container = *Current<RootContainer>().container;
    InstallProject(container);
    container.Build();
    const Template scene(ParseJson(R"({
        "name": "Scene", "components": { "SceneContext": {} },
        "children": [ { "template": "interface/cameras" }, { "template": "interface/canvases" } ] })"));
    scene.Instantiate();

    const ItemReference coin("174d1eed-3090-41ad-aaf8-79637e702bd3");
    const FlyItem& item = container.Resolve<SwarmsConfig>().GetItem(coin);
    std::vector<Task<>> flies;
    const auto areOver = [&] { return std::ranges::all_of(flies, &Task<>::HasEnded); };
    const auto step = [&] {
        if (areOver()) {
            flies.clear();
            for (int index = 0; index < state.range(0); ++index) {
                const auto place = static_cast<float>(index);
                flies.push_back(container.Resolve<FlySystem>().Play({.Projectile = item.UIProjectile,
                                                                     .SwarmConfig = item.AnchorSwarm,
                                                                     .Source = Vector2{place * 5 - 150, -300},
                                                                     .Target = Vector2{200, 600},
                                                                     .ItemReference = coin,
                                                                     .Index = index % 8}));
            }
        }
        Current<Loop>().Step(1.0f / 60);
    };
    for (int frame = 0; frame < 120; ++frame) step();  // the first ones load everything
    double longest = 0;
    for (auto _ : state) {
        const auto begin = std::chrono::steady_clock::now();
        step();
        longest = std::max(longest, std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    }
    state.counters["longest"] = longest;
}
BENCHMARK(Flies)->Arg(0)->Arg(60)->Unit(benchmark::kMicrosecond)->UseRealTime();

}  // namespace
