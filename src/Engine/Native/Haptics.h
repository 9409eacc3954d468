#pragma once

#include "Engine/Basics/Names.h"

namespace Engine {

/// Knocks and buzzes that the player feels, from what the machine has for them: the motors of its game controllers.
/// Without any, all of this is silent. Controllers are found when somebody first asks, and when they come later.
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

    /// How strong and how sharp it is, from 0 to 1.
    void Play(float amplitude, float frequency, float seconds);
    void Stop();

    /// The player's choice. Off, it stops at once.
    void SetOn(bool isOn);

    /// Nothing shakes while the player is elsewhere.
    void SetFocus(bool hasFocus);

    virtual bool IsSupported() const;

protected:
    /// Runs the heavy and the light motor, from 0 to 1, in place of what they did.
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
