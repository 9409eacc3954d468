/*
 * Keeps a set of ZUV parameters in step with the player's state. Initialize sends all of them once
 * the profile is loaded; after that, events of levels and locations refresh only the values they
 * affect. Finished levels are also counted in AnalyticsRecord, which is part of the profile, and
 * the win rate is calculated from these counts.
 */
#include "Game/Analytics/UserParametersTracker.h"

namespace Game {

// These texts are the keys in the saved profile. With another key, the counts saved so far would
// no longer be found.
DESCRIBE(AnalyticsRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&AnalyticsRecord::_gamesAmount>("GamesAmount");
    is.Stored<&AnalyticsRecord::_winsAmount>("WinsAmount");
}
DESCRIBE(UserParametersTracker) {
    is.Marked(Service{});
    is.Injected<&UserParametersTracker::_zuv, &UserParametersTracker::_profile, &UserParametersTracker::_levels,
                &UserParametersTracker::_locations, &UserParametersTracker::_items, &UserParametersTracker::_itemConfig,
                &UserParametersTracker::_lives>();
    is.On<&UserParametersTracker::Initialize>(ProfileEventSignal::LOADED, 2);  // after a new player's location is set
    is.On<&UserParametersTracker::OnLocationComplete>(LocationEvent::LOCATION_COMPLETED);
    is.On<&UserParametersTracker::OnLocationUpdated>(LocationEvent::UPDATED);
    is.On<&UserParametersTracker::OnLevelWin>(LevelEvent::WIN);
    is.On<&UserParametersTracker::OnLevelLose>(LevelEvent::LOSE);
    // Leaving a level counts as a lost attempt, so it lowers the win rate too.
    is.On<&UserParametersTracker::OnLevelLose>(LevelEvent::EXIT);
}

void UserParametersTracker::Initialize() {
    // The handle is kept in a member, so that the subscription lasts as long as this tracker.
    _unlimitedLives = _lives->OnUnlimitedLivesChanged.Listen([this] { UpdateLives(); });
    UpdateLevel();
    UpdateLocation();
    UpdateHardCurrency();
    UpdateLives();
    UpdateWinRate();
}

void UserParametersTracker::OnLevelWin() {
    UpdateLevel();
    CountLevel(true);
}

// Counts first and then reports, so that the win rate includes the level that has just ended.
void UserParametersTracker::CountLevel(bool isWon) {
    _profile->Get<AnalyticsRecord>().Add(isWon);
    UpdateWinRate();
}

void UserParametersTracker::UpdateLevel() { _zuv->SetParameter(LEVEL, _levels->CurrentLevel()); }

std::string UserParametersTracker::StateName(const std::string& location, int step) {
    return fmt::format("{}_State_0{}", location, step);
}

void UserParametersTracker::UpdateLocation(const std::string& id, int step) {
    _zuv->SetParameter(LOCATION, id);
    _zuv->SetParameter(LOCATION_STATE, StateName(id, step));
}

/// Only needed after the last location: `LocationTracker` reports the next one when it is unlocked.
void UserParametersTracker::OnLocationComplete() {
    if (!_locations->HasLocationForUpgrade()) UpdateLocation();
}

/// Reports the current location, or "ComingSoon" if the player has built everything.
void UserParametersTracker::UpdateLocation() {
    if (_locations->HasLocationForUpgrade())
        UpdateLocation(_locations->CurrentLocationConfig().Id, _locations->CurrentLocationStepIndex());
    else
        UpdateLocation("ComingSoon", 0);
}

void UserParametersTracker::UpdateHardCurrency() {
    _zuv->SetParameter(HARD_CURRENCY, _items->Amount(_itemConfig->Hard));
}

void UserParametersTracker::UpdateLives() {
    // -1 stands for unlimited lives, which keeps them apart from 0, when no lives are left.
    _zuv->SetParameter(LIVES, _lives->HasUnlimitedLives() ? -1 : _lives->LivesAmount());
}

void UserParametersTracker::UpdateWinRate() {
    const auto& record = _profile->Get<AnalyticsRecord>();
    const float games = static_cast<float>(record.GamesAmount());
    // 3 wins in 4 games give 0.75. Before the first finished game the value is an empty text,
    // which avoids dividing by zero and differs from a real rate of 0.
    _zuv->SetParameter(WIN_RATE, games > 0 ? ZUV::Float(static_cast<float>(record.WinsAmount()) / games) : "");
}

}  // namespace Game
