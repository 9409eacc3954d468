#pragma once

#include <optional>

#include "Core/Screens/HUD/WidgetComponent.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// A widget of the HUD that stays bright over windows which want it so: a counter, while its reward is shown. With an
/// animator beside it, it is only there while they give something that it counts, and comes and goes with the states
/// "Show" and "Hide".
class VeilWidget final : public WidgetComponent {
    DESCRIBED(VeilWidget)
    void OnWidgetVisible(const IWidgetVisibilityController& controller) override;
    void OnUpdate() override;
    Link<const IWidgetVisibilityController> _screen;  // which may know only later what it gives
    std::optional<bool> _isOverVeil;
    Handle _lift;
};

}  // namespace Core
