#pragma once

#include "Core/Flow/Requirements/Requirement.h"

namespace Core {
enum class DayOfWeek { Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday };
}
template<>
inline constexpr auto Engine::NamesOf<Core::DayOfWeek> = Engine::Names<Core::DayOfWeek>({
    {Core::DayOfWeek::Sunday, "Sunday"},
    {Core::DayOfWeek::Monday, "Monday"},
    {Core::DayOfWeek::Tuesday, "Tuesday"},
    {Core::DayOfWeek::Wednesday, "Wednesday"},
    {Core::DayOfWeek::Thursday, "Thursday"},
    {Core::DayOfWeek::Friday, "Friday"},
    {Core::DayOfWeek::Saturday, "Saturday"},
});

namespace Core {

/// Checks the day of the week in the player's calendar. The day is always compared for equality, whatever operator is
/// stored; use `RequirementNOT` for all other days.
class RequirementDayOfWeek final : public Requirement<DayOfWeek> {
    DESCRIBED(RequirementDayOfWeek)
public:
    Operator GetOperator() const override {
        const Operator stored = Requirement::GetOperator();
        return stored == Operator::Unreadable ? stored : Operator::EQ;
    }
};

/// Checks the number of days since the installation, in the player's calendar.
class RequirementDaysFromInstall final : public Requirement<int> {
    DESCRIBED(RequirementDaysFromInstall)
};

}  // namespace Core
