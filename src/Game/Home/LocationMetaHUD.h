#pragma once

#include "Game/Home/LocationController.h"
#include "Game/Home/LocationSign.h"

namespace Game {

/// The HUD of the location in view: its sign, the explanation of its barrier, and the arrows to its neighbours.
class LocationMetaHUD final : public Component {
    DESCRIBED(LocationMetaHUD)
    void OnStart() override;
    void OnEnabled() override { OnLocationPreviewChanged(); }

    void OnLocationPreviewChanged();
    void ShowArrows();
    void ExplainBarrier();
    Task<> ShowNextLocation();
    Task<> ShowPreviousLocation();

    Link<LocationSign> _sign;
    Link<ClickHandler> _barrier;
    Link<ClickHandler> _nextLocationButton;
    Link<ClickHandler> _previousLocationButton;
    LocationController* _street = nullptr;
    LocationsManager* _locations = nullptr;
    TooltipController* _tooltips = nullptr;
    Handle _changes;
};

}  // namespace Game
