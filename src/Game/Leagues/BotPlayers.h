#pragma once

#include <fmt/format.h>

#include "Core/Basics/Random/Random.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Game/Game.h"

namespace Game {

enum class BotPlayerType {
    ActiveBot,  ///< earns points every day, up to a target
    PassiveBot  ///< earns points now and then
};

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::BotPlayerType> = Engine::Names<Game::BotPlayerType>({
    {Game::BotPlayerType::ActiveBot, "ActiveBot"},
    {Game::BotPlayerType::PassiveBot, "PassiveBot"},
});

namespace Game {

/// Stores a date in whole seconds of the player's local time.
struct ClockForm {
    static JsonTree Write(DateTime date, const JsonMode&) { return TimeMachine::TotalSeconds(date); }
    static void Read(const JsonTree& json, DateTime& date, const JsonMode& mode) {
        int64_t seconds = 0;
        JsonForm<int64_t>::Read(json, seconds, mode);
        date = TimeMachine::SecondsToDateTime(seconds);
    }
};

/// A simulated opponent. The score is not stored, but calculated from the seed and the time. It is always the same for
/// the same moment, and grows while the game is closed.
struct BotPlayerData {
    DESCRIBED_STRUCT(BotPlayerData)
    std::string Name;
    int TargetScore = 0;  ///< final score of an active bot
    int Seed = 0;
    BotPlayerType Type = BotPlayerType::ActiveBot;
    DateTime StartDate;
    DateTime EndDate;
    std::string Avatar;  ///< the GUID of its picture

    std::string Id() const { return fmt::format("{}_{}", EnumToText(Type), Seed); }
};

// Parameters that determine how bots earn points. Designers set them; `Check` throws for values with which the
// calculation would fail or never end.

/// Active bots earn the same number of points each day, most of them in the middle of the day, in steps between the two
/// sizes. At the end they have exactly their target score.
struct ActiveBotParameters {
    DESCRIBED_STRUCT(ActiveBotParameters)
    int MinScore = 0;  ///< range of the target score
    int MaxScore = 0;
    int MinScoreStep = 1;
    int MaxScoreStep = 1;

    void Check() const;
    BotPlayerData Create(std::string name, std::string avatar, DateTime start, DateTime end) const;
    int CalculateScore(const BotPlayerData& bot, DateTime now) const;

private:
    std::vector<int> DrawSteps(SeededRandom& random, int points) const;
};

/// Passive bots earn the same score or nothing in each interval.
struct InactiveBotParameters {
    DESCRIBED_STRUCT(InactiveBotParameters)
    int IntervalDurationMinutes = 60;
    int IntervalGetScoreRatePercent = 0;
    int IntervalScore = 1;

    void Check() const;
    BotPlayerData Create(std::string name, std::string avatar, DateTime start, DateTime end) const;
    int CalculateScore(const BotPlayerData& bot, DateTime now) const;
};

}  // namespace Game
