/*
 * Counts the blocks of a hand by colour and keeps the shelf as a plain list. `HandModel` leaves
 * the bookkeeping of the hand to `ColourCounts`, where each colour in use owns one entry of a
 * fixed array, and an entry is reused once its count has dropped to 0. Two orders result:
 * `Entries` follows the array, `Row` follows the arrival of the colours. A block changes between
 * hand and shelf by being removed from one before it is added to the other, so a failed removal
 * leaves both as they were.
 */
#include "Game/Board/HandModel.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "Core/Basics/Collections/Collections.h"

namespace Game {

// ---- Counts --------------------------------------------------------------------------------------------------------

int ColourCounts::Get(BlockType type) const {
    const auto entry = std::ranges::find(_entries, type, &Entry::Type);
    return entry == _entries.end() ? 0 : entry->Count;
}

void ColourCounts::Add(BlockType type, int count) {
    // Also keeps out `None`, which marks free entries: the search below would otherwise match one
    // of them.
    if (!IsColour(type)) throw std::logic_error(fmt::format("{} is not a colour", NameOf(type)));
    auto entry = std::ranges::find(_entries, type, &Entry::Type);
    if (entry == _entries.end()) {
        // If A and B are added, A is removed and C is added, C gets entry 0. `Entries` then lists
        // C, B, while `Row` lists B, C, because C arrived later.
        entry = _entries.begin() + (_freedCount > 0 ? _freed[static_cast<size_t>(--_freedCount)] : _usedCount++);
        entry->Type = type;
        _arrivals[static_cast<size_t>(entry - _entries.begin())] = _arrivalCount++;
    }
    entry->Count += count;
    _total += count;
}

void ColourCounts::Remove(BlockType type, int count) {
    const auto entry = std::ranges::find(_entries, type, &Entry::Type);
    if (entry == _entries.end() || entry->Count < count)
        throw std::logic_error("There are not enough blocks of this colour");
    _total -= count;
    entry->Count -= count;
    if (entry->Count > 0) return;
    // Cleared so that a later `Add` of this colour doesn't find an entry that is already on the
    // list of freed ones.
    entry->Type = BlockType::None;
    _freed[static_cast<size_t>(_freedCount++)] = static_cast<uint8_t>(entry - _entries.begin());
}

std::vector<ColourCounts::Entry> ColourCounts::Entries() const {
    std::vector<Entry> entries;
    std::ranges::copy_if(_entries, std::back_inserter(entries), [](const Entry& entry) { return entry.Count > 0; });
    return entries;
}

std::vector<BlockType> ColourCounts::Row() const {
    std::vector<size_t> order(_entries.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, {}, [this](size_t index) { return _arrivals[index]; });
    std::vector<BlockType> row;
    // Entries without blocks insert nothing, so their old arrival numbers don't matter.
    for (const size_t index : order) {
        row.insert(row.end(), static_cast<size_t>(_entries[index].Count), _entries[index].Type);
    }
    return row;
}

// ---- The hand ------------------------------------------------------------------------------------------------------

void HandModel::RemoveBlock(BlockType type, int countToRemove) {
    if (_blocks.Get(type) < countToRemove) {
        throw std::logic_error(
            fmt::format("[HandModel] RemoveBlock: {}, countToRemove {} | {}", NameOf(type), countToRemove, Dump()));
    }
    _blocks.Remove(type, countToRemove);
}

void HandModel::PushToAdditionalBlocks(BlockType type) {
    RemoveBlock(type, 1);
    _shelf.push_back(type);
}

BlockType HandModel::RemoveAdditionalBlock(int slot) {
    if (slot < 0 || slot >= std::ssize(_shelf)) {
        throw std::logic_error(fmt::format("[HandModel] RemoveAdditionalBlock: slot {} | {}", slot, Dump()));
    }
    return Core::Pop(_shelf, slot);
}

std::string HandModel::Dump() const {
    const auto list = [](const ColourCounts& counts) {
        std::string text;
        for (const auto& [type, count] : counts.Entries()) {
            text += fmt::format("{}({}:{})", text.empty() ? "" : ", ", NameOf(type), count);
        }
        return text;
    };
    ColourCounts shelf;
    for (const BlockType type : _shelf) shelf.Add(type);
    return fmt::format("Hand: {}; AdditionalHand: {}", list(_blocks), list(shelf));
}

}  // namespace Game
