/*
 * Applies a scene's camera settings to the shared stack of cameras and restores the defaults
 * afterwards. `CameraSettings` writes its values when enabled and calls `Reset` when disabled, so
 * it keeps no copy of earlier values.
 */
#include "Core/Screens/UI/CameraStack.h"

namespace Core {

DESCRIBE(CameraStack) {
    is.A<Component>();
    is.Stored<&CameraStack::_gameplay>("Gameplay");
    is.Stored<&CameraStack::_ui>("UI");
}
DESCRIBE(CameraSettings) {
    is.A<Component>();
    is.Stored<&CameraSettings::Position>("Position");
    is.Stored<&CameraSettings::Rotation>("Rotation");
    is.Stored<&CameraSettings::OrthographicSize>("OrthographicSize");
    is.Stored<&CameraSettings::Background>("Background");
}

void CameraStack::SetOrthographicSize(float size) { _gameplay->OrthographicSize = _ui->OrthographicSize = size; }

// Also undoes a shift of the whole stack and a size set for both cameras by `SetOrthographicSize`.
void CameraStack::Reset() {
    GetTransform().SetPosition({});
    _gameplay->GetTransform().SetLocalPosition({});
    _gameplay->GetTransform().SetLocalRotation(0);
    _gameplay->Background.reset();
    _gameplay->OrthographicSize = 18;
    _ui->OrthographicSize = 768;
}

void CameraSettings::OnEnabled() {
    CameraStack* stack = CameraStack::Instance();
    // Before the first stack is created there is nothing to set, and the values are not applied
    // until the next enabling.
    if (!stack) return;
    Camera& camera = stack->CameraGameplay();
    camera.OrthographicSize = OrthographicSize;
    camera.Background = Background;
    camera.GetTransform().SetLocalPosition(Position);
    camera.GetTransform().SetLocalRotation(Rotation);
}

void CameraSettings::OnDisabled() {
    if (CameraStack* stack = CameraStack::Instance()) stack->Reset();
}

}  // namespace Core
