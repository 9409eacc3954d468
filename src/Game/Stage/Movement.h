#pragma once

#include <vector>

#include "Engine/Basics/Curve.h"
#include "Engine/Basics/Names.h"
#include "Engine/Graphics/Visual.h"
#include "Game/Game.h"

namespace Game {

/// Kinds of block movements. Each has its own speed and curves.
enum class MoveType {
    BoardToHand = 1,     ///< over the board to its exit
    Hand = 2,            ///< to a slot in the hand or on the shelf
    Collapse = 4,        ///< of three blocks to the position where they become a dish, usually its plate
    TrickReshuffle = 8,  ///< to another cell
    PopFromTunnel = 16,  ///< to the cell in front of the tunnel
    TrickMagnet = 32,    ///< to the middle of the board
    TrickUndo = 64       ///< back to the cell on the board
};

}  // namespace Game

namespace Engine {
template<>
inline constexpr auto NamesOf<Game::MoveType> = Names<Game::MoveType>({
    {Game::MoveType::BoardToHand, "BoardToHand"},
    {Game::MoveType::Hand, "Hand"},
    {Game::MoveType::Collapse, "Collapse"},
    {Game::MoveType::TrickReshuffle, "TrickReshuffle"},
    {Game::MoveType::PopFromTunnel, "PopFromTunnel"},
    {Game::MoveType::TrickMagnet, "TrickMagnet"},
    {Game::MoveType::TrickUndo, "TrickUndo"},
});
}  // namespace Engine

namespace Game {

/// The speed and curves of a movement. The curves are evaluated at the remaining part of the distance: 1 at the start,
/// 0 on arrival.
struct MoveSettings {
    DESCRIBED_STRUCT(MoveSettings)
    std::vector<MoveType> Kinds;
    float Speed = 10;  ///< units per second
    Curve SpeedByDistance{1.0f};
    Curve ScaleByDistance{1.0f};
    Curve RotationByDistance;
    Curve XOffsetByDistance;
    Curve YOffsetByDistance;
};

/// A straight section of a path. `moved` travels to the target, while the curves scale, rotate and shift `shape`.
class MoveTarget {
public:
    MoveTarget(Vector2 position, const MoveSettings& settings, Transform& moved, Transform& shape);

    /// Advances the movement by a time in seconds. Returns true on arrival.
    bool Update(float seconds);
    const MoveSettings& Settings() const { return *_settings; }

private:
    Vector2 _position;
    const MoveSettings* _settings;
    Transform* _moved;
    Transform* _shape;
    float _fullDistance;
};

/// Sets the drawing order of an object on the board. Objects lower on the screen cover higher ones, and those in the
/// foreground cover all others.
class BlockOrderSorter final : public Component {
    DESCRIBED(BlockOrderSorter)
public:
    void SetForeground(bool isForeground);
    void SetBaseOrder(int order);
    void Sort();

    void OnCreated() override { Sort(); }
    void OnUpdate() override;

private:
    Vector2 _sortedAt;
    int _baseOrder = 0;
    bool _isForeground = false;
};

}  // namespace Game
