#pragma once

#include <optional>

#include "Engine/Basics/Signal.h"
#include "Engine/Container/Container.h"
#include "Game/Editor/LevelStore.h"
#include "Game/Play/Bot.h"

namespace Game {

/// Measures how hard a deal is: bots play it on all cores.
class BoardSimulator final : public Object {
    DESCRIBED(BoardSimulator)
public:
    /// Copies what it needs. Throws when the frame can't be dealt, or without a game.
    BoardSimulator(const BoardConfig& frame, const BotSettings& bot, int32_t seed, int simulationsAmount);

    /// After each game: its number, from 0 on, and how many there are.
    Signal<int, int> OnIterationFinished;

    /// The share of games won, from 0 to 1.
    Task<float> Simulate(CancelToken token = {});

private:
    struct Games;
    std::shared_ptr<Games> _games;
};

/// What a designer looks for.
struct SeedGenerationSettings {
    int Timeout = 1000;  ///< seconds
    int SeedsToGenerate = 5;
    int SimulationsCount = 50;  ///< games for each seed
    float TargetWinrate = 0.5f;
    float Threshold = 0.05f;

    bool WinrateIsValid(float winrate) const;  ///< both ends included
};

/// What has been found for one frame, and the work that is going on for it. Two frames with the same name are two.
class GenerationSeedProgress {
public:
    explicit GenerationSeedProgress(Frame frame) : Model(std::move(frame)), _rated(*Model) {}

    const Frame Model;
    SeedGenerationSettings Settings;  ///< of the last search
    std::string Failure;              ///< why the last search ended early, for the designer
    int CurrentIterationCount = 0;    ///< games that were played with the seed that is being rated

    const std::vector<SeedData>& GeneratedSeeds() const { return _seeds; }  ///< good or not, as they were rated
    int ValidCount() const;

    Signal<SeedData> OnSeedAdded;

    void AddSeed(SeedData seed);
    void UpdateSeed(SeedData seed);  ///< its win rate is known better now
    void ClearSeeds() { _seeds.clear(); }

    /// The number of the drawing as it is now. With a new one, all that was rated on the old is forgotten.
    int FollowDrawing();

    // A frame has one work at a time. A search that has found enough also keeps it busy, until somebody stops it.
    bool IsBusy() const { return _work.has_value(); }
    CancelSource Begin() { return _work.emplace(); }
    void End(const CancelSource& work);  ///< nothing when others have begun since
    void Stop();

private:
    BoardConfig _rated;  // as the frame was drawn
    int _drawing = 0;
    std::vector<SeedData> _seeds;
    std::optional<CancelSource> _work;
};

/// Looks for seeds of several frames at once, while designers go on drawing or leave the editor.
class SeedGenerationManager final : public Object, public IDisposable {
    DESCRIBED(SeedGenerationManager)
public:
    using Progress = std::shared_ptr<GenerationSeedProgress>;

    /// In the order in which they were started first.
    const std::vector<Progress>& GenerationSeedProgresses() const { return _progresses; }
    Progress Find(const Frame& frame) const;

    /// For searches that start from now on.
    void SetSettings(const SeedGenerationSettings& settings, const BotSettings& bot);

    /// Rates each seed on the frame as it is then. Adds to what was found for this drawing before. Null while the frame
    /// is busy.
    Progress StartSeedGeneration(const Frame& frame);
    void RemoveGenerationSeedProgress(const Progress& progress);

    /// Rates one seed anew, three times as thoroughly as a search does. None when its frame is busy, or drawn on.
    Task<std::optional<SeedData>> RateAgain(Progress progress, BotSettings bot, int32_t seed);

    void StopAll();
    void Dispose() override { StopAll(); }

private:
    Task<> Search(Progress progress, CancelSource work, BotSettings bot);

    std::vector<Progress> _progresses;
    SeedGenerationSettings _settings;
    BotSettings _bot;
    CancelSource _everything;
};

}  // namespace Game
