#pragma once

#include <fmt/format.h>

#include "Core/Basics/Random/Random.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Game/Game.h"

namespace Game {

enum class BotPlayerType {
    ActiveBot,  ///< plays every day, and wants to win
    PassiveBot  ///< drops in now and then
};

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::BotPlayerType> = Engine::Names<Game::BotPlayerType>({
    {Game::BotPlayerType::ActiveBot, "ActiveBot"},
    {Game::BotPlayerType::PassiveBot, "PassiveBot"},
});

namespace Game {

/// A date is saved as the whole seconds that the player's clock showed.
struct ClockForm {
    static JsonTree Write(DateTime date, const JsonMode&) { return TimeMachine::TotalSeconds(date); }
    static void Read(const JsonTree& json, DateTime& date, const JsonMode& mode) {
        int64_t seconds = 0;
        JsonForm<int64_t>::Read(json, seconds, mode);
        date = TimeMachine::SecondsToDateTime(seconds);
    }
};

/// Somebody to play against, who isn't there. His score is never stored: it follows from his seed and the time, so
/// whoever looks at the same moment sees the same, and it goes on while the game is closed.
struct BotPlayerData {
    DESCRIBED_STRUCT(BotPlayerData)
    std::string Name;
    int TargetScore = 0;  ///< what an active one will have at the end
    int Seed = 0;
    BotPlayerType Type = BotPlayerType::ActiveBot;
    DateTime StartDate;
    DateTime EndDate;
    std::string Avatar;  ///< the GUID of its picture

    std::string Id() const { return fmt::format("{}_{}", EnumToText(Type), Seed); }
};

// How bots earn. Designers set it; `Check` throws for what would never come to an end.

/// So much a day, most of it around noon, in steps of any size between the two. At the end he has his target exactly.
struct ActiveBotParameters {
    DESCRIBED_STRUCT(ActiveBotParameters)
    int MinScore = 0;  ///< of the target
    int MaxScore = 0;
    int MinScoreStep = 1;
    int MaxScoreStep = 1;

    void Check() const;
    BotPlayerData Create(std::string name, std::string avatar, DateTime start, DateTime end) const;
    int CalculateScore(const BotPlayerData& bot, DateTime now) const;

private:
    std::vector<int> DrawSteps(SeededRandom& random, int points) const;
};

/// In every interval he earns the same, or nothing.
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
