/*
 * Turns a string into letters with positions and draws them as textured quads. Shaping is cached
 * by text, tags and font; the layout built on it is cached by the label's settings and rectangle,
 * and is brought up to date by `Letters`. Glyph and line lengths are relative to the text size
 * until a layout multiplies them by its `unit`, which yields local coordinates. `_letters` and
 * `_drawn` run in parallel: effects change the former, and drawing reads both at the same index.
 */
#include "Engine/Text/Label.h"

#include <algorithm>
#include <cmath>

#include "Engine/Basics/Context.h"

namespace Engine {

DESCRIBE(Label) {
    is.A<Visual>();
    is.A<INaturalSize>();
    is.Stored<&Label::Text>("Text");
    is.Stored<&Label::ReadsTags>("ReadsTags");
    is.Stored<&Label::Font>("Font");
    is.Stored<&Label::Size>("Size");
    is.Stored<&Label::Alignment>("Alignment");
    is.Stored<&Label::Wraps>("Wraps");
    is.Stored<&Label::ShrinksToFit>("ShrinksToFit");
    is.Stored<&Label::MinScale>("MinScale");
    is.Stored<&Label::LineHeight>("LineHeight");
    is.Stored<&Label::LetterSpacing>("LetterSpacing");
    is.Stored<&Label::Thickness>("Thickness");
    is.Stored<&Label::Shadow>("Shadow");
    is.Stored<&Label::ShadowOffset>("ShadowOffset");
}

// ---- Layout --------------------------------------------------------------------------------------------------------

/// Text from right to left has no letter spacing, since it would separate joined Arabic letters.
static float SpacingFor(const ShapedText& text, float spacing) { return text.IsRightToLeft() ? 0 : spacing; }

// Shapes again only if one of the three inputs differs. `std::tie` compares by reference, so the
// strings are copied only after a change. The returned reference shows other text after the next
// change.
const ShapedText& Label::Shaped() const {
    if (!_shapedFrom || *_shapedFrom != std::tie(Text, ReadsTags, Font)) {
        _shaped = ShapedText(Text, ReadsTags, Font);
        _shapedFrom = std::tie(Text, ReadsTags, Font);
    }
    return _shaped;
}

// An object without a rectangle gets an empty area, which turns off wrapping in `LinesAt` and
// shrinking in `FindSize`. `LayOut` then aligns the text around the local origin.
Rect Label::TextArea() const { return GetTransform().HasRect() ? GetTransform().LocalRect() : Rect{}; }

Vector2 Label::PreferredSize(float width) const {
    // Break widths are relative to the size: 420 pixels at `Size` 42 allow 10. Infinity means that
    // there is no limit. This uses `Size`, not the shrunk `_size`, so the result does not depend
    // on a layout.
    const auto lines = Shaped().Break(std::isinf(width) ? std::nullopt : std::optional(width / Size),
                                      SpacingFor(Shaped(), LetterSpacing));
    const Fonts::Metrics metrics = Current<Fonts>().MetricsOf(Font);
    // Needs at least one line, as does `lines.size() - 1` below, which is unsigned.
    const float widest = std::ranges::max(lines, {}, &ShapedText::Line::width).width;
    return {std::ceil(widest * Size + 2 * Thickness),
            std::ceil((static_cast<float>(lines.size() - 1) * LineHeight + metrics.ascent + metrics.descent) * Size)};
}

// Reads `_area`, so `LayOut` must set that first. A smaller size leaves more room per line: 420
// pixels hold 10 at size 42, but 15 at size 28.
std::vector<ShapedText::Line> Label::LinesAt(float size) const {
    return Shaped().Break(Wraps && _area.size.x > 0 ? std::optional(_area.size.x / size) : std::nullopt,
                          SpacingFor(Shaped(), LetterSpacing));
}

/// Centred text gets lines of similar width, so that the last one does not consist of a single word. All lines are as
/// narrow as possible without adding a line.
std::vector<ShapedText::Line> Label::BalancedLinesAt(float size) const {
    std::vector<ShapedText::Line> lines = LinesAt(size);
    const size_t count = lines.size();
    // As many lines as paragraphs means that nothing was wrapped, so there is nothing to balance.
    const auto paragraphs = static_cast<size_t>(std::ranges::count(Shaped().Characters(), '\n')) + 1;
    if (Alignment.x != 0.5f || count == paragraphs || count > 4) return lines;
    // Halves the interval between a width that is too narrow and one that works. From 10 it tries
    // 5; if that needs another line, it tries 7.5. Seven steps narrow the interval to 1/128 of the
    // full width.
    float narrow = 0, wide = _area.size.x / size;
    for (int step = 0; step < 7; ++step) {
        const float middle = (narrow + wide) / 2;
        auto narrower = Shaped().Break(middle, SpacingFor(Shaped(), LetterSpacing));
        const bool fits = narrower.size() == count && std::ranges::none_of(narrower, &ShapedText::Line::isCut);
        (fits ? wide : narrow) = middle;
        // Keeps the narrowest success so far. If no narrower width works, the lines from `LinesAt`
        // remain.
        if (fits) lines = std::move(narrower);
    }
    return lines;
}

/// Returns the largest size in which the text fits into its rectangle, but at least the smallest one allowed.
float Label::FindSize() const {
    if (!ShrinksToFit || _area.size.x <= 0 || _area.size.y <= 0) return Size;
    const auto fits = [&](float size) {
        const auto lines = LinesAt(size);
        // The half pixel of tolerance keeps a text that fills its rectangle exactly from shrinking
        // because of rounding.
        const Vector2 space = (_area.size + Vector2{0.5f, 0.5f}) / size;
        // The last line counts as one size high, the others as `LineHeight`. Two lines at size 42
        // take 2.35 * 42 = 98.7 pixels.
        return static_cast<float>(lines.size() - 1) * LineHeight + 1 <= space.y &&
               std::ranges::all_of(lines,
                                   [&](const ShapedText::Line& line) { return !line.isCut && line.width <= space.x; });
    };
    // Tried first, since the search below only approaches `Size` without reaching it.
    if (fits(Size)) return Size;
    // The lower bound is not tested, so it is the result even if the text overflows there. With
    // the defaults the search runs from 27.72 to 42 and ends within about 0.11 pixels.
    float small = Size * MinScale, large = Size;
    for (int step = 0; step < 7; ++step) {
        const float middle = (small + large) / 2;
        (fits(middle) ? small : large) = middle;
    }
    return small;
}

/// Returns the height of a line's letters below the baseline, relative to the size.
static float DepthOf(const ShapedText& text, const ShapedText::Line& line) {
    // Starting at 0 gives a line without ink below the baseline a depth of 0.
    float bottom = 0;
    for (const Glyph& glyph : text.GlyphsOf(line))
        bottom = std::min(bottom, glyph.offset.y + Current<Fonts>().InkOf(glyph).min.y);
    return -bottom;
}

void Label::LayOut() {
    // Order matters: `FindSize` and `LinesAt` read `_area`, and the lines depend on `_size`.
    // Storing the settings first also lets handlers of `OnLaidOut` call `Letters` without starting
    // another layout.
    _laidOutFrom = Settings();
    _area = TextArea();
    _size = FindSize();
    _letters.clear();
    _drawn.clear();
    _carets.clear();

    const Fonts::Metrics metrics = Current<Fonts>().MetricsOf(Font);
    const auto lines = BalancedLinesAt(_size);
    const float unit = _size * PixelLength();
    const float height = (static_cast<float>(lines.size() - 1) * LineHeight + metrics.ascent + metrics.descent) * unit;
    // The first baseline, with y up. In an area from 0 to 100, a text of height 60 with
    // `Alignment.y` 0.5 reaches from 20 to 80; if its ascent is 40, the baseline is at 40.
    Vector2 start{0, _area.min.y + (_area.size.y - height) * Alignment.y + height - metrics.ascent * unit};
    if (Shaped().IsRightToLeft() && _area.size.y > 0) {  // keeps dots below Arabic letters inside
        constexpr float MaxShift = 0.3f;
        const float lastBaseline = start.y - static_cast<float>(lines.size() - 1) * LineHeight * unit;
        // Positive if ink reaches below the area. With the last baseline 10 above the edge, a
        // depth of 0.5 and a unit of 40, it is 10, which is within the limit of 12. The clamp also
        // prevents a downward shift.
        const float overhang = _area.min.y - lastBaseline + DepthOf(Shaped(), lines.back()) * unit;
        start.y += std::clamp(overhang, 0.0f, MaxShift * unit);
    }
    for (const ShapedText::Line& line : lines) {
        start.x = _area.min.x + (_area.size.x - line.width * unit) * Alignment.x;
        AddLine(line, start, unit);
        start.y -= LineHeight * unit;
    }
    // Raised last, so that handlers find the letters, boxes and carets of all lines.
    OnLaidOut();
}

void Label::AddLine(const ShapedText::Line& line, Vector2 start, float unit) {
    const ShapedText& text = Shaped();
    std::vector<Glyph> glyphs = text.GlyphsOf(line);
    const float spacing = SpacingFor(text, LetterSpacing);
    float width = 0;
    for (Glyph& glyph : glyphs) {
        // Positions are accumulated while the glyphs are still in order from left to right,
        // because the sort below gives up that order.
        glyph.offset.x += width;
        width += glyph.advance + spacing;
    }
    // Blanks at the end of a line are outside of its edge, which is the left one for text from right to left.
    if (text.IsRightToLeft() && !glyphs.empty()) start.x -= (width - spacing - line.width) * unit;

    // Reading order is what `Letters` promises, and `CaretAt` needs carets sorted by character. A
    // stable sort keeps several glyphs of one character in their order.
    std::ranges::stable_sort(glyphs, {}, &Glyph::character);
    for (const Glyph& glyph : glyphs) {
        // Also keeps the box from having no width or height, since `PlacePicture` divides by its
        // size.
        constexpr Vector2 margin{0.04f, 0.04f};
        const Vector2 origin = start + glyph.offset * unit;
        const Rect ink = Current<Fonts>().InkOf(glyph);
        const Rect box{origin + (ink.min - margin) * unit, (ink.size + margin * 2) * unit};
        const Vector2 min = box.min, max = box.Max();
        _letters.push_back({.character = glyph.character,
                            .corners = {min, {min.x, max.y}, max, {max.x, min.y}},
                            .colour = text.ColourOf(glyph.character),
                            .baseline = start.y,
                            .isVisible = ink.size != Vector2{}});
        _drawn.push_back({glyph, origin, box});
        // A caret stands where reading of the character begins, which is its right side in text
        // from right to left.
        _carets.push_back({glyph.character, {origin.x + (text.IsRightToLeft() ? glyph.advance * unit : 0), start.y}});
    }
    const auto characters = text.Characters();
    // The position after the last character needs its own caret at the end of the text or a
    // paragraph. At other line ends, `line.to` belongs to the text that continues on the next
    // line. An empty line gets its only caret here.
    if (line.to == characters.size() || characters[line.to] == '\n') {
        _carets.push_back({line.to, {start.x + (text.IsRightToLeft() ? 0 : width * unit), start.y}});
    }
}

// Other methods call this first to update the layout. Changes made through the span last until the
// next layout, which also invalidates the span.
std::span<Label::Letter> Label::Letters() {
    if (!_laidOutFrom || *_laidOutFrom != Settings() || _area != TextArea()) LayOut();
    return _letters;
}

float Label::ShownSize() {
    Letters();
    return _size;
}

Rect Label::CaretRect(const Caret& caret) const {
    const Fonts::Metrics metrics = Current<Fonts>().MetricsOf(Font);
    const float unit = _size * PixelLength(), width = unit * 0.08f;
    return {{caret.position.x - width / 2, caret.position.y - metrics.descent * unit},
            {width, (metrics.ascent + metrics.descent) * unit}};
}

Rect Label::CaretAt(size_t character) {
    Letters();
    // Takes the last caret at or before the character, since one glyph can show several
    // characters. With carets at 0, 1 and 3, character 2 gets the caret of 1.
    const auto after = std::ranges::upper_bound(_carets, character, {}, &Caret::character);
    return CaretRect(after == _carets.begin() ? *after : *std::prev(after));
}

size_t Label::CharacterAt(Vector2 point) {
    Letters();
    const auto distance = [&](const Caret& caret) {
        const Rect rect = CaretRect(caret);
        const float below = rect.min.y - point.y, above = point.y - rect.Max().y;
        // Pairs compare their first value first, so the vertical distance selects the line and the
        // horizontal one decides only between equals.
        return std::pair(std::max({below, above, 0.0f}), std::abs(caret.position.x - point.x));
    };
    return std::ranges::min_element(_carets, {}, distance)->character;
}

// ---- Drawing -------------------------------------------------------------------------------------------------------

static bool IsNear(Vector2 a, Vector2 b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y) < 0.001f; }

