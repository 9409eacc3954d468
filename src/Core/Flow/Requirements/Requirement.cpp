/*
 * Reads conditions from JSON, evaluates them as a tree and describes them as text. `Evaluate`
 * resolves AND, OR, NOT and DISABLED itself and passes other types through `CallAnswer` to the
 * function registered for their class. A result is true, false or nothing, where nothing means
 * that the condition can't be evaluated. Nothing survives NOT and undecided lists, and counts as
 * not fulfilled in `Test` and `EvalCurrent`. The segments at the end use no checker: they turn the
 * thresholds of neighbouring lists into an interval.
 */
#include "Core/Flow/Requirements/Requirement.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace Core {

/// A list that may be missing, which is different from an empty list.
struct ChildrenForm {
    static JsonTree Write(const std::optional<Requirements>& value, const JsonMode& mode) {
        return value ? PolymorphicList<IRequirement>::Write(*value, mode) : JsonTree();
    }
    static void Read(const JsonTree& json, std::optional<Requirements>& value, const JsonMode& mode) {
        // `emplace` makes the list present before it is filled, so an empty JSON list gives an AND
        // that holds, not one whose list is missing.
        PolymorphicList<IRequirement>::Read(json, value.emplace(), mode);
    }
};

/// A single condition. It is written with "$type". Designers may also write "__type", as in lists.
struct ChildForm {
    static JsonTree Write(const std::shared_ptr<IRequirement>& value, const JsonMode& mode) {
        return JsonForm<std::shared_ptr<IRequirement>>::Write(value, mode);
    }
    // Only an object with "__type" leaves the usual form. If its type is unknown, strict reading
    // throws, while lenient reading puts a placeholder there and goes on.
    static void Read(const JsonTree& json, std::shared_ptr<IRequirement>& value, const JsonMode& mode) {
        if (!json.is_object() || !json.contains("__type"))
            JsonForm<std::shared_ptr<IRequirement>>::Read(json, value, mode);
        else if (JsonPolymorph::ReadTag(json))
            PolymorphicValue<IRequirement>::Read(json, value, mode);
        else if (mode.rejectsUnknownMembers)
            Engine::Detail::ThrowUnexpected("a condition with a known \"__type\"", json);
        else
            value = IRequirement::Unknown(json);
    }
};

DESCRIBE(IRequirement) {}

/// A placeholder for a condition of an unknown type, which never holds.
class UnknownRequirement final : public IRequirement {
    DESCRIBED(UnknownRequirement)
public:
    explicit UnknownRequirement(std::string text) : _text(std::move(text)) {}
    std::string ToString() const override { return _text; }

private:
    std::string _text;
};
DESCRIBE(UnknownRequirement) { is.A<IRequirement>(); }

// No answer is registered for the placeholder's class, so evaluating it gives nothing. NOT around
// it therefore doesn't hold either.
std::shared_ptr<IRequirement> IRequirement::Unknown(const JsonTree& json) {
    Log::Error("[RequirementChecker] Unknown condition: {}", json.dump());
    return std::make_shared<UnknownRequirement>(json.value("__type", "Unknown"));
}

DESCRIBE(RequirementAND) {
    is.A<IRequirement>();
    is.Marked(Polymorph{});
    is.Stored<&RequirementAND::AND, ChildrenForm>("AND");
}
DESCRIBE(RequirementOR) {
    is.A<IRequirement>();
    is.Marked(Polymorph{});
    is.Stored<&RequirementOR::OR, ChildrenForm>("OR");
}
DESCRIBE(RequirementNOT) {
    is.A<IRequirement>();
    is.Marked(Polymorph{});
    is.Stored<&RequirementNOT::NOT, ChildForm>("NOT");
}
DESCRIBE(RequirementDISABLED) {
    is.A<IRequirement>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementChecker) { is.Marked(Service{}); }

