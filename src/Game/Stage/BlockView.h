#pragma once

#include <deque>
#include <optional>

#include "Core/Widgets/Animation/AnimatorAsync.h"
#include "Engine/Input/Pointer.h"
#include "Game/Stage/Movement.h"

namespace Game {

class BoardView;

/// A block that is seen: on the board, in the hand or on the shelf. Free ones are enamel, locked ones are paper.
class BlockView final : public Component, public IBlockView, public IPointerDownHandler {
    DESCRIBED(BlockView)
public:
    /// Without a board nobody hears when it is touched.
    void SetModel(BlockType type, GridPoint cell, bool isLocked, BoardView* board);

    BlockType Type() const override { return _type; }
    GridPoint Position() const override { return _cell; }
    void SetPosition(GridPoint cell) override { _cell = cell; }
    bool IsOnHand() const override { return _place == Place::Hand; }
    bool IsOnAdditionalHand() const override { return _place == Place::Shelf; }

    void PushedOnHand() { MoveBetween(Place::Board, Place::Hand); }
    void PoppedFromHand() { MoveBetween(Place::Hand, Place::Board); }
    void PushedOnAdditionalHand() { MoveBetween(Place::Board, Place::Shelf); }
    void PoppedFromAdditionalHand() { MoveBetween(Place::Shelf, Place::Board); }

    Task<> Tap() override;
    Task<> Appear() override { return Animate("appear", "appear_end", 0.5f); }
    Task<> Collapse() override;
    Task<> LiftUp() override;
    Task<> PutDown() override;
    Task<> Lock(bool force) override;
    Task<> Unlock(bool force) override;

    Task<> MoveTo(Vector2 worldPosition, MoveType kind) override;
    Task<> Route(std::vector<GridPoint> cells) override;
    bool IsMoving() const { return _target.has_value(); }
    bool IsMovingOrLifted() const { return IsMoving() || _isLifted; }

    Vector2 WorldPosition() const override { return GetTransform().Position(); }
    void PlaceAt(Vector2 worldPosition) override { GetTransform().SetPosition(worldPosition); }
    void SetForeground(bool isForeground) override { _sorter->SetForeground(isForeground); }
    void SetVisible(bool isVisible) override { _pivot->SetActive(isVisible); }
    void Remove() override { Owner().Destroy(); }

    void OnPointerDown(const PointerEvent& event) override;
    void OnUpdate() override;

private:
    enum class Place { Board, Hand, Shelf };
    void MoveBetween(Place from, Place to);
    Task<> Animate(std::string trigger, std::string exitEvent, float longest);
    const MoveSettings& SettingsFor(MoveType kind) const;
    void Head(Vector2 position, const MoveSettings& settings);
    void ShowLocked(bool isLocked, float seconds);

    // Parts of its template.
    Link<SceneObject> _pivot;
    Link<SpriteRenderer> _unlockedBlock;
    Link<SpriteRenderer> _lockedBlock;
    Link<BlockOrderSorter> _sorter;
    Link<Core::AnimatorAsync> _animator;
    std::vector<MoveSettings> _moveSettings;

    BlockType _type = BlockType::None;
    GridPoint _cell;
    Link<BoardView> _board;
    Place _place = Place::Board;
    bool _isInteractable = false;
    bool _isLifted = false;
    bool _isLocked = true;
    std::optional<MoveTarget> _target;
    std::deque<Vector2> _waypoints;
};

}  // namespace Game