/// Finds the picture of every letter and its position on the screen. Text that keeps its size is drawn in exactly this
/// size, and aligned to pixels while it does not move. Text that grows or shrinks uses the next larger of a few sizes,
/// so that not every frame draws new letters. Returns false if the text is too small to be visible.
bool Label::PlaceLetters(Painter& painter) {
    const Matrix toPixels = painter.ToPixels() * GetTransform().ToWorld();
    // Compares lengths, so turning the label does not count as a change of size. The first frame
    // counts as unchanged.
    const bool keepsSize = !_lastTransform || std::abs(toPixels.up.Length() - _lastTransform->up.Length()) < 0.0001f;
    _standsStill = keepsSize && (!_lastTransform || IsNear(toPixels.origin, _lastTransform->origin));
    _lastTransform = toPixels;
    const float pixel = PixelLength(), scale = toPixels.up.Length() * pixel, shownSize = _size * scale;
    if (shownSize < 1) return false;

    constexpr float SizeStep = 1.2f, MaxSize = 400;
    // While the size changes, a shown size of 50 uses 1.2^22, about 55.2, as does everything above
    // 46. Once it stays the same, the exact size is used again. Above `MaxSize`, pictures are
    // stretched.
    const float size = std::min(
        keepsSize ? shownSize : std::pow(SizeStep, std::ceil(std::log(shownSize) / std::log(SizeStep))), MaxSize);
    const bool isNewSize = std::abs(size - _pictureSize) > 0.01f;
    if (isNewSize) _pictureSize = size;
    for (size_t index = 0; index < _drawn.size(); ++index) {
        if (!_letters[index].isVisible) continue;
        DrawnLetter& drawn = _drawn[index];
        // A picture is missing after each layout, because `_drawn` was rebuilt. The thickness is
        // converted to pixels of the picture, so it grows and shrinks with the letters.
        if (isNewSize || !drawn.picture || drawn.picture->patch.IsLost()) {
            drawn.picture =
                Current<Fonts>().Draw(painter.GetAtlas(), drawn.glyph, _pictureSize, Thickness * _pictureSize / _size);
        }
        PlacePicture(drawn, _letters[index], _size * pixel / _pictureSize);
    }
    return true;
}

