#pragma once

#include <memory>

#include "Engine/Basics/Names.h"
#include "Game/Board/BoardRules.h"

namespace Game {
enum class TrickType { Undo, UpShelf, Reshuffle, Magnet };
}

template<>
inline constexpr auto Engine::NamesOf<Game::TrickType> = Engine::Names<Game::TrickType>({
    {Game::TrickType::Undo, "Undo"},
    {Game::TrickType::UpShelf, "UpShelf"},
    {Game::TrickType::Reshuffle, "Reshuffle"},
    {Game::TrickType::Magnet, "Magnet"},
});

namespace Game {

// Help for the player. Each is a whole move, as those of the rules are. The fourth trick is `PushToShelf`.

/// Blocks that nothing holds change places in pairs.
bool CanReshuffle(const BoardModel& board);
Dishes Reshuffle(BoardModel& board, BoardChanges* changes = nullptr);

/// Makes a dish for the next empty plate, from blocks wherever they are. It is not among those returned.
bool CanUseMagnet(const BoardModel& board);
Dishes UseMagnet(BoardModel& board, BoardChanges* changes = nullptr);

/// Goes back to a copy that was made before a move.
Dishes UndoMove(BoardModel& board, std::shared_ptr<const BoardModel> earlier, BoardChanges* changes = nullptr);

}  // namespace Game
