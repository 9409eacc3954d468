#include <ctime>
#include <fstream>
#include <iostream>
#include <random>
#include <thread>

#include "Core/Basics/Files/Persistence.h"
#include "Core/Basics/Json/Json.h"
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

namespace {

/// How somebody lives with the game.
struct Character {
    const char* name;
    double wins = 0.7;       ///< so many of his boards
    double pays = 0.04;      ///< how gladly he taps a price
    int absence = 0;         ///< days, after every second week
    int nights = 1;          ///< until he closes the game
    bool travels = false;    ///< his clock, zone and language change
    bool isUnlucky = false;  ///< his store, adverts and servers fail half of the time
    bool isFull = false;     ///< his disk refuses to write for a while, again and again
    bool isEarly = false;    ///< his clock is weeks ahead for a day, now and then
};
const Character Characters[] = {{.name = "Beginner", .wins = 0.4, .pays = 0.01},
                                {.name = "Regular", .wins = 0.9, .pays = 0.1},
                                {.name = "Returner", .absence = 42},
                                {.name = "Sleeper", .nights = 14},
                                {.name = "Traveller", .travels = true},
                                {.name = "Unlucky", .isUnlucky = true},
                                {.name = "Collector", .wins = 0.9, .pays = 0.3, .isFull = true},
                                {.name = "Early", .wins = 0.9, .isEarly = true}};
void PrintTo(const Character& character, std::ostream* out) { *out << character.name; }

std::string Setting(const char* name, const std::string& usual) {
    const char* value = std::getenv(name);
    return value ? value : usual;
}

/// A player who taps whatever answers. Each time he opens the game it is a process of its own, which may end suddenly.
///
///     YEAR=365 SEED=7 ./test YearTest.*Regular
///
/// The first fault tells how to live the same day again. With another YEAR he lives on from there.
class YearTest : public GameFixture, public testing::WithParamInterface<Character> {
protected:
    const Character& player = GetParam();
    const int seed = std::stoi(Setting("SEED", "1"));
    const std::filesystem::path home = Current<DataFolder>().Path();

    // ---- From day to day ----

    void LiveFor(int days) {
        const std::filesystem::path before = home.string() + "-before";
        const std::string from = Setting("FROM", "");
        if (!from.empty()) std::filesystem::copy(from, home, std::filesystem::copy_options::recursive);
        std::filesystem::create_directories(home);
        std::vector<size_t> sizes;
        const int first = std::stoi(Setting("DAY", "0"));
        for (int day = first; day < first + days; day += player.nights) {
            std::filesystem::remove_all(before);
            std::filesystem::copy(home, before, std::filesystem::copy_options::recursive);
            const pid_t game = fork();
            if (game == 0) Play(day);
            int end = 0;
            waitpid(game, &end, 0);
            sizes.push_back(SizeOf(home / "Player"));
            if (end != 0 && !(WIFSIGNALED(end) && WTERMSIG(end) == SIGKILL)) {
                FAIL() << "To live this day again: SEED=" << seed << " DAY=" << day << " FROM=" << before << " ./test "
                       << "YearTest.*" << player.name;
            }
        }
        std::filesystem::remove_all(before);
        if (sizes.size() > 100)  // lists that keep the last thousand are full after some months
            EXPECT_LT(sizes.back(), sizes[sizes.size() / 2] * 3 / 2) << "what is saved grows and grows";
    }

    /// Without the folders in it: reports and traces are many, but not more and more.
    static size_t SizeOf(const std::filesystem::path& folder) {
        size_t size = 0;
        for (const auto& file : std::filesystem::directory_iterator(folder))
            size += file.is_regular_file() ? file.file_size() : 0;
        return size;
    }

    // ---- A day ----

