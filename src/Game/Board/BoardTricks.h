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

// The tricks, as complete moves like those in BoardRules.h. `TrickType::UpShelf` is missing here: it is `PushToShelf`.

bool CanReshuffle(const BoardModel& board);
/// Swaps random pairs of blocks. Blocks with a mechanic in their cell stay.
Dishes Reshuffle(BoardModel& board, BoardChanges* changes = nullptr);

bool CanUseMagnet(const BoardModel& board);
/// Makes a dish for the next empty plate, from blocks on the board, in boxes, in tunnels, in the hand or on the shelf.
/// The returned list does not contain this dish.
Dishes UseMagnet(BoardModel& board, BoardChanges* changes = nullptr);

/// Restores a copy that was made before a move.
Dishes UndoMove(BoardModel& board, std::shared_ptr<const BoardModel> earlier, BoardChanges* changes = nullptr);

}  // namespace Game
