/*
 * Decides whether a board can be dealt and won, by running a fixed sequence of checks and
 * returning the errors of the first one that finds any. The early checks count blocks and compare
 * positions in the `BoardConfig`, and the later ones build a `BoardModel` to test paths and play
 * the board through. The order matters, because later checks rely on what earlier ones have
 * established, such as counts that divide evenly. The checks share no state and leave the given
 * board unchanged.
 */
#include "Game/Editor/LevelValidator.h"

#include <fmt/format.h>

#include <algorithm>
#include <tuple>

#include "Core/Basics/Collections/Collections.h"
#include "Game/Board/BoardModel.h"
#include "Game/Board/BoardRules.h"

namespace Game {

namespace {

using Errors = std::vector<LevelValidationError>;

// Blocks held by mechanics count as random too, so 4 random blocks on the board and a mechanic
// with 5 make 9. The other checks must use this sum and not count `board.Blocks` alone.
int CountRandomBlocks(const BoardConfig& board) {
    auto count = std::ranges::count(board.Blocks, BlockType::BlockRandom, &CellConfig::Type);
    for (const MechanicConfig& mechanic : board.Mechanics) count += mechanic.BlocksCount();
    return static_cast<int>(count);
}

// ---- Rules for dealing ---------------------------------------------------------------------------------------------

Errors ValidateAllBlocksTypesAreX3(const BoardConfig& board) {
    Errors errors;
    // Errors are collected for all types here, so a designer sees every colour of `LevelBlocks`
    // with a wrong count at once.
    const auto check = [&](BlockType type, int64_t count) {
        if (count % BlocksForADish != 0) errors.push_back({"must be a multiple of 3", type});
    };
    for (const BlockType type : board.LevelBlocks)
        check(type, std::ranges::count(board.Blocks, type, &CellConfig::Type));
    check(BlockType::BlockRandom, CountRandomBlocks(board));
    return errors;
}

// Still needed after the check by type, which skips colours that are not in `LevelBlocks`: a
// single block of such a colour passes there, but spoils the total here.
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

// Reports the first mechanic of the given type whose cell has no block. The type and name are
// parameters, so `Validate` can't list this function itself and uses the two wrappers below.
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
            // These three types may share a cell with a block. Boxes and rubber even require one,
            // as checked before, while ice is accepted with or without. A new type of mechanic
            // that covers a block must be added here, or its boards are rejected.
            const bool holdsBlock = mechanic.Type == MechanicType::Box || mechanic.Type == MechanicType::Rubber ||
                                    mechanic.Type == MechanicType::Ice;
            return !holdsBlock && mechanic.Position == cell;
        };
        if (std::ranges::any_of(board.Mechanics, isInTheWay))
            return {{fmt::format("Block at ({}:{}) intersects with mechanic", cell.x, cell.y), {}}};
    }
    return {};
}

/// Trays that designers define must have exactly one plate for each dish.
Errors ValidateTrays(const BoardConfig& board) {
    // Without defined trays there is nothing to compare; `ValidateAmounts` then checks the limits
    // for the tray size instead.
    if (!board.Trays || board.Trays->empty()) return {};
    int plates = 0, randomPlates = 0;
    for (const TrayConfig& tray : *board.Trays) {
        for (const BlockType plate : tray.Plates) ++(plate == BlockType::BlockRandom ? randomPlates : plates);
    }
    const int randomBlocks = CountRandomBlocks(board);
    // Both divisions are exact, since earlier checks made the total and the random count multiples
    // of `BlocksForADish`. With 12 blocks, 3 of them random, and 3 blocks to a dish, the trays
    // need 3 coloured plates and 1 random plate.
    const int needed = (board.BlocksCount() - randomBlocks) / BlocksForADish;
    const int randomNeeded = randomBlocks / BlocksForADish;
    Errors errors;
    if (plates != needed) errors.push_back({fmt::format("Needed {} plates, got {}", needed, plates), {}});
    if (randomPlates != randomNeeded)
        errors.push_back({fmt::format("Needed {} random plates, got {}", randomNeeded, randomPlates), {}});
    return errors;
}

