#pragma once

#include <functional>

#include "Core/Basics/Input/EventSystemContainer.h"
#include "Engine/Interface/Button.h"

namespace Core {

/// What the button beside it does. Whoever sets it need not keep anything. As a listener of the back key it does the
/// same for that key.
class ClickHandler final : public Component, public IBackButtonListener {
    DESCRIBED(ClickHandler)
public:
    std::function<void()> OnClick;

    void OnCreated() override;
    void OnBackButton() override;

private:
    Handle _click;
};

}  // namespace Core
