#pragma once

#include "Core/Texts/ILocalizationManager.h"
#include "Engine/Scene/Component.h"

namespace Core {

/// Mirrors something while the language is written from right to left.
class RTLComponent : public Component, public ILocalizable {
    DESCRIBED(RTLComponent)
public:
    void Localize() final;

protected:
    virtual void Validate() = 0;  ///< mirrors it; a second call restores the original

private:
    void Inject();

    ILocalizationManager* _manager = nullptr;
    Handle _registration;
    bool _isMirrored = false;
};

/// Mirrors its object horizontally.
class RTLTransform final : public RTLComponent {
    DESCRIBED(RTLTransform)
    void Validate() override;
};

/// Reverses the order of its object's children, for rows whose layout follows that order.
class RTLChildOrder final : public RTLComponent {
    DESCRIBED(RTLChildOrder)
    void Validate() override;
};

/// Mirrors the positions of its object's children: those at the left end move to the right end. A `GridLayout` starts
/// at the other side instead, also for children that are added later.
class RTLPositions final : public RTLComponent {
    DESCRIBED(RTLPositions)
    void Validate() override;
};

/// Keeps its object readable inside a mirrored parent. Adjusts it at the start and when its parent changes.
class NonMirrored final : public Component {
    DESCRIBED(NonMirrored)
public:
    void OnStart() override { AdjustScale(); }
    void OnParentChanged() override { AdjustScale(); }

private:
    void AdjustScale();
    Vector2 _scale{1, 1};  // the scale without mirroring
};

}  // namespace Core
