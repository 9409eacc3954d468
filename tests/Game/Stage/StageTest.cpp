/*
 * Covers what the player sees and feels in a level: exact movement, vibration, mechanics, the hand
 * and its shelf. Apart from the movement test, each test draws a small board as text and hands it
 * to StageTest::Play, which starts the game, shows the board and stores its controller. Tap and
 * Use work on that controller, so Play has to come first. Most checks then compare the view or the
 * model after a given time.
 */
#include "Engine/Native/Haptics.h"
#include "Fakes.h"
#include "Game/Board/Boards.h"
#include "Game/GameFixture.h"
#include "Game/Play/Tricks.h"

namespace {

/// Records the duration of each haptic pulse.
class FakeHaptics final : public Haptics {
public:
    bool IsSupported() const override { return true; }
    void Run(float, float, float seconds) override { pulses.push_back(seconds); }
    std::vector<float> pulses;
};

TEST(MovementTest, ObjectArrivesExactlyWithItsCurvesCompleted) {
    SceneObject &object = Current<Scene>().Create("Object"), &shape = Current<Scene>().Create("Shape", &object);
    // The curve rises to 1 halfway and returns to 0. On arrival scale, rotation and offset must
    // therefore be exactly 0, and a last step that skipped the end of the curve would leave a
    // remainder.
    const Curve swing{{0, 0}, {0.5f, 1}, {1, 0}};
    const MoveSettings settings{.ScaleByDistance = swing, .RotationByDistance = swing, .YOffsetByDistance = swing};
    for (const float frame : {0.016f, 0.01996f}) {  // the last step ends beyond the target, or just short of it
        object.GetTransform().SetPosition({});
        MoveTarget target({2, 0}, settings, object.GetTransform(), shape.GetTransform());
        while (!target.Update(frame)) EXPECT_GT(shape.GetTransform().LocalPosition().y, 0);
        EXPECT_EQ(object.GetTransform().Position(), Vector2(2, 0));
        EXPECT_EQ(shape.GetTransform().LocalScale(), Vector2());
        EXPECT_EQ(shape.GetTransform().LocalRotation(), 0);
        EXPECT_EQ(shape.GetTransform().LocalPosition(), Vector2());
    }
}

/// Shows boards that the test draws as text, and taps their blocks.
class StageTest : public GameFixture {
protected:
    // Hides the fixture's Play, which takes the number of a level. Fakes have to be installed
    // before this call, as it starts the game.
    void Play(BoardConfig config) {
        Start(30);
        Service<LevelStarter>().Play({.Index = 30, .Boards = {std::move(config)}});
        RunFor(3);
        board = CurrentBoard();
    }
    // The cell must hold a block, because the result of BlockAt is used without a check.
    void Tap(int x, int y) { TapAt(ViewOf(*board).BlockAt({x, y})->Owner()); }
    // Returns whether the trick was applied. The callback given to it is done at once, so the
    // trick has nothing to wait for.
    bool Use(TrickType trick) {
        return board->ApplyTrick(MakeTrick(trick, board, [] { return Done(); }));
    }

