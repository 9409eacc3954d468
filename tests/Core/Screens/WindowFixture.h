/*
 * Prepares the game services, a scene and a started action queue for window tests, and offers
 * helpers that act on them. The helpers that simulate input also run the loop for 0.3 seconds,
 * which tests have to include in their timing. OpenScene leaves the queue alone, so a test that
 * changes the scene terminates the queue first and then prepares and executes it again.
 */
#pragma once

#include <fstream>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Flow/ActionQueue/ActionQueue.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Device/Files.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Input/Input.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

/// A scene with the usual cameras and canvases and all services of the game. It can simulate taps and the back key.
class WindowFixture : public testing::Test {
protected:
    WindowFixture() {
        std::filesystem::create_directories(folder);
        OpenScene();
        queue.Prepare();
        queue.Execute();
    }
    static Container& Install() {
        Container& container = *Current<RootContainer>().container;
        InstallProject(container);
        container.Build();
        return container;
    }
    void AddTemplate(const std::string& address, std::string_view json) {
        // The temporary stream closes the file at the end of this statement, so the file is
        // complete when Assets takes in the folder.
        std::ofstream(folder / (address + ".json")) << json;
        Current<Assets>().Add(folder);
    }
    void OpenScene() {
        Current<Scene>().Clear();
        RunFor(0.05);
        const Template scene(ParseJson(R"({
            "name": "Scene", "components": { "SceneContext": {} },
            "children": [ { "template": "interface/cameras" }, { "template": "interface/canvases" } ] })"));
        scene.Instantiate();
    }

    static void Tap(const SceneObject& object) {
        Current<Input>().Tap(Camera::Of(object.Layer)->WorldToScreen(object.GetTransform().Position()));
        RunFor(0.3);
    }
    static void TapOutside() {
        Current<Input>().Tap({10, 10});
        RunFor(0.3);
    }
    static void PressBack() {
        Current<Input>().PressKey(Input::Key::Back);
        Current<Input>().ReleaseKey(Input::Key::Back);
        RunFor(0.3);
    }

    // Resolved on each call, because OpenScene replaces the canvases.
    SceneObject& Interface() { return *container.Resolve<IUIManager>().GetCanvas(UILayer::UI); }
    bool HasVeil() {
        // A veil that is not in use is kept but hidden, so finding it is not enough.
        const SceneObject* veil = Interface().Find("Veil (1)");
        return veil && veil->IsActive();
    }

    const std::filesystem::path folder = Current<DataFolder>().Path() / "templates";
    const LogLines log;
    // Has to be declared before windows and queue, which are resolved from it during
    // initialization.
    Container& container = Install();
    WindowManager& windows = container.Resolve<WindowManager>();
    IActionQueueExecutor& queue = container.Resolve<IActionQueueExecutor>();
};