// Cuts 11 characters, the length of "Requirement", without comparing them: "RequirementAND" gives
// "AND". `min` is needed because `substr` throws if the start lies beyond the end; shorter names
// give an empty text.
std::string IRequirement::Parameter() const {
    constexpr size_t Prefix = std::string_view("Requirement").size();
    return std::string(ClassName().substr(std::min(Prefix, ClassName().size())));
}

// ---- Comparisons ---------------------------------------------------------------------------------------------------

namespace {

// The position of a text is the number of its `Operator`, and `OperatorForm` casts both ways: "<="
// is number 3. Reordering one side alone changes the meaning of stored conditions.
constexpr std::array<std::string_view, 7> Texts{"==", "!=", "<", "<=", ">", ">=", "MOD"};

}  // namespace

JsonTree OperatorForm::Write(Operator value, const JsonMode&) {
    return value == Operator::Unreadable ? "Unreadable" : std::string(Texts.at(static_cast<size_t>(value)));
}

void OperatorForm::Read(const JsonTree& json, Operator& value, const JsonMode& mode) {
    const auto text = std::ranges::find_if(Texts, [&](std::string_view candidate) { return json == candidate; });
    if (text == Texts.end() && mode.rejectsUnknownMembers)
        Engine::Detail::ThrowUnexpected("==, !=, <, <=, >, >= or MOD", json);
    // Lenient reading keeps the failure as `Unreadable`, which `Evaluate` reports later.
    value = text == Texts.end() ? Operator::Unreadable : static_cast<Operator>(text - Texts.begin());
}

// An unordered pair fulfils only NE. MOD is no order and ends in the default, so callers must
// handle it before.
bool Compare(std::partial_ordering order, Operator comparison) {
    switch (comparison) {
        case Operator::EQ: return order == 0;
        case Operator::NE: return order != 0;
        case Operator::LT: return order < 0;
        case Operator::LE: return order <= 0;
        case Operator::GT: return order > 0;
        case Operator::GE: return order >= 0;
        default: return false;
    }
}

bool CompareUnordered(bool isEqual, Operator comparison) {
    return comparison == Operator::EQ ? isEqual : comparison == Operator::NE && !isEqual;
}

bool Check(const Requirement<float>& requirement, float current) {
    static constexpr float Precision = 1e8f, Max = 9e18f;
    // Compares in steps of 1e-8, so 0.5 becomes 50000000. The clamp keeps infinity and large
    // values within `int64_t`; amounts from about 9e10 upwards all count as equal.
    const auto scale = [](float value) { return static_cast<int64_t>(std::clamp(value * Precision, -Max, Max)); };
    // `clamp` lets NaN through, and converting it to an integer is undefined.
    if (std::isnan(current) || std::isnan(requirement.Value())) return false;
    const int64_t value = scale(requirement.Value());
    // Holds for multiples: 9 MOD 3 gives 900000000 % 300000000 == 0. Zero is excluded first,
    // because the remainder would divide by it.
    if (requirement.GetOperator() == Operator::MOD) return value != 0 && scale(current) % value == 0;
    return Compare(scale(current) <=> value, requirement.GetOperator());
}

bool Check(const Requirement<std::string>& requirement, const Version& current) {
    try {
        // A required text that `Version` rejects makes the check false for every operator, even
        // NE.
        return Compare(current <=> Version(requirement.Value()), requirement.GetOperator());
    } catch (const std::invalid_argument&) { return false; }
}

// ---- Evaluation ----------------------------------------------------------------------------------------------------

namespace {

void LogFailure(const IRequirement& requirement, const char* what, std::string_view reason) {
    Log::Error("[RequirementChecker] {} {} failed: {}", requirement.ToString(), what, reason);
}

/// Whether an AND or OR condition has no list, and so cannot be evaluated. Logs an error in this case.
bool HasNoList(const IRequirement& requirement, const char* what) {
    const auto* all = dynamic_cast<const RequirementAND*>(&requirement);
    const auto* any = dynamic_cast<const RequirementOR*>(&requirement);
    const bool lacks = (all && !all->AND) || (any && !any->OR);
    if (lacks) LogFailure(requirement, what, "its list of conditions is missing");
    return lacks;
}

}  // namespace

