#pragma once

#include <fmt/format.h>

#include <concepts>
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "Core/Basics/Json/Polymorph.h"
#include "Core/Basics/Version.h"
#include "Core/Core.h"

namespace Core {

/// A condition that designers write for offers, adverts, events and tutorials. A list of conditions holds if all of
/// them hold.
class IRequirement : public Object {
    DESCRIBED(IRequirement)
public:
    /// Returns what the condition measures, for logs and names: "DaysFromInstall" for `RequirementDaysFromInstall`.
    virtual std::string ToString() const { return Parameter(); }
    std::string Parameter() const;

    /// Creates a placeholder for a condition of a type that this version does not know. It never holds, so that a list
    /// with it does not hold either.
    static std::shared_ptr<IRequirement> Unknown(const JsonTree& json);
};

/// The comparison, with the measured value on the left.
enum class Operator { Unreadable = -1, EQ, NE, LT, LE, GT, GE, MOD };

/// The JSON form of an `Operator`: "==", "!=", "<", "<=", ">", ">=" or "MOD". Any other text is an error in settings.
/// From a server it is read as `Unreadable`, for which no comparison holds.
struct OperatorForm {
    static JsonTree Write(Operator value, const JsonMode& mode);
    static void Read(const JsonTree& json, Operator& value, const JsonMode& mode);
};

template<class T> std::string ValueToText(const T& value) {
    if constexpr (std::is_same_v<T, bool>)
        return value ? "True" : "False";
    else if constexpr (std::is_enum_v<T>)
        return EnumToText(value);
    else if constexpr (std::is_same_v<T, Version>)
        return value.ToString();
    else
        return fmt::format("{}", value);
}

/// A condition with a value of any type.
class IRequirementT {
public:
    virtual ~IRequirementT() = default;
    virtual Operator GetOperator() const = 0;
    virtual std::string ValueText() const = 0;
};

/// A condition that compares a quantity, which the derived class defines, with a value. Without an `Operator`, it holds
/// if both are equal. Without a `Value`, the quantity is compared with 0, `false` or an empty text.
template<class T> class Requirement : public IRequirement, public IRequirementT {
    DESCRIBED_HERE(Requirement) {
        is.template A<IRequirement>();
        is.template Stored<&Requirement::_operator, OperatorForm>("Operator");
        is.template Stored<&Requirement::_value, ValueForm>("Value");
    }

public:
    Operator GetOperator() const override { return _operator; }
    const T& Value() const { return _value; }
    std::string ValueText() const final { return ValueToText(_value); }

private:
    using ValueForm = std::conditional_t<std::is_enum_v<T>, NumberForm<T>, JsonForm<T>>;

    Operator _operator = Operator::EQ;
    T _value{};
};

// ---- Comparisons; an operator that makes no sense for a type never holds ----

bool Compare(std::partial_ordering order, Operator comparison);
bool CompareUnordered(bool isEqual, Operator comparison);

/// `MOD` holds if the measured number is a multiple of the value.
template<std::integral T> bool Check(const Requirement<T>& requirement, std::type_identity_t<T> current) {
    if constexpr (!std::is_same_v<T, bool>) {
        const int64_t value = requirement.Value();
        if (requirement.GetOperator() == Operator::MOD)
            return value != 0 && (value == -1 || int64_t{current} % value == 0);
        return Compare(int64_t{current} <=> value, requirement.GetOperator());
    } else {
        return CompareUnordered(current == requirement.Value(), requirement.GetOperator());
    }
}
template<class T>
    requires(std::is_enum_v<T> || std::is_same_v<T, std::string>)
bool Check(const Requirement<T>& requirement, const std::type_identity_t<T>& current) {
    return CompareUnordered(current == requirement.Value(), requirement.GetOperator());
}

/// Compares to eight decimals.
bool Check(const Requirement<float>& requirement, float current);

/// Compares the value as a version. If it is not a valid one, the condition never holds.
bool Check(const Requirement<std::string>& requirement, const Version& current);

// ---- Logic ---------------------------------------------------------------------------------------------------------

using Requirements = std::vector<std::shared_ptr<IRequirement>>;

/// A condition that holds if all conditions in its list hold, so also if the list is empty. Without a list it cannot be
/// evaluated.
class RequirementAND final : public IRequirement {
    DESCRIBED(RequirementAND)
public:
    std::optional<Requirements> AND;
};
class RequirementOR final : public IRequirement {
    DESCRIBED(RequirementOR)
public:
    std::optional<Requirements> OR;
};
class RequirementNOT final : public IRequirement {
    DESCRIBED(RequirementNOT)
public:
    std::shared_ptr<IRequirement> NOT;
};
/// A condition that never holds, to switch a feature off.
class RequirementDISABLED final : public IRequirement {
    DESCRIBED(RequirementDISABLED)
};

// ---- Evaluation ----------------------------------------------------------------------------------------------------

/// Evaluates conditions with functions that services register. A condition that cannot be evaluated does not hold, and
/// neither does its negation.
class RequirementChecker final : public Object {
    DESCRIBED(RequirementChecker)
public:
    /// Registers the function that measures the quantity of a condition, for the whole run. The condition itself
    /// contains the operator and the value to compare with. Services register their functions when they are injected:
    ///
    ///     is.InjectedBy<&LevelConditions::AnswerConditions>();
    ///
    ///     checker->Answer<RequirementLevelCheck>([this](auto&) { return _levels->CurrentLevel(); });
    ///
    /// A service of a scene also passes itself as the owner, because its functions must not be called after its end:
    ///
    ///     checker->Answer<RequirementMovesLeft>([this](auto&) { return MovesLeft(); }, this);
    ///     void Dispose() override { _checker->Uninstall(*this); }
    template<class Condition, class Measure> void Answer(Measure measure, const Object* owner = nullptr) {
        const auto cast = [](const IRequirement& condition) -> const Condition& {
            return dynamic_cast<const Condition&>(condition);
        };
        _answers[&ClassOf<Condition>()] = {
            [=](const IRequirement& condition) { return Core::Check(cast(condition), measure(cast(condition))); },
            [=](const IRequirement& condition) { return ValueToText(measure(cast(condition))); },
            [=](const IRequirement& condition) { return cast(condition).ValueText(); }, owner};
    }

