#pragma once

#include <optional>

#include "Core/Screens/HUD/WidgetComponent.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// A HUD widget that is drawn above the veil of windows that request it, such as a counter while its reward is shown.
/// If its object has an animator, a counter is visible only while the window gives its item to the player. The
/// animator's states "Show" and "Hide" let it appear and disappear.
class VeilWidget final : public WidgetComponent {
    DESCRIBED(VeilWidget)
    void OnWidgetVisible(const IWidgetVisibilityController& controller) override;
    void OnUpdate() override;
    Link<const IWidgetVisibilityController> _screen;  // checked in every frame, since its items may be unknown at first
    std::optional<bool> _isOverVeil;
    Handle _highlight;
};

}  // namespace Core
