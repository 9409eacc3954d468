#include <ctime>
#include <fstream>
#include <iostream>
#include <numeric>
#include <random>
#include <thread>

#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Core/Screens/Windows/Window.h"
#include "Engine/Application.h"
#include "Engine/Device/Device.h"
#include "Engine/Graphics/Renderer.h"
#include "Engine/Loop/Clock.h"
#include "Fakes.h"
#include "Game/Adverts/PracticeAdverts.h"
#include "Game/GameFixture.h"
#include "Game/Tricks/TrickPanel.h"
#include "Game/Year/Books.h"
#include "TestersPage.h"

namespace {

/// How a simulated player uses the game.
struct SimulatedPlayer {
    const char* name;
    int firstLevel = 1;               ///< where the player begins, so that a few days are enough to meet every feature
    double winRate = 0.7;             ///< share of boards that are won
    double payWeight = 0.04;          ///< weight of buttons with a price when choosing the next tap
    int absence = 0;                  ///< days without the game after every two weeks
    int daysPerRun = 1;               ///< days until the game is closed
    bool travels = false;             ///< clock, time zone and language change
    bool hasFailingServices = false;  ///< store, adverts and servers fail half of the time
    bool hasFullDisk = false;         ///< the disk is full for a while, again and again
    bool isClockAhead = false;        ///< the clock is sometimes weeks ahead for a day
};
const SimulatedPlayer Players[] = {
    {.name = "Beginner", .winRate = 0.4, .payWeight = 0.01},
    {.name = "Regular", .winRate = 0.9, .payWeight = 0.1},
    {.name = "LongAbsences", .firstLevel = 15, .absence = 42},
    {.name = "NeverQuits", .firstLevel = 10, .daysPerRun = 10},
    {.name = "Traveller", .firstLevel = 15, .travels = true},
    {.name = "FailingServices", .firstLevel = 20, .hasFailingServices = true},
    {.name = "FullDisk", .firstLevel = 10, .winRate = 0.9, .payWeight = 0.3, .hasFullDisk = true},
    {.name = "ClockAhead", .firstLevel = 18, .winRate = 0.9, .isClockAhead = true}};
void PrintTo(const SimulatedPlayer& player, std::ostream* out) { *out << player.name; }

/// Returns an environment variable, or the default value if it is not set.
std::string Setting(const char* name, const std::string& defaultValue) {
    const char* value = std::getenv(name);
    return value ? value : defaultValue;
}

/// Whether the players use the game on this day. `YEAR` makes them play every day. Otherwise, they leave and continue
/// each event of the calendar, and return after its end. The player who never quits has the game open when it ends.
bool IsPlayed(int day) {
    static constexpr std::array ShortYear{0, 1, 2, 3, 5, 6, 9, 13, 16};
    return std::getenv("YEAR") || Contains(ShortYear, day);
}

/// Simulates a player who taps everything that reacts. Each time the player opens the game, it runs in a process of its
/// own, which may be killed.
///
///     YEAR=365 SEED=7 ./test YearTest.*Regular
///
/// The first fault prints how to repeat the same day. With another YEAR, the player continues from there.
class YearTest : public GameFixture, public testing::WithParamInterface<SimulatedPlayer> {
protected:
    const SimulatedPlayer& player = GetParam();
    const int seed = std::stoi(Setting("SEED", "1"));
    const std::filesystem::path folder = Current<DataFolder>().Path();

    // ---- From day to day ----

