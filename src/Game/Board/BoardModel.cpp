#include "Game/Board/BoardModel.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "Core/Random/Random.h"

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

int32_t ChooseSeed(const BoardConfig& config) {
    if (config.Seeds.empty()) return UnseededRandom().Next(std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max());
    return Core::Random(config.Seeds).Seed;
}

/// Colours for the random blocks: each colour three times, then threes of colours drawn from a bag, all shuffled.
std::vector<BlockType> DealRandomBlocks(const BoardConfig& config, SeededRandom& random) {
    const std::vector<BlockType>& colours = config.LevelBlocks;
    size_t amount = static_cast<size_t>(std::ranges::count(config.Blocks, BlockType::BlockRandom, &CellConfig::Type));
    for (const MechanicConfig& mechanic : config.Mechanics) {
        if (mechanic.Type <= MechanicType::TunnelUp) amount += static_cast<size_t>(std::max(mechanic.Size, 0));
    }
    if (amount == 0) return {};
    if (amount % 3 != 0) throw std::invalid_argument(fmt::format("Amount should be a multiple of 3 {}", amount));
    if (amount < colours.size() * 3) throw std::invalid_argument("Amount should be greater than available blocks count");
    if (colours.empty()) throw std::invalid_argument("Random blocks need colours to choose from");

    std::vector<BlockType> blocks;
    for (const BlockType colour : colours) blocks.insert(blocks.end(), 3, colour);
    std::vector<BlockType> bag;
    while (blocks.size() < amount) {
        if (bag.empty()) bag = colours;
        const auto chosen = bag.begin() + random.Next(0, static_cast<int>(bag.size()));
        blocks.insert(blocks.end(), 3, *chosen);
        bag.erase(chosen);
    }
    Shuffle(blocks, random);
    return blocks;
}

BlockType Pop(std::vector<BlockType>& stack) {
    if (stack.empty()) throw std::invalid_argument("There are fewer random blocks than places for them");
    const BlockType top = stack.back();
    stack.pop_back();
    return top;
}

}  // namespace

BoardModel::BoardModel(const BoardConfig& config)
    : _width(config.LayoutSize.x), _height(config.LayoutSize.y), _seed(ChooseSeed(config)), _random(_seed) {
    if (_width < 1 || _height < 1 || _width > 100 || _height > 100) throw std::invalid_argument(fmt::format("A board can't be {} x {} cells large", _width, _height));
    if (config.HandSize < 1) throw std::invalid_argument("A hand needs places");
    _blocks = Grid<BlockType>(_width, _height, BlockType::None);
    _mechanics = Grid<MechanicModel>(_width, _height);
    _walls = _marks = _locked = _lockedBefore = Flags(_width, _height);

    std::vector<BlockType> stack = DealRandomBlocks(config, _random);
    const std::vector<BlockType> popped(stack.rbegin(), stack.rend());
    Place(config, stack);
    Hand.Capacity = config.HandSize;

    SeededRandom random(_seed);  // from the beginning of the sequence again
    if (config.Trays && !config.Trays->empty()) {
        Trays.SetupPredefined(*config.Trays, popped, random);
    } else {
        TraysModel::Counts counts;
        for (const BlockType type : GetAllBlocks()) {
            const auto known = std::ranges::find(counts, type, &TraysModel::Counts::value_type::first);
            if (known == counts.end()) counts.emplace_back(type, 1);
            else ++known->second;
        }
        Trays.Generate(counts, config.TrayMinSize, config.TrayMaxSize, random);
    }
    Trays.SwitchTray();
    if (!stack.empty()) throw std::invalid_argument("Not all random blocks were used");
    UpdateLockedMap();
}

