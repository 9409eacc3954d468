/*
 * Declares the service that owns the guests' models and presents them to levels and home through
 * ILevelFollower and IWidgetSource.
 */
#pragma once

#include "Core/Screens/HUD/HUD.h"
#include "Game/AngryGuest/AngryGuestModel.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

/// Creates all angry guests, and connects them with levels and home.
class AngryGuestManager final : public Object, public ILevelFollower, public IWidgetSource {
    DESCRIBED(AngryGuestManager)
public:
    const std::vector<std::shared_ptr<AngryGuestModel>>& AngryGuests() const { return _guests; }
    std::vector<std::shared_ptr<AngryGuestModel>> ActiveAngryGuests() const;

    Packs GetRewardForLevel(int level) const override;
    // True while at least one order is running. The level passed here does not matter, because
    // GetRewardForLevel ignores it.
    bool IsRace() const override { return !GetRewardForLevel(0).empty(); }
    Widgets GetWidgets() const override;

private:
    void InitializeAngryGuest();

    // Filled by InitializeAngryGuest, in the order of the configuration.
    std::vector<std::shared_ptr<AngryGuestModel>> _guests;
    AngryGuestsConfig* _config = nullptr;
    Container* _container = nullptr;
};

}  // namespace Game
