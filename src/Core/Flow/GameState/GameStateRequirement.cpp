#include "Core/Flow/GameState/GameStateRequirement.h"

namespace Core {

DESCRIBE(RequirementGameStateCheck) {
    is.A<Requirement<bool>>();
    is.Marked(Polymorph{});
    is.Stored<&RequirementGameStateCheck::_state>("GameState");
}
DESCRIBE(GameStateRequirementChecker) {
    is.A<IRequirementChecker>();
    is.Injected<&GameStateRequirementChecker::_holder>();
    is.InjectedBy<&GameStateRequirementChecker::Inject>();
}

bool GameStateRequirementChecker::IsCurrent(const std::string& state) const {
    return _holder->CurrState() && _holder->CurrState()->name == state;
}

std::any GameStateRequirementChecker::EvalCurrent(const IRequirement& requirement) const {
    const auto* check = dynamic_cast<const RequirementGameStateCheck*>(&requirement);
    return check ? std::any(IsCurrent(check->GameState())) : std::any();
}

std::any GameStateRequirementChecker::EvalTarget(const IRequirement& requirement) const {
    const auto* check = dynamic_cast<const RequirementGameStateCheck*>(&requirement);
    return check ? std::any(check->Value()) : std::any();
}

bool GameStateRequirementChecker::Check(const IRequirement& requirement) const {
    const auto* check = dynamic_cast<const RequirementGameStateCheck*>(&requirement);
    return check && Core::Check(*check, IsCurrent(check->GameState()));
}

}  // namespace Core