    void PlayDays(int days) {
        const std::filesystem::path before = folder.string() + "-before";
        const std::string from = Setting("FROM", "");
        if (!from.empty()) std::filesystem::copy(from, folder, std::filesystem::copy_options::recursive);
        std::filesystem::create_directories(folder);
        std::vector<size_t> sizes;  // of the profile
        const int first = std::stoi(Setting("DAY", "0"));
        for (int day = first; day < first + days; day += player.daysPerRun) {
            std::vector<int> run;
            std::ranges::copy_if(std::views::iota(day, day + player.daysPerRun), std::back_inserter(run), IsPlayed);
            if (run.empty()) continue;
            std::filesystem::remove_all(before);
            std::filesystem::copy(folder, before, std::filesystem::copy_options::recursive);
            const pid_t game = fork();
            if (game == 0) Play(run);
            int status = 0;
            waitpid(game, &status, 0);
            const std::filesystem::path profile = folder / "Player" / "Profile.json";
            sizes.push_back(std::filesystem::exists(profile) ? std::filesystem::file_size(profile) : 0);
            if (status != 0 && !(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL)) {
                FAIL() << "To repeat this day: " << (std::getenv("YEAR") ? "YEAR=1 " : "") << "SEED=" << seed
                       << " DAY=" << day << " FROM=" << before << " ./test YearTest.*" << player.name;
            }
        }
        std::filesystem::remove_all(before);
        EXPECT_FALSE(sizes.empty()) << "No day was played. Set YEAR to play on every day";
        if (sizes.size() <= 100) return;
        // Compares quarters, because a single day varies with the events that are active.
        const auto quarter = std::ssize(sizes) / 4;
        const auto mean = [&](std::ptrdiff_t number) {
            const auto begin = sizes.begin() + number * quarter;
            return std::accumulate(begin, begin + quarter, 0.0) / static_cast<double>(quarter);
        };
        EXPECT_LT((mean(3) - mean(1)) / static_cast<double>(2 * quarter), 200)
            << "The profile should not keep growing (bytes per day)";
    }

    /// Returns the size of the files in a folder. Subfolders are left out: they contain reports and traces, whose
    /// number is limited.
    static size_t SizeOf(const std::filesystem::path& folder) {
        size_t size = 0;
        for (const auto& file : std::filesystem::directory_iterator(folder))
            size += file.is_regular_file() ? file.file_size() : 0;
        return size;
    }

    // ---- A day ----

    static inline YearTest* instance = nullptr;
    std::mt19937 random;
    Books* books = nullptr;
    std::optional<Renderer> renderer;
    int day = 0;
    int levels = 0;                                  // started today
    int turnsWithoutLevel = 0;                       // turns since the last level was started
    int idleTurns = 0;                               // turns in which nothing could be tapped
    bool isOpen = false;                             // whether the player is using the game
    int frames = 0;                                  // since the game was opened
    int killedAfter = 0;                             // frames until the game is killed
    int interruptedAfter = 0;                        // frames until the player is interrupted
    int interruptions = 0;                           // number of calls to `Interrupt`
    double diskTimer = 0;                            // seconds until the disk gets full, or free again
    int wonLevel = 0;                                // the last level in the books as won
    std::vector<std::string> actions;                // what the player has tapped
    std::set<std::string> selfOpened;                // windows that opened while the player only closed others
    std::map<std::string, std::string> openWindows;  // with their states
    Finger finger;
    std::map<const Button*, Handle> touched;  // buttons that may react to the current taps
    std::string mistake;                      // set for one frame if a tap hits a button that it was not aimed at
    int tapsLeft = 0;                         // on this board, before a cheat ends it
    std::shared_ptr<BoardController> board;

    int Number(int min, int max) { return std::uniform_int_distribution(min, max)(random); }
    bool Chance(double probability) { return std::bernoulli_distribution(std::min(probability, 1.0))(random); }
    static ManualClock& Time() { return dynamic_cast<ManualClock&>(Current<Clock>()); }

    void RunGame(double seconds) {
        constexpr float Frame = 1.0f / 20;
        for (double time = 0; time < seconds; time += Frame) {
            Time().Advance(Frame);
            Current<Loop>().Step(Frame);
            mistake.clear();
            if (--killedAfter == 0) {
                SavePayments();
                raise(SIGKILL);
            }
            if (--interruptedAfter == 0) Interrupt();
            if (++frames % 10 == 0) Observe(10 * Frame);
        }
    }

    /// Simulates a call at any moment. The game continues in the background, or sleeps for hours together with the
    /// device. Sometimes the clock is behind afterwards.
    void Interrupt() {
        constexpr int64_t Hour = 3600'000;
        actions.push_back("ToBackground");
        ++interruptions;
        Current<Application>().Notify(Engine::Notification::Unfocus);
        Current<Application>().Notify(Engine::Notification::Pause);
        RunGame(Number(0, 20) * 0.1);
        if (Chance(0.5)) Time().now += Chance(0.3) ? -24 * Hour : Number(1, 8) * Hour;
        Current<Application>().Notify(Engine::Notification::Resume);
        Current<Application>().Notify(Engine::Notification::Focus);
        actions.push_back("ToForeground");
    }

