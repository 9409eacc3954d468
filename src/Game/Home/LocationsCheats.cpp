/*
 * Builds a cheat page with two rows and carries out what its buttons ask for. The first row adds
 * won levels, either with the usual construction or directly; the second rewrites the records of
 * the street around a chosen location. The inputs only store their values in members, which the
 * buttons read when pressed. Progress is changed through `LocationsManager` first, and the visible
 * street is brought in line afterwards.
 */
#include "Core/Basics/CheatList.h"
#include "Game/Home/MetaState.h"

namespace Game {

/// Lets testers win levels without playing them, and set locations to any state.
class LocationsCheats final : public Object, public ICheatProvider {
    DESCRIBED(LocationsCheats)
public:
    std::vector<CheatList> Cheats() override;

private:
    void Apply();
    Task<> Force(std::string id, LocationState state);
    Task<> Complete();

    LocationsManager* _locations = nullptr;
    LocationController* _street = nullptr;
    LocationsConfig* _config = nullptr;
    BuildFlow* _build = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    int _levelsAmount = 1;
    std::string _selectedLocationId;
    LocationState _selectedLocationState = LocationState::InProgress;
};
DESCRIBE(LocationsCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{"home"});
    is.Injected<&LocationsCheats::_locations, &LocationsCheats::_street, &LocationsCheats::_config,
                &LocationsCheats::_build, &LocationsCheats::_dispatcher>();
}

// The order must match the values of `LocationState`, since `chooseState` casts the position in
// this list to the enum.
static const std::vector<std::string> States{"Closed", "InProgress", "Completed"};

std::vector<CheatList> LocationsCheats::Cheats() {
    // Resets the selection to what the two choices show at first, so that pressing the button
    // without choosing acts on the displayed values.
    _selectedLocationId = _locations->CurrentLocationConfig().Id;
    _selectedLocationState = LocationState::InProgress;
    std::vector<std::string> ids;
    for (const LocationConfig& location : _config->Locations) ids.push_back(location.Id);

    const auto amount =
        std::make_shared<CheatItem::Input>(std::to_string(_levelsAmount), [this](const std::string& text) {
            // `atoi` gives 0 for text that does not start with a number. Such input, like zero and
            // negative numbers, leaves the previous amount in place.
            const int levels = std::atoi(text.c_str());
            if (levels > 0) _levelsAmount = levels;
            return std::pair(CheatAction::None, text);
        });
    amount->Title = "Levels amount";
    const auto open = [this] {
        _locations->AddProgress(_levelsAmount);
        _build->Do().Forget();
    };
    const auto chooseLocation = [this](const std::string& id) { return _selectedLocationId = id; };
    const auto chooseState = [this](const std::string& state) {
        _selectedLocationState = static_cast<LocationState>(std::ranges::find(States, state) - States.begin());
        return state;
    };
    const auto force = [this] { Force(_selectedLocationId, _selectedLocationState).Forget(); };
    return {{"LCTNs",
             {CheatRow("", {amount, CheatButton("Open", open, CheatAction::Hide),
                            CheatButton("Apply", [this] { Apply(); })}),
              CheatRow("", {CheatChoice("", _selectedLocationId, ids, chooseLocation),
                            CheatChoice("", "InProgress", States, chooseState),
                            CheatButton("Apply", force, CheatAction::Hide)})}}};
}

/// Adds won levels without showing the construction, and without rewards.
void LocationsCheats::Apply() {
    _locations->AddProgress(_levelsAmount);
    // Marks the new levels as already shown. Only a surplus beyond the current location stays
    // unprocessed, for the next one.
    _locations->ClearNotProcessedLevels();
    _street->UpdateLocation();
    if (_locations->IsCurrentLocationReadyToComplete()) Complete().Forget();
}

Task<> LocationsCheats::Complete() {
    _street->ShowNextStep().Forget();
    // Passes false to store no reward. From here on the next location is the current one, unless
    // this was the last.
    _locations->CompleteLocation(false);
    co_await _street->CompleteLocation();
    _street->UpdateLocation();
}

// Takes the id by value, because the coroutine may outlive the button press and
// `_selectedLocationId` may change meanwhile.
Task<> LocationsCheats::Force(std::string id, LocationState state) {
    LocationsRecord& record = _locations->LocationsRecord();
    // Closing affects this one record only. The current location and all others keep their state.
    if (state == LocationState::Closed) {
        record.AddOrReplace(id, 0, state);
        _street->SetupLockedLocationView(id);
        co_return;
    }
    // Throws for an unknown id before any record has been replaced.
    const int chosen = _config->GetLocationIndex(_config->GetLocation(id));
    for (int i = 0; i < std::ssize(_config->Locations); ++i) {
        const LocationConfig& location = _config->Locations[i];
        // If the third of four locations is to be completed, the first two become completed with
        // all their levels, the third gets all its levels but stays in progress, and the fourth is
        // closed with none. `CompleteLocation` would return early if the third were already marked
        // as completed.
        const bool isBuilt = i < chosen || (i == chosen && state == LocationState::Completed);
        const LocationState newState = i < chosen    ? LocationState::Completed
                                       : i == chosen ? LocationState::InProgress  // `Complete` finishes it
                                                     : LocationState::Closed;
        record.AddOrReplace(location.Id, isBuilt ? location.TotalRequiredLevelsAmount() : 0, newState);
    }
    record.SetCurrentLocationId(id);
    // Must follow the change of the current location, whose levels it compares with the total. No
    // surplus exists after the loop, so the unprocessed count drops to 0.
    _locations->ClearNotProcessedLevels();
    _street->RespawnLocations();
    _dispatcher->Dispatch(LocationEvent(LocationEvent::UPDATED));
    if (state == LocationState::Completed) co_await Complete();
}

}  // namespace Game
