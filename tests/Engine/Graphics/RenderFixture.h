/*
 * Provides the base for tests that compare drawn pixels. Its members create a scene with a camera,
 * and the constructor then installs a small off-screen Display. Tests create image files with
 * Make, place them with Show, and call Draw to run one frame and keep a copy of the screen. At
 * reads from that copy, so it needs a Draw beforehand and does not notice later changes.
 */
#pragma once

#include <SDL2/SDL.h>
#include <unistd.h>

#include <functional>

#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

/// Draws into a small off-screen image. The camera shows one unit per pixel, with (0, 0) at the lower left.
class RenderFixture : public testing::Test {
protected:
    static constexpr int Width = 72, Height = 128;

    RenderFixture() {
        // SDL chooses its driver when video starts, so this must come before the Display is
        // created.
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "dummy", SDL_HINT_OVERRIDE);  // a driver without a graphics card
        Context::Get().Set(std::make_shared<Display>(Display::Kind::Picture, Vector2{Width, Height}, ""));
        Current<Renderer>();
        // The orthographic size is half of the visible height: 64 units each way from the centre
        // fill 128 pixels.
        camera.OrthographicSize = Height / 2.0f;
        camera.GetTransform().SetPosition({Width / 2.0f, Height / 2.0f});
    }
    ~RenderFixture() override {
        std::filesystem::remove_all(folder);
        SDL_ResetHint(SDL_HINT_VIDEODRIVER);
    }

    /// Returns a sprite whose pixels come from a function, as 0xAARRGGBB.
    std::shared_ptr<const Sprite> Make(int width, int height, const std::function<uint32_t(int x, int y)>& colourAt) {
        std::filesystem::create_directories(folder);
        Pixels pixels(width, height);
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) pixels.argb[static_cast<size_t>(y * width + x)] = colourAt(x, y);
        }
        // The number keeps the names unique within a test. The first sprite is always 0.png, which
        // tests may rely on to find its file.
        const std::filesystem::path file = folder / (std::to_string(_count++) + ".png");
        pixels.Save(file);
        return Sprite::LoadAsset(file);
    }
    std::shared_ptr<const Sprite> Make(int width, int height, uint32_t colour) {
        return Make(width, height, [=](int, int) { return colour; });
    }

    SpriteRenderer& Show(std::shared_ptr<const Sprite> sprite, Vector2 position, Vector2 size) {
        auto& shown = scene.Create("Sprite").Add<SpriteRenderer>();
        shown.sprite = std::move(sprite);
        shown.Size = size;
        shown.GetTransform().SetPosition(position);
        return shown;
    }

    void Draw() {
        Current<Loop>().Step(1.0f / 60);
        _screen = Current<Display>().Read();
    }

    /// Returns a pixel of the last frame that was drawn, as 0xRRGGBB.
    uint32_t At(int x, int y) const {
        // Image rows start at the top while y counts from the bottom, so y = 0 reads the last row.
        // The size comes from the copy, which keeps this right after the window was resized. The
        // coordinates must lie within the image.
        return _screen.argb[static_cast<size_t>((_screen.height - 1 - y) * _screen.width + x)] & 0xFFFFFF;
    }

    Scene& scene = Current<Scene>();
    Camera& camera = scene.Create("Camera").Add<Camera>();
    // The process id keeps test programs that run at the same time from deleting each other's
    // pictures.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("pictures-" + std::to_string(getpid()));

private:
    Pixels _screen{0, 0};
    int _count = 0;
};