// Answers may capture their owner, as that of `GameStateConditions` does, so they must be removed
// before it is destroyed.
void RequirementChecker::Uninstall(const Object& owner) {
    std::erase_if(_answers, [&](const auto& entry) { return entry.second.Owner == &owner; });
}

// `answer` selects which function of the entry is called. The lookup uses the exact class, so an
// answer for a base class doesn't serve derived ones. A missing entry or a standard exception is
// logged and gives nothing.
template<class Result>
std::optional<Result> RequirementChecker::CallAnswer(
    const IRequirement& requirement, const char* what,
    std::function<Result(const IRequirement&)> Answers::* answer) const {
    std::string reason = "Checker not found!";
    try {
        const auto entry = _answers.find(&requirement.GetClass());
        if (entry != _answers.end()) {
            const auto& function = entry->second.*answer;
            // A function that was not supplied gives false or an empty text without a log. Unlike
            // nothing, this false becomes true under NOT.
            return function ? function(requirement) : Result();
        }
    } catch (const std::exception& error) { reason = error.what(); }
    LogFailure(requirement, what, reason);
    return {};
}

/// Returns whether the condition holds, or nothing if it cannot be evaluated. Null counts as a condition that holds.
std::optional<bool> RequirementChecker::Evaluate(const IRequirement* requirement) const {
    if (!requirement) return true;
    // Must precede the next two lines, which dereference the lists.
    if (HasNoList(*requirement, "check")) return {};
    if (const auto* all = dynamic_cast<const RequirementAND*>(requirement)) return EvaluateAll(*all->AND, false);
    if (const auto* any = dynamic_cast<const RequirementOR*>(requirement)) return EvaluateAll(*any->OR, true);
    if (dynamic_cast<const RequirementDISABLED*>(requirement)) return false;
    if (const auto* opposite = dynamic_cast<const RequirementNOT*>(requirement)) {
        const std::optional<bool> answer = Evaluate(opposite->NOT.get());
        // Nothing stays nothing, so that NOT can't turn a failed evaluation into a condition that
        // holds.
        return answer ? !*answer : answer;
    }
    const auto* valued = dynamic_cast<const IRequirementT*>(requirement);
    // Caught before the comparison, which would answer a plain false that NOT could turn into
    // true.
    if (valued && valued->GetOperator() == Operator::Unreadable) {
        LogFailure(*requirement, "check", "its operator can't be read");
        return {};
    }
    return CallAnswer(*requirement, "check", &Answers::Check);
}

/// Evaluates conditions until one has the result `decisive`, and returns that. If there is none, returns the opposite,
/// or nothing if a condition cannot be evaluated.
std::optional<bool> RequirementChecker::EvaluateAll(const Requirements& requirements, bool decisive) const {
    std::optional<bool> result = !decisive;
    for (const auto& requirement : requirements) {
        const std::optional<bool> answer = Evaluate(requirement.get());
        if (answer == decisive) return decisive;
        // Goes on, because a later condition may still decide. For AND, the answers true, nothing,
        // false give false, but true, nothing, true give nothing. An empty list leaves AND true
        // and OR false.
        if (!answer) result = {};
    }
    return result;
}

// Returns the first condition that is false or can't be evaluated; the list still owns it. Null
// entries hold, so a null result means that all conditions hold.
const IRequirement* RequirementChecker::Test(const Requirements& requirements) const {
    const auto failed = std::ranges::find_if(
        requirements, [this](const auto& requirement) { return !Evaluate(requirement.get()).value_or(false); });
    return failed == requirements.end() ? nullptr : failed->get();
}