void BoardModel::Place(const BoardConfig& config, std::vector<BlockType>& stack) {
    const auto check = [this](GridPoint cell, const char* what) {
        if (!Contains(cell)) throw std::invalid_argument(fmt::format("{} at ({}, {}) is outside the board", what, cell.x, cell.y));
    };
    _walls.Fill(true);
    for (const GridPoint cell : config.Layout) {
        if (Contains(cell)) _walls.At(cell.x, cell.y) = false;
    }
    for (const CellConfig& block : config.Blocks) {
        check(block.Position, "A block");
        if (HasBlock(block.Position)) throw std::invalid_argument(fmt::format("Two blocks stand at ({}, {})", block.Position.x, block.Position.y));
        SetBlock(block.Position, block.Type == BlockType::BlockRandom ? Pop(stack) : block.Type);
    }

    // Each kind after the other, and only tunnels take random blocks.
    constexpr MechanicType kinds[] = {MechanicType::TunnelUp, MechanicType::Box, MechanicType::Key, MechanicType::Lock, MechanicType::ScoopUp, MechanicType::Rubber, MechanicType::Ice};
    for (const MechanicType kind : kinds) {
        for (const MechanicConfig& mechanic : config.Mechanics) {
            MechanicModel model{mechanic.Type, mechanic.MainCellPosition, mechanic.LockType, mechanic.Durability, BlockType::None, {}};
            const bool isOfKind = kind == MechanicType::TunnelUp ? model.IsTunnel() : kind == MechanicType::ScoopUp ? model.IsScoop() : model.Is(kind);
            if (!isOfKind) continue;
            const GridPoint cell = mechanic.Position;
            check(cell, "A mechanic");
            if (model.IsTunnel()) {
                for (int i = 0; i < mechanic.Size; ++i) model.blocks.push_back(Pop(stack));
            }
            if (model.Is(MechanicType::Box)) {
                if (!HasBlock(cell)) throw std::invalid_argument(fmt::format("The box at ({}, {}) hides no block", cell.x, cell.y));
                model.hidden = BlockAt(cell);
                SetBlock(cell, BlockType::None);
            }
            MechanicAt(cell) = std::move(model);
        }
    }
    ForEachCell([this](GridPoint cell) {
        if (MechanicAt(cell)) _mechanicCells.push_back(cell);
    });
}

std::vector<BlockType> BoardModel::GetAllBlocks() const {
    std::vector<BlockType> all;
    ForEachCell([&](GridPoint cell) {
        if (HasBlock(cell)) all.push_back(BlockAt(cell));
    });
    ForEachMechanic([&](GridPoint cell) {
        const MechanicModel& mechanic = MechanicAt(cell);
        all.insert(all.end(), mechanic.blocks.begin(), mechanic.blocks.end());
        if (mechanic.hidden != BlockType::None) all.push_back(mechanic.hidden);
    });
    for (const auto& [type, count] : Hand.GetBlocks()) all.insert(all.end(), static_cast<size_t>(count), type);
    return all;
}

// ---- Changing ------------------------------------------------------------------------------------------------------

void BoardModel::SetBlock(GridPoint cell, BlockType type) {
    BlockType& block = _blocks.At(cell.x, cell.y);
    _blockCount += (type != BlockType::None) - (block != BlockType::None);
    block = type;
}

void BoardModel::RemoveBlock(GridPoint cell) {
    SetBlock(cell, BlockType::None);
    MarkInteracted(cell);
}

bool BoardModel::HasHiddenBlocks() const {
    return std::ranges::any_of(_mechanicCells, [this](GridPoint cell) { return MechanicAt(cell).hidden != BlockType::None || !MechanicAt(cell).blocks.empty(); });
}

void BoardModel::ApplyBoardState(const BoardModel& state) {
    const SeededRandom random = _random;  // chance does not repeat itself
    const HandModel hand = Hand;
    *this = state;
    _random = random;
    Hand = hand;
    Hand.RestoreState(state.Hand);
    Trays.RestoreState(state.Trays);
    ResetInteractionMap();  // the marks of a move that was still going on would count twice
}

// ---- What can be taken ---------------------------------------------------------------------------------------------

