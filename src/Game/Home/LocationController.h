#pragma once

#include <map>

#include "Engine/Basics/Signal.h"
#include "Engine/Motion/Tween.h"
#include "Game/Home/LocationView.h"
#include "Game/Home/LocationsManager.h"

namespace Game {

/// The places of the street side by side: those that are finished, the one that is being built, closed ones, and after
/// the last a promise. The player looks around in them.
class LocationController final : public Object, public IInitializable {
    DESCRIBED(LocationController)
public:
    static constexpr Vector2 LOCATION_OFFSET{14.25f, 0};  ///< from one place to the next

    void Initialize() override { RespawnLocations(); }

    /// Ends when everything is there that the player sees first.
    Task<> FirstLocationsLoadingCompleted() const { return _isLoaded.GetTask(); }

    // ---- What is seen ----

    Signal<> OnLocationPreviewChanged;
    const LocationConfig* ShownLocation() const;  ///< none where the promise is
    bool IsFirstLocationDisplaying() const { return _selectedLocationIndex == 0; }
    bool IsComingSoonLocationDisplaying() const { return _selectedLocationIndex == LocationsCount(); }

    Task<> ShowNextLocation() { return ShowLocation(_selectedLocationIndex + 1); }
    Task<> ShowPreviousLocation() { return ShowLocation(_selectedLocationIndex - 1); }

    /// The player's finger moves the street. When he lets it go, it glides to the place that he wants to see.
    void Drag(float distance);
    void EndDrag(float velocity);

    // ---- The place that is being built ----

    SceneObject* LocationUpgradeTarget() { return Current().GetCurrentUpgradeTarget(); }  ///< where supplies fly to
    void SetStepProgress(float progress) { Current().SetStepProgress(progress); }         ///< how much of it stands
    Task<> ShowNextStep() { return Current().ShowNextStep(); }  ///< one is finished; the next begins, if there is any

    /// The model has gone on to the next place, and so does the camera.
    Task<> CompleteLocation();

    // ---- The model has changed otherwise ----

    void UpdateLocation();
    void RespawnLocations();
    void SetupLockedLocationView(const std::string& id);

private:
    int LocationsCount() const { return static_cast<int>(_config->Locations.size()); }
    int CurrentLocationIndex() const;  ///< beyond the last one when all are finished
    int FirstLocationIndex() const;    ///< the one that he sees when he comes home

    SceneObject& PlaceAt(int index);
    LocationView& ViewAt(int index) { return *Link(PlaceAt(index).Get<LocationView>()); }
    LocationView& Current() { return ViewAt(CurrentLocationIndex()); }
    void Setup(LocationView& view, int index) const;
    void SetupUnfinished(LocationView& view) const;
    Task<> BuildAround(int index);
    Task<> ShowLocation(int index);

    LocationsManager* _locations = nullptr;
    LocationsConfig* _config = nullptr;
    Link<SceneObject> _container;
    std::map<int, Link<SceneObject>> _places;
    int _selectedLocationIndex = 0;  // the one that is seen
    Tween _scroll;
    TaskSource<> _isLoaded;
};

}  // namespace Game
