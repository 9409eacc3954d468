/*
 * Drives a running game through league seasons by moving its clock, then compares scores, leagues,
 * coins, windows and analytics events with the expected ones. LeaguesTest supplies the shared
 * steps: Begin starts the game at the beginning of a season, SkipToNextSeason ends that season,
 * and EnterLeagues opens whatever the player should see next. Season refreshes the controller
 * before it reads, and the helpers League and Self rely on it. Tests about failures or delays bind
 * FakeLeaguesServer or SlowServer before they start the game. Tests about rewards compare the
 * coins with sums taken from the configuration, so they also notice double payments.
 */
#include "Core/Screens/Anchors/Anchor.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"
#include "Game/Leagues/LeaguesFinishSeasonFlow.h"
#include "Game/Leagues/LeaguesWindows.h"
#include "Game/Leagues/LocalLeaguesServer.h"
#include "Game/StoredGift.h"

namespace {

using namespace std::chrono_literals;

constexpr int64_t Hour = 3600;

/// A player of level 20 in a season that has just begun.
class LeaguesTest : public GameFixture {
protected:
    // The members are already constructed when this body runs, so the game can report to the same
    // object whose events the tests read.
    LeaguesTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }

    static LeaguesController& Leagues() { return Service<LeaguesController>(); }
    static const LeaguesConfig& Config() { return Service<LeaguesConfig>(); }
    // The refresh is not awaited. The result is current only if the server answers at once; while
    // an answer is delayed, this still returns the season known before.
    static const LeagueSeason& Season() {
        Leagues().Refresh().Forget();
        return Leagues().GetSeason();
    }
    static LeagueType League() { return Season().LeagueType; }
    static const LeaguePlayer& Self() { return Season().Self(); }
    static int SeasonNumber() { return Service<ProfileManager>().Get<LeaguesRecord>().SeasonNumber(); }
    // Moves to the first second of the next season, which already belongs to that season. For
    // example, 100 hours into a season of 168 hours the clock moves by 68 hours; exactly at a
    // start it moves by a whole season.
    static void SkipToNextSeason() {
        const DateTime now = TimeMachine::Now();
        MoveClock((Config().GetSeasonStart(now) + Config().SeasonDuration() - now).count());
    }
    // The order matters: the clock is set to a season start before the first season begins, so
    // that a test has the whole season ahead of it. The events are cleared last, which keeps those
    // of the preparation out of the expectations.
    void Begin() {
        DisableEvents();
        Start(20);
        SkipToNextSeason();
        ComeHome();
        CloseAll();
        Leagues().StartFirstSeason().Forget();
        analytics.events.clear();
    }
    /// Returns the coins for the first seasons of a player who wins each of them, and therefore moves up each time.
    static int64_t CoinsOfSeasons(int seasons) {
        int64_t coins = 0;
        for (int season = 0; season < seasons; ++season) {
            const auto league = static_cast<LeagueType>(std::min(season, 5));
            coins += CoinsIn(Config().GetLeagueConfig(league).FirstPositionReward);
            coins += CoinsIn(Config().GetSeasonEndReward(league, static_cast<LeagueType>(std::min(season + 1, 5))));
        }
        return coins;
    }
    static bool HasMark() {
        // Gives the button a few frames to update its mark after the state has changed.
        RunFor(0.1);
        return Current<AnchorManager>().GetAnchor("leaderboard.button")->Owner().Find("Mark")->IsActive();
    }
    void EnterLeagues() {
        EXPECT_TRUE(TapButton("Leagues"));
        RunFor(1);
    }
    /// Returns what the open result shows: "position_1", or the player's next league. Empty if no result is open.
    static std::string ShownResult() {
        const auto window = Service<WindowManager>().Find(LeaguesRewardsWindowModel::Class().name);
        return window ? dynamic_cast<LeaguesRewardsWindowModel&>(*window).Look : "";
    }
    static bool IsListOpen() { return Service<WindowManager>().Find(LeaderboardWindowModel::Class().name) != nullptr; }

