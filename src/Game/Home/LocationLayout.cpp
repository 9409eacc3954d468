/*
 * Binds the fields of a location's layout to the keys under which they are stored, and turns the
 * loaded numbers into what a view needs. ToLocal moves pixel positions into the space of the
 * location, AddressOf finds a picture in the folder of the layout, and FillAt gives the height of
 * the rising colour for the progress of a step. None of the three changes the layout.
 */
#include "Game/Home/LocationLayout.h"

#include <filesystem>

#include "Engine/Basics/GeometryForms.h"
#include "Engine/Graphics/Sprite.h"

namespace Game {

DESCRIBE(LocationPicture) {
    is.Stored<&LocationPicture::Sprite>("sprite");
    is.Stored<&LocationPicture::Step>("step");
    is.Stored<&LocationPicture::Order>("order");
    is.Stored<&LocationPicture::At>("at");
}
DESCRIBE(LocationStep) {
    is.Stored<&LocationStep::Name>("name");
    is.Stored<&LocationStep::Target>("target");
    is.Stored<&LocationStep::Fill>("fill");
}
DESCRIBE(LocationDetail) {
    is.Stored<&LocationDetail::Sprite>("sprite");
    is.Stored<&LocationDetail::Step>("step");
    is.Stored<&LocationDetail::Until>("until");
    is.Stored<&LocationDetail::Order>("order");
    is.Stored<&LocationDetail::At>("at");
    is.Stored<&LocationDetail::Pivot>("pivot");
    is.Stored<&LocationDetail::Length>("length");
    is.Stored<&LocationDetail::X>("x");
    is.Stored<&LocationDetail::Y>("y");
    is.Stored<&LocationDetail::Angle>("angle");
    is.Stored<&LocationDetail::ScaleX>("scaleX");
    is.Stored<&LocationDetail::ScaleY>("scaleY");
    is.Stored<&LocationDetail::Alpha>("alpha");
}
DESCRIBE(LocationCharacter) {
    is.Stored<&LocationCharacter::Guest>("guest");
    is.Stored<&LocationCharacter::Step>("step");
    is.Stored<&LocationCharacter::Order>("order");
    is.Stored<&LocationCharacter::At>("at");
    is.Stored<&LocationCharacter::Scale>("scale");
}
DESCRIBE(LocationLayout) {
    is.A<DataAsset>();
    is.Stored<&LocationLayout::_size>("size");
    is.Stored<&LocationLayout::Steps>("steps");
    is.Stored<&LocationLayout::Sprites>("sprites");
    is.Stored<&LocationLayout::Details>("details");
    is.Stored<&LocationLayout::Characters>("characters");
}

float LocationStep::FillAt(float progress) const {
    // Without this return, `Fill.size() - 1` would wrap around to a huge number for an empty list.
    if (Fill.empty()) return 0;
    // Spreads 0 to 1 evenly over the list: with 11 values, a progress of 0.25 gives position 2.5,
    // halfway between Fill[2] and Fill[3].
    const float position = std::clamp(progress, 0.0f, 1.0f) * static_cast<float>(Fill.size() - 1);
    const auto index = static_cast<size_t>(position);
    // At full progress `index` is already the last one, so the minimum keeps the second value
    // inside the list.
    return Lerp(Fill[index], Fill[std::min(index + 1, Fill.size() - 1)], position - static_cast<float>(index));
}

std::string LocationLayout::AddressOf(const std::string& picture) const {
    return std::filesystem::path(DataAsset::Address()).parent_path() / picture;
}

Vector2 LocationLayout::ToLocal(Vector2 point) const {
    // The y axis flips from down to up: with a size of 1080 x 1920, the corner (0, 0) becomes
    // (-540, 960) before the division.
    return Vector2{point.x - _size.x / 2, _size.y / 2 - point.y} / PixelsPerUnit;
}

}  // namespace Game
