#include "Game/Level/LevelScreen.h"

#include <fmt/format.h>

#include "Engine/Assets/Template.h"
#include "Engine/Scene/Scene.h"
#include "Game/Level/Window.h"
#include "Game/Stage/LevelSounds.h"

namespace Game {

DESCRIBE(LevelScreen) {
    is.A<Component>();
    is.Injected<&LevelScreen::_levels>();
    is.Stored<&LevelScreen::_rig>("Rig");
    is.Stored<&LevelScreen::_boards>("Boards");
    is.Stored<&LevelScreen::_background>("Background");
    is.Stored<&LevelScreen::_wall>("Wall");
    is.Stored<&LevelScreen::_counter>("Counter");
    is.Stored<&LevelScreen::_canvas>("Canvas");
    is.Stored<&LevelScreen::_caption>("Caption");
}

namespace {

constexpr float BoardDistance = 24;
constexpr Vector2 CameraPlace{5, 9.5f};  // before the first board

}  // namespace

Task<> LevelScreen::PlayForEver() {
    for (TrickButton* button : Owner().GetAllInChildren<TrickButton>(IncludeInactive)) {
        _tricks.push_back(button->OnClick.Listen([this](TrickButton* clicked) {
            if (_current) clicked->Use(_current);
        }));
    }
    while (true) {
        const int level = _levels->CurrentLevel();
        if (co_await PlayLevel(_levels->GetLevelConfig(level))) {
            _levels->LevelCompleted();
            co_await ShowVictory(level);
        } else {
            PlaySound("level-lost");
            co_await Ask("game/windows/try-again", _canvas);
        }
    }
}

void LevelScreen::Dress(const LevelConfig& level) {
    const bool isHard = level.Type == LevelType::Hard;
    _background->sprite = _wall->sprite = Current<Assets>().Load<const Sprite>(isHard ? "art/stage/background-hard" : "art/level/background");
    _counter->sprite = Current<Assets>().Load<const Sprite>(isHard ? "art/stage/counter-hard" : "art/level/counter");
    _caption->Text = fmt::format("Level {}", _levels->CurrentLevel());
    _music = Current<Sounds>().Play(Current<Assets>().Load<SoundClip>(isHard ? "sound/music/level-hard" : "sound/music/level"), true, 0.6f);
    for (TrickButton* button : Owner().GetAllInChildren<TrickButton>(IncludeInactive)) button->Refill(_levels->CurrentLevel());
}

std::vector<LevelScreen::Stage> LevelScreen::BuildStages(const LevelConfig& level) {
    std::vector<Stage> stages;
    for (const BoardConfig& board : level.Boards) {
        const auto index = static_cast<int>(stages.size());
        const auto controller = std::make_shared<BoardController>(board, index);
        SceneObject& object = Instantiate("game/board", _boards.Get());
        object.GetTransform().SetLocalPosition({BoardDistance * static_cast<float>(index), 0});
        auto& view = *object.Get<BoardView>();
        view.Initialize(*controller, board, level.Type == LevelType::Hard);
        stages.push_back({controller, &view});
    }
    return stages;
}

Task<bool> LevelScreen::PlayLevel(LevelConfig level) {
    Dress(level);
    _mayContinue = true;
    const std::vector<Stage> stages = BuildStages(level);
    const Finally clear([this, stages] {
        _current = nullptr;
        for (const Stage& stage : stages) {
            stage.controller->DeregisterView();
            stage.controller->Release();
            if (stage.view) stage.view->Owner().Destroy();
        }
    });
    _rig->GetTransform().SetPosition(CameraPlace);
    for (const Stage& stage : stages) {
        if (stage.controller->Index > 0) {
            const float x = CameraPlace.x + BoardDistance * static_cast<float>(stage.controller->Index);
            co_await MoveXTo(_rig->GetTransform(), x, 1).Ease(Ease::InOutCubic);
        }
        if (!co_await PlayBoard(stage)) co_return false;
    }
    co_return true;
}

/// The first time that the hand is full, the player may go on with some blocks on the shelf.
Task<bool> LevelScreen::PlayBoard(Stage stage) {
    _current = stage.controller;
    stage.view->OnBoardActivated();
    for (bool isFirstTry = true;; isFirstTry = false) {
        TaskSource<bool> end;
        const Handle ended = stage.controller->OnGameFinished.Listen([end](int, bool isWon) { end.TrySet(isWon); });
        if (isFirstTry) stage.controller->SetActive(true);
        else stage.controller->ContinueGame().Forget();
        if (co_await end.GetTask()) co_return true;
        PlaySound("out-of-space");
        if (!std::exchange(_mayContinue, false)) co_return false;
        if (co_await Ask("game/windows/out-of-space", _canvas) != "Continue") co_return false;
    }
}

Task<> LevelScreen::ShowVictory(int level) {
    PlaySound("level-won");
    co_await Ask("game/windows/won", _canvas, [level](SceneObject& window) { window.Find("Heading")->Get<Label>()->Text = fmt::format("Level {} is served!", level); });
}

}  // namespace Game
