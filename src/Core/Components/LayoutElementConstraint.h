#pragma once

#include "Core/Core.h"
#include "Engine/Assets/Template.h"

namespace Core {

/// Lets the object grow with the text or layout on it, but only so far. Put a `SizeFitter` beside it.
class LayoutElementConstraint final : public Component, public INaturalSize {
    DESCRIBED(LayoutElementConstraint)
public:
    float MaxWidth = 0;  ///< 0 is no limit
    float MaxHeight = 0;

    Vector2 NaturalSize() const override;
    float HeightFor(float width) const override;
    int SizePriority() const override;

private:
    mutable bool _asksOthers = false;
};

}  // namespace Core