    void Observe(double seconds) {
        if (!isOpen) return;
        books->promises.Update(seconds);
        if (player.hasFullDisk && (diskTimer -= seconds) < 0) {
            Disk::SetFull(!Disk::IsFull());
            diskTimer = Number(5, 60);
        }
    }

    /// Saves the store's payments even if the player's disk is full, since a real store has a disk of its own.
    void SavePayments() {
        const auto& payments = dynamic_cast<PracticeStore&>(Service<IPlatformStore>()).Payments();
        if (!Disk::IsFull() || payments.empty()) return;
        Disk::WriteAnyway([&] { Persistence::Save(PracticeStore::LEDGER_FILE, Json::Serialize(payments)); });
    }

    [[noreturn]] void Fail(const std::string& fault) {
        Log::SetSink(nullptr);
        Disk::SetFull(false);  // the output may go to a file
        std::cerr << "Day " << day << ", player " << player.name << ": " << fault << "\nLast taps:";
        for (size_t i = actions.size() - std::min<size_t>(actions.size(), 30); i < actions.size(); ++i)
            std::cerr << " " << actions[i];
        std::cerr << "\nOpen windows:";
        for (const auto& [window, state] : openWindows) std::cerr << " " << window << state;
        std::cerr << std::endl;
        const std::string picture = Setting("PICTURE", "");
        if (!picture.empty()) {
            Current<Display>().IsHidden = false;
            Current<Loop>().Step(0);
            Current<Display>().Save(picture);
        }
        _exit(1);
    }

    void SetUpGame() {
        if (std::getenv("PICTURE")) {
            Context::Get().Set(std::make_shared<Display>(Display::Kind::Picture, Vector2{1080, 1920}, ""));
            Current<Display>().IsHidden = true;
            renderer.emplace();
        }
        Install<Native, FakeNative>();
        auto& web = Install<Web, FakeWeb>();
        web.answer = [this](const WebRequest&) {
            if (player.hasFailingServices && Chance(0.5)) return WebResponse{.status = 503};
            return WebResponse{.status = 200, .body = R"({"status": "PURCHASED"})"};
        };
        Context::Get().Set(std::make_shared<DataFolder>(folder / "Player"));
        std::filesystem::create_directories(folder / "Player");
        std::ofstream arguments(folder / "Player" / "Args.txt");
        arguments << "Purchase=https://purchases.test\n";
        if (player.firstLevel > 1 && !std::filesystem::exists(folder / "Player" / "Profile.json"))
            arguments << "level=" << player.firstLevel << "\n";
        arguments.close();
        if (player.travels) {
            Time().zone = std::chrono::hours(Number(-11, 14));
            Current<DeviceFacts>().language =
                std::array{"en", "de", "fr", "es", "ar"}[static_cast<size_t>(Number(0, 4))];
        }
        auto books = std::make_shared<Books>(folder / "Books.txt");
        this->books = books.get();
        Context::Get().Set(books);
        Current<RootContainer>().container->BindExternal<ZUV>(*books);
        books->onEvent = [this](const std::string& event) {
            if (std::getenv("LOG")) std::cerr << "EVENT " << event << std::endl;
            // Sometimes kills the game shortly after an event. Long sessions must not end too early.
            if (killedAfter <= 0 && Chance(0.002 / player.daysPerRun)) killedAfter = Number(1, 40);
            if (isOpen && interruptedAfter <= 0 && Chance(0.01)) interruptedAfter = Number(1, 40);
            if (event != "level_start") return;
            ++levels;
            turnsWithoutLevel = 0;
        };
        books->onSpent = [this](const std::string& item) {
            if (item != Service<GameItemConfig>().Soft.AssetName()) CheckPayment(item);
        };
        books->promises.onBroken = [this](const std::string& fault) { Fail(fault); };
        books->promises.areAdvertsReliable = !player.hasFailingServices;
        instance = this;
        Log::SetSink([](Log::Level level, std::string_view line) {
            const bool isFailedPurchase = line.starts_with("[Purchase] Cancelled") ||
                                          line.starts_with("[Purchase] Failure") ||
                                          line.starts_with("[Purchase] OnVerifyFailure");
            const bool isSimulated =
                ((instance->player.hasFailingServices || instance->player.hasFullDisk) && isFailedPurchase) ||
                (instance->player.hasFullDisk && line.find(std::strerror(EFBIG)) != std::string_view::npos);
            if (level == Log::Level::Error && !isSimulated)
                instance->Fail("The game logged an error: " + std::string(line));
            if (std::getenv("LOG")) std::cerr << line << std::endl;
        });
    }

