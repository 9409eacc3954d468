#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Core/Basics/Random/Random.h"
#include "Engine/Scene/Component.h"
#include "Game/Play/BoardController.h"
#include "Game/Play/Digging.h"

namespace Game {

struct BotSettings {
    double TurnPeriod = 0.75;
    int MaxDepth = 3;  ///< how many blocks in the way it digs through
};

/// Chooses what a bot taps next: blocks that are cheap to reach, of a colour that the tray wants. Of equally good ones,
/// chance takes any.
class BotBlockPicker {
public:
    BotBlockPicker(const BoardModel& board, const BotSettings& settings, SeededRandom chance = SeededRandom(AnySeed()))
        : _board(board), _digging(board, settings.MaxDepth), _chance(chance) {}

    /// The cell to tap; (0, 0) when there is nothing to choose.
    GridPoint SelectNextBlock() {
        _digging.Start();
        return SelectAnotherBlock();
    }

    /// The same when the last tap was refused: the board needs no new look, but chance may want another block.
    GridPoint SelectAnotherBlock();

private:
    bool FindBestColours();

    const BoardModel& _board;
    Digging _digging;
    SeededRandom _chance;
    std::array<int, ColourCount> _hand{};  // what it has sent there; it never looks
    std::vector<BlockType> _best;
};

/// Plays boards without pictures, as fast as it can. It shares nothing with anybody, so it may play on any thread.
class BotPlayerNoVisual {
public:
    explicit BotPlayerNoVisual(const BotSettings& settings, SeededRandom chance = SeededRandom(AnySeed()))
        : _settings(settings), _chance(chance) {}

    /// One whole game; true when it was won. Who has been refused for too long gives up.
    bool Play(BoardModel board);

private:
    BotSettings _settings;
    SeededRandom _chance;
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

}  // namespace Game