/// Finds the corners of a letter's picture on the screen. Effects may have moved the corners of the letter, and the
/// picture follows them. The unit is the length of a pixel of the picture in local coordinates.
void Label::PlacePicture(DrawnLetter& drawn, const Letter& letter, float unit) const {
    const GlyphPicture& picture = *drawn.picture;
    const Vector2 lowerLeftOfPicture =
        drawn.origin + Vector2{picture.corner.x, picture.corner.y - picture.size.y} * unit;
    // Can lie outside 0 to 1 where the picture extends beyond the box; the interpolation below
    // then extrapolates.
    const Vector2 min = (lowerLeftOfPicture - drawn.box.min) / drawn.box.size;  // relative to the box
    const Vector2 max = min + picture.size * unit / drawn.box.size;
    const auto& [lowerLeft, upperLeft, upperRight, lowerRight] = letter.corners;
    const auto pointAt = [&](float x, float y) {
        return *_lastTransform * Lerp(Lerp(lowerLeft, lowerRight, x), Lerp(upperLeft, upperRight, x), y);
    };
    drawn.pixels = {pointAt(min.x, max.y), pointAt(max.x, max.y), pointAt(max.x, min.y), pointAt(min.x, min.y)};

    const Vector2 corner = drawn.pixels[0], size = drawn.pixels[2] - corner;
    // True if the picture is shown upright with one of its pixels per screen pixel. Only then does
    // rounding the position align all its pixels.
    const bool isUndistorted = IsNear(size, picture.size) && IsNear({size.x, 0}, drawn.pixels[1] - corner);
    if (!_standsStill || !isUndistorted) return;
    // Moves all corners equally, which preserves the size: a corner at (10.3, 20.6) shifts by
    // (-0.3, 0.4). Each letter rounds separately, so moving text would jitter.
    const Vector2 shift = Vector2{std::round(corner.x), std::round(corner.y)} - corner;
    for (Vector2& point : drawn.pixels) point += shift;
}

