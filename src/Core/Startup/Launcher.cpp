/*
 * Builds the services, loads a scene and lets the `Bootstrapper` start the game. `ShowTemplate`
 * stops after loading its address as a scene.
 */
#include "Core/Startup/Launcher.h"

#include <fmt/format.h>

#include "Core/Device/Constants.h"
#include "Core/Startup/Bootstrapper.h"
#include "Core/Startup/ProjectInstaller.h"
#include "Engine/Assets/Template.h"

namespace Core {

namespace {

// The bindings are installed before `Build`. The built container is returned so that `Launch` can
// resolve from it.
Container& StartServices() {
    Container& container = *Current<RootContainer>().container;
    InstallProject(container);
    container.Build();
    return container;
}

}  // namespace

Task<> Launch(std::string scene) {
    co_await EndOfFrame();  // the window is there before the work begins
    Log::Info(fmt::format("[Launcher] Start! Version: {}, UserID: {}, VendorID: {}", Device::Version(),
                          Device::UserID(), Device::VendorID()));
    Container& container = StartServices();
    LoadScene(scene);
    // Nothing is caught here, so errors reach the caller through the task.
    co_await container.Resolve<Bootstrapper>().StartGame();
}

void ShowTemplate(std::string_view address) {
    StartServices();
    LoadScene(address);
}

}  // namespace Core
