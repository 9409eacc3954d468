#include "Game/Levels/LevelRequirements.h"

namespace Game {

DESCRIBE(RequirementLevelCheck) {
    is.A<Requirement<int>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementHardLevelCheck) {
    is.A<Requirement<bool>>();
    is.Marked(Polymorph{});
    is.Stored<&RequirementHardLevelCheck::_state>("LevelType");
}
DESCRIBE(RequirementLevelAttemptCheck) {
    is.A<Requirement<int>>();
    is.Marked(Polymorph{});
}
DESCRIBE(LevelRequirementChecker) {
    is.A<IRequirementChecker>();
    is.Injected<&LevelRequirementChecker::_levels>();
    is.Injected<&LevelRequirementChecker::_tracker>(Optional);
    is.InjectedBy<&LevelRequirementChecker::Inject>();
}

void LevelRequirementChecker::Inject(RequirementChecker* checker) {
    checker->Install(*this, {&RequirementLevelCheck::Class(), &RequirementHardLevelCheck::Class(),
                             &RequirementLevelAttemptCheck::Class()});
}

std::any LevelRequirementChecker::EvalCurrent(const IRequirement& requirement) const {
    return dynamic_cast<const RequirementLevelCheck*>(&requirement) ? std::any(_levels->CurrentLevel()) : std::any();
}

std::any LevelRequirementChecker::EvalTarget(const IRequirement& requirement) const {
    const auto* level = dynamic_cast<const RequirementLevelCheck*>(&requirement);
    return level ? std::any(level->Value()) : std::any();
}

bool LevelRequirementChecker::Check(const IRequirement& requirement) const {
    if (const auto* level = dynamic_cast<const RequirementLevelCheck*>(&requirement)) {
        return Core::Check(*level, _levels->CurrentLevel());
    }
    if (const auto* hard = dynamic_cast<const RequirementHardLevelCheck*>(&requirement)) {
        return hard->LevelType() == NameOf(_levels->GetLevelType(_levels->CurrentLevel()));
    }
    const auto* attempts = dynamic_cast<const RequirementLevelAttemptCheck*>(&requirement);
    return attempts && Core::Check(*attempts, _tracker ? _tracker->LevelAttempts() : 0);
}

}  // namespace Game
