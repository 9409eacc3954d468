#pragma once

#include <memory>
#include <vector>

#include "Engine/Sound/Sound.h"
#include "Game/Level/TrickButton.h"
#include "Game/Levels/Levels.h"
#include "Game/Stage/BoardView.h"

namespace Game {

/// Plays level after level: puts the boards side by side, leads from one to the next, and asks what shall happen when the
/// hand is full.
class LevelScreen final : public Component {
    DESCRIBED(LevelScreen)
public:
    void OnStart() override { PlayForEver().Forget(); }

    /// The board that is being played, or none.
    const std::shared_ptr<BoardController>& CurrentBoard() const { return _current; }

private:
    struct Stage {
        std::shared_ptr<BoardController> controller;
        Link<BoardView> view;
    };
    Task<> PlayForEver();
    Task<bool> PlayLevel(LevelConfig level);
    Task<bool> PlayBoard(Stage stage);
    std::vector<Stage> BuildStages(const LevelConfig& level);
    void Dress(const LevelConfig& level);
    Task<> ShowVictory(int level);

    // Parts of its template.
    Link<SceneObject> _rig;
    Link<SceneObject> _boards;
    Link<SpriteRenderer> _background;
    Link<SpriteRenderer> _wall;
    Link<SpriteRenderer> _counter;
    Link<SceneObject> _canvas;
    Link<Label> _caption;

    LevelsManager* _levels = nullptr;
    std::shared_ptr<BoardController> _current;
    std::shared_ptr<Voice> _music;
    std::vector<Handle> _tricks;
    bool _mayContinue = true;  // once in a level
};

}  // namespace Game
