/*
 * Plays small boards written as rows of text, where the first row has the highest y and is the one
 * blocks leave through. Taps and tricks change the model at once, while the fake view only makes
 * time pass, so the tests check the model directly and use RunFor where the end of an animation
 * matters. Later tests cover continuing after a loss, undo and the other tricks, and bots with and
 * without a view. The last one lets a bot play the boards of the game's levels.
 */
#include <algorithm>
#include <ctime>

#include "Core/Basics/Random/Random.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Scene/Scene.h"
#include "Game/Board/Boards.h"
#include "Game/Play/Bot.h"
#include "Game/Play/FakeBoardView.h"
#include "Game/Play/Tricks.h"

using namespace Game;

namespace {

/// A board in play that has a view.
struct PlayWithView : Play {
    explicit PlayWithView(const BoardConfig& config, double duration = 0)
        : Play(config), view(std::make_shared<FakeBoardView>(duration)) {
        board->RegisterView(*view);
    }

    // Whether the trick was accepted is known at once. The time then runs for one animation even
    // after a refusal, so a second call does not meet the animation of the first.
    bool Use(TrickType type) {
        const bool isUsed = board->ApplyTrick(MakeTrick(type, board, [this] { return ++applied, Done(); }));
        RunFor(view->duration);
        return isUsed;
    }

