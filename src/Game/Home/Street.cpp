#include "Core/Screens/UI/CameraStack.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Input/Pointer.h"
#include "Engine/Loop/Loop.h"
#include "Game/Home/LocationController.h"

namespace Game {

/// Shows the area of a phone screen, centred at (0, 0), and more of the street if the window has another shape. Of any
/// additional height, a quarter is above that area.
class StreetCamera final : public Component {
    DESCRIBED(StreetCamera)
    void OnLateUpdate() override {
        constexpr float Phone = 1920;
        const float height = Engine::Current<Display>().Size().y / Engine::Current<Display>().Scale();
        CameraStack& cameras = *CameraStack::Instance();
        cameras.SetOrthographicSize(height / 2 / PixelsPerUnit);
        cameras.GetTransform().SetPosition({0, (Phone - height) / 4 / PixelsPerUnit});
    }
};
DESCRIBE(StreetCamera) { is.A<Component>(); }

/// Darkens a location in proportion to its distance from the centre of the screen.
class StreetShade final : public Component {
    DESCRIBED(StreetShade)
    void OnCreated() override {
        _shade = Owner().Get<Visual>();
        _darkest = _shade->Alpha();
    }
    void OnLateUpdate() override {
        const float distance = std::abs(GetTransform().Position().x) / LocationController::LOCATION_OFFSET.x;
        _shade->SetAlpha(_darkest * std::min(distance, 1.0f));
    }
    Visual* _shade = nullptr;
    float _darkest = 1;
};
DESCRIBE(StreetShade) { is.A<Component>(); }

/// Lets the player drag the street. It is part of the HUD, so the street cannot be dragged while that is hidden.
class StreetDrag final : public Component, public IDragHandler {
    DESCRIBED(StreetDrag)
    bool WantsDrag(Vector2 distance) const override { return std::abs(distance.x) > std::abs(distance.y); }
    void OnBeginDrag(const PointerEvent&) override { _velocity = _moved = 0; }
    void OnDrag(const PointerEvent& event) override {
        const float distance = event.delta.x / Engine::Current<Display>().Scale() / PixelsPerUnit;
        _moved += distance;
        _locations->Drag(distance);
    }
    void OnLateUpdate() override {
        const float seconds = std::max(Engine::Current<Loop>().UnscaledDeltaTime(), 0.001f);
        _velocity = Lerp(_velocity, std::exchange(_moved, 0) / seconds, 0.4f);
    }
    void OnEndDrag(const PointerEvent&) override { _locations->EndDrag(_velocity); }

    LocationController* _locations = nullptr;
    float _velocity = 0;
    float _moved = 0;  // distance in this frame, in units
};
DESCRIBE(StreetDrag) {
    is.A<Component>();
    is.A<IDragHandler>();
    is.Injected<&StreetDrag::_locations>();
}

}  // namespace Game
