/*
 * Draws the same moving picture in two ways, so that the cost of the scene can be compared with
 * that of bare SDL. PoseOf, PictureOf and TextOf give both benchmarks their content from an index
 * and a frame number. SceneFrame writes the poses into transforms and lets the loop step do the
 * rest; PlainSdlFrame clears, copies textures and presents by itself. Setup and loading happen
 * before the timed loops.
 */
#include <SDL2/SDL.h>
#include <SDL2/SDL_image.h>
#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include "Engine/Assets/Assets.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Text/Label.h"

// Measures a frame with 300 moving and rotating sprites and 40 moving labels, drawn once by the scene and once by plain
// SDL calls.

using namespace Engine;

namespace {

constexpr int SpriteCount = 300, LabelCount = 40;
constexpr Vector2 Screen{540, 960};
// 960 / 24 = 40 pixels per unit, so the screen is 13.5 units wide.
constexpr float UnitPixels = Screen.y / 24;  // the camera shows 24 units

struct Pose {
    Vector2 position;  // in units, from the centre of the screen
    float degrees;
};
// Depends on nothing but its arguments, which keeps both benchmarks comparable. The centres stay
// within 6 units sideways and 11 units up or down, inside the visible 6.75 and 12, so no sprite
// leaves the screen entirely.
Pose PoseOf(int index, int frame) {
    const auto i = static_cast<float>(index), t = static_cast<float>(frame) * 0.02f;
    return {{std::sin(i * 1.7f + t) * 6, std::cos(i * 2.3f + t) * 11}, i * 37 + t * 50};
}
std::string PictureOf(int index) { return fmt::format("art/level/block-{}", index % 10); }
std::string TextOf(int index) { return fmt::format("Level {}", index + 10); }

void SceneFrame(benchmark::State& state) {
    Context context;
    context.Set(std::make_shared<Display>(Display::Kind::Picture, Screen, ""));
    const Renderer renderer;
    Scene& scene = Current<Scene>();
    // Half of the visible height: 12 gives the 24 units on which UnitPixels is based. Change both
    // together.
    scene.Create("Camera").Add<Camera>().OrthographicSize = 12;
    std::vector<Transform*> sprites, labels;
    for (int index = 0; index < SpriteCount; ++index) {
        SceneObject& object = scene.Create("Sprite");
        auto& picture = object.Add<SpriteRenderer>();
        picture.sprite = Current<Assets>().Load<const Sprite>(PictureOf(index));
        picture.Size = Vector2{1, 1};
        sprites.push_back(&object.GetTransform());
    }
    for (int index = 0; index < LabelCount; ++index) {
        SceneObject& object = scene.Create("Label");
        object.Add<Label>().Text = TextOf(index);
        labels.push_back(&object.GetTransform());
    }
    int frame = 0;
    for (auto _ : state) {
        ++frame;
        for (int index = 0; index < SpriteCount; ++index) {
            const Pose pose = PoseOf(index, frame);
            sprites[static_cast<size_t>(index)]->SetLocalPosition(pose.position);
            sprites[static_cast<size_t>(index)]->SetLocalRotation(pose.degrees);
        }
        for (int index = 0; index < LabelCount; ++index)
            labels[static_cast<size_t>(index)]->SetLocalPosition(PoseOf(index, frame).position);
        Current<Loop>().Step(1.0f / 60);
    }
}

/// Uses one texture per picture and per text. In place of a text, it draws an empty texture of about the same size.
void PlainSdlFrame(benchmark::State& state) {
    Context context;
    const auto display = std::make_shared<Display>(Display::Kind::Picture, Screen, "");
    context.Set(display);
    SDL_Renderer* renderer = display->Renderer();
    std::vector<SDL_Texture*> pictures, texts;
    for (int index = 0; index < 10; ++index) {
        // Ten textures are enough, since PictureOf repeats after ten indices.
        pictures.push_back(IMG_LoadTexture(renderer, Current<Assets>().Find(PictureOf(index))->file.c_str()));
    }
    for (int index = 0; index < LabelCount; ++index) {
        texts.push_back(SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, 80, 25));
        SDL_SetTextureBlendMode(texts.back(), SDL_BLENDMODE_BLEND);
    }
    int frame = 0;
    const auto draw = [&](SDL_Texture* texture, Pose pose, Vector2 size) {
        // Units point up and SDL pixels point down, hence the negative y. A pose at (3, 2) lands
        // at (270 + 120, 480 - 80) = (390, 400).
        const Vector2 middle = Screen / 2 + pose.position * Vector2{UnitPixels, -UnitPixels};
        const SDL_FRect rect{middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y};
        // SDL turns clockwise for positive angles, so the sign is reversed. The null centre makes
        // the texture turn around its own middle.
        SDL_RenderCopyExF(renderer, texture, nullptr, &rect, -pose.degrees, nullptr, SDL_FLIP_NONE);
    };
    for (auto _ : state) {
        ++frame;
        SDL_RenderClear(renderer);
        for (int index = 0; index < SpriteCount; ++index)
            draw(pictures[static_cast<size_t>(index % 10)], PoseOf(index, frame), {UnitPixels, UnitPixels});
        // Labels move but don't rotate, as in SceneFrame.
        for (int index = 0; index < LabelCount; ++index)
            draw(texts[static_cast<size_t>(index)], {PoseOf(index, frame).position, 0}, {80, 25});
        display->Present();
    }
}

// Wall time is used so that waiting for the display counts too, which CPU time would miss.
BENCHMARK(PlainSdlFrame)->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK(SceneFrame)->Unit(benchmark::kMicrosecond)->UseRealTime();

}  // namespace
