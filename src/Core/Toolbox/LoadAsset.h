#pragma once

#include "Core/Basics/AssetReference.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Interface/Image.h"

namespace Core {

/// Loads a sprite and then shows it. If it is called several times, the sprite of the last call remains. If loading
/// fails, the picture stays unchanged.
Task<> LoadAsset(Image& image, AssetReference<Sprite> sprite);
Task<> LoadAsset(SpriteRenderer& renderer, AssetReference<Sprite> sprite);

}  // namespace Core
