#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Text/Fonts.h"

namespace Engine {

/// A text in the shapes of its font, ready to be broken into lines. All lengths are parts of the text's size.
class ShapedText {
public:
    struct Line {
        size_t from;
        size_t to;
        float width;         // without the blanks at its end
        bool isCut = false;  // begins within a word
    };

    ShapedText() = default;
    ShapedText(std::string_view text, bool readsTags, std::string font);

    std::u32string_view Characters() const { return _characters; }  ///< without tags
    std::optional<Colour> ColourOf(size_t character) const { return _colours[character]; }
    bool IsRightToLeft() const { return _isRightToLeft; }

    /// Breaks only where the text says so, or also where a line would grow wider than this.
    std::vector<Line> Break(std::optional<float> width, float letterSpacing) const;

    /// From left to right.
    std::vector<Glyph> GlyphsOf(const Line& line) const;

private:
    void FindBreaks() const;
    float WidthOf(size_t from, size_t to, float letterSpacing) const;

    std::string _font;
    std::u32string _characters;
    std::vector<std::optional<Colour>> _colours;  // from tags, one a character
    std::vector<float> _advances;                 // the same, of the glyphs that show it
    bool _isRightToLeft = false;
    mutable std::vector<bool> _breaks;  // whether a line may begin at this character; found when first needed
};

}  // namespace Engine
