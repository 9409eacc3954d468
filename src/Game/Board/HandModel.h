#pragma once

#include <array>
#include <string>
#include <vector>

#include "Game/Board/BlockType.h"

namespace Game {

/// The number of blocks of each colour. A colour keeps its entry as long as it has blocks. A new colour gets the entry
/// that was freed last, or else the next unused one. The order of the entries decides which dish is made first.
class ColourCounts {
public:
    struct Entry {
        BlockType Type = BlockType::None;
        int Count = 0;
    };

    int Get(BlockType type) const;
    int Total() const { return _total; }
    void Add(BlockType type, int count = 1);
    void Remove(BlockType type, int count = 1);  ///< throws if there are fewer

    /// Returns the entries that have blocks, in their order.
    std::vector<Entry> Entries() const;

    /// Returns all blocks, grouped by colour, in the order in which the colours were added.
    std::vector<BlockType> Row() const;

    /// Returns the first colour that passes the test, or `None`.
    template<class Test> BlockType Find(Test test) const {
        for (const Entry& entry : _entries) {
            if (entry.Count > 0 && test(entry)) return entry.Type;
        }
        return BlockType::None;
    }

private:
    std::array<Entry, ColourCount> _entries{};
    std::array<int, ColourCount> _arrivals{};  // when the colour of each entry was added
    int _arrivalCount = 0;
    std::array<uint8_t, ColourCount> _freed{};  // indexes of the freed entries; the last one is used first
    int _freedCount = 0;
    int _usedCount = 0;  // number of entries that have ever had a colour
    int _total = 0;
};

/// The hand of a board, and the shelf above it, which holds the "additional" blocks.
class HandModel {
public:
    int Capacity = 0;

    std::vector<ColourCounts::Entry> GetBlocks() const { return _blocks.Entries(); }
    int Count() const { return _blocks.Total(); }
    int GetBlockAmount(BlockType type) const { return _blocks.Get(type); }

    /// Returns all blocks of the hand from left to right.
    std::vector<BlockType> Row() const { return _blocks.Row(); }
    const std::vector<BlockType>& Shelf() const { return _shelf; }

    /// Returns the first colour that passes the test, or `None`, in the order of `GetBlocks`.
    template<class Test> BlockType FindBlock(Test test) const { return _blocks.Find(test); }

    bool HasFreeSlots() const { return FreeSlots() > 0; }
    bool IsOverfilled() const { return FreeSlots() < 0; }
    int FreeSlots() const { return Capacity - _blocks.Total(); }
    bool HasBlocks() const { return _blocks.Total() > 0; }
    bool HasAdditionalBlocks() const { return !_shelf.empty(); }

    // Removing missing blocks throws and changes nothing.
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
