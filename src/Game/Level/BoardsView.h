#pragma once

#include <vector>

#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Play/BoardsManager.h"
#include "Game/Stage/BoardView.h"

namespace Game {

/// An area of the interface that can be found by its ID. Only one with the same ID may be enabled at a time.
class UiRect final : public Component {
    DESCRIBED(UiRect)
public:
    void OnEnabled() override;
    void OnDisabled() override;

    /// Returns null if no enabled area has this id.
    static UiRect* Find(const std::string& id);

private:
    std::string _id;
};

/// Shows one board of a level at a time. The others wait beside it, out of view. The camera fits the active one into
/// the area "BoardView" of the interface, whatever the shape of the screen.
class BoardsView final : public Component, public IBoardsView {
    DESCRIBED(BoardsView)
public:
    Task<> AddBoard(BoardController& board, const BoardConfig& config, LevelType level) override;
    void InitializeCameraSize() override { LookAt(0); }
    Task<> SwitchTo(int board, bool animate) override;

    void OnLateUpdate() override { FitCamera(); }

private:
    void LookAt(float board) { _lookingAt = board; }
    float PositionOf(float board) const { return _activePosition + _distance * (board - static_cast<float>(_active)); }
    const UiRect* BoardArea();  // also while the HUD is hidden; null before it was created
    void FitCamera();
    void Spread(float distance);

    Link<SceneObject> _boardContainer;
    Link<SceneObject> _street;  // moves with the camera
    Link<HandSlots> _hand;
    Link<StateViewContainer> _look;
    Vector2 _seenFrom{0.5f, -1};  // lower left corner of the area that the camera shows, from a board's origin
    Vector2 _seenSize{9, 15};
    Curve _cameraAnimation = Ease::InOutCubic;  // for moves between boards
    float _cameraAnimationDuration = 1;
    Link<UiRect> _boardArea;
    std::vector<Link<BoardView>> _boards;
    int _active = 0;
    float _activePosition = 0;  // x of the active board
    float _distance = 0;
    float _lookingAt = 0;  // index of a board; a fraction while the camera moves
};

}  // namespace Game
