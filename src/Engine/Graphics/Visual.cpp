/*
 * Registers the stored fields of the drawable components and works out how sprites are placed and
 * painted. `Draw` hands the painter the same rectangle that `LocalBounds` reports, so a sprite is
 * hit where it is drawn unless `Shown` hides part of it.
 */
#include "Engine/Graphics/Visual.h"

#include <algorithm>

namespace Engine {

DESCRIBE(Visual) {
    is.A<Component>();
    is.Stored<&Visual::colour>("Colour");
    is.Stored<&Visual::SortingLayer>("SortingLayer");
    is.Stored<&Visual::SortingOrder>("SortingOrder");
    is.Stored<&Visual::IsRaycastTarget>("IsRaycastTarget");
}

DESCRIBE(SpriteRenderer) {
    is.A<Visual>();
    is.Stored<&SpriteRenderer::sprite>("Sprite");
    is.Stored<&SpriteRenderer::Pivot>("Pivot");
    is.Stored<&SpriteRenderer::Size>("Size");
    is.Stored<&SpriteRenderer::IsTiled>("IsTiled");
    is.Stored<&SpriteRenderer::Shown>("Shown");
    is.Stored<&SpriteRenderer::blend>("Blend");
}

DESCRIBE(SortingGroup) {
    is.A<Component>();
    is.Stored<&SortingGroup::SortingLayer>("SortingLayer");
    is.Stored<&SortingGroup::SortingOrder>("SortingOrder");
}

int SortingLayers::IndexOf(std::string_view name) const {
    // An unknown name shares index 0 with the first layer, so it sorts to the back.
    const auto found = std::ranges::find(names, name);
    return found == names.end() ? 0 : static_cast<int>(found - names.begin());
}

Colour ColourAt(const std::vector<Colour>& colours, float progress) {
    if (colours.empty()) return {};
    // With three colours and a progress of 0.75, the position is 1.5: halfway between the second
    // and third colour. At 1, both indices are limited to the last colour.
    const float position = progress * static_cast<float>(colours.size() - 1);
    const size_t index = std::min(static_cast<size_t>(position), colours.size() - 1);
    return Lerp(colours[index], colours[std::min(index + 1, colours.size() - 1)], position - static_cast<float>(index));
}

Rect SpriteRenderer::LocalBounds() const {
    // Without a size or a sprite, the bounds are empty.
    const Vector2 size = Size.value_or(sprite ? sprite->size / PixelsPerUnit : Vector2{});
    // The pivot lies at the local origin: a size of {2, 4} with the pivot {0.5, 0.5} begins at
    // {-1, -2}.
    return {Pivot * size * -1, size};
}

void SpriteRenderer::Draw(Painter& painter, Colour tint) {
    if (!sprite) return;
    painter.Draw(*sprite, GetTransform().ToWorld(), LocalBounds(), colour * tint,
                 {.pixelsPerUnit = PixelsPerUnit,
                  .blend = blend,
                  .isTiled = IsTiled,
                  .shown = {{0, 0}, {1, std::clamp(Shown, 0.0f, 1.0f)}}});
}

}  // namespace Engine