// ---- Other errors that prevent a board from being played or won ----------------------------------------------------

/// Checks all colours, since the board may have blocks of colours that are no longer in `LevelBlocks`.
Errors ValidateOtherColours(const BoardConfig& board) {
    Errors errors;
    // Colours in `LevelBlocks` have already passed the first check, so errors here concern the
    // others. One block of one such colour and two of another pass the check of the total, but are
    // caught here.
    for (const BlockType type : BoardConfig::BaseBlocks()) {
        if (std::ranges::count(board.Blocks, type, &CellConfig::Type) % BlocksForADish != 0)
            errors.push_back({"must be a multiple of 3", type});
    }
    return errors;
}

/// Checks that the blocks of each colour make enough dishes for its plates. A tray could not be served otherwise.
Errors ValidateColoursOfPlates(const BoardConfig& board) {
    std::vector<BlockType> plates;
    for (const TrayConfig& tray : board.Trays.value_or(std::vector<TrayConfig>()))
        plates.insert(plates.end(), tray.Plates.begin(), tray.Plates.end());
    Errors errors;
    for (const BlockType type : BoardConfig::BaseBlocks()) {
        auto blocks = std::ranges::count(board.Blocks, type, &CellConfig::Type);
        // The order of the divisions rounds down to whole dishes for each colour. With 12 random
        // blocks, 3 colours and 3 blocks to a dish, that is 4 dishes, then 1 for each colour,
        // which adds 3 blocks. The division can't be by zero, because `LevelBlocks` contains at
        // least `type`.
        if (Contains(board.LevelBlocks, type))  // every deal has at least this number
            blocks += CountRandomBlocks(board) / BlocksForADish / std::ssize(board.LevelBlocks) * BlocksForADish;
        const auto dishes = blocks / BlocksForADish, needed = std::ranges::count(plates, type);
        if (needed > dishes)
            errors.push_back({fmt::format("has {} plates, but makes {} dishes", needed, dishes), type});
    }
    return errors;
}

Errors ValidateAmounts(const BoardConfig& board) {
    const int blocks = board.BlocksCount(), randomBlocks = CountRandomBlocks(board);
    // Random blocks must suffice for one dish of every colour in `LevelBlocks`: with 4 colours and
    // 3 blocks to a dish, at least 12. Having none at all is also fine.
    const int randomNeeded = static_cast<int>(board.LevelBlocks.size()) * BlocksForADish;
    if (blocks == 0) return {{"Board has no blocks", {}}};
    if (randomBlocks > 0 && randomBlocks < randomNeeded)
        return {{fmt::format("must be at least {}", randomNeeded), BlockType::BlockRandom}};
    // The limits for the tray size don't matter when the designer has defined the trays, which
    // `ValidateTrays` has already compared with the blocks.
    if (board.Trays && !board.Trays->empty()) return {};
    if (board.TrayMaxSize < board.TrayMinSize) return {{"Maximum tray size must not be below the minimum", {}}};
    if (const int plates = blocks / BlocksForADish; plates < board.TrayMinSize)
        return {{fmt::format("Needed {} plates for the smallest tray, got {}", board.TrayMinSize, plates), {}}};
    return {};
}

