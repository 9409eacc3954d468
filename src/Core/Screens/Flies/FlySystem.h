#pragma once

#include <any>
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "Core/Flow/ActionQueue/ActionQueue.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Screens/Flies/SwarmsConfig.h"
#include "Core/Screens/UI/IUIManager.h"
#include "Core/Widgets/Effects/Spot.h"

namespace Core {

/// Describes the flight of one object, such as one of several coins.
struct AnimationData {
    std::string Projectile;  ///< address of its template
    std::shared_ptr<const Core::SwarmConfig> SwarmConfig;
    Spot Source;
    Spot Target;
    Core::ItemReference ItemReference;
    bool OverrideIcon = true;     ///< shows the item's icon instead of the template's
    std::string IconId;           ///< selects an icon of the item, like "unlimited"; empty for the default icon
    int Index = 0;                ///< number within its swarm, from 0
    Link<SceneObject> Container;  ///< parent while flying; by default, `FlySystem::FlightCanvas`
};

class FlyEvent final : public Event {
public:
    static constexpr std::string_view COMPLETE = "FlyEvent.COMPLETE";  ///< an object has landed
    explicit FlyEvent(Core::ItemReference item) : Event(COMPLETE), ItemReference(std::move(item)) {}
    const Core::ItemReference ItemReference;
};

/// Plays the flights that one type of request describes. There is already a controller for `AnimationData`. A feature
/// with other animations installs its own controller, and passes its own requests to `FlySystem::Play`.
class IAnimatorController {
public:
    virtual ~IAnimatorController() = default;
    virtual const std::type_info& AnimatorType() const = 0;

    /// Completes when the object has landed.
    virtual Task<> Play(std::any request, CancelToken token) = 0;
};

/// Plays flights, and cancels them when the game state ends. While any is in progress, the pop-up queue opens only what
/// the player has requested.
class FlySystem final : public Object, public IGameStateContainer, public IQueueHold {
    DESCRIBED(FlySystem)
public:
    void Install(IAnimatorController& controller);
    void Uninstall(const IAnimatorController& controller);

    /// Completes when the object has landed. Failed and cancelled flights also complete without an error, so that
    /// callers never wait forever.
    Task<> Play(std::any request, CancelToken token = {});

    /// Cancels all flights.
    void Clear() override { std::exchange(_flying, {}).Cancel(); }

    bool HoldsBack() const override { return _count > 0; }

    /// Returns the default parent of flying objects, which is above all windows. Null while scenes are changing.
    SceneObject* FlightCanvas();

private:
    IUIManager* _uiManager = nullptr;
    std::vector<Link<IAnimatorController>> _controllers;
    CancelSource _flying;
    int _count = 0;  // flights in progress
    Link<SceneObject> _flightCanvas;
};

}  // namespace Core
