#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Engine/Scene/Component.h"
#include "Game/Play/BoardController.h"

namespace Game {

struct BotSettings {
    double TurnPeriod = 0.75;
    int MaxDepth = 3;  ///< how many blocks in the way it digs through
};

/// Chooses what a bot taps next: blocks that are cheap to reach, of a colour that the tray wants.
class BotBlockPicker {
public:
    BotBlockPicker(BoardController& board, const BotSettings& settings) : _board(board), _settings(settings) {}

    /// The cell to tap; (0, 0) when there is nothing to choose.
    GridPoint SelectNextBlock() {
        CalculateBlockCosts();
        return SelectAnotherBlock();
    }

    /// The same when the last tap was refused: the board needs no new look, but chance may want another block.
    GridPoint SelectAnotherBlock();

private:
    void CalculateBlockCosts();
    struct Candidate {
        int cost;
        GridPoint firstBlock;  // to take on the way to it
    };
    int Score(size_t colour) const;

    BoardController& _board;
    BotSettings _settings;
    std::array<std::vector<Candidate>, ColourCount> _candidates;  // the cheapest first
    std::array<int, ColourCount> _hand{};                         // what it has sent there; it never looks
};

/// Plays a board without pictures, as fast as it can.
class BotPlayerNoVisual final : public Object, public IPlayer {
    DESCRIBED(BotPlayerNoVisual)
public:
    BotPlayerNoVisual(BoardController& board, const BotSettings& settings, CancelToken token = {})
        : _board(board), _picker(board, settings), _token(std::move(token)) {}
    Game::PlayerType PlayerType() const override { return PlayerType::AlgorithmicBot; }
    void Start() override { Run().Forget(); }

private:
    Task<> Run();

    BoardController& _board;
    BotBlockPicker _picker;
    CancelToken _token;
};

/// Taps one block in every turn on a board that one watches.
class BotPlayer final : public Component, public IPlayer {
    DESCRIBED(BotPlayer)
public:
    void Initialize(BoardController& board, const BotSettings& settings);
    void SetTurnPeriod(double seconds) { _turnPeriod = seconds; }
    Game::PlayerType PlayerType() const override { return PlayerType::AlgorithmicBot; }
    void Start() override { _isPlaying = true; }
    void Release() override;
    void OnUpdate() override;

private:
    void LogResult(bool isWon);

    std::weak_ptr<Object> _board;
    std::unique_ptr<BotBlockPicker> _picker;
    std::vector<GridPoint> _taps;
    Handle _end;
    double _turnPeriod = 0.5;
    double _turnTime = 0;
    bool _isPlaying = false;
};

/// Plays one whole game without pictures; true when the bot won. Unless the game is very long, it ends inside the call.
Task<bool> SimulateGame(BoardConfig config, BotSettings settings = {}, CancelToken token = {});

}  // namespace Game
