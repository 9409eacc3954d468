#pragma once

#include "Core/Core.h"
#include "Engine/Interface/Image.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Gives pictures and texts of the interface one colour, and the groups in it as well: those that it names, or all
/// beneath it when it names none.
///
///     "Button": { "OnClick": [{ "#Row.Set": "#888888" }, { "#Title.Animate": ["#47204F", "#E8432C", 0.3] }] }
class ColorGroup final : public Component {
    DESCRIBED(ColorGroup)
public:
    std::vector<Link<ColorGroup>> Groups;
    std::vector<Link<Label>> Texts;
    std::vector<Link<Image>> Images;

    void Set(Colour colour);
    void Animate(Colour from, Colour colour, float duration);
    void AutoPickUp();  ///< takes all that is beneath it by now

    void OnCreated() override;
};

/// Takes a colour in its own way.
class ColorAcceptor : public Component {
    DESCRIBED(ColorAcceptor)
public:
    virtual void SetColor(Colour colour) = 0;
};

/// Hands one colour to several that each do something else with it: a body, its trail.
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
