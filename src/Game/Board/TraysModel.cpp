/*
 * Deals the trays of a board and fills them one after another. The trays come from
 * `SetupPredefined` or from `Generate`, which splits the plates into tray sizes, spreads the
 * colours, swaps duplicates away and shuffles each tray. Both replace `_trays` only after
 * everything has succeeded, and copies of the model keep the old list. Neither activates a tray:
 * `SwitchTray` has to be called before `PlaceFood` works, which then moves on by itself whenever a
 * tray is full. The random calls have a fixed order, on which the result for a seed depends.
 */
#include "Game/Board/TraysModel.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Random/Random.h"

namespace Game {

// ---- One tray ------------------------------------------------------------------------------------------------------

TrayModel::TrayModel(const std::vector<BlockType>& colours) {
    for (const BlockType colour : colours) _plates.push_back({colour});
}

bool TrayModel::IsFull() const { return std::ranges::none_of(_plates, &PlateModel::IsEmpty); }

int TrayModel::CompletedCount() const {
    return static_cast<int>(std::ranges::count(_plates, false, &PlateModel::IsEmpty));
}

BlockType TrayModel::GetFreeType() const {
    const auto plate = std::ranges::find(_plates, true, &PlateModel::IsEmpty);
    return plate == _plates.end() ? BlockType::None : plate->Type;
}

bool TrayModel::CanPlaceFood(BlockType type) const {
    return std::ranges::any_of(_plates,
                               [type](const PlateModel& plate) { return plate.IsEmpty && plate.Type == type; });
}

void TrayModel::PlaceFood(BlockType type) {
    const auto isFitting = [type](const PlateModel& plate) { return plate.IsEmpty && plate.Type == type; };
    const auto plate = std::ranges::find_if(_plates, isFitting);
    if (plate == _plates.end()) throw std::logic_error("There is no empty plates for blockType " + NameOf(type));
    plate->IsEmpty = false;
}

// ---- Dealing -------------------------------------------------------------------------------------------------------

namespace {

using Colours = std::vector<BlockType>;
constexpr BlockType Uncoloured = BlockType::None;

/// Removes a random candidate from the list and returns it. The last one is never chosen unless it is the only one.
/// This must stay so, since stored deals depend on it.
size_t TakeCandidate(std::vector<size_t>& candidates, SeededRandom& random) {
    return Core::Pop(candidates, random.Next(0, static_cast<int>(candidates.size()) - 1));
}

/// Returns the number of plates of each tray.
std::vector<int> DealSizes(int plates, int min, int max, SeededRandom& random) {
    // Cuts off trays of random size while enough plates are left. With 10 plates and sizes from 3
    // to 4, draws of 4 and 4 leave 2 plates; one tray then gives up a plate, and the sizes become
    // 3, 4 and 3.
    std::vector<int> sizes;
    while (plates >= min) plates -= sizes.emplace_back(random.Next(min, std::min(plates, max) + 1));
    while (plates > 0 && plates < min) {  // too few for another tray: takes plates from larger trays
        auto givers = Core::FindAllIndexes(sizes, [min](int size) { return size > min; });
        if (givers.empty()) break;
        --sizes[TakeCandidate(givers, random)];
        ++plates;
    }
    // Reached when no tray can spare a plate. With 7 plates and sizes from 3 to 4, draws of 3 and
    // 3 leave 1 plate, which turns one of them into a tray of 4.
    while (plates > 0 && plates < min) {  // still too few: adds them to smaller trays
        auto takers = Core::FindAllIndexes(sizes, [max](int size) { return size < max; });
        if (takers.empty()) break;
        ++sizes[TakeCandidate(takers, random)];
        --plates;
    }
    // Either a full minimum gathered above, or a rest that fits nowhere: 7 plates with both limits
    // at 3 give trays of 3, 3 and 1.
    if (plates > 0) sizes.push_back(plates);
    return sizes;
}

/// Distributes the plates of a colour at random: first to empty trays, then to those without this colour, and only then
/// to any with room.
void DealPlates(std::vector<Colours>& trays, BlockType type, int count, SeededRandom& random) {
    const auto isNew = [](const Colours& tray) { return std::ranges::count(tray, Uncoloured) == std::ssize(tray); };
    const auto hasRoom = [](const Colours& tray) { return Contains(tray, Uncoloured); };
    const auto isBetter = [&](const Colours& tray) { return hasRoom(tray) && !Contains(tray, type); };
    auto candidates = Core::FindAllIndexes(trays, isNew);
    // A list of candidates is used up before a new one is made, and a tray leaves it when chosen.
    // So no tray of a list gets a second plate of the colour before the others have had one.
    for (int plate = 0; plate < count; ++plate) {
        if (candidates.empty()) candidates = Core::FindAllIndexes(trays, isBetter);
        if (candidates.empty()) candidates = Core::FindAllIndexes(trays, hasRoom);
        if (candidates.empty()) throw std::logic_error("Generated trays is less then needed plates.");
        *std::ranges::find(trays[TakeCandidate(candidates, random)], Uncoloured) = type;
    }
}

/// Swaps a plate with one of another tray, if neither tray has the colour that it receives.
void ChangePlate(std::vector<Colours>& trays, Colours& tray, BlockType& plate) {
    // Takes the first swap that fits. If there is none, the duplicate stays.
    for (Colours& other : trays) {
        if (&other == &tray || Contains(other, plate)) continue;
        const auto fitting = std::ranges::find_if(other, [&](BlockType type) { return !Contains(tray, type); });
        if (fitting != other.end()) return std::swap(plate, *fitting);
    }
}

}  // namespace

void TraysModel::Generate(const Counts& blocks, int trayMinSize, int trayMaxSize, SeededRandom& random) {
    if (trayMaxSize < trayMinSize) {
        throw std::invalid_argument(
            fmt::format("Tray sizes invalid. trayMinSize = {} and trayMaxSize = {}.", trayMinSize, trayMaxSize));
    }
    // A single 0 replaces both limits: 0 and 6 become 2 and 4. A minimum of 3 with a maximum of 0
    // has already thrown above.
    if (trayMinSize == 0 || trayMaxSize == 0) {
        trayMinSize = 2;
        trayMaxSize = 4;
    }
    if (trayMinSize < 1) throw std::invalid_argument(fmt::format("A tray can't have {} plates", trayMinSize));
    Counts plates = blocks;
    int total = 0;
    // Turns each block count into a plate count in place, rounded down: 7 blocks give 2 plates.
    for (auto& [type, count] : plates) total += count /= 3;
    if (total < trayMinSize) throw std::invalid_argument("Tray minimum size is bigger then plates count.");

    std::vector<Colours> trays;
    for (const int size : DealSizes(total, trayMinSize, trayMaxSize, random)) trays.emplace_back(size, Uncoloured);
    // Colours with many plates are dealt first, while there is the most room to spread them. The
    // sort is stable, so equal counts keep their given order and a seed keeps its result.
    std::ranges::stable_sort(plates, std::greater(), &Counts::value_type::second);
    for (const auto& [type, count] : plates) DealPlates(trays, type, count, random);
    for (Colours& tray : trays) {
        for (auto plate = tray.begin(); plate != tray.end(); ++plate) {
            // True for the second and each later plate of a colour within the tray.
            if (std::find(tray.begin(), plate, *plate) != plate) ChangePlate(trays, tray, *plate);
        }
    }
    // `DealPlates` fills a tray from its front, so without this the frequent colours would tend to
    // come first.
    for (Colours& tray : trays) Shuffle(tray, random);
    _trays = std::make_shared<std::vector<Colours>>(std::move(trays));
}

void TraysModel::SetupPredefined(const std::vector<TrayConfig>& configs, Colours randomBlocks, SeededRandom& random) {
    Shuffle(randomBlocks, random);
    std::vector<Colours> trays;
    for (const TrayConfig& config : configs) {
        if (config.Plates.empty()) throw std::invalid_argument("A tray can't have 0 plates");
        for (BlockType& plate : trays.emplace_back(config.Plates)) {
            if (plate == BlockType::BlockRandom) {
                if (randomBlocks.empty()) throw std::invalid_argument("Can't create tray for random block.");
                plate = Core::Pop(randomBlocks);
            }
            if (!IsColour(plate)) {
                throw std::invalid_argument(fmt::format("Can't create tray for block type == {}.", NameOf(plate)));
            }
        }
    }
    _trays = std::make_shared<std::vector<Colours>>(std::move(trays));
}

// ---- Play ----------------------------------------------------------------------------------------------------------

std::vector<TrayModel> TraysModel::Waiting() const { return {_trays->begin() + _activeTrayNumber, _trays->end()}; }

void TraysModel::PlaceFood(BlockType type) {
    if (!_activeTray) throw std::logic_error("There is no tray for " + NameOf(type));
    _activeTray->PlaceFood(type);
    // This can replace `_activeTray`, so `ActiveTray` may show the next tray or none after a dish
    // was placed.
    if (_activeTray->IsFull()) SwitchTray();
}

void TraysModel::SwitchTray(bool force) {
    const bool isReady = force || !_activeTray || _activeTray->IsFull();
    if (!isReady) throw std::logic_error("Tray is not filled and can't be switched.");
    // The number of trays activated so far is also the index of the next one. With 3 trays, the
    // fourth call finds 3 equal to the size, clears the active tray and leaves the number at 3.
    const auto next = static_cast<size_t>(_activeTrayNumber);
    if (next == _trays->size()) return _activeTray.reset();
    _activeTray.emplace((*_trays)[next]);
    ++_activeTrayNumber;
}

}  // namespace Game