void Label::Draw(Painter& painter, Colour tint) {
    if (Letters().empty() || !PlaceLetters(painter)) return;
    // Called once for the whole shadow and then for the letters, so that no shadow covers a
    // neighbouring letter.
    const auto drawAll = [&](Vector2 offset, const auto& colourOf) {
        for (size_t index = 0; index < _drawn.size(); ++index) {
            const auto& [glyph, origin, box, picture, pixels] = _drawn[index];
            if (!_letters[index].isVisible || _letters[index].alpha <= 0) continue;
            painter.Quad(picture->patch,
                         {pixels[0] + offset, pixels[1] + offset, pixels[2] + offset, pixels[3] + offset},
                         colourOf(_letters[index]));
        }
    };
    // A letter's own colour replaces that of the label, but the label's alpha still applies, so
    // fading the label fades coloured parts too.
    const auto alphaOf = [&](const Letter& letter) {
        return letter.alpha * (letter.colour ? letter.colour->a : 1) * colour.a * tint.a;
    };
    if (Shadow) {
        Vector2 offset = _lastTransform->Turn(ShadowOffset * _size * PixelLength());
        // Whole pixels keep the shadow as aligned as the letters.
        if (_standsStill) offset = {std::round(offset.x), std::round(offset.y)};
        drawAll(offset, [&](const Letter& letter) { return Shadow->WithAlpha(Shadow->a * alphaOf(letter)); });
    }
    drawAll({},
            [&](const Letter& letter) { return (letter.colour.value_or(colour) * tint).WithAlpha(alphaOf(letter)); });
}

}  // namespace Engine
