#pragma once

#include <limits>
#include <string>
#include <vector>

#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Atlas.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Signal.h"

namespace Engine {

/// A text of the interface. Change its members at any time; it is laid out anew when it is next looked at.
///
/// Parts of the text can have a colour of their own: "Win <color=#E8432C>twice</color>!"
class Label final : public Visual, public INaturalSize {
    DESCRIBED(Label)
public:
    std::string Text;
    std::string Font = "Quicksand Bold";
    float Size = 42;
    Vector2 Alignment{0.5f, 0.5f};  ///< (0, 0) is the lower left of the rectangle, (1, 1) the upper right
    bool Wraps = true;
    bool ShrinksToFit = true;       ///< too long a text gets smaller, down to this part of its size
    float LeastScale = 0.66f;
    float LineHeight = 1.2f;        ///< of the size
    float Thickness = 1;            ///< pixels added to every stroke
    std::optional<Colour> Shadow;   ///< a flat one, to the right and below
    Vector2 ShadowOffset{0.04f, -0.07f};  ///< of the size

    /// One letter where it stands. Effects change them.
    struct Letter {
        size_t character;               ///< its place in the text without tags
        std::array<Vector2, 4> corners;  ///< lower left, upper left, upper right, lower right; in local coordinates
        Colour colour;
        Atlas::Place picture;
    };
    std::vector<Letter>& Letters();
    size_t CharacterCount();  ///< without tags

    /// The letters have been made anew, so effects must be applied to them again.
    Signal<> OnLaidOut;

    /// The size of the text on one line, or with the line breaks that this width makes necessary.
    Vector2 PreferredSize(float width = std::numeric_limits<float>::infinity()) const;
    Vector2 NaturalSize() const override { return PreferredSize(); }

    void Draw(Painter& painter, Colour tint) override;

private:
    struct Line;
    struct Look {  // everything that the letters depend on
        std::string text, font;
        float size, least, lineHeight, thickness, pixels;
        Vector2 alignment, room, pivot;
        bool wraps, shrinks;
        Colour colour;
        bool operator==(const Look&) const = default;
    };
    std::vector<Line> BreakLines(const std::u32string& text, float width) const;
    void LayOut();
    float PixelsPerUnitOfText() const;

    std::optional<Look> _look;
    std::vector<Letter> _letters;
    size_t _characterCount = 0;
};

}  // namespace Engine
