#include "Game/Board/HandModel.h"

#include <fmt/format.h>

#include <stdexcept>

namespace Game {

// ---- Counts --------------------------------------------------------------------------------------------------------

int ColourCounts::Get(BlockType type) const {
    const auto entry = std::ranges::find(_places, type, &Entry::type);
    return entry == _places.end() ? 0 : entry->count;
}

void ColourCounts::Add(BlockType type, int count) {
    if (!IsColour(type)) throw std::logic_error(fmt::format("{} is no colour", NameOf(type)));
    auto entry = std::ranges::find(_places, type, &Entry::type);
    if (entry == _places.end()) {
        entry = _places.begin() + (_freeCount > 0 ? _free[static_cast<size_t>(--_freeCount)] : _usedCount++);
        entry->type = type;
    }
    entry->count += count;
    _total += count;
}

void ColourCounts::Remove(BlockType type, int count) {
    const auto entry = std::ranges::find(_places, type, &Entry::type);
    if (entry == _places.end() || entry->count < count) throw std::logic_error("There are fewer blocks of this colour");
    _total -= count;
    entry->count -= count;
    if (entry->count > 0) return;
    entry->type = BlockType::None;
    _free[static_cast<size_t>(_freeCount++)] = static_cast<uint8_t>(entry - _places.begin());
}

std::vector<ColourCounts::Entry> ColourCounts::Entries() const {
    std::vector<Entry> entries;
    std::ranges::copy_if(_places, std::back_inserter(entries), [](const Entry& entry) { return entry.count > 0; });
    return entries;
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
    _additional.Add(type);
}

void HandModel::PopFromAdditionalBlocks(BlockType type) {
    if (_additional.Get(type) == 0) {
        throw std::logic_error(fmt::format("[HandModel] PopFromAdditionalBlocks: {} | {}", NameOf(type), Dump()));
    }
    _additional.Remove(type);
    _blocks.Add(type);
}

void HandModel::RemoveAdditionalBlock(BlockType type) {
    if (_additional.Get(type) == 0) {
        throw std::logic_error(fmt::format("[HandModel] RemoveAdditionalBlock: {} | {}", NameOf(type), Dump()));
    }
    _additional.Remove(type);
}

void HandModel::RemoveMovingBlock(BlockType type) {
    if (_moving.Get(type) == 0) {
        throw std::logic_error(fmt::format("[HandModel] RemoveMovingBlock: {} | {}", NameOf(type), Dump()));
    }
    _moving.Remove(type);
}

void HandModel::RestoreState(const HandModel& state) {
    const HandModel old = state;
    _blocks = _additional = _moving = {};
    for (const ColourCounts* counts : {&old._blocks, &old._moving}) {
        for (const auto& [type, count] : counts->Entries()) _blocks.Add(type, count);
    }
    for (const auto& [type, count] : old.GetAdditionalBlocks()) _additional.Add(type, count);
}

std::string HandModel::Dump() const {
    const auto list = [](const ColourCounts& counts) {
        std::string text;
        for (const auto& [type, count] : counts.Entries()) {
            text += fmt::format("{}({}:{})", text.empty() ? "" : ", ", NameOf(type), count);
        }
        return text;
    };
    return fmt::format("Hand: {}; AdditionalHand: {}", list(_blocks), list(_additional));
}

}  // namespace Game
