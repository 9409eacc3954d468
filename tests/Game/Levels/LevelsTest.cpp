/*
 * Tests how levels are chosen, played, won and lost, with the real managers in a container and
 * fakes in place of the views, the win and lose flows and the stock of tricks. The fakes and the
 * EventRecorder write their lines into one shared trace, so a test can check the order of calls
 * across objects. TakeTrace empties it, and each comparison therefore covers only what happened
 * since the last one. Start plays boards that are written out in the test, while the tests of the
 * level list use the small config of the fixture.
 */
#include "Core/Basics/Json/Json.h"
#include "Game/Board/Boards.h"
#include "Game/FakeAnalytics.h"
#include "Game/Level/OutOfSpaceConfig.h"
#include "Game/Levels/LevelRequirements.h"
#include "Game/Play/FakeBoardView.h"
#include "Game/Tricks/ApplyTrickFlow.h"
#include "TestersPage.h"

using namespace Game;

namespace {

// Global, since the container creates the objects that write to it. The fixture clears it before
// each test, or lines would carry over from the last one.
std::vector<std::string> trace;
void Record(std::string line) { trace.push_back(std::move(line)); }

// Serves both the win and the lose flow. Its tasks are done at once, so whatever waits for them
// goes on without RunFor.
class FakeFlows final : public Object, public IWinFlow, public ILoseFlow {
    DESCRIBED(FakeFlows)
public:
    void Count() override { Record("counted"); }
    // The comma records the line first and then returns the finished task.
    Task<> Do() override { return Record("win flow"), Done(); }
    Task<> Do(BoardsManager& boards) override {
        return Record("lose flow " + std::to_string(boards.LoseCount)), Done();
    }
};
DESCRIBE(FakeFlows) {
    is.A<IWinFlow>();
    is.A<ILoseFlow>();
}

class FakeBoardsView final : public Object, public IBoardsView {
    DESCRIBED(FakeBoardsView)
public:
    // The view is kept in the order of the boards, so views[0] belongs to board 0 and a test can
    // change how long its animations take.
    Task<> AddBoard(BoardController& board, const BoardConfig&, LevelType) override {
        views.push_back(std::make_shared<FakeBoardView>());
        board.RegisterView(*views.back());
        return Done();
    }
    void InitializeCameraSize() override { Record("camera"); }
    // A move with animation takes one second, and standing at a board takes none. Tests use that
    // second to act between two boards.
    Task<> SwitchTo(int board, bool animate) override {
        return Record((animate ? "move to " : "stand at ") + std::to_string(board)), Delay(animate ? 1 : 0);
    }
    std::vector<std::shared_ptr<FakeBoardView>> views;
};
DESCRIBE(FakeBoardsView) { is.A<IBoardsView>(); }

// Starts with one trick and one coin: enough for one use from the stock and one that is bought,
// after which the bank has to open. All types of tricks share the same count.
class FakeStock final : public Object, public ITrickStock {
    DESCRIBED(FakeStock)
public:
    int Count(TrickType) const override { return tricks; }
    bool CanPay(TrickType) const override { return coins > 0; }
    // Using a trick arrives here as a negative amount, which gives lines such as "-1 on_level".
    void Add(TrickType, int amount, std::string source) override {
        tricks += amount;
        Record(std::to_string(amount) + " " + source);
    }
    void Pay(TrickType, std::string source) override {
        --coins;
        Record("paid " + source);
    }
    void ShowBank(std::string source) override { Record("bank " + source); }
    void PlayUseSound(TrickType) override { Record("sound"); }
    int tricks = 1, coins = 1;
};
DESCRIBE(FakeStock) { is.A<ITrickStock>(); }

/// Records the events that are sent to all listeners.
class EventRecorder final : public Object {
    DESCRIBED(EventRecorder)
    static std::string NameOf(const BoardEvent& event) {
        // Drops the part up to the dot and adds the board and the outcome: BOARD_STARTED of board
        // 0 without success becomes "BOARD_STARTED 0-". A type without a dot stays whole, as npos
        // + 1 is 0.
        return event.Type.substr(event.Type.find('.') + 1) + " " + std::to_string(event.BoardIndex) +
               (event.Success ? "+" : "-");
    }
    void OnBoard(const BoardEvent& event) { Record(NameOf(event)); }
    void OnLevel(const LevelsManagerEvent& event) { Record("LEVEL_UP " + std::to_string(event.Level)); }
    void OnTrick(const TrickEvent& event) { Record("used " + EnumToText(event.Trick)); }
};
// Only the events listed here appear in the trace. Listening to one more adds lines to the exact
// comparisons below.
DESCRIBE(EventRecorder) {
    is.On<&EventRecorder::OnBoard>(BoardEvent::BOARD_STARTED);
    is.On<&EventRecorder::OnBoard>(BoardEvent::BOARD_COMPLETED);
    is.On<&EventRecorder::OnBoard>(BoardEvent::GAME_COMPLETED);
    is.On<&EventRecorder::OnBoard>(BoardEvent::BLOCK_MERGED);
    is.On<&EventRecorder::OnLevel>(LevelsManagerEvent::LEVEL_UP);
    is.On<&EventRecorder::OnTrick>(TrickEvent::USED);
}

class LevelsTest : public testing::Test {
protected:
    LevelsTest() {
        trace.clear();
        container->Bind<ProfileManager>();
        container->Bind<LevelsManager>();
        container->Bind<BoardsManager>();
        container->Bind(*Classes::Find("BoardsCheats")).Eagerly();
        container->Bind<ApplyTrickFlow>();
        container->Bind<FakeFlows>();
        container->Bind<LevelTracker>();
        container->Bind<FakeBoardsView>();
        container->Bind<FakeStock>();
        // Eager, because no test resolves the recorder: it has to exist from the start to hear the
        // first event.
        container->Bind<EventRecorder>().Eagerly();
        container->BindInstance(config);
        container->BindExternal<ZUV>(analytics);
        container->Build();
        container->Resolve<ProfileManager>().Initialize(std::make_shared<UserProfile>("cook"));
        // Levels 3 and 4 are left out on purpose for the lookup of a missing level. Level 5 is the
        // last one, after which the loop begins.
        config->Levels = {{1, LevelType::Normal, {"001-1"}},
                          {2, LevelType::Hard, {"002-1", "002-2"}},
                          {5, LevelType::Normal, {"005-1"}}};
    }
    // The container goes first, while the analytics it refers to still exist: members are
    // destroyed only after this body.
    ~LevelsTest() override { container->Dispose(); }

