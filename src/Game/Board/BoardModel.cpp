/*
 * Deals a playable board from a BoardConfig and a seed, keeps track of which cells can be reached
 * while the board changes, and finds paths on it. The constructor draws the random blocks, places
 * blocks, then mechanics, and deals the trays; Refuse ends this with an exception if the config
 * breaks a rule. SetBlock and RemoveMechanic update digging costs and reached cells at once. The
 * locks follow only when UpdateLockedMap runs, and TakeLockChanges then tells what differs since
 * its last call. Stored seeds must keep giving the same deal, so the number and order of random
 * draws matter.
 */
#include "Game/Board/BoardModel.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>
#include <stdexcept>

#include "Core/Basics/Collections/Grid.h"
#include "Core/Basics/Random/Random.h"

namespace Game {

GridPoint InFrontOf(GridPoint position, MechanicType type) {
    switch (type) {
        case MechanicType::TunnelDown:
        case MechanicType::ScoopDown: return position + GridPoint{0, -1};
        case MechanicType::TunnelLeft:
        case MechanicType::ScoopLeft: return position + GridPoint{-1, 0};
        case MechanicType::TunnelRight:
        case MechanicType::ScoopRight: return position + GridPoint{1, 0};
        case MechanicType::TunnelUp:
        case MechanicType::ScoopUp: return position + GridPoint{0, 1};
        default: return position;
    }
}

// ---- Dealing -------------------------------------------------------------------------------------------------------

namespace {

template<class... Values> [[noreturn]] void Refuse(fmt::format_string<Values...> reason, Values&&... values) {
    throw std::invalid_argument(fmt::format(reason, std::forward<Values>(values)...));
}

int32_t ChooseSeed(const BoardConfig& config) {
    return config.Seeds.empty() ? RandomSeed() : Core::Random(config.Seeds).Seed;
}

/// Returns the shuffled colours of the random blocks, which are used from the end. Each colour appears three times;
/// further threes get random colours, none of which repeats before all others have been drawn.
std::vector<BlockType> DealRandomBlocks(const BoardConfig& config, SeededRandom& random) {
    const std::vector<BlockType>& colours = config.LevelBlocks;
    auto amount = std::ranges::count(config.Blocks, BlockType::BlockRandom, &CellConfig::Type);
    for (const MechanicConfig& mechanic : config.Mechanics) amount += mechanic.BlocksCount();
    if (amount == 0) return {};
    if (amount % 3 != 0) Refuse("Amount should be a multiple of 3 {}", amount);
    if (amount > BoardConfig::MaxRandomBlocks) Refuse("{} random blocks are too many", amount);
    // Each colour needs three blocks of its own. An empty list of colours passes this test, hence
    // the next one.
    if (amount < std::ssize(colours) * 3) Refuse("Amount should be greater than available blocks count");
    if (colours.empty()) Refuse("Random blocks need colours to choose from");
    const auto odd = std::ranges::find_if_not(colours, IsColour);
    if (odd != colours.end()) Refuse("Random blocks can't have the colour {}", NameOf(*odd));

    std::vector<BlockType> blocks;
    for (const BlockType colour : colours) blocks.insert(blocks.end(), 3, colour);
    std::vector<BlockType> bag;
    // With 4 colours and 18 blocks, the first 12 are fixed and two draws from the bag add 6 more.
    // The bag is filled again only when it is empty, which keeps the colours even.
    while (std::ssize(blocks) < amount) {
        if (bag.empty()) bag = colours;
        const auto chosen = bag.begin() + random.Next(0, static_cast<int>(bag.size()));
        blocks.insert(blocks.end(), 3, *chosen);
        bag.erase(chosen);
    }
    Shuffle(blocks, random);
    return blocks;
}

BlockType TakeLast(std::vector<BlockType>& blocks) {
    if (blocks.empty()) Refuse("There are too few random blocks");
    const BlockType last = blocks.back();
    blocks.pop_back();
    return last;
}

/// Returns the dishes that the blocks make, sorted by colour, without those for the plates whose colour the designer
/// chose.
std::vector<BlockType> RemainingDishes(const std::vector<BlockType>& blocks, const std::vector<TrayConfig>& trays) {
    std::array<int, ColourCount> counts{};
    for (const BlockType block : blocks) ++counts[static_cast<size_t>(block)];
    for (int& count : counts) count /= 3;
    for (const TrayConfig& tray : trays) {
        for (const BlockType plate : tray.Plates) {
            // May fall below 0 if the designer chose more plates of a colour than its blocks can
            // fill; such a colour then adds no dish. 6 blocks and one chosen plate leave 2 - 1 = 1
            // dish.
            if (IsColour(plate)) --counts[static_cast<size_t>(plate)];
        }
    }
    std::vector<BlockType> dishes;
    for (const BlockType colour : BoardConfig::BaseBlocks())
        dishes.insert(dishes.end(), static_cast<size_t>(std::max(counts[static_cast<size_t>(colour)], 0)), colour);
    return dishes;
}

/// Deals the designer's trays. Their random plates take the colours of random blocks. If some of them could then never
/// be filled, they take the colours of the remaining dishes instead. All other deals must stay the same, since win
/// rates are stored with their seeds.
void DealPredefined(TraysModel& trays, const std::vector<TrayConfig>& configs, const std::vector<BlockType>& allBlocks,
                    const std::vector<BlockType>& randomBlocks, SeededRandom& random) {
    trays.SetupPredefined(configs, randomBlocks, random);
    // Read with the indices of the configs, so Waiting has to keep their order and their plates,
    // and this has to happen before the constructor switches trays.
    const std::vector<TrayModel> dealt = trays.Waiting();
    std::vector<BlockType> randomPlates;
    for (size_t tray = 0; tray < configs.size(); ++tray) {
        for (size_t plate = 0; plate < configs[tray].Plates.size(); ++plate) {
            if (configs[tray].Plates[plate] == BlockType::BlockRandom)
                randomPlates.push_back(dealt[tray].Plates()[plate].Type);
        }
    }
    std::ranges::sort(randomPlates);
    const std::vector<BlockType> dishes = RemainingDishes(allBlocks, configs);
    // Both lists are sorted, as this needs, and repeated colours count: dishes {0, 1} don't
    // include plates {0, 0}. Since there are as many dishes as plates, that case is dealt again,
    // now from the dishes.
    const bool canAllBeFilled = std::ranges::includes(dishes, randomPlates);
    // The second deal goes on with the same generator. With fewer dishes than random plates it
    // could not fill them all either, so the first deal stays.
    if (!canAllBeFilled && randomPlates.size() <= dishes.size()) trays.SetupPredefined(configs, dishes, random);
}

/// Returns the number of blocks of each colour, in the order in which the colours first appear.
TraysModel::Counts CountByColour(const std::vector<BlockType>& blocks) {
    TraysModel::Counts counts;
    for (const BlockType type : blocks) {
        const auto entry = std::ranges::find(counts, type, &TraysModel::Counts::value_type::first);
        if (entry == counts.end())
            counts.emplace_back(type, 1);
        else
            ++entry->second;
    }
    return counts;
}

}  // namespace

BoardModel::BoardModel(const BoardConfig& config) : BoardModel(config, ChooseSeed(config)) {}

BoardModel::BoardModel(const BoardConfig& config, int32_t seed)
    : _seed(seed), _random(seed), _width(config.LayoutSize.x), _height(config.LayoutSize.y) {
    const bool hasSize = std::min(_width, _height) >= 1 && std::max(_width, _height) <= BoardConfig::MaxCells;
    if (!hasSize) Refuse("A board can't be {} x {} cells large", _width, _height);
    const bool hasHand = config.HandSize >= 1 && config.HandSize <= BoardConfig::MaxCells;
    if (!hasHand) Refuse("A hand can't hold {} blocks", config.HandSize);
    // One more column on each side belongs to a border of walls, so that Reach can go to all
    // neighbours of a cell without a test for the edge of the board. Cells are walls until the
    // layout clears them.
    _cells.resize(static_cast<size_t>((_width + 2) * ColumnStep()));
    for (std::vector<uint8_t>* map : {&_isReached, &_isLocked, &_wasLocked}) map->resize(_cells.size());
    _diggingCosts.resize(_cells.size(), Undiggable);
    for (const GridPoint cell : config.Layout) {
        if (Contains(cell)) At(cell).IsWall = false;
    }
    std::vector<BlockType> randomBlocks = DealRandomBlocks(config, _random);
    // TakeLast takes from the end, so the reversed copy lists the colours in their order of use.
    // It is made now because the placing empties the original.
    const std::vector<BlockType> trayBlocks(randomBlocks.rbegin(), randomBlocks.rend());
    // Blocks come before mechanics, because a box hides the block that is already in its cell.
    PlaceBlocks(config, randomBlocks);
    PlaceMechanics(config, randomBlocks);
    Hand.Capacity = config.HandSize;

    SeededRandom random(_seed);  // trays are dealt from the start of the sequence
    if (config.Trays && !config.Trays->empty()) {
        DealPredefined(Trays, *config.Trays, GetAllBlocks(), trayBlocks, random);
    } else {
        Trays.Generate(CountByColour(GetAllBlocks()), config.TrayMinSize, config.TrayMaxSize, random);
    }
    Trays.SwitchTray();
    if (!randomBlocks.empty()) Refuse("Not all random blocks were used");
    UpdateLockedMap();
    // Discards the differences from the initial map, so that the first real update doesn't report
    // every locked cell as new.
    TakeLockChanges();
}

void BoardModel::PlaceBlocks(const BoardConfig& config, std::vector<BlockType>& randomBlocks) {
    for (const auto& [configType, cell] : config.Blocks) {
        if (!Contains(cell)) Refuse("A block at ({}, {}) is outside the board", cell.x, cell.y);
        if (HasBlock(cell)) Refuse("There are two blocks at ({}, {})", cell.x, cell.y);
        // Colours are handed out in the order of the config, so sorting its blocks would change
        // the deals of stored seeds.
        const BlockType type = configType == BlockType::BlockRandom ? TakeLast(randomBlocks) : configType;
        if (!IsColour(type)) Refuse("The block at ({}, {}) has no colour: {}", cell.x, cell.y, NameOf(type));
        SetBlock(cell, type);
    }
}

namespace {

/// Returns the position of a mechanic's kind in the order of placement. If several mechanics share a cell, the last one
/// remains.
int PlacementOrder(MechanicType type) {
    switch (type) {
        case MechanicType::TunnelDown:
        case MechanicType::TunnelLeft:
        case MechanicType::TunnelRight:
        case MechanicType::TunnelUp: return 1;
        case MechanicType::Box: return 2;
        case MechanicType::Key: return 3;
        case MechanicType::Lock: return 4;
        case MechanicType::ScoopDown:
        case MechanicType::ScoopLeft:
        case MechanicType::ScoopRight:
        case MechanicType::ScoopUp: return 5;
        case MechanicType::Rubber: return 6;
        case MechanicType::Ice: return 7;
        case MechanicType::None: break;
    }
    return 0;  // nothing to place
}

}  // namespace

void BoardModel::PlaceMechanics(const BoardConfig& config, std::vector<BlockType>& randomBlocks) {
    std::vector<MechanicConfig> mechanics = config.Mechanics;
    std::erase_if(mechanics, [](const MechanicConfig& mechanic) { return PlacementOrder(mechanic.Type) == 0; });
    // A stable sort keeps the config's order within a kind. That order decides which tunnel gets
    // which random blocks, and which of two keys in one cell remains.
    std::ranges::stable_sort(mechanics, {},
                             [](const MechanicConfig& mechanic) { return PlacementOrder(mechanic.Type); });
    for (const MechanicConfig& mechanic : mechanics) PlaceMechanic(mechanic, randomBlocks);
    std::erase_if(_mechanics, [](const MechanicModel& mechanic) { return !mechanic; });
    std::ranges::sort(_mechanics, {}, [](const MechanicModel& mechanic) {
        return std::pair(mechanic.Position.x, mechanic.Position.y);
    });
    // Dropping the entries of replaced mechanics and sorting the rest made the indices from
    // PlaceMechanic stale. At most one mechanic per cell is left, so there are at most 100 x 100
    // indices, which int16_t can hold.
    for (size_t i = 0; i < _mechanics.size(); ++i) At(_mechanics[i].Position).Mechanic = static_cast<int16_t>(i);
    ForEachCell([this](GridPoint cell) { UpdateDiggingCost(cell); });
}

void BoardModel::PlaceMechanic(const MechanicConfig& config, std::vector<BlockType>& randomBlocks) {
    const GridPoint cell = config.Position;
    if (!Contains(cell)) Refuse("A mechanic at ({}, {}) is outside the board", cell.x, cell.y);
    // Replacing it would lose its blocks, which the deal has counted. Other mechanics give way to
    // the new one.
    if (MechanicAt(cell).HidesBlocks()) Refuse("There are two mechanics at ({}, {})", cell.x, cell.y);
    RemoveMechanic(cell);

    MechanicModel model;
    model.Type = config.Type;
    model.Position = cell;
    model.Main = config.MainCellPosition;
    model.LockType = config.LockType;
    model.Durability = std::max(config.Durability, 1);
    for (int i = 0; i < config.BlocksCount(); ++i) model.Blocks.push_back(TakeLast(randomBlocks));
    if (model.Is(MechanicType::Box)) {
        if (!HasBlock(cell)) Refuse("The box at ({}, {}) hides no block", cell.x, cell.y);
        // The block moves from the cell into the box. SetBlock lowers _blockCount, so hidden
        // blocks are not part of that count, and HasHiddenBlocks looks for them separately.
        model.Hidden = BlockAt(cell);
        SetBlock(cell, BlockType::None);
    }
    At(cell).Mechanic = static_cast<int16_t>(_mechanics.size());
    _mechanics.push_back(std::move(model));
}

std::vector<BlockType> BoardModel::GetAllBlocks() const {
    std::vector<BlockType> all;
    for (const Cell& cell : _cells) {
        if (cell.Block != BlockType::None) all.push_back(cell.Block);
    }
    for (const MechanicModel& mechanic : _mechanics) {
        all.insert(all.end(), mechanic.Blocks.begin(), mechanic.Blocks.end());
        if (mechanic.Hidden != BlockType::None) all.push_back(mechanic.Hidden);
    }
    for (const auto& [type, count] : Hand.GetBlocks()) all.insert(all.end(), static_cast<size_t>(count), type);
    return all;
}

// ---- Changing ------------------------------------------------------------------------------------------------------

MechanicModel& BoardModel::EditMechanic(GridPoint cell) {
    // An index of -1, for no mechanic, becomes a huge number here, so at() throws.
    return _mechanics.at(static_cast<size_t>(At(cell).Mechanic));
}

void BoardModel::SetBlock(GridPoint cell, BlockType type) {
    BlockType& block = At(cell).Block;
    _blockCount += (type != BlockType::None) - (block != BlockType::None);
    const bool wasObstacle = IsObstacle(cell);
    block = type;
    UpdateDiggingCost(cell);
    if (IsObstacle(cell) != wasObstacle) UpdateReach(cell);
}

void BoardModel::RemoveBlock(GridPoint cell) {
    SetBlock(cell, BlockType::None);
    MarkInteracted(cell);
}

void BoardModel::RemoveMechanic(GridPoint cell) {
    if (!HasMechanic(cell)) return;
    // Empties the entry but leaves it in the list, so that the indices of the others stay valid.
    // Blocks it still holds are lost, so a caller that needs them has to take them out first.
    EditMechanic(cell) = {};
    At(cell).Mechanic = -1;
    UpdateDiggingCost(cell);
    if (!IsObstacle(cell)) UpdateReach(cell);
}

bool BoardModel::HasHiddenBlocks() const { return std::ranges::any_of(_mechanics, &MechanicModel::HidesBlocks); }

void BoardModel::MarkInteracted(GridPoint cell) {
    At(cell).IsMarked = true;
    _marked.push_back(cell);
}

void BoardModel::ResetInteractionMap() {
    for (const GridPoint cell : _marked) At(cell).IsMarked = false;
    _marked.clear();
}

void BoardModel::ApplyBoardState(const BoardModel& state) {
    // The board keeps its own generator, so that draws after an undo go on instead of repeating
    // those made since the earlier state.
    const SeededRandom random = _random;
    *this = state;
    _random = random;
}

// ---- Free and locked cells -----------------------------------------------------------------------------------------

void BoardModel::UpdateDiggingCost(GridPoint cell) {
    const MechanicModel& mechanic = MechanicAt(cell);
    const bool isDiggable = !IsWall(cell) && mechanic.IsPassable();
    // 0 for an empty cell, 1 for a block or rubber alone, 2 for a block with rubber.
    const int cost = HasBlock(cell) + mechanic.Is(MechanicType::Rubber);
    _diggingCosts[CellIndex(cell)] = isDiggable ? static_cast<uint8_t>(cost) : Undiggable;
}

std::vector<GridPoint> BoardModel::TakeLockChanges() {
    std::vector<GridPoint> changes;
    // A cell that was locked and freed again between two calls doesn't appear, since just the end
    // states are compared.
    ForEachCell([&](GridPoint cell) {
        if (_wasLocked[CellIndex(cell)] != _isLocked[CellIndex(cell)]) changes.push_back(cell);
    });
    _wasLocked = _isLocked;
    return changes;
}

/// Updates the reached cells after a cell became free or blocked. A blocked cell may cut off others, so
/// `UpdateLockedMap` then computes all of them again.
void BoardModel::UpdateReach(GridPoint cell) {
    // A blocked cell beside a reached free one is marked as reached itself. A cell without the
    // mark therefore has no way out, whether it is free or not, and its change affects no other
    // cell.
    if (!IsReached(cell)) return;
    _isReachOutdated |= IsObstacle(cell);
    if (!_isReachOutdated) Reach(CellIndex(cell));
}

/// Marks a cell as reached, and all cells that free cells connect to it.
void BoardModel::Reach(size_t index) {
    // There is no test whether the cell is marked already, since UpdateReach calls this for a
    // marked obstacle that has just become free.
    _isReached[index] = true;
    // Obstacles get the mark but don't pass it on. The walls of the border thus end the search
    // too.
    if (_cells[index].IsObstacle()) return;
    for (const size_t next : Beside(index)) {
        if (!_isReached[next]) Reach(next);
    }
}

void BoardModel::UpdateLockedMap() {
    if (std::exchange(_isReachOutdated, false)) {
        std::ranges::fill(_isReached, false);
        // The exits are the cells of the top row.
        for (GridPoint exit{0, _height - 1}; exit.x < _width; ++exit.x) Reach(CellIndex(exit));
    }
    std::ranges::transform(_isReached, _isLocked.begin(), std::logical_not());
    // One reached cell of rubber unlocks all rubber connected with it, even cells that are not
    // reached themselves.
    for (const MechanicModel& mechanic : _mechanics) {
        if (mechanic.Is(MechanicType::Rubber) && IsReached(mechanic.Position))
            UnlockRubberBeside(CellIndex(mechanic.Position));
    }
    // Ice stays locked even when reached, so this has to follow the step that derives the locks
    // from the reached cells.
    for (const MechanicModel& mechanic : _mechanics) {
        if (mechanic.Is(MechanicType::Ice)) _isLocked[CellIndex(mechanic.Position)] = true;
    }
}

/// Unlocks all rubber that is connected to this cell, whichever band it belongs to.
void BoardModel::UnlockRubberBeside(size_t index) {
    for (const size_t next : Beside(index)) {
        const int mechanic = _cells[next].Mechanic;
        // Unlocked cells are skipped, which ends the recursion. Rubber that was reached needs no
        // visit from here, as UpdateLockedMap starts from it too.
        if (!_isLocked[next] || mechanic < 0 || !_mechanics[static_cast<size_t>(mechanic)].Is(MechanicType::Rubber))
            continue;
        _isLocked[next] = false;
        UnlockRubberBeside(next);
    }
}

// ---- Paths ---------------------------------------------------------------------------------------------------------

std::vector<GridPoint> FindPath(const BoardModel& board, GridPoint start, GridPoint end) {
    if (end != start && board.IsObstacle(end)) return {};  // saves a search that must fail
    struct Node {
        GridPoint Cell;
        int FromStart;  // number of steps
        int ToEnd;      // minimum number of steps
        // An index into the list of nodes, because a pointer would dangle when the list grows.
        size_t Parent;
    };
    constexpr GridPoint order[] = {{0, 1}, {0, -1}, {1, 0}, {-1, 0}};
    constexpr int Unknown = std::numeric_limits<int>::max();
    // Each step changes one coordinate by 1, so this never exceeds the real distance, and the
    // first path to arrive at the end is a shortest one.
    const auto stepsToEnd = [end](GridPoint cell) { return std::abs(cell.x - end.x) + std::abs(cell.y - end.y); };
    Core::Grid<int> shortest(board.Width(), board.Height(), Unknown);
    Core::Grid<uint8_t> isClosed(board.Width(), board.Height());
    std::vector<Node> nodes{{start, 0, stepsToEnd(start), 0}};
    std::vector<size_t> open{0};
    // Of equal totals the node nearer to the end goes first, then the one added first, so the
    // order of directions above also decides between equally long paths.
    const auto cost = [&](size_t i) { return std::pair(nodes[i].FromStart + nodes[i].ToEnd, nodes[i].ToEnd); };
    while (!open.empty()) {
        const auto best = std::ranges::min_element(open, {}, cost);
        const size_t number = *best;
        open.erase(best);
        const Node node = nodes[number];
        // A cell can be in the list several times; the first entry to be taken has the shortest
        // way.
        if (std::exchange(isClosed.At(node.Cell.x, node.Cell.y), true)) continue;
        if (node.Cell == end) {
            std::vector<GridPoint> path{end};
            // Node 0 is the start. The path holds both ends, and just one cell if start and end
            // are the same.
            for (size_t i = number; i != 0; i = nodes[i].Parent) path.push_back(nodes[nodes[i].Parent].Cell);
            std::ranges::reverse(path);
            return path;
        }
        for (const GridPoint step : order) {
            const GridPoint next = node.Cell + step;
            if (!board.Contains(next) || board.IsObstacle(next) || isClosed.At(next.x, next.y)) continue;
            int& steps = shortest.At(next.x, next.y);
            if (steps < node.FromStart + 1) continue;
            steps = node.FromStart + 1;
            open.push_back(nodes.size());
            nodes.push_back({next, steps, stepsToEnd(next), number});
        }
    }
    return {};
}

}  // namespace Game
