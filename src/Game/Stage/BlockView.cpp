/*
 * Shows one block: its two looks, its animations and its flights. Whether it takes touches follows
 * from three flags that UpdateCollider combines, so each method that changes one of them calls it
 * afterwards. Movement is split in two: MoveTo and Route set a target and wait, while OnUpdate
 * advances that target per frame, takes the next waypoint and finally clears the target, which
 * ends the waiting.
 */
#include "Game/Stage/BlockView.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Basics/Finally.h"
#include "Engine/Input/Collider.h"
#include "Engine/Motion/Tween.h"
#include "Game/Stage/BoardView.h"
#include "Game/Stage/Pictures.h"

namespace Game {

DESCRIBE(BlockView) {
    is.A<Component>();
    is.Stored<&BlockView::_pivot>("Pivot");
    is.Stored<&BlockView::_unlockedBlock>("UnlockedBlock");
    is.Stored<&BlockView::_lockedBlock>("LockedBlock");
    is.Stored<&BlockView::_sorter>("Sorter");
    is.Stored<&BlockView::_animator>("Animator");
    is.Stored<&BlockView::_moveSettings>("MoveSettings");
    is.Stored<&BlockView::_lockDuration>("LockDuration");
    is.Stored<&BlockView::_settleDuration>("SettleDuration");
}

void BlockView::SetModel(BlockType type, GridPoint cell, bool isLocked, BoardView* board) {
    _type = type;
    _cell = cell;
    _board = board;
    const std::string picture = PictureOf(type);
    // Both looks get their picture now, although one of them is transparent, because SetLocked
    // later only fades between them. The first look is set without a fade.
    ShowPicture(*_unlockedBlock, picture);
    ShowPicture(*_lockedBlock, picture + "-locked");
    _isLocked = isLocked;
    _unlockedBlock->SetAlpha(isLocked ? 0 : 1);
    _lockedBlock->SetAlpha(isLocked ? 1 : 0);
}

void BlockView::SetTouchable(bool isTouchable) {
    _isTouchable = isTouchable;
    UpdateCollider();
}

/// Ignores touches while the block is lifted or flies, so that they reach the block beneath it.
void BlockView::UpdateCollider() {
    Owner().Get<Collider>()->IsRaycastTarget = _isTouchable && !_isLifted && !_isFlying;
}

/// Ignores touches on blocks that have not appeared yet.
void BlockView::OnPointerDown(const PointerEvent&) {
    if (_board && IsVisible()) _board->OnBlockPressed(*this);
}

// ---- Looks ---------------------------------------------------------------------------------------------------------

Task<> BlockView::Animate(std::string trigger, std::string exitEvent, float maxDuration) {
    return _animator->SetTriggerAsync(trigger, exitEvent, maxDuration);
}

Task<> BlockView::Tap() {
    // A tap during the shaking returns at once, without a second sound or animation. The guard
    // below resets the flag however the coroutine ends, so a cancelled animation does not block
    // later taps.
    if (std::exchange(_isShaking, true)) co_return;
    const Finally isOver([this] { _isShaking = false; });
    PlayAudio("audio/block-stuck");
    co_await Animate("tap", "end_tap", 1);
}

Task<> BlockView::Appear() { return Animate("appear", "appear_end", 0.5f); }

/// Cancels a pending "unlock" animation, since a player with two fingers can free and take the block in one frame.
Task<> BlockView::LiftUp() {
    PlayAudio("audio/block-tap");
    Owner().Get<Animator>()->ResetTrigger("unlock");
    // This is no coroutine, so the block stops taking touches during the call itself, before
    // anyone awaits the animation. The flag stays set until PutDown clears it.
    _isLifted = true;
    UpdateCollider();
    return Animate("take", "end_take", 1);
}

Task<> BlockView::PutDown() {
    co_await Animate("end", "end_end", 1);
    _isLifted = false;
    UpdateCollider();
}

Task<> BlockView::Collapse() {
    constexpr int OverAllOthers = 4000;
    PlayAudio("audio/merge");
    _sorter->SetBaseOrder(OverAllOthers);
    return Animate("collapse", "end_collapse", 1);
}

Task<> BlockView::Lock() {
    // Does nothing if the look is right already. Likewise, after SetLocked(false) a later Unlock
    // plays no animation, which lets a block be taken before its unlocking was shown.
    if (_isLocked) return Done();
    SetLocked(true);
    return Animate("undo", "end_undo", 0.5f);
}

Task<> BlockView::Unlock() {
    if (!_isLocked) return Done();
    SetLocked(false);
    return Animate("unlock", "end_unlock", 0.5f);
}

void BlockView::SetLocked(bool isLocked) {
    if (std::exchange(_isLocked, isLocked) == isLocked) return;
    // Fades that still run from the opposite change would compete with the new ones for the same
    // alpha.
    KillTweens(*_unlockedBlock);
    KillTweens(*_lockedBlock);
    FadeTo(*_unlockedBlock, isLocked ? 0 : 1, _lockDuration);
    FadeTo(*_lockedBlock, isLocked ? 1 : 0, _lockDuration);
}

// ---- Movement ------------------------------------------------------------------------------------------------------

const MoveSettings& BlockView::SettingsFor(MoveType kind) const {
    // The first settings that list this kind win, so their order matters if a kind appears twice.
    const auto found = std::ranges::find_if(
        _moveSettings, [=](const MoveSettings& settings) { return Contains(settings.Kinds, kind); });
    if (found == _moveSettings.end())
        throw std::logic_error("[BlockView] There are no settings for this kind of movement");
    return *found;
}

void BlockView::AttachTo(SceneObject& parent) {
    // A block that is already a child of this object keeps its scale, and no tween starts.
    if (Owner().Parent() == &parent) return;
    Owner().SetParent(&parent);
    ScaleTo(GetTransform(), 1, _settleDuration);
}

void BlockView::SetTarget(Vector2 position, const MoveSettings& settings) {
    // Replaces a target that is still being approached. Whoever waits for the earlier one goes on
    // waiting until the block has no target at all.
    _target.emplace(position, settings, GetTransform(), _pivot->GetTransform());
}

/// Moves the block. While it comes out of a tunnel or moves within its row, fast players can already take it.
Task<> BlockView::MoveTo(Vector2 position, MoveType kind) {
    SetTarget(position, SettingsFor(kind));
    _isFlying = kind != MoveType::PopFromTunnel && kind != MoveType::Hand;
    UpdateCollider();
    SetForeground(true);
    co_await WaitUntil([this] { return !IsMoving(); });
}

/// Completes at once for a block in the exit row, whose path has no other cells.
Task<> BlockView::Route(std::vector<GridPoint> cells) {
    const MoveSettings& settings = SettingsFor(MoveType::BoardToHand);
    // Starts at 1 because the block already stands on the first cell. A path of three cells gives
    // two waypoints: one becomes the target below, the other stays in the queue for OnUpdate.
    for (size_t i = 1; i < cells.size() && _board; ++i) _waypoints.push_back(_board->PositionOf(cells[i]));
    if (_waypoints.empty()) co_return;
    const Vector2 first = _waypoints.front();
    _waypoints.pop_front();
    SetTarget(first, settings);
    co_await WaitUntil([this] { return !IsMoving(); });
}

void BlockView::OnUpdate() {
    if (!_target || !_target->Update(Current<Loop>().DeltaTime())) return;
    // IsMoving becomes false only here, at the last waypoint. Between waypoints the target is
    // replaced within the same frame, so the waiting Route does not wake up early.
    if (_waypoints.empty()) {
        _target.reset();
        _isFlying = false;
        UpdateCollider();
        SetForeground(false);
        return;
    }
    const Vector2 next = _waypoints.front();
    _waypoints.pop_front();
    SetTarget(next, _target->Settings());
    SetForeground(true);
}

}  // namespace Game