    static inline YearTest* living = nullptr;
    std::mt19937 random;
    Books* books = nullptr;
    std::optional<Renderer> renderer;
    int day = 0;
    int levels = 0;                           // that he has begun today
    int quietTurns = 0;                       // since the last one
    int silence = 0;                          // turns in which nothing could be tapped
    bool isOpen = false;                      // he plays
    int frames = 0;                           // of this day
    int killedAfter = 0;                      // frames
    int calledAfter = 0;                      // frames
    double refusal = 0;                       // seconds for which the disk takes or refuses everything
    int wonLevel = 0;                         // the last one of which he has seen the end
    std::vector<std::string> diary;           // what he has tapped
    std::set<std::string> uninvited;          // windows that came one after another while he only closed them
    std::map<std::string, std::string> seen;  // windows that are open, and their states
    Finger finger;
    std::map<const Button*, Handle> touched;  // may hear him
    std::string mistake;                      // in this frame something has heard him that he didn't aim at
    int tapsLeft = 0;                         // on this board; then it is decided
    std::shared_ptr<BoardController> board;

    int Number(int min, int max) { return std::uniform_int_distribution(min, max)(random); }
    bool Chance(double probability) { return std::bernoulli_distribution(std::min(probability, 1.0))(random); }
    static ManualClock& Time() { return dynamic_cast<ManualClock&>(Current<Clock>()); }

    void Live(double seconds) {
        constexpr float Frame = 1.0f / 20;
        for (double time = 0; time < seconds; time += Frame) {
            Time().Advance(Frame);
            Current<Loop>().Step(Frame);
            mistake.clear();
            if (--killedAfter == 0) {
                KeepPayments();
                raise(SIGKILL);
            }
            if (--calledAfter == 0) TurnAway();
            if (++frames % 10 == 0) Look(10 * Frame);
        }
    }

    /// Somebody calls, in the middle of whatever goes on. The game runs on unseen, or sleeps with the machine for
    /// hours. Now and then its clock is behind afterwards.
    void TurnAway() {
        constexpr int64_t Hour = 3600'000;
        diary.push_back("Away");
        Current<Application>().Notify(Engine::Notification::Unfocus);
        Current<Application>().Notify(Engine::Notification::Pause);
        Live(Number(0, 20) * 0.1);
        if (Chance(0.5)) Time().now += Chance(0.3) ? -24 * Hour : Number(1, 8) * Hour;
        Current<Application>().Notify(Engine::Notification::Resume);
        Current<Application>().Notify(Engine::Notification::Focus);
        diary.push_back("Back again");
    }

    void Look(double seconds) {
        if (!isOpen) return;
        books->promises.Look(seconds);
        if (player.isFull && (refusal -= seconds) < 0) {
            Disk::SetFull(!Disk::IsFull());
            refusal = Number(5, 60);
        }
    }

    /// The store has them on its own disk.
    void KeepPayments() {
        const auto& payments = dynamic_cast<PracticeStore&>(Service<IPlatformStore>()).Payments();
        if (!Disk::IsFull() || payments.empty()) return;
        Disk::Elsewhere([&] { Persistence::Save(PracticeStore::LEDGER_FILE, Json::Serialize(payments)); });
    }

    [[noreturn]] void Fail(const std::string& fault) {
        Log::SetSink(nullptr);
        Disk::SetFull(false);  // what he says may go into a file
        std::cerr << "Day " << day << " of " << player.name << ": " << fault << "\nHe tapped";
        for (size_t i = diary.size() - std::min<size_t>(diary.size(), 30); i < diary.size(); ++i)
            std::cerr << " " << diary[i];
        std::cerr << "\nHe sees";
        for (const auto& [window, state] : seen) std::cerr << " " << window << state;
        std::cerr << std::endl;
        const std::string picture = Setting("PICTURE", "");
        if (!picture.empty()) {
            Current<Display>().IsHidden = false;
            Current<Loop>().Step(0);
            Current<Display>().Save(picture);
        }
        _exit(1);
    }

