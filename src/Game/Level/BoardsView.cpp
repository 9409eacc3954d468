/*
 * Keeps the camera on the active board and scales the view so that a set piece of the world fills
 * a set rectangle of the interface. UiRect components enter themselves by id in a shared registry,
 * where BoardsView looks up its areas. AddBoard creates the views, while SwitchTo changes which
 * board counts as active and where the camera looks. FitCamera reads that state on every late
 * update and derives the camera, the street and the distance between boards from it.
 */
#include "Game/Level/BoardsView.h"

#include "Core/Basics/SceneExtensions.h"
#include "Core/Screens/UI/CameraStack.h"
#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Motion/Tween.h"

namespace Game {

DESCRIBE(UiRect) {
    is.A<Component>();
    is.Stored<&UiRect::_id>("Id");
}
DESCRIBE(BoardsView) {
    is.A<Component>();
    is.A<IBoardsView>();
    is.Stored<&BoardsView::_boardContainer>("Boards");
    is.Stored<&BoardsView::_street>("Street");
    is.Stored<&BoardsView::_hand>("Hand");
    is.Stored<&BoardsView::_look>("Look");
    is.Stored<&BoardsView::_seenFrom>("SeenFrom");
    is.Stored<&BoardsView::_seenSize>("SeenSize");
    is.Stored<&BoardsView::_cameraAnimation>("CameraAnimation");
    is.Stored<&BoardsView::_cameraAnimationDuration>("CameraAnimationDuration");
}

// ---- Areas of the interface ----------------------------------------------------------------------------------------

namespace {

struct UiRects {
    std::map<std::string, Link<UiRect>> ById;
};

constexpr const char* BOARD_AREA = "BoardView";
constexpr const char* TRICKS_AREA = "Tricks";
constexpr float PhoneWidth = 1080;

}  // namespace

void UiRect::OnEnabled() {
    if (!Owner().GetInParents<Canvas>()) return Log::Error("[UiRect] UiRect must be a child of a Canvas");
    // If two areas have the same id, the later one wins: the error is logged, but the entry is
    // overwritten.
    auto& registered = Current<UiRects>().ById[_id];
    if (registered) Log::Error("[UiRect] Element with id {} is already registered", _id);
    registered = this;
}

void UiRect::OnDisabled() {
    // Erases just its own entry, since an area that was replaced in OnEnabled must not remove its
    // successor.
    if (Current<UiRects>().ById[_id] == this) Current<UiRects>().ById.erase(_id);
}

UiRect* UiRect::Find(const std::string& id) {
    const auto& areas = Current<UiRects>().ById;
    const auto found = areas.find(id);
    return found == areas.end() ? nullptr : found->second.Get();
}

// ---- The boards ----------------------------------------------------------------------------------------------------

Task<> BoardsView::AddBoard(BoardController& board, const BoardConfig& config, LevelType level) {
    _look->SetState(EnumToText(level));
    SceneObject& object = Instantiate("game/board", _boardContainer.Get());
    // Until FitCamera has run, _distance is 0 and the boards share one spot; Spread moves them
    // apart later. Boards must arrive in the order of their indices, since SwitchTo uses the index
    // to look into _boards.
    object.GetTransform().SetLocalPosition({PositionOf(static_cast<float>(board.Index)), 0});
    _boards.push_back(object.Get<BoardView>());
    _boards.back()->Initialize(board, config, level == LevelType::Hard);
    return Done();
}

Task<> BoardsView::SwitchTo(int board, bool animate) {
    const auto index = static_cast<size_t>(board);
    // Must come before _active changes, since PositionOf counts from the old active board. With a
    // distance of 13.5, going from board 0 at x = 0 to board 1 gives 13.5; with _active already at
    // 1 it would give 0.
    _activePosition = PositionOf(static_cast<float>(board));
    _active = board;
    _boards[index]->OnBoardActivated();
    _hand->Show(_boards[index]->Hand());
    if (!BoardArea()) Log::Error("[BoardsView] BoardView rect not found");
    if (animate)
        co_await Change<float>(*this, _lookingAt, static_cast<float>(board), _cameraAnimationDuration,
                               [this](float at) { LookAt(at); })
            .Ease(_cameraAnimation);
    LookAt(static_cast<float>(board));
    for (size_t previous = 0; previous < index; ++previous) {
        if (_boards[previous]) _boards[previous]->Release();
    }
}

const UiRect* BoardsView::BoardArea() {
    // A disabled area leaves the registry, so the last one found is kept.
    if (UiRect* area = UiRect::Find(BOARD_AREA)) _boardArea = area;
    return _boardArea.Get();
}

void BoardsView::FitCamera() {
    const UiRect* area = BoardArea();
    CameraStack* cameras = CameraStack::Instance();
    if (!area || !cameras) return;
    SceneObject* canvas = &area->Owner();
    while (!canvas->Get<Canvas>() || !canvas->Get<Canvas>()->IsRoot()) canvas = canvas->Parent();
    const Vector2 screen = canvas->GetTransform().Size();
    const Rect areaRect = TransformBoundsTo(area->Owner(), *canvas);
    // The larger demand wins, so that the seen area fits both ways. On a canvas of 1080 x 1920
    // with an area of 1080 x 1200, the height needs 15 * 1920 / 1200 = 24 and the width 9 * 1920 /
    // 1080 = 16, so the camera shows 24 units.
    const float height = std::max(_seenSize.y * screen.y / areaRect.size.y, _seenSize.x * screen.y / areaRect.size.x);
    const float unit = height / screen.y;  // size of a pixel of the interface in the world
    // Comes before PositionOf below, which depends on the new distance. In the example above, unit
    // is 0.0125 and the boards stand 13.5 apart.
    Spread((screen.x + PhoneWidth) / 2 * unit);
    const Vector2 board = _seenFrom + _seenSize / 2 + Vector2{PositionOf(_lookingAt), 0};
    cameras->SetOrthographicSize(height / 2);
    // Shifts the camera against the offset of the area, so that the board appears in the middle of
    // the area and not of the screen.
    cameras->GetTransform().SetPosition(board - areaRect.Center() * unit);
    _street->GetTransform().SetPosition({board.x, _street->GetTransform().Position().y});

    const UiRect* tricks = UiRect::Find(TRICKS_AREA);  // may cover the lower decorations in a low window
    if (!tricks) return;
    const float top = cameras->GetTransform().Position().y + TransformBoundsTo(tricks->Owner(), *canvas).Max().y * unit;
    for (const auto& view : _boards) {
        if (view) view->ShowDecorsAbove(top);
    }
}

/// Moves the boards so far apart that only one is visible. The active one stays in place, since blocks may be moving.
void BoardsView::Spread(float distance) {
    // Stores the new distance in any case, but moves the boards only if it has changed.
    if (std::exchange(_distance, distance) == distance) return;
    for (size_t board = 0; board < _boards.size(); ++board) {
        if (_boards[board]) _boards[board]->GetTransform().SetLocalPosition({PositionOf(static_cast<float>(board)), 0});
    }
}

}  // namespace Game
