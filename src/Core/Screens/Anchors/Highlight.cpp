/*
 * Raises an interface object above others by changing or adding its canvas, and puts everything
 * back when the last handle is released. `CreateHighlight` attaches one `LiftedCanvas` to the
 * object, which counts the highlights, and each handle lowers that count by one. The anchor
 * functions find the object by ID first.
 */
#include "Core/Screens/Anchors/Highlight.h"

#include <stdexcept>

#include "Core/Screens/Anchors/Anchor.h"
#include "Engine/Graphics/Canvas.h"

namespace Core {

/// Added to an object while it is highlighted. Restores the object's original canvas settings afterwards.
class LiftedCanvas final : public Component {
    DESCRIBED(LiftedCanvas)
public:
    void Lift(std::string sortingLayer, int order, bool allowRaycast) {
        // Only the first lift saves the settings. A second one would save the lifted values as if
        // they were the original ones.
        if (_liftCount++ == 0) _canvas = RestoreOnRelease();
        Canvas& canvas = *Owner().Get<Canvas>();
        canvas.OverridesSorting = true;
        canvas.SortingLayer = std::move(sortingLayer);
        canvas.SortingOrder = order;
        if (!allowRaycast || Owner().Get<GraphicRaycaster>()) return;
        // Only a raycaster added here is removed later; one that the object already had is left
        // alone.
        _raycaster = Handle([added = Link(&Owner().Add<GraphicRaycaster>())] {
            if (added) added->Destroy();
        });
    }
    void Lower() {
        // With three highlights, the first two releases only count down, and the third restores
        // the object.
        if (--_liftCount > 0) return;
        // The raycaster goes before the canvas, in reverse order of their adding.
        _raycaster.Release();
        _canvas.Release();
        Destroy();
    }

private:
    /// Returns a handle that restores the canvas settings. Adds a canvas if the object has none.
    Handle RestoreOnRelease() {
        if (Canvas* canvas = Owner().Get<Canvas>()) {
            // The values are copied now, before `Lift` overwrites them. The link notices if the
            // canvas is destroyed in the meantime.
            return Handle([canvas = Link(canvas), layer = canvas->SortingLayer, order = canvas->SortingOrder,
                           overrides = canvas->OverridesSorting] {
                if (!canvas) return;
                canvas->SortingLayer = layer;
                canvas->SortingOrder = order;
                canvas->OverridesSorting = overrides;
            });
        }
        // An object without a canvas is restored by removing the one added here.
        return Handle([added = Link(&Owner().Add<Canvas>())] {
            if (added) added->Destroy();
        });
    }

    int _liftCount = 0;
    Handle _canvas;
    Handle _raycaster;
};
DESCRIBE(LiftedCanvas) { is.A<Component>(); }

Handle CreateHighlight(SceneObject& target, std::string sortingLayer, int order, bool allowRaycast) {
    LiftedCanvas& lifted = target.GetOrAdd<LiftedCanvas>();
    lifted.Lift(std::move(sortingLayer), order, allowRaycast);
    // The object may be gone before its handle is released, and then there is nothing left to
    // lower.
    return Handle([lifted = Link(&lifted)] {
        if (lifted) lifted->Lower();
    });
}

namespace {

Handle Highlight(std::string_view anchorId, bool allowRaycast) {
    const BaseSceneAnchor* anchor = Current<AnchorManager>().GetAnchor(anchorId);
    if (!anchor) throw std::logic_error("Anchor '" + std::string(anchorId) + "' is not transform or not found");
    return CreateHighlight(anchor->Owner(), "UIOverlay", 0, allowRaycast);
}

}  // namespace

Handle HighlightAnchor(std::string_view anchorId) { return Highlight(anchorId, true); }
Handle HighlightAnchorNoRaycast(std::string_view anchorId) { return Highlight(anchorId, false); }

}  // namespace Core
