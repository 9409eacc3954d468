#pragma once

#include "Core/Flow/Requirements/Requirement.h"

namespace Game {
using namespace Core;

/// Conditions on the level that the player has reached, on its type, and on how often he has tried it.
class RequirementLevelCheck final : public Requirement<int> {
    DESCRIBED(RequirementLevelCheck)
};
class RequirementHardLevelCheck final : public Requirement<bool> {
    DESCRIBED(RequirementHardLevelCheck)
public:
    std::string LevelType;  ///< "Normal" or "Hard"; nothing else counts
};
class RequirementLevelAttemptCheck final : public Requirement<int> {
    DESCRIBED(RequirementLevelAttemptCheck)
};

}  // namespace Game
