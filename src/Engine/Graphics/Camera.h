#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// Looks straight at the world from its object's place and shows the layers it was given.
///
/// Points of the screen are pixels from the lower left corner; points of the viewport go from (0, 0) to (1, 1).
class Camera final : public Component {
    DESCRIBED(Camera)
public:
    float OrthographicSize = 5;        ///< half the height that it shows, in units
    uint32_t Layers = 1;               ///< bit n shows the objects of layer n
    int Depth = 0;                     ///< higher cameras draw over lower ones
    std::optional<Colour> Background;  ///< clears the screen before it draws

    bool Shows(int layer) const { return Layers >> layer & 1; }
    Vector2 ViewSize() const;  ///< what it shows, in units

    Vector2 WorldToScreen(Vector2 point) const;
    Vector2 ScreenToWorld(Vector2 point) const;
    Vector2 WorldToViewport(Vector2 point) const;
    Vector2 ViewportToWorld(Vector2 point) const;

    /// From the world to pixels with y down, for painters.
    Matrix ToPixels() const;

    /// The topmost camera that shows this layer, or none.
    static Camera* Of(int layer);

    /// All active cameras, the lowest first.
    static std::span<Camera* const> All();

    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace Engine
