#pragma once

#include <array>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "Engine/Assets/Template.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Text/ShapedText.h"

namespace Engine {

/// Text in a rectangle of the interface. On an object without a rectangle it stands in the world, around the object's
/// place, `PixelsPerUnit` pixels to a unit.
///
/// Change its members at any time; it is laid out anew when it is next looked at. Parts of the text can have a colour
/// of their own: "Win <color=#E8432C>twice</color>!"
class Label final : public Visual, public INaturalSize {
    DESCRIBED(Label)
public:
    std::string Text;
    bool ReadsTags = true;  ///< off for what players write
    std::string Font = "Quicksand Bold";
    float Size = 42;                ///< in pixels of a 1080 x 1920 screen
    Vector2 Alignment{0.5f, 0.5f};  ///< (0, 0) is the lower left of the rectangle, (1, 1) the upper right
    bool Wraps = true;
    bool ShrinksToFit = true;  ///< too long a text gets smaller, down to this part of its size
    float LeastScale = 0.66f;
    float LineHeight = 1.35f;             ///< from line to line, in parts of the size
    float LetterSpacing = 0;              ///< more room after each letter, in parts of the size
    float Thickness = 1;                  ///< pixels added all around the letters
    std::optional<Colour> Shadow;         ///< a flat one, to the right and below
    Vector2 ShadowOffset{0.04f, -0.07f};  ///< in parts of the size

    /// One letter where it stands. Effects move, colour and hide it until the text is laid out anew.
    struct Letter {
        size_t character;                ///< its place in the text without tags
        std::array<Vector2, 4> corners;  ///< lower left, upper left, upper right, lower right; in local coordinates
        std::optional<Colour> colour;    ///< in place of the label's own
        float alpha = 1;
        float baseline = 0;     ///< the height on which it stands
        bool isVisible = true;  ///< blanks are not
    };

    /// In the order of reading.
    std::span<Letter> Letters();

    /// The letters have been made anew: the moment to bend or colour them.
    Signal<> OnLaidOut;

    /// Lays the text out again, which takes back what was done to its letters.
    void LayOut();

    /// The size that the text has once it has shrunk.
    float ShownSize();

    size_t CharacterCount() const { return Shaped().Characters().size(); }  ///< without tags

    /// The size of the text on one line, or with the line breaks that this width makes necessary.
    Vector2 PreferredSize(float width = std::numeric_limits<float>::infinity()) const;
    Vector2 NaturalSize() const override { return PreferredSize(); }
    float HeightFor(float width) const override { return Wraps ? PreferredSize(width).y : PreferredSize().y; }

    /// For writing: the thin rectangle before a character, and the character before which a point lies.
    Rect CaretAt(size_t character);
    size_t CharacterAt(Vector2 localPoint);

    void Draw(Painter& painter, Colour tint) override;

private:
    struct Drawn {  // what belongs to a letter
        Glyph glyph;
        Vector2 origin;  // where the glyph stands
        Rect box;        // where the letter's corners were
        std::shared_ptr<const GlyphPicture> picture;
        std::array<Vector2, 4> pixels;
    };
    struct Caret {
        size_t character;
        Vector2 foot;
    };

    const ShapedText& Shaped() const;
    auto Settings() const {
        return std::tie(Text, ReadsTags, Font, Size, Alignment, Wraps, ShrinksToFit, LeastScale, LineHeight,
                        LetterSpacing);
    }
    Rect Room() const;
    std::vector<ShapedText::Line> LinesAt(float size) const;
    std::vector<ShapedText::Line> BalancedLinesAt(float size) const;
    float FindSize() const;
    void AddLine(const ShapedText::Line& line, Vector2 start, float unit);
    Rect CaretRect(const Caret& caret) const;
    bool Place(Painter& painter);

    mutable std::optional<std::tuple<std::string, bool, std::string>> _shapedFrom;
    mutable ShapedText _shaped;

    std::optional<std::tuple<std::string, bool, std::string, float, Vector2, bool, bool, float, float, float>>
        _laidOutFrom;
    Rect _room;
    float _size = 0;
    std::vector<Letter> _letters;
    std::vector<Drawn> _drawn;
    std::vector<Caret> _carets;

    std::optional<Matrix> _lastPlace;  // on the screen, in the frame before
    bool _standsStill = true;
    float _pictureSize = 0;
};

}  // namespace Engine
