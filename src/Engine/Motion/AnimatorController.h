#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "Engine/Assets/Assets.h"
#include "Engine/Graphics/Sprite.h"
#include "Engine/Motion/Clip.h"

namespace Engine {

class Animator;
struct AnimatorState;

/// Something to do when an animator enters or leaves a state. All animators of a controller share it.
class StateBehaviour : public Object {
    DESCRIBED(StateBehaviour)
public:
    virtual void OnEnter(Animator&, const AnimatorState&) const {}
    virtual void OnExit(Animator&, const AnimatorState&) const {}
};

struct AnimatorParameter {
    enum class Kind { Bool, Trigger, Integer, Float };
    std::string name;
    Kind kind = Kind::Bool;
    float value = 0;
};

/// Leads to another state when all its conditions hold.
struct AnimatorTransition {
    struct Condition {
        static constexpr int Time = -1;
        int parameter = Time;
        bool (*holds)(float value, float limit) = nullptr;
        float limit = 0;
    };
    int target = 0;
    std::vector<Condition> conditions;
};

/// A clip that plays, and where to go from it.
struct AnimatorState {
    using Pictures = Keyframes<std::shared_ptr<const Sprite>>;
    using Values = std::variant<Curve, Keyframes<Vector2>, Keyframes<Colour>, Keyframes<bool>, Pictures>;
    struct Move {
        size_t property = 0;
        Values values;
    };
    std::string name;
    Clip clip;
    std::vector<Move> moves;
    float speed = 1;
    int speedParameter = -1;  // multiplies it
    std::vector<AnimatorTransition> transitions;
    std::vector<std::shared_ptr<const StateBehaviour>> behaviours;
};

/// What an animator does: states, each with a clip, and what leads from one to the next. It begins with the first one.
///
///     {
///       "$type": "AnimatorController",
///       "parameters": { "open": "trigger", "IsFull": false, "Count": 3, "Pace": 1.0 },
///       "states": {
///         "Idle": { "loop": true, "parts": { "Lid": { "angle": [[0, 0], [1, 2], [2, 0]] } } },
///         "Open": { "parts": { "": { "scale": [[0, 1], [0.2, 1.2, "out"], [0.4, 1]] } },
///                   "events": [[0.4, "end_open"]], "next": "Idle" },
///         "Full": { "when": { "!IsFull": "Idle" }, "speed": "Pace" }
///       },
///       "when": { "open": "Open", "IsFull & Count >= 3": "Full" }
///     }
///
/// - A state holds its clip, written as `Clip` says. Parts are paths beneath the animator ("Panel/Title"); "" is its
///   own object.
/// - "x", "y" and "angle" are added to where the object was, with y up and angles counterclockwise; "scaleX", "scaleY"
///   and "alpha" are factors; "active" switches it. Anything else is a member of a component, which needs its name only
///   where several have one: "colour", "sprite", "Image.FillAmount".
/// - "when" tells by conditions which state follows; the first that holds decides. A condition is a trigger or a bool,
///   one with "!" before it, or a comparison. "time" tells how often the clip has been played: "time >= 0.5". "next"
///   follows when the clip is over. The controller's own "when" counts in every state, after the state's own.
/// - "speed" is a number or a float parameter. "behaviours" are written like components: { "Name": { members } }.
class AnimatorController final : public DataAsset {
    DESCRIBED(AnimatorController)
public:
    /// One thing that clips move.
    struct Property {
        std::string part;
        std::string name;
        size_t type = 0;  // of its values
        bool operator==(const Property&) const = default;
    };

    std::vector<AnimatorParameter> parameters;
    std::vector<AnimatorState> states;
    std::vector<AnimatorTransition> transitions;  // from any state
    std::vector<Property> properties;             // of all clips, each once

    int FindState(std::string_view name) const;  ///< or -1

    void OnLoaded() override;

private:
    int FindParameter(std::string_view name) const;
    AnimatorTransition::Condition ReadCondition(std::string_view text) const;
    void ReadTransitions(const JsonTree& when, std::vector<AnimatorTransition>& transitions) const;
    void ReadState(AnimatorState& state, const JsonTree& json);

    JsonTree _parameters;
    JsonTree _states;
    JsonTree _when;
};

}  // namespace Engine
