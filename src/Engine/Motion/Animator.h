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

/// Moves what is beneath it by the states of a controller. Code sets parameters; they decide which state plays. An
/// `IAnimationEventListener` on the same object hears the events of the clips.
///
/// A clip leaves everything as it found it: what the next state doesn't move goes back to where it was.
class Animator final : public Component {
    DESCRIBED(Animator)
public:
    float Speed = 1;

    const std::shared_ptr<const AnimatorController>& Controller() const { return _controller; }
    void SetController(std::shared_ptr<const AnimatorController> controller);

    // ---- Parameters, by name. An unknown one is a warning, and reads as zero. ----

    void SetTrigger(std::string_view name);  ///< stays set until a transition has used it
    void SetTrigger(uint32_t hash);
    void ResetTrigger(std::string_view name);
    void SetBool(std::string_view name, bool value);
    void SetInteger(std::string_view name, int value);
    void SetFloat(std::string_view name, float value);
    bool GetBool(std::string_view name) const;  ///< also of triggers
    int GetInteger(std::string_view name) const;
    float GetFloat(std::string_view name) const;

    /// A name as a number, for constants.
    static constexpr uint32_t Hash(std::string_view name) {
        uint32_t hash = 2166136261u;
        for (const char letter : name) hash = (hash ^ static_cast<unsigned char>(letter)) * 16777619u;
        return hash;
    }

    // ---- The state ----

    /// Enters a state at its start, now. There is one layer, 0.
    void Play(std::string_view state, int layer = 0);

    const std::string& StateName() const;  ///< empty before the first frame
    float StateLength() const;             ///< seconds, at the state's speed
    float NormalizedTime() const;          ///< 1 when the clip has been played once, 2 when twice

    /// Goes on by so many seconds now. With 0 it follows the parameters and shows its state at once.
    void Evaluate(float seconds);

    /// Puts everything back, and begins anew with the first state and the controller's own parameters.
    void Rebind();

    void OnCreated() override { SetController(_controller); }
    void OnEnabled() override;
    void OnDisabled() override { _everyFrame.Release(); }

private:
    using Value = std::variant<float, Vector2, Colour, bool, std::shared_ptr<const Sprite>>;

    /// One property of a thing beneath, which clips hold while they move it.
    struct Held {
        enum Kind { Unknown, X, Y, Angle, ScaleX, ScaleY, Active, Alpha, Member };
        Kind kind = Unknown;
        Link<Object> owner;
        void* place = nullptr;  // a transform, or the member itself
        Value rest;
        bool isHeld = false;
        bool isWanted = false;

        void Read(Value& value) const;
        void Write(const Value& value) const;
    };

    void Bind(Held& held, const AnimatorController::Property& property) const;
    void Hold(const AnimatorState& state);
    void Show();

    float* Find(std::string_view name);
    float Get(std::string_view name) const;
    const AnimatorState* State() const;
    float StateSpeed() const;
    bool Holds(const AnimatorTransition& transition) const;
    bool UseTriggers(const AnimatorTransition& transition, bool isUsed);
    bool FollowTransitions();
    void Enter(int state);

    std::shared_ptr<const AnimatorController> _controller;
    std::vector<float> _parameters;
    std::vector<Held> _held;  // one for each property of the controller
    int _state = -1;
    long _entries = 0;  // tells whether a callback has led to another state
    long _entryFrame = -1;
    bool _isSettled = false;  // the clip is over, and its end is shown
    Playhead _playhead;
    Handle _everyFrame;
};

}  // namespace Engine