    /// Opens the game, plays on these days and closes it.
    [[noreturn]] void Play(const std::vector<int>& days) {
        std::thread([this] { EnforceTimeLimit(); }).detach();
        day = days.front();
        random.seed(static_cast<unsigned>(seed * 1000 + day));
        Current<Engine::Chance>().generator.seed(random());
        SetUpGame();
        constexpr int64_t Start = 1'704'271'200'000;  // 8:40, since events begin at 8:00; the leagues begin in 2024
        if (Chance(0.1)) killedAfter = Number(1, 5000);
        for (const int today : days) {
            day = today;
            int date = day + day / 14 * player.absence + (player.travels && Chance(0.1) ? Number(-2, 3) : 0);
            if (player.isClockAhead && day % 8 == 5) date += Number(20, 50);
            Time().now = Start + (date * 24LL + Number(0, 12)) * 3600'000;
            books->day = day;
            Disk::SetFull(player.hasFullDisk && Chance(0.3));
            if (day == days.front())
                Launch().Forget();
            else
                Current<Application>().Notify(Engine::Notification::Resume);
            RunGame(6);
            if (Disk::IsFull()) {
                Disk::SetFull(false);
                RunGame(8);
            }
            Check(true);
            isOpen = true;
            SetFailures();
            levels = 0;
            const int maxLevels = Number(1, 8);
            while (levels < maxLevels && TakeTurn()) {}
            while (books->promises.IsExpectingGift()) RunGame(0.5);
            Check(false);
            isOpen = false;
            Current<Application>().Notify(Engine::Notification::Pause);
        }
        Current<Application>().Notify(Engine::Notification::Quit);
        SavePayments();
        Disk::SetFull(false);
        Report();
        _exit(0);
    }

    /// Fails if the day takes too much processor time. The limit in real time is much higher, since the machine may be
    /// busy.
    void EnforceTimeLimit() {
        const std::clock_t limit = std::clock_t{200} * player.daysPerRun * CLOCKS_PER_SEC;
        for (int seconds = 0; std::clock() < limit && seconds < 3600; ++seconds) sleep(1);
        Fail("The day takes too much time: the game may hang");
    }

    void SetFailures() {
        struct Offline final : Network {
            bool IsReachable() const override { return false; }
        };
        if (!player.hasFailingServices) return;
        Context::Get().Set<Network>(Chance(0.3) ? std::make_shared<Offline>() : std::make_shared<Network>());
        auto& store = dynamic_cast<PracticeStore&>(Service<IPlatformStore>());
        store.Declines = Chance(0.3);
        store.DeliversLater = Chance(0.3);
        store.Deliveries = Number(1, 2);
        store.Delay = Chance(0.2) ? 40 : 0.5;
        auto& adverts = dynamic_cast<PracticeAdverts&>(Service<IAdvertNetwork>());
        adverts.HasAdverts = Chance(0.5);
        adverts.Fails = Chance(0.5);
    }

    void Check(bool isSettled) {
        const std::string faults = books->Check(isSettled);
        if (!faults.empty()) Fail("The player's profile doesn't match the reported events:\n" + faults);
    }

    void Report() {
        if (!std::getenv("YEAR")) return;
        std::ifstream memory("/proc/self/statm");
        size_t all = 0, used = 0;
        memory >> all >> used;
        std::cout << fmt::format("{} day {}: level {}, {} coins, {} MB, {} kB saved, profile {} kB", player.name, day,
                                 Levels().CurrentLevel(), Coins(), used * 4096 / 1000000,
                                 SizeOf(folder / "Player") / 1000,
                                 std::filesystem::file_size(folder / "Player" / "Profile.json") / 1000)
                  << std::endl;
    }

    // ---- A tap ----

    struct Target {
        std::string name;
        Vector2 point;
        std::string aimedAt = PathOf(ButtonAt(point));  // the button at this point when the player aims
    };