    // The 4 belongs to the level's config only. LEVEL_UP reports the number held by LevelsManager,
    // so a test that does not set it sees "LEVEL_UP 1".
    BoardsManager& Start(std::vector<BoardConfig> boards) {
        auto& manager = container->Resolve<BoardsManager>();
        manager.Initialize({4, LevelType::Normal, std::move(boards)}).Forget();
        manager.Start().Forget();
        return manager;
    }
    std::vector<std::string> TakeTrace() { return std::exchange(trace, {}); }

    FakeAnalytics analytics;
    const LogLines log;
    const std::shared_ptr<LevelsConfig> config = std::make_shared<LevelsConfig>();
    const std::shared_ptr<Container> container = Container::Create();
    LevelsManager& Levels() { return container->Resolve<LevelsManager>(); }
};

// ---- The list of levels --------------------------------------------------------------------------------------------

TEST_F(LevelsTest, LevelsOfTheLoopFollowTheLastLevelAndRepeat) {
    config->Loop = {{71, LevelType::Hard, {"010-1"}}, {72, LevelType::Normal, {"011-1"}}};
    const auto boardOf = [&](int level) { return Levels().GetLevelConfig(level).Boards[0].LevelID.value(); };
    EXPECT_EQ(boardOf(5), "005-1");
    // Level 5 is the last in the list, so 6 and 7 take the two entries of the loop and 8 begins it
    // again. The three ids are joined without a separator.
    EXPECT_EQ(boardOf(6) + boardOf(7) + boardOf(8), "010-1011-1010-1");
    // Three levels from 5 on are 5, 6 and 7. The last one carries its own number, not the 72 of
    // the loop entry it is made from.
    EXPECT_EQ(Levels().GetLevelsConfigs(5, 3)[2].Index, 7);
    EXPECT_EQ(Levels().GetLevelConfig(2).BlocksCount(), 36);
    EXPECT_THROW(Levels().GetLevelConfig(4), std::runtime_error);
    // Level 7 is the second one after the list, which ends at 5. A number within the list gives 0.
    EXPECT_EQ(config->LoopFromLevelNumber(7), 2);
    EXPECT_EQ(config->LoopFromLevelNumber(3), 0);
    // Without a loop, levels past the end fall back to the last one in the list.
    config->Loop.clear();
    EXPECT_EQ(boardOf(9), "005-1");
    EXPECT_EQ(log.errors.size(), 1u);
}

TEST_F(LevelsTest, ContinuingCostsMoreEachTime) {
    // Loads the game's real settings, so a change of prices that breaks the rising order fails
    // here. The amounts themselves are free to change.
    const auto price = Current<Assets>().Load<OutOfSpaceConfig>("settings/out-of-space");
    EXPECT_GT(price->Cost(0), 0);
    EXPECT_GT(price->Cost(2), price->Cost(1));
}

TEST_F(LevelsTest, RequirementsCheckTheLevelItsTypeAndItsAttempts) {
    container->Bind<RequirementChecker>();
    const auto conditions = container->Make(*Classes::Find("LevelConditions"));
    Levels().SetCurrentLevel(2);
    // Two tracked starts of level 2 are the two attempts that the last case asks for.
    for (int attempt = 0; attempt < 2; ++attempt)
        container->Resolve<LevelTracker>().TrackStart(2, LevelType::Normal, {});
    // All cases look at level 2. MOD holds if the level can be divided by the value, as 2 can by
    // 2, and a value of 0 gives false instead of an error.
    struct {
        const char* condition;
        bool holds;
    } cases[] = {
        {R"({"__type": "RequirementLevelCheck", "Operator": ">=", "Value": 2})", true},
        {R"({"__type": "RequirementLevelCheck", "Operator": "<", "Value": 2})", false},
        {R"({"__type": "RequirementLevelCheck", "Operator": "MOD", "Value": 2})", true},
        {R"({"__type": "RequirementLevelCheck", "Operator": "MOD", "Value": 0})", false},
        {R"({"__type": "RequirementHardLevelCheck", "Operator": "!=", "Value": true, "LevelType": "Hard"})", true},
        {R"({"__type": "RequirementHardLevelCheck", "LevelType": "Normal"})", false},
        {R"({"__type": "RequirementLevelAttemptCheck", "Operator": "==", "Value": 2})", true},
    };
    for (const auto& [condition, holds] : cases) {
        // The "__type" in the text decides which class is created. The cast gives null if that is
        // no requirement, and the assertion then names the text.
        const auto requirement =
            CastShared<IRequirement>(JsonPolymorph::Deserialize(Json::Parse(condition), TypeOf<IRequirement>(), {}));
        ASSERT_TRUE(requirement) << condition;
        EXPECT_EQ(container->Resolve<RequirementChecker>().Check(*requirement), holds) << condition;
    }
}

TEST_F(LevelsTest, TestersCanPlayALevelWithAChosenSeed) {
    // Takes the place of the real starter and only keeps the level, so that the test can read the
    // seeds it would be played with.
    class Starter final : public ILevelStarter {
    public:
        void Play(LevelConfig level) override { played = std::move(level); }
        void Leave(Packs) override {}
        LevelConfig played;
    } starter;
    container->BindExternal<ILevelStarter>(starter);
    container->Bind(*Classes::Find("LevelsCheats"));
    Levels().SetCurrentLevel(5);
    const CheatItems cheats = TestersPage("LVLS", *container);
    const CheatItems& play = dynamic_cast<CheatItem::GroupV&>(*cheats[2]).Cheats;
    EXPECT_EQ(cheats[2]->Title.Get() + play[0]->Title.Get(), "Load Level 5Frame: 005-1");
    // Chooses the third option of the list. The button after it then passes on a level whose first
    // board has just that seed.
    play[0]->Execute(2);
    EXPECT_EQ(play[1]->Execute({}), CheatAction::Hide);
    ASSERT_EQ(starter.played.Boards[0].Seeds.size(), 1u);
    EXPECT_EQ(std::to_string(starter.played.Boards[0].Seeds[0].Seed),
              dynamic_cast<CheatItem::Dropdown&>(*play[0]).Options[2]);
    // The level stops at 1 and does not become zero or negative.
    cheats[0]->Execute(-5);
    EXPECT_EQ(Levels().CurrentLevel(), 1);
}

// ---- Playing a level -----------------------------------------------------------------------------------------------

TEST_F(LevelsTest, WinningTheLastBoardWinsTheLevel) {
    Levels().SetCurrentLevel(4);
    // Each board is a single row of three equal blocks with a tray of the same colour, so three
    // taps merge them and complete the board.
    BoardsManager& manager = Start({Read({"000"}, {Tray({0})}), Read({"111"}, {Tray({1})})});
    EXPECT_THAT(TakeTrace(), ElementsAre("camera", "stand at 0", "BOARD_STARTED 0-"));
    for (int x = 0; x < 3; ++x) manager.CurrentBoard().TryCollectBlock({x, 0});
    EXPECT_THAT(TakeTrace(), ElementsAre("BLOCK_MERGED 0+", "BOARD_COMPLETED 0+", "move to 1"));
    EXPECT_FALSE(manager.CurrentBoard().TryCollectBlock({0, 0}));  // the camera is still moving
    // A little longer than the one second of the camera's move, after which the next board starts.
    RunFor(1.1);
    EXPECT_THAT(TakeTrace(), ElementsAre("BOARD_STARTED 1-"));
    for (int x = 0; x < 3; ++x) manager.CurrentBoard().TryCollectBlock({x, 0});
    // The level goes up before the win flow runs, and the event names the level just won: 4, while
    // the current level is already 5.
    EXPECT_THAT(TakeTrace(), ElementsAre("BLOCK_MERGED 1+", "BOARD_COMPLETED 1+", "GAME_COMPLETED 1+", "LEVEL_UP 4",
                                         "counted", "win flow"));
    EXPECT_EQ(Levels().CurrentLevel(), 5);
}

TEST_F(LevelsTest, LostBoardCanBeContinued) {
    BoardsManager& manager = Start({Read({"0123456"}, {Tray({7})}), Read({"111"}, {Tray({1})})});
    TakeTrace();
    // Seven different colours, none of them the tray's 7, can neither merge nor leave the hand.
    // The seventh block fills it and the board is lost.
    for (int x = 0; x < 7; ++x) manager.CurrentBoard().TryCollectBlock({x, 0});
    EXPECT_THAT(TakeTrace(), ElementsAre("BOARD_COMPLETED 0-", "GAME_COMPLETED 0-", "lose flow 1"));
    EXPECT_EQ(Levels().CurrentLevel(), 1);
    // Continuing wakes up the same board, index 0, instead of building it anew.
    manager.CurrentBoard().ContinueGame().Forget();
    EXPECT_TRUE(manager.CurrentBoard().IsActive());
    EXPECT_EQ(manager.CurrentBoard().Index, 0);
    manager.Release();
    // After Release the manager no longer reacts to its boards, so even a dead end reaches no flow
    // and sends no event.
    manager.CurrentBoard().TriggerDeadEnd();
    EXPECT_THAT(TakeTrace(), ElementsAre());
}

TEST_F(LevelsTest, LeavingBetweenTwoBoardsDoesNotStartTheNextOne) {
    BoardsManager& manager = Start({Read({"000"}, {Tray({0})}), Read({"111"}, {Tray({1})})});
    for (int x = 0; x < 3; ++x) manager.CurrentBoard().TryCollectBlock({x, 0});
    TakeTrace();
    // Falls into the second of the camera's move. The wait below outlasts it, so a start that was
    // still pending would leave "BOARD_STARTED 1-" in the trace.
    manager.Release();
    RunFor(1.1);
    EXPECT_THAT(TakeTrace(), ElementsAre());
}

TEST_F(LevelsTest, TestersCanEndBoardsAndLetABotPlay) {
    BoardsManager& manager = Start({Read({"000"}, {Tray({0})}), Read({"111111"}, {Tray({1, 1})})});
    const CheatItems groups = TestersPage("CORE", *container);
    const auto press = [&](size_t group, size_t button) {
        dynamic_cast<CheatItem::GroupH&>(*groups[group]).Cheats[button]->Execute({});
    };
    // Hands the board to the bot, which completes it within the three seconds. The button next to
    // it gives the game back to the local player before the second board is over.
    press(1, 1);
    RunFor(3);
    EXPECT_THAT(trace, testing::Contains("BOARD_COMPLETED 0+"));
    press(1, 0);
    EXPECT_EQ(manager.CurrentBoard().Player()->PlayerType(), PlayerType::LocalPlayer);
    TakeTrace();
    press(0, 0);
    // The second press comes when the level is already won and must not add a line.
    press(0, 0);
    EXPECT_THAT(TakeTrace(),
                ElementsAre("BOARD_COMPLETED 1+", "GAME_COMPLETED 1+", "LEVEL_UP 1", "counted", "win flow"));
}

TEST_F(LevelsTest, WonLevelCountsAtOnceAndOnlyOnce) {
    BoardsManager& manager = Start({Read({"000"}, {Tray({0})})});
    // The board is completed only after its view has finished, here 3 seconds later. This
    // separates the moment the level counts from the moment the win is shown.
    container->Resolve<FakeBoardsView>().views[0]->duration = 3;
    TakeTrace();
    for (int x = 0; x < 3; ++x) manager.CurrentBoard().TryCollectBlock({x, 0});
    RunFor(0.1);
    EXPECT_THAT(TakeTrace(), ElementsAre("BLOCK_MERGED 0+", "LEVEL_UP 1", "counted"));
    const CheatItems groups = TestersPage("CORE", *container);
    // Ending the board by hand while the view is still busy must not count the level again: it
    // ends at 2, not at 3.
    dynamic_cast<CheatItem::GroupH&>(*groups[0]).Cheats[0]->Execute({});
    RunFor(4);
    EXPECT_THAT(TakeTrace(), ElementsAre("BOARD_COMPLETED 0+", "GAME_COMPLETED 0+", "win flow"));
    EXPECT_EQ(Levels().CurrentLevel(), 2);
}

// ---- Tricks --------------------------------------------------------------------------------------------------------

TEST_F(LevelsTest, TrickIsPaidOnlyIfTheBoardAcceptsIt) {
    // The first text is the row y = 1 and the empty one is y = 0, so the blocks are collected at y
    // = 1.
    BoardsManager& manager = Start({Read({"0123", "...."}, {Tray({0})})});
    auto& flow = container->Resolve<ApplyTrickFlow>();
    // Returns the lines written before any time passes. The wait afterwards lets the trick end,
    // for a running one would block the next call.
    const auto use = [&](TrickType type) {
        TakeTrace();
        flow.Do(MakeTrick(type, std::static_pointer_cast<BoardController>(manager.CurrentBoard().shared_from_this()),
                          [] { return Delay(1); }));
        flow.Do(MakeTrick(type, std::static_pointer_cast<BoardController>(manager.CurrentBoard().shared_from_this()),
                          [] { return Delay(1); }));  // is ignored, since the first one is still running
        const auto lines = TakeTrace();
        RunFor(3);
        return lines;
    };
    EXPECT_THAT(use(TrickType::Magnet), ElementsAre());  // there is only one block of colour 0
    for (int x = 0; x < 3; ++x) manager.CurrentBoard().TryCollectBlock({x, 1});
    // The one trick in stock is used, so nothing is paid.
    EXPECT_THAT(use(TrickType::UpShelf), ElementsAre("sound", "used UpShelf", "-1 on_level"));
    manager.CurrentBoard().TryCollectBlock({3, 1});
    // The stock is now empty: the coin buys one trick, which is used at once. Both counts are then
    // 0.
    EXPECT_THAT(use(TrickType::UpShelf),
                ElementsAre("sound", "used UpShelf", "paid up_shelf_buy", "1 buy", "-1 on_level"));
    EXPECT_THAT(use(TrickType::UpShelf), ElementsAre());  // the hand is empty
    container->Resolve<FakeStock>().coins = 0;
    manager.CurrentBoard().Model().Hand.AddBlock(BlockType::Block5);
    // Two lines, because the first call ends at the bank without starting a trick and so does not
    // hold up the second.
    EXPECT_THAT(use(TrickType::UpShelf), ElementsAre("bank coins_buy_trick", "bank coins_buy_trick"));
}

}  // namespace
