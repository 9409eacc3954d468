#pragma once

#include <deque>
#include <optional>

#include "Core/Widgets/Animation/AnimatorAsync.h"
#include "Engine/Input/Pointer.h"
#include "Game/Board/BlockType.h"
#include "Game/Stage/Movement.h"

namespace Game {

class BoardView;

/// A block that is seen: on the board, in the hand or on the shelf. Free ones are enamel, locked ones are paper.
class BlockView final : public Component, public IPointerDownHandler {
    DESCRIBED(BlockView)
public:
    void SetModel(BlockType type, GridPoint cell, bool isLocked, BoardView* board);

    BlockType Type() const { return _type; }
    GridPoint Position() const { return _cell; }  ///< the cell where it stands or stood last
    void SetPosition(GridPoint cell) { _cell = cell; }

    // ---- What it does; each ends when that is over ----

    Task<> Tap();  ///< it can't be taken, and says so
    Task<> Appear();
    Task<> Collapse();
    Task<> LiftUp();
    Task<> PutDown();
    Task<> Lock();
    Task<> Unlock();

    /// Changes its looks alone, while it does something else.
    void SetLocked(bool isLocked);
    bool IsLocked() const { return _isLocked; }

    Task<> MoveTo(Vector2 worldPosition, MoveType kind);
    Task<> Route(std::vector<GridPoint> cells);  ///< from its own cell through all others
    bool IsMoving() const { return _target.has_value(); }

    Vector2 WorldPosition() const { return GetTransform().Position(); }
    void PlaceAt(Vector2 worldPosition) { GetTransform().SetPosition(worldPosition); }

    /// Belongs there from now on, and takes the size that blocks have there.
    void SettleIn(SceneObject& place);
    void SetForeground(bool isForeground) { _sorter->SetForeground(isForeground); }
    bool IsVisible() const { return _pivot->IsActiveSelf(); }
    void SetVisible(bool isVisible) { _pivot->SetActive(isVisible); }
    void SetTouchable(bool isTouchable);  ///< or touches go to what lies beneath it, as they do while it flies
    void Remove() { Owner().Destroy(); }

    void OnPointerDown(const PointerEvent& event) override;
    void OnUpdate() override;

private:
    Task<> Animate(std::string trigger, std::string exitEvent, float longest);
    const MoveSettings& SettingsFor(MoveType kind) const;
    void Head(Vector2 position, const MoveSettings& settings);
    void UpdateCollider();

    // Parts of its template.
    Link<SceneObject> _pivot;
    Link<SpriteRenderer> _unlockedBlock;
    Link<SpriteRenderer> _lockedBlock;
    Link<BlockOrderSorter> _sorter;
    Link<Core::AnimatorAsync> _animator;
    std::vector<MoveSettings> _moveSettings;
    float _lockDuration = 0.2f;    // from one look to the other
    float _settleDuration = 0.2f;  // until it has the size that blocks have in its new place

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