    /// Returns a random button that would react to a tap now, or nothing.
    static std::optional<Target> FindTarget(const std::function<double(const std::string& name)>& weight) {
        std::vector<const Button*> buttons;
        for (const auto& root : Current<Scene>().Roots()) {
            for (const Button* button : root->GetAllInChildren<Button>()) {
                if (button->IsUsable() && button->GetTransform().HasRect()) buttons.push_back(button);
            }
        }
        while (!buttons.empty()) {
            // Checking whether a button is covered takes long, so only the chosen button is checked.
            const Button* button =
                Core::Random(buttons, [&](const Button* candidate) { return weight(candidate->Owner().Name); });
            const Vector2 point = MiddleOf(button->Owner());
            if (ButtonAt(point) == button) return Target{button->Owner().Name, point, PathOf(button)};
            std::erase(buttons, button);
        }
        return {};
    }

    /// Lets the player do one thing. Returns false once there is no life left for another level.
    bool TakeTurn() {
        // The player waits for what was promised.
        if (books->promises.IsExpectingReward() && Chance(0.97)) {
            RunGame(0.5);
            return true;
        }
        CheckWindows();
        const auto current = CurrentBoard();
        if (current) CheckForWin(*current);
        const bool isPlaying = current && current->IsActive() && openWindows.empty();
        if (++turnsWithoutLevel > 600) {
            if (!Service<LivesManager>().HasLives()) return false;
            Fail("No level was started in 600 turns");
        }
        Input& input = Current<Input>();
        if (Chance(0.02)) {
            books->promises.PressBack();
            actions.push_back("BackKey");
            input.PressKey(Input::Key::Back);
            input.ReleaseKey(Input::Key::Back);
            RunGame(Number(1, 30) * 0.1);
        } else if (!input.IsInterfaceEnabled()) {
            RunGame(0.5);  // the player does not aim at anything that still moves
        } else if (Chance(0.1)) {
            TapOn({"RandomPoint", {static_cast<float>(Number(0, 1080)), static_cast<float>(Number(0, 1920))}});
            RunGame(Number(1, 30) * 0.1);
        } else if (isPlaying && !Chance(0.1)) {
            idleTurns = 0;
            PlayBoard(current);
        } else if (const auto target = FindTarget([&](const std::string& name) { return Weight(name); })) {
            idleTurns = 0;
            TapOn(*target);
            RunGame(Number(1, 30) * 0.1);
        } else {
            if (++idleTurns > 100) Fail("There was nothing to tap in 100 turns");
            RunGame(1);
        }
        return true;
    }

    /// Taps a point that the player has seen a moment ago, sometimes several times or with two fingers. After an
    /// interruption, the player looks at the screen again before tapping.
    void TapOn(const Target& target) {
        const int earlierInterruptions = interruptions;
        std::vector<Target> fingers{target};
        if (Chance(0.1)) {
            if (const auto other = FindTarget([](const std::string&) { return 1; })) fingers.push_back(*other);
        }
        const int taps = fingers.size() > 1 || Chance(0.8) ? 1 : Chance(0.7) ? 2 : 5;
        RunGame(Number(6, 10) * 0.05);
        for (int tap = 0; tap < taps && interruptions == earlierInterruptions; ++tap) {
            for (int finger = 0; finger < std::ssize(fingers); ++finger) Press(fingers[finger], finger);
            for (int finger = 0; finger < std::ssize(fingers); ++finger)
                Current<Input>().Lift(fingers[finger].point, finger);
            RunGame(Number(1, 5) * 0.05);
        }
        touched.clear();
    }

    static Button* ButtonAt(Vector2 point) {
        const SceneObject* target = Current<Input>().TargetAt(point);
        return target ? target->GetInParents<Button>() : nullptr;
    }
    static std::string PathOf(const Button* button) {
        std::string path;
        for (const SceneObject* part = button ? &button->Owner() : nullptr; part; part = part->Parent())
            path = part->Name + (path.empty() ? "" : "/") + path;
        return path;
    }

    /// Presses a finger and notes which button reacts when it is lifted. A button does not react if it is covered or
    /// moves away.
    void Press(const Target& target, int finger = 0) {
        if (Button* button = ButtonAt(target.point)) {
            touched[button] = button->OnPressedChanged.Listen([=, this](bool isPressed) {
                const bool hasTapped =
                    !isPressed && Current<Input>().IsInterfaceEnabled() && ButtonAt(target.point) == button;
                if (!hasTapped || !button->IsUsable()) return;
                books->promises.Press(button->Owner());
                const std::string hit = PathOf(button);
                // The buttons of tricks grow for a moment after a use.
                const bool hasGrown = target.aimedAt.empty() && button->Owner().GetInParents<TrickPanel>();
                mistake = hit == target.aimedAt || hasGrown
                              ? ""
                              : fmt::format("A tap meant for \"{}\" hit \"{}\"", target.aimedAt, hit);
                if (IsOrder(button->Owner())) CheckPayment("an order that is paid later");
            });
        }
        actions.push_back((finger ? "and " : "") + target.name);
        Current<Input>().Press(target.point, finger);
    }

