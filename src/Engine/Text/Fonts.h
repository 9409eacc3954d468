#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Engine/Graphics/Atlas.h"

namespace Engine {

/// A font file. Its lengths are relative to the size of the text.
class FontFace;

/// The shape of one or more characters in a font. It can depend on their neighbours.
struct Glyph {
    const FontFace* face;
    uint32_t id;
    size_t character;  ///< index of the first character that it shows
    float advance;     ///< distance to the next glyph
    Vector2 offset;    ///< from its position in the line to where it is drawn
};

/// A glyph that was drawn into the atlas, in the size in which it is shown.
struct GlyphPicture {
    Patch patch;
    Vector2 corner;  ///< pixels from the origin of the glyph to the picture's upper left corner, y up
    Vector2 size;    ///< in pixels
};

/// The fonts of the system. If a font lacks a character, it comes from the Noto fonts, which have all scripts.
class Fonts {
public:
    Fonts();
    ~Fonts();
    Fonts(const Fonts&) = delete;
    Fonts& operator=(const Fonts&) = delete;

    /// Sets fonts for characters that a font lacks. They are tried in this order, before the Noto fonts. Returns those
    /// that are not installed.
    std::vector<std::string> SetFallbacks(std::string_view font, const std::vector<std::string>& fallbacks);

    /// The heights of a font above and below the baseline.
    struct Metrics {
        float ascent;
        float descent;
    };
    Metrics MetricsOf(std::string_view font);

    /// Returns the glyphs of one line from left to right, whatever the direction of its characters is.
    std::vector<Glyph> Shape(std::string_view font, std::u32string_view text, bool isRightToLeft);

    /// Returns the visible area of a glyph, relative to where it is drawn. It is empty for blanks.
    Rect InkOf(const Glyph& glyph);

    /// Draws a glyph into the atlas, or returns the picture from an earlier call. All sizes are in pixels.
    std::shared_ptr<const GlyphPicture> Draw(Atlas& atlas, const Glyph& glyph, float size, float thickening);

private:
    FontFace* Open(const std::string& file, int index = 0);
    FontFace* Find(std::string_view font);
    FontFace* FindFallback(char32_t character, std::string_view font, bool isJapanese);
    FontFace* FindNoto(char32_t character, std::string_view weight, bool isJapanese);
    std::vector<FontFace*> FindFor(std::u32string_view text, std::string_view font);

    std::shared_ptr<const GlyphPicture> Render(Atlas& atlas, const Glyph& glyph, float size, float thickening) const;

    struct Library;
    std::unique_ptr<Library> _library;
    std::map<std::string, std::unique_ptr<FontFace>> _faces;  // by file and index; null if there is no such font
    std::map<std::string, FontFace*, std::less<>> _fonts;     // by name
    std::map<std::string, std::vector<FontFace*>, std::less<>> _fallbacks;  // by font
    std::unordered_map<uint64_t, std::shared_ptr<const GlyphPicture>> _pictures;
};

}  // namespace Engine
