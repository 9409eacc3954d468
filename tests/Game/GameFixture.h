#pragma once

#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <functional>

#include "Core/Basics/Device/Constants.h"
#include "Core/Start/Launcher.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Button.h"
#include "Engine/Scene/Scene.h"
#include "Game/Level/CoreState.h"
#include "Support.h"

using namespace Game;

/// Plays the real game with a finger: what is not on the screen can't be tapped.
class GameFixture : public testing::Test {
protected:
    GameFixture() {
        Context::Get().Set(std::make_shared<Display>(Display::Kind::Nothing, Vector2{1080, 1920}, ""));
        Current<Constants>().Debug = true;  // finds scenes that outlive their state
    }

    void Start(int level) {
        if (!Current<RootContainer>().container->TryResolve<LevelsManager>()) Launch().Forget();
        RunFor(2);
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

    void TapAt(const SceneObject& object) {
        const Vector2 middle = object.GetTransform().HasRect()
                                   ? object.GetTransform().ToWorld(object.GetTransform().LocalRect().Center())
                                   : object.GetTransform().Position();
        Current<Input>().Tap(Camera::Of(object.Layer)->WorldToScreen(middle));
    }
    /// Plays in a process of its own, which ends suddenly a moment after the play has said so often that it goes on.
    static void PlayUntilKilled(int steps, int microseconds, const std::function<void(std::function<void()>)>& play) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t child = fork();
        if (child == 0) play([&] { ASSERT_EQ(write(ends[1], "", 1), 1); });
        close(ends[1]);
        char step;
        while (steps > 0 && read(ends[0], &step, 1) == 1) --steps;
        EXPECT_EQ(steps, 0);
        usleep(static_cast<useconds_t>(microseconds));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        close(ends[0]);
    }

    bool TapButton(const std::string& name) {
        for (const auto& root : Current<Scene>().Roots()) {
            for (Button* button : root->GetAllInChildren<Button>()) {
                if (button->Owner().Name != name) continue;
                TapAt(button->Owner());
                return true;
            }
        }
        return false;
    }
};
