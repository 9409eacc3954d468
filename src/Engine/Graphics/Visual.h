#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Assets.h"
#include "Engine/Graphics/Painter.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// The named layers of drawing, the lowest first. The game adds its own when it starts.
struct SortingLayers {
    std::vector<std::string> names{"Default"};
    int IndexOf(std::string_view name) const;  ///< 0 for an unknown one
};

/// What is drawn over what: the layer decides, then the order, then the place in the tree.
struct Sorting {
    int layer = 0;
    int order = 0;
    auto operator<=>(const Sorting&) const = default;
};

/// The base of everything that can be seen. In the world each one has its own sorting; inside a `SortingGroup` or a
/// `Canvas` that of the group counts, and later objects of the tree lie over earlier ones.
class Visual : public Component {
    DESCRIBED(Visual)
public:
    Colour colour;
    std::string SortingLayer = "Default";
    int SortingOrder = 0;
    bool IsRaycastTarget = false;  ///< touches hit it, and not what lies beneath

    float Alpha() const { return colour.a; }
    void SetAlpha(float alpha) { colour.a = alpha; }

    /// Draws itself in the world. The tint holds the transparency of the groups around it, and goes over its own
    /// colour.
    virtual void Draw(Painter& painter, Colour tint) = 0;

    /// Where it is, in local coordinates; by default the object's rectangle.
    virtual Rect LocalBounds() const { return GetTransform().LocalRect(); }
    virtual bool Covers(Vector2 worldPoint) const { return LocalBounds().Contains(GetTransform().ToLocal(worldPoint)); }

    /// Whether its rectangle cuts off all that is beneath it.
    virtual bool ClipsChildren() const { return false; }

protected:
    /// How long a pixel of a 1080 x 1920 screen is in local coordinates: 1 in the interface. Objects without a
    /// rectangle are in the world.
    float PixelLength() const { return GetTransform().HasRect() ? 1 : 1 / PixelsPerUnit; }
};

/// One colour after another, evenly from 0 to 1; white when there are none.
Colour ColourAt(const std::vector<Colour>& colours, float part);

/// A picture in the world, `PixelsPerUnit` pixels to a unit, around the object's place.
class SpriteRenderer final : public Visual {
    DESCRIBED(SpriteRenderer)
public:
    std::shared_ptr<const Sprite> sprite;
    Vector2 Pivot{0.5f, 0.5f};
    std::optional<Vector2> Size;  ///< in units; by default the sprite's own. Sprites with borders stretch between them
    bool IsTiled = false;         ///< fills the size with many sprites in place of a large one
    float Shown = 1;              ///< how much of its height is drawn, from below
    Blend blend = Blend::Normal;

    Rect LocalBounds() const override;
    void Draw(Painter& painter, Colour tint) override;
};

/// Draws all that is beneath it as one thing, at one place in the order.
class SortingGroup final : public Component {
    DESCRIBED(SortingGroup)
public:
    std::string SortingLayer = "Default";
    int SortingOrder = 0;
};

}  // namespace Engine
