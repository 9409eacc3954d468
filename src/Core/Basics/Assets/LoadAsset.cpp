#include "Core/Basics/Assets/LoadAsset.h"

namespace Core {

namespace {

/// Loads end in the order in which they began, so a newer one is never overtaken.
template<class Picture> Task<> LoadInto(Link<Picture> picture, AssetReference<Sprite> reference) {
    const auto sprite = co_await reference.LoadLater();
    if (picture) picture->sprite = sprite;
}

}  // namespace

Task<> LoadAsset(Image& image, AssetReference<Sprite> sprite) { return LoadInto(Link(&image), std::move(sprite)); }
Task<> LoadAsset(SpriteRenderer& renderer, AssetReference<Sprite> sprite) {
    return LoadInto(Link(&renderer), std::move(sprite));
}

}  // namespace Core
