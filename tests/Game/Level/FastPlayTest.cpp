/*
 * Checks that tapping quickly, while blocks are still moving, leads to the same result as the bare
 * rules of the board. FastPlayTest taps blocks in the running game, and RecordingPlayer turns the
 * successful taps and tricks into Move functions that do not depend on a particular board. Play
 * then applies these moves to a second board with the same seed and a fake view, and compares
 * result and final state. During the fast game, the pictures are compared with the model after a
 * trick.
 */
#include "Core/Basics/Random/Random.h"
#include "Game/Board/Boards.h"
#include "Game/GameFixture.h"
#include "Game/Level/BoardViewChecks.h"
#include "Game/Play/Bot.h"
#include "Game/Play/FakeBoardView.h"
#include "Game/Play/Tricks.h"

namespace {

using Move = std::function<bool(BoardController&)>;

// The trick is made inside the function for the board it receives, so that a recorded move also
// works on the second board. That board must be owned by a shared pointer, or shared_from_this
// fails.
Move Use(TrickType trick) {
    return [trick](BoardController& board) {
        const auto shared = std::static_pointer_cast<BoardController>(board.shared_from_this());
        return board.ApplyTrick(MakeTrick(trick, shared, [] { return Done(); }));
    };
}

/// Makes the same moves as the human player, and records them.
class RecordingPlayer final : public IPlayer {
public:
    explicit RecordingPlayer(BoardController& board) : _board(board) {}
    Game::PlayerType PlayerType() const override { return PlayerType::LocalPlayer; }
    void OnBlockClicked(GridPoint cell) override {
        Do([cell](BoardController& board) { return board.TryCollectBlock(cell); });
    }
    void OnShelfClicked(int slot) override {
        Do([slot](BoardController& board) { return board.PopBlockFromAdditionalHand(slot); });
    }
    // Records only moves that the board accepted, which is why the repetition can demand success
    // from each one.
    bool Do(Move move) {
        const bool isDone = move(_board);
        if (isDone) moves.push_back(std::move(move));
        return isDone;
    }
    std::vector<Move> moves;

private:
    BoardController& _board;
};

/// Plays whole levels as fast as a thumb can, with 0.05 to 0.2 seconds between two taps, and uses tricks as well.
class FastPlayTest : public GameFixture, public testing::WithParamInterface<int> {
protected:
    static constexpr float FrameDuration = 0.05f;

    // Waits for at most 400 frames of 0.05 seconds, which is 20 seconds. A condition that holds is
    // evaluated once more for the return value, so it must be repeatable.
    static bool Wait(const std::function<bool()>& condition) {
        constexpr int MaxFrames = 400;
        for (int frame = 0; frame < MaxFrames && !condition(); ++frame) Current<Loop>().Step(FrameDuration);
        return condition();
    }
    static bool Chance(int oneOutOf) { return UnseededRandom().Next(0, oneOutOf) == 0; }

    /// Returns the block that a bot would take, sometimes a random one, or one from the shelf once the board is empty.
    /// Blocks on the board must be visible. Returns null if there is none.
    static const BlockView* Choose(BoardController& board, BotBlockPicker& picker) {
        const BoardModel& model = board.Model();
        const BoardView& view = ViewOf(board);
        // Hidden blocks may still appear on the board, so the shelf is used only when these are
        // gone as well.
        if (!model.HasBlocks() && !model.HasHiddenBlocks()) {
            const auto blocks = view.Owner().GetAllInChildren<BlockView>();
            const auto isOnShelf = [&](const BlockView* block) { return view.Hand().ShelfSlotOf(*block) >= 0; };
            const auto found = std::ranges::find_if(blocks, isOnShelf);
            return found == blocks.end() ? nullptr : *found;
        }
        std::vector<GridPoint> free;
        model.ForEachCell([&](GridPoint cell) {
            if (model.HasBlock(cell) && !model.IsLocked(cell) && view.BlockAt(cell)->IsVisible()) free.push_back(cell);
        });
        const GridPoint best = picker.SelectNextBlock();
        // The bot's choice can be covered or not yet visible. In that case, and in one of 20
        // turns, a random free block is taken instead.
        const bool takesBest = !Chance(20) && Contains(free, best);
        return free.empty() ? nullptr : view.BlockAt(takesBest ? best : Core::Random(free));
    }

