#include "Core/Screens/UI/SafeArea.h"

#include "Engine/Graphics/Display.h"

namespace Core {

DESCRIBE(SafeArea) {
    is.A<Component>();
    is.Stored<&SafeArea::Widest>("Widest");
}

void SafeArea::OnUpdate() {
    const Display& display = Current<Display>();
    const float widest = Widest * display.Scale();
    const float part = widest > 0 ? std::min(widest / display.Size().x, 1.0f) : 1;
    if (part == _part) return;
    _part = part;
    GetTransform().SetAnchors({(1 - part) / 2, 0}, {(1 + part) / 2, 1});
    GetTransform().SetAnchoredPosition({});
}

}  // namespace Core