    /// Whether the player's own row is visible in the list, below the stairs with the leagues.
    static bool IsOwnRowVisible() {
        std::vector<LeaderboardItemView*> rows;
        for (const auto& root : Current<Scene>().Roots())
            std::ranges::copy(root->GetAllInChildren<LeaderboardItemView>(), std::back_inserter(rows));
        EXPECT_EQ(rows.size(), 30u);
        const SceneObject& own = (*std::ranges::find_if(rows, &LeaderboardItemView::IsSelf))->Owner();
        // Rows exist in the scene even when they are scrolled out of sight, as the count of 30
        // shows. Finding the row is therefore not enough, and its position on the screen decides.
        const float height = Camera::Of(own.Layer)->WorldToScreen(own.GetTransform().Position()).y;
        return height > 0 && height < 1280;
    }

    FakeAnalytics analytics;
    const LogLines log;
};

// The rule that the cases pin down: with fewer than five better players one moves up, otherwise
// with fewer than five worse players one moves down. Moving up is decided first, so 4 better, 25
// equal and 0 worse still leads from Silver1 to Silver2. With 5 better, 20 equal and 4 worse the
// player drops to Bronze2. At both ends of the leagues the player stays.
TEST_F(LeaguesTest, PlayersWithEqualScoresMoveToTheSameLeague) {
    Launch().Forget();
    RunFor(1);
    const auto scoresOf = [](int better, int equal, int worse) {
        // Each resize fills only the added places, so the list runs from 9 through 5 to 1. The
        // player's own score is 5, and the three numbers of each case add up to the 29 other
        // players.
        std::vector<int> scores(static_cast<size_t>(better), 9);
        scores.resize(static_cast<size_t>(better + equal), 5);
        scores.resize(static_cast<size_t>(better + equal + worse), 1);
        return scores;
    };
    const struct {
        LeagueType league;
        int better, equal, worse;  // numbers of other players, compared with the score of this one
        LeagueType next;
    } cases[] = {
        {LeagueType::Silver1, 4, 0, 25, LeagueType::Silver2}, {LeagueType::Silver1, 4, 25, 0, LeagueType::Silver2},
        {LeagueType::Silver1, 5, 0, 24, LeagueType::Silver1}, {LeagueType::Silver1, 24, 0, 5, LeagueType::Silver1},
        {LeagueType::Silver1, 5, 20, 4, LeagueType::Bronze2}, {LeagueType::Gold2, 0, 0, 29, LeagueType::Gold2},
        {LeagueType::Bronze1, 29, 0, 0, LeagueType::Bronze1},
    };
    for (const auto& [league, better, equal, worse, next] : cases)
        EXPECT_EQ(Config().GetNextLeague(league, 5, scoresOf(better, equal, worse)), next)
            << EnumToText(league) << ", players with a better score: " << better << ", with a worse one: " << worse;
}

TEST(LeaderBoardTest, PlayersWithEqualScoresCanShareAPosition) {
    LeaderBoard players;
    for (const int score : {9, 9, 7, 5, 5}) players.push_back({.Score = score});
    // Reads the positions afresh at each call, since both calculations below overwrite them in the
    // same board.
    const auto positions = [&] {
        std::vector<int> all;
        for (const LeaguePlayer& player : players) all.push_back(player.Position);
        return all;
    };
    CalculatePositions(players);
    EXPECT_THAT(positions(), ElementsAre(1, 2, 3, 4, 5));
    CalculatePositionsShared(players);
    // Shared positions leave no gap: after two players in position 1, the score 7 gets position 2
    // and not 3.
    EXPECT_THAT(positions(), ElementsAre(1, 1, 2, 3, 3));
}

