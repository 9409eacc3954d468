#pragma once

#include <any>
#include <map>
#include <vector>

#include "Core/Json/Polymorph.h"

namespace Core {

/// One condition of those that designers write for offers, adverts, events and tutorials. A list of them holds when
/// every one does.
class IRequirement : public Object {
    DESCRIBED(IRequirement)
};

/// The measured value stands on the left.
enum class Operator { Unreadable = -1, EQ, NE, LT, LE, GT, GE, MOD };

/// "==", "!=", "<", "<=", ">", ">=" or "MOD". Anything else is read as `Unreadable`, which no comparison accepts.
struct OperatorForm {
    static JsonTree Write(Operator value, const JsonMode& mode);
    static void Read(const JsonTree& json, Operator& value, const JsonMode& mode);
};

/// A measured quantity, named by the class, against a value.
template<class T>
class Requirement : public IRequirement {
    DESCRIBED_HERE(Requirement) {
        is.template A<IRequirement>();
        is.template Stored<&Requirement::_operator, OperatorForm>("Operator");
        is.template Stored<&Requirement::_value>("Value");
    }

public:
    Operator GetOperator() const { return _operator; }
    const T& Value() const { return _value; }

private:
    Operator _operator = Operator::EQ;
    T _value{};
};

bool Check(const Requirement<bool>& requirement, bool current);
bool Check(const Requirement<int>& requirement, int current);  ///< `MOD` holds for multiples of the value

/// Answers the conditions of one module. Every class that implements it is made at the start, and installs itself.
class IRequirementChecker {
public:
    virtual ~IRequirementChecker() = default;
    virtual std::any EvalCurrent(const IRequirement& requirement) const = 0;  ///< what is measured now
    virtual std::any EvalTarget(const IRequirement& requirement) const = 0;
    virtual bool Check(const IRequirement& requirement) const = 0;
};

/// Asks the right checker. What nobody can answer does not hold.
class RequirementChecker final : public Object {
    DESCRIBED(RequirementChecker)
public:
    void Install(IRequirementChecker& checker, const std::vector<const ClassInfo*>& requirements);
    bool Check(const IRequirement& requirement) const;

private:
    std::map<const ClassInfo*, IRequirementChecker*> _checkers;
    std::vector<IRequirementChecker*> _all;
};

}  // namespace Core
