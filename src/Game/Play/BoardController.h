#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Engine/Basics/Signal.h"
#include "Engine/Basics/Task.h"
#include "Game/Board/BoardRules.h"

namespace Game {

class ITrick;

/// What is seen of a board. No model waits for it.
class IBoardView {
public:
    virtual ~IBoardView() = default;

    /// Shows what has just happened. Ends when all of that has come to rest; more may happen before.
    virtual Task<> Show(BoardChanges changes) = 0;

    /// The block of this cell can't be taken, and says so.
    virtual void Refuse(GridPoint cell) = 0;
};

enum class PlayerType { AlgorithmicBot, MlBot, LocalPlayer };

/// Who plays a board. Only a human cares for fingers.
class IPlayer {
public:
    virtual ~IPlayer() = default;
    virtual Game::PlayerType PlayerType() const = 0;
    virtual void Start() {}  ///< the board has become active
    virtual void OnBlockClicked(GridPoint) {}
    virtual void OnShelfClicked(int /*slot*/) {}
    virtual void Release() {}
};

/// One board in play: takes taps and tricks, remembers what can be undone, and says when the board has ended.
///
/// Every move changes the model at once and whole; the pictures follow. So the next one never waits, and the end is
/// decided by the moves alone. It is told when the pictures have come to rest.
class BoardController final : public Object {
    DESCRIBED(BoardController)
public:
    BoardController(const BoardConfig& config, int index);

    const int Index;
    BoardModel& Model() { return _model; }
    IBoardView* View() const { return _view.Get(); }
    IPlayer* Player() const { return _player.get(); }

    Signal<int, bool> OnGameDecided;   ///< the board's number, and whether it is won; the last pictures still move
    Signal<int, bool> OnGameFinished;  ///< the same, when one has seen it
    Signal<> OnBlockCollected;
    Signal<BlockType> OnBlockMerged;

    bool IsActive() const { return _isActive; }
    void SetActive(bool isActive);
    bool IsStabilized() const { return _picturesInProgress == 0; }  ///< nothing moves any more
    bool IsTrickInProgress() const { return !_trick.HasEnded(); }

    void SetPlayer(std::shared_ptr<IPlayer> player);
    void RegisterView(IBoardView& view) { _view = &view; }
    void DeregisterView() { _view = nullptr; }

    // Each is true when it happened.
    bool TryCollectBlock(GridPoint cell);
    bool PopBlockFromAdditionalHand(int slot);
    bool ApplyTrick(std::shared_ptr<ITrick> trick);

    /// Goes on after the hand was full. Ends when one has seen it.
    Task<> ContinueGame();
    void TriggerDeadEnd();  ///< nobody can do anything any more

    bool HasBoardHistory() const { return !_history.empty(); }
    std::shared_ptr<const BoardModel> GetLastBoardState();  ///< and takes it out of the history

    /// The board is over: nobody plays it any more, and nobody hears of its end.
    void Release();

private:
    Task<> Play(const std::function<Dishes(BoardChanges*)>& move);  ///< ends when one has seen it
    Task<> Follow(Task<> pictures);
    void SaveBoardState();
    void CheckEndGame();
    Task<> End(bool isWon);

    BoardModel _model;
    Link<IBoardView> _view;
    std::shared_ptr<IPlayer> _player;
    std::vector<std::shared_ptr<const BoardModel>> _history;
    int _picturesInProgress = 0;
    Task<> _trick = Done();  // the pictures of the last one
    bool _isActive = false;
};

/// The human.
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
