#include "Core/Basics/Random/Random.h"
#include "Game/Board/Boards.h"
#include "Game/GameFixture.h"
#include "Game/Level/BoardsView.h"
#include "Game/Play/Bot.h"

namespace {

/// Takes what is touched, as the human does, and remembers it.
class Thumb final : public IPlayer {
public:
    explicit Thumb(BoardController& board) : _board(board) {}
    Game::PlayerType PlayerType() const override { return PlayerType::LocalPlayer; }
    void OnBlockClicked(GridPoint cell) override {
        if (_board.TryCollectBlock(cell)) taken.push_back(cell);
    }
    std::vector<GridPoint> taken;

private:
    BoardController& _board;
};

/// Plays whole levels as fast as a thumb can: 0.05 to 0.2 seconds from tap to tap.
class FastPlayTest : public GameFixture, public testing::WithParamInterface<int> {
protected:
    static constexpr float Frame = 0.05f;
    static constexpr int LongestRest = 400;  // frames

    static bool Wait(const std::function<bool()>& condition) {
        for (int frame = 0; frame < LongestRest && !condition(); ++frame) Current<Loop>().Step(Frame);
        return condition();
    }

    /// What a bot would take, or sometimes anything. It must be there to be touched.
    static BlockView* Choose(BoardController& board, BotBlockPicker& picker) {
        const auto& view = dynamic_cast<const BoardView&>(*board.View());
        std::vector<GridPoint> free;
        board.Model().ForEachCell([&](GridPoint cell) {
            if (board.Model().HasBlock(cell) && !board.Model().IsLocked(cell) && view.BlockAt(cell)->IsVisible())
                free.push_back(cell);
        });
        const GridPoint best = picker.SelectNextBlock();
        const bool isMeant = UnseededRandom().Next(0, 20) > 0 && std::ranges::find(free, best) != free.end();
        return free.empty() ? nullptr : view.BlockAt(isMeant ? best : Core::Random(free));
    }

    /// Whether the board was won.
    bool Play(std::shared_ptr<BoardController> board, BoardConfig config) {
        std::string result;
        const Handle end = board->OnGameFinished.Listen([&](int, bool isWon) { result += isWon ? "won" : "lost"; });
        const auto thumb = std::make_shared<Thumb>(*board);
        board->SetPlayer(thumb);
        BotBlockPicker picker(*board, {});
        while (board->IsActive()) {
            const size_t before = thumb->taken.size();
            BlockView* block = nullptr;
            if (!Wait([&] { return (block = Choose(*board, picker)); })) break;
            TapAt(block->Owner());
            Current<Loop>().Step(Frame);
            EXPECT_EQ(thumb->taken.size(), before + 1) << "The tap was lost";
            for (int pause = UnseededRandom().Next(0, 4); pause > 0; --pause) Current<Loop>().Step(Frame);
        }
        EXPECT_TRUE(Wait([&] { return !result.empty(); })) << "The board never ends";

        config.Seeds = {{board->Model().Seed(), 0}};
        Game::Play slow(config);
        for (const auto& [x, y] : thumb->taken) EXPECT_TRUE(slow.Tap(x, y));
        EXPECT_EQ(slow.result, result);
        EXPECT_EQ(StateOf(slow.Model()), StateOf(board->Model()));
        return result == "won";
    }
};

TEST_P(FastPlayTest, EndsAsTheSameTapsPlayedSlowly) {
    const LogLines log;
    Start(1);
    Service<LivesManager>().AddUnlimitedLives(1'000'000, "test");
    for (int level = GetParam(); level < GetParam() + 20 && !HasFailure(); ++level) {
        SCOPED_TRACE(level);
        const LevelConfig config = Levels().GetLevelConfig(level);
        Service<LevelStarter>().Play(config);
        auto board = CurrentBoard();
        RunFor(1);  // the loading screen goes
        for (const BoardConfig& one : config.Boards) {
            ASSERT_TRUE(Wait([&] { return CurrentBoard() && CurrentBoard() != board && CurrentBoard()->IsActive(); }));
            board = CurrentBoard();
            if (!Play(board, one)) break;
        }
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(Levels, FastPlayTest, testing::Values(1, 21, 41, 61, 81));

}  // namespace
