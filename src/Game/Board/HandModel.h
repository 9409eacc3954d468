#pragma once

#include <string>
#include <vector>

#include "Game/Board/BlockType.h"

namespace Game {

/// How many blocks there are of each colour. A colour keeps its place while there are any; a place that has become free
/// is taken by the next new colour, the one freed last first.
class ColourCounts {
public:
    struct Entry {
        BlockType type;
        int count;
    };

    ColourCounts() = default;
    ColourCounts(const ColourCounts& other) { *this = other; }
    ColourCounts& operator=(const ColourCounts& other);

    int Get(BlockType type) const;
    int Total() const { return _total; }
    void Add(BlockType type, int count = 1);
    void Remove(BlockType type, int count = 1);  ///< as many must be there
    void Clear() { *this = {}; }

    /// In the order of their places.
    std::vector<Entry> Entries() const;

private:
    std::vector<Entry> _places;  // those with a count of 0 are free
    std::vector<size_t> _free;
    int _total = 0;
};

/// The hand of a board, the shelf above it, and the blocks on their way there.
class HandModel {
public:
    int Capacity = 0;

    std::vector<ColourCounts::Entry> GetBlocks() const { return _blocks.Entries(); }
    std::vector<ColourCounts::Entry> GetAdditionalBlocks() const { return _additional.Entries(); }
    int GetBlockAmount(BlockType type) const { return _blocks.Get(type); }
    int Count() const { return _blocks.Total(); }

    bool HasFreeSlots() const { return FreeSlots() > 0; }
    bool IsOverfilled() const { return FreeSlots() < 0; }
    int FreeSlots() const { return Capacity - _blocks.Total(); }
    bool HasBlocks() const { return _blocks.Total() > 0; }
    bool HasAdditionalBlocks() const { return _additional.Total() > 0; }
    bool HasMovingBlocks() const { return _moving.Total() > 0; }

    // Removing what is not there throws, and changes nothing.
    void AddBlock(BlockType type) { _blocks.Add(type); }
    void RemoveBlock(BlockType type, int countToRemove);
    void PushToAdditionalBlocks(BlockType type);
    void PopFromAdditionalBlocks(BlockType type);
    void RemoveAdditionalBlock(BlockType type);
    void AddMovingBlock(BlockType type) { _moving.Add(type); }
    void RemoveMovingBlock(BlockType type);

    /// A block that was on its way counts as arrived.
    void RestoreState(const HandModel& state);

    std::string Dump() const;

private:
    ColourCounts _blocks;
    ColourCounts _additional;
    ColourCounts _moving;
};

}  // namespace Game
