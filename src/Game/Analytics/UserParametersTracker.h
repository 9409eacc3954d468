/*
 * Declares the saved counts of finished levels and the tracker that reports them with other facts
 * about the player. The tracker updates the level, win rate and location by itself through its
 * subscriptions. The public Update methods let other code report changes that the tracker does not
 * listen for.
 */
#pragma once

#include "Core/Basics/ZUV.h"
#include "Game/Home/LocationsManager.h"
#include "Game/Lives/LivesManager.h"

namespace Game {

/// The number of finished attempts at levels, and how many of them were won.
class AnalyticsRecord final : public ProfileRecord {
    DESCRIBED(AnalyticsRecord)
public:
    int GamesAmount() const { return _gamesAmount; }
    int WinsAmount() const { return _winsAmount; }
    void Add(bool isWon) {
        // Both counts change together, so wins never exceed games as long as they are only changed
        // here. `isWon` adds 1 or 0: after 3 wins in 4 games, a loss gives 3 in 5.
        Set(_gamesAmount, _gamesAmount + 1);
        Set(_winsAmount, _winsAmount + isWon);
    }

private:
    int _gamesAmount = 0;
    int _winsAmount = 0;
};

/// Adds the player's progress, coins and lives to every analytics event.
class UserParametersTracker final : public Object {
    DESCRIBED(UserParametersTracker)
public:
    static constexpr const char* LEVEL = "global_level";
    static constexpr const char* LOCATION = "global_location";
    static constexpr const char* LOCATION_STATE = "global_location_state";
    static constexpr const char* WIN_RATE = "global_win_rate";
    static constexpr const char* HARD_CURRENCY = "global_coin";
    static constexpr const char* LIVES = "global_lives";

    void UpdateLocation(const std::string& id, int step);
    // The tracker itself calls this only from Initialize, so later changes in the amount have to
    // be reported by calling it.
    void UpdateHardCurrency();
    void UpdateLives();

    /// Returns a name like "L_001BW_State_02".
    static std::string StateName(const std::string& location, int step);

private:
    void Initialize();
    void UpdateLocation();
    void OnLocationComplete();
    void OnLocationUpdated() { UpdateLocation(); }
    void OnLevelWin();
    // The current level is not sent again here, unlike after a win.
    void OnLevelLose() { CountLevel(false); }
    void CountLevel(bool isWon);
    void UpdateLevel();
    void UpdateWinRate();

    ZUV* _zuv = nullptr;
    ProfileManager* _profile = nullptr;
    LevelsManager* _levels = nullptr;
    LocationsManager* _locations = nullptr;
    ItemManager* _items = nullptr;
    GameItemConfig* _itemConfig = nullptr;
    LivesManager* _lives = nullptr;
    // The subscription to changes of unlimited lives, made in Initialize.
    Handle _unlimitedLives;
};

}  // namespace Game
