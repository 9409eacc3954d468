#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// An orthographic camera. It shows a set of layers around the position of its object.
///
/// Points of the screen are in pixels from the lower left corner, points of the viewport from (0, 0) to (1, 1).
class Camera final : public Component {
    DESCRIBED(Camera)
public:
    float OrthographicSize = 5;        ///< half the height of the view, in units
    uint32_t Layers = 1;               ///< bit mask: bit n shows the objects of layer n
    int Depth = 0;                     ///< cameras with a higher depth draw over the others
    std::optional<Colour> Background;  ///< fills the view before the objects of this camera are drawn

    bool Shows(int layer) const { return Layers >> layer & 1; }
    Vector2 ViewSize() const;  ///< size of the view, in units

    Vector2 WorldToScreen(Vector2 point) const;
    Vector2 ScreenToWorld(Vector2 point) const;
    Vector2 WorldToViewport(Vector2 point) const;
    Vector2 ViewportToWorld(Vector2 point) const;

    /// The transform from the world to window pixels with y down, for `Painter::Begin`.
    Matrix ToPixels() const;

    /// Returns the topmost camera that shows this layer, or null.
    static Camera* Of(int layer);

    /// All active cameras, from the lowest to the highest depth.
    static std::span<Camera* const> All();

    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace Engine
