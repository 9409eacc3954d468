#include "Engine/Native/Haptics.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <utility>
#include <vector>

namespace Engine {

namespace {

struct Vibration {
    float amplitude;
    float frequency;
    float seconds;
};

Vibration VibrationOf(Haptics::Preset preset) {
    switch (preset) {
        case Haptics::Preset::Selection: return {0.2f, 1, 0.05f};
        case Haptics::Preset::Success: return {0.6f, 0.7f, 0.15f};
        case Haptics::Preset::Warning: return {0.7f, 0.5f, 0.2f};
        case Haptics::Preset::Failure: return {0.9f, 0.3f, 0.3f};
        case Haptics::Preset::LightImpact: return {0.35f, 0.8f, 0.05f};
        case Haptics::Preset::MediumImpact: return {0.6f, 0.5f, 0.08f};
        case Haptics::Preset::HeavyImpact: return {1, 0.2f, 0.12f};
        case Haptics::Preset::RigidImpact: return {0.9f, 1, 0.05f};
        case Haptics::Preset::SoftImpact: return {0.5f, 0, 0.1f};
        case Haptics::Preset::None: break;
    }
    return {};
}

constexpr float ShortestRun = 0.05f;  // in seconds; a shorter run of a motor cannot be felt

/// Returns the connected controllers that can vibrate; none if the game runs without a window.
std::vector<SDL_GameController*> FindControllers() {
    std::vector<SDL_GameController*> controllers;
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return controllers;
    if (!SDL_WasInit(SDL_INIT_GAMECONTROLLER) && SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0) return controllers;
    for (int i = 0; i < SDL_NumJoysticks(); ++i) {
        SDL_GameController* controller = SDL_GameControllerFromInstanceID(SDL_JoystickGetDeviceInstanceID(i));
        if (!controller && SDL_IsGameController(i)) controller = SDL_GameControllerOpen(i);
        if (controller && SDL_GameControllerHasRumble(controller)) controllers.push_back(controller);
    }
    return controllers;
}

Uint16 ToPower(float part) { return static_cast<Uint16>(std::clamp(part, 0.0f, 1.0f) * 0xFFFF); }

}  // namespace

void Haptics::Play(Preset preset) {
    const Vibration vibration = VibrationOf(preset);
    Play(vibration.amplitude, vibration.frequency, vibration.seconds);
}

void Haptics::Play(float amplitude, float frequency, float seconds) {
    if (!_isOn || !_hasFocus || amplitude <= 0 || seconds <= 0) return;
    const float sharp = std::clamp(frequency, 0.0f, 1.0f) * 2;  // at 1, both motors run with full amplitude
    Run(amplitude * std::min(2 - sharp, 1.0f), amplitude * std::min(sharp, 1.0f), std::max(seconds, ShortestRun));
    _hasRun = true;
}

void Haptics::Stop() {
    if (std::exchange(_hasRun, false)) Run(0, 0, 0);
}

void Haptics::SetOn(bool isOn) {
    _isOn = isOn;
    if (!isOn) Stop();
}

void Haptics::SetFocus(bool hasFocus) {
    _hasFocus = hasFocus;
    if (!hasFocus) Stop();
}

bool Haptics::IsSupported() const { return !FindControllers().empty(); }

void Haptics::Run(float heavy, float light, float seconds) {
    for (SDL_GameController* controller : FindControllers())
        SDL_GameControllerRumble(controller, ToPower(heavy), ToPower(light), static_cast<Uint32>(seconds * 1000));
}

}  // namespace Engine
