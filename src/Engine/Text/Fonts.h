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

/// A font file. Lengths in it are parts of the text's size.
class FontFace;

/// A character in the shape that a font gives it between its neighbours.
struct Glyph {
    const FontFace* face;
    uint32_t id;
    size_t character;  ///< the first one of the text that it shows
    float advance;     ///< from here to the next one
    Vector2 offset;    ///< from where it stands to where it is drawn
};

/// A glyph on the graphics card, in the size in which it is shown.
struct GlyphPicture {
    Patch patch;
    Vector2 corner;  ///< pixels from where the glyph is drawn to the picture's upper left corner, y up
    Vector2 size;    ///< in pixels
};

/// The fonts of the system. Characters that a font doesn't have come from the Noto fonts, which have all scripts.
class Fonts {
public:
    Fonts();
    ~Fonts();
    Fonts(const Fonts&) = delete;
    Fonts& operator=(const Fonts&) = delete;

    /// For characters that a font doesn't have: these are asked first, in this order. Returns those that are missing.
    std::vector<std::string> SetFallbacks(std::string_view font, const std::vector<std::string>& fallbacks);

    /// How far the font reaches above and below the line on which it stands.
    struct Reach {
        float up;
        float down;
    };
    Reach ReachOf(std::string_view font);

    /// The glyphs of one line from left to right, whatever its characters' own directions are.
    std::vector<Glyph> Shape(std::string_view font, std::u32string_view text, bool isRightToLeft);

    /// What a glyph covers, seen from where it is drawn; nothing for blanks.
    Rect InkOf(const Glyph& glyph);

    /// Draws a glyph, or gives the picture that is known. All sizes are pixels.
    std::shared_ptr<const GlyphPicture> Draw(Atlas& atlas, const Glyph& glyph, float size, float thickening);

private:
    FontFace* Open(const std::string& file, int index = 0);
    FontFace* Find(std::string_view font);
    FontFace* FindOther(char32_t character, std::string_view font, bool isJapanese);
    FontFace* FindNoto(char32_t character, std::string_view weight, bool isJapanese);
    std::vector<FontFace*> FindFor(std::u32string_view text, std::string_view font);

    struct Library;
    std::unique_ptr<Library> _library;
    std::map<std::string, std::unique_ptr<FontFace>, std::less<>>
        _faces;  // by file and index; null where there is none
    std::map<std::string, FontFace*, std::less<>> _fonts;
    std::map<std::string, std::vector<FontFace*>, std::less<>> _fallbacks;  // by font
    std::unordered_map<uint64_t, std::shared_ptr<const GlyphPicture>> _pictures;
};

}  // namespace Engine
