#pragma once

#include <map>

#include "Engine/Basics/Signal.h"
#include "Engine/Motion/Tween.h"
#include "Game/Home/LocationView.h"
#include "Game/Home/LocationsManager.h"

namespace Game {

/// Shows the locations of the street side by side: the finished ones, the one that is being built, locked ones, and a
/// "coming soon" view after the last. The player can scroll through them.
class LocationController final : public Object, public IInitializable {
    DESCRIBED(LocationController)
public:
    static constexpr Vector2 LOCATION_OFFSET{14.25f, 0};  ///< distance between two locations, in units

    void Initialize() override { RespawnLocations(); }

    /// Completes when all locations that the player sees at first have been created.
    Task<> FirstLocationsLoadingCompleted() const { return _isLoaded.GetTask(); }

    // ---- The location in view ----

    Signal<> OnLocationPreviewChanged;
    const LocationConfig* ShownLocation() const;  ///< null at the "coming soon" view
    bool IsFirstLocationDisplaying() const { return _selectedLocationIndex == 0; }
    bool IsComingSoonLocationDisplaying() const { return _selectedLocationIndex == LocationsCount(); }

    Task<> ShowNextLocation() { return ShowLocation(_selectedLocationIndex + 1); }
    Task<> ShowPreviousLocation() { return ShowLocation(_selectedLocationIndex - 1); }

    /// Scrolls the street by a distance in units, while the player drags it. `EndDrag` then lets it glide to a location
    /// that depends on the velocity, in units per second.
    void Drag(float distance);
    void EndDrag(float velocity);

    // ---- The location that is being built ----

    SceneObject* LocationUpgradeTarget() { return Current().GetCurrentUpgradeTarget(); }  ///< where supplies fly to
    void SetStepProgress(float progress) { Current().SetStepProgress(progress); }         ///< of this step, from 0 to 1
    Task<> ShowNextStep() { return Current().ShowNextStep(); }  ///< completes this step, and begins the next, if any

    /// Scrolls to the next location and unlocks it. Called after the model has moved on to that location.
    Task<> CompleteLocation();

    // ---- Updates after other changes of the model ----

    void UpdateLocation();
    void RespawnLocations();
    void SetupLockedLocationView(const std::string& id);

private:
    int LocationsCount() const { return static_cast<int>(_config->Locations.size()); }
    int CurrentLocationIndex() const;  ///< one past the last location if all are finished
    int FirstLocationIndex() const;    ///< the location that is in view at first

    SceneObject& SlotAt(int index);
    LocationView& ViewAt(int index) { return *Link(SlotAt(index).Get<LocationView>()); }
    LocationView& Current() { return ViewAt(CurrentLocationIndex()); }
    void Setup(LocationView& view, int index) const;
    void SetupUnfinished(LocationView& view) const;
    Task<> BuildAround(int index);
    Task<> ShowLocation(int index);

    LocationsManager* _locations = nullptr;
    LocationsConfig* _config = nullptr;
    Link<SceneObject> _container;
    std::map<int, Link<SceneObject>> _slots;
    int _selectedLocationIndex = 0;  // the location in view
    Tween _scroll;
    TaskSource<> _isLoaded;
};

}  // namespace Game
