#pragma once

#include "Core/Basics/Diagnostics/Diagnostics.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Engine/Application.h"

namespace Core {

/// Leads from the start to the first state, and is written by the game.
class IGameStarter {
public:
    virtual ~IGameStarter() = default;
    virtual Task<> Enter(IScope* scope) = 0;  ///< the state behind which the services start
    virtual Task<> Start(IScope* scope) = 0;  ///< the first real one
};

/// Starts the game in its order. As long as it lives, the services of the whole run have their turn in every frame, and
/// everybody hears on the bus what the system says.
class Bootstrapper final : public Object, public IInitializable {
    DESCRIBED(Bootstrapper)
public:
    void Initialize() override;

    /// Ends when the first real state is on the screen.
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
