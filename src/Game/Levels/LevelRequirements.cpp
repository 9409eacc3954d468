/*
 * Lets settings depend on the player's level. The requirement types are registered as data, and
 * `LevelConditions` gives the checker a function to answer each of them. These functions read the
 * managers at the time of the question, so the answers follow the player's progress.
 */
#include "Game/Levels/LevelRequirements.h"

#include "Core/Basics/Json/KnownName.h"
#include "Game/Levels/LevelTracker.h"
#include "Game/Levels/Levels.h"

namespace Game {

DESCRIBE(RequirementLevelCheck) {
    is.A<Requirement<int>>();
    is.Marked(Polymorph{});
}
static bool IsLevelType(const std::string& name) { return EnumFromText<LevelType>(name).has_value(); }
DESCRIBE(RequirementHardLevelCheck) {
    is.A<Requirement<bool>>();
    is.Marked(Polymorph{});
    is.Stored<&RequirementHardLevelCheck::LevelType, KnownName<&IsLevelType>>("LevelType");
}
DESCRIBE(RequirementLevelAttemptCheck) {
    is.A<Requirement<int>>();
    is.Marked(Polymorph{});
}

class LevelConditions final : public Object {
    DESCRIBED(LevelConditions)
    void AnswerConditions(RequirementChecker* checker) {
        checker->Answer<RequirementLevelCheck>([this](auto&) { return _levels->CurrentLevel(); });
        checker->AnswerPredicate<RequirementHardLevelCheck>([this](const auto& condition) {
            // Compares texts, so "Hard" holds only if the type of the current level converts to
            // exactly that.
            return condition.LevelType == EnumToText(_levels->GetLevelType(_levels->CurrentLevel()));
        });
        checker->Answer<RequirementLevelAttemptCheck>([this](auto&) { return _tracker->LevelAttempts(); });
    }
    // The answers capture `this` and use these pointers later, so the service must live as long as
    // the checker may ask.
    LevelsManager* _levels = nullptr;
    LevelTracker* _tracker = nullptr;
};
DESCRIBE(LevelConditions) {
    is.Marked(Service{});
    is.Injected<&LevelConditions::_levels, &LevelConditions::_tracker>();
    is.InjectedBy<&LevelConditions::AnswerConditions>();
}

}  // namespace Game
