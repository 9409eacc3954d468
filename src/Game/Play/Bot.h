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
    int MaxDepth = 3;  ///< maximum cost of a path that it digs, see `Digging`
};

/// Chooses the next block that a bot taps: one that is cheap to reach, of a colour that the tray needs. Chooses at
/// random between equally good ones.
class BotBlockPicker {
public:
    BotBlockPicker(const BoardModel& board, const BotSettings& settings,
                   SeededRandom chance = SeededRandom(RandomSeed()))
        : _board(board), _digging(board, settings.MaxDepth), _chance(chance) {}

    /// Returns the cell to tap, or (0, 0) if there is nothing to choose.
    GridPoint SelectNextBlock() {
        _digging.Start();
        return SelectAnotherBlock();
    }

    /// Chooses again after a refused tap. Since the board has not changed, its analysis is reused, but the random
    /// choice may differ.
    GridPoint SelectAnotherBlock();

private:
    bool FindBestColours();

    const BoardModel& _board;
    Digging _digging;
    SeededRandom _chance;
    std::array<int, ColourCount> _hand{};  // blocks sent to the hand, counted here instead of read from the board
    std::vector<BlockType> _bestColours;
};

/// Plays boards without a view, as fast as possible. It shares no data, so it may run on any thread.
class BotPlayerNoVisual {
public:
    explicit BotPlayerNoVisual(const BotSettings& settings, SeededRandom chance = SeededRandom(RandomSeed()))
        : _settings(settings), _chance(chance) {}

    /// Plays a whole game and returns whether it was won. Gives up after too many refused taps in a row.
    bool Play(BoardModel board);

private:
    BotSettings _settings;
    SeededRandom _chance;
};

/// Plays a visible board, with one tap per turn.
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
