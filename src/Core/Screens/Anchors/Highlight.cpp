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
        if (_lifts++ == 0) _canvas = RestoreOnRelease();
        Canvas& canvas = *Owner().Get<Canvas>();
        canvas.OverridesSorting = true;
        canvas.SortingLayer = std::move(sortingLayer);
        canvas.SortingOrder = order;
        if (!allowRaycast || Owner().Get<GraphicRaycaster>()) return;
        _raycaster = Handle([added = Link(&Owner().Add<GraphicRaycaster>())] {
            if (added) added->Destroy();
        });
    }
    void Lower() {
        if (--_lifts > 0) return;
        _raycaster.Release();
        _canvas.Release();
        Destroy();
    }

private:
    Handle RestoreOnRelease() {
        if (Canvas* own = Owner().Get<Canvas>()) {
            return Handle([own = Link(own), layer = own->SortingLayer, order = own->SortingOrder,
                           overrides = own->OverridesSorting] {
                if (!own) return;
                own->SortingLayer = layer;
                own->SortingOrder = order;
                own->OverridesSorting = overrides;
            });
        }
        return Handle([added = Link(&Owner().Add<Canvas>())] {
            if (added) added->Destroy();
        });
    }

    int _lifts = 0;
    Handle _canvas;
    Handle _raycaster;
};
DESCRIBE(LiftedCanvas) { is.A<Component>(); }

Handle CreateHighlight(SceneObject& target, std::string sortingLayer, int order, bool allowRaycast) {
    LiftedCanvas& lifted = target.GetOrAdd<LiftedCanvas>();
    lifted.Lift(std::move(sortingLayer), order, allowRaycast);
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
