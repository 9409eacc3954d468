#pragma once

#include <vector>

#include "Engine/Basics/Curve.h"
#include "Engine/Basics/Names.h"
#include "Engine/Graphics/Visual.h"
#include "Game/Game.h"

namespace Game {

/// How a block moves: each kind has its own speed and curve.
enum class MoveType {
    BoardToHand = 1,
    Hand = 2,
    Collapse = 4,
    TrickReshuffle = 8,
    PopFromTunnel = 16,
    TrickMagnet = 32,
    TrickUndo = 64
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

/// How something moves. The curves go over the part of the way that is still left: 1 at its start, 0 on arrival.
struct MoveSettings {
    DESCRIBED_STRUCT(MoveSettings)
    std::vector<MoveType> Kinds;
    float Speed = 10;  ///< units a second
    Curve SpeedByDistance{1.0f};
    Curve ScaleByDistance{1.0f};
    Curve RotationByDistance;
    Curve XOffsetByDistance;
    Curve YOffsetByDistance;
};

/// One leg of a way. The whole thing travels; its shape swells and leans on the way.
class MoveTarget {
public:
    MoveTarget(Vector2 position, const MoveSettings& settings, Transform& moved, Transform& shape);

    /// Goes on by so many seconds; true on arrival.
    bool Update(float seconds);
    const MoveSettings& Settings() const { return *_settings; }

private:
    Vector2 _position;
    const MoveSettings* _settings;
    Transform* _moved;
    Transform* _shape;
    float _distance;
};

/// Sorts what stands on the board: what is lower on the screen lies over what is higher, and what moves over all.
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
