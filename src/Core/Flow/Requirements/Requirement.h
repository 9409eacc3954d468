#pragma once

#include <any>
#include <concepts>
#include <map>
#include <optional>
#include <vector>

#include "Core/Basics/Device/Version.h"
#include "Core/Basics/Json/Enums.h"
#include "Core/Basics/Json/Polymorph.h"

namespace Core {

/// One condition of those that designers write for offers, adverts, events and tutorials. A list of them holds when
/// every one does.
class IRequirement : public Object {
    DESCRIBED(IRequirement)
public:
    /// What it measures, for logs and names: that of `RequirementDaysFromInstall` is "DaysFromInstall".
    virtual std::string ToString() const { return Parameter(); }
    std::string Parameter() const;
};

/// The measured value stands on the left.
enum class Operator { Unreadable = -1, EQ, NE, LT, LE, GT, GE, MOD };

/// "==", "!=", "<", "<=", ">", ">=" or "MOD". Anything else is read as `Unreadable`, which no comparison accepts.
struct OperatorForm {
    static JsonTree Write(Operator value, const JsonMode& mode);
    static void Read(const JsonTree& json, Operator& value, const JsonMode& mode);
};

/// A condition with a value, whatever its type.
class IRequirementT {
public:
    virtual ~IRequirementT() = default;
    virtual Operator GetOperator() const = 0;
    virtual std::string ValueText() const = 0;
};

/// A measured quantity, named by the class, against a value.
template<class T> class Requirement : public IRequirement, public IRequirementT {
    DESCRIBED_HERE(Requirement) {
        is.template A<IRequirement>();
        is.template Stored<&Requirement::_operator, OperatorForm>("Operator");
        is.template Stored<&Requirement::_value>("Value");
    }

public:
    Operator GetOperator() const final { return _operator; }
    const T& Value() const { return _value; }
    std::string ValueText() const final {
        if constexpr (std::is_same_v<T, bool>)
            return _value ? "True" : "False";
        else if constexpr (std::is_enum_v<T>)
            return EnumToText(_value);
        else
            return fmt::format("{}", _value);
    }

private:
    Operator _operator = Operator::EQ;
    T _value{};
};

// ---- How values are compared; an operator that makes no sense for them does not hold ----

bool Compare(std::partial_ordering current, Operator how);

/// `MOD` holds for multiples of the value.
template<std::integral T> bool Check(const Requirement<T>& requirement, std::type_identity_t<T> current) {
    if constexpr (!std::is_same_v<T, bool>) {
        const int64_t value = requirement.Value();
        if (requirement.GetOperator() == Operator::MOD)
            return value != 0 && (value == -1 || int64_t{current} % value == 0);
        return Compare(int64_t{current} <=> value, requirement.GetOperator());
    } else {
        return Compare(
            current == requirement.Value() ? std::partial_ordering::equivalent : std::partial_ordering::unordered,
            requirement.GetOperator());
    }
}
template<class T>
    requires(std::is_enum_v<T> || std::is_same_v<T, std::string>)
bool Check(const Requirement<T>& requirement, const std::type_identity_t<T>& current) {
    return Compare(
        current == requirement.Value() ? std::partial_ordering::equivalent : std::partial_ordering::unordered,
        requirement.GetOperator());
}

/// To eight places after the point.
bool Check(const Requirement<float>& requirement, float current);

/// The value is read as a version; one that is none never holds.
bool Check(const Requirement<std::string>& requirement, const Version& current);

// ---- Logic ---------------------------------------------------------------------------------------------------------

using Requirements = std::vector<std::shared_ptr<IRequirement>>;

class RequirementAND final : public IRequirement {
    DESCRIBED(RequirementAND)
public:
    Requirements AND;
};
class RequirementOR final : public IRequirement {
    DESCRIBED(RequirementOR)
public:
    Requirements OR;
};
class RequirementNOT final : public IRequirement {
    DESCRIBED(RequirementNOT)
public:
    std::shared_ptr<IRequirement> NOT;
};
/// Switches a feature off.
class RequirementDISABLED final : public IRequirement {
    DESCRIBED(RequirementDISABLED)
};

// ---- Answers -------------------------------------------------------------------------------------------------------

/// Answers the conditions of one module. Every class that implements it is made at the start, and installs itself.
class IRequirementChecker {
public:
    virtual ~IRequirementChecker() = default;
    virtual std::any EvalCurrent(const IRequirement& requirement) const = 0;  ///< what is measured now
    virtual std::any EvalTarget(const IRequirement& requirement) const = 0;
    virtual bool Check(const IRequirement& requirement) const = 0;
};

/// Asks the right checker. What nobody can answer does not hold, and neither does its opposite.
class RequirementChecker final : public Object {
    DESCRIBED(RequirementChecker)
public:
    void Install(IRequirementChecker& checker, const std::vector<const ClassInfo*>& requirements);
    void Uninstall(IRequirementChecker& checker);

    bool Check(const IRequirement& requirement) const { return Ask(&requirement).value_or(false); }
    bool Check(const Requirements& requirements) const { return !Test(requirements); }

    /// The first one that does not hold, or null.
    const IRequirement* Test(const Requirements& requirements) const;

    std::any EvalCurrent(const IRequirement& requirement) const;
    std::any EvalTarget(const IRequirement& requirement) const;

private:
    std::optional<bool> Ask(const IRequirement* requirement) const;
    std::optional<bool> AskAll(const Requirements& requirements, bool decisive) const;
    template<class Function>
    auto Guard(const IRequirement& requirement, const char* what, const Function& function) const
        -> std::optional<decltype(function(std::declval<IRequirementChecker&>()))>;

    std::map<const ClassInfo*, IRequirementChecker*> _checkers;
    std::vector<IRequirementChecker*> _all;
};

/// A name for a segment of players, from its own threshold and that of the segment before: "DaysFromInstall_[1;5)".
/// The texts are part of statistics and never change.
struct SegmentCalculator {
    /// From the first condition with a value of each list; a list may be missing.
    static std::string Calculate(const Requirements* previous, const Requirements* current, const Requirements* next);
};

}  // namespace Core