    void SetOut() {
        if (std::getenv("PICTURE")) {
            Context::Get().Set(std::make_shared<Display>(Display::Kind::Picture, Vector2{1080, 1920}, ""));
            Current<Display>().IsHidden = true;
            renderer.emplace();
        }
        Install<Native, FakeNative>();
        auto& web = Install<Web, FakeWeb>();
        web.answer = [this](const WebRequest&) {
            if (player.isUnlucky && Chance(0.5)) return WebResponse{.status = 503};
            return WebResponse{.status = 200, .body = R"({"status": "PURCHASED"})"};
        };
        Context::Get().Set(std::make_shared<DataFolder>(home / "Player"));
        std::filesystem::create_directories(home / "Player");
        std::ofstream(home / "Player" / "Args.txt") << "Purchase=https://shop.test\n";
        if (player.travels) {
            Time().zone = std::chrono::hours(Number(-11, 14));
            Current<DeviceFacts>().language =
                std::array{"en", "de", "fr", "es", "ar"}[static_cast<size_t>(Number(0, 4))];
        }
        auto books = std::make_shared<Books>(home / "Books.txt");
        this->books = books.get();
        Context::Get().Set(books);
        Current<RootContainer>().container->BindExternal<ZUV>(*books);
        books->onEvent = [this](const std::string& event) {
            if (std::getenv("LOG")) std::cerr << "EVENT " << event << std::endl;
            if (killedAfter <= 0 && Chance(0.002)) killedAfter = Number(1, 40);  // when something happens
            if (isOpen && calledAfter <= 0 && Chance(0.01)) calledAfter = Number(1, 40);
            if (event != "level_start") return;
            ++levels;
            quietTurns = 0;
        };
        books->onSpent = [this](const std::string& item) {
            if (item != Service<GameItemConfig>().Soft.AssetName()) Pay(item);
        };
        books->promises.onBroken = [this](const std::string& fault) { Fail(fault); };
        books->promises.areFilmsSure = !player.isUnlucky;
        living = this;
        Log::SetSink([](Log::Level level, std::string_view line) {
            const bool isOfTheStore = line.starts_with("[Purchase] Cancelled") ||
                                      line.starts_with("[Purchase] Failure") ||
                                      line.starts_with("[Purchase] OnVerifyFailure");
            const bool isProvoked =
                ((living->player.isUnlucky || living->player.isFull) && isOfTheStore) ||
                (living->player.isFull && line.find(std::strerror(EFBIG)) != std::string_view::npos);
            if (level == Log::Level::Error && !isProvoked) living->Fail("An error: " + std::string(line));
            if (std::getenv("LOG")) std::cerr << line << std::endl;
        });
    }

    [[noreturn]] void Play(int first) {
        std::thread([this] { Watch(); }).detach();
        day = first;
        random.seed(static_cast<unsigned>(seed * 1000 + day));
        Current<Engine::Chance>().generator.seed(random());
        SetOut();
        constexpr int64_t Start = 1'704'300'000'000;  // the leagues have begun with the year 2024
        if (Chance(0.1)) killedAfter = Number(1, 5000);
        for (; day < first + player.nights; ++day) {
            int date = day + day / 14 * player.absence + (player.travels && Chance(0.1) ? Number(-2, 3) : 0);
            if (player.isEarly && day % 8 == 5) date += Number(20, 50);
            Time().now = Start + (date * 24LL + Number(0, 12)) * 3600'000;
            books->day = day;
            Disk::SetFull(player.isFull && Chance(0.3));
            if (day == first)
                Launch().Forget();
            else
                Current<Application>().Notify(Engine::Notification::Resume);
            Live(6);
            if (Disk::IsFull()) {
                Disk::SetFull(false);
                Live(8);
            }
            Check(true);
            isOpen = true;
            SetLuck();
            levels = 0;
            const int wanted = Number(1, 8);
            while (levels < wanted && TakeTurn()) {}
            while (books->promises.IsAboutToGet()) Live(0.5);
            Check(false);
            isOpen = false;
            Current<Application>().Notify(Engine::Notification::Pause);
        }
        Current<Application>().Notify(Engine::Notification::Quit);
        KeepPayments();
        Disk::SetFull(false);
        Report();
        _exit(0);
    }

    /// Ends a day that hangs. A busy machine may take its time, but never so much of the processor.
    void Watch() {
        const std::clock_t enough = std::clock_t{200} * player.nights * CLOCKS_PER_SEC;
        for (int seconds = 0; std::clock() < enough && seconds < 3600; ++seconds) sleep(1);
        Fail("He hangs");
    }

    void SetLuck() {
        struct Offline final : Network {
            bool IsReachable() const override { return false; }
        };
        if (!player.isUnlucky) return;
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
        if (!faults.empty()) Fail("The books don't balance.\n" + faults);
    }

