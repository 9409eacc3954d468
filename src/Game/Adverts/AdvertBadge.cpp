#include "Game/Adverts/AdvertBadge.h"

namespace Game {

DESCRIBE(AdvertBadge) {
    is.A<Component>();
    is.Injected<&AdvertBadge::_adverts>();
    is.Stored<&AdvertBadge::_placementID>("PlacementID");
    is.Stored<&AdvertBadge::_container>("Container");
    for (const auto event : {AdvertEvent::LOADING_SUCCESS, AdvertEvent::LOADING_FAILURE, AdvertEvent::DISPLAY_SUCCESS,
                             AdvertEvent::DISPLAY_FAILURE, AdvertEvent::DISMISS, AdvertEvent::SUCCESS})
        is.On<&AdvertBadge::OnAdvertEvent>(event);
}

/// Blocks input for a moment when the advert becomes available or unavailable. This moves the buttons next to it, so a
/// tap at that time was meant for the previous layout.
Task<> AdvertBadge::OnAdvertEvent() {
    const bool wasReady = _isReady;
    Refresh();
    if (_isReady == wasReady || !IsActive()) co_return;
    const Handle blocker = EventSystemContainer::Block(ClassName());
    co_await UnscaledDelay(SecondsToNotice);
}

void AdvertBadge::SetPlacement(std::string placementID) {
    _placementID = std::move(placementID);
    _isReady = false;
    Refresh();
}

void AdvertBadge::SetWanted(bool isWanted) {
    _isWanted = isWanted;
    Refresh();
}

void AdvertBadge::Refresh() {
    if (!_isWanted)
        _isReady = false;
    else  // an advert that was ready before already counts as offered
        _isReady = _isReady ? _adverts->IsReady(_placementID) : _adverts->Offer(_placementID);
    if (_container) _container->SetState(_isReady ? "ready" : "disabled");
}

}  // namespace Game
