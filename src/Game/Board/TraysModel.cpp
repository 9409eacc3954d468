#include "Game/Board/TraysModel.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "Core/Collections/Collections.h"
#include "Core/Random/Random.h"

namespace Game {

TrayModel::TrayModel(const std::vector<BlockType>& colours) {
    for (const BlockType colour : colours) _plates.push_back({colour});
}

bool TrayModel::IsFull() const { return std::ranges::none_of(_plates, &PlateModel::isEmpty); }
int TrayModel::CompletedCount() const { return static_cast<int>(std::ranges::count(_plates, false, &PlateModel::isEmpty)); }

BlockType TrayModel::GetFreeType() const {
    const auto plate = std::ranges::find(_plates, true, &PlateModel::isEmpty);
    return plate == _plates.end() ? BlockType::None : plate->type;
}

bool TrayModel::CanPlaceFood(BlockType type) const {
    return std::ranges::count_if(_plates, [=](const PlateModel& plate) { return plate.isEmpty && plate.type == type; }) > std::ranges::count(_reserved, type);
}

void TrayModel::PlaceFood(BlockType type) {
    const auto plate = std::ranges::find_if(_plates, [=](const PlateModel& one) { return one.isEmpty && one.type == type; });
    if (plate == _plates.end()) throw std::logic_error(fmt::format("There is no empty plates for blockType {}", NameOf(type)));
    plate->isEmpty = false;
    if (const auto reserved = std::ranges::find(_reserved, type); reserved != _reserved.end()) _reserved.erase(reserved);
}

void TrayModel::PlaceReservedFood() {
    while (!_reserved.empty()) PlaceFood(_reserved.front());
}

namespace {

using Sizes = std::vector<int>;

/// The place of one of these trays in the list. The last candidate is only taken when it is the only one.
template<class Candidates>
auto& PickCandidate(Candidates& candidates, SeededRandom& random) {
    return candidates[static_cast<size_t>(random.Next(0, static_cast<int>(candidates.size()) - 1))];
}

template<class Test>
std::vector<size_t> Where(size_t count, Test test) {
    std::vector<size_t> found;
    for (size_t i = 0; i < count; ++i) {
        if (test(i)) found.push_back(i);
    }
    return found;
}

Sizes DealSizes(int plates, int min, int max, SeededRandom& random) {
    Sizes sizes;
    while (plates >= min) {
        sizes.push_back(random.Next(min, std::min(plates, max) + 1));
        plates -= sizes.back();
    }
    if (plates <= 0) return sizes;
    while (plates < min) {  // the rest is too small for a tray of its own: others give some of theirs
        const auto givers = Where(sizes.size(), [&](size_t i) { return sizes[i] > min; });
        if (givers.empty()) break;
        --sizes[PickCandidate(givers, random)];
        ++plates;
    }
    while (plates > 0 && plates < min) {  // or take the rest
        const auto takers = Where(sizes.size(), [&](size_t i) { return sizes[i] < max; });
        if (takers.empty()) break;
        ++sizes[PickCandidate(takers, random)];
        --plates;
    }
    if (plates > 0) sizes.push_back(plates);
    return sizes;
}

bool Holds(const std::vector<BlockType>& tray, BlockType type) { return std::ranges::find(tray, type) != tray.end(); }

/// A tray with the same dish twice changes one with another tray, where that helps both.
void RepairDoubles(std::vector<std::vector<BlockType>>& trays) {
    for (auto& tray : trays) {
        for (size_t p = 0; p < tray.size(); ++p) {
            if (std::find(tray.begin(), tray.begin() + static_cast<ptrdiff_t>(p), tray[p]) == tray.begin() + static_cast<ptrdiff_t>(p)) continue;
            for (auto& other : trays) {
                if (&other == &tray || Holds(other, tray[p])) continue;
                const auto fitting = std::ranges::find_if(other, [&](BlockType type) { return !Holds(tray, type); });
                if (fitting == other.end()) continue;
                std::swap(tray[p], *fitting);
                break;
            }
        }
    }
}

}  // namespace

void TraysModel::Generate(const Counts& blocks, int trayMinSize, int trayMaxSize, SeededRandom& random) {
    if (trayMaxSize < trayMinSize) throw std::invalid_argument(fmt::format("Tray sizes invalid. trayMinSize = {} and trayMaxSize = {}.", trayMinSize, trayMaxSize));
    if (trayMinSize == 0 || trayMaxSize == 0) {
        trayMinSize = 2;
        trayMaxSize = 4;
    }
    if (trayMinSize < 1) throw std::invalid_argument(fmt::format("A tray can't have {} plates", trayMinSize));
    Counts plates = blocks;
    int total = 0;
    for (auto& [type, count] : plates) total += count /= 3;
    if (total < trayMinSize) throw std::invalid_argument("Tray minimum size is bigger then plates count.");

    std::vector<std::vector<BlockType>> trays;
    for (const int size : DealSizes(total, trayMinSize, trayMaxSize, random)) trays.emplace_back(size, BlockType::None);
    std::ranges::stable_sort(plates, std::greater(), &Counts::value_type::second);
    for (const auto& [type, count] : plates) {
        auto candidates = Where(trays.size(), [&](size_t i) { return std::ranges::all_of(trays[i], [](BlockType plate) { return plate == BlockType::None; }); });
        for (int plate = 0; plate < count; ++plate) {
            if (candidates.empty()) candidates = Where(trays.size(), [&](size_t i) { return !Holds(trays[i], type) && Holds(trays[i], BlockType::None); });
            if (candidates.empty()) candidates = Where(trays.size(), [&](size_t i) { return Holds(trays[i], BlockType::None); });
            if (candidates.empty()) throw std::logic_error("Generated trays is less then needed plates.");
            size_t& chosen = PickCandidate(candidates, random);
            *std::ranges::find(trays[chosen], BlockType::None) = type;
            candidates.erase(candidates.begin() + (&chosen - candidates.data()));
        }
    }
    RepairDoubles(trays);
    for (auto& tray : trays) Shuffle(tray, random);
    _trays = std::make_shared<Colours>(std::move(trays));
}

void TraysModel::SetupPredefined(const std::vector<TrayConfig>& trays, std::vector<BlockType> randomBlocks, SeededRandom& random) {
    Shuffle(randomBlocks, random);
    Colours colours;
    for (const TrayConfig& tray : trays) {
        if (tray.Plates.empty()) throw std::invalid_argument("A tray can't have 0 plates");
        for (BlockType& plate : colours.emplace_back(tray.Plates)) {
            if (plate == BlockType::BlockRandom) {
                if (randomBlocks.empty()) throw std::invalid_argument("Can't create tray for random block.");
                plate = Core::Pop(randomBlocks);
            }
            if (!IsColour(plate)) throw std::invalid_argument(fmt::format("Can't create tray for block type == {}.", NameOf(plate)));
        }
    }
    _trays = std::make_shared<Colours>(std::move(colours));
}

// ---- Play ----------------------------------------------------------------------------------------------------------

std::vector<TrayModel> TraysModel::Waiting() const { return {_trays->begin() + _activeTrayNumber, _trays->end()}; }

void TraysModel::PlaceFood(BlockType type) {
    if (!_activeTray) throw std::logic_error(fmt::format("There is no tray for {}", NameOf(type)));
    _activeTray->PlaceFood(type);
}

void TraysModel::SwitchTray(bool force) {
    if (!force && _activeTray && !_activeTray->IsFull()) throw std::logic_error("Tray is not filled and can't be switched.");
    const auto next = static_cast<size_t>(_activeTrayNumber);
    if (next == _trays->size()) return _activeTray.reset();
    _activeTray.emplace((*_trays)[next]);
    ++_activeTrayNumber;
}

/// Food that was flying to the last plate fills the tray; then the next one must come, or no dish could ever be placed.
void TraysModel::RestoreState(const TraysModel& state) {
    *this = state;
    if (!_activeTray) return;
    _activeTray->PlaceReservedFood();
    if (_activeTray->IsFull()) SwitchTray();
}

}  // namespace Game
