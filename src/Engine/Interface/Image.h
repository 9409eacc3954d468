#pragma once

#include "Engine/Assets/Template.h"
#include "Engine/Basics/Names.h"
#include "Engine/Graphics/Visual.h"

namespace Engine {

enum class FillFrom { Left, Right, Bottom, Top, Clockwise, ClockwiseFromBottom };
template<>
inline constexpr auto NamesOf<FillFrom> = Names<FillFrom>({
    {FillFrom::Left, "Left"},
    {FillFrom::Right, "Right"},
    {FillFrom::Bottom, "Bottom"},
    {FillFrom::Top, "Top"},
    {FillFrom::Clockwise, "Clockwise"},
    {FillFrom::ClockwiseFromBottom, "ClockwiseFromBottom"},
});

/// A picture in the interface. It fills the rectangle, but is never smaller than the borders of its sprite. Without a
/// sprite, it is a plain rectangle.
class Image final : public Visual, public INaturalSize {
    DESCRIBED(Image)
public:
    Image() { IsRaycastTarget = true; }

    std::shared_ptr<const Sprite> sprite;
    bool IsTiled = false;
    bool KeepsAspect = false;  ///< centred, and as large as fits into the rectangle without being stretched
    float FillAmount = 1;      ///< part of it that is visible, from 0 to 1
    FillFrom FillOrigin = FillFrom::Left;
    Vector2 FillCentre{0.5f, 0.5f};  ///< centre of a clockwise fill, relative to the size

    Vector2 NaturalSize() const override { return sprite ? sprite->size : Vector2{100, 100}; }
    int SizePriority() const override { return -1; }  ///< behind a text or a layout, it is only the background
    void SetNativeSize() { GetTransform().SetSize(NaturalSize()); }

    void Draw(Painter& painter, Colour tint) override;
};

}  // namespace Engine
