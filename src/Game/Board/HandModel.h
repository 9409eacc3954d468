#pragma once

#include <array>
#include <string>
#include <vector>

#include "Game/Board/BlockType.h"

namespace Game {

/// How many blocks there are of each colour. A colour keeps its place while there are any; a place that has become free
/// is taken by the next new colour, the one freed last first. The places decide what is served first.
class ColourCounts {
public:
    struct Entry {
        BlockType type = BlockType::None;
        int count = 0;
    };

    int Get(BlockType type) const;
    int Total() const { return _total; }
    void Add(BlockType type, int count = 1);
    void Remove(BlockType type, int count = 1);  ///< as many must be there

    /// In the order of their places.
    std::vector<Entry> Entries() const;

    /// Block for block, one colour beside the other, in the order in which the colours came.
    std::vector<BlockType> Row() const;

    /// The first colour that passes the test, or none.
    template<class Test> BlockType Find(Test test) const {
        for (const Entry& entry : _places) {
            if (entry.count > 0 && test(entry)) return entry.type;
        }
        return BlockType::None;
    }

private:
    std::array<Entry, ColourCount> _places{};
    std::array<int, ColourCount> _arrivals{};  // of the colours in the places
    int _arrivalCount = 0;
    std::array<uint8_t, ColourCount> _free{};
    int _freeCount = 0;
    int _usedCount = 0;  // places that ever had a colour
    int _total = 0;
};

/// The hand of a board, and the shelf above it.
class HandModel {
public:
    int Capacity = 0;

    std::vector<ColourCounts::Entry> GetBlocks() const { return _blocks.Entries(); }
    int Count() const { return _blocks.Total(); }
    int GetBlockAmount(BlockType type) const { return _blocks.Get(type); }

    /// Block for block as they lie, from the left.
    std::vector<BlockType> Row() const { return _blocks.Row(); }
    const std::vector<BlockType>& Shelf() const { return _shelf; }

    /// The first colour, in the order of the hand, that passes the test.
    template<class Test> BlockType FindBlock(Test test) const { return _blocks.Find(test); }

    bool HasFreeSlots() const { return FreeSlots() > 0; }
    bool IsOverfilled() const { return FreeSlots() < 0; }
    int FreeSlots() const { return Capacity - _blocks.Total(); }
    bool HasBlocks() const { return _blocks.Total() > 0; }
    bool HasAdditionalBlocks() const { return !_shelf.empty(); }

    // Removing what is not there throws, and changes nothing.
    void AddBlock(BlockType type) { _blocks.Add(type); }
    void RemoveBlock(BlockType type, int countToRemove);
    void PushToAdditionalBlocks(BlockType type);
    void PopFromAdditionalBlocks(int slot) { AddBlock(RemoveAdditionalBlock(slot)); }
    BlockType RemoveAdditionalBlock(int slot);

    std::string Dump() const;

private:
    ColourCounts _blocks;
    std::vector<BlockType> _shelf;
};

}  // namespace Game
