#include "Game/Home/LocationLayout.h"

#include <filesystem>

#include "Engine/Basics/GeometryForms.h"
#include "Engine/Graphics/Sprite.h"

namespace Game {

DESCRIBE(LocationPicture) {
    is.Stored<&LocationPicture::sprite>("sprite");
    is.Stored<&LocationPicture::step>("step");
    is.Stored<&LocationPicture::order>("order");
    is.Stored<&LocationPicture::at>("at");
}
DESCRIBE(LocationStep) {
    is.Stored<&LocationStep::name>("name");
    is.Stored<&LocationStep::target>("target");
    is.Stored<&LocationStep::fill>("fill");
}
DESCRIBE(LocationDetail) {
    is.Stored<&LocationDetail::sprite>("sprite");
    is.Stored<&LocationDetail::step>("step");
    is.Stored<&LocationDetail::until>("until");
    is.Stored<&LocationDetail::order>("order");
    is.Stored<&LocationDetail::at>("at");
    is.Stored<&LocationDetail::pivot>("pivot");
    is.Stored<&LocationDetail::length>("length");
    is.Stored<&LocationDetail::x>("x");
    is.Stored<&LocationDetail::y>("y");
    is.Stored<&LocationDetail::angle>("angle");
    is.Stored<&LocationDetail::scaleX>("scaleX");
    is.Stored<&LocationDetail::scaleY>("scaleY");
    is.Stored<&LocationDetail::alpha>("alpha");
}
DESCRIBE(LocationCharacter) {
    is.Stored<&LocationCharacter::guest>("guest");
    is.Stored<&LocationCharacter::step>("step");
    is.Stored<&LocationCharacter::order>("order");
    is.Stored<&LocationCharacter::at>("at");
    is.Stored<&LocationCharacter::scale>("scale");
}
DESCRIBE(LocationLayout) {
    is.A<DataAsset>();
    is.Stored<&LocationLayout::_size>("size");
    is.Stored<&LocationLayout::steps>("steps");
    is.Stored<&LocationLayout::sprites>("sprites");
    is.Stored<&LocationLayout::details>("details");
    is.Stored<&LocationLayout::characters>("characters");
}

float LocationStep::FillAt(float progress) const {
    if (fill.empty()) return 0;
    const float place = std::clamp(progress, 0.0f, 1.0f) * static_cast<float>(fill.size() - 1);
    const auto index = static_cast<size_t>(place);
    return Lerp(fill[index], fill[std::min(index + 1, fill.size() - 1)], place - static_cast<float>(index));
}

std::string LocationLayout::AddressOf(const std::string& picture) const {
    return std::filesystem::path(DataAsset::Address()).parent_path() / picture;
}

Vector2 LocationLayout::ToLocal(Vector2 point) const {
    return Vector2{point.x - _size.x / 2, _size.y / 2 - point.y} / PixelsPerUnit;
}

}  // namespace Game
