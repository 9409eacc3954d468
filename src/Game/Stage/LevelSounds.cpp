#include "Game/Stage/LevelSounds.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Random/Random.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Sound/Sound.h"
#include "Game/Game.h"

namespace Game {

namespace {

void Play(const std::string& name) { Current<Sounds>().Play(Current<Assets>().Load<SoundClip>("sound/effects/" + name)); }

}  // namespace

void PlaySound(std::string_view name, int takes) {
    Play(takes == 0 ? std::string(name) : fmt::format("{}-{}", name, UnseededRandom().Next(1, takes + 1)));
}

void PlayStep(std::string_view name, int step, int steps) { Play(fmt::format("{}-{}", name, std::clamp(step, 1, steps))); }

}  // namespace Game
