#pragma once

#include "Engine/Basics/Names.h"

namespace Engine {

/// Vibrations, played by the motors of all connected game controllers. Without one, nothing happens. Controllers can be
/// connected at any time.
class Haptics {
public:
    enum class Preset {
        Selection,
        Success,
        Warning,
        Failure,
        LightImpact,
        MediumImpact,
        HeavyImpact,
        RigidImpact,
        SoftImpact,
        None
    };

    virtual ~Haptics() = default;

    void Play(Preset preset);

    /// Plays a vibration. The amplitude (how strong) and frequency (how sharp) are from 0 to 1.
    void Play(float amplitude, float frequency, float seconds);
    void Stop();

    /// Turns vibrations on or off, as the player has chosen. Turning them off stops the current one.
    void SetOn(bool isOn);

    /// Sets whether the game's window has the focus. Nothing vibrates without it.
    void SetFocus(bool hasFocus);

    virtual bool IsSupported() const;

protected:
    /// Runs the heavy and the light motor with a power from 0 to 1. Replaces a vibration that is still running.
    virtual void Run(float heavy, float light, float seconds);

private:
    bool _isOn = true;
    bool _hasFocus = true;
    bool _hasRun = false;
};

template<>
inline constexpr auto NamesOf<Haptics::Preset> = Names<Haptics::Preset>({
    {Haptics::Preset::Selection, "Selection"},
    {Haptics::Preset::Success, "Success"},
    {Haptics::Preset::Warning, "Warning"},
    {Haptics::Preset::Failure, "Failure"},
    {Haptics::Preset::LightImpact, "LightImpact"},
    {Haptics::Preset::MediumImpact, "MediumImpact"},
    {Haptics::Preset::HeavyImpact, "HeavyImpact"},
    {Haptics::Preset::RigidImpact, "RigidImpact"},
    {Haptics::Preset::SoftImpact, "SoftImpact"},
    {Haptics::Preset::None, "None"},
});

}  // namespace Engine
