#pragma once

#include "Core/Flow/Requirements/Requirement.h"

namespace Game {
using namespace Core;

/// Conditions on the player's current level, on its type, and on the number of attempts at it.
class RequirementLevelCheck final : public Requirement<int> {
    DESCRIBED(RequirementLevelCheck)
};
class RequirementHardLevelCheck final : public Requirement<bool> {
    DESCRIBED(RequirementHardLevelCheck)
public:
    std::string LevelType;  ///< "Normal" or "Hard"; settings with another text are rejected
};
class RequirementLevelAttemptCheck final : public Requirement<int> {
    DESCRIBED(RequirementLevelAttemptCheck)
};

}  // namespace Game
