#pragma once

#include "Core/Basics/Assets/AssetReference.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Interface/Image.h"

namespace Core {

/// Shows the sprite that a reference names, once it is loaded. Of several, the one that was asked for last stays. When
/// loading fails, the picture stays as it was.
Task<> LoadAsset(Image& image, AssetReference<Sprite> sprite);
Task<> LoadAsset(SpriteRenderer& renderer, AssetReference<Sprite> sprite);

}  // namespace Core
