#include "Engine/Text/Fonts.h"

#include <ft2build.h>
#include <raqm.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <stdexcept>

#include "Engine/Finally.h"

namespace Engine {

namespace {

struct FontFile {
    const char* name;
    const char* path;
};

/// The game's own faces first; then those that are asked for what these lack.
constexpr FontFile Files[] = {
    {"Quicksand Bold", "/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf"},
    {"Quicksand Medium", "/usr/share/fonts/truetype/quicksand/Quicksand-Medium.ttf"},
    {"Noto Sans Bold", "/usr/share/fonts/truetype/noto/NotoSans-Bold.ttf"},
    {"Noto Sans Arabic Bold", "/usr/share/fonts/truetype/noto/NotoSansArabic-Bold.ttf"},
    {"Noto Sans Hebrew Bold", "/usr/share/fonts/truetype/noto/NotoSansHebrew-Bold.ttf"},
    {"Noto Sans Thai Bold", "/usr/share/fonts/truetype/noto/NotoSansThai-Bold.ttf"},
    {"Noto Sans Devanagari Bold", "/usr/share/fonts/truetype/noto/NotoSansDevanagari-Bold.ttf"},
    {"Noto Sans CJK Bold", "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc"},
};

constexpr int MeasuringSize = 256;                   // pixels; large, so that rounding does not show
constexpr float MeasuringUnit = 64 * MeasuringSize;  // FreeType counts in 64ths

}  // namespace

struct Fonts::Library {
    FT_Library library = nullptr;
    std::vector<FT_Face> faces;

    Library() {
        if (FT_Init_FreeType(&library) != 0) throw std::runtime_error("The library for fonts does not start");
        for (const FontFile& file : Files) {
            FT_Face face = nullptr;
            if (FT_New_Face(library, file.path, 0, &face) != 0) throw std::runtime_error(std::string("There is no font ") + file.path + "; ./play installs it");
            faces.push_back(face);
        }
    }
    ~Library() {
        for (const FT_Face face : faces) FT_Done_Face(face);
        FT_Done_FreeType(library);
    }
};

Fonts::Fonts() : _library(std::make_unique<Library>()) {}
Fonts::~Fonts() = default;

int Fonts::Find(const std::string& font) const {
    const auto found = std::ranges::find_if(Files, [&](const FontFile& file) { return file.name == font; });
    if (found == std::end(Files)) throw std::runtime_error("There is no font " + font);
    return static_cast<int>(found - Files);
}

int Fonts::FaceFor(char32_t character, int wanted) const {
    const auto has = [&](int face) { return FT_Get_Char_Index(_library->faces[static_cast<size_t>(face)], character) != 0; };
    if (character < ' ' || has(wanted)) return wanted;
    for (int face = 0; face < static_cast<int>(_library->faces.size()); ++face) {
        if (has(face)) return face;
    }
    return wanted;
}

std::vector<Fonts::Glyph> Fonts::Shape(std::u32string_view line, const std::string& font) {
    if (line.empty()) return {};
    const int wanted = Find(font);
    raqm_t* layout = raqm_create();
    const Finally destroy([&] { raqm_destroy(layout); });
    raqm_set_text(layout, reinterpret_cast<const uint32_t*>(line.data()), line.size());
    raqm_set_freetype_load_flags(layout, FT_LOAD_NO_HINTING);
    for (size_t begin = 0; begin < line.size();) {
        const int face = FaceFor(line[begin], wanted);
        size_t end = begin + 1;
        while (end < line.size() && (line[end] == ' ' || FaceFor(line[end], wanted) == face)) ++end;
        FT_Set_Pixel_Sizes(_library->faces[static_cast<size_t>(face)], 0, MeasuringSize);
        raqm_set_freetype_face_range(layout, _library->faces[static_cast<size_t>(face)], begin, end - begin);
        begin = end;
    }
    if (!raqm_layout(layout)) throw std::runtime_error("A text can't be laid out");

    size_t count = 0;
    const raqm_glyph_t* shaped = raqm_get_glyphs(layout, &count);
    std::vector<Glyph> glyphs;
    for (size_t i = 0; i < count; ++i) {
        const raqm_glyph_t& glyph = shaped[i];
        const auto face = std::ranges::find(_library->faces, glyph.ftface) - _library->faces.begin();
        const Vector2 offset{static_cast<float>(glyph.x_offset), static_cast<float>(glyph.y_offset)};
        glyphs.push_back({static_cast<int>(face), glyph.index, glyph.cluster, offset / MeasuringUnit, static_cast<float>(glyph.x_advance) / MeasuringUnit});
    }
    return glyphs;
}

const Fonts::Picture& Fonts::Draw(int face, uint32_t index, int pixels, float thickness) {
    const int extra = static_cast<int>(std::lround(thickness * static_cast<float>(pixels) * 64));
    const auto [entry, isNew] = _pictures.try_emplace({face, index, pixels, extra});
    Picture& picture = entry->second;
    if (!isNew) return picture;

    const FT_Face source = _library->faces[static_cast<size_t>(face)];
    FT_Set_Pixel_Sizes(source, 0, static_cast<FT_UInt>(pixels));
    if (FT_Load_Glyph(source, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return picture;
    if (extra > 0) {
        FT_Outline_Embolden(&source->glyph->outline, extra);
        FT_Outline_Translate(&source->glyph->outline, -extra / 2, -extra / 2);
    }
    if (FT_Render_Glyph(source->glyph, FT_RENDER_MODE_NORMAL) != 0) return picture;
    const FT_Bitmap& bitmap = source->glyph->bitmap;
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    if (width == 0 || height == 0) return picture;

    Pixels letter(width + 2, height + 2);  // a clear frame keeps the edges smooth when the letter is turned
    for (int y = 0; y < letter.height; ++y) {
        for (int x = 0; x < letter.width; ++x) {
            const bool isInside = x > 0 && y > 0 && x <= width && y <= height;
            uint8_t* to = letter.At(x, y);
            to[0] = to[1] = to[2] = 255;
            to[3] = isInside ? bitmap.buffer[(y - 1) * bitmap.pitch + x - 1] : 0;
        }
    }
    picture.place = _atlas.Add(letter);
    const float unit = 1 / static_cast<float>(pixels);
    const Vector2 size = picture.place.part.size * unit;
    const float left = static_cast<float>(source->glyph->bitmap_left - 1), top = static_cast<float>(source->glyph->bitmap_top + 1);
    picture.bounds = {{left * unit, top * unit - size.y}, size};
    return picture;
}

float Fonts::Ascent(const std::string& font) {
    const FT_Face face = _library->faces[static_cast<size_t>(Find(font))];
    return static_cast<float>(face->ascender) / static_cast<float>(face->units_per_EM);
}

float Fonts::Descent(const std::string& font) {
    const FT_Face face = _library->faces[static_cast<size_t>(Find(font))];
    return static_cast<float>(-face->descender) / static_cast<float>(face->units_per_EM);
}

}  // namespace Engine