    std::shared_ptr<FakeBoardView> view;
    // Counts the calls of the trick's callback, which shows that a refused trick never got that
    // far.
    int applied = 0;
};

// Keeps a single seed, so that two plays made from the same config have no choice of seed that
// could set them apart.
BoardConfig Load(const std::string& name) {
    BoardConfig board = Current<Assets>().Load<BoardConfigAsset>("levels/boards/" + name)->Board;
    board.Seeds.resize(1);
    return board;
}

// The list is a snapshot: a move can free or remove blocks, so callers ask again before each tap.
std::vector<GridPoint> FreeBlocks(const BoardModel& board) {
    std::vector<GridPoint> free;
    board.ForEachCell([&](GridPoint cell) {
        if (board.HasBlock(cell) && !board.IsLocked(cell)) free.push_back(cell);
    });
    return free;
}

constexpr const char* BoardsWithEverything[] = {"024-1", "030-1", "042-1", "049-1", "056-1", "060-3"};

// ---- Moves ---------------------------------------------------------------------------------------------------------

TEST(PlayTest, ModelChangesBeforeTheViewHasShownTheMove) {
    // RunFor is never called, so none of the 5-second animations can end. Six taps must still
    // complete both dishes and empty the hand, with only the board's stabilizing left open.
    PlayWithView play(Read({"0001112", "......."}, {Tray({0}), Tray({1}), Tray({2})}), 5);
    for (int x = 0; x < 6; ++x) EXPECT_TRUE(play.Tap(x, 1));
    EXPECT_EQ(play.merged, "01");
    EXPECT_EQ(play.Model().Trays.ActiveTrayNumber(), 3);
    EXPECT_FALSE(play.Model().Hand.HasBlocks() || play.board->IsStabilized());
}

TEST(PlayTest, EndIsReportedOnceWhenAllAnimationsHaveEnded) {
    struct {
        std::vector<std::string> rows;
        const char* result;
    } cases[] = {{{"000111"}, "won"}, {{"0123456"}, "lost"}};
    for (const auto& [rows, result] : cases) {
        // All taps happen at time 0, so their 1-second animations overlap. The result must be open
        // at 0.9 seconds and known at 1.9; six animations played one after another would take 6
        // seconds.
        PlayWithView play(Read(rows, {Tray({0}), Tray({1})}), 1);
        for (size_t x = 0; x < rows[0].size(); ++x) EXPECT_TRUE(play.Tap(static_cast<int>(x), 0));
        EXPECT_FALSE(play.board->IsActive());
        RunFor(0.9);
        EXPECT_EQ(play.result, "open");
        RunFor(1);
        EXPECT_EQ(play.result, result);
    }
}

TEST(PlayTest, ReleasedBoardDoesNotReportItsEnd) {
    PlayWithView play(Read({"000"}, {Tray({0})}), 0.2);
    for (int x = 0; x < 3; ++x) play.Tap(x, 0);
    // The blocks are all taken, but their animations still run. Releasing the board now must drop
    // the pending report without an error.
    play.board->Release();
    RunFor(1);
    EXPECT_EQ(play.result, "open");
    EXPECT_THAT(play.log.errors, testing::IsEmpty());
}

TEST(PlayTest, TapOnALockedBlockIsRefused) {
    PlayWithView play(Read({"0", "1", "."}, {Tray({0})}));
    // Block 1 at {0, 1} is shut in by block 0 above it, {0, 0} is empty and {0, 5} lies outside
    // the board. All three taps fail, but only the first is shown as a refusal. The `||` reaches
    // the later taps only while the earlier ones return false.
    EXPECT_FALSE(play.Tap(0, 1) || play.Tap(0, 0) || play.Tap(0, 5));
    EXPECT_THAT(play.view->refused, ElementsAre(GridPoint{0, 1}));
    EXPECT_FALSE(play.board->HasBoardHistory());
}

TEST(PlayTest, BlocksLeaveByTheShortestPathToTheExit) {
    struct {
        std::vector<std::string> rows;
        GridPoint cell;
        std::vector<GridPoint> path;
    } cases[] = {
        {{"0.0", "..."}, {0, 1}, {{0, 1}}},
        {{"...", "0.."}, {0, 0}, {{0, 0}, {0, 1}}},
        {{".0..0", "0...."}, {0, 0}, {{0, 0}, {1, 0}, {2, 0}, {2, 1}}},
        {{"0.000", ".....", "....0"}, {4, 0}, {{4, 0}, {4, 1}, {3, 1}, {2, 1}, {1, 1}, {1, 2}}},
    };
    // A path holds the block's own cell first and ends in the top row. In the last case the only
    // gap in that row is at x = 1, so the block goes up to y = 1, left from x = 4 to x = 1, and
    // then out at {1, 2}.
    for (const auto& [rows, cell, path] : cases) {
        PlayWithView play(Read(rows, {Tray({1})}));
        play.Tap(cell.x, cell.y);
        EXPECT_EQ(std::get<BlockTaken>(play.view->shown.front()).Path, path);
    }
}

/// The worst case: blocks fill the exit, and the large floor in front of them could be searched once for each.
TEST(PlayTest, TapOnTheLargestBoardIsFast) {
    constexpr int Size = BoardConfig::MaxCells;
    BoardConfig config(Size, Size);
    // Fills the top row except x = 0, so the tapped block at the bottom has to find the one gap in
    // the corner across an otherwise empty floor.
    for (int x = 1; x < Size; ++x) config.Blocks.push_back({BlockType::Block0, {x, Size - 1}});
    config.Blocks.push_back({BlockType::Block0, {Size / 2, 0}});
    config.Trays = {{Tray({0})}};
    PlayWithView play(config);
    // Processor time is measured rather than elapsed time, so waiting for other programs does not
    // count against the limit.
    const std::clock_t start = std::clock();
    EXPECT_TRUE(play.Tap(Size / 2, 0));
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC / 2);
}

TEST(PlayTest, RubberBandFollowsTheBlockThatCanLeave) {
    BoardConfig config = Read({"#0#1", "#2#.", "#3#."}, {Tray({4})});
    // The three cells share one main cell and so form one band. A tap on its deepest block, which
    // has no way out by itself, takes the whole band, front block first. Each path therefore leads
    // through cells that the blocks before it have just left.
    for (int y = 0; y < 3; ++y)
        config.Mechanics.push_back({.Type = MechanicType::Rubber, .Position = {1, y}, .MainCellPosition = {1, 0}});
    PlayWithView play(config);
    EXPECT_TRUE(play.Tap(1, 0));
    EXPECT_EQ(play.Model().Hand.Row(), (std::vector{BlockType::Block0, BlockType::Block2, BlockType::Block3}));
    std::vector<std::vector<GridPoint>> paths;
    for (const BoardChange& change : play.view->shown) {
        if (const auto* taken = std::get_if<BlockTaken>(&change)) paths.push_back(taken->Path);
    }
    EXPECT_THAT(paths, ElementsAre(ElementsAre(GridPoint{1, 2}), ElementsAre(GridPoint{1, 1}, GridPoint{1, 2}),
                                   ElementsAre(GridPoint{1, 0}, GridPoint{1, 1}, GridPoint{1, 2})));
}

