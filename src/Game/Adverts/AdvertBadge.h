#pragma once

#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Adverts/Adverts.h"

namespace Game {

/// Lets a part of a screen follow whether an advert can be watched there, "ready" or "disabled", also when the next one
/// loads while the screen is open. Whoever sees it ready is offered it.
///
///     "AdvertBadge": { "PlacementID": "AdOutOfSpace", "Container": "#" }
class AdvertBadge final : public Component {
    DESCRIBED(AdvertBadge)
public:
    bool IsReady() const { return _isReady; }

    /// For a screen that different things open.
    void SetPlacement(std::string placementID);

    /// For a place where there is one only sometimes.
    void SetWanted(bool isWanted);

    void OnEnabled() override { Refresh(); }
    void OnDisabled() override { _isReady = false; }

private:
    void Refresh();
    Task<> OnNews();

    std::string _placementID;
    Link<StateViewContainer> _container;  // may be missing
    bool _isWanted = true;
    bool _isReady = false;
    IAdvertManager* _adverts = nullptr;
};

}  // namespace Game