// Pairs with `EvalTarget` to show progress: an AND with two of three conditions fulfilled gives
// "2" against "3". Unlike `Evaluate`, it doesn't stop at the first false one. Null children count
// on both sides.
std::string RequirementChecker::EvalCurrent(const IRequirement& requirement) const {
    if (HasNoList(requirement, "eval current")) return {};
    if (const auto* all = dynamic_cast<const RequirementAND*>(&requirement)) {
        return std::to_string(std::ranges::count_if(
            *all->AND, [this](const auto& child) { return Evaluate(child.get()).value_or(false); }));
    }
    if (dynamic_cast<const RequirementDISABLED*>(&requirement)) return ValueToText(false);
    if (dynamic_cast<const RequirementOR*>(&requirement) || dynamic_cast<const RequirementNOT*>(&requirement))
        return std::to_string(static_cast<int>(Check(requirement)));
    return CallAnswer(requirement, "eval current", &Answers::Current).value_or("");
}

std::string RequirementChecker::EvalTarget(const IRequirement& requirement) const {
    if (HasNoList(requirement, "eval target")) return {};
    if (const auto* all = dynamic_cast<const RequirementAND*>(&requirement)) return std::to_string(all->AND->size());
    if (dynamic_cast<const RequirementDISABLED*>(&requirement)) return ValueToText(false);
    if (dynamic_cast<const RequirementOR*>(&requirement) || dynamic_cast<const RequirementNOT*>(&requirement))
        return "1";
    return CallAnswer(requirement, "eval target", &Answers::Target).value_or("");
}

// ---- Segments ------------------------------------------------------------------------------------------------------

namespace {

/// The condition with a value that separates a segment from the next one. The default is used for a missing condition.
struct Threshold {
    std::string Name;
    Operator Comparison = Operator::Unreadable;
    std::string Value = "Infinity";

    bool IncludesValue() const {
        return Comparison == Operator::EQ || Comparison == Operator::LE || Comparison == Operator::GE;
    }
};

/// Returns the first condition with a value in a list, which may be null.
std::optional<Threshold> FindThreshold(const Requirements* list) {
    if (!list) return {};
    for (const auto& requirement : *list) {
        // Looks only at the list itself, not inside a nested AND or OR. Null entries fail the cast
        // and are skipped.
        if (const auto* valued = dynamic_cast<const IRequirementT*>(requirement.get()))
            return Threshold{requirement->ToString(), valued->GetOperator(), valued->ValueText()};
    }
    return {};
}

/// Returns the values from the previous threshold to the segment's own one, the lower end first. A value that the
/// previous threshold includes belongs to the previous segment, and so not to this one.
std::string FormatInterval(const Threshold& previous, const Threshold& own, bool isDescending) {
    if (own.Comparison == Operator::EQ) return fmt::format("[{0};{0}]", own.Value);
    if (own.Comparison == Operator::NE) return fmt::format("]{0};{0}[", own.Value);
    // Descending thresholds put the own value at the lower end: >= 20 followed by >= 10 gives
    // "[10;20)". Ascending, <= 10 followed by <= 20 gives "(10;20]".
    if (isDescending) {
        return fmt::format("{}{};{}{}", own.IncludesValue() ? "[" : "(", own.Value, previous.Value,
                           previous.IncludesValue() ? ")" : "]");
    }
    return fmt::format("{}{};{}{}", previous.IncludesValue() ? "(" : "[", previous.Value, own.Value,
                       own.IncludesValue() ? "]" : ")");
}

}  // namespace

std::string SegmentCalculator::Calculate(const Requirements* previousList, const Requirements* currentList,
                                         const Requirements* nextList) {
    if (!previousList && !nextList) return "None";
    const auto previous = FindThreshold(previousList), current = FindThreshold(currentList);
    // The last segment often has no threshold of its own, so a neighbour supplies the direction:
    // after <= 10 comes "(10;Infinity)".
    const auto known = current ? current : previous ? previous : FindThreshold(nextList);
    if (!known) return "None";
    const bool isDescending = known->Comparison == Operator::GT || known->Comparison == Operator::GE;
    // If only the next list has a threshold, its name is left out and the result starts with "_".
    const std::string name = current || previous ? known->Name : "";
    return name + "_" + FormatInterval(previous.value_or(Threshold()), current.value_or(Threshold()), isDescending);
}

}  // namespace Core