/// Checks that every cell where blocks appear is connected to the exit once all blocks, and all mechanics except
/// tunnels, are gone.
Errors ValidateExit(const BoardConfig& config) {
    // Optional, so that the model can be built inside the `try` and used after it. A board that
    // the model rejects is reported with the text of the exception.
    std::optional<BoardModel> board;
    try {
        board.emplace(config);
    } catch (const std::exception& error) { return {{error.what(), {}}}; }
    const auto isInTopRow = [top = board->Height() - 1](GridPoint cell) { return cell.y == top; };
    if (std::ranges::none_of(config.Layout, isInTopRow)) return {{"The top row is the exit, but has only walls", {}}};
    // Collects the cells before the board is cleared. A tunnel that holds blocks adds the cell in
    // front of it, where they will appear.
    std::vector<GridPoint> cells;
    for (const CellConfig& block : config.Blocks) cells.push_back(block.Position);
    board->ForEachMechanic([&](const MechanicModel& mechanic) {
        if (!mechanic.IsTunnel())
            board->RemoveMechanic(mechanic.Position);
        else if (mechanic.HidesBlocks())
            cells.push_back(InFrontOf(mechanic.Position, mechanic.Type));
    });
    for (const CellConfig& block : config.Blocks) board->SetBlock(block.Position, BlockType::None);
    // Comes after all removals and before the queries below, so that they see the emptied board.
    board->UpdateLockedMap();
    for (const GridPoint cell : cells) {
        // `Contains` is tested first, since a tunnel may face a cell outside the board.
        if (!board->Contains(cell) || !board->IsReached(cell))
            return {{fmt::format("Block at ({}:{}) has no way to the exit", cell.x, cell.y), {}}};
    }
    return {};
}

/// Collects all blocks that can be collected, as if the hand were unlimited. A mechanic that still holds blocks back
/// can never be opened: a lock without its key, or a box or ice with too few neighbours.
Errors ValidateObstacles(const BoardConfig& config) {
    // Without mechanics, nothing can hold a block back for good, and `ValidateExit` has already
    // shown that the cells lead to the exit.
    if (config.Mechanics.empty()) return {};
    // Building the model may throw, which is not caught here. `ValidateExit` must run earlier, as
    // it reports such boards.
    BoardModel board(config);
    // Passes over the board repeat until one takes nothing, since a collected block may free cells
    // that the same pass has already visited. `std::exchange` clears the flag at the start of each
    // pass.
    for (bool hasTaken = true; std::exchange(hasTaken, false);) {
        board.ForEachCell([&](GridPoint cell) {
            if (!board.HasBlock(cell) || board.IsLocked(cell)) return;
            CollectBlocks(board, cell);
            hasTaken = true;
        });
    }
    // Leftover mechanics are no error once all blocks are gone.
    if (!board.HasBlocks() && !board.HasHiddenBlocks()) return {};
    std::vector<GridPoint> remaining;
    board.ForEachMechanic([&](const MechanicModel& mechanic) {
        // An empty tunnel stays on the board but blocks nothing, so it is not a suspect.
        if (!mechanic.IsTunnel() || mechanic.HidesBlocks()) remaining.push_back(mechanic.Position);
    });
    if (remaining.empty()) return {};
    const auto [x, y] = *std::ranges::min_element(remaining, {}, [&](GridPoint cell) {  // others may depend on it
        const MechanicModel& mechanic = board.MechanicAt(cell);
        // False sorts before true, so the mechanic named is preferably neither a tunnel nor a key,
        // and one that can be reached. A reachable lock gives (false, false, false) and wins over
        // a box that can't be reached, with (false, false, true).
        return std::tuple(mechanic.IsTunnel(), mechanic.Is(MechanicType::Key), !board.IsReached(cell));
    });
    return {{fmt::format("Mechanic at ({}:{}) can never be removed", x, y), {}}};
}

/// Checks that every key has a lock of the same metal. A key is only removed together with such a lock.
Errors ValidateKeys(const BoardConfig& board) {
    // This isn't covered by `ValidateObstacles`, which accepts a key that is left over on a board
    // without blocks.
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
    // Keep the order when adding a check: the divisibility checks come before `ValidateTrays`, and
    // `ValidateExit` before `ValidateObstacles`. Each entry must have the same signature, as the
    // type of the list is deduced from them.
    for (const auto check :
         {ValidateAllBlocksTypesAreX3, ValidateTotalBlocksOnBoard, ValidateBlocksPositions, ValidateBoxes,
          ValidateRubber, ValidateMechanicsNotIntersectBlocks, ValidateTrays, ValidateAmounts, ValidateOtherColours,
          ValidateColoursOfPlates, ValidateExit, ValidateObstacles, ValidateKeys}) {
        if (Errors errors = check(board); !errors.empty()) return errors;
    }
    return {};
}

}  // namespace Game
