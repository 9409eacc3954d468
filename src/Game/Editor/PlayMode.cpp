/*
 * Runs one board inside the editor as a coroutine: it builds the board, sets up the view, camera,
 * optional bot and side controls, then waits for a result. `Build` comes before any change to the
 * scene, so a board that cannot be built leaves nothing to undo. Local handles and a `Finally`
 * undo the rest, so winning, leaving and exceptions all clean up in the same way. The end of the
 * game and `Exit` meet in `_result`, and whichever comes first decides how the task ends.
 */
#include "Game/Editor/PlayMode.h"

#include <fmt/format.h>

#include "Core/Basics/SceneExtensions.h"
#include "Core/Screens/UI/CameraStack.h"
#include "Engine/Assets/Template.h"
#include "Engine/Scene/Scene.h"
#include "Game/Editor/LevelValidator.h"
#include "Game/Stage/BoardView.h"

namespace Game {

DESCRIBE(LevelEditorBoardManager) {
    is.A<Component>();
    is.A<IBackButtonListener>();
    is.Stored<&LevelEditorBoardManager::_look>("Look");
    is.Stored<&LevelEditorBoardManager::_boards>("Boards");
    is.Stored<&LevelEditorBoardManager::_hand>("Hand");
    is.Stored<&LevelEditorBoardManager::_ground>("Ground");
    is.Stored<&LevelEditorBoardManager::_leftSide>("LeftSide");
    is.Stored<&LevelEditorBoardManager::_rightSide>("RightSide");
    is.Stored<&LevelEditorBoardManager::_page>("Page");
    is.Stored<&LevelEditorBoardManager::_botRow>("BotRow");
    is.Stored<&LevelEditorBoardManager::_turnPeriod>("TurnPeriod");
    is.Stored<&LevelEditorBoardManager::_turnPeriodText>("TurnPeriodText");
    is.Stored<&LevelEditorBoardManager::_timeScales>("TimeScales");
    is.Stored<&LevelEditorBoardManager::_back>("Back");
}

namespace {

/// From the lower edge of the awning to just below the board.
constexpr Rect VisibleArea{{-1.75f, -0.35f}, {13.5f, 20.8f}};

// If the board cannot be built, the first finding of the validator becomes the message, after the
// name of its type if it has one. Without findings, the original exception goes on unchanged.
std::shared_ptr<BoardController> Build(const BoardConfig& config) {
    try {
        return std::make_shared<BoardController>(config, 0);
    } catch (const std::exception&) {
        const auto findings = LevelValidator::Validate(config);
        if (findings.empty()) throw;
        const auto& [message, type] = findings.front();
        throw std::invalid_argument(type ? NameOf(*type) + " " + message : message);
    }
}

/// Restores the position and size of the camera when the handle is released.
Handle RestoreOnRelease(Camera& camera) {
    return Handle(
        [camera = Link(&camera), position = camera.GetTransform().Position(), size = camera.OrthographicSize] {
            // The camera may be gone by the time the handle is released.
            if (!camera) return;
            camera->GetTransform().SetPosition(position);
            camera->OrthographicSize = size;
        });
}

}  // namespace

Task<bool> LevelEditorBoardManager::Play(BoardConfig config, bool isBot, BotSettings settings, CancelToken token) {
    if (IsActive()) throw std::logic_error("A board is being played already");
    const auto board = Build(config);
    const Link<BoardView> view = Instantiate("game/board", _boards.Get()).Get<BoardView>();
    // Locals are destroyed in reverse order, so the listeners, the back key and the camera are
    // released before this runs. The editor therefore hears of the end when the scene is already
    // restored.
    const Finally isOver([this, board, view] {
        Current<Loop>().TimeScale = 1;
        board->Release();
        if (view) view->Owner().Destroy();
        Owner().SetActive(false);
        OnPlaying(false);
    });
    const Handle cameraBack = RestoreOnRelease(CameraStack::Instance()->CameraGameplay());
    const Handle backKey = Current<EventSystemContainer>().RegisterBackButtonListener(*this);
    Owner().SetActive(true);
    OnPlaying(true);

    view->HasWalls = !View.UseSolidColorBackground;
    view->Initialize(*board, config, View.UseHardLevelView);
    view->OnBoardActivated();
    _hand->Show(view->Hand());
    ShowStage();
    const auto bot = isBot ? MakeBot(*board, settings) : nullptr;
    if (bot) board->SetPlayer(bot);
    const auto controls = Connect(settings, bot.get());

    // Each game needs a new source, since the old one may already hold a result. `TrySet` has no
    // effect once `Exit` has cancelled it.
    _result = {};
    const Handle listening =
        board->OnGameFinished.Listen([result = _result](int, bool isWon) { result.TrySet(isWon); });
    // Comes last, so that the view, the bot and the listener are in place before the game can end.
    board->SetActive(true);
    co_return co_await _result.GetTask().Until(token);
}

void LevelEditorBoardManager::OnLateUpdate() {
    FitOrthographicCameraWithWorldRect(CameraStack::Instance()->CameraGameplay(), VisibleArea);
}

void LevelEditorBoardManager::ShowStage() {
    _look->SetState(View.UseHardLevelView ? "Hard" : "Normal");
    _ground->Owner().SetActive(View.UseSolidColorBackground);
    // Without a plain background, the sides get the default colour, whatever colour is chosen in
    // `View`.
    const Colour ground = View.UseSolidColorBackground ? View.BackgroundColor : EditorViewSettings().BackgroundColor;
    for (const auto& part : {_ground, _leftSide, _rightSide}) part->colour = ground;
    _page->SetActive(View.ShowUi);
}

std::shared_ptr<BotPlayer> LevelEditorBoardManager::MakeBot(BoardController& board, const BotSettings& settings) {
    auto& bot = GetScene().Create("BotPlayer", &Owner()).Add<BotPlayer>();
    bot.Initialize(board, settings);
    return Shared(bot);
}

std::vector<Handle> LevelEditorBoardManager::Connect(const BotSettings& settings, BotPlayer* bot) {
    std::vector<Handle> controls;
    controls.push_back(_back->OnClick.Listen([this] { Exit(); }));
    // Each listener captures its own `scale`, so the toggles stand for 1, 2, 4 and so on.
    for (float scale = 1; const Link<Toggle>& toggle : _timeScales) {
        controls.push_back(toggle->OnChanged.Listen([scale](bool isOn) {
            if (isOn) Current<Loop>().TimeScale = scale;
        }));
        scale *= 2;
    }
    _timeScales.front()->Set(true);
    _botRow->SetActive(bot);
    if (!bot) return controls;
    const auto setPeriod = [this, bot = Link(bot)](float seconds) {
        _turnPeriodText->Text = fmt::format("{:.2f}", seconds);
        bot->SetTurnPeriod(seconds);
    };
    controls.push_back(_turnPeriod->OnChanged.Listen(setPeriod));
    // The silent change does not reach the listener, so `setPeriod` is called by hand. It takes
    // the value from the slider, so that label, bot and slider agree from the start.
    _turnPeriod->SetSilently(static_cast<float>(settings.TurnPeriod));
    setPeriod(_turnPeriod->Value());
    return controls;
}

}  // namespace Game
