#include "Engine/Text/Label.h"

#include <algorithm>

#include "Engine/Context.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Text/Fonts.h"
#include "Engine/Text/Strings.h"

namespace Engine {

DESCRIBE(Label) {
    is.A<Visual>();
    is.A<INaturalSize>();
    is.Stored<&Label::Text>("Text");
    is.Stored<&Label::Font>("Font");
    is.Stored<&Label::Size>("Size");
    is.Stored<&Label::Alignment>("Alignment");
    is.Stored<&Label::Wraps>("Wraps");
    is.Stored<&Label::ShrinksToFit>("ShrinksToFit");
    is.Stored<&Label::LeastScale>("LeastScale");
    is.Stored<&Label::LineHeight>("LineHeight");
    is.Stored<&Label::Thickness>("Thickness");
    is.Stored<&Label::Shadow>("Shadow");
    is.Stored<&Label::ShadowOffset>("ShadowOffset");
}

struct Label::Line {
    size_t begin;  // its first character in the whole text
    std::vector<Fonts::Glyph> glyphs;
    float width;   // for letters of the size 1
};

namespace {

struct Tagged {
    std::u32string text;
    std::vector<std::optional<Colour>> colours;  // one a character
};

/// Takes the tags out. What only looks like one stays in the text.
Tagged ReadTags(const std::string& source) {
    Tagged tagged;
    std::vector<std::optional<Colour>> colours{{}};
    constexpr std::string_view Open = "<color=", Close = "</color>";
    const auto add = [&](std::string_view part) {
        tagged.text += ToCharacters(part);
        tagged.colours.resize(tagged.text.size(), colours.back());
    };
    for (size_t at = 0; at < source.size();) {
        const size_t next = source.find('<', at);
        add(std::string_view(source).substr(at, next - at));
        if (next == std::string::npos) break;
        const std::string_view rest = std::string_view(source).substr(next);
        const size_t end = rest.find('>');
        if (rest.starts_with(Close) && colours.size() > 1) {
            colours.pop_back();
            at = next + Close.size();
        } else if (rest.starts_with(Open) && end != std::string_view::npos) {
            Colour colour;
            try {
                JsonForm<Colour>::Read(JsonTree(rest.substr(Open.size(), end - Open.size())), colour, {});
                colours.push_back(colour);
            } catch (const JsonException&) {
                colours.push_back(colours.back());
            }
            at = next + end + 1;
        } else {
            add("<");
            at = next + 1;
        }
    }
    return tagged;
}

float WidthOf(const std::vector<Fonts::Glyph>& glyphs) {
    float width = 0;
    for (const Fonts::Glyph& glyph : glyphs) width += glyph.advance;
    return width;
}

/// Chinese and Japanese may break between any two letters.
bool IsIdeograph(char32_t character) { return character >= 0x2E80 && character <= 0x9FFF; }

}  // namespace

std::vector<Label::Line> Label::BreakLines(const std::u32string& text, float width) const {
    Fonts& fonts = Current<Fonts>();
    std::vector<Line> lines;
    const auto add = [&](size_t begin, size_t end) {
        while (end > begin && text[end - 1] == ' ') --end;
        auto glyphs = fonts.Shape(std::u32string_view(text).substr(begin, end - begin), Font);
        const float length = WidthOf(glyphs);
        lines.push_back({begin, std::move(glyphs), length});
    };
    for (size_t begin = 0; begin <= text.size();) {
        const size_t end = std::min(text.find(U'\n', begin), text.size());
        std::vector<float> advances(end - begin);  // of each character, in the order of reading
        for (const Fonts::Glyph& glyph : fonts.Shape(std::u32string_view(text).substr(begin, end - begin), Font)) advances[glyph.character] += glyph.advance;
        float length = 0;
        size_t lineBegin = begin, lastBreak = begin;
        for (size_t at = begin; at < end; ++at) {
            length += advances[at - begin];
            if (at > lineBegin && (text[at - 1] == ' ' || IsIdeograph(text[at]))) lastBreak = at;
            if (length <= width || text[at] == ' ' || lastBreak == lineBegin) continue;
            add(lineBegin, lastBreak);
            lineBegin = lastBreak;
            length = 0;
            for (size_t i = lineBegin; i <= at; ++i) length += advances[i - begin];
        }
        add(lineBegin, end);
        begin = end + 1;
    }
    return lines;
}

Vector2 Label::PreferredSize(float width) const {
    const auto lines = BreakLines(ReadTags(Text).text, width / Size);
    float longest = 0;
    for (const Line& line : lines) longest = std::max(longest, line.width);
    return Vector2{longest, LineHeight * static_cast<float>(lines.size())} * Size;
}

/// How many pixels of the screen one unit of this text's rectangle is wide.
float Label::PixelsPerUnitOfText() const {
    const Camera* camera = Camera::Of(Owner().Layer);
    const float zoom = camera ? Current<Display>().Size().y / camera->ViewSize().y : 1;
    return GetTransform().Scale().x * zoom;
}

void Label::LayOut() {
    const Vector2 room = GetTransform().HasRect() ? GetTransform().Size() : Vector2{10000, 10000};
    const Vector2 pivot = GetTransform().HasRect() ? GetTransform().Pivot() : Vector2{0.5f, 0.5f};
    // Letters keep their pictures while they grow and shrink a little.
    const float pixels = std::exp2(std::ceil(std::log2(std::max(PixelsPerUnitOfText(), 0.01f)) * 4 - 0.01f) / 4);
    Look look{Text, Font, Size, LeastScale, LineHeight, Thickness, pixels, Alignment, room, pivot, Wraps, ShrinksToFit, colour.WithAlpha(1)};
    if (_look == look) return;
    _look = std::move(look);

    Fonts& fonts = Current<Fonts>();
    const Tagged tagged = ReadTags(Text);
    _characterCount = tagged.text.size();
    float size = Size;
    std::vector<Line> lines;
    for (const float least = ShrinksToFit ? Size * LeastScale : Size;; size = std::max(size * 0.95f, least)) {
        lines = BreakLines(tagged.text, Wraps ? room.x / size : std::numeric_limits<float>::infinity());
        const float longest = std::ranges::max(lines, {}, &Line::width).width;
        const float height = LineHeight * size * static_cast<float>(lines.size());
        if (size <= least || (longest * size <= room.x + 0.5f && height <= room.y + 0.5f)) break;
    }

    _letters.clear();
    const Vector2 corner = pivot * room * -1;
    const float lineHeight = LineHeight * size, height = lineHeight * static_cast<float>(lines.size());
    const float ascent = fonts.Ascent(Font) * size, descent = fonts.Descent(Font) * size;
    float baseline = corner.y + Alignment.y * (room.y - height) + height - (lineHeight - ascent - descent) / 2 - ascent;
    for (const Line& line : lines) {
        float x = corner.x + Alignment.x * (room.x - line.width * size);
        for (const Fonts::Glyph& glyph : line.glyphs) {
            const Fonts::Picture& picture = fonts.Draw(glyph.face, glyph.index, std::max(static_cast<int>(std::lround(size * pixels)), 1), Thickness / Size);
            if (picture.place.texture) {
                const size_t character = line.begin + glyph.character;
                const Vector2 min = Vector2{x, baseline} + (picture.bounds.min + glyph.offset) * size, max = min + picture.bounds.size * size;
                _letters.push_back({character, {min, Vector2{min.x, max.y}, max, Vector2{max.x, min.y}}, tagged.colours[character].value_or(colour.WithAlpha(1)), picture.place});
            }
            x += glyph.advance * size;
        }
        baseline -= lineHeight;
    }
    OnLaidOut();
}

std::vector<Label::Letter>& Label::Letters() {
    LayOut();
    return _letters;
}

size_t Label::CharacterCount() {
    LayOut();
    return _characterCount;
}

void Label::Draw(Painter& painter, Colour tint) {
    LayOut();
    const Matrix& toWorld = GetTransform().ToWorld();
    constexpr int indices[] = {0, 1, 2, 0, 2, 3};
    const auto draw = [&](const Letter& letter, Vector2 offset, Colour letterColour) {
        const Vector2 texture = letter.picture.texture->size;
        const Rect part{letter.picture.part.min / texture, letter.picture.part.size / texture};
        const Vector2 max = part.Max();
        const Vector2 points[] = {{part.min.x, max.y}, part.min, {max.x, part.min.y}, max};
        Vertex vertices[4];
        for (size_t i = 0; i < 4; ++i) vertices[i] = {toWorld * (letter.corners[i] + offset), letterColour, points[i]};
        painter.Mesh(letter.picture.texture.get(), vertices, indices);
    };
    if (Shadow) {
        for (const Letter& letter : _letters) draw(letter, ShadowOffset * Size, Shadow->WithAlpha(Shadow->a * letter.colour.a * colour.a) * tint);
    }
    for (const Letter& letter : _letters) draw(letter, {}, letter.colour.WithAlpha(letter.colour.a * colour.a) * tint);
}

}  // namespace Engine
