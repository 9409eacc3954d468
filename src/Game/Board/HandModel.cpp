#include "Game/Board/HandModel.h"

#include <fmt/format.h>

#include <algorithm>

namespace Game {

ColourCounts& ColourCounts::operator=(const ColourCounts& other) {
    std::vector<Entry> places = other.Entries();
    _places = std::move(places);
    _free.clear();
    _total = other._total;
    return *this;
}

int ColourCounts::Get(BlockType type) const {
    for (const Entry& entry : _places) {
        if (entry.type == type) return entry.count;
    }
    return 0;
}

void ColourCounts::Add(BlockType type, int count) {
    _total += count;
    for (Entry& entry : _places) {
        if (entry.type == type && entry.count > 0) {
            entry.count += count;
            return;
        }
    }
    if (_free.empty()) {
        _places.push_back({type, count});
    } else {
        _places[_free.back()] = {type, count};
        _free.pop_back();
    }
}

void ColourCounts::Remove(BlockType type, int count) {
    const auto entry = std::ranges::find_if(_places, [=](const Entry& one) { return one.type == type && one.count >= count; });
    if (entry == _places.end()) throw std::logic_error("There are not so many blocks of this colour");
    _total -= count;
    entry->count -= count;
    if (entry->count > 0) return;
    entry->type = BlockType::None;
    _free.push_back(static_cast<size_t>(entry - _places.begin()));
}

std::vector<ColourCounts::Entry> ColourCounts::Entries() const {
    std::vector<Entry> entries;
    std::ranges::copy_if(_places, std::back_inserter(entries), [](const Entry& entry) { return entry.count > 0; });
    return entries;
}

void HandModel::RemoveBlock(BlockType type, int countToRemove) {
    if (_blocks.Get(type) < countToRemove) {
        throw std::logic_error(fmt::format("[HandModel] RemoveBlock: {}, countToRemove {} | {}", NameOf(type), countToRemove, Dump()));
    }
    _blocks.Remove(type, countToRemove);
}

void HandModel::PushToAdditionalBlocks(BlockType type) {
    RemoveBlock(type, 1);
    _additional.Add(type);
}

void HandModel::PopFromAdditionalBlocks(BlockType type) {
    if (_additional.Get(type) == 0) throw std::logic_error(fmt::format("[HandModel] PopFromAdditionalBlocks: {} | {}", NameOf(type), Dump()));
    _additional.Remove(type);
    _blocks.Add(type);
}

void HandModel::RemoveAdditionalBlock(BlockType type) {
    if (_additional.Get(type) == 0) throw std::logic_error(fmt::format("[HandModel] RemoveAdditionalBlock: {} | {}", NameOf(type), Dump()));
    _additional.Remove(type);
}

void HandModel::RemoveMovingBlock(BlockType type) {
    if (_moving.Get(type) == 0) throw std::logic_error(fmt::format("[HandModel] RemoveMovingBlock: {} | {}", NameOf(type), Dump()));
    _moving.Remove(type);
}

void HandModel::RestoreState(const HandModel& state) {
    _blocks = state._blocks;
    for (const auto& [type, count] : state._moving.Entries()) _blocks.Add(type, count);
    _additional = state._additional;
    _moving.Clear();
}

std::string HandModel::Dump() const {
    const auto list = [](const ColourCounts& counts) {
        std::string text;
        for (const auto& [type, count] : counts.Entries()) text += fmt::format("{}({}:{})", text.empty() ? "" : ", ", NameOf(type), count);
        return text;
    };
    return fmt::format("Hand: {}; AdditionalHand: {}", list(_blocks), list(_additional));
}

}  // namespace Game
