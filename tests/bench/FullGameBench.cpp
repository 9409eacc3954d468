/*
 * Times a rich saved profile in two settings: in a separate game process, for start-up time and
 * memory, and inside this process, for changing screens, pressing buttons and drawing frames.
 * FullProfile builds the progress once and the benchmarks share its folder, so what one of them
 * saves there is what the next one loads. Limits are reported as counters beside the results and
 * nothing here enforces them. Benchmarks with manual time pass their own measurement to Report,
 * which leaves preparation and settling out.
 */
#include <benchmark/benchmark.h>
#include <sys/wait.h>

#include <chrono>
#include <csignal>
#include <ctime>
#include <fstream>
#include <map>

#include "Core/Screens/States/Transitions.h"
#include "Engine/Application.h"
#include "Engine/Interface/Button.h"
#include "Engine/Scene/Scene.h"
#include "Game/AngryGuest/AngryGuestManager.h"
#include "Game/BattlePass/BattlePassManager.h"
#include "Game/Duel/DuelManager.h"
#include "Game/Home/MetaState.h"
#include "Game/Leagues/LeaguesController.h"
#include "Game/Level/CoreState.h"
#include "Game/Offers/OfferManager.h"
#include "Game/Tutorials/TutorialManager.h"
#include "Game/WinStreak/WinStreakManager.h"
#include "bench/RunningGame.h"

// Measures waiting times for a player with the complete street, all events and all offers. Each result has a limit.

using namespace Game;

namespace {

constexpr Vector2 Size{540, 960};
constexpr const char* Renderer = "software";

/// Closes all windows, and those that open afterwards, until none has opened for some seconds.
void CloseWindows() {
    // A click sets the counter to 0 and the loop raises it to 1, so the search ends after two more
    // passes without a click. If nothing is open, it takes three passes of one second.
    for (int quietSeconds = 0; quietSeconds < 3; ++quietSeconds) {
        for (const auto& root : Current<Scene>().Roots()) {
            for (Button* button : root->GetAllInChildren<Button>()) {
                if (button->Owner().Name != "Close") continue;
                button->OnClick();
                quietSeconds = 0;
                // The click may change the window's objects, so the rest of this button list is
                // dropped. The search goes on with the next root.
                break;
            }
        }
        RunningGame::RunFor(1);
    }
}

// Plays through the setup with a real game, which writes the progress to the given folder. The
// order matters: tutorials and locations are finished before the home screen opens, and the events
// start after its first windows are closed.
void CreateFullProfile(const std::filesystem::path& player) {
    const RunningGame game(Renderer, Size, player);
    for (const auto& tutorial : game.Service<TutorialsConfig>().Tutorials)
        game.Service<TutorialManager>().Complete(*tutorial);
    auto& locations = game.Service<LocationsManager>();
    // Gives each location the full number of levels it needs and completes it. The loop stops at
    // the last location, which stays current.
    while (!locations.IsCurrentLocationLastOne()) {
        locations.AddProgress(locations.CurrentLocationConfig().TotalRequiredLevelsAmount());
        locations.CompleteLocation(false);
    }
    locations.ClearNotProcessedLevels();
    game.Service<LevelsManager>().SetCurrentLevel(150);
    game.Service<LeaguesController>().StartFirstSeason().Forget();
    game.Service<IHomeScreen>().Enter();
    game.RunFor(4);
    CloseWindows();
    game.Service<PlayersDuelManager>().Duel().Start();
    game.Service<AngryGuestManager>().AngryGuests().front()->Start();
    WinStreak& streak = game.Service<WinStreakManager>().Streak();
    streak.Launch(TimeMachine::NowUnixSeconds());
    streak.RegisterInEvent();
    for (const auto& offer : game.Service<OfferManager>().Controllers()) {
        // Offers that can't be produced now are left out.
        if (offer->CanProduce()) offer->Produce("bench");
    }
    CloseWindows();
    // The game is destroyed on return, so it must keep stepping until the save has ended.
    const Task<> saving = game.Service<ProfileManager>().SaveSafely();
    while (!saving.HasEnded()) game.Step();
}

// The static object creates the profile on the first call, which takes long; later calls return
// the same path. Its PlayerFolder deletes the data when this process exits. The members must keep
// their order, as the path is made from the folder and the constructor's body uses the path.
const std::filesystem::path& FullProfile() {
    static const struct Profile {
        const PlayerFolder data;
        const std::filesystem::path player = data.path / "street-kitchen";
        Profile() { CreateFullProfile(player); }
    } profile;
    return profile.player;
}

// Uses the steady clock, so a change of the system time can't distort a difference between two
// calls.
double Milliseconds() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// The library expects seconds, so 450 ms is passed on as 0.45.
void Report(benchmark::State& state, double milliseconds, double limit) {
    state.SetIterationTime(milliseconds / 1000);
    state.counters["limit_ms"] = limit;
}

/// Runs the game as a separate process, with an invisible window.
class Program {
public:
    explicit Program(const char* argument) {
        // The game looks for its own folder inside the data folder, so XDG_DATA_HOME gets the
        // parent of the player's folder.
        const std::filesystem::path data = FullProfile().parent_path();
        int pipeEnds[2];
        if (pipe(pipeEnds) != 0) throw std::runtime_error("Can't create a pipe for the game's output");
        _process = fork();
        if (_process == 0) {
            // Both streams go into the pipe, so WaitFor finds a text whichever one the game logs
            // to.
            dup2(pipeEnds[1], STDOUT_FILENO);
            dup2(pipeEnds[1], STDERR_FILENO);
            close(pipeEnds[0]);
            setenv("SDL_VIDEODRIVER", "dummy", true);
            setenv("XDG_DATA_HOME", data.c_str(), true);
            execl(GAME, GAME, "--size", "540x960", argument, nullptr);
            // Reached only if the game can't be started. A normal exit would run the static
            // destructors of this copy of the process, and so delete the profile that the parent
            // still uses.
            _exit(1);
        }
        // While the parent held this end open, reading would never reach the end of the output,
        // and WaitFor would hang after the game closed.
        close(pipeEnds[1]);
        _output = fdopen(pipeEnds[0], "r");
    }
    ~Program() {
        // The game gets no chance to run its own shutdown. Waiting for it afterwards removes its
        // entry from the process table.
        kill(_process, SIGKILL);
        waitpid(_process, nullptr, 0);
        fclose(_output);
    }

