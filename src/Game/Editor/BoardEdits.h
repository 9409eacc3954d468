#pragma once

#include "Game/Board/BoardConfig.h"

namespace Game {

// Single edits of a board. New elements are added to the end of their list, since the order determines what a seed
// deals. Blocks and mechanics cannot be placed on walls. Cells outside the grid are ignored.

bool IsOnGrid(const BoardConfig& board, GridPoint cell);

/// Changes the size of the grid. Each side can have 1 to 50 cells. Removes everything outside the new size, except for
/// decors.
void Resize(BoardConfig& board, int width, int height);

void AddWall(BoardConfig& board, GridPoint cell);  ///< removes the block in this cell, but not the mechanic
void RemoveWall(BoardConfig& board, GridPoint cell);

/// Replaces the block in this cell; `None` removes it.
void PutBlock(BoardConfig& board, GridPoint cell, BlockType type);

/// Replaces the mechanic in this cell; `None` removes it. A scoop covers three cells. It is not added if one of them is
/// outside the grid or has another mechanic.
void PutMechanic(BoardConfig& board, GridPoint cell, MechanicType type);
void RemoveMechanic(BoardConfig& board, GridPoint cell);  ///< removes the whole scoop; also works on walls

/// Returns the first mechanic in this cell, or null.
const MechanicConfig* MechanicAt(const BoardConfig& board, GridPoint cell);

// ---- Checks --------------------------------------------------------------------------------------------------------

inline constexpr int MaxBlocksInTunnel = 999;

/// The win rate of a seed that must be measured again, as the board has changed. It is not 0, which a hard level may
/// really have.
inline constexpr float Unrated = -1;

/// Throws an error message for the designer if the board contains anything that this version of the game does not
/// support.
void ThrowIfUnsupported(const BoardConfig& board);

/// Whether every seed deals the same in both boards, and is equally hard.
bool HaveEqualRules(const BoardConfig& one, const BoardConfig& other);

/// Whether the boards are equal apart from their group, name and version.
bool HaveEqualContent(const BoardConfig& one, const BoardConfig& other);

}  // namespace Game
