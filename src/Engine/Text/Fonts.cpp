/*
 * Turns text into glyphs and glyphs into pictures in an atlas, with ICU, FreeType and Raqm.
 * `Shape` chooses a font for each character, lets Raqm lay out the text and returns measures as
 * multiples of the text size. `Draw` renders such a glyph at a real size and keeps the picture
 * under a key for later calls. `_faces` owns the opened fonts, and the other tables point into it.
 * Since `Shape` and `Render` use the same faces at different sizes, each sets the size before it
 * loads anything.
 */
#include "Engine/Text/Fonts.h"

#include <fmt/format.h>
#include <ft2build.h>
#include <raqm.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>

#include <algorithm>
#include <array>
#include <cctype>

#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include "Engine/Basics/Finally.h"
#include "Engine/Basics/Log.h"

namespace Engine {

namespace {

// The size is divided out again after shaping, so one result serves all text sizes.
constexpr int ShapingSize = 1000;  // in pixels; large, to avoid rounding errors

UScriptCode ScriptOf(char32_t character) {
    UErrorCode status = U_ZERO_ERROR;
    return uscript_getScript(static_cast<UChar32>(character), &status);
}

/// Fonts that share one file, in this order.
constexpr std::array<std::string_view, 4> EastAsian{"NotoSansCJKJP", "NotoSansCJKKR", "NotoSansCJKSC", "NotoSansCJKTC"};
std::string EastAsianFile(std::string_view weight) {
    return fmt::format("/usr/share/fonts/opentype/noto/NotoSansCJK-{}.ttc", weight);
}

// FreeType counts in 64ths of a pixel: 12.5 pixels become 800.
FT_F26Dot6 ToFixed(float pixels) { return std::lround(pixels * 64); }

}  // namespace

// Owns the FreeType face, so it must be destroyed before the library. The number identifies the
// face in the picture keys of `Draw` and must be unique.
class FontFace {
public:
    FontFace(FT_Face face, size_t number) : face(face), number(number) {}
    ~FontFace() { FT_Done_Face(face); }

    const FT_Face face;
    const size_t number;

