/*
 * Takes the game from an empty window to its first real state, or shows one template on its own.
 * `Launch` claims the data folder and then runs `Start`, which installs the bindings, builds the
 * services, loads the scene and hands over to the `Bootstrapper`. An error in `Start` is logged,
 * put to the player as a choice between restarting and quitting, and passed on to the caller.
 * `ShowTemplate` installs and builds the same services but neither claims the folder nor runs the
 * `Bootstrapper`.
 */
#include "Core/Start/Launcher.h"

#include "Core/Basics/Constants.h"
#include "Core/Basics/Pool/ReusableView.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Start/Bootstrapper.h"
#include "Core/Texts/SystemMessages.h"
#include "Engine/Assets/Template.h"
#include "Engine/Device/Files.h"

namespace Core {

namespace {

/// Builds the services and loads the scene. The trace "Launcher" records each step, and also ends if a step fails.
Task<> Open(std::string scene, IDiagnostics* diagnostics) {
    const auto scope = diagnostics ? diagnostics->StartScope("Launcher", "Launcher", "") : nullptr;
    const auto buildServices = [](IScope*) {
        Current<RootContainer>().container->Build();
        return Done();
    };
    // Capturing by reference works because `scene` is the coroutine's own parameter and lives
    // until `Open` ends.
    const auto loadScene = [&scene](IScope*) {
        LoadScene(scene);
        return Done();
    };
    co_await Trace(scope.get(), "Services", buildServices);
    co_await Trace(scope.get(), "Scene", loadScene);
    co_await Trace(scope.get(), "Frame", [](IScope*) { return EndOfFrame(); });
}

Task<> Start(std::string scene) {
    Log::Info("[Launcher] Start! Version: {}, UserID: {}, VendorID: {}", Device::Version(), Device::UserID(),
              Device::VendorID());
    Container& container = *Current<RootContainer>().container;
    InstallProject(container);
    // Diagnostics are resolved before the container is built, because the trace has to cover the
    // building itself. The result may be null, which `Open` allows for.
    co_await Open(scene, container.TryResolve<IDiagnostics>());
    co_await container.Resolve<Bootstrapper>().StartGame();
}

}  // namespace

Task<> Launch(std::string scene) {
    co_await EndOfFrame();  // the window is visible before the work begins
    auto& application = Current<Application>();
    if (!Current<DataFolder>().Claim()) {  // two running games would damage each other's saves
        co_await ShowErrorMessage("failure.running");
        application.Quit();
        // `Quit` does not leave this coroutine, so the exception prevents the start and tells the
        // caller that it failed.
        throw std::runtime_error("[Launcher] Another game is running");
    }
    // C++ does not allow `co_await` inside a catch block. The exception is therefore stored, and
    // the player is asked after the block.
    std::exception_ptr failure;
    try {
        // The task must be awaited inside the try block, or its exceptions would pass the handlers
        // by. Success leaves the function here.
        co_return co_await Start(scene);
    } catch (const Canceled&) { throw; } catch (...) {
        failure = std::current_exception();
    }
    Log::Exception(failure);
    if (co_await AskToTryAgain())
        application.Restart();
    else
        application.Quit();
    // Thrown even after a restart was requested, so that the caller never takes this run for a
    // started game.
    std::rethrow_exception(failure);
}

void ShowTemplate(std::string_view address) {
    const auto& container = Current<RootContainer>().container;
    InstallProject(*container);
    container->Build();
    auto& profile = container->Resolve<ProfileManager>();
    profile.Initialize(std::make_shared<UserProfile>(Device::UserID()));
    profile.LockCheats().Forget();  // so that the player's own profile is not overwritten
    // `Instantiate` receives this function, so the container must be built and the profile
    // initialized before the template is loaded. Inactive components are injected too.
    const auto inject = [&](SceneObject& root) {
        for (Component* component : root.GetAllInChildren<Component>(IncludeInactive)) {
            if (dynamic_cast<ReusableView*>(component)) component->SetEnabled(false);  // it has no content to show
            // Each component has its own try block, so one that fails is removed while the rest
            // are still injected.
            try {
                container->Inject(*component);
            } catch (const std::exception& error) {
                Log::Warning("[Launcher] {}: {} can't be injected and is removed: {}", component->Owner().Path(),
                             component->ClassName(), error.what());
                component->Destroy();
            }
        }
    };
    Current<Assets>().Load<Template>(address)->Instantiate(nullptr, nullptr, inject);
}

}  // namespace Core
