#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Assets.h"
#include "Engine/Graphics/Painter.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// The names of the sorting layers, from back to front. The game adds its own when it starts.
struct SortingLayers {
    std::vector<std::string> names{"Default"};
    int IndexOf(std::string_view name) const;  ///< 0 if there is none
};

/// The drawing order: by layer, then by order, then by position in the scene tree.
struct Sorting {
    int layer = 0;
    int order = 0;
    auto operator<=>(const Sorting&) const = default;
};

/// The base class of all components that are drawn. Inside a `SortingGroup` or `Canvas`, the sorting of the group
/// replaces that of the visual. With equal sorting, later objects of the scene tree are drawn over earlier ones.
class Visual : public Component {
    DESCRIBED(Visual)
public:
    Colour colour;
    std::string SortingLayer = "Default";
    int SortingOrder = 0;
    bool IsRaycastTarget = false;  ///< touches hit it instead of what is behind it

    float Alpha() const { return colour.a; }
    void SetAlpha(float alpha) { colour.a = alpha; }

    /// Draws the visual in the world. Its colour is multiplied with the tint, which holds the opacity of its groups.
    virtual void Draw(Painter& painter, Colour tint) = 0;

    /// The bounds in local coordinates; by default the object's rectangle.
    virtual Rect LocalBounds() const { return GetTransform().LocalRect(); }
    virtual bool Covers(Vector2 worldPoint) const { return LocalBounds().Contains(GetTransform().ToLocal(worldPoint)); }

    /// Whether the objects below it are clipped to its rectangle.
    virtual bool ClipsChildren() const { return false; }

protected:
    /// The length of a pixel of a 1080 x 1920 screen in local coordinates. It is 1 in the interface. Objects without a
    /// rectangle are in the world.
    float PixelLength() const { return GetTransform().HasRect() ? 1 : 1 / PixelsPerUnit; }
};

/// Interpolates between colours that are spread evenly from 0 to 1. Returns white if there are none.
Colour ColourAt(const std::vector<Colour>& colours, float progress);

/// Draws a sprite in the world, at the position of its object and with `PixelsPerUnit` pixels per unit.
class SpriteRenderer final : public Visual {
    DESCRIBED(SpriteRenderer)
public:
    std::shared_ptr<const Sprite> sprite;
    Vector2 Pivot{0.5f, 0.5f};
    std::optional<Vector2> Size;  ///< in units; by default that of the sprite. Borders are not stretched
    bool IsTiled = false;         ///< fills the size by repeating the sprite instead of stretching it
    float Shown = 1;              ///< part of the height that is drawn, from the bottom
    Blend blend = Blend::Normal;

    Rect LocalBounds() const override;
    void Draw(Painter& painter, Colour tint) override;
};

/// Gives its object and everything below it a common position in the drawing order.
class SortingGroup final : public Component {
    DESCRIBED(SortingGroup)
public:
    std::string SortingLayer = "Default";
    int SortingOrder = 0;
};

}  // namespace Engine
