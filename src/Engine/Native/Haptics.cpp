/*
 * Turns presets or raw strength and sharpness values into power for the two motors of each
 * rumbling controller. A preset is looked up as three numbers and goes through the same `Play` as
 * direct values, which checks the on and focus flags, splits the amplitude between the motors and
 * hands over to `Run`. Controllers are looked up anew for each run, so ones plugged in later take
 * part.
 */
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
    // `None` yields zeros, which `Play` rejects because of the amplitude, so a vibration that is
    // already running continues.
    return {};
}

constexpr float MinSeconds = 0.05f;  // a shorter run of a motor cannot be felt

/// Returns the connected controllers that can vibrate; none if the game runs without a window.
std::vector<SDL_GameController*> FindControllers() {
    std::vector<SDL_GameController*> controllers;
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return controllers;
    if (!SDL_WasInit(SDL_INIT_GAMECONTROLLER) && SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0) return controllers;
    for (int i = 0; i < SDL_NumJoysticks(); ++i) {
        // A controller that is already open is reused, since each `SDL_GameControllerOpen` would
        // raise its reference count again.
        SDL_GameController* controller = SDL_GameControllerFromInstanceID(SDL_JoystickGetDeviceInstanceID(i));
        if (!controller && SDL_IsGameController(i)) controller = SDL_GameControllerOpen(i);
        if (controller && SDL_GameControllerHasRumble(controller)) controllers.push_back(controller);
    }
    return controllers;
}

Uint16 ToMotorPower(float power) { return static_cast<Uint16>(std::clamp(power, 0.0f, 1.0f) * 0xFFFF); }

}  // namespace

void Haptics::Play(Preset preset) {
    const Vibration vibration = VibrationOf(preset);
    Play(vibration.amplitude, vibration.frequency, vibration.seconds);
}

void Haptics::Play(float amplitude, float frequency, float seconds) {
    if (!_isOn || !_hasFocus || amplitude <= 0 || seconds <= 0) return;
    const float sharpness = std::clamp(frequency, 0.0f, 1.0f);  // at 0.5, both motors run with full amplitude
    // Above or below 0.5, one motor stays at full power and the other fades: 0.2 gives heavy 1 and
    // light 0.4, while 0.8 gives heavy 0.4 and light 1.
    const float heavy = std::min(2 - 2 * sharpness, 1.0f), light = std::min(2 * sharpness, 1.0f);
    Run(amplitude * heavy, amplitude * light, std::max(seconds, MinSeconds));
    _hasRun = true;
}

void Haptics::Stop() {
    // Without a `Play` since the last stop, this does not even look for controllers, which could
    // start SDL's controller subsystem.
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
        SDL_GameControllerRumble(controller, ToMotorPower(heavy), ToMotorPower(light),
                                 static_cast<Uint32>(seconds * 1000));
}

}  // namespace Engine
