#include "Core/Player/Profile/GeneralRequirements.h"

#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Engine/Loop/Clock.h"

namespace Core {

DESCRIBE(RequirementDayOfWeek) {
    is.A<Requirement<DayOfWeek>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementDaysFromInstall) {
    is.A<Requirement<int>>();
    is.Marked(Polymorph{});
}

class GeneralRequirementChecker final : public Object, public IRequirementChecker {
    DESCRIBED(GeneralRequirementChecker)
public:
    std::any EvalCurrent(const IRequirement& requirement) const override {
        if (dynamic_cast<const RequirementDayOfWeek*>(&requirement)) return Today();
        return DaysFromInstall();
    }
    std::any EvalTarget(const IRequirement& requirement) const override {
        if (const auto* day = dynamic_cast<const RequirementDayOfWeek*>(&requirement)) return day->Value();
        return dynamic_cast<const RequirementDaysFromInstall&>(requirement).Value();
    }
    bool Check(const IRequirement& requirement) const override {
        if (const auto* day = dynamic_cast<const RequirementDayOfWeek*>(&requirement))
            return Core::Check(*day, Today());
        return Core::Check(dynamic_cast<const RequirementDaysFromInstall&>(requirement), DaysFromInstall());
    }

private:
    void Inject(RequirementChecker* checker) {
        checker->Install(*this, {&RequirementDayOfWeek::Class(), &RequirementDaysFromInstall::Class()});
    }
    static DayOfWeek Today() { return static_cast<DayOfWeek>(std::chrono::weekday(TimeMachine::Today()).c_encoding()); }
    int DaysFromInstall() const {
        const int64_t installed = _profile->Timestamp();
        const auto zone = Current<Clock>().ZoneOffset(installed);
        const auto day = std::chrono::floor<std::chrono::days>(TimeMachine::SecondsToDateTime(installed) + zone);
        return static_cast<int>((TimeMachine::Today() - day).count());
    }
    IProfileManager* _profile = nullptr;
};
DESCRIBE(GeneralRequirementChecker) {
    is.A<IRequirementChecker>();
    is.Injected<&GeneralRequirementChecker::_profile>();
    is.InjectedBy<&GeneralRequirementChecker::Inject>();
}

}  // namespace Core
