/*
 * Drives the engine loop by hand with the project's real container, and times one logged event
 * plus one loop step per iteration. The analytics' server address is replaced by that of a local
 * HTTP server, which runs on its own thread and discards what it receives. Setup order matters:
 * the data folder and the server address are set, and a nearly full queue is saved to disk, before
 * analytics setup starts. Untimed warm-up frames follow, and the timed ones end up as two counters
 * for the slowest frames.
 */
#include <benchmark/benchmark.h>
#include <httplib.h>

#include <thread>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Basics/ZUV.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Services/Analytics/ZUVQueue.h"
#include "Core/Services/Web/ServerConfig.h"
#include "Engine/Device/Files.h"

// Measures the time that analytics take per frame while many events are logged, saved and sent, and the queue is full.
// No frame may spend more than 200 microseconds on them.

using namespace Core;

namespace {

/// Returns the CPU time of this thread in seconds, so that other programs do not distort the result.
double CpuSeconds() {
    timespec time;
    // This clock stands still while the thread sleeps and leaves out work done on other threads.
    // For example, 2 s and 500,000,000 ns give 2.5.
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

/// Accepts every request, as the real server does, and keeps connections open.
class Server {
public:
    Server() {
        _server.set_keep_alive_max_count(100000);
        // The body has to be read to its end, or its rest would still be in the connection when
        // the next request arrives.
        _server.Post(".*", [](const httplib::Request&, httplib::Response&, const httplib::ContentReader& read) {
            read([](const char*, size_t) { return true; });
        });
        // Binding before the thread starts makes the port known here, so the address is complete
        // when the constructor returns.
        address = "http://127.0.0.1:" + std::to_string(_server.bind_to_any_port("127.0.0.1"));
        _thread = std::thread([this] { _server.listen_after_bind(); });
    }
    ~Server() {
        // Makes the listening call return; without it the join would wait forever.
        _server.stop();
        _thread.join();
    }
    std::string address;

private:
    httplib::Server _server;
    std::thread _thread;
};

void AnalyticsFrame(benchmark::State& state) {
    Log::SetSink([](Log::Level, std::string_view) {});
    const Server server;
    const Context context;
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "street-kitchen-bench";
    std::filesystem::remove_all(folder);
    Context::Get().Set(std::make_shared<DataFolder>(folder));
    Container& container = *Current<RootContainer>().container;
    InstallProject(container);
    container.Build();
    container.Resolve<ProfileManager>().Initialize(std::make_shared<UserProfile>("cook"));
    container.Resolve<ServerConfig>().Replace("ZUVServerURL", server.address);

    ZUV& analytics = container.Resolve<ZUV>();
    for (int parameter = 0; parameter < 8; ++parameter)
        analytics.SetParameter("global_" + std::to_string(parameter), parameter);
    const auto logEvent = [&] {
        analytics.LogEvent("frame_win", {{"game_id", "98d462c4-ea0c-48bc-a36f-837b19707512"},
                                         {"level_number", 12},
                                         {"level_name", "Lvl12_N_012-1_1"},
                                         {"frame_number", 1},
                                         {"attempt", 2},
                                         {"layout_id", "012-1"},
                                         {"seed", 1},
                                         {"loop", 0},
                                         {"timer", 25},
                                         {"undo_use", 0},
                                         {"up_shelf_use", 0},
                                         {"reshuffle_use", 1},
                                         {"magnet_use", 0},
                                         {"out_of_space", 0}});
    };
    const auto step = [] { Current<Loop>().Step(1.0f / 60); };
    {
        ZUVQueue fullQueue(folder);
        // About 6 MB of text: 9999 entries of 600 characters.
        fullQueue.Add(std::vector<std::string>(9999, std::string(600, 'x')));
        fullQueue.Save();
    }
    const Task<bool> setup = dynamic_cast<ISetupable&>(analytics).Setup();
    for (int frame = 0; frame < 200; ++frame) {  // warm-up: the first request also loads what it uses
        step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    std::vector<double> frames;
    for (auto _ : state) {
        const double start = CpuSeconds();
        logEvent();
        step();
        // The time is taken before the vector can grow, so reallocation is not counted.
        frames.push_back(CpuSeconds() - start);
        state.PauseTiming();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        state.ResumeTiming();
    }
    std::ranges::sort(frames);
    state.counters["worst_us"] = frames.back() * 1e6;
    // With 5000 sorted frames this is index 4995, so the four slowest are left out.
    state.counters["worst_of_1000_us"] = frames[frames.size() * 999 / 1000] * 1e6;
    std::filesystem::remove_all(folder);
}
// A fixed count keeps the library from repeating the whole setup to find a suitable one.
BENCHMARK(AnalyticsFrame)->Unit(benchmark::kMicrosecond)->Iterations(5000);

}  // namespace
