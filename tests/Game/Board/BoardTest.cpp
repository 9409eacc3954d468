#include "Boards.h"

using namespace Game;

namespace {

// ---- The JSON of a board -------------------------------------------------------------------------------------------

TEST(BoardConfigTest, JsonFormatNeverChanges) {
    BoardConfig board(1, 2);
    board.LevelID = "t1";
    board.Blocks = {{BlockType::BlockRandom, {0, 1}}};
    board.Mechanics = {Mechanic(MechanicType::Ice, {0, 1})};
    board.Decors = {{DecorType::Decor01, {1.23456f, 2, -0.5f}, 1}};
    board.LevelBlocks = {BlockType::Block0};
    board.Seeds = {{42, 0.1f}};
    const std::string text = board.ToText();
    EXPECT_EQ(
        text,
        R"({"groupID":null,"levelID":"t1","Version":1,"Layout":[{"X":0,"Y":0},{"X":0,"Y":1}],"Blocks":[{"CellType":1000,"Position":{"X":0,"Y":1}}],"Trays":null,"Mechanics":[{"$type":"Game.Core.Configs.IceMechanicConfig, Game","Durability":2,"MechanicType":12,"Position":{"X":0,"Y":1}}],"Decors":[{"DecorType":0,"Position":"1.235;2;-0.5","Scale":1.0}],"LayoutSize":{"X":1,"Y":2},"HandSize":7,"TrayMinSize":2,"TrayMaxSize":4,"LevelBlocks":[0],"Seeds":[{"Seed":42,"Winrate":0.1}]})");
    EXPECT_EQ(text.size(), 466u);
    EXPECT_EQ(BoardConfig::Parse(text).ToText(), text);
}

TEST(BoardConfigTest, MissingMembersHaveDefaultsAndInvalidOnesAreRejected) {
    const BoardConfig board = BoardConfig::Parse(
        R"({"LayoutSize": {"X": 3, "Y": 4}, "Mechanics": [{"$type": "Game.Core.Configs.LockMechanicConfig, Game", "Size": 3, "MechanicType": 5}]})");
    EXPECT_EQ(board.LevelBlocks.size(), 10u);
    EXPECT_TRUE(board.Layout.empty());
    EXPECT_EQ(board.Mechanics[0].LockType, LockMechanicType::Gold);
    EXPECT_TRUE(BoardConfig::Parse(R"({"LevelBlocks": []})").LevelBlocks.empty());
    EXPECT_THROW(BoardConfig::Parse(
                     R"({"Mechanics": [{"MechanicType": 5, "$type": "Game.Core.Configs.LockMechanicConfig, Game"}]})"),
                 JsonException);
    EXPECT_THROW(BoardConfig::Parse(R"({"LayoutSize": {"X": 2147483647, "Y": 4}})"), JsonException);
    EXPECT_THROW(
        BoardConfig::Parse(
            R"({"Mechanics": [{"$type": "Game.Core.Configs.TunnelMechanicConfig, Game", "Size": 2147483647, "MechanicType": 0}]})"),
        JsonException);
}

TEST(BoardConfigTest, GrowingRemovesTheWallsOfTheOldEdge) {
    BoardConfig board(10, 13);
    board.ResizeLayout(11, 13);
    EXPECT_EQ(board.Layout.size(), 130u + 26 + 11);
    board.Blocks = {{BlockType::Block0, {10, 0}}, {BlockType::Block0, {9, 0}}};
    board.ResizeLayout(10, 13);
    EXPECT_EQ(board.Blocks.size(), 1u);
}

// ---- Dealing -------------------------------------------------------------------------------------------------------

BoardConfig SeededBoard() {
    BoardConfig board(3, 4);
    for (const GridPoint cell : board.Layout) board.Blocks.push_back({BlockType::BlockRandom, cell});
    board.LevelBlocks = {BlockType::Block0, BlockType::Block1, BlockType::Block2};
    board.Seeds = {{42, 0}};
    return board;
}

TEST(BoardModelTest, SeedDeterminesTheBoardAndItsTrays) {
    const BoardModel board(SeededBoard());
    EXPECT_THAT(Draw(board), ElementsAre("220", "120", "122", "201"));
    EXPECT_THAT(ColoursOf(*board.Trays.ActiveTray()), ElementsAre(2, 0, 2, 1));
    EXPECT_TRUE(board.Trays.Waiting().empty());
}

/// Win rates are stored with seeds. So if the first deal of a seed can be won, it must never change.
TEST(BoardModelTest, RandomPlatesAreDealtSoThatTheBoardCanBeWon) {
    BoardConfig config = SeededBoard();
    config.Trays = {Tray({1000, 1000}), Tray({1000, 1000})};
    const auto deal = [&](int32_t seed) {
        const BoardModel board(config, seed);
        std::vector<int> plates = ColoursOf(*board.Trays.ActiveTray());
        std::ranges::copy(ColoursOf(board.Trays.Waiting().at(0)), std::back_inserter(plates));
        std::vector<int> ordered, blocks;
        for (const int plate : plates) ordered.insert(ordered.end(), 3, plate);
        for (const BlockType block : board.GetAllBlocks()) blocks.push_back(static_cast<int>(block));
        EXPECT_THAT(blocks, testing::UnorderedElementsAreArray(ordered)) << seed;
        return plates;
    };
    for (int32_t seed = 0; seed < 50; ++seed) deal(seed);
    EXPECT_THAT(deal(0), ElementsAre(1, 0, 2, 2));
    EXPECT_THAT(deal(3), ElementsAre(2, 0, 0, 1));
    EXPECT_THAT(deal(12), ElementsAre(2, 0, 1, 2));
}

struct InvalidBoard {
    void (*invalidate)(BoardConfig&);
    const char* message;
};

TEST(BoardModelTest, RejectsInvalidBoardsWithAReason) {
    const InvalidBoard cases[] = {
        {[](BoardConfig& board) { board.Blocks.pop_back(); }, "Amount should be a multiple of 3 11"},
        {[](BoardConfig& board) { board.LevelBlocks = BoardConfig(0, 0).LevelBlocks; },
         "Amount should be greater than available blocks count"},
        {[](BoardConfig& board) { board.LevelBlocks.clear(); }, "Random blocks need colours to choose from"},
        {[](BoardConfig& board) { board.Blocks[0].Position = {3, 0}; }, "A block at (3, 0) is outside the board"},
        {[](BoardConfig& board) { board.Blocks[0].Position = {2, 3}; }, "There are two blocks at (2, 3)"},
        {[](BoardConfig& board) { board.Mechanics = {Mechanic(MechanicType::Ice, {0, 9})}; },
         "A mechanic at (0, 9) is outside the board"},
        {[](BoardConfig& board) {
             board.Blocks.clear();
             board.Mechanics = {Mechanic(MechanicType::Box, {0, 0})};
         },
         "The box at (0, 0) hides no block"},
        {[](BoardConfig& board) { board.TrayMinSize = -1; }, "A tray can't have -1 plates"},
        {[](BoardConfig& board) { board.TrayMaxSize = 1; }, "Tray sizes invalid. trayMinSize = 2 and trayMaxSize = 1."},
        {[](BoardConfig& board) { board.Blocks.clear(); }, "Tray minimum size is bigger then plates count."},
        {[](BoardConfig& board) { board.Trays = {{Tray({1001})}}; }, "Can't create tray for block type == None."},
        {[](BoardConfig& board) { board.Trays = {{Tray({})}}; }, "A tray can't have 0 plates"},
        {[](BoardConfig& board) { board.LevelBlocks[0] = BlockType::None; },
         "Random blocks can't have the colour None"},
        {[](BoardConfig& board) { board.LayoutSize = {3, 4000}; }, "A board can't be 3 x 4000 cells large"},
        {[](BoardConfig& board) { board.HandSize = 0; }, "A hand can't hold 0 blocks"},
        {[](BoardConfig& board) {
             board.Mechanics = {Mechanic(MechanicType::Box, {0, 0}), Mechanic(MechanicType::Ice, {0, 0})};
         },
         "There are two mechanics at (0, 0)"},
    };
    for (const auto& [invalidate, message] : cases) {
        BoardConfig board = SeededBoard();
        invalidate(board);
        EXPECT_THAT([&] { BoardModel model(board); }, testing::ThrowsMessage<std::invalid_argument>(message));
    }
}

TEST(TraysTest, GeneratedTraysContainAllPlates) {
    struct {
        int plates, min, max;
        std::vector<size_t> sizes;
    } cases[] = {{5, 2, 2, {1, 2, 2}}, {7, 3, 4, {3, 4}}, {3, 0, 0, {3}}, {2, 1, 1, {1, 1}}};
    for (const auto& [plates, min, max, expected] : cases) {
        for (int seed = 0; seed < 20; ++seed) {
            SeededRandom random(seed);
            TraysModel trays;
            trays.Generate({{BlockType::Block3, 3 * plates - 3}, {BlockType::Block0, 3}}, min, max, random);
            std::vector<size_t> sizes;
            for (const TrayModel& tray : trays.Waiting()) sizes.push_back(tray.Plates().size());
            std::ranges::sort(sizes);
            EXPECT_EQ(sizes, expected);
        }
    }
}

TEST(HandTest, MissingBlocksCantBeRemovedAndFreedEntriesAreReused) {
    HandModel hand;
    hand.AddBlock(BlockType::Block2);
    hand.AddBlock(BlockType::Block2);
    const auto fails = [](auto act, const char* message) {
        EXPECT_THAT(act, testing::ThrowsMessage<std::logic_error>(message));
    };
    fails([&] { hand.RemoveBlock(BlockType::Block2, 3); },
          "[HandModel] RemoveBlock: Block2, countToRemove 3 | Hand: (Block2:2); AdditionalHand: ");
    fails([&] { hand.PopFromAdditionalBlocks(0); },
          "[HandModel] RemoveAdditionalBlock: slot 0 | Hand: (Block2:2); AdditionalHand: ");
    hand.AddBlock(BlockType::Block7);
    hand.AddBlock(BlockType::Block5);
    hand.RemoveBlock(BlockType::Block2, 2);
    hand.RemoveBlock(BlockType::Block7, 1);
    hand.AddBlock(BlockType::Block1);  // takes the entry that was freed last
    hand.PushToAdditionalBlocks(BlockType::Block5);
    EXPECT_EQ(hand.Dump(), "Hand: (Block1:1); AdditionalHand: (Block5:1)");
    hand.AddBlock(BlockType::Block9);
    hand.AddBlock(BlockType::Block8);
    EXPECT_EQ(hand.Dump(), "Hand: (Block8:1), (Block1:1), (Block9:1); AdditionalHand: (Block5:1)");
    EXPECT_THAT(hand.Row(), ElementsAre(BlockType::Block1, BlockType::Block9, BlockType::Block8));  // insertion order
}

// ---- Paths ---------------------------------------------------------------------------------------------------------

TEST(PathTest, FindsTheShortestPathAroundWalls) {
    using Path = std::vector<GridPoint>;
    const BoardModel open(Read({".....", ".....", ".....", "....."}, {Tray({0})}));
    EXPECT_EQ(FindPath(open, {0, 1}, {2, 3}), (Path{{0, 1}, {0, 2}, {0, 3}, {1, 3}, {2, 3}}));
    const BoardModel walls(Read({".....", "#.#..", ".....", "....."}, {Tray({0})}));
    EXPECT_EQ(FindPath(walls, {0, 1}, {2, 3}), (Path{{0, 1}, {1, 1}, {1, 2}, {1, 3}, {2, 3}}));
    const BoardModel closed(Read({"..0..", "....."}, {Tray({0})}));
    EXPECT_TRUE(FindPath(closed, {0, 0}, {2, 1}).empty());
}

TEST(PathTest, OnlyBlocksNextToReachableCellsCanBeTaken) {
    const BoardModel board(Read({"1.2", "111", "222"}, {Tray({1, 2})}));
    const auto isFree = [&](int x, int y) { return !board.IsLocked({x, y}); };
    EXPECT_TRUE(isFree(0, 2) && isFree(1, 1) && isFree(2, 2));
    EXPECT_FALSE(isFree(0, 1) || isFree(1, 0));
}

// ---- Playing -------------------------------------------------------------------------------------------------------

TEST(PlayTest, ThreeEqualBlocksMergeAndTheLastDishWins) {
    Play play(Read({"0101", "01.."}, {Tray({1}), Tray({0})}));
    EXPECT_FALSE(play.Tap(3, 0));
    EXPECT_TRUE(play.Tap(0, 1) && play.Tap(0, 0) && play.Tap(2, 1));
    EXPECT_EQ(play.merged, "");
    EXPECT_EQ(play.board->Model().Hand.Dump(), "Hand: (Block0:3); AdditionalHand: ");
    EXPECT_TRUE(play.Tap(1, 1) && play.Tap(1, 0) && play.Tap(3, 1));
    EXPECT_EQ(play.merged, "01");  // in a chain, the first merge is reported last
    EXPECT_EQ(play.result, "won");
    EXPECT_FALSE(play.board->Model().Trays.ActiveTray());
}

TEST(PlayTest, FullHandLosesTheBoard) {
    Play play(Read({"0123456"}, {Tray({7})}));
    for (int x = 0; x < 7; ++x) EXPECT_TRUE(play.Tap(x, 0));
    EXPECT_EQ(play.result, "lost");
    EXPECT_FALSE(play.board->IsActive());
}

TEST(MechanicsTest, BoxOpensWhenABlockNextToItIsRemoved) {
    BoardConfig config = Read({"12", "34"}, {Tray({1})});
    config.Mechanics = {Mechanic(MechanicType::Box, {0, 0})};
    Play play(config);
    play.Tap(1, 1);
    EXPECT_THAT(Draw(play.board->Model()), ElementsAre("1.", "o4"));
    play.Tap(0, 1);
    EXPECT_THAT(Draw(play.board->Model()), ElementsAre("..", "34"));
}

TEST(MechanicsTest, IceBreaksInStepsOrAtOnceWithoutABlock) {
    BoardConfig config = Read({"1.2", "3.."}, {Tray({1})});
    config.Mechanics = {Mechanic(MechanicType::Ice, {0, 0}), Mechanic(MechanicType::Ice, {2, 0})};
    config.Blocks.push_back({BlockType::Block4, {1, 0}});
    Play play(config);
    EXPECT_FALSE(play.Tap(0, 0));
    play.Tap(0, 1);
    EXPECT_EQ(play.board->Model().MechanicAt({0, 0}).Durability, 1);
    EXPECT_FALSE(play.board->Model().MechanicAt({2, 0}));
    play.Tap(1, 0);
    EXPECT_TRUE(play.Tap(0, 0));
}

TEST(MechanicsTest, TunnelRefillsItsExitUntilItIsEmpty) {
    BoardConfig config = Read({"#.#", "#.#", "..."}, {Tray({0})});
    config.Mechanics = {Mechanic(MechanicType::TunnelUp, {1, 0}), Mechanic(MechanicType::TunnelRight, {0, 1})};
    config.Mechanics[0].Size = 3;
    config.LevelBlocks = {BlockType::Block0};
    config.Layout.push_back({0, 1});
    Play play(config);
    EXPECT_THAT(Draw(play.board->Model()), ElementsAre("#.#", "o.#", ".o."));
    EXPECT_FALSE(play.Tap(1, 1));
    config.Blocks = {{BlockType::Block1, {1, 2}}};
    Play second(config);
    second.Tap(1, 2);
    EXPECT_TRUE(second.Tap(1, 1) && second.Tap(1, 1) && second.Tap(1, 1));
    EXPECT_EQ(second.board->Model().MechanicAt({1, 0}).Blocks.size(), 0u);
    EXPECT_EQ(second.merged, "0");
}

TEST(MechanicsTest, ReachableKeyRemovesAllLocksAndKeysOfItsMetal) {
    BoardConfig config = Read({"0..", "...", "..."}, {Tray({0})});
    config.Mechanics = {Mechanic(MechanicType::Key, {0, 1}), Mechanic(MechanicType::Lock, {2, 1}),
                        Mechanic(MechanicType::Lock, {2, 0}), Mechanic(MechanicType::Key, {0, 0}),
                        Mechanic(MechanicType::Lock, {1, 0})};
    config.Mechanics.back().LockType = LockMechanicType::Silver;
    Play play(config);
    play.Tap(0, 2);
    EXPECT_THAT(Draw(play.board->Model()), ElementsAre("...", "...", ".o."));
}

TEST(MechanicsTest, ScoopDisappearsOnceItsFrontIsReachable) {
    BoardConfig config = Read({".1.", ".2.", "..."}, {Tray({0})});
    for (int x = 0; x < 3; ++x) {
        config.Mechanics.push_back(Mechanic(MechanicType::ScoopUp, {x, 0}));
        config.Mechanics.back().MainCellPosition = {1, 0};
    }
    Play play(config);
    play.Tap(1, 2);
    EXPECT_EQ(Draw(play.board->Model())[2], "ooo");
    play.Tap(1, 1);
    EXPECT_EQ(Draw(play.board->Model())[2], "...");
}

TEST(MechanicsTest, RubberBandIsCollectedAsAWholeAndMerges) {
    BoardConfig config = Read({"0", "0", "0", "1"}, {Tray({0, 1})});
    config.HandSize = 2;
    for (int y = 1; y < 4; ++y) config.Mechanics.push_back(Mechanic(MechanicType::Rubber, {0, y}));
    for (MechanicConfig& mechanic : config.Mechanics) mechanic.MainCellPosition = {0, 3};
    Play play(config);
    EXPECT_TRUE(play.Tap(0, 1));  // connected to the block that can be taken
    EXPECT_EQ(play.merged, "0");
    EXPECT_THAT(Draw(play.board->Model()), ElementsAre(".", ".", ".", "1"));
}

TEST(MechanicsTest, BoardIsNotWonWhileATunnelHoldsBlocks) {
    BoardConfig config = Read({"000", "#.#"}, {Tray({0, 0})});
    config.Layout.push_back({0, 0});
    config.LevelBlocks = {BlockType::Block0};
    config.Mechanics = {Mechanic(MechanicType::TunnelDown, {1, 0})};  // its exit is outside the board
    config.Mechanics[0].Size = 3;
    Play play(config);
    for (int x = 0; x < 3; ++x) play.Tap(x, 1);
    EXPECT_EQ(play.merged, "0");
    EXPECT_EQ(play.result, "open");
}

}  // namespace
