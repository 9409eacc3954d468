#pragma once

#include <string>

#include "Engine/Scene/SceneObject.h"
#include "Game/Game.h"

namespace Game {

/// The street as it is seen, for those who let the player build it. `LocationController` is it, one for each home
/// scene.
class ILocationScenes {
public:
    virtual ~ILocationScenes() = default;

    /// Ends when the place that is being built is there.
    virtual Task<> FirstLocationsLoadingCompleted() const = 0;

    // ---- The place that is being built ----

    virtual SceneObject* LocationUpgradeTarget() const = 0;  ///< where supplies fly to
    virtual void SetStepProgress(float progress) = 0;        ///< how much of the step stands, up to 1
    virtual Task<> ShowNextStep() = 0;                       ///< the step is finished, the next one begins
    virtual Task<> ShowFinalLocationView() = 0;              ///< the last one is finished

    /// The model has gone on to the next place, and so does the camera.
    virtual Task<> CompleteLocation() = 0;

    // ---- For testers: the model has changed otherwise ----

    virtual void UpdateLocation() = 0;
    virtual Task<> RespawnLocations() = 0;
    virtual void SetupLockedLocationView(const std::string& id) = 0;
};

}  // namespace Game
