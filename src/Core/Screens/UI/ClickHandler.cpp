#include "Core/Screens/UI/ClickHandler.h"

namespace Core {

DESCRIBE(ClickHandler) {
    is.A<Component>();
    is.A<IBackButtonListener>();
}

void ClickHandler::OnCreated() {
    if (auto* button = Owner().Get<Button>()) _click = button->OnClick.Listen([this] { OnBackButton(); });
}

void ClickHandler::OnBackButton() {
    if (const auto action = OnClick) action();  // a copy: it may set another
}

}  // namespace Core