    void Report() {
        if (!std::getenv("YEAR")) return;
        std::ifstream memory("/proc/self/statm");
        size_t all = 0, used = 0;
        memory >> all >> used;
        std::cout << fmt::format("{} day {}: level {}, {} coins, {} MB, {} kB saved, profile {} kB", player.name, day,
                                 Levels().CurrentLevel(), Coins(), used * 4096 / 1000000,
                                 SizeOf(home / "Player") / 1000,
                                 std::filesystem::file_size(home / "Player" / "Profile.json") / 1000)
                  << std::endl;
    }

    // ---- A tap ----

    struct Way {
        std::string name;
        Vector2 point;
        std::string seen = PathOf(ButtonAt(point));  // there, when he aims
    };

    /// Everything that would answer a tap now.
    static std::vector<Way> Ways() {
        std::vector<Way> ways;
        for (const auto& root : Current<Scene>().Roots()) {
            for (const Button* button : root->GetAllInChildren<Button>()) {
                if (!button->IsUsable() || !button->GetTransform().HasRect()) continue;
                const Vector2 point = MiddleOf(button->Owner());
                if (ButtonAt(point) == button) ways.push_back({button->Owner().Name, point});
            }
        }
        return ways;
    }

    /// False when he has had enough.
    bool TakeTurn() {
        if (books->promises.IsCurious() && Chance(0.97)) {  // he waits for what he was promised
            Live(0.5);
            return true;
        }
        LookAtWindows();
        const auto current = CurrentBoard();
        if (current) LookAtBoard(*current);
        const bool isPlaying = current && current->IsActive() && seen.empty();
        if (++quietTurns > 600) {
            if (!Service<LivesManager>().HasLives()) return false;
            Fail("He finds no way to a level");
        }
        Input& input = Current<Input>();
        if (Chance(0.02)) {
            books->promises.PressBack();
            diary.push_back("Back");
            input.PressKey(Input::Key::Back), input.ReleaseKey(Input::Key::Back);
            Live(Number(1, 30) * 0.1);
        } else if (!input.IsInterfaceEnabled()) {
            Live(0.5);  // he aims at nothing that still moves
        } else if (Chance(0.1)) {
            TapOn({"anywhere", {static_cast<float>(Number(0, 1080)), static_cast<float>(Number(0, 1920))}});
            Live(Number(1, 30) * 0.1);
        } else if (isPlaying && !Chance(0.1)) {
            silence = 0;
            PlayBoard(current);
        } else if (const std::vector<Way> ways = Ways(); !ways.empty()) {
            silence = 0;
            TapOn(Core::Random(ways, [&](const Way& way) { return Weight(way.name); }));
            Live(Number(1, 30) * 0.1);
        } else {
            if (++silence > 100) Fail("Nothing answers any more");
            Live(1);
        }
        return true;
    }

