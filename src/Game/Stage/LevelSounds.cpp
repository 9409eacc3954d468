/*
 * Builds clip names from a sound and a variant number, and plays them as effects unless the stored
 * preference mutes them.
 */
#include "Game/Stage/LevelSounds.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Random/Random.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Device/Device.h"
#include "Engine/Sound/Sound.h"
#include "Game/Game.h"

namespace Game {

namespace {

const char* KeyOf(SoundKind kind) { return kind == SoundKind::Music ? "Music" : "Sounds"; }

void Play(const std::string& name) {
    if (IsAudible(SoundKind::Effects))
        Current<Sounds>().Play(Current<Assets>().Load<SoundClip>("sound/effects/" + name));
}

}  // namespace

// Without a stored value the default of 1 applies, so both kinds are audible until switched off.
bool IsAudible(SoundKind kind) { return Current<Preferences>().GetNumber(KeyOf(kind), 1) != 0; }
void SetAudible(SoundKind kind, bool isAudible) { Current<Preferences>().Set(KeyOf(kind), isAudible ? 1 : 0); }

void PlaySound(std::string_view name, int takes) {
    // The upper bound is exclusive: 3 takes give a number from 1 to 3. With 0 takes, the name has
    // no suffix.
    Play(takes == 0 ? std::string(name) : fmt::format("{}-{}", name, UnseededRandom().Next(1, takes + 1)));
}

void PlayStep(std::string_view name, int step, int steps) {
    // Of 7 steps, step 9 plays 7 and step 0 plays 1; `steps` must be at least 1 for the clamp.
    Play(fmt::format("{}-{}", name, std::clamp(step, 1, steps)));
}

}  // namespace Game