    /// Registers a function that decides a condition which has no value to compare with.
    template<class Condition, class Predicate> void AnswerPredicate(Predicate holds, const Object* owner = nullptr) {
        _answers[&ClassOf<Condition>()] = {
            [=](const IRequirement& condition) { return holds(dynamic_cast<const Condition&>(condition)); },
            {},
            {},
            owner};
    }

    /// Removes the functions that this owner has registered, unless others have replaced them since.
    void Uninstall(const Object& owner);

    bool Check(const IRequirement& requirement) const { return Evaluate(&requirement).value_or(false); }
    bool Check(const Requirements& requirements) const { return !Test(requirements); }

    /// Returns the first condition that does not hold, or null.
    const IRequirement* Test(const Requirements& requirements) const;

    /// `EvalCurrent` returns the measured value as text, `EvalTarget` the value that it is compared with. Both return
    /// an empty text if the condition cannot be evaluated.
    std::string EvalCurrent(const IRequirement& requirement) const;
    std::string EvalTarget(const IRequirement& requirement) const;

private:
    struct Answers {
        std::function<bool(const IRequirement&)> Check;
        std::function<std::string(const IRequirement&)> Current;
        std::function<std::string(const IRequirement&)> Target;
        const Object* Owner;
    };
    std::optional<bool> Evaluate(const IRequirement* requirement) const;
    std::optional<bool> EvaluateAll(const Requirements& requirements, bool decisive) const;
    template<class Result>
    std::optional<Result> CallAnswer(const IRequirement& requirement, const char* what,
                                     std::function<Result(const IRequirement&)> Answers::* answer) const;

    std::map<const ClassInfo*, Answers> _answers;
};

/// Builds the name of a segment of players from its own threshold and that of the previous segment:
/// "DaysFromInstall_[1;5)". These names are used in statistics and must never change.
struct SegmentCalculator {
    /// Uses the first condition with a value in each list. A list may be null.
    static std::string Calculate(const Requirements* previous, const Requirements* current, const Requirements* next);
};

}  // namespace Core