/// A fake server that can be unreachable or slow.
class FakeLeaguesServer final : public ILeaguesServer {
public:
    // The players are listed as given and are not sorted here, so a test has to fill the two lists
    // in descending order around the player's score. The answer is complete at once and contains a
    // single season.
    Task<std::vector<LeagueSeason>> GetSeasons(std::string userId) override {
        LeaderBoard players;
        for (const int other : better) players.push_back({.Score = other});
        players.push_back({.Id = userId, .Score = score, .IsSelf = true});
        for (const int other : worse) players.push_back({.Score = other});
        CalculatePositions(players);
        return Done(std::vector<LeagueSeason>{{start, start + 168h, LeagueType::Silver1, players}});
    }
    // As this is a coroutine, the simulated failure ends up in the returned task instead of being
    // thrown at the caller. Otherwise the points are added only once the answer is set, and a
    // single TrySet releases every call that is waiting by then.
    Task<int> SubmitScore(int points, std::string, DateTime) override {
        if (isUnreachable) throw std::runtime_error("Simulated network failure");
        co_await answer.GetTask();
        co_return score += points;
    }
    void ForgetSeason(DateTime) override {}
    void CheatChangeLeague(LeagueType, DateTime) override {}
    void CheatReset() override {}

    // The season is one hour old when the server is created and still has 167 hours to run, so it
    // does not end during a test that leaves the clock alone.
    const DateTime start = TimeMachine::Now() - 1h;
    int score = 0;
    std::vector<int> better, worse;
    bool isUnreachable = false;
    TaskSource<> answer;
};

// The first point fails and has to be kept by the controller; the next two are won while the
// server has not answered. A final score of 2 would mean that the failed point was lost, and more
// than 3 that a point was sent again although it was already on its way.
TEST_F(LeaguesTest, SubmitsEachPointOnceToAnUnreliableServer) {
    FakeLeaguesServer server;
    Current<RootContainer>().container->BindExternal<ILeaguesServer>(server);
    DisableEvents();
    Start(20);
    server.isUnreachable = true;
    Leagues().OnLevelWon(20);
    EXPECT_THAT(log.errors, ElementsAre("Unable to submit score: Simulated network failure"));
    server.isUnreachable = false;
    Leagues().OnLevelWon(20);
    Leagues().OnLevelWon(20);
    EXPECT_EQ(server.score, 0) << "Points should not be counted before the server has answered";
    server.answer.TrySet();
    RunFor(0.1);
    EXPECT_EQ(server.score, 3);
    EXPECT_EQ(Self().Score, 3);
    // This league comes from the fake server and confirms that the controller uses it.
    EXPECT_EQ(League(), LeagueType::Silver1);
}

/// Five players move up and five move down, each together with all players who have the same score.
TEST_F(LeaguesTest, ListShowsWhichPlayersWouldMoveUpOrDown) {
    FakeLeaguesServer server;
    Current<RootContainer>().container->BindExternal<ILeaguesServer>(server);
    DisableEvents();
    Start(20);
    ComeHome();
    CloseAll();
    // The fifth player has 50 points, so the sixth and seventh move up as well: seven in total, of
    // whom the first three are shown apart. From the bottom, the fifth player has 3 points, which
    // takes all eight players with that score down.
    server.better = {90, 80, 70, 60, 50, 50, 50, 9, 9, 9};
    server.score = 3;
    server.worse = std::vector<int>(7, 3);
    EnterLeagues();
    // Groups the scores by the name of the list around each row, in the order of the rows. The
    // expectations therefore check the sorting too.
    std::map<std::string, std::vector<int>> zones;
    for (const auto& root : Current<Scene>().Roots()) {
        for (const auto* row : root->GetAllInChildren<LeaderboardItemView>())
            zones[row->Owner().GetInParents<ListView>()->Owner().Name].push_back(row->Model.Player.Score);
    }
    EXPECT_THAT(zones["Top"], ElementsAre(90, 80, 70));
    EXPECT_THAT(zones["Up"], ElementsAre(60, 50, 50, 50));
    EXPECT_THAT(zones["Stay"], ElementsAre(9, 9, 9));
    EXPECT_EQ(zones["Down"].size(), 8u)
        << "The player should move down together with the seven others who have the same score";
}

