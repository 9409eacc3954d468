/*
 * Finds deals of a board that bots win about as often as a target asks. BoardSimulator plays one
 * deal many times on background threads and returns the share of wins; Search keeps a queue of
 * such simulators going and adds each result to the progress object of the board.
 * StartSeedGeneration and RateAgain first claim that object with Begin, so that they do not work
 * on the same board together. Board edits are noticed by calling UpdateVersion after each wait.
 * Work is canceled for one board through its own source, or for all boards through _allWork.
 */
#include "Game/Editor/Seeds.h"

#include <atomic>
#include <cmath>
#include <deque>

#include "Core/Basics/Background.h"
#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Loop/Clock.h"
#include "Game/Editor/BoardEdits.h"

namespace Game {

DESCRIBE(BoardSimulator) {}
DESCRIBE(SeedGenerationManager) { is.A<IDisposable>(); }

class SeedGenerationInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(SeedGenerationInstaller)
    void InstallBindings(Container& container) override {
        if (Current<Constants>().Admin) container.Bind<SeedGenerationManager>();
    }
};
DESCRIBE(SeedGenerationInstaller) { is.A<IProjectInstaller>(); }

// ---- Rating one seed -----------------------------------------------------------------------------------------------

/// The data shared by the bots on all cores.
struct BoardSimulator::Games {
    const BoardModel Dealt;
    const BotSettings Bot;
    const int Amount;
    std::atomic<int> Begun = 0, Won = 0, Played = 0;

    // Each bot claims a game by raising Begun. With 50 games, the claims that read 0 to 49 are
    // played, and a bot that reads 50 or more leaves the loop, so Begun ends above Amount.
    void Play(int32_t botSeed) {
        BotPlayerNoVisual player(Bot, SeededRandom(botSeed));
        while (Begun++ < Amount) {
            // Won is raised before Played, so that Won is complete once Played has reached Amount.
            Won += player.Play(Dealt);
            ++Played;
        }
    }
    // Makes the next claim of each bot fail. Games that are already running are still finished.
    void Stop() { Begun = Amount; }
};

BoardSimulator::BoardSimulator(const BoardConfig& board, const BotSettings& bot, int32_t seed, int simulationsAmount)
    : _games(new Games{BoardModel(board, seed), bot, simulationsAmount}) {
    if (simulationsAmount < 1) throw std::invalid_argument("The number of simulations must be at least 1");
}

Task<float> BoardSimulator::Simulate(CancelToken token) {
    // The bots share ownership of the data, which therefore outlives this simulator if they are
    // still playing when it is gone.
    const auto games = _games;
    const Finally stop([games] { games->Stop(); });
    std::vector<Task<>> players;
    // The seed for each bot is drawn while the lambda is created, thus before the background
    // thread runs it.
    for (size_t i = 0; i < ParallelBackground::Count(); ++i)
        players.push_back(Current<ParallelBackground>().Run([games, botSeed = RandomSeed()] { games->Play(botSeed); }));
    const Task<> end = WhenAll(std::move(players));
    co_await NextFrame(token);  // so that even quick simulations do not hold up the game
    for (int reported = 0; reported < games->Amount; ++reported) {
        // A game whose bot throws is claimed but not counted in Played. With 50 games, the count
        // then stays below 50, and the wait for index 49 can end only because the bots have ended
        // or the token is canceled.
        co_await WaitUntil([&] { return games->Played > reported || end.HasEnded(); }, token);
        if (games->Played <= reported) end.Result();  // throws if a bot has failed
        OnIterationFinished(reported, games->Amount);
    }
    token.ThrowIfCanceled();
    co_return static_cast<float>(games->Won) / static_cast<float>(games->Amount);
}

// ---- One board -----------------------------------------------------------------------------------------------------

bool SeedGenerationSettings::WinrateIsValid(float winrate) const {
    // 55 wins in 100 games give 0.55f - 0.5f = 0.05000001, which is just above a threshold of
    // 0.05f and would be refused without this margin.
    constexpr float Rounding = 1e-5f;
    return std::abs(winrate - TargetWinrate) <= Threshold + Rounding;
}

int GenerationSeedProgress::ValidCount() const {
    const auto isValid = [this](const SeedData& seed) { return Settings.WinrateIsValid(seed.Winrate); };
    return static_cast<int>(std::ranges::count_if(_seeds, isValid));
}

void GenerationSeedProgress::AddSeed(SeedData seed) {
    _seeds.push_back(seed);
    OnSeedAdded(seed);
}

void GenerationSeedProgress::UpdateSeed(SeedData seed) {
    std::ranges::replace_if(_seeds, [seed](SeedData old) { return old.Seed == seed.Seed; }, seed);
}

// Compares the board with the copy in _rated, so edits need not be announced. Callers keep the
// number and compare it after a wait. An edit that was undone between two calls goes unnoticed,
// and the seeds stay.
int GenerationSeedProgress::UpdateVersion() {
    if (HaveEqualRules(_rated, *Model)) return _version;
    _rated = *Model;
    _seeds.clear();
    return ++_version;
}

void GenerationSeedProgress::End(const CancelSource& work) {
    if (_work && _work->Token() == work.Token()) Stop();
}

void GenerationSeedProgress::Stop() {
    // _work is emptied before the cancellation, so code that runs because of it already finds the
    // board idle.
    if (const auto work = std::exchange(_work, {})) work->Cancel();
}

