#pragma once

#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <functional>

#include "Core/Basics/Constants.h"
#include "Core/Start/Launcher.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Button.h"
#include "Engine/Scene/Scene.h"
#include "Game/BattlePass/BattlePassConfig.h"
#include "Game/Duel/Duel.h"
#include "Game/Items/GameItems.h"
#include "Game/Level/BoardViewChecks.h"
#include "Game/Level/CoreState.h"
#include "Game/Play/Bot.h"
#include "Game/Tutorials/TutorialManager.h"
#include "Support.h"

using namespace Game;

/// Blocks the game until the save in progress is written. In tests, the game's time passes faster than the disk writes.
inline void WaitForDisk() {
    const auto* profile = Current<RootContainer>().container->TryResolve<ProfileManager>();
    while (profile && profile->IsSaving()) usleep(1000);
}

/// Base class of tests that run the whole game. They play by tapping positions on the screen, so a covered button
/// cannot be pressed.
class GameFixture : public testing::Test {
protected:
    GameFixture() {
        Context::Get().Set(std::make_shared<Display>(Display::Kind::Nothing, Vector2{1080, 1920}, ""));
        Current<Constants>().Debug = true;  // finds scenes that outlive their state
        leakCheck = Current<RootContainer>().container;
        firstError.clear();
        output = Log::SetSink([](Log::Level level, std::string_view line) {
            if (level == Log::Level::Error && firstError.empty()) firstError = line;
            output(level, line);
        });
    }
    ~GameFixture() override { Log::SetSink(output); }

    /// Disables the battle pass and the duel, whose windows would disturb tests of other features. Call it before
    /// `Start`.
    void DisableEvents() {
        passConfig = Current<Assets>().Load<BattlePassConfig>("pass/street-feast");
        passConfig->StartRequirements = {std::make_shared<RequirementDISABLED>()};
    }
    std::shared_ptr<BattlePassConfig> passConfig;

    /// Starts the level for a player who has completed all tutorials except the basics.
    void Start(int level) {
        LaunchUnlessRunning();
        if (passConfig) Service<PlayersDuelConfig>().StartRequirements = passConfig->StartRequirements;
        for (const auto& tutorial : Service<TutorialsConfig>().Tutorials) {
            if (tutorial->Guid() != "tutorials/basics") Service<TutorialManager>().Complete(*tutorial);
        }
        Play(level);
    }
    static void LaunchUnlessRunning() {
        if (!Current<RootContainer>().container->TryResolve<LevelsManager>()) Launch().Forget();
        RunFor(2);
    }
    /// Calls `Core::Launch`. If the start fails, reports the first error in the log: it explains the cause better than
    /// the "No binding for ..." that follows.
    static Task<> Launch() {
        try {
            co_await Core::Launch();
        } catch (const Canceled&) { throw; } catch (...) {
            const std::string last = Log::Describe(std::current_exception());
            ADD_FAILURE() << "The game failed to start: " << (firstError.empty() ? last : firstError);
            throw;
        }
    }
    static void Play(int level) {
        Levels().SetCurrentLevel(level);
        Service<LevelStarter>().Play(Levels().GetCurrentLevelConfig());
        RunFor(2);
    }

    template<class T> static T& Service() { return Current<RootContainer>().container->Resolve<T>(); }
    static LevelsManager& Levels() { return Service<LevelsManager>(); }
    static std::shared_ptr<BoardController> CurrentBoard() {
        auto* boards = ContainerContext::IsValid() ? ContainerContext::Get()->TryResolve<BoardsManager>() : nullptr;
        if (!boards || boards->BoardControllers().empty()) return nullptr;
        return std::static_pointer_cast<BoardController>(boards->CurrentBoard().shared_from_this());
    }

    static Vector2 MiddleOf(const SceneObject& object) {
        const Vector2 middle = object.GetTransform().HasRect()
                                   ? object.GetTransform().ToWorld(object.GetTransform().LocalRect().Center())
                                   : object.GetTransform().Position();
        return Camera::Of(object.Layer)->WorldToScreen(middle);
    }
    static void TapAt(const SceneObject& object) { Current<Input>().Tap(MiddleOf(object)); }