TEST_F(LeaguesTest, ScoresDoNotChangeInTheLastMinute) {
    Begin();
    auto& server = Service<LocalLeaguesServer>();
    const auto& record = Service<ProfileManager>().Get<LocalLeaguesServerRecord>();
    std::vector<LocalLeaguesServerSeason> seasons;
    for (const auto& [league, name] : NamesOf<LeagueType>) {
        server.CheatChangeLeague(league, record.Seasons.back().EndDate);
        // Stores a copy, because the record is live and the next round changes the league of the
        // season with the same end date. Afterwards there is one season for each league, and all
        // of them end at the same time.
        seasons.push_back(record.Seasons.back());
    }
    const auto scores = [&] {
        std::vector<std::vector<int>> all;
        for (const auto& season : seasons) {
            all.emplace_back();
            for (const LeaguePlayer& player : server.GetLeaderBoard(season, "")) all.back().push_back(player.Score);
        }
        return all;
    };
    // Stops 60 seconds before the end. The second move lands exactly on the end date, so the
    // comparison covers the whole last minute including its final moment.
    MoveClock((seasons.front().EndDate - TimeMachine::Now()).count() - 60);
    const auto before = scores();
    MoveClock(60);
    EXPECT_EQ(scores(), before);
}

/// A slow server. Its answers describe the situation at the time of the request.
class SlowServer final : public ILeaguesServer {
public:
    // The real answer is fetched first and held back afterwards, which makes it outdated when it
    // arrives. The delay is read once per request, so a test can slow down one request and set the
    // delay back to zero for those that follow. Submitting is not delayed, only the seasons
    // requested around it.
    Task<std::vector<LeagueSeason>> GetSeasons(std::string userId) override {
        std::vector<LeagueSeason> seasons = co_await Server().GetSeasons(userId);
        if (delay > 0) co_await Delay(delay);
        co_return seasons;
    }
    Task<int> SubmitScore(int score, std::string userId, DateTime endDate) override {
        return Server().SubmitScore(score, userId, endDate);
    }
    void ForgetSeason(DateTime endDate) override { Server().ForgetSeason(endDate); }
    void CheatChangeLeague(LeagueType league, DateTime endDate) override {
        Server().CheatChangeLeague(league, endDate);
    }
    void CheatReset() override { Server().CheatReset(); }

    double delay = 0;

private:
    // The local server is made at the first request and not in a constructor, because the tests
    // create this object before Begin starts the game. It is then kept, so that all calls work on
    // the same server.
    ILeaguesServer& Server() {
        if (!_server) _server = Current<RootContainer>().container->Make<LocalLeaguesServer>();
        return *_server;
    }
    std::shared_ptr<LocalLeaguesServer> _server;
};

