/*
 * Turns comparison operators to and from their JSON text, compares measured values with required
 * ones, and passes each requirement to the checker that is registered for its class. Checkers
 * enter themselves through `Install`, and a later `Check` looks them up by class. Whatever can't
 * be read, compared or matched to a checker counts as not fulfilled.
 */
#include "Core/Requirements/Requirement.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "Core/Startup/ProjectInstaller.h"

namespace Core {

DESCRIBE(IRequirement) {}
DESCRIBE(RequirementChecker) { is.Injected<&RequirementChecker::_all>(); }

class RequirementInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(RequirementInstaller)
    void InstallBindings(Container& container) override {
        container.Bind<RequirementChecker>().Eagerly();
        container.BindAll<IRequirementChecker>();
    }
};
DESCRIBE(RequirementInstaller) { is.A<IProjectInstaller>(); }

namespace {

// The position is the enum's value, so both must keep the same order: "<=" stands at 3, which is
// `LE`.
constexpr std::array<std::string_view, 7> Texts{"==", "!=", "<", "<=", ">", ">=", "MOD"};

}  // namespace

// `Unreadable` is -1 and becomes a huge index, so `at` throws instead of writing a wrong text.
JsonTree OperatorForm::Write(Operator value, const JsonMode&) { return std::string(Texts.at(static_cast<size_t>(value))); }

void OperatorForm::Read(const JsonTree& json, Operator& value, const JsonMode&) {
    const auto text = std::ranges::find_if(Texts, [&](std::string_view known) { return json == known; });
    value = text == Texts.end() ? Operator::Unreadable : static_cast<Operator>(text - Texts.begin());
}

bool Check(const Requirement<bool>& requirement, bool current) {
    switch (requirement.GetOperator()) {
        case Operator::EQ: return current == requirement.Value();
        case Operator::NE: return current != requirement.Value();
        // Order and `MOD` mean nothing for a bool, so they fail, as `Unreadable` does.
        default: return false;
    }
}

bool Check(const Requirement<int>& requirement, int current) {
    const int value = requirement.Value();
    switch (requirement.GetOperator()) {
        case Operator::EQ: return current == value;
        case Operator::NE: return current != value;
        case Operator::LT: return current < value;
        case Operator::LE: return current <= value;
        case Operator::GT: return current > value;
        case Operator::GE: return current >= value;
        // Zero is ruled out before the division. The wider type keeps the smallest int % -1 from
        // overflowing.
        case Operator::MOD: return value != 0 && int64_t{current} % value == 0;
        default: return false;
    }
}

void RequirementChecker::Install(IRequirementChecker& checker, const std::vector<const ClassInfo*>& requirements) {
    // A class that is installed twice belongs to the checker that came last.
    for (const ClassInfo* requirement : requirements) _checkers[requirement] = &checker;
}

bool RequirementChecker::Check(const IRequirement& requirement) const {
    // The exact class is looked up; an entry for its base class doesn't count.
    const auto checker = _checkers.find(&requirement.GetClass());
    if (checker != _checkers.end()) return checker->second->Check(requirement);
    Log::Error(fmt::format("[RequirementChecker] {} check failed: Checker not found!", requirement.ClassName()));
    return false;
}

}  // namespace Core
