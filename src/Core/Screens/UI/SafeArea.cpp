#include "Core/Screens/UI/SafeArea.h"

#include "Engine/Graphics/Display.h"

namespace Core {

DESCRIBE(SafeArea) {
    is.A<Component>();
    is.Stored<&SafeArea::ConformX>("ConformX");
    is.Stored<&SafeArea::ConformY>("ConformY");
    is.Stored<&SafeArea::Widest>("Widest");
}

namespace {

struct ReservedStrip {
    SafeArea::Position position = SafeArea::Position::Top;
    int size = 0;
};

}  // namespace

void SafeArea::SetCustomUnsafeArea(Position position, int size) { Current<ReservedStrip>() = {position, size}; }

void SafeArea::OnUpdate() {
    const Vector2 screen = Current<Display>().Size();
    const auto& [position, pixels] = Current<ReservedStrip>();
    const float strip = static_cast<float>(pixels);
    Rect area{{0, 0}, screen};
    if (position == Position::Top || position == Position::Bottom)
        area.size.y -= strip;
    else
        area.size.x -= strip;
    if (position == Position::Bottom) area.min.y += strip;
    if (position == Position::Left) area.min.x += strip;
    if (!ConformX) area = {{0, area.min.y}, {screen.x, area.size.y}};
    if (!ConformY) area = {{area.min.x, 0}, {area.size.x, screen.y}};
    if (const float widest = Widest * Current<Display>().Scale(); widest > 0 && area.size.x > widest)
        area = {{area.Center().x - widest / 2, area.min.y}, {widest, area.size.y}};
    area = {area.min / screen, area.size / screen};
    if (area == _last) return;
    _last = area;
    GetTransform().SetAnchors(area.min, area.min + area.size);
    GetTransform().SetAnchoredPosition({});
}

}  // namespace Core