    // Index 0 is the glyph for missing characters.
    bool Has(char32_t character) const { return FT_Get_Char_Index(face, character) != 0; }
    /// Converts a length of the font file to a multiple of the text size.
    float ToRelative(FT_Pos length) const { return static_cast<float>(length) / face->units_per_EM; }
};

struct Fonts::Library {
    FT_Library types = nullptr;
    FT_Stroker stroker = nullptr;
    Library() {
        if (FT_Init_FreeType(&types) != 0 || FT_Stroker_New(types, &stroker) != 0)
            throw std::runtime_error("FreeType can't be initialised");
    }
    ~Library() {
        // The stroker was made from the library and has to go first.
        FT_Stroker_Done(stroker);
        FT_Done_FreeType(types);
    }
};

Fonts::Fonts() : _library(std::make_unique<Library>()) {}
Fonts::~Fonts() = default;

// ---- Selection of fonts --------------------------------------------------------------------------------------------

FontFace* Fonts::Open(const std::string& file, int index) {
    // Inserts an empty entry first, so a file that can't be opened is remembered as null and not
    // tried again.
    const auto [entry, isNew] = _faces.try_emplace(fmt::format("{}#{}", file, index));
    FT_Face face = nullptr;
    // The new entry is already counted, so numbers start at 1. They stay unique as long as entries
    // are not removed.
    if (isNew && FT_New_Face(_library->types, file.c_str(), index, &face) == 0)
        entry->second = std::make_unique<FontFace>(face, _faces.size());
    return entry->second.get();
}

/// Returns a font by its name, or null. "Noto Sans Bold" is noto/NotoSans-Bold.ttf, and "Noto Sans CJK JP Bold" is a
/// part of noto/NotoSansCJK-Bold.ttc.
FontFace* Fonts::Find(std::string_view font) {
    // A null result is stored as well, so a missing font is logged only once.
    if (const auto found = _fonts.find(font); found != _fonts.end()) return found->second;
    // The last word is the weight and the first one, in lower case, the folder: "Quicksand Bold"
    // leads to quicksand/Quicksand-Bold.ttf.
    const size_t end = font.rfind(' ');
    const std::string_view weight = font.substr(end + 1);
    std::string folder(font.substr(0, font.find(' '))), family(font.substr(0, end));
    std::ranges::transform(folder, folder.begin(),
                           [](unsigned char letter) { return static_cast<char>(std::tolower(letter)); });
    std::erase(family, ' ');
    // The position in the list is also the index in the collection: "Noto Sans CJK KR Bold" is
    // font 1 of its file.
    const auto eastAsian = std::ranges::find(EastAsian, family);
    FontFace* face = eastAsian != EastAsian.end()
                         ? Open(EastAsianFile(weight), static_cast<int>(eastAsian - EastAsian.begin()))
                         : Open(fmt::format("/usr/share/fonts/truetype/{}/{}-{}.ttf", folder, family, weight));
    if (!face)
        Log::Error(
            "[Fonts] The font \"{}\" is not installed. For the game's fonts: apt install fonts-quicksand "
            "fonts-noto-core fonts-noto-cjk",
            font);
    _fonts.emplace(font, face);
    return face;
}

// Replaces the earlier list for this font. The order given is the order of preference, and the
// names that were not found are returned.
std::vector<std::string> Fonts::SetFallbacks(std::string_view font, const std::vector<std::string>& fallbacks) {
    std::vector<std::string> missing;
    std::vector<FontFace*>& faces = _fallbacks[std::string(font)];
    faces.clear();
    for (const std::string& fallback : fallbacks) {
        if (FontFace* face = Find(fallback))
            faces.push_back(face);
        else
            missing.push_back(fallback);
    }
    return missing;
}

FontFace* Fonts::FindFallback(char32_t character, std::string_view font, bool isJapanese) {
    if (const auto fallbacks = _fallbacks.find(font); fallbacks != _fallbacks.end()) {
        for (FontFace* face : fallbacks->second) {
            if (face->Has(character)) return face;
        }
    }
    // Only two weights are requested here: a name ending in "Bold", which includes "SemiBold",
    // asks for Bold and any other for Regular.
    return FindNoto(character, font.ends_with("Bold") ? "Bold" : "Regular", isJapanese);
}

// Derives the file from the character's script, then tries general fonts and finally the East
// Asian ones. Each candidate must contain the character; if none does, the result is null.
FontFace* Fonts::FindNoto(char32_t character, std::string_view weight, bool isJapanese) {
    const auto findByScript = [&](std::string script) -> FontFace* {
        // ICU writes "Old_Italic", while the file name has "OldItalic".
        std::erase(script, '_');
        // Regular steps in if the wanted weight is not installed or lacks the character.
        for (const std::string_view style : {weight, std::string_view("Regular")}) {
            FontFace* face = Open(fmt::format("/usr/share/fonts/truetype/noto/NotoSans{}-{}.ttf", script, style));
            if (face && face->Has(character)) return face;
        }
        return nullptr;
    };
    const auto findEastAsian = [&](int variant) -> FontFace* {
        FontFace* face = Open(EastAsianFile(weight), variant);
        return face && face->Has(character) ? face : nullptr;
    };
    // These are positions in `EastAsian` and must change with it.
    constexpr int Japanese = 0, Korean = 1, Simplified = 2, Traditional = 3;
    const UScriptCode script = ScriptOf(character);
    FontFace* face = nullptr;
    switch (script) {
        case USCRIPT_HIRAGANA:
        case USCRIPT_KATAKANA: face = findEastAsian(Japanese); break;
        case USCRIPT_HANGUL: face = findEastAsian(Korean); break;
        case USCRIPT_BOPOMOFO: face = findEastAsian(Traditional); break;
        // Chinese and Japanese share these characters but draw some of them differently, so the
        // kana elsewhere in the text decide.
        case USCRIPT_HAN: face = findEastAsian(isJapanese ? Japanese : Simplified); break;
        default: face = findByScript(uscript_getName(script));
    }
    // Reached without a face if the script has no font of its own or that font lacks the
    // character. The first match wins.
    for (const char* generalFont : {"", "Symbols", "Symbols2", "Math"}) {
        if (!face) face = findByScript(generalFont);
    }
    return face ? face : findEastAsian(isJapanese ? Japanese : Simplified);
}

/// Returns a font for each character. If the text's font lacks a letter, the letter's whole script uses another one.
std::vector<FontFace*> Fonts::FindFor(std::u32string_view text, std::string_view font) {
    FontFace* mainFace = Find(font);
    std::vector<UScriptCode> foreignScripts;
    bool isJapanese = false;
    // A separate first pass is needed because a letter near the end can change the font of
    // characters before it.
    for (const char32_t character : text) {
        const UScriptCode script = ScriptOf(character);
        // Common and inherited characters have the lowest codes and are left out. Otherwise one
        // missing symbol would move all digits and spaces to another font.
        if (script > USCRIPT_INHERITED && (!mainFace || !mainFace->Has(character))) foreignScripts.push_back(script);
        isJapanese = isJapanese || script == USCRIPT_HIRAGANA || script == USCRIPT_KATAKANA;
    }
    std::vector<FontFace*> faces;
    for (const char32_t character : text) {
        // Accents and joiners use the font of the character before them.
        const bool joins =
            !faces.empty() && (U_GET_GC_MASK(static_cast<UChar32>(character)) & (U_GC_M_MASK | U_GC_CF_MASK)) != 0;
        FontFace* face = joins ? faces.back() : mainFace;
        // If the font lacks one Cyrillic letter, all Cyrillic letters of the text look for a
        // fallback, so that words are not mixed, while Latin ones stay.
        if (!joins && (!mainFace || !mainFace->Has(character) ||
                       std::ranges::find(foreignScripts, ScriptOf(character)) != foreignScripts.end())) {
            // Without a fallback the main font remains, so an entry is null only if the main font
            // is missing, too.
            if (FontFace* fallback = FindFallback(character, font, isJapanese)) face = fallback;
        }
        faces.push_back(face);
    }
    return faces;
}

// ---- Shaping -------------------------------------------------------------------------------------------------------

Fonts::Metrics Fonts::MetricsOf(std::string_view font) {
    const FontFace* face = Find(font);
    // FreeType's descender is negative below the baseline. With 1000 units, 1050 and -290 become
    // 1.05 and 0.29.
    return face ? Metrics{face->ToRelative(face->face->ascender), face->ToRelative(-face->face->descender)}
                : Metrics{1, 0.25f};
}

// The result is also empty if a character has no font at all or if the layout fails.
std::vector<Glyph> Fonts::Shape(std::string_view font, std::u32string_view text, bool isRightToLeft) {
    std::vector<Glyph> glyphs;
    if (text.empty()) return glyphs;
    const std::vector<FontFace*> faces = FindFor(text, font);
    if (std::ranges::find(faces, nullptr) != faces.end()) return glyphs;

    raqm_t* layout = raqm_create();
    const Finally free([&] { raqm_destroy(layout); });
    static_assert(sizeof(char32_t) == sizeof(uint32_t));
    // With UTF-32, the clusters that Raqm returns are indices of characters and so fit `faces`.
    raqm_set_text(layout, reinterpret_cast<const uint32_t*>(text.data()), text.size());
    raqm_set_par_direction(layout, isRightToLeft ? RAQM_DIRECTION_RTL : RAQM_DIRECTION_LTR);
    // Joins neighbours with the same font: the fonts A, A, B, A give the ranges 0 to 2, 2 to 3 and
    // 3 to 4.
    for (size_t from = 0, to; from < faces.size(); from = to) {
        to = static_cast<size_t>(std::ranges::find_if(faces.begin() + static_cast<ptrdiff_t>(from), faces.end(),
                                                      [&](const FontFace* face) { return face != faces[from]; }) -
                                 faces.begin());
        // `Render` may have left this face at another size.
        FT_Set_Char_Size(faces[from]->face, 0, ShapingSize * 64, 72, 72);
        raqm_set_freetype_face_range(layout, faces[from]->face, from, to - from);
    }
    // Hinting would fit the advances to the pixels of this size, and they would no longer scale to
    // others.
    raqm_set_freetype_load_flags(layout, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP);
    if (!raqm_layout(layout)) return glyphs;

    size_t count = 0;
    const raqm_glyph_t* shaped = raqm_get_glyphs(layout, &count);
    // An advance of 32000 is 500 pixels at the shaping size, so 0.5 of the text size.
    const auto toRelative = [](int length) { return static_cast<float>(length) / (ShapingSize * 64); };
    for (const raqm_glyph_t& glyph : std::span(shaped, count)) {
        glyphs.push_back({faces[glyph.cluster],
                          glyph.index,
                          glyph.cluster,
                          toRelative(glyph.x_advance),
                          {toRelative(glyph.x_offset), toRelative(glyph.y_offset)}});
    }
    return glyphs;
}

Rect Fonts::InkOf(const Glyph& glyph) {
    // Works in units of the font file, so the size last set on the face has no influence. A glyph
    // that can't be loaded has no ink.
    if (FT_Load_Glyph(glyph.face->face, glyph.id, FT_LOAD_NO_SCALE) != 0) return {};
    const FT_Glyph_Metrics& metrics = glyph.face->face->glyph->metrics;
    const auto toRelative = [&](FT_Pos length) { return glyph.face->ToRelative(length); };
    // The bearing is the upper edge, so the height leads down to the lower one: 700 - 900 is 200
    // units below the baseline.
    return {{toRelative(metrics.horiBearingX), toRelative(metrics.horiBearingY - metrics.height)},
            {toRelative(metrics.width), toRelative(metrics.height)}};
}

// ---- Pictures ------------------------------------------------------------------------------------------------------

std::shared_ptr<const GlyphPicture> Fonts::Draw(Atlas& atlas, const Glyph& glyph, float size, float thickening) {
    // Packs 16 bits for the font, 16 for the glyph, 20 for the size and 12 for the thickening. A
    // size of 20 is stored as 1280, and sizes that round to the same 64th of a pixel share a
    // picture.
    const uint64_t key = static_cast<uint64_t>(glyph.face->number) << 48 | static_cast<uint64_t>(glyph.id) << 32 |
                         static_cast<uint64_t>(ToFixed(size) & 0xFFFFF) << 12 |
                         static_cast<uint64_t>(ToFixed(thickening) & 0xFFF);
    constexpr size_t MaxPictures = 4000;
    // Drops pictures that only this table holds. This must come before the reference below is
    // taken, as it could erase that entry.
    if (_pictures.size() > MaxPictures)
        std::erase_if(_pictures, [](const auto& entry) { return entry.second.use_count() == 1; });
    std::shared_ptr<const GlyphPicture>& picture = _pictures[key];
    // A picture whose patch is lost is replaced by a new object. Holders of the old one have to
    // call `Draw` again.
    if (!picture || picture->patch.IsLost()) picture = Render(atlas, glyph, size, thickening);
    return picture;
}

std::shared_ptr<const GlyphPicture> Fonts::Render(Atlas& atlas, const Glyph& glyph, float size,
                                                  float thickening) const {
    auto picture = std::make_shared<GlyphPicture>();
    const FT_Face face = glyph.face->face;
    FT_Set_Char_Size(face, 0, ToFixed(size), 72, 72);
    FT_Glyph outline = nullptr;
    if (FT_Load_Glyph(face, glyph.id, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) == 0 &&
        FT_Get_Glyph(face->glyph, &outline) == 0) {
        // Captures the variable by reference, because the stroker and the conversion below free
        // the glyph and put another in its place.
        const Finally free([&] { FT_Done_Glyph(outline); });
        if (const FT_F26Dot6 radius = ToFixed(thickening); radius > 0) {
            FT_Stroker_Set(_library->stroker, radius, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
            // Takes only the outer border, which when filled gives a thicker letter and not a
            // ring.
            FT_Glyph_StrokeBorder(&outline, _library->stroker, false, true);
        }
        if (FT_Glyph_To_Bitmap(&outline, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
            const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(outline);
            const FT_Bitmap& bitmap = drawn->bitmap;
            // White, with a transparent border of one pixel, so that the edges of rotated letters are smooth.
            Pixels image(static_cast<int>(bitmap.width) + 2, static_cast<int>(bitmap.rows) + 2);
            // The alpha is 0 here. The loop adds the coverage as the top byte, so 128 gives
            // 0x80FFFFFF.
            std::ranges::fill(image.argb, 0xFFFFFF);
            for (unsigned y = 0; y < bitmap.rows; ++y) {
                // Rows are `pitch` bytes apart, which can be more than the width.
                const unsigned char* from = bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch;
                uint32_t* to = &image.argb[static_cast<size_t>(y + 1) * image.width + 1];
                for (unsigned x = 0; x < bitmap.width; ++x) to[x] |= static_cast<uint32_t>(from[x]) << 24;
            }
            // The border moves the upper left corner by one pixel each way: left 2 and top 15
            // become (1, 16).
            picture->corner = {static_cast<float>(drawn->left - 1), static_cast<float>(drawn->top + 1)};
            picture->size = {static_cast<float>(image.width), static_cast<float>(image.height)};
            picture->patch = atlas.Add(image);
        }
    }
    // Also reached if loading or rendering failed. The small substitute keeps `Draw` from
    // rendering and logging the glyph again at each call.
    if (picture->patch.IsLost()) {
        Log::Warning("[Fonts] Glyph {} can't be drawn", glyph.id);
        picture->patch = atlas.Add(Pixels(1, 1));
    }
    return picture;
}

}  // namespace Engine
