#pragma once

#include <deque>
#include <optional>

#include "Core/Widgets/Animation/AnimatorAsync.h"
#include "Engine/Input/Pointer.h"
#include "Game/Board/BlockType.h"
#include "Game/Stage/Movement.h"

namespace Game {

class BoardView;

/// The view of a block on the board, in the hand or on the shelf. Free blocks look enamelled, locked ones like paper.
class BlockView final : public Component, public IPointerDownHandler {
    DESCRIBED(BlockView)
public:
    void SetModel(BlockType type, GridPoint cell, bool isLocked, BoardView* board);

    BlockType Type() const { return _type; }
    GridPoint Position() const { return _cell; }  ///< the current or last cell on the board
    void SetPosition(GridPoint cell) { _cell = cell; }

    // ---- Animations. Each task completes when its animation has ended ----

    Task<> Tap();  ///< shows that the block cannot be taken
    Task<> Appear();
    Task<> Collapse();  ///< lets the block vanish, after three of them have met to become a dish
    Task<> LiftUp();
    Task<> PutDown();
    Task<> Lock();
    Task<> Unlock();

    /// Only changes the look, so that another animation can continue.
    void SetLocked(bool isLocked);
    bool IsLocked() const { return _isLocked; }

    Task<> MoveTo(Vector2 worldPosition, MoveType kind);
    Task<> Route(std::vector<GridPoint> cells);  ///< through all cells; the first is the block's own
    bool IsMoving() const { return _target.has_value(); }

    Vector2 WorldPosition() const { return GetTransform().Position(); }
    void PlaceAt(Vector2 worldPosition) { GetTransform().SetPosition(worldPosition); }

    /// Makes the block a child of this object, and scales it to the size of blocks there.
    void AttachTo(SceneObject& parent);
    void SetForeground(bool isForeground) { _sorter->SetForeground(isForeground); }
    bool IsVisible() const { return _pivot->IsActiveSelf(); }
    void SetVisible(bool isVisible) { _pivot->SetActive(isVisible); }
    void SetTouchable(bool isTouchable);  ///< if false, touches reach what lies beneath the block
    void Remove() { Owner().Destroy(); }

    void OnPointerDown(const PointerEvent& event) override;
    void OnUpdate() override;

private:
    Task<> Animate(std::string trigger, std::string exitEvent, float maxDuration);
    const MoveSettings& SettingsFor(MoveType kind) const;
    void SetTarget(Vector2 position, const MoveSettings& settings);
    void UpdateCollider();

    // Parts of its template.
    Link<SceneObject> _pivot;
    Link<SpriteRenderer> _unlockedBlock;
    Link<SpriteRenderer> _lockedBlock;
    Link<BlockOrderSorter> _sorter;
    Link<Core::AnimatorAsync> _animator;
    std::vector<MoveSettings> _moveSettings;
    float _lockDuration = 0.2f;    // seconds for the change between the looks
    float _settleDuration = 0.2f;  // seconds for the change of size in `AttachTo`

    BlockType _type = BlockType::None;
    GridPoint _cell;
    Link<BoardView> _board;
    bool _isShaking = false;
    bool _isLocked = true;
    bool _isTouchable = true;
    bool _isLifted = false;
    bool _isFlying = false;
    std::optional<MoveTarget> _target;
    std::deque<Vector2> _waypoints;
};

}  // namespace Game