/// Frees everything that free floor joins to this cell, and what stands at its edge.
void BoardModel::FloodFrom(GridPoint first, Flags& locked) const {
    const auto visit = [&](GridPoint cell) {
        if (!Contains(cell) || !locked.At(cell.x, cell.y)) return;
        locked.At(cell.x, cell.y) = false;
        if (!IsObstacle(cell)) _open.push_back(cell);
    };
    visit(first);
    while (!_open.empty()) {
        const GridPoint cell = _open.back();
        _open.pop_back();
        for (const GridPoint step : Steps) visit(cell + step);
    }
}

Flags BoardModel::ComputeReach() const {
    Flags locked(_width, _height, true);
    for (int x = 0; x < _width; ++x) FloodFrom({x, _height - 1}, locked);
    return locked;
}

void BoardModel::UpdateLockedMap() {
    _locked.Fill(true);
    for (int x = 0; x < _width; ++x) FloodFrom({x, _height - 1}, _locked);
    if (_mechanicCells.empty()) return;
    UnlockRubber();
    ForEachMechanic([this](GridPoint cell) {
        if (MechanicAt(cell).Is(MechanicType::Ice)) _locked.At(cell.x, cell.y) = true;
    });
}

/// Rubber that touches free rubber is free too.
void BoardModel::UnlockRubber() {
    ForEachMechanic([this](GridPoint cell) {
        if (MechanicAt(cell).Is(MechanicType::Rubber) && !IsLocked(cell)) _open.push_back(cell);
    });
    while (!_open.empty()) {
        const GridPoint cell = _open.back();
        _open.pop_back();
        for (const GridPoint step : Steps) {
            const GridPoint next = cell + step;
            if (!Contains(next) || !IsLocked(next) || !MechanicAt(next).Is(MechanicType::Rubber)) continue;
            _locked.At(next.x, next.y) = false;
            _open.push_back(next);
        }
    }
}

std::vector<GridPoint> FindPath(const BoardModel& board, GridPoint start, GridPoint end) {
    struct Node {
        GridPoint cell;
        int way;   // steps from the start
        int rest;  // steps to the end, at least
        int parent;
    };
    constexpr GridPoint order[] = {{0, 1}, {0, -1}, {1, 0}, {-1, 0}};
    const auto distance = [&](GridPoint cell) { return std::abs(cell.x - end.x) + std::abs(cell.y - end.y); };
    constexpr int Unknown = std::numeric_limits<int>::max();
    Grid<int> shortest(board.Width(), board.Height(), Unknown);
    Flags closed(board.Width(), board.Height());
    std::vector<Node> nodes{{start, 0, distance(start), -1}};
    std::vector<int> open{0};
    while (!open.empty()) {
        const auto best = std::ranges::min_element(open, {}, [&](int i) { return std::pair(nodes[static_cast<size_t>(i)].way + nodes[static_cast<size_t>(i)].rest, nodes[static_cast<size_t>(i)].rest); });
        const int number = *best;
        open.erase(best);
        const Node node = nodes[static_cast<size_t>(number)];
        if (closed.At(node.cell.x, node.cell.y)) continue;
        closed.At(node.cell.x, node.cell.y) = true;
        if (node.cell == end) {
            std::vector<GridPoint> path;
            for (int i = number; i >= 0; i = nodes[static_cast<size_t>(i)].parent) path.push_back(nodes[static_cast<size_t>(i)].cell);
            std::ranges::reverse(path);
            return path;
        }
        for (const GridPoint step : order) {
            const GridPoint next = node.cell + step;
            if (!board.Contains(next) || board.IsObstacle(next) || closed.At(next.x, next.y) || shortest.At(next.x, next.y) < node.way + 1) continue;
            shortest.At(next.x, next.y) = node.way + 1;
            open.push_back(static_cast<int>(nodes.size()));
            nodes.push_back({next, node.way + 1, distance(next), number});
        }
    }
    return {};
}

}  // namespace Game
