/*
 * Keeps the sign, the barrier and the arrows in step with the location that the street shows. A
 * change of the preview, or enabling the component, leads to OnLocationPreviewChanged, which asks
 * the street for the location and the manager for its state, and sets up every widget from the
 * answers. Clicks on the arrows only ask the street to scroll, and a click on the barrier opens a
 * tooltip.
 */
#include "Game/Home/LocationMetaHUD.h"

namespace Game {

DESCRIBE(LocationMetaHUD) {
    is.A<Component>();
    is.Injected<&LocationMetaHUD::_street, &LocationMetaHUD::_locations, &LocationMetaHUD::_tooltips>();
    is.Stored<&LocationMetaHUD::_sign>("Sign");
    is.Stored<&LocationMetaHUD::_barrier>("Barrier");
    is.Stored<&LocationMetaHUD::_nextLocationButton>("Next");
    is.Stored<&LocationMetaHUD::_previousLocationButton>("Previous");
}

void LocationMetaHUD::OnStart() {
    _barrier->OnClick = [this] { ExplainBarrier(); };
    _nextLocationButton->OnClick = [this] { return ShowNextLocation(); };
    _previousLocationButton->OnClick = [this] { return ShowPreviousLocation(); };
    _changes = _street->OnLocationPreviewChanged.Listen([this] { OnLocationPreviewChanged(); });
}

void LocationMetaHUD::OnLocationPreviewChanged() {
    const LocationConfig* shown = _street->ShownLocation();
    _sign->Owner().SetActive(shown);
    ShowArrows();
    _barrier->Owner().SetActive(false);
    // The street may show no location. The sign and the barrier are hidden by now, and the arrows
    // are already set, since they are still needed there.
    if (!shown) return;
    const LocationState state = _locations->GetLocationState(*shown);
    // The current location counts as being built until it is completed. Even if its state is
    // Closed, it shows its progress and gets no barrier.
    const bool isBeingBuilt = *shown == _locations->CurrentLocationConfig() && state != LocationState::Completed;
    _barrier->Owner().SetActive(!isBeingBuilt && state == LocationState::Closed);
    if (isBeingBuilt)
        _sign->Show(_locations->GetLocationUpgradeInfo());
    else
        _sign->Show(*shown, state);
}

void LocationMetaHUD::ShowArrows() {
    _nextLocationButton->Owner().SetActive(!_street->IsComingSoonLocationDisplaying());
    _previousLocationButton->Owner().SetActive(!_street->IsFirstLocationDisplaying());
}

void LocationMetaHUD::ExplainBarrier() {
    const LocationConfig* closed = _street->ShownLocation();
    if (!closed) return;  // the street is already scrolling to its end
    const LocalizationText reason("location.closed", {_locations->OpeningLevel(*closed)});
    _tooltips->Show(TooltipModel::CreateTextTooltip(
        {.Target = &_barrier->Owner(), .Position = TooltipPosition::Above, .MaxWidth = 400}, reason));
}

Task<> LocationMetaHUD::ShowNextLocation() {
    // Hidden before the scrolling starts, so that it can't be clicked again meanwhile. ShowArrows
    // decides about it anew with the next change of the preview.
    _nextLocationButton->Owner().SetActive(false);
    co_await _street->ShowNextLocation();
}

Task<> LocationMetaHUD::ShowPreviousLocation() {
    _previousLocationButton->Owner().SetActive(false);
    co_await _street->ShowPreviousLocation();
}

}  // namespace Game
