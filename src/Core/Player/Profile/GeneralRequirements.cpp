/*
 * Makes both requirements readable by class and answers them from the player's calendar. The
 * checker gets callbacks instead of values, so the day is worked out when a callback runs.
 */
#include "Core/Player/Profile/GeneralRequirements.h"

#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Player/Profile/ProfileManager.h"

namespace Core {

DESCRIBE(RequirementDayOfWeek) {
    is.A<Requirement<DayOfWeek>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementDaysFromInstall) {
    is.A<Requirement<int>>();
    is.Marked(Polymorph{});
}

class GeneralConditions final : public Object {
    DESCRIBED(GeneralConditions)
    void AnswerConditions(RequirementChecker* checker) {
        checker->Answer<RequirementDayOfWeek>([](auto&) { return Today(); });
        checker->Answer<RequirementDaysFromInstall>([this](auto&) { return DaysFromInstall(); });
    }
    // `c_encoding` counts from 0 for Sunday to 6 for Saturday, so the enumerators must keep this
    // order.
    static DayOfWeek Today() { return static_cast<DayOfWeek>(std::chrono::weekday(TimeMachine::Today()).c_encoding()); }
    // 0 on the install day, 2 two days later.
    int DaysFromInstall() const { return static_cast<int>((TimeMachine::Today() - _profile->InstallDay()).count()); }
    ProfileManager* _profile = nullptr;
};
DESCRIBE(GeneralConditions) {
    is.Marked(Service{});
    is.Injected<&GeneralConditions::_profile>();
    is.InjectedBy<&GeneralConditions::AnswerConditions>();
}

}  // namespace Core
