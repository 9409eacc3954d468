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

/// Reacts when an animator enters or leaves a state. All animators with the same controller share one instance.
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

/// Leads to another state if all its conditions hold.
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

/// A clip, and the transitions to the states that may follow.
struct AnimatorState {
    using Pictures = Keyframes<std::shared_ptr<const Sprite>>;
    using Values = std::variant<Curve, Keyframes<Vector2>, Keyframes<Colour>, Keyframes<bool>, Pictures>;
    struct Channel {
        size_t property = 0;  // index in `AnimatorController::properties`
        Values values;
    };
    std::string name;
    Clip clip;
    std::vector<Channel> channels;
    float speed = 1;
    int speedParameter = -1;  // index of a parameter that multiplies the speed, or -1
    std::vector<AnimatorTransition> transitions;
    std::vector<std::shared_ptr<const StateBehaviour>> behaviours;
};

/// The states of an animator, each with a clip, and the transitions between them. The first state is the initial one.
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
/// - A state contains its clip in the format of `Clip`. Parts are paths below the animator ("Panel/Title"); "" is the
///   animator's own object.
/// - "x", "y" and "angle" are added to the original values, with y up and angles counterclockwise. "scaleX", "scaleY"
///   and "alpha" are factors. "active" activates or deactivates the object. Any other property is a member of a
///   component: "colour", "sprite". The class is only needed if several components have that member:
///   "Image.FillAmount".
/// - "when" maps conditions to the state that follows. The first one that holds decides. A condition is a trigger, a
///   bool, a negation with "!" or a comparison; "&" joins several. "time" is the number of times that the clip has been
///   played: "time >= 0.5". "next" is the state that follows when the clip is over. The "when" of the controller
///   applies in every state, after the state's own.
/// - "speed" is a number or a float parameter. "behaviours" are written like components: { "Name": { members } }.
class AnimatorController final : public DataAsset {
    DESCRIBED(AnimatorController)
public:
    /// A property that clips animate.
    struct Property {
        std::string part;
        std::string name;
        size_t type = 0;  // index of the type in `AnimatorState::Values`
        bool operator==(const Property&) const = default;
    };

    std::vector<AnimatorParameter> parameters;
    std::vector<AnimatorState> states;
    std::vector<AnimatorTransition> transitions;  // from any state
    std::vector<Property> properties;             // animated by any clip, without duplicates

    int FindState(std::string_view name) const;  ///< -1 if there is none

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