    /// Plays the board to the end. Then repeats the moves on a second board without pictures, which must have the same
    /// result. Returns whether the board was won.
    bool Play(std::shared_ptr<BoardController> board, BoardConfig config) {
        std::string result;
        // The text is appended and not assigned: a game that ended twice would give "wonwon" and
        // differ from the second board.
        const Handle end = board->OnGameFinished.Listen([&](int, bool isWon) { result += isWon ? "won" : "lost"; });
        const auto player = std::make_shared<RecordingPlayer>(*board);
        board->SetPlayer(player);
        BotBlockPicker picker(board->Model(), {});
        while (board->IsActive()) {
            if (Chance(20)) {
                // Pictures still on their way would not match the model, so the board has to come
                // to rest before the trick and again before the comparison.
                EXPECT_TRUE(Wait([&] { return board->IsStabilized(); }));
                if (player->Do(Use(static_cast<TrickType>(UnseededRandom().Next(0, 4))))) {
                    EXPECT_TRUE(Wait([&] { return board->IsStabilized(); }));
                    ExpectViewMatchesModel(*board);
                }
                continue;
            }
            const size_t before = player->moves.size();
            const BlockView* block = nullptr;
            // The block comes from the last evaluation of the condition. Without any block within
            // the time limit the loop ends, and the check for a result below reports it if the
            // board is not over.
            if (!Wait([&] { return (block = Choose(*board, picker)); })) break;
            TapAt(block->Owner());
            Current<Loop>().Step(FrameDuration);
            EXPECT_EQ(player->moves.size(), before + 1) << "The tap was lost";
            for (int pause = UnseededRandom().Next(0, 4); pause > 0; --pause) Current<Loop>().Step(FrameDuration);
        }
        EXPECT_TRUE(Wait([&] { return !result.empty(); }))
            << "The board is over, but was neither won nor lost within 20 seconds";

        // The configuration is a private copy, so fixing the seed of the board just played affects
        // only the repetition.
        config.Seeds = {{board->Model().Seed(), 0}};
        Game::Play slow(config);
        const auto view = std::make_shared<FakeBoardView>();
        slow.board->RegisterView(*view);
        for (const Move& move : player->moves) EXPECT_TRUE(move(*slow.board));
        EXPECT_EQ(slow.result, result);
        EXPECT_EQ(StateOf(slow.Model()), StateOf(board->Model()));
        return result == "won";
    }
};

TEST_P(FastPlayTest, HasTheSameResultAsTheSameMovesPlayedSlowly) {
    const LogLines log;
    Start(1);
    Service<LivesManager>().AddUnlimitedLives(1'000'000, "test");
    for (int level = GetParam(); level < GetParam() + 21 && !HasFailure(); ++level) {
        SCOPED_TRACE(level);
        const LevelConfig config = Levels().GetLevelConfig(level);
        Service<LevelStarter>().Play(config);
        // The new level has not replaced the board yet. Remembering the current one lets the wait
        // below accept only a different, active board, and the same holds between the boards of
        // one level.
        auto board = CurrentBoard();
        RunFor(1);  // until the loading screen has disappeared
        for (const BoardConfig& boardConfig : config.Boards) {
            ASSERT_TRUE(Wait([&] { return CurrentBoard() && CurrentBoard() != board && CurrentBoard()->IsActive(); }));
            board = CurrentBoard();
            // A lost board ends its level, and the test goes on with the next level.
            if (!Play(board, boardConfig)) break;
        }
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}
// Each value starts a block of 21 levels, 1 to 21, 22 to 42, 43 to 63 and 64 to 84, so no level is
// left out or played twice.
INSTANTIATE_TEST_SUITE_P(Levels, FastPlayTest, testing::Values(1, 22, 43, 64));

}  // namespace
