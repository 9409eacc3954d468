#pragma once

#include <string>

#include "Engine/Graphics/Visual.h"
#include "Game/Board/BlockType.h"

namespace Game {

struct MechanicModel;

/// The scale of the board's sprites, whose pictures are twice as large as they appear.
inline constexpr float BoardScale = 0.5f;

/// Returns the address of the picture of a block or a mechanic. Throws for rubber, which has none.
std::string PictureOf(BlockType type);
std::string PictureOf(const MechanicModel& model);

/// Creates a child object with a picture, in the layer of its parent.
SpriteRenderer& AddPicture(SceneObject& parent, const std::string& address, Vector2 at = {}, float scale = BoardScale);

/// Changes the picture and adapts its size.
void ShowPicture(SpriteRenderer& picture, const std::string& address, float scale = BoardScale);

/// Creates an effect at a position in the world, and destroys it after two seconds.
void ShowEffect(const std::string& address, Vector2 at, Vector2 scale = {1, 1});

}  // namespace Game