/// The view receives all changes of blocks, dishes and mechanics, but must not influence the board.
TEST(PlayTest, BoardIsTheSameWithAndWithoutAView) {
    for (const char* name : BoardsWithEverything) {
        const BoardConfig config = Load(name);
        Play bare(config);
        PlayWithView seen(config);
        while (bare.board->IsActive() && !FreeBlocks(bare.Model()).empty()) {
            // The cell is drawn once, from the bare board, and tapped on both. Separate draws
            // would make the two games differ for reasons unrelated to the view.
            const auto [x, y] = Core::Random(FreeBlocks(bare.Model()));
            EXPECT_TRUE(bare.Tap(x, y) && seen.Tap(x, y));
            ASSERT_EQ(StateOf(bare.Model()), StateOf(seen.Model())) << name;
        }
        EXPECT_EQ(bare.result + bare.merged, seen.result + seen.merged) << name;
    }
}

// ---- Continuing after a loss ---------------------------------------------------------------------------------------

TEST(PlayTest, ContinuingMovesThreeBlocksToTheShelf) {
    PlayWithView play(Read({"0123456", "0007777"}, {Tray({8})}));
    for (int x = 0; x < 7; ++x) play.Tap(x, 1);
    EXPECT_EQ(play.result, "lost");
    EXPECT_FALSE(play.Tap(0, 0));
    // The last three of the seven blocks move to the shelf, newest first, which leaves 0 to 3 in
    // the hand. The old moves can no longer be undone.
    play.board->ContinueGame().Forget();
    EXPECT_EQ(
        play.Model().Hand.Dump(),
        "Hand: (Block0:1), (Block1:1), (Block2:1), (Block3:1); AdditionalHand: (Block6:1), (Block5:1), (Block4:1)");
    EXPECT_FALSE(play.board->HasBoardHistory());

    play.board->Player()->OnShelfClicked(1);
    EXPECT_EQ(
        play.Model().Hand.Dump(),
        "Hand: (Block0:1), (Block1:1), (Block2:1), (Block3:1), (Block5:1); AdditionalHand: (Block6:1), (Block4:1)");
    // Index 0 is used twice because the shelf closes up: the first call returns block 6 and the
    // second block 4. With the five already held, that makes seven.
    EXPECT_TRUE(play.board->PopBlockFromAdditionalHand(0) && play.board->PopBlockFromAdditionalHand(0));
    EXPECT_FALSE(play.board->IsActive());  // the hand is full again
}

TEST(PlayTest, ContinuingMakesTheDishesOfAnOverfilledHand) {
    BoardModel board(Read({"."}, {Tray({0})}));
    board.Hand.Capacity = 7;
    // Eight blocks are put straight into a hand for seven, and Settle leaves them alone although
    // three are of type 0. Continuing makes that dish first, so five blocks remain, and moving one
    // to the shelf is enough to have three free slots.
    for (const int type : {1, 0, 2, 0, 3, 0, 4, 5}) board.Hand.AddBlock(static_cast<BlockType>(type));
    EXPECT_TRUE(Settle(board).empty());
    EXPECT_EQ(FreeSpaceOnHand(board), Dishes{BlockType::Block0});
    EXPECT_EQ(board.Hand.Dump(), "Hand: (Block1:1), (Block2:1), (Block3:1), (Block4:1); AdditionalHand: (Block5:1)");
}

TEST(PlayTest, ContinuingEmptiesASmallHand) {
    BoardModel board(Read({"012345678"}, {Tray({0})}));
    board.Hand.Capacity = 2;
    CollectBlocks(board, {0, 0});
    CollectBlocks(board, {1, 0});
    FreeSpaceOnHand(board);
    // Three slots cannot be freed in a hand of two, so both blocks go to the shelf and the hand is
    // left empty.
    EXPECT_EQ(board.Hand.Shelf().size(), 2u);
    EXPECT_EQ(board.Hand.FreeSlots(), 2);
}

// ---- Tricks --------------------------------------------------------------------------------------------------------

