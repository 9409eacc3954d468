#pragma once

#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Adverts/Adverts.h"

namespace Game {

/// Shows whether an advert can be watched on a screen, by switching the container to "ready" or "disabled". It stays up
/// to date while the screen is open. An advert that becomes ready counts as offered to the player.
///
///     "AdvertBadge": { "PlacementID": "AdOutOfSpace", "Container": "#" }
class AdvertBadge final : public Component {
    DESCRIBED(AdvertBadge)
public:
    bool IsReady() const { return _isReady; }

    /// Changes the placement, for screens that several features open.
    void SetPlacement(std::string placementID);

    /// Sets whether the screen offers an advert at all. If not, the badge stays "disabled".
    void SetWanted(bool isWanted);

    void OnEnabled() override { Refresh(); }
    void OnDisabled() override { _isReady = false; }

private:
    void Refresh();
    Task<> OnAdvertEvent();

    std::string _placementID;
    Link<StateViewContainer> _container;  // optional
    bool _isWanted = true;
    bool _isReady = false;
    IAdvertManager* _adverts = nullptr;
};

}  // namespace Game
