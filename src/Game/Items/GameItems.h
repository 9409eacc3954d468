#pragma once

#include "Core/Player/Items/ItemManager.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Basics/Names.h"
#include "Engine/Text/Label.h"
#include "Game/Levels/LevelServices.h"

namespace Engine {
template<>
inline constexpr auto NamesOf<Game::TrickType> = Names<Game::TrickType>({
    {Game::TrickType::Undo, "Undo"},
    {Game::TrickType::UpShelf, "UpShelf"},
    {Game::TrickType::Reshuffle, "Reshuffle"},
    {Game::TrickType::Magnet, "Magnet"},
});
}

namespace Game {

/// All items, and those that the game knows by name.
class GameItemConfig final : public ItemConfig {
    DESCRIBED(GameItemConfig)
public:
    ItemReference Soft;  ///< supplies
    ItemReference Hard;  ///< coins
    ItemReference Lives;
    ItemReference NoAds;
};

/// The item of a trick, what it costs who has none, and from which level on there is any.
struct TrickConfig {
    DESCRIBED_STRUCT(TrickConfig)
    TrickType Type = TrickType::Undo;
    ItemReference Item;
    Pack Price;
    int UnlockLevel = 1;
    AudioReference UseSound;
};

class TricksConfig final : public DataAsset {
    DESCRIBED(TricksConfig)
public:
    const TrickConfig& Get(TrickType type) const;
    const TrickConfig& Get(const ItemReference& item) const;
    const TrickConfig* TryGet(const ItemReference& item) const;

private:
    std::vector<TrickConfig> _tricks;
};

}  // namespace Game
