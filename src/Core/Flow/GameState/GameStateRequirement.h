#pragma once

#include <string>
#include <vector>

#include "Core/Flow/GameState/GameState.h"
#include "Core/Flow/Requirements/Requirement.h"

namespace Core {

/// A condition on whether the state with this name is the current one.
class RequirementGameStateCheck : public Requirement<bool> {
    DESCRIBED(RequirementGameStateCheck)
public:
    std::string GameState;

    static std::vector<std::string> GetStates();  ///< the names of all states
};

class GameStateConditions final : public Object {
    DESCRIBED(GameStateConditions)
    void AnswerConditions(RequirementChecker* checker);
    IGameStateHolder* _holder = nullptr;
};

}  // namespace Core
