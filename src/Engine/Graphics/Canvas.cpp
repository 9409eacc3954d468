/*
 * Fits root canvases to the screen and the camera, and registers enabled canvases with the layout.
 * `Fit` sets the size in canvas pixels, then scales the rectangle to cover the camera's view.
 */
#include "Engine/Graphics/Canvas.h"

#include <algorithm>

#include "Engine/Basics/Context.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Layout.h"

namespace Engine {

DESCRIBE(Canvas) {
    is.A<Component>();
    is.Stored<&Canvas::ReferenceResolution>("ReferenceResolution");
    is.Stored<&Canvas::SortingLayer>("SortingLayer");
    is.Stored<&Canvas::SortingOrder>("SortingOrder");
    is.Stored<&Canvas::OverridesSorting>("OverridesSorting");
}

DESCRIBE(CanvasGroup) {
    is.A<Component>();
    is.Stored<&CanvasGroup::Alpha>("Alpha");
    is.Stored<&CanvasGroup::IsInteractable>("IsInteractable");
    is.Stored<&CanvasGroup::BlocksRaycasts>("BlocksRaycasts");
    is.Stored<&CanvasGroup::IgnoresParentGroups>("IgnoresParentGroups");
}

DESCRIBE(GraphicRaycaster) { is.A<Component>(); }

bool Canvas::IsRoot() const { return !Owner().Parent() || !Owner().Parent()->GetInParents<Canvas>(); }

// The tighter side decides: a screen of 1080 x 2400 gives min(1, 1.25) = 1, so the canvas becomes
// 1080 x 2400 and never smaller than the reference.
float Canvas::ScaleFactor() const {
    const Vector2 fit = Current<Display>().Size() / ReferenceResolution;
    return std::min(fit.x, fit.y);
}

void Canvas::OnEnabled() {
    Fit();
    Current<Layouts>()._canvases.push_back(this);
}

void Canvas::OnDisabled() { std::erase(Current<Layouts>()._canvases, this); }

void Canvas::Fit() {
    if (!IsRoot()) return;
    const Camera* camera = Camera::Of(Owner().Layer);
    const Vector2 size = Current<Display>().Size() / ScaleFactor();
    Transform& transform = GetTransform();
    transform.UseRect();
    transform.SetSize(size);
    // Without a camera, the size is still valid for layout.
    if (!camera) return;
    transform.SetPosition(camera->GetTransform().Position());
    transform.SetRotation(camera->GetTransform().Rotation());
    // Units per canvas pixel. The height suffices, since canvas and view both have the proportions
    // of the screen.
    transform.SetLocalScale(camera->ViewSize().y / size.y);
}

}  // namespace Engine
