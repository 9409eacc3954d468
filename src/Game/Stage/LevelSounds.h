#pragma once

#include <string_view>

namespace Game {

/// Plays one of the takes of a sound: "merge", 3 for `merge-1` to `merge-3`.
void PlaySound(std::string_view name, int takes = 0);

/// Plays a certain step of a sound that rises: the first is 1, and beyond the last one it stays there.
void PlayStep(std::string_view name, int step, int steps);

/// What the player wants to hear. It is kept from run to run.
enum class SoundKind { Music, Effects };
bool IsAudible(SoundKind kind);
void SetAudible(SoundKind kind, bool isAudible);

}  // namespace Game