    /// He taps what he saw a moment ago, sometimes with a nervous finger, or with two.
    void TapOn(const Way& way) {
        std::vector<Way> fingers{way};
        if (Chance(0.1)) fingers.push_back(Core::Random(Ways()));
        const int taps = fingers.size() > 1 || Chance(0.8) ? 1 : Chance(0.7) ? 2 : 5;
        Live(Number(6, 10) * 0.05);
        for (int tap = 0; tap < taps; ++tap) {
            for (int finger = 0; finger < std::ssize(fingers); ++finger) Press(fingers[finger], finger);
            for (int finger = 0; finger < std::ssize(fingers); ++finger)
                Current<Input>().Lift(fingers[finger].point, finger);
            Live(Number(1, 5) * 0.05);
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

    /// A button that is let go hears it, unless something has come or goes meanwhile.
    void Press(const Way& way, int finger = 0) {
        if (Button* button = ButtonAt(way.point)) {
            touched[button] = button->OnPressedChanged.Listen([=, this](bool isPressed) {
                const bool isHeard =
                    !isPressed && Current<Input>().IsInterfaceEnabled() && ButtonAt(way.point) == button;
                if (!isHeard || !button->IsUsable()) return;
                books->promises.Press(button->Owner());
                const std::string met = PathOf(button);
                const bool hasGrown = way.seen.empty() && button->Owner().GetInParents<TrickPanel>();  // after a use
                mistake =
                    met == way.seen || hasGrown ? "" : fmt::format("He aimed at \"{}\" and met \"{}\"", way.seen, met);
                if (IsOrder(button->Owner())) Pay("more than that");
            });
        }
        diary.push_back((finger ? "and " : "") + way.name);
        Current<Input>().Press(way.point, finger);
    }

    /// What it costs is taken later.
    static bool IsOrder(const SceneObject& button) {
        return button.GetInParents<TrickPanel>() || (button.Name == "Buy" && button.GetInParents<PracticeStoreSheet>());
    }

    /// Nothing may be taken for a tap that was meant for something else.
    void Pay(const std::string& thing) {
        if (!mistake.empty()) Fail(fmt::format("{}, and that cost him {}", mistake, thing));
    }

    double Weight(const std::string& name) const {
        if (name == "Buy" || name == "Ticket") return player.pays;
        if (name == "Play" || name == "Go" || name == "Again" || name == "Next") return 4;
        if (name == "Exit") return 0.3;
        return 1;
    }

    /// What comes by itself must neither come twice nor keep him from playing.
    void LookAtWindows() {
        std::map<std::string, std::string> open;
        for (const auto& root : Current<Scene>().Roots()) {
            for (const WindowView* window : root->GetAllInChildren<WindowView>()) {
                const std::string& name = window->Owner().Name;
                const auto* states = window->Owner().Get<StateViewContainer>();
                const bool isPresent = dynamic_cast<const RewardScreen*>(window);  // another one isn't the same again
                open[name.substr(0, name.find(" ("))] = isPresent ? " with " + ToText(Promises::GoodsIn(*window))
                                                        : states  ? " " + states->State()
                                                                  : "";
            }
        }
        static const std::set<std::string> Closing{"Close", "Later", "Take", "Thanks", "Understood"};
        if (!diary.empty() && !Closing.contains(diary.back())) uninvited.clear();
        for (const auto& [window, state] : open) {
            if (seen.contains(window)) continue;
            if (!uninvited.insert(window + state).second) Fail(window + " comes again and again");
            if (uninvited.size() > 5) Fail("One window after another");
        }
        seen = open;
    }

    /// The last guest is served. Some close the game while he still cheers.
    void LookAtBoard(BoardController& current) {
        const int level = ContainerContext::Get()->Resolve<CoreStateContext>().Level().Index;
        const auto& boards = ContainerContext::Get()->Resolve<BoardsManager>().BoardControllers();
        if (!IsServed(current.Model()) || current.Index + 1 < std::ssize(boards) || wonLevel == level) return;
        wonLevel = level;
        books->Win(level);
        if (Chance(0.3)) killedAfter = Number(1, 150);
    }

    /// A board is won or lost by some taps, and then by what testers can do.
    void PlayBoard(const std::shared_ptr<BoardController>& current) {
        if (board != current) {
            board = current;
            tapsLeft = Chance(0.1) ? 1000 : Number(1, 12);
        }
        if (--tapsLeft == 0) {
            const std::string end = Chance(player.wins) ? "WIN FRAME" : "LOSE";
            diary.push_back(end);
            const auto page = ContainerContext::Get()->Resolve<BoardsManager>().Cheats().front();
            for (const auto& button : dynamic_cast<CheatItem::Group&>(*page.Cheats.front()).Cheats) {
                if (dynamic_cast<CheatItem::Button&>(*button).Label == end) button->Execute({});
            }
            return Live(1);
        }
        const BlockView* block = finger.NextBlock();
        if (!block) block = Core::Random(ViewOf(*board).Owner().GetAllInChildren<BlockView>());  // lies on the shelf
        if (block) TapOn({"Block", MiddleOf(block->Owner())});
    }
};

TEST_P(YearTest, Lives) { LiveFor(std::stoi(Setting("YEAR", std::getenv("FROM") ? "1" : "16"))); }

INSTANTIATE_TEST_SUITE_P(All, YearTest, testing::ValuesIn(Characters),
                         [](const auto& player) { return player.param.name; });

}  // namespace
