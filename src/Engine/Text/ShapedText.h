#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Text/Fonts.h"

namespace Engine {

/// A text with the widths of its glyphs, ready to be broken into lines. All lengths are relative to the text size.
class ShapedText {
public:
    struct Line {
        size_t from;
        size_t to;
        float width;         // without blanks at the end
        bool isCut = false;  // whether it begins within a word
    };

    ShapedText() = default;
    ShapedText(std::string_view text, bool readsTags, std::string font);

    std::u32string_view Characters() const { return _characters; }  ///< without tags
    std::optional<Colour> ColourOf(size_t character) const { return _colours[character]; }
    bool IsRightToLeft() const { return _isRightToLeft; }

    /// Splits the text at its line breaks and, if a width is given, wherever a line would be wider.
    std::vector<Line> Break(std::optional<float> width, float letterSpacing) const;

    /// Returns the glyphs from left to right.
    std::vector<Glyph> GlyphsOf(const Line& line) const;

private:
    void FindBreaks() const;
    float WidthOf(size_t from, size_t to, float letterSpacing) const;

    std::string _font;
    std::u32string _characters;
    std::vector<std::optional<Colour>> _colours;  // from tags, one for each character
    std::vector<float> _advances;                 // total width of its glyphs, one for each character
    bool _isRightToLeft = false;
    mutable std::vector<bool> _breaks;  // whether a line may begin at each character; computed when first needed
};

}  // namespace Engine
