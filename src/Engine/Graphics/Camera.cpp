/*
 * Converts points between the world, the viewport, the screen and the window, and keeps the list
 * of enabled cameras. The conversions pass through the camera's local space, whose origin is the
 * centre of the view. Cameras enter and leave the list as they are enabled and disabled, and `All`
 * sorts it on demand.
 */
#include "Engine/Graphics/Camera.h"

#include <algorithm>

#include "Engine/Basics/Context.h"
#include "Engine/Graphics/Display.h"

namespace Engine {

DESCRIBE(Camera) {
    is.A<Component>();
    is.Stored<&Camera::OrthographicSize>("OrthographicSize");
    is.Stored<&Camera::Layers>("Layers");
    is.Stored<&Camera::Depth>("Depth");
    is.Stored<&Camera::Background>("Background");
}

// With an `OrthographicSize` of 5, a screen of 1080 x 1920 shows 5.625 x 10 units.
Vector2 Camera::ViewSize() const {
    const Vector2 screen = Current<Display>().Size();
    return {OrthographicSize * 2 * screen.x / screen.y, OrthographicSize * 2};
}

Vector2 Camera::WorldToViewport(Vector2 point) const {
    return GetTransform().ToLocal(point) / ViewSize() + Vector2{0.5f, 0.5f};
}
Vector2 Camera::ViewportToWorld(Vector2 point) const {
    return GetTransform().ToWorld((point - Vector2{0.5f, 0.5f}) * ViewSize());
}
Vector2 Camera::WorldToScreen(Vector2 point) const { return WorldToViewport(point) * Current<Display>().Size(); }
Vector2 Camera::ScreenToWorld(Vector2 point) const { return ViewportToWorld(point / Current<Display>().Size()); }

Matrix Camera::ToPixels() const {
    const Display& display = Current<Display>();
    const Vector2 screen = display.Size();
    const float pixelsPerUnit = screen.y / (OrthographicSize * 2);
    // Applied after the inverse, it puts the camera's position at the centre of the screen and
    // turns y downwards.
    const Matrix toWindow{{pixelsPerUnit, 0}, {0, -pixelsPerUnit}, display.ToWindow(screen / 2)};
    return toWindow * GetTransform().ToWorld().Inverse();
}

namespace {

struct ActiveCameras {
    std::vector<Camera*> cameras;
};

}  // namespace

std::span<Camera* const> Camera::All() {
    auto& cameras = Current<ActiveCameras>().cameras;
    // `Depth` can change at any time, so the order is checked on each call. Equal depths keep the
    // order of enabling.
    if (!std::ranges::is_sorted(cameras, {}, &Camera::Depth)) std::ranges::stable_sort(cameras, {}, &Camera::Depth);
    return cameras;
}

Camera* Camera::Of(int layer) {
    Camera* top = nullptr;
    for (Camera* camera : All()) {
        if (camera->Shows(layer)) top = camera;
    }
    return top;
}

void Camera::OnEnabled() { Current<ActiveCameras>().cameras.push_back(this); }
void Camera::OnDisabled() { std::erase(Current<ActiveCameras>().cameras, this); }

}  // namespace Engine