TEST_F(LeaguesTest, DoubleTapOpensTheLeaguesOnce) {
    SlowServer server;
    Current<RootContainer>().container->BindExternal<ILeaguesServer>(server);
    Begin();
    Leagues().SubmitScore(1000);
    const int64_t coins = Coins();
    SkipToNextSeason();
    server.delay = 0.5;
    // The second tap comes after 0.2 seconds, while the answer to the first one still needs 0.3
    // seconds. Both taps are thus under way before any window can open.
    const auto tapTwice = [&] {
        EXPECT_TRUE(TapButton("Leagues"));
        RunFor(0.2);
        EXPECT_TRUE(TapButton("Leagues"));
        RunFor(3);
    };
    tapTwice();
    EXPECT_EQ(ShownResult(), "position_1");
    CloseAll();
    EXPECT_EQ(analytics.Of("tournament_end").size(), 1u);
    // One season must be paid once. If both taps had finished it, the coins and the number of
    // tournament_end events would be doubled.
    EXPECT_EQ(Coins(), coins + CoinsOfSeasons(1));
    tapTwice();
    EXPECT_TRUE(IsListOpen());
    ASSERT_TRUE(TapButton("Close"));
    RunFor(1);
    // Closing once has to be enough; a second list opened by the second tap would still be found
    // here.
    EXPECT_FALSE(IsListOpen());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// The player has seen how the seasons ended while an older request was still pending.
TEST_F(LeaguesTest, LateResponseDoesNotEndASeasonAgain) {
    SlowServer server;
    Current<RootContainer>().container->BindExternal<ILeaguesServer>(server);
    Begin();
    // Lets MaxSeasons - 1 seasons end without opening the leagues, so that several results are
    // waiting when the old answer comes in.
    for (size_t season = 1; season < ILeaguesServer::MaxSeasons; ++season) {
        Leagues().SubmitScore(1000);
        SkipToNextSeason();
    }
    Leagues().Refresh().Forget();
    // Slows down only the request made by the next line. The tap in EnterLeagues is answered at
    // once and overtakes it.
    server.delay = 1;
    Leagues().SubmitScore(1);
    server.delay = 0;
    EnterLeagues();
    CloseAll();
    const int number = SeasonNumber();
    // Leaves enough time for the old answer to arrive. If the controller accepted it, finished
    // seasons would return and the number or the completed state would change.
    RunFor(3);
    EXPECT_EQ(SeasonNumber(), number);
    EXPECT_FALSE(Leagues().IsSeasonCompleted());

    server.delay = 1;
    Leagues().Refresh().Forget();  // its answer does not contain the next season yet
    server.delay = 0;
    SkipToNextSeason();
    EnterLeagues();
    CloseAll();
    RunFor(3);
    EXPECT_EQ(SeasonNumber(), number + 1);
    EXPECT_FALSE(Leagues().IsSeasonCompleted());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LeaguesTest, EveryMomentBelongsToOneSeason) {
    Launch().Forget();
    RunFor(1);
    const DateTime first(1704067200s);
    // A season includes its start but not its end: one second before 168 hours is still the first
    // season, and exactly 168 hours is the second. Times before the first season are assigned to
    // the first one.
    const std::pair<DateTime, DateTime> cases[] = {{first - 99h, first},
                                                   {first, first},
                                                   {first + 168h - 1s, first},
                                                   {first + 168h, first + 168h},
                                                   {first + 52 * 168h + 1s, first + 52 * 168h}};
    for (const auto& [now, start] : cases) EXPECT_EQ(Config().GetSeasonStart(now), start);
}

/// The player does not need to open the leagues for the point.
TEST_F(LeaguesTest, WonLevelScoresAPointInTheList) {
    DisableEvents();
    Start(13);
    SkipToNextSeason();
    WinAndComeHome();
    EXPECT_FALSE(Leagues().IsOpen());
    EnterLeagues();
    // After level 13 the leagues are still closed, so the button must not open the list. The win
    // in level 14 is the first one that scores.
    EXPECT_FALSE(IsListOpen());
    Play(14);
    WinAndComeHome();
    EXPECT_EQ(Self().Score, 1);
    EXPECT_EQ(Self().Position, 1) << "The player should be first before anyone else has scored";
    EXPECT_EQ(Service<ItemManager>().Amount(Config().GetLeagueConfig(LeagueType::Bronze1).Token), 1);
    EXPECT_THAT(analytics.Of("tournament_token_get"), ElementsAre("tournament_token_get 1 Bronze1 1 None 1 1"));

    // After three days other players have overtaken the single point. The player's row then lies
    // further down, and the list has to scroll to it. With 100 more points the same check covers
    // the top of the list.
    MoveClock(72 * Hour);
    const LeaderBoard players = Season().Players;
    EXPECT_EQ(players.size(), 30u);
    EXPECT_GT(players.front().Score, 5);
    EXPECT_GT(Self().Position, 5);
    EnterLeagues();
    ASSERT_TRUE(IsListOpen());
    RunFor(2);
    EXPECT_TRUE(IsOwnRowVisible());
    CloseAll();
    Leagues().SubmitScore(100);
    EnterLeagues();
    RunFor(2);
    EXPECT_TRUE(IsOwnRowVisible()) << "The list should also show the player's row if it is the first one";
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LeaguesTest, SeasonEndGrantsTheCupAndTheLeagueReward) {
    Begin();
    Leagues().SubmitScore(1000);
    const int64_t coins = Coins();
    SkipToNextSeason();
    // The old season is over but its result has not been shown yet. Self therefore still describes
    // that season, while these two points wait for the next one and appear after both windows are
    // closed.
    Leagues().SubmitScore(2);
    EXPECT_EQ(Self().Score, 1000) << "Points won after the end of a season should count for the next one";
    EXPECT_TRUE(HasMark());
    EnterLeagues();
    EXPECT_EQ(ShownResult(), "position_1");
    // The league changes as soon as the result opens, but the coins follow window by window: the
    // cup is paid by the first tap, and the reward for entering Bronze2 when the second window
    // closes.
    EXPECT_EQ(League(), LeagueType::Bronze2) << "The player should already be in the new league";
    EXPECT_EQ(Coins(), coins);
    Current<Input>().Tap({20, 1000});  // next to the cup
    RunFor(1);
    const int64_t cup = CoinsIn(Config().GetLeagueConfig(LeagueType::Bronze1).FirstPositionReward);
    EXPECT_EQ(Coins(), coins + cup);
    EXPECT_EQ(ShownResult(), "Bronze2");
    ASSERT_TRUE(TapButton("Close"));
    RunFor(1);
    EXPECT_EQ(Coins(), coins + cup + CoinsIn(Config().GetLeagueConfig(LeagueType::Bronze2).EnterLeagueReward));
    EXPECT_EQ(Self().Score, 2);
    EXPECT_FALSE(HasMark());
    EXPECT_EQ(Service<ItemManager>().Amount(Config().GetLeagueConfig(LeagueType::Bronze2).Token), 2);
    EnterLeagues();
    EXPECT_TRUE(IsListOpen());
    EXPECT_THAT(analytics.Of("tournament_end"), ElementsAre("tournament_end upgrade Bronze1 1 None 1000 1"));
    EXPECT_THAT(analytics.Of("tournament_start"), ElementsAre("tournament_start Bronze2 2 None 2 1"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LeaguesTest, ResultReplacesTheOpenListWhenTheSeasonEnds) {
    Begin();
    Leagues().SubmitScore(1000);
    EnterLeagues();
    EXPECT_TRUE(IsListOpen());
    SkipToNextSeason();
    // There is no tap here: the open list has to notice the end of the season by itself and give
    // way to the result.
    RunFor(1);
    EXPECT_FALSE(IsListOpen());
    EXPECT_EQ(ShownResult(), "position_1");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LeaguesTest, LongAbsenceCostsOnlyOneLeague) {
    Begin();
    Service<ILeaguesServer>().CheatChangeLeague(LeagueType::Gold1, Season().EndDate);
    // Nothing refreshes the leagues during these six weeks, so the missed seasons are not joined.
    // Only the season in which the player took part counts, which leads from Gold1 to Silver2 and
    // to season number 2.
    MoveClock(6 * 168 * Hour);
    EnterLeagues();
    EXPECT_EQ(ShownResult(), "Silver2") << "A long absence should cost only one league";
    EXPECT_EQ(SeasonNumber(), 2);
    CloseAll();
    EXPECT_EQ(analytics.Of("tournament_get_reward").size(), 0u);
    EXPECT_LE(TimeMachine::Now(), Season().EndDate);
}

/// The player only opens the game and wins no level.
TEST_F(LeaguesTest, ShowsBothResultsAfterMovingDownTwice) {
    Begin();
    Service<ILeaguesServer>().CheatChangeLeague(LeagueType::Silver1, Season().EndDate);
    for (int week = 0; week < 2; ++week) {
        SkipToNextSeason();
        // Unlike in a long absence, the refresh in each week makes the player join the new season.
        // Both seasons then end without a point, from Silver1 to Bronze2 and on to Bronze1.
        Leagues().Refresh().Forget();
    }
    EnterLeagues();
    EXPECT_EQ(ShownResult(), "Bronze2");
    TapButton("Close");
    RunFor(1);
    EXPECT_EQ(ShownResult(), "Bronze1");
}

TEST_F(LeaguesTest, OpenListShowsNewScores) {
    Begin();
    EnterLeagues();
    MoveClock(5 * 24 * Hour);
    RunFor(1);
    std::vector<int> seen, now;
    for (const auto& root : Current<Scene>().Roots()) {
        for (const auto* row : root->GetAllInChildren<LeaderboardItemView>()) seen.push_back(row->Model.Player.Score);
    }
    for (const LeaguePlayer& player : Season().Players) now.push_back(player.Score);
    // Compares the sequences and not only the values, so rows with new scores must also have moved
    // to their new places.
    EXPECT_EQ(seen, now);
}

/// The player keeps winning, but opens the leagues only after weeks.
TEST_F(LeaguesTest, EverySeasonIsPaidEvenWeeksLater) {
    Begin();
    const int64_t coins = Coins();
    // The rounds add up to nine finished seasons, hence number 10 at the end. The coins were read
    // before the first round, so the sum is checked over all seasons so far: two after the first
    // round, nine after the second.
    for (const int seasons : {2, 7}) {
        SCOPED_TRACE(seasons);
        for (int season = 0; season < seasons; ++season) {
            Leagues().OnLevelWon(20);
            Leagues().SubmitScore(1000);
            SkipToNextSeason();
        }
        EnterLeagues();
        EXPECT_EQ(ShownResult(), "position_1");
        // A season can show two windows, one for the position and one for the league, which makes
        // 4 and then 14 to close. Rewards that are offered as gifts are taken at home afterwards.
        for (int window = 0; window < 2 * seasons; ++window) {
            TapButton("Close");
            RunFor(1);
        }
        ComeHome();
        while (TapButton("Take")) RunFor(3);
        CloseAll();
        EXPECT_EQ(Coins(), coins + CoinsOfSeasons(SeasonNumber() - 1));
        EnterLeagues();
        EXPECT_TRUE(IsListOpen());
        CloseAll();
    }
    EXPECT_EQ(SeasonNumber(), 10);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LeaguesTest, WrongClockNeitherCostsNorEarnsRewards) {
    Begin();
    Leagues().SubmitScore(1000);
    // Begin has put the clock at the start of the season, so twelve hours earlier is before this
    // season.
    MoveClock(-12 * Hour);
    EXPECT_EQ(Self().Score, 1000) << "Setting the clock back by twelve hours should not change the score";
    MoveClock(12 * Hour + 100 * 168 * Hour);
    // This point is won under a clock that is 100 weeks ahead. It must neither end the running
    // season nor be added to its 1000 points.
    Leagues().SubmitScore(1);
    MoveClock(-100 * 168 * Hour);
    EXPECT_FALSE(Leagues().IsSeasonCompleted());
    EXPECT_EQ(Self().Score, 1000) << "The season should continue once the clock is right again";

    SkipToNextSeason();
    EnterLeagues();
    CloseAll();
    const int64_t coins = Coins();
    // Returns to the season that has already been paid. The skip below then ends it a second time
    // by the clock, and the coins must stay as they are.
    MoveClock(-168 * Hour);
    EnterLeagues();
    EXPECT_TRUE(IsListOpen());
    EXPECT_EQ(League(), LeagueType::Bronze2);
    CloseAll();
    SkipToNextSeason();
    EnterLeagues();
    CloseAll();
    EXPECT_EQ(Coins(), coins) << "The same season should not be rewarded twice";
}

class LeaguesTutorialTest : public LeaguesTest {
protected:
    // Expects a game started by Begin. Coming home after the reset gives the tutorial the occasion
    // to start, and the last two seconds let its mask appear.
    void StartTutorial() {
        Service<TutorialManager>().Reset(*tutorial);
        ComeHome();
        CloseAll();
        RunFor(2);
    }
    static bool IsMaskShown() { return Service<TutorialUIController>().Find(MaskUIModel::Class().name) != nullptr; }
    const std::shared_ptr<TutorialScriptConfig> tutorial =
        Current<Assets>().Load<TutorialScriptConfig>("tutorials/leagues");
};

TEST_F(LeaguesTutorialTest, LeadsThePlayerToTheNewlyOpenedLeagues) {
    Begin();
    StartTutorial();
    // Tries a button and the back key, which the tutorial has to block: the mask stays, the list
    // stays as it was and no board opens. The result of the tap is ignored, since a blocked button
    // may not react.
    const auto tapElsewhere = [&](const char* button) {
        const bool wasListOpen = IsListOpen();
        TapButton(button);
        Current<Input>().PressKey(Input::Key::Back);
        RunFor(2);
        EXPECT_TRUE(IsMaskShown()) << button;
        EXPECT_EQ(IsListOpen(), wasListOpen) << button;
        EXPECT_FALSE(CurrentBoard()) << button;
    };
    EXPECT_FALSE(IsListOpen());
    for (const char* button : {"Play", "Settings", "Bank"}) tapElsewhere(button);
    EnterLeagues();
    EXPECT_TRUE(IsListOpen());
    RunFor(1);
    tapElsewhere("Close");
    ASSERT_TRUE(TapButton("Info"));
    RunFor(1);
    EXPECT_FALSE(IsMaskShown());
    EXPECT_TRUE(Service<WindowManager>().Find(WindowModel::Class().name));
    EXPECT_TRUE(Service<TutorialManager>().IsCompleted(*tutorial));
    EXPECT_EQ(analytics.Of("tournament_tutorial_complete").size(), 1u);
}

TEST_F(LeaguesTutorialTest, ShowsTheResultFirstIfTheFirstSeasonIsOver) {
    Begin();
    Leagues().SubmitScore(1000);
    SkipToNextSeason();
    StartTutorial();
    ASSERT_TRUE(IsMaskShown());
    EnterLeagues();
    // The waiting results come before the list even during the tutorial. They must not complete
    // it; that takes the tap on Info in the list.
    for (const char* end : {"position_1", "Bronze2"}) {
        EXPECT_EQ(ShownResult(), end);
        EXPECT_TRUE(TapButton("Close"));
        RunFor(2);
    }
    EXPECT_TRUE(IsListOpen());
    ASSERT_TRUE(TapButton("Info"));
    RunFor(1);
    EXPECT_FALSE(IsMaskShown());
    EXPECT_TRUE(Service<TutorialManager>().IsCompleted(*tutorial));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// Whenever the game is killed, the cup and the league reward of every won season are paid exactly once.
TEST_F(LeaguesTest, KillingTheGameNeitherLosesNorDuplicatesRewards) {
    // Prepares the saved profile with which the rounds below launch. The endless loop keeps the
    // game running until it is killed.
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Begin();
        SaveProfile();
        reportStep();
        while (true) RunFor(1);
    });
    for (int round = 0; round < 10; ++round) {
        // The first argument runs through 1, 1, 2, 2, 3, 3, 4, 4, 1, 1. Each value thus meets an
        // even round, where two seasons end before the leagues open, and an odd one with a single
        // season.
        PlayUntilKilled(1 + round / 2 % 4, round * 3000, [&](const auto& reportStep) {
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            Launch().Forget();
            RunFor(3);
            // Takes all gifts, since none is kept for more than 30 days.
            while (!Service<ProfileManager>().Get<RewardProfile>().Records().empty()) {
                TapButton("Close");
                TapButton("Take");
                RunFor(0.5);
            }
            while (true) {
                // The profile may come from a game that was killed after the points had been
                // saved, so they are added only if they are missing.
                if (Self().Score < 1000) Leagues().SubmitScore(1000);
                SkipToNextSeason();
                if (round % 2 == 0) {  // the player opens the leagues only after two weeks
                    Leagues().SubmitScore(1000);
                    SkipToNextSeason();
                }
                PauseAfterGift([] { Service<LeaguesFinishSeasonFlow>().Do().Forget(); }, reportStep);
                for (int window = 0; window < 3; ++window) {
                    RunFor(1);
                    TapButton("Close");
                    TapButton("Take");
                    RunFor(0.05);
                    PauseForDisk(reportStep);
                }
            }
        });
    }
    Launch().Forget();
    RunFor(1);
    Service<RewardManager>().Restore = nullptr;
    for (int state = 0; state < 3; ++state) ComeHome();
    // Without a finished season the two checks below would hold trivially.
    EXPECT_GT(SeasonNumber(), 1);
    EXPECT_EQ(League(), static_cast<LeagueType>(std::min(SeasonNumber() - 1, 5)));
    // Apart from the 50 coins, the balance must consist of season rewards. A lost payment makes it
    // smaller and a repeated one larger.
    EXPECT_EQ(Coins(), 50 + CoinsOfSeasons(SeasonNumber() - 1));
}

}  // namespace
