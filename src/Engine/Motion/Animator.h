#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "Engine/Loop/Loop.h"
#include "Engine/Motion/AnimationEvents.h"
#include "Engine/Motion/AnimatorController.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// Animates its object and the objects below it, using the states of a controller. Code sets parameters, which decide
/// the state. An `IAnimationEventListener` on the same object is notified of the events of the clips.
///
/// When a state ends, all properties that the next one does not animate return to their original values.
class Animator final : public Component {
    DESCRIBED(Animator)
public:
    float Speed = 1;

    const std::shared_ptr<const AnimatorController>& Controller() const { return _controller; }
    void SetController(std::shared_ptr<const AnimatorController> controller);

    // ---- Parameters, by name. Unknown ones log a warning, and read as zero. ----

    void SetTrigger(std::string_view name);  ///< stays set until a transition uses it
    void SetTrigger(uint32_t hash);
    void ResetTrigger(std::string_view name);
    void SetBool(std::string_view name, bool value);
    void SetInteger(std::string_view name, int value);
    void SetFloat(std::string_view name, float value);
    bool GetBool(std::string_view name) const;  ///< also for triggers
    int GetInteger(std::string_view name) const;

    /// Returns the hash of a parameter name, for constants.
    static constexpr uint32_t Hash(std::string_view name) {
        uint32_t hash = 2166136261u;
        for (const char letter : name) hash = (hash ^ static_cast<unsigned char>(letter)) * 16777619u;
        return hash;
    }

    // ---- The state ----

    /// Immediately enters a state, at its start. The only layer is 0.
    void Play(std::string_view state, int layer = 0);

    const std::string& StateName() const;  ///< empty before the first frame
    float StateLength() const;             ///< in seconds, at the state's speed
    float NormalizedTime() const;          ///< 1 when the clip has been played once, 2 when twice

    /// Immediately advances by this many seconds. With 0, only follows transitions and applies the state.
    void Evaluate(float seconds);

    /// Restores all properties, and restarts with the first state and the controller's initial parameters.
    void Rebind();

    void OnCreated() override { SetController(_controller); }
    void OnEnabled() override;
    void OnDisabled() override { _everyFrame.Release(); }

private:
    using Value = std::variant<float, Vector2, Colour, bool, std::shared_ptr<const Sprite>>;

    /// A property of the controller, bound to an object below the animator or to a member of its components.
    struct BoundProperty {
        enum Kind { Unknown, X, Y, Angle, ScaleX, ScaleY, Active, Alpha, Member };
        Kind kind = Unknown;
        Link<Object> owner;
        void* address = nullptr;  // of a `Transform`, or of the member itself
        Value original;           // restored in states that do not animate it
        bool isAnimated = false;
        bool isInState = false;  // whether the current state animates it

        void Read(Value& value) const;
        void Write(const Value& value) const;
    };

    void Bind(BoundProperty& bound, const AnimatorController::Property& property) const;
    void SelectProperties(const AnimatorState& state);
    void ApplyState();

    float* Find(std::string_view name);
    float Get(std::string_view name) const;
    const AnimatorState* State() const;
    float StateSpeed() const;
    bool Holds(const AnimatorTransition& transition) const;
    bool FollowTransitions();
    void Enter(int state);

    std::shared_ptr<const AnimatorController> _controller;
    std::vector<float> _parameters;
    std::vector<BoundProperty> _properties;  // one for each property of the controller
    int _state = -1;
    long _entries = 0;  // counts entered states, to detect that a callback has changed the state
    long _entryFrame = -1;
    bool _isSettled = false;  // the clip is over, and its end has been applied
    Playhead _playhead;
    Handle _everyFrame;
};

}  // namespace Engine
