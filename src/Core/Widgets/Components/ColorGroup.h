#pragma once

#include "Core/Core.h"
#include "Engine/Interface/Image.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Sets the same colour for images, texts and other groups of the interface: those in its lists or, by default, all
/// beneath it.
///
///     "Button": { "OnClick": [{ "#Row.Set": "#888888" }, { "#Title.Animate": ["#47204F", "#E8432C", 0.3] }] }
class ColorGroup final : public Component {
    DESCRIBED(ColorGroup)
public:
    std::vector<Link<ColorGroup>> Groups;
    std::vector<Link<Label>> Texts;
    std::vector<Link<Image>> Images;

    void Set(Colour colour);
    void Animate(Colour from, Colour to, float duration);
    void AutoPickUp();  ///< selects everything that is beneath it now

    void OnCreated() override;
};

/// Base of components that apply a colour, each in its own way.
class ColorAcceptor : public Component {
    DESCRIBED(ColorAcceptor)
public:
    virtual void SetColor(Colour colour) = 0;
};

/// Passes a colour on to several acceptors, for example to a body and its trail.
///
///     "ColorProxy": { "ColorAcceptors": ["#Body", "#Trail"] }
class ColorProxy final : public Component {
    DESCRIBED(ColorProxy)
public:
    void SetColor(Colour colour);

private:
    std::vector<Link<ColorAcceptor>> _colorAcceptors;
};

}  // namespace Core
