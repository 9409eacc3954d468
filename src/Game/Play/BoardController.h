#pragma once

#include <memory>
#include <vector>

#include "Game/Board/BoardActions.h"

namespace Game {

class ITrick;

enum class PlayerType { AlgorithmicBot, MlBot, LocalPlayer };

/// Who plays a board.
class IPlayer {
public:
    virtual ~IPlayer() = default;
    virtual Game::PlayerType PlayerType() const = 0;
    virtual void Start() = 0;  ///< the board has become active
    virtual void OnBlockClicked(IBlockView& block) = 0;
    virtual void Release() {}
};

/// One board in play: takes taps and tricks, remembers what can be undone, and says when the board has ended.
///
/// Taps do not wait for each other. The end of a board is told once all that was going on has come to rest.
class BoardController final : public Object {
    DESCRIBED(BoardController)
public:
    BoardController(const BoardConfig& config, int index);

    const int Index;
    BoardModel& Model() const { return _actions->model; }
    BoardActions& Actions() const { return *_actions; }
    IBoardView* View() const { return _actions->view.Get(); }
    IPlayer* Player() const { return _player.get(); }

    Signal<int, bool> OnGameFinished;  ///< the board's number, and whether it was won
    Signal<bool> OnBlockCollected;
    Signal<BlockType>& OnBlockMerged() { return _actions->OnBlockMerged; }

    bool IsActive() const { return _isActive; }
    void SetActive(bool isActive);
    bool InputLocked() const { return _inputLocks > 0; }
    bool IsStabilized() const { return _actionsInProgress == 0; }  ///< nothing is going on
    Handle IncreaseProcessCounter();
    Handle IncreaseInputLock();

    void SetPlayer(std::shared_ptr<IPlayer> player);
    void RegisterView(IBoardView& view) { _actions->view = &view; }
    void DeregisterView() { _actions->view = nullptr; }

    /// A tap on a cell; true when a block was taken.
    bool TryCollectBlock(GridPoint cell);
    /// A tap on a block of the shelf.
    void PopBlockFromAdditionalHand(BlockViewLink block);
    bool ApplyTrick(std::shared_ptr<ITrick> trick);

    /// Goes on after the hand was full: threes merge, and three places become free.
    Task<> ContinueGame();
    Task<> FreeSpaceOnHand();
    Task<> CheckEndGame();
    void TriggerDeadEnd();  ///< nobody can do anything any more

    bool HasBoardHistory() const { return !_history.empty(); }
    std::shared_ptr<const BoardModel> GetLastBoardState();  ///< and takes it out of the history
    void ClearHistory() { _history.clear(); }

    /// The board is over: nobody plays it any more, and nobody hears of its end.
    void Release();

private:
    Task<> Collect(GridPoint cell);
    Task<> PopFromShelf(BlockViewLink block);
    Task<> RunTrick(std::shared_ptr<ITrick> trick);
    void SaveBoardState();
    Task<> End(bool isWon);

    std::shared_ptr<BoardActions> _actions;
    std::shared_ptr<IPlayer> _player;
    std::vector<std::shared_ptr<const BoardModel>> _history;
    int _actionsInProgress = 0;
    int _inputLocks = 0;
    bool _isActive = false;
};

/// The human.
class LocalPlayer final : public IPlayer {
public:
    explicit LocalPlayer(BoardController& board) : _board(board) {}
    Game::PlayerType PlayerType() const override { return PlayerType::LocalPlayer; }
    void Start() override { _isActive = true; }
    void OnBlockClicked(IBlockView& block) override;

private:
    BoardController& _board;
    bool _isActive = false;
};

}  // namespace Game
