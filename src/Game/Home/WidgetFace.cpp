#include "Game/Home/WidgetFace.h"

#include <cmath>

namespace Game {

DESCRIBE(WidgetFace) {
    is.A<Component>();
    is.Stored<&WidgetFace::_look>("Look");
    is.Stored<&WidgetFace::_fill>("Fill");
    is.Stored<&WidgetFace::_chain>("Chain");
}

/// The ring is filled between 10 and 90 %, as the chip covers the rest.
void WidgetFace::Show(const std::string& state, float progress) {
    if (_look->State() != state) _look->SetState(state);
    _fill->FillAmount = std::lerp(0.1f, 0.9f, progress);
}

/// Sets the length of the chain: the first widget hangs from the awning, all others from the one above.
void WidgetFace::OnUpdate() {
    constexpr float FromAwning = 216, FromWidget = 22;
    const float length = Owner().SiblingIndex() == 0 ? FromAwning : FromWidget;
    _chain->GetTransform().SetSize({20, length});
}

}  // namespace Game
