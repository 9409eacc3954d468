/*
 * Builds a scene with the project's container and interface templates, launches 60 item flights
 * and times loop steps around them. The constructor plays one flight to its end, so the asset
 * loading of the first launch stays out of the results. FliesFrame then times single steps and
 * relaunches when the flights have ended, while FliesStart times a launch with its first step.
 */
#include <benchmark/benchmark.h>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/Flies/FlySystem.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"
#include "Engine/Scene/Scene.h"

// Measures a frame while 60 coins with trails are flying, and the frame in which they start.

using namespace Core;

namespace {

class FlyScene {
public:
    FlyScene() {
        Log::SetSink([](Log::Level, std::string_view) {});
        Context::Get().Set(std::make_shared<Display>(Display::Kind::Picture, Vector2{540, 960}, ""));
        // Created here and not in the member list, because the display must be set in the context
        // first.
        _renderer.emplace();
        InstallProject(_container);
        _container.Build();
        const Template scene(ParseJson(R"({
            "name": "Scene", "components": { "SceneContext": {} },
            "children": [ { "template": "interface/cameras" }, { "template": "interface/canvases" } ] })"));
        scene.Instantiate();
        Start();  // the first flight loads all assets
        while (!IsEmpty()) Step();
    }
    static void Step() { Current<Loop>().Step(1.0f / 60); }
    // Also true for an empty list.
    bool IsEmpty() const { return std::ranges::all_of(_flies, &Task<>::HasEnded); }

    void Start() {
        const ItemReference coin(Current<Assets>().Find("items/coin")->guid);
        const FlyItem& item = _container.Resolve<SwarmsConfig>().GetItem(coin);
        _flies.clear();
        for (int index = 0; index < 60; ++index) {
            _flies.push_back(_container.Resolve<FlySystem>().Play(
                AnimationData{.Projectile = item.UIProjectile,
                              .SwarmConfig = _container.Resolve<SwarmsConfig>().Fallback,
                              .Source = Vector2{static_cast<float>(index) * 5 - 150, -300},
                              .Target = Vector2{200, 600},
                              .ItemReference = coin,
                              .Index = index % 8}));
        }
    }

private:
    Context _context;
    std::optional<Renderer> _renderer;
    // Must stay declared after _context, as members are initialised in this order.
    Container& _container = *Current<RootContainer>().container;
    std::vector<Task<>> _flies;
};

void FliesFrame(benchmark::State& state) {
    FlyScene scene;
    for (auto _ : state) {
        if (scene.IsEmpty()) scene.Start();
        FlyScene::Step();
    }
}

void FliesStart(benchmark::State& state) {
    FlyScene scene;
    for (auto _ : state) {
        scene.Start();
        FlyScene::Step();
        // The rest of the flight is played untimed, so that the next launch starts from an empty
        // scene.
        state.PauseTiming();
        while (!scene.IsEmpty()) FlyScene::Step();
        state.ResumeTiming();
    }
}

BENCHMARK(FliesFrame)->Unit(benchmark::kMicrosecond);
// The count is fixed because the library would choose it by the timed part, and the untimed
// flights would then take very long.
BENCHMARK(FliesStart)->Iterations(30)->Unit(benchmark::kMicrosecond);

}  // namespace
