#include "Engine/Native/Haptics.h"
#include "Fakes.h"
#include "Game/Board/Boards.h"
#include "Game/GameFixture.h"

namespace {

/// Remembers how long each knock was.
class FakeHaptics final : public Haptics {
public:
    bool IsSupported() const override { return true; }
    void Run(float, float, float seconds) override { felt.push_back(seconds); }
    std::vector<float> felt;
};

/// What one sees and feels of a board that is drawn here.
class StageTest : public GameFixture {
protected:
    void Play(BoardConfig config) {
        Start(30);
        Service<LevelStarter>().Play({.Index = 30, .Boards = {std::move(config)}});
        RunFor(3);
        board = CurrentBoard();
    }
    void Tap(int x, int y) { TapAt(ViewOf(*board).BlockAt({x, y})->Owner()); }

    const LogLines log;
    std::shared_ptr<BoardController> board;
};

TEST_F(StageTest, TheHandFeelsEachBlockAndEachDish) {
    const auto& haptics = Install<Haptics, FakeHaptics>();
    Play(Read({"0001"}, {Tray({0, 1})}));
    for (int x = 0; x < 3; ++x) Tap(x, 0);
    RunFor(0.1);
    EXPECT_EQ(haptics.felt.size(), 3u);
    const float block = haptics.felt.back();
    RunFor(3);
    ASSERT_EQ(haptics.felt.size(), 4u);
    EXPECT_GT(haptics.felt.back(), block);
}

TEST_F(StageTest, AKeyFliesIntoTheFirstOfItsLocksAndAllOfThemOpen) {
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
    for (int frame = 0; frame < 100 && key; ++frame) {
        last = key->GetTransform().Position();
        Current<Loop>().Step(0.02f);
    }
    EXPECT_LT((last - view.PlaceOf({2, 0})).Length(), 0.05f);
    RunFor(1);
    EXPECT_EQ(count(), 0u);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(StageTest, ATouchGoesPastWhatFliesToTheBlockBeneath) {
    Play(Read({"012",  //
               "012"},
              {Tray({0, 1})}));
    const BoardView& view = ViewOf(*board);
    BlockView& locked = *view.BlockAt({0, 0});
    locked.MoveTo(view.PlaceOf({2, 1}) + Vector2{3, 0}, MoveType::TrickReshuffle).Forget();
    const auto isAbove = [&] { return std::abs(locked.WorldPosition().x - view.PlaceOf({1, 1}).x) < 0.3f; };
    for (int frame = 0; frame < 100 && !isAbove(); ++frame) Current<Loop>().Step(0.01f);
    locked.PlaceAt(view.PlaceOf({1, 1}));
    Tap(1, 1);
    Current<Loop>().Step(0.01f);
    EXPECT_FALSE(board->Model().HasBlock({1, 1}));
}

/// Whoever counts wrongly hears what lies where.
TEST_F(StageTest, TheHandSaysWhatItHolds) {
    Play(Read({"0011"}, {Tray({0, 1})}));
    HandView& hand = ViewOf(*board).Hand();
    EXPECT_EQ(hand.Dump(), "Hand:  | AdditionalHand: ");
    for (const int x : {0, 2, 1}) Tap(x, 0);
    RunFor(2);
    EXPECT_EQ(hand.Dump(), "Hand: (Block0), (Block0), (Block1) | AdditionalHand: ");
    EXPECT_THROW(hand.TakeFromShelf(0), std::out_of_range);
    EXPECT_THROW(hand.TakeFromHand(3), std::out_of_range);
    EXPECT_THROW(hand.TakeThree(BlockType::Block0), std::logic_error);
    EXPECT_EQ(hand.Dump(), "Hand: (Block0), (Block0), (Block1) | AdditionalHand: ");
}

}  // namespace
