/*
 * Fits a panel's anchors to the usable part of the screen. Each update looks up the area of the
 * simulated device, narrows it by the panel's options, and writes the anchors only if the result
 * has changed.
 */
#include "Core/Screens/UI/SafeArea.h"

#include "Engine/Graphics/Display.h"

namespace Core {

DESCRIBE(SafeArea) {
    is.A<Component>();
    is.Stored<&SafeArea::ConformX>("ConformX");
    is.Stored<&SafeArea::ConformY>("ConformY");
    is.Stored<&SafeArea::ConformFoot>("ConformFoot");
    is.Stored<&SafeArea::MaxWidth>("MaxWidth");
}

/// Returns the usable area of a device's screen, as fractions of its size.
static Rect AreaOf(SimDevice device, bool isPortrait) {
    struct Areas {
        Rect Portrait, Landscape;
    };
    static constexpr Rect Whole{{0, 0}, {1, 1}}, BelowCamera{{0, 0}, {1, 0.94223f}};
    static constexpr std::array<Areas, 5> ByDevice{{
        // in the order of `SimDevice`
        {Whole, Whole},
        {{{0, 0.0418719f}, {1, 0.903941f}}, {{0.0541872f, 0.056f}, {0.891626f, 0.944f}}},
        {{{0, 0.0379464f}, {1, 0.912946f}}, {{0.0491071f, 0.0507246f}, {0.901786f, 0.949275f}}},
        {BelowCamera, {{0, 0}, {0.94223f, 1}}},
        {BelowCamera, {{0.0577703f, 0}, {0.94223f, 1}}},
    }};
    // The device is the index, so a new `SimDevice` needs an entry at the same place; `at` throws
    // if there is none.
    const Areas& areas = ByDevice.at(static_cast<size_t>(device));
    return isPortrait ? areas.Portrait : areas.Landscape;
}

void SafeArea::OnUpdate() {
    const Display& display = Current<Display>();
    const Vector2 screen = display.Size();
    const Rect safe = AreaOf(Sim(), screen.y > screen.x);
    Rect area{{0, 0}, {1, 1}};
    if (ConformX) area = {{safe.min.x, 0}, {safe.size.x, 1}};
    if (ConformY) area = {{area.min.x, safe.min.y}, {area.size.x, safe.size.y}};
    // The height becomes the old top edge, which therefore stays in place: 0.0418719 + 0.903941 =
    // 0.945813 for an upright iPhoneX.
    if (!ConformFoot) area = {{area.min.x, 0}, {area.size.x, area.Max().y}};
    // With a limit of 1080, a scale of 1 and a full width of 2160, the excess is 0.5, so the panel
    // spans 0.25 to 0.75.
    const float excess = MaxWidth > 0 ? area.size.x - MaxWidth * display.Scale() / screen.x : 0;
    if (excess > 0) area = {{area.min.x + excess / 2, area.min.y}, {area.size.x - excess, area.size.y}};
    if (area == _area) return;
    _area = area;
    GetTransform().SetAnchors(area.min, area.Max());
    GetTransform().SetAnchoredPosition({});
}

}  // namespace Core
