/*
 * Fits its object to the whole window again at every update, and when it is enabled.
 */
#include "Core/Core.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Covers the whole window, including the strip that `Display::ReserveStrip` reserves for adverts.
class WholeScreen final : public Component {
    DESCRIBED(WholeScreen)
public:
    void OnCreated() override { GetTransform().UseRect(); }
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override {
        const Display& display = Current<Display>();
        const Vector2 whole = display.WholeSize();
        const float scale = Display::ScaleOf(whole);
        Transform& transform = GetTransform();
        transform.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        // Example: for a width of 1000, a `ScaleOf` of 2 and a display scale of 1.6, the size is
        // 500 and the local scale 1.25. Drawn at the display scale, that gives 500 * 1.25 * 1.6 =
        // 1000.
        transform.SetSizeDelta(whole / scale);
        transform.SetLocalScale(scale / display.Scale());
        transform.SetAnchoredPosition((display.FromWindow(whole / 2) - display.Size() / 2) / display.Scale());
    }
};
DESCRIBE(WholeScreen) { is.A<Component>(); }

}  // namespace Core