    // Blocks until a line contains the text and consumes the output up to there. The end of the
    // output means that the game has closed, which is an error here.
    void WaitFor(const std::string& text) {
        char line[1000];
        while (fgets(line, sizeof line, _output)) {
            if (std::string_view(line).find(text) != std::string_view::npos) return;
        }
        throw std::runtime_error("The game closed without logging: " + text);
    }
    double Megabytes() const {
        std::ifstream memory(fmt::format("/proc/{}/statm", _process));
        double total = 0, resident = 0;  // in pages
        memory >> total >> resident;
        // With pages of 4096 bytes, 25,600 resident pages give 104.9 MB.
        return resident * static_cast<double>(getpagesize()) / 1e6;
    }

private:
    pid_t _process;
    FILE* _output = nullptr;
};

void Start(benchmark::State& state, const char* argument, const char* screen) {
    // Creates the profile before the clock starts, or the first iteration would include it.
    FullProfile();
    for (const auto _ : state) {
        const double start = Milliseconds();
        Program game(argument);
        game.WaitFor(screen);
        Report(state, Milliseconds() - start, 500);
        // Lets the game settle before its memory is read. The time is already reported, so this
        // second doesn't count.
        sleep(1);
        state.counters["MB"] = game.Megabytes();
        state.counters["limit_MB"] = 150;
    }
}
BENCHMARK_CAPTURE(Start, home, "home=1", "MetaState: Ready")
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Start, level, "level=150", "CoreState: Ready")
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

void ComeHome(benchmark::State& state) {
    const RunningGame game(Renderer, Size, FullProfile());
    for (const auto _ : state) {
        // Every iteration needs a running level to come home from; starting it is not part of the
        // reported time.
        game.Service<ILevelStarter>().Play(game.Service<LevelsManager>().GetCurrentLevelConfig());
        game.RunFor(3);
        const double start = Milliseconds();
        double before = start;
        const Task<> coming = game.Service<IGameStateManager>().Enter<MetaState, DefaultTransition>();
        while (!coming.HasEnded()) {
            const double now = Milliseconds();
            // Steps by the time that really passed since the last round: with before = 100 and now
            // = 116, the step is 0.016 s. Fixed steps would make the transition's length depend on
            // the speed of the frames.
            Current<Loop>().StepAfter((now - std::exchange(before, now)) / 1000);
        }
        Report(state, Milliseconds() - start, 300);
        game.RunFor(1);
    }
}
BENCHMARK(ComeHome)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

