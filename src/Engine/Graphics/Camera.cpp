#include "Engine/Graphics/Camera.h"

#include "Engine/Context.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Scene/Scene.h"

namespace Engine {

DESCRIBE(Camera) {
    is.A<Component>();
    is.Stored<&Camera::OrthographicSize>("OrthographicSize");
    is.Stored<&Camera::Layers>("Layers");
    is.Stored<&Camera::Depth>("Depth");
    is.Stored<&Camera::Background>("Background");
}

Vector2 Camera::ViewSize() const {
    const Vector2 screen = Current<Display>().Size();
    return {OrthographicSize * 2 * screen.x / screen.y, OrthographicSize * 2};
}

Vector2 Camera::WorldToViewport(Vector2 point) const { return GetTransform().ToLocal(point) / ViewSize() + Vector2{0.5f, 0.5f}; }
Vector2 Camera::ViewportToWorld(Vector2 point) const { return GetTransform().ToWorld((point - Vector2{0.5f, 0.5f}) * ViewSize()); }
Vector2 Camera::WorldToScreen(Vector2 point) const { return WorldToViewport(point) * Current<Display>().Size(); }
Vector2 Camera::ScreenToWorld(Vector2 point) const { return ViewportToWorld(point / Current<Display>().Size()); }

Matrix Camera::ToPixels() const {
    const Vector2 screen = Current<Display>().Size();
    const float pixelsPerUnit = screen.y / (OrthographicSize * 2);
    const Matrix toScreen{{pixelsPerUnit, 0}, {0, -pixelsPerUnit}, screen / 2};
    return toScreen * GetTransform().ToWorld().Inverse();
}

Camera* Camera::Of(int layer) {
    Camera* top = nullptr;
    for (const auto& root : Current<Scene>().Roots()) {
        for (Camera* camera : root->GetAllInChildren<Camera>()) {
            if (camera->IsActive() && camera->Shows(layer) && (!top || camera->Depth >= top->Depth)) top = camera;
        }
    }
    return top;
}

}  // namespace Engine
