#pragma once

#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "Engine/Assets/Assets.h"
#include "Engine/Motion/Clip.h"
#include "Engine/Scene/Component.h"

namespace Engine {

struct AnimationCondition {
    std::string parameter;
    std::string is = "==";  ///< or "!=", ">", "<"; nothing but the name for a trigger
    float value = 1;
};

struct AnimationTransition {
    DESCRIBED_STRUCT(AnimationTransition)
    std::string To;
    std::map<std::string, JsonTree> When;  ///< {"open": true} or {"speed": [">", 2]}; all must hold
    std::optional<float> ExitTime;         ///< not before the clip has run so many times
    std::vector<AnimationCondition> conditions;
};

struct AnimationState {
    DESCRIBED_STRUCT(AnimationState)
    std::string Clip;        ///< none holds everything at rest
    float Speed = 1;
    std::string EnterEvent;  ///< told to an `IAnimationStateHandler`
    std::string ExitEvent;
    std::vector<AnimationTransition> Transitions;
};

/// What an animator can do: parameters, clips, and states that parameters lead to.
///
///     {
///       "$type": "AnimatorController",
///       "Parameters": { "tap": "trigger", "Fill": false, "speed": 1.0 },
///       "Clips": { "tap": { "length": 0.2, "events": [[0.2, "end_tap"]], "parts": { "Pivot": { "scale": [[0, 1], [0.1, 0.9], [0.2, 1]] } } } },
///       "States": { "Idle": {}, "Tap": { "Clip": "tap", "Transitions": [{ "To": "Idle", "ExitTime": 1 }] } },
///       "FromAny": [{ "To": "Tap", "When": { "tap": true } }]
///     }
///
/// Parts are paths below the animator ("" is its own object). Their properties are `x`, `y` and `angle`, added to where
/// the object rests; `scale`, `scaleX`, `scaleY` and `alpha`, factors of what it has at rest; `colour`, `sprite`,
/// `active`; and members of components, like `Image.FillAmount`. What a state does not move goes back to rest.
class AnimatorController final : public DataAsset {
    DESCRIBED(AnimatorController)
public:
    std::map<std::string, JsonTree> Parameters;
    std::map<std::string, Clip> Clips;
    std::map<std::string, AnimationState> States;
    std::vector<AnimationTransition> FromAny;
    std::string Default;  ///< the first state; "Idle" when nothing is said

    void OnLoaded() override;
};

/// Gets the events that clips raise, on the animator's own object.
class IAnimationEventHandler {
public:
    virtual ~IAnimationEventHandler() = default;
    virtual void OnAnimationEvent(const std::string& event) = 0;
};
class IAnimationStateHandler {
public:
    virtual ~IAnimationStateHandler() = default;
    virtual void OnAnimationEnterState(const std::string& event) = 0;
    virtual void OnAnimationExitState(const std::string& event) = 0;
};

/// Plays the clips of a controller on its object and what is beneath it.
class Animator final : public Component {
    DESCRIBED(Animator)
public:
    std::shared_ptr<const AnimatorController> Controller;
    float Speed = 1;
    bool IsUnscaled = false;

    void SetTrigger(std::string_view name) { Set(name, true); }
    void ResetTrigger(std::string_view name) { Set(name, false); }
    void SetBool(std::string_view name, bool value) { Set(name, value); }
    void SetInteger(std::string_view name, int value) { Set(name, value); }
    void SetFloat(std::string_view name, float value) { Set(name, value); }
    bool GetBool(std::string_view name) const { return Get(name) != 0; }
    int GetInteger(std::string_view name) const { return static_cast<int>(Get(name)); }
    float GetFloat(std::string_view name) const { return Get(name); }
    bool HasParameter(std::string_view name) const { return _parameters.contains(name); }
    bool HasState(std::string_view name) const { return Controller && Controller->States.contains(std::string(name)); }

    /// Begins a state at a part of its length.
    void Play(std::string_view state, float normalizedTime = 0);

    /// Goes on by so many seconds now; with 0 it only shows what it has been told.
    void Evaluate(float seconds);

    /// Takes what it sees now as the rest that everything returns to, and begins anew.
    void Rebind();

    const std::string& State() const { return _state; }
    float StateLength() const;     ///< in seconds at its speed
    float NormalizedTime() const;  ///< 1.5 is in the middle of the second round

    void OnCreated() override { Rebind(); }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Property;
    void Set(std::string_view name, float value);
    float Get(std::string_view name) const;
    const AnimationState* CurrentState() const;
    const Clip* CurrentClip() const;
    bool Holds(const AnimationTransition& transition);
    void Enter(const std::string& state, float time);
    void Show();

    std::map<std::string, float, std::less<>> _parameters;
    std::vector<std::shared_ptr<Property>> _properties;
    std::vector<std::pair<std::shared_ptr<Property>, const Track*>> _moving;
    std::string _state;
    float _time = 0;
    Handle _everyFrame;
};

}  // namespace Engine
