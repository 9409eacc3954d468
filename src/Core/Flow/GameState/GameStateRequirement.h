#pragma once

#include <string>

#include "Core/Flow/GameState/GameState.h"
#include "Core/Flow/Requirements/Requirement.h"

namespace Core {

/// Whether the current state is the named one.
class RequirementGameStateCheck : public Requirement<bool> {
    DESCRIBED(RequirementGameStateCheck)
public:
    const std::string& GameState() const { return _state; }

private:
    std::string _state;
};

class GameStateRequirementChecker final : public Object, public IRequirementChecker {
    DESCRIBED(GameStateRequirementChecker)
public:
    std::any EvalCurrent(const IRequirement& requirement) const override;
    std::any EvalTarget(const IRequirement& requirement) const override;
    bool Check(const IRequirement& requirement) const override;

private:
    void Inject(RequirementChecker* checker) { checker->Install(*this, {&RequirementGameStateCheck::Class()}); }
    bool IsCurrent(const std::string& state) const;
    IGameStateHolder* _holder = nullptr;
};

}  // namespace Core
