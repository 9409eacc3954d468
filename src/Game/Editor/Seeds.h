#pragma once

#include <optional>

#include "Engine/Basics/Signal.h"
#include "Engine/Container/Container.h"
#include "Game/Editor/LevelStore.h"
#include "Game/Play/Bot.h"

namespace Game {

/// Measures how hard a deal is, by letting bots play it on all CPU cores.
class BoardSimulator final : public Object {
    DESCRIBED(BoardSimulator)
public:
    /// Copies the board. Throws if it cannot be dealt, or if `simulationsAmount` is less than 1.
    BoardSimulator(const BoardConfig& board, const BotSettings& bot, int32_t seed, int simulationsAmount);

    /// Raised after each game with its index, starting at 0, and the number of games.
    Signal<int, int> OnIterationFinished;

    /// Plays the games, and returns the share of those won, from 0 to 1.
    Task<float> Simulate(CancelToken token = {});

private:
    struct Games;
    std::shared_ptr<Games> _games;
};

/// The settings of a search for seeds.
struct SeedGenerationSettings {
    int Timeout = 1000;  ///< seconds
    int SeedsToGenerate = 5;
    int SimulationsCount = 50;  ///< games for each seed
    float TargetWinrate = 0.5f;
    float Threshold = 0.05f;

    bool WinrateIsValid(float winrate) const;  ///< whether it differs from the target by at most the threshold
};

/// The seeds found for one board, and the state of the work on it. Boards are distinguished by their pointer, as they
/// may have the same name.
class GenerationSeedProgress {
public:
    explicit GenerationSeedProgress(SharedBoard board) : Model(std::move(board)), _rated(*Model) {}

    const SharedBoard Model;
    SeedGenerationSettings Settings;  ///< of the last search
    std::string Failure;              ///< why the last search failed, as a message for the designer
    int CurrentIterationCount = 0;    ///< number of games played so far with the seed that is being rated

    const std::vector<SeedData>& GeneratedSeeds() const { return _seeds; }  ///< all rated seeds, valid or not
    int ValidCount() const;

    Signal<SeedData> OnSeedAdded;

    void AddSeed(SeedData seed);
    void UpdateSeed(SeedData seed);  ///< replaces its win rate with a more precise one
    void ClearSeeds() { _seeds.clear(); }

    /// Returns a version number of the board. After a change that affects win rates, removes all seeds and returns the
    /// next number.
    int UpdateVersion();

    // Only one search or rating runs for a board at a time. A search that has found enough seeds, or has run out of
    // time, also counts as busy until it is stopped.
    bool IsBusy() const { return _work.has_value(); }
    CancelSource Begin() { return _work.emplace(); }
    void End(const CancelSource& work);  ///< no effect if other work has begun since
    void Stop();

private:
    BoardConfig _rated;  // the board as it was when the seeds were rated
    int _version = 0;
    std::vector<SeedData> _seeds;
    std::optional<CancelSource> _work;
};

/// Searches for seeds of several boards at once. Searches continue while designers draw, and after they have left the
/// editor.
class SeedGenerationManager final : public Object, public IDisposable {
    DESCRIBED(SeedGenerationManager)
public:
    using Progress = std::shared_ptr<GenerationSeedProgress>;

    /// All searches, in the order in which they were first started.
    const std::vector<Progress>& GenerationSeedProgresses() const { return _progresses; }
    Progress Find(const SharedBoard& board) const;

    /// Applies to searches that are started afterwards.
    void SetSettings(const SeedGenerationSettings& settings, const BotSettings& bot);

    /// Starts a search, which adds to the seeds found before. If the board is changed meanwhile, the search starts
    /// again with the changed board. Returns null if the board is busy.
    Progress StartSeedGeneration(const SharedBoard& board);
    void RemoveGenerationSeedProgress(const Progress& progress);

    /// Rates one seed again, with three times as many games as in a search. The result is empty if the board is busy,
    /// or is changed meanwhile.
    Task<std::optional<SeedData>> RateAgain(Progress progress, BotSettings bot, int32_t seed);

    void StopAll();
    void Dispose() override { StopAll(); }

private:
    Task<> Search(Progress progress, CancelSource work, BotSettings bot);

    std::vector<Progress> _progresses;
    SeedGenerationSettings _settings;
    BotSettings _bot;
    CancelSource _allWork;
};

}  // namespace Game