    const LogLines log;
    std::shared_ptr<BoardController> board;
};

TEST_F(StageTest, HapticsConfirmEachBlockAndEachDish) {
    const auto& haptics = Install<Haptics, FakeHaptics>();
    Play(Read({"0001"}, {Tray({0, 1})}));
    for (int x = 0; x < 3; ++x) Tap(x, 0);
    // This is long enough for the pulses of the three taps and too short for the dish, whose pulse
    // comes as the fourth and has to last longer.
    RunFor(0.1);
    EXPECT_EQ(haptics.pulses.size(), 3u);
    const float block = haptics.pulses.back();
    RunFor(3);
    ASSERT_EQ(haptics.pulses.size(), 4u);
    EXPECT_GT(haptics.pulses.back(), block);
}

TEST_F(StageTest, KeyFliesIntoTheFirstLockAndOpensAll) {
    // The first string is the upper row. The 0 is therefore at {0, 1} and covers the key at {0,
    // 0}, which is freed by taking that block.
    BoardConfig config = Read({"0....",  //
                               "....1"},
                              {Tray({0, 1})});
    config.Mechanics = {Mechanic(MechanicType::Key, {0, 0}), Mechanic(MechanicType::Lock, {2, 0}),
                        Mechanic(MechanicType::Lock, {3, 0})};
    Play(config);
    const BoardView& view = ViewOf(*board);
    const auto count = [&] { return view.Owner().GetAllInChildren<MechanicView>().size(); };
    const Link<KeyMechanicView> key = view.Owner().GetInChildren<KeyMechanicView>();
    ASSERT_EQ(count(), 3u);
    Tap(0, 1);
    Vector2 last;
    // The link turns false when the key is destroyed, so the last position stored is where its
    // flight ended. The limit of 100 frames of 0.02 seconds ends the loop after 2 seconds if the
    // key stays.
    for (int frame = 0; frame < 100 && key; ++frame) {
        last = key->GetTransform().Position();
        Current<Loop>().Step(0.02f);
    }
    EXPECT_LT((last - view.PositionOf({2, 0})).Length(), 0.05f);
    RunFor(1);
    // The key flew to the first lock, but the second one has to be gone too.
    EXPECT_EQ(count(), 0u);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(StageTest, IceBreaksAfterTheConfiguredNumberOfHits) {
    BoardConfig config = Read({"000",  //
                               "000"},
                              {Tray({0, 0})});
    config.Mechanics = {Mechanic(MechanicType::Ice, {1, 0}), Mechanic(MechanicType::Ice, {2, 1})};
    config.Mechanics[0].Durability = 3;
    config.Mechanics[1].Durability = 0;  // it breaks at the first hit
    Play(config);
    const auto count = [&] { return ViewOf(*board).Owner().GetAllInChildren<IceMechanicView>().size(); };
    ASSERT_EQ(count(), 2u);
    // Ice is hit when a block directly beside, above or below it is taken. {1, 1} touches both:
    // the ice at {2, 1} breaks and the one at {1, 0} takes its first of 3 hits. {0, 1} touches
    // neither, {0, 0} gives the second hit, and {2, 1} none. One piece is thus left after each of
    // these taps, until {2, 0} gives the third hit.
    for (const GridPoint cell : {GridPoint{1, 1}, {0, 1}, {0, 0}, {2, 1}}) {
        Tap(cell.x, cell.y);
        RunFor(1);
        EXPECT_EQ(count(), 1u) << cell.x << ", " << cell.y;
    }
    Tap(2, 0);
    RunFor(1);
    EXPECT_EQ(count(), 0u);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(StageTest, TapReachesTheBlockBeneathAFlyingOne) {
    Play(Read({"012",  //
               "012"},
              {Tray({0, 1})}));
    const BoardView& view = ViewOf(*board);
    BlockView& locked = *view.BlockAt({0, 0});
    // Sends a block from the lower row across the board, so that it passes over {1, 1} on its way.
    locked.MoveTo(view.PositionOf({2, 1}) + Vector2{3, 0}, MoveType::TrickReshuffle).Forget();
    const auto isAbove = [&] { return std::abs(locked.WorldPosition().x - view.PositionOf({1, 1}).x) < 0.3f; };
    for (int frame = 0; frame < 100 && !isAbove(); ++frame) Current<Loop>().Step(0.01f);
    // The loop stops within 0.3 of the column. This puts the flying block exactly over the one to
    // be tapped, so the tap can't miss it by chance.
    locked.PlaceAt(view.PositionOf({1, 1}));
    Tap(1, 1);
    Current<Loop>().Step(0.01f);
    EXPECT_FALSE(board->Model().HasBlock({1, 1}));
}

/// The player aims at blocks where they were a moment ago.
TEST_F(StageTest, ShelfDoesNotMoveWhileItsBlocksAreTaken) {
    Play(Read({"0123"}, {Tray({0, 1, 2, 3})}));
    for (int x = 0; x < 3; ++x) Tap(x, 0);
    RunFor(1);
    ASSERT_TRUE(Use(TrickType::UpShelf));
    RunFor(2);
    const BoardView& view = ViewOf(*board);
    // The positions are noted before the first block is taken. If the shelf closed its gaps after
    // each one, the later taps would hit the wrong block or nothing.
    std::vector<Vector2> positions;
    for (const int slot : {0, 1, 2}) positions.push_back(view.Hand().ShelfPositionOf(slot));
    ASSERT_EQ(board->Model().Hand.Shelf().size(), 3u);
    // A copy, because the shelf is emptied by the taps while its old order is still needed for the
    // comparison.
    const std::vector<BlockType> shelf = board->Model().Hand.Shelf();
    for (const Vector2 position : positions) {
        Current<Input>().Tap(Camera::Of(view.Owner().Layer)->WorldToScreen(position));
        RunFor(0.3);
    }
    EXPECT_EQ(board->Model().Hand.Row(), shelf);
}

TEST_F(StageTest, BlocksReachTheShelfWhileAnotherIsTakenBack) {
    Play(Read({"0123"}, {Tray({0, 1, 2, 3})}));
    for (const int x : {0, 1}) Tap(x, 0);
    RunFor(1);
    ASSERT_TRUE(Use(TrickType::UpShelf));
    RunFor(1);
    for (const int x : {2, 3}) Tap(x, 0);
    RunFor(1);
    ASSERT_TRUE(Use(TrickType::UpShelf));
    // No time passes after the trick, so this block is taken back while the others are still on
    // their way to the shelf.
    ASSERT_TRUE(board->PopBlockFromAdditionalHand(0));
    RunFor(1);
    ExpectViewMatchesModel(*board);
}

/// Undo moves any block of the right colour to the hand. Here it is the one from the box, which was locked behind
/// another block.
TEST_F(StageTest, BlocksInTheHandNeverLookLocked) {
    BoardConfig config = Read({"000.",  //
                               "##0#"},
                              {Tray({0, 1})});
    config.LevelBlocks = {BlockType::Block1};
    // The box lies in the lower row, behind the block at {2, 1} that the third tap takes.
    config.Mechanics = {Mechanic(MechanicType::TunnelLeft, {3, 1}), Mechanic(MechanicType::Box, {2, 0})};
    config.Mechanics[0].Size = 3;
    Play(config);
    for (int x = 0; x < 3; ++x) Tap(x, 1);
    RunFor(3);
    ASSERT_TRUE(Use(TrickType::Undo));
    RunFor(2);
    const auto hand = ViewOf(*board).Hand().Owner().GetAllInChildren<BlockView>();
    ASSERT_EQ(hand.size(), 2u);
    for (const BlockView* block : hand) EXPECT_FALSE(block->IsLocked());
}

TEST_F(StageTest, HandDescribesItsBlocksAndRejectsInvalidRequests) {
    Play(Read({"0011"}, {Tray({0, 1})}));
    HandView& hand = ViewOf(*board).Hand();
    EXPECT_EQ(hand.Dump(), "Hand:  | AdditionalHand: ");
    // The order of the taps is Block0, Block1, Block0, and yet the hand lists both Block0 first: a
    // block is put next to its equals.
    for (const int x : {0, 2, 1}) Tap(x, 0);
    RunFor(2);
    EXPECT_EQ(hand.Dump(), "Hand: (Block0), (Block0), (Block1) | AdditionalHand: ");
    // The shelf is empty, so even slot 0 does not exist. Slot 3 is just past the three blocks in
    // the hand, and two Block0 are one too few to take three. The last comparison makes sure that
    // the rejected calls changed nothing.
    EXPECT_THROW(hand.TakeFromShelf(0), std::out_of_range);
    EXPECT_THROW(hand.TakeFromHand(3), std::out_of_range);
    EXPECT_THROW(hand.TakeThree(BlockType::Block0), std::logic_error);
    EXPECT_EQ(hand.Dump(), "Hand: (Block0), (Block0), (Block1) | AdditionalHand: ");
}

}  // namespace
