#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "Engine/Graphics/Atlas.h"

namespace Engine {

/// Finds letters in the system's fonts, puts them in their order, and keeps their pictures.
class Fonts {
public:
    /// One glyph of a line, measured for letters of the size 1. The baseline is at y = 0.
    struct Glyph {
        int face;
        uint32_t index;
        size_t character;  ///< the first one it stands for
        Vector2 offset;
        float advance;
    };
    struct Picture {
        Atlas::Place place;
        Rect bounds;  ///< around the glyph's origin, for letters of the size 1
    };

    Fonts();
    ~Fonts();
    Fonts(const Fonts&) = delete;
    Fonts& operator=(const Fonts&) = delete;

    /// The glyphs of one line from left to right, whatever directions its scripts have. What the font lacks is taken
    /// from others.
    std::vector<Glyph> Shape(std::u32string_view line, const std::string& font);

    /// A glyph drawn for letters of so many pixels, thickened by a part of their size.
    const Picture& Draw(int face, uint32_t index, int pixels, float thickness);

    float Ascent(const std::string& font);
    float Descent(const std::string& font);  ///< below the baseline, positive

private:
    struct Library;
    int FaceFor(char32_t character, int wanted) const;
    int Find(const std::string& font) const;

    std::unique_ptr<Library> _library;
    std::map<std::tuple<int, uint32_t, int, int>, Picture> _pictures;
    Atlas _atlas;
};

}  // namespace Engine
