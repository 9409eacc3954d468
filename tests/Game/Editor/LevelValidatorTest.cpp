/*
 * Breaks a small good board in one way at a time and compares the findings of
 * LevelValidator::Validate with an expected text. A table pairs an edit with that text, and
 * FindingsOf flattens the result into one string, so wording, order and number of findings all
 * count. An empty text means that the board is accepted, which the last test expects of the boards
 * stored under levels/boards/.
 */
#include "Game/Editor/LevelValidator.h"

#include "../Board/Boards.h"
#include "Engine/Assets/Assets.h"

using namespace Game;

namespace {

// A finding with a block type gets the name of that type in front: Block0 and the message "must be
// a multiple of 3" would give "Block0 must be a multiple of 3".
std::string FindingsOf(const BoardConfig& board) {
    std::string text;
    for (const auto& [message, type] : LevelValidator::Validate(board))
        text += (text.empty() ? "" : "; ") + (type ? NameOf(*type) + " " : "") + message;
    return text;
}

// The first string is the row with the highest y, so the 0 blocks lie at y = 2, the 1 blocks at y
// = 1, and the row y = 0 is free for mechanics. Six blocks make two plates.
BoardConfig GoodBoard() { return Read({"000", "111", "..."}, {}); }

void AddRandomBlocks(BoardConfig& board, int size) {
    board.Mechanics = {{.Type = MechanicType::TunnelUp, .Position = {0, 0}, .Size = size}};
}

/// Locks the exit for all but three blocks. Keys are used only after a block has left.
void CloseExit(BoardConfig& board, LockMechanicType lock, LockMechanicType key) {
    // The wall row leaves (4, 2) as the one way up, so the lock at (4, 3) holds back the 0 and 1
    // blocks, while the 2 blocks already stand in the top row.
    board = Read({"222..", "####.", "0001.", "###11"}, {});
    board.Mechanics = {{.Type = MechanicType::Lock, .Position = {4, 3}, .LockType = lock},
                       {.Type = MechanicType::Key, .Position = {3, 3}, .LockType = key}};
}

struct Mistake {
    void (*make)(BoardConfig&);
    const char* finding;
};

TEST(LevelValidatorTest, ReportsWhatToFixFirst) {
    const Mistake mistakes[] = {
        {[](BoardConfig&) {}, ""},
        {[](BoardConfig& board) {
             // One block is added and one removed, so the total stays at six and just the counts
             // per colour are wrong.
             board.Blocks.push_back({BlockType::Block0, {0, 0}});
             board.Blocks.erase(board.Blocks.begin());
             board.Blocks[0].Type = BlockType::Block0;
         },
         "Block0 must be a multiple of 3; Block1 must be a multiple of 3"},
        {[](BoardConfig& board) { AddRandomBlocks(board, 2); }, "BlockRandom must be a multiple of 3"},
        {[](BoardConfig& board) {
             // Five blocks cannot split into threes, yet the finding for the total is expected
             // alone, without one per colour.
             board.LevelBlocks = {BlockType::Block0};
             board.Blocks.pop_back();
             board.Blocks.back().Type = BlockType::Block0;
             board.Blocks[0].Type = BlockType::Block1;
         },
         "Total blocks on board must be a multiple of 3"},
        {[](BoardConfig& board) { std::erase(board.Layout, GridPoint{1, 2}); },
         "Block0 at position (1:2) is not on the board"},
        {[](BoardConfig& board) { board.Mechanics = {Mechanic(MechanicType::Box, {2, 0})}; },
         "Box at (2:0) without block"},
        {[](BoardConfig& board) { board.Mechanics = {Mechanic(MechanicType::Rubber, {1, 0})}; },
         "Rubber at (1:0) without block"},
        {[](BoardConfig& board) {
             // Ice may cover a block, but a key may not share its cell. This key has no lock
             // either, yet the overlap is expected alone.
             board.Mechanics = {Mechanic(MechanicType::Ice, {1, 1}), Mechanic(MechanicType::Key, {1, 2})};
         },
         "Block at (1:2) intersects with mechanic"},
        {[](BoardConfig& board) { board.Trays = {Tray({0, 1, 1}), Tray({1000})}; },
         "Needed 2 plates, got 3; Needed 0 random plates, got 1"},

        {[](BoardConfig& board) { board = BoardConfig(10, 13); }, "Board has no blocks"},
        {[](BoardConfig& board) { AddRandomBlocks(board, 9); }, "BlockRandom must be at least 30"},
        {[](BoardConfig& board) {
             board.LevelBlocks = {BlockType::Block5};  // the other colours have been removed from the level
             board.Blocks.front().Type = board.Blocks.back().Type;
         },
         "Block0 must be a multiple of 3; Block1 must be a multiple of 3"},
        {[](BoardConfig& board) { board.Trays = {Tray({0, 4})}; }, "Block4 has 1 plates, but makes 0 dishes"},
        {[](BoardConfig& board) { board.Trays = {Tray({0, 0})}; }, "Block0 has 2 plates, but makes 1 dishes"},
        {[](BoardConfig& board) {
             // Six random blocks for two colours make two dishes, one of them of Block4, so its
             // two plates are one too many. The two plates of 1000 count as random and fit.
             AddRandomBlocks(board, 6);
             board.LevelBlocks = {BlockType::Block4, BlockType::Block5};
             board.Trays = {Tray({4, 4}), Tray({1000, 1000})};
         },
         "Block4 has 2 plates, but makes 1 dishes"},
        {[](BoardConfig& board) { board.TrayMaxSize = 1; }, "Maximum tray size must not be below the minimum"},
        {[](BoardConfig& board) { board.TrayMinSize = 3; }, "Needed 3 plates for the smallest tray, got 2"},
        {[](BoardConfig& board) { board.Blocks[1].Position = {0, 1}; }, "There are two blocks at (0, 1)"},
        {[](BoardConfig& board) { board = Read({"###", "000", "111"}, {}); },
         "The top row is the exit, but has only walls"},
        {[](BoardConfig& board) { board = Read({"000.", "11#.", "##1#"}, {}); },
         "Block at (2:0) has no way to the exit"},
        {[](BoardConfig& board) { CloseExit(board, LockMechanicType::Gold, LockMechanicType::Gold); }, ""},
        {[](BoardConfig& board) { CloseExit(board, LockMechanicType::Gold, LockMechanicType::Bronze); },
         "Mechanic at (4:3) can never be removed"},
        {[](BoardConfig& board) {
             // The ice at (0, 0) has a wall on its right, so (0, 1) is its single neighbour with a
             // block.
             board = Read({"0.1", "0#1", "0#1"}, {});
             board.Mechanics = {Mechanic(MechanicType::Ice, {0, 0})};  // breaks only after two neighbours have left
         },
         "Mechanic at (0:0) can never be removed"},
        {[](BoardConfig& board) { board.Mechanics = {Mechanic(MechanicType::Key, {2, 0})}; },
         "Key at (2:0) without lock"},
    };
    for (const Mistake& mistake : mistakes) {
        // A fresh board for each entry keeps one edit from reaching the next.
        BoardConfig board = GoodBoard();
        mistake.make(board);
        EXPECT_EQ(FindingsOf(board), mistake.finding);
    }
}

TEST(LevelValidatorTest, AcceptsAllLevelsOfTheGame) {
    for (const Assets::Entry* entry : Current<Assets>().Under("levels/boards/"))
        EXPECT_EQ(FindingsOf(Current<Assets>().Load<BoardConfigAsset>(entry->address)->Board), "") << entry->address;
}

}  // namespace