    /// Taps the block that a bot would choose. If the bot finds none, taps any block that can be taken.
    class Finger {
    public:
        std::optional<GridPoint> TapNextBlock() {
            const BlockView* block = NextBlock();
            if (!block) return {};
            TapAt(block->Owner());
            return block->Position();
        }
        const BlockView* NextBlock() {
            const auto board = CurrentBoard();
            if (!board || !board->IsActive()) return nullptr;
            if (_board != board) _picker.emplace((_board = board)->Model(), BotSettings());
            const BlockView* block = ViewOf(*board).BlockAt(_picker->SelectNextBlock());
            board->Model().ForEachCell([&](GridPoint cell) {
                if (!block && !board->Model().IsLocked(cell)) block = ViewOf(*board).BlockAt(cell);
            });
            return block;
        }

    private:
        std::shared_ptr<BoardController> _board;
        std::optional<BotBlockPicker> _picker;
    };

    /// Runs `play` in a child process, and kills it the given number of microseconds after `play` has called its
    /// argument `steps` times. Every fourth of these calls waits for the disk, so that the game's progress is saved
    /// however slow the disk is.
    static void PlayUntilKilled(int steps, int microseconds, const std::function<void(std::function<void()>)>& play) {
        int pipeEnds[2];
        ASSERT_EQ(pipe(pipeEnds), 0);
        const pid_t child = fork();
        if (child == 0) {
            int step = 0;
            play([&] {
                ASSERT_EQ(write(pipeEnds[1], "", 1), 1);
                if (++step % 4 == 0) WaitForDisk();
            });
        }
        close(pipeEnds[1]);
        char step;
        while (steps > 0 && read(pipeEnds[0], &step, 1) == 1) --steps;
        EXPECT_EQ(steps, 0);
        usleep(static_cast<useconds_t>(microseconds));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        close(pipeEnds[0]);
    }

    static int64_t Coins() { return Service<ItemManager>().Amount(Service<GameItemConfig>().Hard); }
    static int64_t CoinsIn(const Packs& packs) {
        int64_t coins = 0;
        for (const Pack& pack : packs) coins += pack.Reference == Service<GameItemConfig>().Hard ? pack.Value : 0;
        return coins;
    }
    static void MoveClock(int64_t seconds) {
        Service<ProfileManager>().SetTimelapse(TimeMachine::Timelapse() + seconds);
    }
    static void ComeHome() {
        Service<IHomeScreen>().Enter();
        RunFor(4);
    }

    /// Wins the level in the same way as the last tap on its last block.
    static void Win() {
        Levels().LevelCompleted();
        ContainerContext::Get()->Resolve<IWinFlow>().Do().Forget();
    }
    /// Wins the level, returns home, builds there and closes all windows, so that the widgets at home can be tapped.
    void WinAndComeHome() {
        Win();
        RunFor(2);
        EXPECT_TRUE(TapButton("Next"));
        RunFor(3);
        Build();
        RunFor(1);
        CloseAll();
    }
    /// Holds the build button until there is nothing left to build.
    static void Build() {
        const SceneObject* button = FindButton("Build");
        if (!button) return;
        Current<Input>().Press(MiddleOf(*button));
        for (int wait = 0; wait < 200 && FindButton("Build"); ++wait) RunFor(0.1);
        Current<Input>().Lift({});
    }

    static void SaveProfile() {
        const Task<> saving = Service<ProfileManager>().SaveSafely();
        while (!saving.HasEnded()) RunFor(0.1);
    }
    void CloseAll() {
        while (TapButton("Close")) RunFor(1);
    }
    static const SceneObject* FindButton(const std::string& name) {
        for (const auto& root : Current<Scene>().Roots()) {
            for (const Button* button : root->GetAllInChildren<Button>()) {
                if (button->Owner().Name == name) return &button->Owner();
            }
        }
        return nullptr;
    }
    bool TapButton(const std::string& name) {
        const SceneObject* button = FindButton(name);
        if (button) TapAt(*button);
        return button;
    }

private:
    static inline std::string firstError;
    static inline Log::Sink output;
};