// ---- Searching -----------------------------------------------------------------------------------------------------

SeedGenerationManager::Progress SeedGenerationManager::Find(const SharedBoard& board) const {
    const auto found = std::ranges::find(_progresses, board, &GenerationSeedProgress::Model);
    return found == _progresses.end() ? nullptr : *found;
}

void SeedGenerationManager::SetSettings(const SeedGenerationSettings& settings, const BotSettings& bot) {
    _settings = settings;
    _bot = bot;
}

SeedGenerationManager::Progress SeedGenerationManager::StartSeedGeneration(const SharedBoard& board) {
    Progress progress = Find(board);
    if (progress && progress->IsBusy()) return nullptr;
    if (!progress) progress = _progresses.emplace_back(std::make_shared<GenerationSeedProgress>(board));
    // Search reads its settings from the progress object, so they are set before it is called.
    progress->Settings = _settings;
    progress->Failure.clear();
    Search(progress, progress->Begin(), _bot).Forget();
    return progress;
}

/// Rates several seeds at once: twice as many as were completed in the last frame, so that no core has to wait. They
/// are added in the order in which they were drawn. Otherwise, seeds with many lost games would come first, as these
/// are shorter.
Task<> SeedGenerationManager::Search(Progress progress, CancelSource work, BotSettings bot) {
    struct Candidate {
        int32_t Seed;
        std::shared_ptr<BoardSimulator> Simulator;
        Task<float> Winrate;
    };
    // With a Count of 8, between 24 and 144 seeds are rated at once.
    const size_t min = 3 * ParallelBackground::Count(), max = 6 * min;  // more would delay the frame
    const SeedGenerationSettings settings = progress->Settings;
    const CancelSource stop({work.Token(), _allWork.Token()});
    const Finally end([stop] { stop.Cancel(); });
    std::deque<Candidate> candidates;
    size_t rated = 0, atOnce = min;
    long lastFrame = Current<Loop>().FrameCount();
    // A separate source below stop, so that a board change can cancel the running games without
    // ending the search.
    CancelSource games({stop.Token()});
    int version = progress->UpdateVersion();
    const double start = Current<Clock>().Stopwatch();
    try {
        for (int valid = 0; valid < settings.SeedsToGenerate;) {
            if (Current<Clock>().Stopwatch() - start >= settings.Timeout) break;
            if (const int now = progress->UpdateVersion(); now != version) {
                version = now;
                std::exchange(games, CancelSource({stop.Token()})).Cancel();
                candidates.clear();
                valid = 0;
            }
            while (candidates.size() < atOnce) {
                const int32_t seed = RandomSeed();
                const auto simulator =
                    std::make_shared<BoardSimulator>(*progress->Model, bot, seed, settings.SimulationsCount);
                candidates.push_back({seed, simulator, simulator->Simulate(games.Token())});
            }
            // The copy keeps the simulator alive after it has left the queue.
            const Candidate next = candidates.front();
            candidates.pop_front();
            const Handle played = next.Simulator->OnIterationFinished.Listen(
                [&progress](int index, int) { progress->CurrentIterationCount = index + 1; });
            const float winrate = co_await next.Winrate;
            stop.Token().ThrowIfCanceled();
            // The local version is left as it is, so the check at the top of the loop sees the
            // difference and starts again.
            if (progress->UpdateVersion() != version) continue;
            if (const long now = Current<Loop>().FrameCount(); now != lastFrame) {
                lastFrame = now;
                // With limits of 24 and 144, 30 seeds completed in the last frame give 60, while 5
                // give 24 and 100 give 144.
                atOnce = std::clamp(2 * std::exchange(rated, 0), min, max);
            }
            ++rated;
            valid += settings.WinrateIsValid(winrate);
            progress->AddSeed({next.Seed, winrate});
        }
    } catch (const Canceled&) { throw; } catch (const std::exception& error) {
        Log::Warning("[LevelEditor] No seeds for {}: {}", progress->Model->LevelID.value_or(""), error.what());
        progress->Failure = error.what();
        // Unlike a search that ends normally, a failed one frees the board for another start.
        progress->End(work);
    }
}

void SeedGenerationManager::RemoveGenerationSeedProgress(const Progress& progress) {
    progress->Stop();
    std::erase(_progresses, progress);
}

Task<std::optional<SeedData>> SeedGenerationManager::RateAgain(Progress progress, BotSettings bot, int32_t seed) {
    if (progress->IsBusy()) co_return std::nullopt;
    const CancelSource work = progress->Begin(), stop({work.Token(), _allWork.Token()});
    const Finally end([=] { progress->End(work); });
    const int games = 3 * progress->Settings.SimulationsCount, version = progress->UpdateVersion();
    const auto simulator = std::make_shared<BoardSimulator>(*progress->Model, bot, seed, games);
    const Handle played = simulator->OnIterationFinished.Listen(
        [&progress](int index, int) { progress->CurrentIterationCount = index + 1; });
    const float winrate = co_await simulator->Simulate(stop.Token());
    if (progress->UpdateVersion() != version) co_return std::nullopt;
    co_return SeedData{seed, winrate};
}

void SeedGenerationManager::StopAll() {
    // The new source is in place before the old one is canceled, so searches can be started again
    // afterwards.
    std::exchange(_allWork, {}).Cancel();
    // Goes through a copy, so that the list may change while the work is being stopped.
    for (const Progress& progress : std::vector(_progresses)) progress->Stop();
}

}  // namespace Game