    /// Whether the button places an order that is paid later.
    static bool IsOrder(const SceneObject& button) {
        return button.GetInParents<TrickPanel>() || (button.Name == "Buy" && button.GetInParents<PracticeStoreSheet>());
    }

    /// Fails if something is paid because of a tap that was meant for something else.
    void CheckPayment(const std::string& price) {
        if (!mistake.empty()) Fail(fmt::format("{}, and cost the player: {}", mistake, price));
    }

    double Weight(const std::string& name) const {
        if (name == "Buy" || name == "Ticket") return player.payWeight;
        if (name == "Play" || name == "Go" || name == "Again" || name == "Next") return 4;
        if (name == "Exit") return 0.3;
        return 1;
    }

    /// Checks that windows which open by themselves do not repeat and do not keep the player from playing.
    void CheckWindows() {
        std::map<std::string, std::string> open;
        for (const auto& root : Current<Scene>().Roots()) {
            for (const WindowView* window : root->GetAllInChildren<WindowView>()) {
                const std::string& name = window->Owner().Name;
                const auto* states = window->Owner().Get<StateViewContainer>();
                // A reward with other items counts as another window.
                const bool isReward = dynamic_cast<const RewardScreen*>(window);
                open[name.substr(0, name.find(" ("))] = isReward ? " with " + ToText(Promises::GoodsIn(*window))
                                                        : states ? " " + states->State()
                                                                 : "";
            }
        }
        static const std::set<std::string> Closing{"Close", "Later", "Take", "Thanks", "Understood"};
        if (!actions.empty() && !Closing.contains(actions.back())) selfOpened.clear();
        for (const auto& [window, state] : open) {
            if (openWindows.contains(window)) continue;
            if (!selfOpened.insert(window + state).second)
                Fail(window + " opened again although the player only closed windows");
            if (selfOpened.size() > 5) Fail("More than five windows opened while the player only closed them");
        }
        openWindows = open;
    }

    /// Notes when the last guest is served. Some players close the game while this guest still cheers.
    void CheckForWin(BoardController& current) {
        const int level = ContainerContext::Get()->Resolve<CoreStateContext>().Level().Index;
        const auto& boards = ContainerContext::Get()->Resolve<BoardsManager>().BoardControllers();
        if (!IsServed(current.Model()) || current.Index + 1 < std::ssize(boards) || wonLevel == level) return;
        wonLevel = level;
        books->RecordWin(level);
        if (Chance(0.3 / player.daysPerRun)) killedAfter = Number(1, 150);
    }

    /// Plays a board with some taps, and then wins or loses it with a cheat.
    void PlayBoard(const std::shared_ptr<BoardController>& current) {
        if (board != current) {
            board = current;
            tapsLeft = Chance(0.1) ? 1000 : Number(1, 12);
        }
        if (--tapsLeft == 0) {
            const std::string cheat = Chance(player.winRate) ? "WIN FRAME" : "LOSE";
            actions.push_back(cheat);
            const CheatItems page = TestersPage("CORE");
            for (const auto& button : dynamic_cast<CheatItem::Group&>(*page.front()).Cheats) {
                if (dynamic_cast<CheatItem::Button&>(*button).Label == cheat) button->Execute({});
            }
            return RunGame(1);
        }
        const BlockView* block = finger.NextBlock();
        // If no block on the board can be taken, takes one from the shelf.
        if (!block) block = Core::Random(ViewOf(*board).Owner().GetAllInChildren<BlockView>());
        if (block) TapOn({"Block", MiddleOf(block->Owner())});
    }
};

TEST_P(YearTest, PlaysEveryDayWithoutFaults) { PlayDays(std::stoi(Setting("YEAR", std::getenv("FROM") ? "1" : "17"))); }

INSTANTIATE_TEST_SUITE_P(All, YearTest, testing::ValuesIn(Players),
                         [](const auto& player) { return player.param.name; });

}  // namespace