// Joins the names from the root down, such as "Canvas/Counter/Home".
std::string PathOf(const SceneObject& object) {
    return (object.Parent() ? PathOf(*object.Parent()) + "/" : "") + object.Name;
}

// If two buttons have the same path, the first one found is kept.
std::map<std::string, Button*> UsableButtons() {
    std::map<std::string, Button*> buttons;
    for (const auto& root : Current<Scene>().Roots()) {
        for (Button* button : root->GetAllInChildren<Button>()) {
            if (button->IsActive() && button->IsUsable()) buttons.emplace(PathOf(button->Owner()), button);
        }
    }
    return buttons;
}

/// Returns the CPU time of this thread in milliseconds, so that other programs do not distort the result.
double CpuMilliseconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

/// Presses every button at home, and reports the longest frame within a second after any press.
void OpenAll(benchmark::State& state) {
    const RunningGame game(Renderer, Size, FullProfile());
    CloseWindows();
    for (const auto _ : state) {
        double maxTime = 0;
        for (const auto& [path, first] : UsableButtons()) {
            // Earlier presses may have destroyed or replaced buttons, so the pointers of the outer
            // map are not used. The button is looked up again by its path, and skipped if it is
            // gone or unusable.
            const auto buttons = UsableButtons();
            const auto button = buttons.find(path);
            if (button == buttons.end()) continue;
            button->second->OnClick();
            for (int frame = 0; frame < 60; ++frame) {
                const double start = CpuMilliseconds();
                game.Step();
                maxTime = std::max(maxTime, CpuMilliseconds() - start);
            }
            // Brings the game back to a common starting point before the next press: the home
            // screen, without windows, on the tab of the Home button. These frames are not
            // measured.
            if (!game.Service<IHomeScreen>().IsCurrent()) game.Service<IHomeScreen>().Enter();
            CloseWindows();
            const auto after = UsableButtons();
            const auto home =
                std::ranges::find_if(after, [](const auto& entry) { return entry.first.ends_with("/Counter/Home"); });
            if (home != after.end()) home->second->OnClick();
            game.RunFor(0.5);
        }
        state.counters["longest_ms"] = maxTime;
        state.counters["limit_ms"] = 50;
    }
}
BENCHMARK(OpenAll)->Iterations(1)->Unit(benchmark::kMillisecond);

void Frame(benchmark::State& state, const RunningGame& game) {
    CloseWindows();
    for (const auto _ : state) game.Step();
    // 16.7 ms, the time of a frame at 60 frames per second.
    state.counters["limit_ms"] = 1000.0 / 60;
}
// The temporary game lives until Frame has returned.
void HomeFrame(benchmark::State& state) { Frame(state, RunningGame(Renderer, Size, FullProfile())); }
void FullestLevelFrame(benchmark::State& state) {
    const RunningGame game(Renderer, Size, FullProfile());
    LevelConfig fullest;
    for (int level = 1; level <= 1000; ++level) {
        LevelConfig config = game.Service<LevelsManager>().GetLevelConfig(level);
        // The strict comparison keeps the earliest of several equally full levels.
        if (config.BlocksCount() > fullest.BlocksCount()) fullest = std::move(config);
    }
    game.Service<ILevelStarter>().Play(fullest);
    game.RunFor(3);
    Frame(state, game);
}

/// Reports how much of a CPU core the game uses while its window is minimised.
void Minimised(benchmark::State& state) {
    setenv("SDL_VIDEODRIVER", "dummy", true);
    for (const auto _ : state) {
        Context context;
        context.Set(std::make_shared<DataFolder>(FullProfile()));
        const double start = Milliseconds();
        std::clock_t startClock = 0;
        const Handle watch = Current<Loop>().Every(Phase::Update, [&] {
            const double time = Milliseconds() - start;
            // A start clock of 0 means that the window is not yet minimised, so the event is sent
            // once. Start-up gets three seconds, and measuring ends about two seconds later.
            if (time > 3000 && startClock == 0) {
                SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_MINIMIZED}};
                SDL_PushEvent(&event);
                startClock = std::clock();
            }
            if (time > 5000) Current<Application>().Quit();
        });
        Current<Application>().Run({.size = Size}, "", [] { Launch().Forget(); });
        // The division by 2 stands for those two seconds: 0.1 s of CPU time gives 5 percent.
        state.counters["percent"] = static_cast<double>(std::clock() - startClock) / CLOCKS_PER_SEC / 2 * 100;
        state.counters["limit_percent"] = 5;
    }
}
BENCHMARK(Minimised)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(HomeFrame)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(FullestLevelFrame)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
