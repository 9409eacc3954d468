#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Motion/AnimatorController.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// Hears the events of the clips that an animator or a character on the same object plays.
class IAnimationEventListener {
public:
    virtual ~IAnimationEventListener() = default;
    virtual void OnAnimationEvent(const std::string& name) = 0;
};

/// Moves what is beneath it by the states of a controller. Code sets parameters; they decide which state plays.
///
/// A clip leaves everything as it found it: what the next one doesn't move goes back to where it was.
class Animator final : public Component {
    DESCRIBED(Animator)
public:
    float Speed = 1;

    const AnimatorController* Controller() const { return _controller.get(); }
    void SetController(std::shared_ptr<const AnimatorController> controller);

    // ---- Parameters, by name. An unknown one is a warning, and reads as zero. ----

    void SetTrigger(std::string_view name);  ///< set until a transition has used it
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

    /// Enters a state at its start. There is one layer, 0.
    void Play(std::string_view state, int layer = 0);

    const std::string& StateName() const;
    float StateLength() const;     ///< seconds, at the state's speed
    float NormalizedTime() const;  ///< 1 when the clip has been played once, 2 when twice

    /// Goes on by so many seconds now. With 0 it follows the parameters and shows its state at once.
    void Evaluate(float seconds);

    /// Puts everything back, and begins again with the first state and the controller's own parameters.
    void Rebind();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Target;

    std::shared_ptr<const AnimatorController> _controller;
};

}  // namespace Engine
