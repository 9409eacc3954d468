#pragma once

#include <string>

#include "Engine/Graphics/Visual.h"
#include "Game/Board/BlockType.h"

namespace Game {

struct MechanicModel;

/// The sprites of the board are drawn at twice the size at which they are seen.
inline constexpr float BoardScale = 0.5f;

/// The address of the picture of a block, or of a thing that stands in the way; rubber has none.
std::string PictureOf(BlockType type);
std::string PictureOf(const MechanicModel& model);

/// Puts a picture on a new object of the world, in the layer of its surroundings.
SpriteRenderer& AddPicture(SceneObject& parent, const std::string& address, Vector2 at = {}, float scale = BoardScale);

/// Changes the picture, and its size with it.
void ShowPicture(SpriteRenderer& picture, const std::string& address, float scale = BoardScale);

/// Shows an effect at a place of the world, and takes it away when it is over.
void ShowEffect(const std::string& address, Vector2 at, Vector2 scale = {1, 1});

}  // namespace Game
