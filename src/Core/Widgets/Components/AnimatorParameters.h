#pragma once

#include <map>
#include <string>

#include "Core/Core.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// A switch, or a number.
struct AnimatorValue {
    float value = 0;
};

/// Parameters of an animator by name, as templates say them: { "Breathing": true, "Speed": 2 }
using AnimatorParameters = std::map<std::string, AnimatorValue>;

void ApplyParameters(Animator& animator, const AnimatorParameters& parameters);

/// Begins an animator anew with these parameters whenever its object appears.
class AnimatorAutoStarter final : public Component {
    DESCRIBED(AnimatorAutoStarter)
public:
    void OnEnabled() override;

private:
    Link<Animator> _target;  // by default the one beside it
    AnimatorParameters _parameters;
};

}  // namespace Core

template<> struct Engine::JsonForm<Core::AnimatorValue> {
    static JsonTree Write(Core::AnimatorValue value, const JsonMode&) { return Detail::WriteFloat(value.value); }
    static void Read(const JsonTree& json, Core::AnimatorValue& value, const JsonMode& mode) {
        if (json.is_boolean())
            value.value = json.get<bool>() ? 1 : 0;
        else
            JsonForm<float>::Read(json, value.value, mode);
    }
};
