#pragma once

#include <map>
#include <string>

#include "Core/Core.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// A boolean or a number.
struct AnimatorValue {
    float Value = 0;
};

/// Parameters of an animator by name. In templates: { "Breathing": true, "Speed": 2 }
using AnimatorParameters = std::map<std::string, AnimatorValue>;

void ApplyParameters(Animator& animator, const AnimatorParameters& parameters);

/// Restarts an animator with these parameters whenever its object is enabled.
class AnimatorAutoStarter final : public Component {
    DESCRIBED(AnimatorAutoStarter)
public:
    void OnEnabled() override;

private:
    Link<Animator> _target;  // by default, the one on the same object
    AnimatorParameters _parameters;
};

}  // namespace Core

template<> struct Engine::JsonForm<Core::AnimatorValue> {
    static JsonTree Write(Core::AnimatorValue value, const JsonMode&) { return Detail::WriteFloat(value.Value); }
    static void Read(const JsonTree& json, Core::AnimatorValue& value, const JsonMode& mode) {
        if (json.is_boolean())
            value.Value = json.get<bool>() ? 1 : 0;
        else
            JsonForm<float>::Read(json, value.Value, mode);
    }
};
