/*
 * Lays out the street as one container with a slot for each index, and scrolls by moving the
 * container. `_selectedLocationIndex` is the location in view, while `CurrentLocationIndex` comes
 * from the model and is the one being built; the two differ while the player looks around. Slots
 * are created on demand by `SlotAt`, which also sets up their views from the model.
 * `RespawnLocations` has to run first, since the other methods use the container that it creates.
 */
#include "Game/Home/LocationController.h"

#include "Engine/Assets/Template.h"
#include "Engine/Scene/Scene.h"

namespace Game {

DESCRIBE(LocationController) {
    is.A<IInitializable>();
    is.Marked(Service{"home"});
    is.Injected<&LocationController::_locations, &LocationController::_config>();
    is.On<&LocationController::UpdateLocation>(LocationEvent::UPDATED);
}

// With five locations the result is 0 to 4, or 5 when all are finished, which is also the index of
// the "coming soon" view.
int LocationController::CurrentLocationIndex() const {
    return _locations->HasLocationForUpgrade() ? _config->GetLocationIndex(_locations->CurrentLocationConfig())
                                               : LocationsCount();
}

const LocationConfig* LocationController::ShownLocation() const {
    return IsComingSoonLocationDisplaying() ? nullptr : &_config->Locations[_selectedLocationIndex];
}

// ---- The locations -------------------------------------------------------------------------------------------------

/// Returns the previous location if its rewards are still to be given, as after a game that was closed during the
/// celebration. The celebration then starts again there.
int LocationController::FirstLocationIndex() const {
    // With rewards pending and location 3 current, this is 2. The lower bound keeps the result at
    // 0 or above.
    return std::max(CurrentLocationIndex() - (_locations->HasRewards() ? 1 : 0), 0);
}

void LocationController::RespawnLocations() {
    if (_container) _container->Destroy();
    _slots.clear();
    _container = &Engine::Current<Scene>().Create("Locations");
    _selectedLocationIndex = FirstLocationIndex();
    // Moves the street left by as much as the slot lies to the right: slot 2 is at 28.5 in the
    // container, which starts at -28.5, so the slot appears at 0.
    _container->GetTransform().SetPosition(LOCATION_OFFSET * static_cast<float>(-_selectedLocationIndex));
    // The location in view is created at once; its neighbours follow over the next frames.
    SlotAt(_selectedLocationIndex);
    BuildAround(_selectedLocationIndex).Forget();
    OnLocationPreviewChanged();
}

/// Returns the location at this index, which is created when first needed. Beyond both ends, and if a location cannot
/// be created, this is a part of the street without a building site.
SceneObject& LocationController::SlotAt(int index) {
    // A reference into the map, so the assignments below also store the slot for later calls.
    Link<SceneObject>& slot = _slots[index];
    if (slot) return *slot;
    const bool isLocation = index >= 0 && index < LocationsCount();
    try {
        slot = &Instantiate(isLocation                  ? _config->Locations[index].LocationViewAsset
                            : index == LocationsCount() ? _config->ComingSoonLocationView
                                                        : _config->StreetBeyond,
                            _container.Get());
        if (auto* view = slot->Get<LocationView>()) Setup(*view, index);
    } catch (...) {
        Log::Exception(std::current_exception());
        // Only needed if the instantiation failed. If `Setup` threw, the slot already exists and
        // is kept.
        if (!slot) slot = &Instantiate(_config->StreetBeyond, _container.Get());
    }
    slot->GetTransform().SetLocalPosition(LOCATION_OFFSET * static_cast<float>(index));
    return *slot;
}

/// Creates the neighbours of a location, one in each frame: as many as a wide window shows on both sides, and one more,
/// so that the first scrolling needs no new one.
Task<> LocationController::BuildAround(int index) {
    // A copy, because `RespawnLocations` replaces `_container`. A run that began for the old
    // street then stops at the check below instead of adding to the new one.
    const Link<SceneObject> container = _container;
    // Nearest first, the right side before the left: around 4 this asks for 5, 3, 6, 2 and 7.
    // Existing slots are returned unchanged.
    for (const int distance : {1, -1, 2, -2, 3}) {
        co_await NextFrame();
        if (!container) co_return;
        SlotAt(index + distance);
    }
    _isLoaded.TrySet();
}

void LocationController::Setup(LocationView& view, int index) const {
    // The index past the end is tested first, as there is no config to look up for it.
    if (index == LocationsCount() ||
        _locations->GetLocationState(_config->Locations[index]) == LocationState::Completed)
        return view.SetupFinalLocationView();
    // Only one unfinished location is open. While rewards are pending, `FirstLocationIndex` is one
    // lower, so the current location is locked here until `CompleteLocation` unlocks it.
    if (index != FirstLocationIndex()) return view.SetupLockedLocationView();
    SetupUnfinished(view);
}

void LocationController::SetupUnfinished(LocationView& view) const {
    const LocationsManager::StepInfo step = _locations->GetCurrentStepInfo();
    view.SetupLocation(_locations->CurrentLocationStepIndex());
    // 30 spent of 120 gives 0.25. A total of 0 is replaced by 1 to avoid a division by zero.
    view.SetStepProgress(static_cast<float>(step.SpentAmount) / static_cast<float>(std::max(step.TotalCost, 1)));
}

// ---- Scrolling -----------------------------------------------------------------------------------------------------

Task<> LocationController::ShowLocation(int index) {
    // The upper limit is the "coming soon" view. Asking for more than that leaves the index as it
    // was, and then no sound plays.
    const int previous = std::exchange(_selectedLocationIndex, std::clamp(index, 0, LocationsCount()));
    if (_selectedLocationIndex != previous) PlayAudio("audio/street-glide");
    SlotAt(_selectedLocationIndex);
    BuildAround(_selectedLocationIndex).Forget();
    // Stops the running scroll, so that two tweens don't move the street at once. The new one
    // starts from wherever the street is now.
    _scroll.Kill();
    _scroll = MoveXTo(_container->GetTransform(), LOCATION_OFFSET.x * static_cast<float>(-_selectedLocationIndex), 0.5f)
                  .Ease(Ease::OutCubic);
    co_await _scroll;
    OnLocationPreviewChanged();
}

void LocationController::Drag(float distance) {
    _scroll.Kill();
    Transform& street = _container->GetTransform();
    const float last = LOCATION_OFFSET.x * static_cast<float>(-LocationsCount());
    // The street moves to negative x, so with five locations it may go from 0 to -71.25. Beyond
    // that it follows at a third: a drag of 3 units moves it by 1.
    const bool isBeyond = street.Position().x > 0 || street.Position().x < last;
    street.SetPosition(street.Position() + Vector2{isBeyond ? distance / 3 : distance, 0});
}

void LocationController::EndDrag(float velocity) {
    constexpr float GlideTime = 0.15f;  // seconds
    const float end = _container->GetTransform().Position().x + velocity * GlideTime;
    // Rounds to the location nearest to the end of the glide. From -14.25 at -60 units per second,
    // the end is -23.25, and 23.25 / 14.25 = 1.63 gives 2.
    const int index = static_cast<int>(std::lround(-end / LOCATION_OFFSET.x));
    // However fast the drag, the street goes at most one location on from the selected one.
    // `ShowLocation` also keeps it within the street.
    ShowLocation(std::clamp(index, _selectedLocationIndex - 1, _selectedLocationIndex + 1)).Forget();
}

// ---- Building ------------------------------------------------------------------------------------------------------

Task<> LocationController::CompleteLocation() {
    // The model is already at the next location, so this scrolls there first, and the player sees
    // it being unlocked.
    co_await ShowLocation(CurrentLocationIndex());
    // After the last location, the "coming soon" view is in view and there is nothing to unlock.
    if (!_locations->HasLocationForUpgrade()) co_return;
    co_await Current().SetupUnlockedLocationView();
    SetupUnfinished(Current());
}

void LocationController::UpdateLocation() {
    const int current = CurrentLocationIndex();
    // Sets up only the current location again; other slots keep the look they have.
    Setup(Current(), current);
    if (_selectedLocationIndex != current) ShowLocation(current).Forget();
    OnLocationPreviewChanged();
}

void LocationController::SetupLockedLocationView(const std::string& id) {
    // Goes through `SlotAt`, so a location that is not there yet is created first.
    ViewAt(_config->GetLocationIndex(_config->GetLocation(id))).SetupLockedLocationView();
}

}  // namespace Game
