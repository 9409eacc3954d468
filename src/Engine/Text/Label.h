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

/// A text in a rectangle of the interface. On an object without a rectangle it is in the world, at the position of the
/// object and with `PixelsPerUnit` pixels per unit.
///
/// Its members can be changed at any time; the layout is updated when it is next needed. Parts of the text can have
/// their own colour: "Win <color=#E8432C>twice</color>!"
class Label final : public Visual, public INaturalSize {
    DESCRIBED(Label)
public:
    std::string Text;
    bool ReadsTags = true;  ///< set to false for texts that players write
    std::string Font = "Quicksand Bold";
    float Size = 42;                ///< in pixels of a 1080 x 1920 screen
    Vector2 Alignment{0.5f, 0.5f};  ///< (0, 0) is the lower left of the rectangle, (1, 1) the upper right
    bool Wraps = true;
    bool ShrinksToFit = true;  ///< shrinks a text that is too long, at most to `MinScale` of its size
    float MinScale = 0.66f;
    float LineHeight = 1.35f;             ///< distance between lines, relative to the size
    float LetterSpacing = 0;              ///< additional space after each letter, relative to the size
    float Thickness = 1;                  ///< pixels added to the letters on all sides
    std::optional<Colour> Shadow;         ///< colour of a flat shadow
    Vector2 ShadowOffset{0.04f, -0.07f};  ///< relative to the size

    /// A letter with its position. Effects can move, colour and hide it until the next layout.
    struct Letter {
        size_t character;                ///< index in the text without tags
        std::array<Vector2, 4> corners;  ///< lower left, upper left, upper right, lower right; in local coordinates
        std::optional<Colour> colour;    ///< replaces the colour of the label
        float alpha = 1;
        float baseline = 0;     ///< y of the baseline, in local coordinates
        bool isVisible = true;  ///< false for blanks
    };

    /// The letters in reading order.
    std::span<Letter> Letters();

    /// Raised after each layout. Effects that move or colour letters must be applied again, since all letters are new.
    Signal<> OnLaidOut;

    /// Lays out the text again, which removes all effects from the letters.
    void LayOut();

    /// The size of the text after it has shrunk to fit.
    float ShownSize();

    size_t CharacterCount() const { return Shaped().Characters().size(); }  ///< without tags

    /// The size that the text needs if its lines are at most this wide.
    Vector2 PreferredSize(float width = std::numeric_limits<float>::infinity()) const;
    Vector2 NaturalSize() const override { return PreferredSize(); }
    float HeightFor(float width) const override { return Wraps ? PreferredSize(width).y : PreferredSize().y; }

    /// For text input: the thin rectangle before a character, and the character whose caret is nearest to a point.
    Rect CaretAt(size_t character);
    size_t CharacterAt(Vector2 localPoint);

    void Draw(Painter& painter, Colour tint) override;

private:
    struct DrawnLetter {
        Glyph glyph;
        Vector2 origin;  // where the glyph is drawn
        Rect box;        // area between the original corners of the letter
        std::shared_ptr<const GlyphPicture> picture;
        std::array<Vector2, 4> pixels;  // corners of the picture on the screen
    };
    struct Caret {
        size_t character;
        Vector2 position;  // on the baseline
    };

    const ShapedText& Shaped() const;
    auto Settings() const {
        return std::tie(Text, ReadsTags, Font, Size, Alignment, Wraps, ShrinksToFit, MinScale, LineHeight,
                        LetterSpacing);
    }
    Rect TextArea() const;
    std::vector<ShapedText::Line> LinesAt(float size) const;
    std::vector<ShapedText::Line> BalancedLinesAt(float size) const;
    float FindSize() const;
    void AddLine(const ShapedText::Line& line, Vector2 start, float unit);
    Rect CaretRect(const Caret& caret) const;
    bool PlaceLetters(Painter& painter);
    void PlacePicture(DrawnLetter& drawn, const Letter& letter, float unit) const;

    mutable std::optional<std::tuple<std::string, bool, std::string>> _shapedFrom;  // text, `ReadsTags` and font
    mutable ShapedText _shaped;

    // The last layout, and the settings and rectangle from which it was made.
    std::optional<std::tuple<std::string, bool, std::string, float, Vector2, bool, bool, float, float, float>>
        _laidOutFrom;
    Rect _area;
    float _size = 0;
    std::vector<Letter> _letters;
    std::vector<DrawnLetter> _drawn;  // one for each letter
    std::vector<Caret> _carets;

    std::optional<Matrix> _lastTransform;  // transform to pixels in the last frame
    bool _standsStill = true;
    float _pictureSize = 0;
};

}  // namespace Engine
