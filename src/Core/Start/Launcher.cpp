#include "Core/Start/Launcher.h"

#include <fmt/format.h>

#include "Core/Basics/Device/Constants.h"
#include "Core/Basics/Pool/ReusableView.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Start/Bootstrapper.h"
#include "Core/Texts/SystemMessages.h"
#include "Engine/Assets/Template.h"
#include "Engine/Device/Files.h"

namespace Core {

namespace {

/// Each step is a stretch of the trace "Launcher", which ends also when one fails.
Task<> Open(std::string scene, IDiagnostics* diagnostics) {
    const auto scope = diagnostics ? diagnostics->StartScope("Launcher", "Launcher", "") : nullptr;
    const auto buildServices = [](IScope*) {
        Current<RootContainer>().container->Build();
        return Done();
    };
    const auto loadScene = [&scene](IScope*) {
        LoadScene(scene);
        return Done();
    };
    co_await Trace(scope.get(), "Services", buildServices);
    co_await Trace(scope.get(), "Scene", loadScene);
    co_await Trace(scope.get(), "Frame", [](IScope*) { return EndOfFrame(); });
}

Task<> Start(std::string scene) {
    Log::Info(fmt::format("[Launcher] Start! Version: {}, UserID: {}, VendorID: {}", Device::Version(),
                          Device::UserID(), Device::VendorID()));
    Container& container = *Current<RootContainer>().container;
    InstallProject(container);
    co_await Open(scene, container.TryResolve<IDiagnostics>());
    co_await container.Resolve<Bootstrapper>().StartGame();
}

}  // namespace

Task<> Launch(std::string scene) {
    co_await EndOfFrame();  // the window is there before the work begins
    auto& application = Current<Application>();
    if (!Current<DataFolder>().Claim()) {  // two would spoil each other's saves
        co_await TellPlayer("failure.running");
        application.Quit();
        throw std::runtime_error("[Launcher] Another game is running");
    }
    std::exception_ptr failure;
    try {
        co_return co_await Start(scene);
    } catch (const Canceled&) { throw; } catch (...) {
        failure = std::current_exception();
    }
    Log::Exception(failure);
    if (co_await AskToTryAgain())
        application.Restart();
    else
        application.Quit();
    std::rethrow_exception(failure);
}

void ShowTemplate(std::string_view address) {
    const auto& container = Current<RootContainer>().container;
    InstallProject(*container);
    container->Build();
    auto& profile = container->Resolve<ProfileManager>();
    profile.Initialize(std::make_shared<UserProfile>(Device::UserID()));
    profile.LockCheats().Forget();  // the player's own stays as it is
    const auto serve = [&](SceneObject& root) {
        for (Component* component : root.GetAllInChildren<Component>(IncludeInactive)) {
            if (dynamic_cast<ReusableView*>(component)) component->SetEnabled(false);  // it has nothing to show
            try {
                container->Inject(*component);
            } catch (const std::exception& error) {
                Log::Warning(fmt::format("[Launcher] {} goes without {}: {}", component->Owner().Path(),
                                         component->ClassName(), error.what()));
                component->Destroy();
            }
        }
    };
    Current<Assets>().Load<Template>(address)->Instantiate(nullptr, nullptr, serve);
}

}  // namespace Core
