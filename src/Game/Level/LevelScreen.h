#pragma once

#include <memory>
#include <vector>

#include "Core/Audio/IAudioManager.h"
#include "Engine/Graphics/Camera.h"
#include "Game/Level/TrickButton.h"
#include "Game/Levels/ApplyTrickFlow.h"
#include "Game/Levels/OutOfSpaceConfig.h"
#include "Game/Lives/LivesManager.h"
#include "Game/Stage/BoardView.h"

namespace Game {

/// Plays level after level: shows the boards of each side by side, and asks the player how to go on at its end.
class LevelScreen final : public Component, public IBoardsView, public IWinFlow, public ILoseFlow {
    DESCRIBED(LevelScreen)
public:
    void OnStart() override;
    void OnUpdate() override { FitCamera(); }
    void OnDestroyed() override { _services->Dispose(); }

    /// The board that is being played, or the last one; none before the first level is there.
    std::shared_ptr<BoardController> CurrentBoard() const;

    Task<> AddBoard(BoardController& board, const BoardConfig& config, LevelType level) override;
    void InitializeCameraSize() override;
    Task<> SwitchTo(int board, bool animate) override;

    Task<> Do() override;                                           ///< the level is won
    Task<> Do(BoardsManager& boards, CancelToken token) override;   ///< the hand is full

private:
    Task<> PlayLevel();
    Task<> WaitForALife();
    Task<> ShowSettings();
    void OnBlockCollected();
    void FitCamera();
    void Dress(const LevelConfig& level);
    void UseTrick(TrickButton& button);
    Packs GetLevelReward() const;

    // Parts of its template.
    Link<SceneObject> _rig;
    Link<Camera> _camera;
    Link<Button> _settings;
    std::vector<Link<Image>> _sides;  // hide what waits beside the street, where the screen is wide
    Link<SceneObject> _boards;
    Link<SpriteRenderer> _background;
    Link<SpriteRenderer> _wall;
    Link<SpriteRenderer> _counter;
    Link<SceneObject> _canvas;
    Link<Label> _caption;

    LevelsManager* _levels = nullptr;
    ItemManager* _items = nullptr;
    GameItemConfig* _itemConfig = nullptr;
    OutOfSpaceConfig* _outOfSpace = nullptr;
    IProfileManager* _profile = nullptr;
    LivesManager* _lives = nullptr;
    IAudioManager* _audio = nullptr;
    std::shared_ptr<Container> _services;
    BoardsManager* _manager = nullptr;
    std::vector<Link<BoardView>> _views;
    std::vector<Handle> _clicks;
};

}  // namespace Game
