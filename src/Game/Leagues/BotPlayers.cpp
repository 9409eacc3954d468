/*
 * Creates bot opponents and recalculates their scores on demand. `Create` draws a seed once and
 * puts it into the bot's data. `CalculateScore` then replays the bot's season from that seed and
 * keeps no progress between calls, so the order and number of random draws must not change for
 * bots that already exist. The `Check` methods reject parameters with which the drawing or the
 * loops would fail, so they have to pass before a bot is created or scored.
 */
#include "Game/Leagues/BotPlayers.h"

#include <algorithm>
#include <cmath>

namespace Game {

DESCRIBE(BotPlayerData) {
    is.Stored<&BotPlayerData::Name>("Name");
    is.Stored<&BotPlayerData::TargetScore>("TargetScore");
    is.Stored<&BotPlayerData::Seed>("Seed");
    is.Stored<&BotPlayerData::Type, NumberForm<BotPlayerType>>("BotPlayerType");
    is.Stored<&BotPlayerData::StartDate, ClockForm>("StartDate");
    is.Stored<&BotPlayerData::EndDate, ClockForm>("EndDate");
    is.Stored<&BotPlayerData::Avatar>("Avatar");
}
DESCRIBE(ActiveBotParameters) {
    is.Stored<&ActiveBotParameters::MinScore>("MinScore");
    is.Stored<&ActiveBotParameters::MaxScore>("MaxScore");
    is.Stored<&ActiveBotParameters::MinScoreStep>("MinScoreStep");
    is.Stored<&ActiveBotParameters::MaxScoreStep>("MaxScoreStep");
}
DESCRIBE(InactiveBotParameters) {
    is.Stored<&InactiveBotParameters::IntervalDurationMinutes>("IntervalDurationMinutes");
    is.Stored<&InactiveBotParameters::IntervalGetScoreRatePercent>("IntervalGetScoreRatePercent");
    is.Stored<&InactiveBotParameters::IntervalScore>("IntervalScore");
}

namespace {

// The seed drives the simulated season and is also a part of `BotPlayerData::Id`, so two bots of
// one type with equal seeds would share an Id.
int NewSeed() { return UnseededRandom().Next(0, std::numeric_limits<int>::max()); }

void Require(bool isValid, const char* rule) {
    if (!isValid) throw JsonException(rule);
}

}  // namespace

// ---- Active bots ----------------------------------------------------------------------------------------------------

void ActiveBotParameters::Check() const {
    // `Create` draws from `MinScore` up to `MaxScore` + 1, and that range must not be reversed.
    Require(MinScore <= MaxScore, "\"MinScore\" can't be above \"MaxScore\"");
    // With a largest step of 0, `DrawSteps` would only add zeros, never reach its sum and loop
    // forever.
    Require(MaxScoreStep >= 1 && MinScoreStep <= MaxScoreStep,
            "\"MaxScoreStep\" must be at least 1 and not below \"MinScoreStep\"");
}

BotPlayerData ActiveBotParameters::Create(std::string name, std::string avatar, DateTime start, DateTime end) const {
    return {.Name = std::move(name),
            .TargetScore = UnseededRandom().Next(MinScore, MaxScore + 1),
            .Seed = NewSeed(),
            .Type = BotPlayerType::ActiveBot,
            .StartDate = start,
            .EndDate = end,
            .Avatar = std::move(avatar)};
}

// Splits `points` into random steps. The largest step is cut to what is left, so the sum ends
// exactly at `points` unless the smallest step is bigger than the rest. With 10 points and steps
// of 3 to 5, draws of 4 and 5 leave 1; the last step is then 3, and the sum 12. For positive
// `points` there is at least one step.
std::vector<int> ActiveBotParameters::DrawSteps(SeededRandom& random, int points) const {
    std::vector<int> steps;
    for (int sum = 0; sum < points; sum += steps.back())
        steps.push_back(random.Next(MinScoreStep, std::max(std::min(MaxScoreStep, points - sum) + 1, MinScoreStep)));
    return steps;
}

/// Simulates the season from its start; each day has three intervals. All steps of an interval are drawn, even if only
/// a part of it has passed, because the random numbers of later intervals depend on that.
int ActiveBotParameters::CalculateScore(const BotPlayerData& bot, DateTime now) const {
    using namespace std::chrono_literals;
    using Ticks = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
    constexpr double DaysInTick = 1.0 / 864e9;
    // Rounding down loses points on the way, and this line makes up for them. A target of 100 over
    // 7 days gives 2 + 8 + 3 = 13 points per day, or 91 in steps of 1, and the score jumps to 100
    // at the end.
    if (now >= bot.EndDate) return bot.TargetScore;

    const double days = static_cast<double>(Ticks(bot.EndDate - bot.StartDate).count()) * DaysInTick;
    const auto pointsPerDay = static_cast<float>(bot.TargetScore / days);
    const auto pointsOf = [=](float share) { return static_cast<int>(std::floor(pointsPerDay * share)); };
    // The shares add up to 1. A target of 700 over 7 days is 100 points per day, split into 15, 60
    // and 25.
    const std::pair<Ticks, int> intervals[] = {{6h, pointsOf(0.15f)}, {12h, pointsOf(0.6f)}, {6h, pointsOf(0.25f)}};

    SeededRandom random(bot.Seed);
    int score = 0;
    const Ticks limit = now - bot.StartDate;
    // `clock` is the time since the start of the season. If the season has not started, `limit` is
    // negative and the score stays 0.
    for (Ticks clock{}; clock < limit;) {
        for (const auto& [length, points] : intervals) {
            // An interval without points has no steps, and the pause below would be divided by
            // zero. The clock must still move on, or the loop would not end.
            if (points <= 0) {
                clock += length;
                continue;
            }
            const std::vector<int> steps = DrawSteps(random, points);
            // Spreads the steps evenly over the interval. 15 steps in 6 hours are 24 minutes
            // apart, so one hour after the start two steps have counted, at 24 and 48 minutes.
            const Ticks pause(std::llrint(static_cast<double>(length.count()) / static_cast<double>(steps.size())));
            for (const int step : steps) {
                clock += pause;
                // Leaves only this interval. The later ones of the day are still drawn, but the
                // clock is already past the limit, so they add nothing.
                if (clock > limit) break;
                score += step;
            }
        }
    }
    return score;
}

// ---- Passive bots ---------------------------------------------------------------------------------------------------

void InactiveBotParameters::Check() const {
    // The interval moves the clock in `CalculateScore`; with 0 minutes that loop would never end.
    Require(IntervalDurationMinutes >= 1, "\"IntervalDurationMinutes\" must be at least 1");
}

BotPlayerData InactiveBotParameters::Create(std::string name, std::string avatar, DateTime start, DateTime end) const {
    // `TargetScore` stays 0, because a passive bot has no planned total.
    return {.Name = std::move(name),
            .Seed = NewSeed(),
            .Type = BotPlayerType::PassiveBot,
            .StartDate = start,
            .EndDate = end,
            .Avatar = std::move(avatar)};
}

/// An interval counts as soon as it has begun.
int InactiveBotParameters::CalculateScore(const BotPlayerData& bot, DateTime now) const {
    constexpr int Percent = 100;
    SeededRandom random(bot.Seed);
    int score = 0;
    const std::chrono::minutes interval(IntervalDurationMinutes);
    // Draws once per begun interval, in order, so later calls repeat the earlier results and only
    // add new ones. With 60 minutes, a moment 90 minutes after the start has two draws. After
    // `EndDate` the score no longer changes.
    for (DateTime clock = bot.StartDate; clock < std::min(now, bot.EndDate); clock += interval) {
        if (random.Next(0, Percent + 1) < IntervalGetScoreRatePercent) score += IntervalScore;
    }
    return score;
}

}  // namespace Game
