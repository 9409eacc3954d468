/*
 * Lets conditions ask whether a named state is the current one: the function registered with the
 * checker compares the stored name with the state in the holder.
 */
#include "Core/Flow/GameState/GameStateRequirement.h"

#include "Core/Basics/Json/KnownName.h"

namespace Core {

DESCRIBE(RequirementGameStateCheck) {
    is.A<Requirement<bool>>();
    is.Marked(Polymorph{});
    is.Stored<&RequirementGameStateCheck::GameState, KnownName<&IsGameState>>("GameState");
}
DESCRIBE(GameStateConditions) {
    is.Marked(Service{});
    is.Injected<&GameStateConditions::_holder>();
    is.InjectedBy<&GameStateConditions::AnswerConditions>();
}

std::vector<std::string> RequirementGameStateCheck::GetStates() {
    std::vector<std::string> names;
    for (const ClassInfo* state : Classes::Implementing<IGameState>()) names.emplace_back(state->name);
    return names;
}

void GameStateConditions::AnswerConditions(RequirementChecker* checker) {
    checker->Answer<RequirementGameStateCheck>([this](const auto& condition) {
        // `CurrState` is null until the first change sets it. The condition is then false, not
        // unanswerable.
        return _holder->CurrState() && _holder->CurrState()->name == condition.GameState;
    });
}

}  // namespace Core
