#include "Core/Core.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Visual.h"

namespace Core {

/// Scales a sprite to fill everything that the camera shows, whatever the shape of the window.
class SpriteToCameraScaler final : public Component {
    DESCRIBED(SpriteToCameraScaler)
public:
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override {
        const Camera* camera = _camera ? _camera.Get() : Camera::Of(Owner().Layer);
        const auto* sprite = Owner().Get<SpriteRenderer>();
        const Vector2 size = _spriteBounds.value_or(sprite ? sprite->LocalBounds().size : Vector2{});
        if (!camera || size.x <= 0 || size.y <= 0) return;
        const Vector2 ratios = camera->ViewSize() / size;
        GetTransform().SetLocalScale(std::max(ratios.x, ratios.y));
    }

private:
    Link<Camera> _camera;                  // by default, the one that shows the sprite
    std::optional<Vector2> _spriteBounds;  // by default, those of the sprite on the same object
};
DESCRIBE(SpriteToCameraScaler) {
    is.A<Component>();
    is.Stored<&SpriteToCameraScaler::_camera>("Camera");
    is.Stored<&SpriteToCameraScaler::_spriteBounds>("SpriteBounds");
}

}  // namespace Core
