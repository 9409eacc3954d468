#pragma once

#include "Core/Texts/ILocalizationManager.h"
#include "Engine/Scene/Component.h"

namespace Core {

/// Turns something around while the language is written from right to left.
class RTLComponent : public Component, public ILocalizable {
    DESCRIBED(RTLComponent)
public:
    void Localize() final;

protected:
    virtual void Validate() = 0;  ///< turns it around; the second time that undoes the first

private:
    void Inject();

    ILocalizationManager* _manager = nullptr;
    Handle _registration;
    bool _rtl = false;
};

/// Mirrors its object.
class RTLTransform final : public RTLComponent {
    DESCRIBED(RTLTransform)
    void Validate() override;
};

/// Reverses the children of its object, for a row in which the first one begins.
class RTLChildOrder final : public RTLComponent {
    DESCRIBED(RTLChildOrder)
    void Validate() override;
};

/// Lays out the children of its object from the other side: what stood at the left end stands at the right one. A
/// grid begins there, whatever comes into it later.
class RTLPlaces final : public RTLComponent {
    DESCRIBED(RTLPlaces)
    void Validate() override;
};

/// Keeps its object readable inside a mirrored one, as it is at the start and when it gets another parent.
class NonMirrored final : public Component {
    DESCRIBED(NonMirrored)
public:
    void OnStart() override { Turn(); }
    void OnParentChanged() override { Turn(); }

private:
    void Turn();
    Vector2 _scale{1, 1};  // its own, unmirrored
};

}  // namespace Core
