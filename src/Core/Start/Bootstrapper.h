#pragma once

#include "Core/Basics/Diagnostics.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Engine/Application.h"

namespace Core {

/// Enters the first states. Implemented by the game itself.
class IGameStarter {
public:
    virtual ~IGameStarter() = default;
    virtual Task<> Enter(IScope* scope) = 0;  ///< enters the state in which the services start
    virtual Task<> Start(IScope* scope) = 0;  ///< enters the first real state
};

/// Starts the game step by step. While it exists, it updates the services of the whole run in every frame, and
/// dispatches the system's notifications on the event bus.
class Bootstrapper final : public Object, public IInitializable {
    DESCRIBED(Bootstrapper)
public:
    void Initialize() override;

    /// Completes when the first real state is on the screen.
    Task<> StartGame();

private:
    void OnNotification(Notification notification);

    Container* _container = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    IGameStarter* _starter = nullptr;
    ISetupManager* _setupManager = nullptr;
    IDiagnostics* _diagnostics = nullptr;
    Handle _notifications, _updates, _lateUpdates;
};

}  // namespace Core
