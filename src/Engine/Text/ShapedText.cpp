/*
 * Turns text with colour tags into characters with colours and widths, and splits these into
 * lines. The constructor strips the tags, shapes each paragraph once and adds up the glyph widths
 * per character. Break works from those sums alone, so another width needs no new shaping, while
 * GlyphsOf shapes again to get the glyphs of one line. The places where a line may begin are found
 * at the first Break with a width and kept for later calls.
 */
#include "Engine/Text/ShapedText.h"

#include <unicode/brkiter.h>
#include <unicode/uchar.h>

#include <algorithm>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/GeometryForms.h"
#include "Engine/Basics/Strings.h"

namespace Engine {

namespace {

/// A tag at the beginning of a text: its length, and the colour that it sets.
struct Tag {
    size_t length;
    std::optional<Colour> colour;  // none for a closing tag
};
// For an opening tag with the value red, the value starts at 7, the closing bracket is at 10 and
// the length is 11. If ReadColour rejects the value, there is no tag, and the constructor keeps
// the characters as ordinary text.
std::optional<Tag> ReadTag(std::string_view text) {
    constexpr std::string_view begin = "<color=", end = "</color>";
    if (text.starts_with(end)) return Tag{end.size(), {}};
    const size_t close = text.find('>');
    if (!text.starts_with(begin) || close == std::string_view::npos) return {};
    std::string_view value = text.substr(begin.size(), close - begin.size());
    if (value.size() > 2 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    const auto colour = ReadColour(value);
    return colour ? std::optional(Tag{close + 1, colour}) : std::nullopt;
}

bool IsBlank(char32_t character) { return u_isUWhiteSpace(static_cast<UChar32>(character)) != 0; }

/// Whether the text is read from right to left. The first letter with a direction decides.
bool ReadsFromRight(std::u32string_view text) {
    // Digits and punctuation are passed over. Without a deciding letter, the text counts as left
    // to right.
    for (const char32_t character : text) {
        const UCharDirection direction = u_charDirection(static_cast<UChar32>(character));
        if (direction == U_LEFT_TO_RIGHT) return false;
        if (direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC) return true;
    }
    return false;
}

}  // namespace

ShapedText::ShapedText(std::string_view text, bool readsTags, std::string font) : _font(std::move(font)) {
    // The bottom entry means no colour. It is never popped, so back() stays valid after surplus
    // closing tags.
    std::vector<std::optional<Colour>> colours{{}};
    while (!text.empty()) {
        const auto tag = readsTags ? ReadTag(text) : std::nullopt;
        if (tag && tag->colour)
            colours.push_back(tag->colour);
        else if (tag && colours.size() > 1)
            colours.pop_back();
        // Searching from 1 takes a '<' that begins no tag as text. From 0, the length would be 0
        // and the loop would not end.
        const size_t length = tag ? tag->length : std::min(text.find('<', 1), text.size());
        if (!tag) _characters += ToCharacters(text.substr(0, length));
        _colours.resize(_characters.size(), colours.back());
        text.remove_prefix(length);
    }
    _isRightToLeft = ReadsFromRight(_characters);
    // Must come before Break, which reads the advances through WidthOf. They are still 0 then, so
    // only the ranges of these paragraphs are used.
    _advances.resize(_characters.size());
    for (const Line& paragraph : Break({}, 0)) {
        for (const Glyph& glyph : GlyphsOf(paragraph)) _advances[glyph.character] += glyph.advance;
    }
}

std::vector<Glyph> ShapedText::GlyphsOf(const Line& line) const {
    auto glyphs = Current<Fonts>().Shape(_font, std::u32string_view(_characters).substr(line.from, line.to - line.from),
                                         _isRightToLeft);
    // Shape sees only the line's part of the text, so its positions are moved to those of the
    // whole text.
    for (Glyph& glyph : glyphs) glyph.character += line.from;
    return glyphs;
}

// Spacing counts between characters only: two advances of 0.5 with a spacing of 0.1 give 1.1, with
// or without blanks after them.
float ShapedText::WidthOf(size_t from, size_t to, float letterSpacing) const {
    while (to > from && IsBlank(_characters[to - 1])) --to;
    float width = 0;
    for (size_t i = from; i < to; ++i) width += _advances[i] + letterSpacing;
    return to > from ? width - letterSpacing : 0;
}

std::vector<ShapedText::Line> ShapedText::Break(std::optional<float> width, float letterSpacing) const {
    if (width) FindBreaks();
    std::vector<Line> lines;
    size_t from = 0;
    const auto add = [&](size_t to) {
        // After a line break the first two tests decide, so _breaks is not read when Break runs
        // without a width and it may be empty.
        const bool isCut = from > 0 && _characters[from - 1] != '\n' && !_breaks[from];
        lines.push_back({from, to, WidthOf(from, to, letterSpacing), isCut});
        from = to;
    };
    size_t lastBreak = 0;
    float lineWidth = 0;
    for (size_t i = 0; i < _characters.size(); ++i) {
        if (_characters[i] == '\n') {
            add(i);
            from = lastBreak = i + 1;
            lineWidth = 0;
            continue;
        }
        if (!width) continue;
        if (_breaks[i]) lastBreak = i;
        lineWidth += _advances[i];
        // With letters of 1, a blank of 0.5, no spacing and a width of 3, "ab cd" reaches 3.5 at c
        // and breaks before it. Blanks may hang over the edge, and a line keeps at least one
        // character.
        if (lineWidth > *width && !IsBlank(_characters[i]) && i > from) {
            add(lastBreak > from ? lastBreak : i);  // a word longer than a line is cut
            lineWidth = WidthOf(from, i + 1, letterSpacing);
        }
        lineWidth += letterSpacing;
    }
    // Runs even if nothing is left, so an empty text has one empty line, and so does the end of a
    // text after a final line break.
    add(_characters.size());
    return lines;
}

void ShapedText::FindBreaks() const {
    if (!_breaks.empty() || _characters.empty()) return;
    _breaks.resize(_characters.size());
    icu::UnicodeString text;
    std::vector<size_t> characterAt;  // for each UTF-16 unit of ICU's text
    for (size_t character = 0; character < _characters.size(); ++character) {
        text.append(static_cast<UChar32>(_characters[character]));
        // A character above U+FFFF takes two units, and both lead back to it: if one is followed
        // by b, the entries are 0, 0, 1.
        characterAt.resize(static_cast<size_t>(text.length()), character);
    }
    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<icu::BreakIterator> breaks(
        icu::BreakIterator::createLineInstance(icu::Locale::getRoot(), status));
    // All entries stay false then, so lines that are too wide are cut between characters.
    if (U_FAILURE(status)) return;
    breaks->setText(text);
    for (int32_t unit = breaks->next(); unit != icu::BreakIterator::DONE && unit < text.length(); unit = breaks->next())
        _breaks[characterAt[static_cast<size_t>(unit)]] = true;
}

}  // namespace Engine
