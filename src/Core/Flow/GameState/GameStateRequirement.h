#pragma once

#include <string>
#include <vector>

#include "Core/Flow/GameState/GameState.h"
#include "Core/Flow/Requirements/Requirement.h"

namespace Core {

/// Whether the current state is the named one.
class RequirementGameStateCheck : public Requirement<bool> {
    DESCRIBED(RequirementGameStateCheck)
public:
    std::string GameState;

    static std::vector<std::string> GetStates();  ///< that can be named
};

class GameStateConditions final : public Object {
    DESCRIBED(GameStateConditions)
    void AnswerConditions(RequirementChecker* checker);
    IGameStateHolder* _holder = nullptr;
};

}  // namespace Core
