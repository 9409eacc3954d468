#pragma once

#include <SDL2/SDL.h>

#include <cstdlib>

#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Screens/UI/SafeArea.h"
#include "Core/Texts/Locale.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"
#include "Support.h"

/// Saves pictures of the screen during a test if GALLERY names a folder. GALLERY_SIZE=540x960 sets their size,
/// GALLERY_LANGUAGE=DE the game's language, and GALLERY_DEVICE=iPhoneX simulates a screen with a notch.
class Gallery {
public:
    explicit Gallery(Vector2 size) {
        if (const char* text = std::getenv("GALLERY_SIZE")) std::sscanf(text, "%fx%f", &size.x, &size.y);
        const auto kind = _folder ? Display::Kind::Picture : Display::Kind::Nothing;
        Context::Get().Set(std::make_shared<Display>(kind, size, ""));
        if (!_folder) return;
        KeepDriver();
        _renderer.emplace();
        Current<Display>().IsHidden = true;
        std::filesystem::create_directories(_folder);
        if (const char* language = std::getenv("GALLERY_LANGUAGE"))
            Core::Language::Set(EnumFromText<Core::Locale>(language).value_or(Core::Locale::EN));
        if (const char* device = std::getenv("GALLERY_DEVICE"))
            Core::SafeArea::SetSim(EnumFromText<Core::SimDevice>(device).value_or(Core::SimDevice::None));
    }

    bool IsOpen() const { return _folder; }

    void Save(const std::string& name) {
        if (!_folder) return;
        const int64_t now = Core::TimeMachine::Timelapse();
        Core::TimeMachine::SetTimelapse(now + ODD_SECONDS);
        Display& display = Current<Display>();
        display.IsHidden = false;
        Current<Loop>().Step(0);
        display.IsHidden = true;
        display.Save(std::filesystem::path(_folder) / (name + ".png"));
        Core::TimeMachine::SetTimelapse(now);
    }

private:
    /// Added to the time in every picture. Otherwise, an event that has just begun would show a round countdown, which
    /// has the shortest text of all.
    static constexpr int64_t ODD_SECONDS = 12 * 60 + 48;

    /// Keeps the graphics driver loaded. It holds some memory until the program ends, which would be reported as a leak
    /// if the driver were unloaded earlier.
    static void KeepDriver() {
        SDL_InitSubSystem(SDL_INIT_VIDEO);
        SDL_GL_LoadLibrary(nullptr);
    }

    const char* const _folder = std::getenv("GALLERY");
    std::optional<Renderer> _renderer;
};
