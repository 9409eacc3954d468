/*
 * Implements the street with a single object, whose visual state is the number of finished steps.
 * `_shown` is the location that this object was made for, and `_step` its state. Most changes of
 * location go through `UpdateLocation`, which reads the progress from `LocationsManager`.
 */
#include "Core/Screens/UI/CameraStack.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Assets/Template.h"
#include "Game/Home/ILocationScenes.h"
#include "Game/Home/LocationsManager.h"

namespace Game {

/// Shows the place that is being built, alone; a finished step appears at once.
class PlainStreet final : public Object, public ILocationScenes, public IInitializable {
    DESCRIBED(PlainStreet)
public:
    void Initialize() override {
        CameraStack::Instance()->Reset();
        // Half the height of the view in units: 24 units for 1920 pixels, or 80 pixels each.
        CameraStack::Instance()->CameraGameplay().OrthographicSize = 12;  // 1920 pixels
        UpdateLocation();
    }
    Task<> FirstLocationsLoadingCompleted() const override { return Done(); }
    SceneObject* LocationUpgradeTarget() const override {
        // Targets count from 0. With 4 steps, a finished location has `_step` 4 and still yields
        // "Target3", the last one.
        return _place ? _place->Find("Target" + std::to_string(std::min(_step, _shown.StepsCount() - 1))) : nullptr;
    }
    void SetStepProgress(float) override {}
    // `Show` runs before the delay is created, so the caller waits with the new step already
    // visible.
    Task<> ShowNextStep() override { return Show(_step + 1), Delay(0.5); }
    Task<> ShowFinalLocationView() override { return Show(_shown.StepsCount()), Delay(0.5); }
    Task<> CompleteLocation() override { return UpdateLocation(), Done(); }
    void UpdateLocation() override {
        const LocationConfig& current = _locations->CurrentLocationConfig();
        if (!_place || !(current == _shown)) {
            if (_place) _place->Destroy();
            _place = &Instantiate(current.LocationViewAsset);
            // Has to be set before `Show`, which limits the step by the step count of `_shown`.
            _shown = current;
        }
        // Once there is nothing left to build, the last location stays in its finished look.
        Show(_locations->HasLocationForUpgrade() ? _locations->CurrentLocationStepIndex() : current.StepsCount());
    }
    Task<> RespawnLocations() override { return UpdateLocation(), Done(); }
    void SetupLockedLocationView(const std::string&) override {}

private:
    void Show(int step) {
        _step = std::min(step, _shown.StepsCount());
        if (_place) _place->Get<StateViewContainer>()->SetState(std::to_string(_step));
    }
    LocationsManager* _locations = nullptr;
    Link<SceneObject> _place;
    LocationConfig _shown;
    int _step = 0;
};
DESCRIBE(PlainStreet) {
    is.A<ILocationScenes>();
    is.A<IInitializable>();
    is.Marked(Service{"home"});
    is.Injected<&PlainStreet::_locations>();
}

}  // namespace Game
