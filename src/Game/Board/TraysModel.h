#pragma once

#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "Core/Basics/Random/SeededRandom.h"
#include "Game/Board/BoardConfig.h"

namespace Game {

struct PlateModel {
    BlockType Type;
    bool IsEmpty = true;
};

/// A tray of plates. Each plate takes a dish of one colour.
class TrayModel {
public:
    explicit TrayModel(const std::vector<BlockType>& colours);

    const std::vector<PlateModel>& Plates() const { return _plates; }
    bool IsFull() const;
    int CompletedCount() const;
    BlockType GetFreeType() const;  ///< of the first empty plate, or `None`
    bool CanPlaceFood(BlockType type) const;
    void PlaceFood(BlockType type);

private:
    std::vector<PlateModel> _plates;
};

/// The trays of a board, which are filled one after another.
class TraysModel {
public:
    using Counts = std::vector<std::pair<BlockType, int>>;

    const std::optional<TrayModel>& ActiveTray() const { return _activeTray; }
    int ActiveTrayNumber() const { return _activeTrayNumber; }  ///< counts from 1; stays the same after the last tray
    std::vector<TrayModel> Waiting() const;

    /// Deals random trays with one plate for every three blocks of a colour. The same seed deals the same trays.
    void Generate(const Counts& blocks, int trayMinSize, int trayMaxSize, SeededRandom& random);

    /// Uses the trays that a designer chose. Their random plates take the colours of `randomBlocks`, which are shuffled
    /// first.
    void SetupPredefined(const std::vector<TrayConfig>& configs, std::vector<BlockType> randomBlocks,
                         SeededRandom& random);

    bool CanPlaceFood(BlockType type) const { return _activeTray && _activeTray->CanPlaceFood(type); }

    /// Puts a dish on an empty plate of its colour. A full tray is replaced by the next one.
    void PlaceFood(BlockType type);

    /// Activates the next tray, or none after the last one. Throws if the active tray is not full, unless `force` is
    /// set.
    void SwitchTray(bool force = false);

private:
    // The trays as they were dealt. Copies of this model share them.
    using Trays = std::vector<std::vector<BlockType>>;
    std::shared_ptr<const Trays> _trays = std::make_shared<Trays>();
    std::optional<TrayModel> _activeTray;
    int _activeTrayNumber = 0;
};

}  // namespace Game
