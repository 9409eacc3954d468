#pragma once

#include "Core/Flow/Requirements/Requirement.h"
#include "Game/Levels/LevelServices.h"

namespace Game {

/// Conditions on the level that the player has reached, on its type, and on how often he has tried it.
class RequirementLevelCheck final : public Requirement<int> {
    DESCRIBED(RequirementLevelCheck)
};
class RequirementHardLevelCheck final : public Requirement<bool> {
    DESCRIBED(RequirementHardLevelCheck)
public:
    const std::string& LevelType() const { return _state; }

private:
    std::string _state;
};
class RequirementLevelAttemptCheck final : public Requirement<int> {
    DESCRIBED(RequirementLevelAttemptCheck)
};

class LevelRequirementChecker final : public Object, public IRequirementChecker {
    DESCRIBED(LevelRequirementChecker)
public:
    std::any EvalCurrent(const IRequirement& requirement) const override;
    std::any EvalTarget(const IRequirement& requirement) const override;
    bool Check(const IRequirement& requirement) const override;

private:
    void Inject(RequirementChecker* checker);
    LevelsManager* _levels = nullptr;
    ILevelTracker* _tracker = nullptr;
};

}  // namespace Game
