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

/// The day that the player's calendar shows. It holds on this day alone, whichever operator it has; for all other days
/// there is `RequirementNOT`.
class RequirementDayOfWeek final : public Requirement<DayOfWeek> {
    DESCRIBED(RequirementDayOfWeek)
public:
    Operator GetOperator() const override {
        const Operator written = Requirement::GetOperator();
        return written == Operator::Unreadable ? written : Operator::EQ;
    }
};

/// Whole days of the player's calendar.
class RequirementDaysFromInstall final : public Requirement<int> {
    DESCRIBED(RequirementDaysFromInstall)
};

}  // namespace Core
