#pragma once

#include <limits>

#include "Core/Core.h"
#include "Engine/Interface/Button.h"

namespace Core {

/// A button that ignores clicks for half a second after each click, so that the player does not buy twice by accident.
class ClickTimeoutButton final : public Button {
    DESCRIBED(ClickTimeoutButton)
public:
    static constexpr double CLICK_TIMEOUT = 0.5;

    void OnPointerClick(const PointerEvent& event) override {
        if (TryHandleClick()) Button::OnPointerClick(event);
    }

private:
    bool TryHandleClick();
    double _nextClickTime = -std::numeric_limits<double>::infinity();
};

}  // namespace Core
