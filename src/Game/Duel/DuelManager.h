/*
 * Passes won levels on to the duel, tells whether a race is on, and supplies the home widget.
 */
#pragma once

#include "Core/Screens/HUD/HUD.h"
#include "Game/Duel/Duel.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

/// Connects the duel with levels and home.
class PlayersDuelManager final : public Object, public ILevelFollower, public IWidgetSource {
    DESCRIBED(PlayersDuelManager)
public:
    // Needs `Begin` to have run, since the pointer is null before.
    PlayersDuel& Duel() const { return *_duel; }

    void OnLevelWon(int) override { _duel->IncreaseScore(); }
    // An offered or expired duel is no race.
    bool IsRace() const override { return _duel && _duel->State() == PlayersDuelState::Started; }
    Widgets GetWidgets() const override;

private:
    void Begin();

    std::shared_ptr<PlayersDuel> _duel;
    PlayersDuelConfig* _config = nullptr;
    Container* _container = nullptr;
    ProfileManager* _profile = nullptr;
    LiveOpsManager* _schedule = nullptr;
};

}  // namespace Game
