/*
 * Fills a scene with animated blocks, characters and tweened objects, then times loop steps. It
 * sets up no display or renderer of its own, unlike the frame benchmarks. Objects are created
 * before the timed loop.
 */
#include <benchmark/benchmark.h>

#include "Engine/Motion/Animator.h"
#include "Engine/Motion/Character.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/Scene.h"

using namespace Engine;

namespace {

/// Measures a frame in which 300 animators, 20 characters and 50 tweens are running.
void MovingFrame(benchmark::State& state) {
    const Context context;
    const auto controller = std::make_shared<AnimatorController>();
    // Reads the controller from text instead of an asset file, so OnLoaded has to be called by
    // hand afterwards. The 300 animators share this one controller.
    Detail::ReadDescribed(AnimatorController::Class(), controller.get(), JsonTree::parse(R"({
        "parameters": { "tap": "trigger", "IsLit": false },
        "states": { "Idle": { "loop": true, "when": { "IsLit": "Idle" }, "parts": { "Pivot": {
            "y": [[0, 0], [0.5, 0.1], [1, 0]], "angle": [[0, -3], [0.5, 3], [1, -3]], "scale": [[0, 1], [0.5, 1.1], [1, 1]] } } } },
        "when": { "tap": "Idle" } })"),
                          {});
    controller->OnLoaded();
    Scene& scene = Current<Scene>();
    for (int i = 0; i < 300; ++i) {
        SceneObject& block = scene.Create("Block");
        // The child's name must match the "Pivot" entry under "parts", whose curves move, turn and
        // scale it.
        scene.Create("Pivot", &block);
        block.Add<Animator>().SetController(controller);
    }
    for (int i = 0; i < 20; ++i) {
        auto& guest = scene.Create("Guest").Add<Character>();
        guest.SetRig(Current<Assets>().Load<const Rig>("art/guests/rosa/rig"));
        guest.Play("idle");
    }
    // Yoyo keeps the half-second tweens going back and forth, so they still run in later
    // iterations.
    for (int i = 0; i < 50; ++i) MoveTo(scene.Create("Coin").GetTransform(), {3, 4}, 0.5f).Yoyo();
    for (const auto _ : state) Current<Loop>().Step(1.0f / 60);
}
BENCHMARK(MovingFrame)->Unit(benchmark::kMicrosecond);

}  // namespace
