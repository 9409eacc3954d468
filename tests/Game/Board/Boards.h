#pragma once

#include <string>
#include <vector>

#include "Game/Play/BoardController.h"
#include "Support.h"

namespace Game {

/// Draws a board as text, beginning with the top row. A digit is the colour of a block, '#' a wall, '.' free floor and
/// 'o' a mechanic.
inline std::vector<std::string> Draw(const BoardModel& board) {
    std::vector<std::string> rows;
    for (int y = board.Height() - 1; y >= 0; --y) {
        std::string& row = rows.emplace_back();
        for (int x = 0; x < board.Width(); ++x) {
            const GridPoint cell{x, y};
            row += board.IsWall(cell)       ? '#'
                   : board.MechanicAt(cell) ? 'o'
                   : board.HasBlock(cell)   ? static_cast<char>('0' + static_cast<int>(board.BlockAt(cell)))
                                            : '.';
        }
    }
    return rows;
}

inline std::vector<int> ColoursOf(const TrayModel& tray) {
    std::vector<int> colours;
    for (const PlateModel& plate : tray.Plates()) colours.push_back(static_cast<int>(plate.Type));
    return colours;
}

/// Creates a board from a text in the format of `Draw`, but without mechanics. Its trays follow in the given order.
inline BoardConfig Read(const std::vector<std::string>& rows, std::vector<TrayConfig> trays) {
    const int height = static_cast<int>(rows.size()), width = static_cast<int>(rows[0].size());
    BoardConfig board(width, height);
    board.Layout.clear();
    for (int x = 0; x < width; ++x) {
        for (int y = 0; y < height; ++y) {
            const char sign = rows[static_cast<size_t>(height - 1 - y)][static_cast<size_t>(x)];
            if (sign != '#') board.Layout.push_back({x, y});
            if (sign >= '0' && sign <= '9') board.Blocks.push_back({static_cast<BlockType>(sign - '0'), {x, y}});
        }
    }
    board.Trays = std::move(trays);
    return board;
}

/// Creates a board full of blocks, with three of each colour next to each other. The last one or two cells of the top
/// row stay empty if the number of cells is not a multiple of three.
inline BoardConfig FullBoard(int width, int height) {
    BoardConfig board(width, height);
    for (int number = 0; number < width * height / 3 * 3; ++number)
        board.Blocks.push_back({static_cast<BlockType>(number / 3 % ColourCount), {number % width, number / width}});
    board.TrayMinSize = 1;
    return board;
}

inline TrayConfig Tray(std::initializer_list<int> colours) {
    TrayConfig tray;
    for (const int colour : colours) tray.Plates.push_back(static_cast<BlockType>(colour));
    return tray;
}

inline MechanicConfig Mechanic(MechanicType type, GridPoint cell) {
    return {.Type = type, .Position = cell, .MainCellPosition = cell};
}

/// Describes the complete state of a board, for comparisons.
inline std::string StateOf(const BoardModel& board) {
    std::string state = board.Hand.Dump() + "; trays:";
    if (const auto& tray = board.Trays.ActiveTray()) {
        for (const PlateModel& plate : tray->Plates()) state += (plate.IsEmpty ? " " : " +") + NameOf(plate.Type);
    }
    state += " and " + std::to_string(board.Trays.Waiting().size()) + " more";
    board.ForEachMechanic([&](const MechanicModel& mechanic) {
        state += " " + std::to_string(static_cast<int>(mechanic.Type)) + "/" + std::to_string(mechanic.Durability) +
                 NameOf(mechanic.Hidden);
        for (const BlockType block : mechanic.Blocks) state += NameOf(block);
    });
    board.ForEachCell([&](GridPoint cell) { state += board.IsLocked(cell) ? "_" : "-"; });
    for (const std::string& row : Draw(board)) state += "\n" + row;
    return state;
}

/// Starts a board, and records its result and its merges.
struct Play {
    explicit Play(const BoardConfig& config) : board(std::make_shared<BoardController>(config, 0)) {
        end = board->OnGameFinished.Listen(
            [this](int, bool isWon) { result = result == "open" ? isWon ? "won" : "lost" : "reported twice"; });
        merges =
            board->OnBlockMerged.Listen([this](BlockType type) { merged += std::to_string(static_cast<int>(type)); });
        board->SetActive(true);
    }
    bool Tap(int x, int y) { return board->TryCollectBlock({x, y}); }

    BoardModel& Model() const { return board->Model(); }

    const LogLines log;
    std::shared_ptr<BoardController> board;
    std::string result = "open", merged;
    Handle end, merges;
};

}  // namespace Game
