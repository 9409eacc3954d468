#include "Game/Home/WidgetFace.h"

#include <cmath>

namespace Game {

DESCRIBE(WidgetFace) {
    is.A<Component>();
    is.Stored<&WidgetFace::_look>("Look");
    is.Stored<&WidgetFace::_fill>("Fill");
    is.Stored<&WidgetFace::_chain>("Chain");
}

/// The chip covers the rest of the ring.
void WidgetFace::Show(const std::string& state, float part) {
    if (_look->State() != state) _look->SetState(state);
    _fill->FillAmount = std::lerp(0.1f, 0.9f, part);
}

/// The first hangs from the awning, and each of the others from the one above.
void WidgetFace::OnUpdate() {
    constexpr float FromAwning = 216, FromWidget = 22;
    const float length = Owner().SiblingIndex() == 0 ? FromAwning : FromWidget;
    _chain->GetTransform().SetSize({20, length});
}

}  // namespace Game