TEST(TrickTest, UndoRevertsMovesOneByOne) {
    for (const char* name : BoardsWithEverything) {
        PlayWithView play(Load(name));
        // Keeps a filling hand from ending the game before the 25 moves are made.
        play.Model().Hand.Capacity = 100;
        Settle(play.Model());  // uses keys that can be reached from the start; otherwise the first move does so
        std::vector<std::string> states;
        for (int move = 0; move < 25 && !FreeBlocks(play.Model()).empty(); ++move) {
            states.push_back(StateOf(play.Model()));
            const auto [x, y] = Core::Random(FreeBlocks(play.Model()));
            play.Tap(x, y);
        }
        // Each state was saved before its move, so the last one saved is what the next undo must
        // restore. Once all are used up, a further undo is refused.
        for (; !states.empty(); states.pop_back()) {
            ASSERT_TRUE(play.Use(TrickType::Undo));
            ASSERT_EQ(StateOf(play.Model()), states.back()) << name;
        }
        EXPECT_FALSE(play.Use(TrickType::Undo));
    }
}

TEST(TrickTest, TricksAreRefusedWhileBlocksMoveAndClearTheHistory) {
    PlayWithView play(Read({"01234"}, {Tray({5})}), 1);
    EXPECT_FALSE(play.Use(TrickType::UpShelf));
    for (int x = 0; x < 5; ++x) play.Tap(x, 0);
    EXPECT_FALSE(play.Use(TrickType::UpShelf));
    EXPECT_EQ(play.applied, 0);
    RunFor(1);
    EXPECT_TRUE(play.Use(TrickType::UpShelf));
    EXPECT_EQ(play.applied, 1);
    EXPECT_EQ(play.Model().Hand.Dump(),
              "Hand: (Block0:1), (Block1:1); AdditionalHand: (Block4:1), (Block3:1), (Block2:1)");
    // Lets the trick's own animation end, so the refusal of the undo comes from the cleared
    // history and not from moving blocks.
    RunFor(1);
    EXPECT_FALSE(play.Use(TrickType::Undo));
}

TEST(TrickTest, ReshuffleChangesOnlyBlocksWithoutMechanics) {
    BoardConfig config = Read({"01234", "56789"}, {Tray({0})});
    config.Mechanics = {Mechanic(MechanicType::Ice, {0, 0}), Mechanic(MechanicType::Rubber, {4, 1})};
    config.Seeds = {{3, 0}};
    PlayWithView play(config);
    EXPECT_TRUE(play.Use(TrickType::Reshuffle));
    const BoardModel& board = play.Model();
    // Ice holds block 5 at {0, 0} and Rubber holds block 4 at {4, 1}. The others may trade places,
    // but the set of blocks must stay the same.
    EXPECT_EQ(board.BlockAt({0, 0}), BlockType::Block5);
    EXPECT_EQ(board.BlockAt({4, 1}), BlockType::Block4);
    EXPECT_THAT(board.GetAllBlocks(), testing::UnorderedElementsAreArray(BoardConfig::BaseBlocks()));
    EXPECT_NE(Draw(board), Draw(BoardModel(config)));
    // With four equal blocks no exchange could change the board, so the trick is refused.
    EXPECT_FALSE(PlayWithView(Read({"0000"}, {Tray({0})})).Use(TrickType::Reshuffle));
}

TEST(TrickTest, MagnetFillsTheNextPlateWithBlocksFromAnywhere) {
    BoardConfig config = Read({"0.1.2", "10#.0"}, {Tray({0}), Tray({1, 3})});
    config.Mechanics = {Mechanic(MechanicType::Box, {1, 0}), Mechanic(MechanicType::TunnelUp, {2, 0})};
    // The cell is drawn as `#`, so it has to be added to the layout before the tunnel can stand
    // there.
    config.Layout.push_back({2, 0});
    config.Mechanics[1].Size = 3;
    config.LevelBlocks = {BlockType::Block3};
    PlayWithView play(config);
    play.Tap(0, 1);  // now one block is in the hand, one is free, and one is in a box
    EXPECT_TRUE(play.Use(TrickType::Magnet));
    EXPECT_EQ(play.Model().Trays.ActiveTrayNumber(), 2);
    EXPECT_EQ(std::ranges::count(play.Model().GetAllBlocks(), BlockType::Block0), 0);
    EXPECT_FALSE(play.Use(TrickType::Magnet));  // there are only two blocks of colour 1
    EXPECT_THAT(play.log.errors, testing::IsEmpty());
}

