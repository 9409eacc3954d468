#include "Core/Flow/GameState/GameStateRequirement.h"

namespace Core {

DESCRIBE(RequirementGameStateCheck) {
    is.A<Requirement<bool>>();
    is.Marked(Polymorph{});
    is.Stored<&RequirementGameStateCheck::GameState>("GameState");
}
DESCRIBE(GameStateConditions) {
    is.Marked(Service{});
    is.Injected<&GameStateConditions::_holder>();
    is.InjectedBy<&GameStateConditions::AnswerConditions>();
}

void GameStateConditions::AnswerConditions(RequirementChecker* checker) {
    checker->Answer<RequirementGameStateCheck>([this](const auto& condition) {
        return _holder->CurrState() && _holder->CurrState()->name == condition.GameState;
    });
}

}  // namespace Core
