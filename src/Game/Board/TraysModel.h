#pragma once

#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "Core/Basics/Random/SeededRandom.h"
#include "Game/Board/BoardConfig.h"

namespace Game {

struct PlateModel {
    BlockType type;
    bool isEmpty = true;
};

/// Plates for dishes, each for one colour.
class TrayModel {
public:
    explicit TrayModel(const std::vector<BlockType>& colours);

    const std::vector<PlateModel>& Plates() const { return _plates; }
    bool IsFull() const;
    int CompletedCount() const;
    BlockType GetFreeType() const;  ///< of the first empty plate, or none
    bool CanPlaceFood(BlockType type) const;
    void PlaceFood(BlockType type);

private:
    std::vector<PlateModel> _plates;
};

/// The trays of a board, one after another.
class TraysModel {
public:
    using Counts = std::vector<std::pair<BlockType, int>>;

    const std::optional<TrayModel>& ActiveTray() const { return _activeTray; }
    int ActiveTrayNumber() const { return _activeTrayNumber; }  ///< 1 for the first; the last keeps its number
    std::vector<TrayModel> Waiting() const;

    /// Deals trays for the blocks of each colour; the same random numbers deal the same trays.
    void Generate(const Counts& blocks, int trayMinSize, int trayMaxSize, SeededRandom& random);

    /// The trays that a designer chose. Their random plates take their colours from the end of the shuffled blocks.
    void SetupPredefined(const std::vector<TrayConfig>& configs, std::vector<BlockType> randomBlocks,
                         SeededRandom& random);

    bool CanPlaceFood(BlockType type) const { return _activeTray && _activeTray->CanPlaceFood(type); }

    /// A full tray makes room for the next one.
    void PlaceFood(BlockType type);

    /// The next tray comes; after the last one there is none.
    void SwitchTray(bool force = false);

private:
    // As they were dealt; all copies share them.
    using Trays = std::vector<std::vector<BlockType>>;
    std::shared_ptr<const Trays> _trays = std::make_shared<Trays>();
    std::optional<TrayModel> _activeTray;
    int _activeTrayNumber = 0;
};

}  // namespace Game