// ---- Bots ----------------------------------------------------------------------------------------------------------

TEST(BotTest, DigsForTheCheapestDishThatIsOrdered) {
    struct {
        std::vector<std::string> rows;
        std::vector<TrayConfig> trays;
        GridPoint choice;
    } cases[] = {
        {{"...", "102"}, {Tray({0})}, {1, 0}},  // also in the lowest row
        {{"...", "102"}, {Tray({2}), Tray({0, 1})}, {2, 0}},
        {{"...", "#1#", "#0#"}, {Tray({0})}, {1, 1}},            // the block in front comes first
        {{"...", "#4#", "#3#", "#2#", "#0#"}, {Tray({0})}, {}},  // the block is too deep
    };
    for (const auto& [rows, trays, choice] : cases) {
        Play play(Read(rows, trays));
        EXPECT_EQ(BotBlockPicker(play.Model(), {}).SelectNextBlock(), choice) << rows[0] << rows[1];
    }
}

TEST(BotTest, PlaysUntilTheBoardIsWonOrLost) {
    struct {
        std::vector<std::string> rows;
        std::vector<TrayConfig> trays;
        int handSize;
        bool isWon;
    } cases[] = {
        {{"...", "000"}, {Tray({0})}, 7, true},
        {{"...", "000"}, {Tray({0})}, 3, true},   // the last slot of the hand is enough
        {{"...", "#1#"}, {Tray({0})}, 7, false},  // the remaining colour is not ordered
        {{"...", "#0#", "#1#", "#0#", "#0#"}, {Tray({0})}, 2, false},
    };
    for (const auto& [rows, trays, handSize, isWon] : cases) {
        BoardConfig board = Read(rows, trays);
        board.HandSize = handSize;
        EXPECT_EQ(BotPlayerNoVisual({}).Play(BoardModel(board)), isWon) << rows[1];
    }
}

TEST(BotTest, TapsOncePerTurnOnABoardWithAView) {
    PlayWithView play(Read({"000", "..."}, {Tray({0})}));
    auto& object = Current<Scene>().Create("BotPlayer");
    auto& bot = object.Add<BotPlayer>();
    bot.Initialize(*play.board, {.TurnPeriod = 1});
    play.board->SetPlayer(std::static_pointer_cast<BotPlayer>(bot.shared_from_this()));
    play.board->SetActive(true);
    // With one tap per second, two blocks are taken after 2.5 seconds, and the third, which wins,
    // falls into the next second.
    RunFor(2.5);
    EXPECT_EQ(play.Model().Hand.Count(), 2);
    RunFor(1);
    EXPECT_EQ(play.result, "won");
    EXPECT_THAT(play.log.others, testing::Contains(testing::StartsWith("[BotPlayer] Results Win:true (")));
    play.board->Release();
    EXPECT_TRUE(object.IsDestroyed());
}

// ---- The game's levels ---------------------------------------------------------------------------------------------

TEST(BotTest, PlaysEveryBoardOfTheGameWithAllItsSeeds) {
    const LogLines log;
    int won = 0, played = 0;
    for (const Assets::Entry* entry : Current<Assets>().Under("levels/boards/")) {
        const BoardConfig board = Current<Assets>().Load<BoardConfigAsset>(entry->address)->Board;
        EXPECT_EQ(board.LayoutSize, (GridPoint{10, 13})) << entry->address;
        // Compares texts, so whatever ToText writes must survive being read back by Parse.
        EXPECT_EQ(BoardConfig::Parse(board.ToText()).ToText(), board.ToText());
        for (const SeedData& seed : board.Seeds) {
            // Each seed gets a new model, because a played one is used up. A win adds 1 to the
            // sum.
            won += BotPlayerNoVisual({}).Play(BoardModel(board, seed.Seed));
            ++played;
        }
    }
    EXPECT_GE(played, 74);
    // The division rounds down: with 74 games played, at least 25 must be won.
    EXPECT_GT(won, played / 3);
}

}  // namespace
