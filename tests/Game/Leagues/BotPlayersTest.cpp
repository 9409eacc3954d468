/*
 * Pins down the scores that simulated league players have at given moments, and the form in which
 * they are saved. A bot holds a seed, a type and its dates but no score; the parameters compute
 * the score from these and the time. The tests therefore build bots with fixed values and ask for
 * scores at chosen times.
 */
#include "Game/Leagues/BotPlayers.h"

#include "Core/Basics/Json/Json.h"
#include "Support.h"

using namespace Game;
using namespace std::chrono_literals;

namespace {

constexpr DateTime Start(1704067200s), End = Start + 168h;

TEST(BotPlayersTest, PassiveBotsScoreNowAndThen) {
    const InactiveBotParameters hourly{.IntervalDurationMinutes = 60, .IntervalGetScoreRatePercent = 50};
    const BotPlayerData bot{.Seed = 42, .Type = BotPlayerType::PassiveBot, .StartDate = Start, .EndDate = End};
    // With one chance per hour, nothing is scored at 3600s and the first point appears a second
    // later. The bounds hold too: a time before the start gives 0, and 999h gives the same 91 as
    // the end at 168h.
    const std::pair<std::chrono::seconds, int> cases[] = {{-1h, 0}, {0s, 0},   {3600s, 0}, {3601s, 1},
                                                          {10h, 5}, {24h, 14}, {168h, 91}, {999h, 91}};
    for (const auto& [time, score] : cases) EXPECT_EQ(hourly.CalculateScore(bot, Start + time), score) << time.count();
    EXPECT_EQ(bot.Id(), "PassiveBot_42");
}

TEST(BotPlayersTest, ActiveBotsScoreEveryDayAndReachTheirTarget) {
    const ActiveBotParameters steps{.MinScore = 100, .MaxScore = 100, .MinScoreStep = 1, .MaxScoreStep = 3};
    const BotPlayerData bot{.TargetScore = 100, .Seed = 42, .StartDate = Start, .EndDate = End};
    // The pace is 13 points a day at first, 39 after three days, yet the target of 100 is met
    // exactly at 168h.
    const std::pair<std::chrono::seconds, int> cases[] = {{0s, 0},   {6h, 2},   {12h, 6},   {18h, 10},
                                                          {24h, 13}, {72h, 39}, {168h, 100}};
    for (const auto& [time, score] : cases) EXPECT_EQ(steps.CalculateScore(bot, Start + time), score) << time.count();
}

TEST(BotPlayersTest, ScoresNeverDecrease) {
    const ActiveBotParameters active{.MinScore = 0, .MaxScore = 300, .MinScoreStep = 3, .MaxScoreStep = 5};
    const InactiveBotParameters passive{.IntervalDurationMinutes = 7, .IntervalGetScoreRatePercent = 30};
    for (int round = 0; round < 50; ++round) {
        const BotPlayerData one = active.Create("one", "", Start, End), other = passive.Create("other", "", Start, End);
        int ones = 0, others = 0;
        for (DateTime now = Start; now <= End; now += 97min) {
            // Compares the new score with the previous one, because std::exchange stores the new
            // value but returns the old.
            EXPECT_GE(active.CalculateScore(one, now), std::exchange(ones, active.CalculateScore(one, now)));
            EXPECT_GE(passive.CalculateScore(other, now), std::exchange(others, passive.CalculateScore(other, now)));
        }
    }
}

TEST(BotPlayersTest, RejectsParametersThatWouldLoopForever) {
    EXPECT_NO_THROW(ActiveBotParameters().Check());
    EXPECT_THROW(ActiveBotParameters{.MaxScoreStep = 0}.Check(), JsonException);
    EXPECT_THROW(InactiveBotParameters{.IntervalDurationMinutes = 0}.Check(), JsonException);
}

TEST(BotPlayersTest, AreSavedWithoutTheirScore) {
    const BotPlayerData bot{"gamer_1a2b", 28, 7, BotPlayerType::PassiveBot, Start, End, "face"};
    const std::string json = Json::Serialize(bot);
    // Dates are saved as seconds and the type as a number: 1704067200 plus 168 hours of 3600
    // seconds is 1704672000.
    EXPECT_EQ(json, R"({"Name":"gamer_1a2b","TargetScore":28,"Seed":7,"BotPlayerType":1,"StartDate":1704067200,)"
                    R"("EndDate":1704672000,"Avatar":"face"})");
    EXPECT_EQ(Json::Deserialize<BotPlayerData>(json).EndDate, End);
}

}  // namespace
