#include "Core/Start/Launcher.h"

#include <fmt/format.h>

#include "Core/Basics/Device/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Start/Bootstrapper.h"
#include "Engine/Assets/Template.h"

namespace Core {

namespace {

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
    co_await container.Resolve<Bootstrapper>().StartGame();
}

void ShowTemplate(std::string_view address) {
    StartServices();
    LoadScene(address);
}

}  // namespace Core
