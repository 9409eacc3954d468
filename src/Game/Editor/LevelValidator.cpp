#include "Game/Editor/LevelValidator.h"

#include <fmt/format.h>

#include <algorithm>
#include <tuple>

#include "Game/Board/BoardModel.h"
#include "Game/Board/BoardRules.h"

namespace Game {

namespace {

using Errors = std::vector<LevelValidationError>;

int CountRandomBlocks(const BoardConfig& board) {
    auto count = std::ranges::count(board.Blocks, BlockType::BlockRandom, &CellConfig::Type);
    for (const MechanicConfig& mechanic : board.Mechanics) count += mechanic.BlocksCount();
    return static_cast<int>(count);
}

// ---- What the rules of dealing ask for -----------------------------------------------------------------------------

Errors ValidateAllBlocksTypesAreX3(const BoardConfig& board) {
    Errors errors;
    const auto check = [&](BlockType type, int64_t count) {
        if (count % BlocksForADish != 0) errors.push_back({"must be a multiple of 3", type});
    };
    for (const BlockType type : board.LevelBlocks)
        check(type, std::ranges::count(board.Blocks, type, &CellConfig::Type));
    check(BlockType::BlockRandom, CountRandomBlocks(board));
    return errors;
}

Errors ValidateTotalBlocksOnBoard(const BoardConfig& board) {
    if (board.BlocksCount() % BlocksForADish == 0) return {};
    return {{"Total blocks on board must be a multiple of 3", {}}};
}

Errors ValidateBlocksPositions(const BoardConfig& board) {
    for (const auto& [type, cell] : board.Blocks) {
        if (board.HasWall(cell))
            return {{fmt::format("at position ({}:{}) is not on the board", cell.x, cell.y), type}};
    }
    return {};
}

Errors ValidateStandsOnBlock(const BoardConfig& board, MechanicType type, const char* name) {
    for (const MechanicConfig& mechanic : board.Mechanics) {
        const GridPoint cell = mechanic.Position;
        if (mechanic.Type != type || board.GetBlockType(cell) != BlockType::None) continue;
        return {{fmt::format("{} at ({}:{}) without block", name, cell.x, cell.y), {}}};
    }
    return {};
}
Errors ValidateBoxes(const BoardConfig& board) { return ValidateStandsOnBlock(board, MechanicType::Box, "Box"); }
Errors ValidateRubber(const BoardConfig& board) { return ValidateStandsOnBlock(board, MechanicType::Rubber, "Rubber"); }

Errors ValidateMechanicsNotIntersectBlocks(const BoardConfig& board) {
    for (const auto& [type, cell] : board.Blocks) {
        const auto isInTheWay = [cell](const MechanicConfig& mechanic) {
            const bool holdsBlock = mechanic.Type == MechanicType::Box || mechanic.Type == MechanicType::Rubber ||
                                    mechanic.Type == MechanicType::Ice;
            return !holdsBlock && mechanic.Position == cell;
        };
        if (std::ranges::any_of(board.Mechanics, isInTheWay))
            return {{fmt::format("Block at ({}:{}) intersects with mechanic", cell.x, cell.y), {}}};
    }
    return {};
}

/// Trays made by hand hold a plate for every dish.
Errors ValidateTrays(const BoardConfig& board) {
    if (!board.Trays || board.Trays->empty()) return {};
    int plates = 0, randomPlates = 0;
    for (const TrayConfig& tray : *board.Trays) {
        for (const BlockType plate : tray.Plates) ++(plate == BlockType::BlockRandom ? randomPlates : plates);
    }
    const int randomBlocks = CountRandomBlocks(board);
    const int needed = (board.BlocksCount() - randomBlocks) / BlocksForADish;
    const int randomNeeded = randomBlocks / BlocksForADish;
    Errors errors;
    if (plates != needed) errors.push_back({fmt::format("Needed {} plates, got {}", needed, plates), {}});
    if (randomPlates != randomNeeded)
        errors.push_back({fmt::format("Needed {} random plates, got {}", randomNeeded, randomPlates), {}});
    return errors;
}

// ---- What else keeps a board from being played, or won -------------------------------------------------------------

/// Those that random blocks don't have any more may still be on the board.
Errors ValidateOtherColours(const BoardConfig& board) {
    Errors errors;
    for (const BlockType type : BoardConfig::BaseBlocks()) {
        if (std::ranges::count(board.Blocks, type, &CellConfig::Type) % BlocksForADish != 0)
            errors.push_back({"must be a multiple of 3", type});
    }
    return errors;
}

/// A dish that nothing on the board makes is never served.
Errors ValidateColoursOfPlates(const BoardConfig& board) {
    std::vector<BlockType> plates;
    for (const TrayConfig& tray : board.Trays.value_or(std::vector<TrayConfig>()))
        plates.insert(plates.end(), tray.Plates.begin(), tray.Plates.end());
    Errors errors;
    for (const BlockType type : BoardConfig::BaseBlocks()) {
        auto blocks = std::ranges::count(board.Blocks, type, &CellConfig::Type);
        if (std::ranges::count(board.LevelBlocks, type) > 0)  // so many in every deal
            blocks += CountRandomBlocks(board) / BlocksForADish / std::ssize(board.LevelBlocks) * BlocksForADish;
        const auto dishes = blocks / BlocksForADish, wanted = std::ranges::count(plates, type);
        if (wanted > dishes)
            errors.push_back({fmt::format("has {} plates, but makes {} dishes", wanted, dishes), type});
    }
    return errors;
}

Errors ValidateAmounts(const BoardConfig& board) {
    const int blocks = board.BlocksCount(), randomBlocks = CountRandomBlocks(board);
    const int randomNeeded = static_cast<int>(board.LevelBlocks.size()) * BlocksForADish;
    if (blocks == 0) return {{"Board has no blocks", {}}};
    if (randomBlocks > 0 && randomBlocks < randomNeeded)
        return {{fmt::format("must be at least {}", randomNeeded), BlockType::BlockRandom}};
    if (board.Trays && !board.Trays->empty()) return {};
    if (board.TrayMaxSize < board.TrayMinSize) return {{"Maximum tray size must not be below the minimum", {}}};
    if (const int plates = blocks / BlocksForADish; plates < board.TrayMinSize)
        return {{fmt::format("Needed {} plates for the smallest tray, got {}", board.TrayMinSize, plates), {}}};
    return {};
}

/// Deals the board, and clears everything away that can go: then every place where blocks appear must be open.
Errors ValidateExit(const BoardConfig& config) {
    std::optional<BoardModel> board;
    try {
        board.emplace(config);
    } catch (const std::exception& error) { return {{error.what(), {}}}; }
    const auto isInTopRow = [top = board->Height() - 1](GridPoint cell) { return cell.y == top; };
    if (std::ranges::none_of(config.Layout, isInTopRow))
        return {{"The top row is the way out, and it is all wall", {}}};
    std::vector<GridPoint> places;
    for (const CellConfig& block : config.Blocks) places.push_back(block.Position);
    board->ForEachMechanic([&](const MechanicModel& mechanic) {
        if (!mechanic.IsTunnel())
            board->RemoveMechanic(mechanic.position);
        else if (mechanic.HidesBlocks())
            places.push_back(InFrontOf(mechanic.position, mechanic.type));
    });
    for (const CellConfig& block : config.Blocks) board->SetBlock(block.Position, BlockType::None);
    board->UpdateLockedMap();
    for (const GridPoint cell : places) {
        if (!board->Contains(cell) || !board->IsReached(cell))
            return {{fmt::format("Block at ({}:{}) has no way to the exit", cell.x, cell.y), {}}};
    }
    return {};
}

/// Takes whatever can be taken, as if the hand had no end. What then still holds blocks back is never opened: a lock
/// without its key, a box or ice with too few neighbours.
Errors ValidateObstacles(const BoardConfig& config) {
    if (config.Mechanics.empty()) return {};
    BoardModel board(config);
    for (bool hasTaken = true; std::exchange(hasTaken, false);) {
        board.ForEachCell([&](GridPoint cell) {
            if (!board.HasBlock(cell) || board.IsLocked(cell)) return;
            CollectBlocks(board, cell);
            hasTaken = true;
        });
    }
    if (!board.HasBlocks() && !board.HasHiddenBlocks()) return {};
    std::vector<GridPoint> left;
    board.ForEachMechanic([&](const MechanicModel& mechanic) {
        if (!mechanic.IsTunnel() || mechanic.HidesBlocks()) left.push_back(mechanic.position);
    });
    if (left.empty()) return {};
    const auto [x, y] = *std::ranges::min_element(left, {}, [&](GridPoint cell) {  // the others may only wait for it
        const MechanicModel& mechanic = board.MechanicAt(cell);
        return std::tuple(mechanic.IsTunnel(), mechanic.Is(MechanicType::Key), !board.IsReached(cell));
    });
    return {{fmt::format("Mechanic at ({}:{}) stays for ever", x, y), {}}};
}

/// A key only goes away together with a lock of its metal.
Errors ValidateKeys(const BoardConfig& board) {
    for (const MechanicConfig& key : board.Mechanics) {
        const auto isItsLock = [&key](const MechanicConfig& mechanic) {
            return mechanic.Type == MechanicType::Lock && mechanic.LockType == key.LockType;
        };
        if (key.Type == MechanicType::Key && std::ranges::none_of(board.Mechanics, isItsLock))
            return {{fmt::format("Key at ({}:{}) without lock", key.Position.x, key.Position.y), {}}};
    }
    return {};
}

}  // namespace

std::vector<LevelValidationError> LevelValidator::Validate(const BoardConfig& board) {
    for (const auto check :
         {ValidateAllBlocksTypesAreX3, ValidateTotalBlocksOnBoard, ValidateBlocksPositions, ValidateBoxes,
          ValidateRubber, ValidateMechanicsNotIntersectBlocks, ValidateTrays, ValidateAmounts, ValidateOtherColours,
          ValidateColoursOfPlates, ValidateExit, ValidateObstacles, ValidateKeys}) {
        if (Errors errors = check(board); !errors.empty()) return errors;
    }
    return {};
}

}  // namespace Game
