#pragma once

#include <vector>

#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Play/BoardsManager.h"
#include "Game/Stage/BoardView.h"

namespace Game {

/// A part of the interface that others find by its name. There is one of each name at a time.
class UiRect final : public Component {
    DESCRIBED(UiRect)
public:
    void OnEnabled() override;
    void OnDisabled() override;

    /// Null when nothing of this name is on the screen.
    static UiRect* Find(const std::string& id);

private:
    std::string _id;
};

/// The boards of a level, side by side. The camera stands before the one that is played, so that it fills the place
/// which the interface has for it ("BoardView"), whatever shape the screen has.
class BoardsView final : public Component, public IBoardsView {
    DESCRIBED(BoardsView)
public:
    Task<> AddBoard(BoardController& board, const BoardConfig& config, LevelType level) override;
    void InitializeCameraSize() override { LookAt(0); }
    Task<> SwitchTo(int board, bool animate) override;

    void OnLateUpdate() override { FitCamera(); }

private:
    void LookAt(float board) { _lookingAt = board; }
    float PlaceOf(float board) const { return _place + _distance * (board - static_cast<float>(_active)); }
    const UiRect* Frame();  // also while the interface is away; null before it comes
    void FitCamera();
    void Spread(float distance);

    Link<SceneObject> _boardContainer;
    Link<SceneObject> _street;  // stays before the camera
    Link<HandPlaces> _hand;
    Link<StateViewContainer> _look;
    Vector2 _seenFrom{0.5f, -1};  // the lower left corner of what is seen of the first board, with its way out
    Vector2 _seenSize{9, 15};
    Curve _cameraAnimation = Ease::InOutCubic;  // from board to board
    float _cameraAnimationDuration = 1;
    Link<UiRect> _frame;
    std::vector<Link<BoardView>> _boards;
    int _active = 0;
    float _place = 0;  // of the active board
    float _distance = 0;
    float _lookingAt = 0;  // the number of a board, or on the way between two
};

}  // namespace Game
