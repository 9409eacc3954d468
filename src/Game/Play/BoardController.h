#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Engine/Basics/Signal.h"
#include "Engine/Basics/Task.h"
#include "Game/Board/BoardRules.h"

namespace Game {

class ITrick;

/// The view of a board. The model never waits for it.
class IBoardView {
public:
    virtual ~IBoardView() = default;

    /// Animates changes of the model. Completes when these animations have ended. May be called again before that.
    virtual Task<> Show(BoardChanges changes) = 0;

    /// Shows that the block in this cell cannot be taken.
    virtual void Refuse(GridPoint cell) = 0;
};

enum class PlayerType { AlgorithmicBot, MlBot, LocalPlayer };

/// A human player or a bot. Only the human player reacts to taps.
class IPlayer {
public:
    virtual ~IPlayer() = default;
    virtual Game::PlayerType PlayerType() const = 0;
    virtual void Start() {}  ///< called when the board becomes active
    virtual void OnBlockClicked(GridPoint) {}
    virtual void OnShelfClicked(int /*slot*/) {}
    virtual void Release() {}
};

/// Controls a board in play: performs moves and tricks, keeps a history for undo, and detects the end of the board.
///
/// Each move changes the model completely and at once; its animations follow. So moves never wait for each other, and
/// animations have no influence on the result. `OnGameFinished` is raised when the animations have ended.
class BoardController final : public Object {
    DESCRIBED(BoardController)
public:
    BoardController(const BoardConfig& config, int index);

    const int Index;
    BoardModel& Model() { return _model; }
    IBoardView* View() const { return _view.Get(); }
    IPlayer* Player() const { return _player.get(); }

    Signal<int, bool> OnGameDecided;   ///< board index and whether it is won; animations may still run
    Signal<int, bool> OnGameFinished;  ///< the same, after the last animation
    Signal<> OnBlockCollected;
    Signal<BlockType> OnBlockMerged;  ///< three blocks in the hand have become a dish of this colour

    bool IsActive() const { return _isActive; }
    void SetActive(bool isActive);
    bool IsStabilized() const { return _runningAnimations == 0; }  ///< whether all animations have ended
    bool IsTrickInProgress() const { return !_trick.HasEnded(); }

    void SetPlayer(std::shared_ptr<IPlayer> player);
    void RegisterView(IBoardView& view) { _view = &view; }
    void DeregisterView() { _view = nullptr; }

    // These return whether the move was made.
    bool TryCollectBlock(GridPoint cell);
    bool PopBlockFromAdditionalHand(int slot);  ///< moves a block from the shelf back to the hand
    bool ApplyTrick(std::shared_ptr<ITrick> trick);

    /// Continues the game after the hand was full. Completes when the animations have ended.
    Task<> ContinueGame();
    void TriggerDeadEnd();  ///< ends the board as lost, since no move is possible

    bool HasBoardHistory() const { return !_history.empty(); }
    std::shared_ptr<const BoardModel> GetLastBoardState();  ///< also removes it from the history

    /// Removes the player, the history and the listeners for the end of the board.
    void Release();

private:
    Task<> Play(const std::function<Dishes(BoardChanges*)>& move);  ///< completes when its animations have ended
    Task<> Follow(Task<> animation);  ///< keeps the board from being stabilized until the animation has ended
    void SaveBoardState();
    void CheckEndGame();
    Task<> End(bool isWon);

    BoardModel _model;
    Link<IBoardView> _view;
    std::shared_ptr<IPlayer> _player;
    std::vector<std::shared_ptr<const BoardModel>> _history;
    int _runningAnimations = 0;
    Task<> _trick = Done();  // the animations of the last trick
    bool _isActive = false;
};

/// The human player.
class LocalPlayer final : public IPlayer {
public:
    explicit LocalPlayer(BoardController& board) : _board(board) {}
    Game::PlayerType PlayerType() const override { return PlayerType::LocalPlayer; }
    void OnBlockClicked(GridPoint cell) override { _board.TryCollectBlock(cell); }
    void OnShelfClicked(int slot) override { _board.PopBlockFromAdditionalHand(slot); }

private:
    BoardController& _board;
};

}  // namespace Game
