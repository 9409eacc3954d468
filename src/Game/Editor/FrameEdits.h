#pragma once

#include "Game/Board/BoardConfig.h"

namespace Game {

// What designers do to a frame with one touch. What is new goes to the end of its list, since the order decides what a
// seed deals. Cells that are not in play take nothing, and cells outside the grid are left alone.

bool Contains(const BoardConfig& frame, GridPoint cell);

/// From 1 to 50 cells each way. What lies outside then is gone.
void Resize(BoardConfig& frame, int width, int height);

void AddWall(BoardConfig& frame, GridPoint cell);  ///< its block goes; what stands in the way stays
void RemoveWall(BoardConfig& frame, GridPoint cell);

/// `None` takes the block away.
void PutBlock(BoardConfig& frame, GridPoint cell, BlockType type);

/// In the place of the mechanic that stands there, which `None` takes away. A scoop lies on three cells, and needs them
/// all free.
void PutMechanic(BoardConfig& frame, GridPoint cell, MechanicType type);
void RemoveMechanic(BoardConfig& frame, GridPoint cell);  ///< all of a scoop; also from a wall, where it is still seen

/// The first mechanic at this cell, or null.
const MechanicConfig* MechanicAt(const BoardConfig& frame, GridPoint cell);

// ---- What a frame is -----------------------------------------------------------------------------------------------

inline constexpr int MostBlocksInTunnel = 999;

/// The win rate of a seed that was measured on another drawing. A hard level may really have 0.
inline constexpr float Unrated = -1;

/// Throws, for the designer, what the frame has and this version of the game doesn't.
void CheckThatAllIsKnown(const BoardConfig& frame);

/// A seed deals the same of both, and both are as hard with it.
bool AreDealtAlike(const BoardConfig& one, const BoardConfig& other);

/// They differ at most in their names.
bool AreDrawnAlike(const BoardConfig& one, const BoardConfig& other);

}  // namespace Game
