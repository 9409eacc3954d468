#pragma once

#include <fmt/format.h>

#include <concepts>
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "Core/Basics/Device/Version.h"
#include "Core/Basics/Json/Polymorph.h"
#include "Core/Core.h"

namespace Core {

/// One condition of those that designers write for offers, adverts, events and tutorials. A list of them holds when
/// every one does.
class IRequirement : public Object {
    DESCRIBED(IRequirement)
public:
    /// What it measures, for logs and names: that of `RequirementDaysFromInstall` is "DaysFromInstall".
    virtual std::string ToString() const { return Parameter(); }
    std::string Parameter() const;

    /// Stands in a list for one that this version doesn't know, so that the list never holds.
    static std::shared_ptr<IRequirement> Unknown(const JsonTree& json);
};

/// The measured value stands on the left.
enum class Operator { Unreadable = -1, EQ, NE, LT, LE, GT, GE, MOD };

/// "==", "!=", "<", "<=", ">", ">=" or "MOD". Anything else is an error in settings; what a server says is then read as
/// `Unreadable`, which no comparison accepts.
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

// ---- How values are compared; an operator that makes no sense for them does not hold ----

bool Compare(std::partial_ordering current, Operator how);
bool CompareUnordered(bool isEqual, Operator how);

/// `MOD` holds for multiples of the value.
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

/// To eight places after the point.
bool Check(const Requirement<float>& requirement, float current);

/// The value is read as a version; one that is none never holds.
bool Check(const Requirement<std::string>& requirement, const Version& current);

// ---- Logic ---------------------------------------------------------------------------------------------------------

using Requirements = std::vector<std::shared_ptr<IRequirement>>;

/// An empty list holds; without any list, nobody can answer it.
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
/// Switches a feature off.
class RequirementDISABLED final : public IRequirement {
    DESCRIBED(RequirementDISABLED)
};

// ---- Answers -------------------------------------------------------------------------------------------------------

/// Knows what conditions measure. What nobody can answer does not hold, and neither does its opposite.
class RequirementChecker final : public Object {
    DESCRIBED(RequirementChecker)
public:
    /// Says once for the whole run what a condition measures; how that is compared stands in the condition itself. A
    /// service does it when it is injected:
    ///
    ///     is.InjectedBy<&LevelsManager::AnswerConditions>();
    ///
    ///     checker->Answer<RequirementLevelCheck>([this](auto&) { return CurrentLevel(); });
    ///
    /// A service of a scene names itself as well, since nobody may ask it after its end:
    ///
    ///     checker->Answer<RequirementMovesLeft>([this](auto&) { return MovesLeft(); }, this);
    ///     void Dispose() override { _checker->Uninstall(*this); }
    template<class Condition, class Measure> void Answer(Measure measure, const Object* owner = nullptr) {
        const auto own = [](const IRequirement& one) -> const Condition& {
            return dynamic_cast<const Condition&>(one);
        };
        _answers[&ClassOf<Condition>()] = {
            [=](const IRequirement& one) { return Core::Check(own(one), measure(own(one))); },
            [=](const IRequirement& one) { return ValueToText(measure(own(one))); },
            [=](const IRequirement& one) { return own(one).ValueText(); }, owner};
    }

    /// For a condition that has no value to compare with: it holds or it doesn't.
    template<class Condition, class Predicate> void AnswerYesOrNo(Predicate holds, const Object* owner = nullptr) {
        _answers[&ClassOf<Condition>()] = {
            [=](const IRequirement& one) { return holds(dynamic_cast<const Condition&>(one)); }, {}, {}, owner};
    }

    /// Forgets what this one answers. What others have answered since then stays.
    void Uninstall(const Object& owner);

    bool Check(const IRequirement& requirement) const { return Ask(&requirement).value_or(false); }
    bool Check(const Requirements& requirements) const { return !Test(requirements); }

    /// The first one that does not hold, or null.
    const IRequirement* Test(const Requirements& requirements) const;

    /// What is measured now, and what it is compared with, as texts; empty when there is no answer.
    std::string EvalCurrent(const IRequirement& requirement) const;
    std::string EvalTarget(const IRequirement& requirement) const;

private:
    struct Answers {
        std::function<bool(const IRequirement&)> check;
        std::function<std::string(const IRequirement&)> current;
        std::function<std::string(const IRequirement&)> target;
        const Object* owner;
    };
    std::optional<bool> Ask(const IRequirement* requirement) const;
    std::optional<bool> AskAll(const Requirements& requirements, bool decisive) const;
    template<class Result>
    std::optional<Result> Guard(const IRequirement& requirement, const char* what,
                                std::function<Result(const IRequirement&)> Answers::* answer) const;

    std::map<const ClassInfo*, Answers> _answers;
};

/// A name for a segment of players, from its own threshold and that of the segment before: "DaysFromInstall_[1;5)".
/// The texts are part of statistics and never change.
struct SegmentCalculator {
    /// From the first condition with a value of each list; a list may be missing.
    static std::string Calculate(const Requirements* previous, const Requirements* current, const Requirements* next);
};

}  // namespace Core
