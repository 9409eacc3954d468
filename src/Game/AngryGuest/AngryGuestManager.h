#pragma once

#include "Core/Screens/HUD/HUD.h"
#include "Game/AngryGuest/AngryGuestModel.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

/// Creates all angry guests, and connects them with levels, home and cheats.
class AngryGuestManager final : public Object, public ILevelFollower, public IWidgetSource, public ICheatProvider {
    DESCRIBED(AngryGuestManager)
public:
    const std::vector<std::shared_ptr<AngryGuestModel>>& AngryGuests() const { return _guests; }
    std::vector<std::shared_ptr<AngryGuestModel>> ActiveAngryGuests() const;

    Packs GetRewardForLevel(int level) const override;
    bool IsRace() const override { return !GetRewardForLevel(0).empty(); }
    Widgets GetWidgets() const override;
    std::vector<CheatList> Cheats() override;

private:
    void InitializeAngryGuest();
    CheatItems CheatsOf(const std::shared_ptr<AngryGuestModel>& guest) const;

    std::vector<std::shared_ptr<AngryGuestModel>> _guests;
    AngryGuestsConfig* _config = nullptr;
    Container* _container = nullptr;
    ItemManager* _items = nullptr;
};

}  // namespace Game
