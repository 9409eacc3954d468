#include "Core/Toolbox/LoadAsset.h"

namespace Core {

namespace {

/// Loads complete in the order in which they were started, so an older sprite never replaces a newer one.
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
