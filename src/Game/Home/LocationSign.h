#pragma once

#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Home/LocationsManager.h"

namespace Game {

/// Shows the name, the progress and the reward of a location.
class LocationSign final : public Component {
    DESCRIBED(LocationSign)
public:
    /// Shows the location that is being built.
    void Show(const LocationUpgradeInfo& info);
    void UpdateProgress(float progress) { _progress->UpdateValue(progress).Forget(); }

    /// Shows a location that is finished or closed.
    void Show(const LocationConfig& location, LocationState state);

private:
    void Show(const LocationConfig& location, LocationState state, const std::vector<int>& steps);

    Link<StateViewContainer> _state;  // its states are named like those of `LocationState`
    Link<LocalizationModule> _name;
    Link<ProgressBar> _progress;
    std::vector<Link<SceneObject>> _marks;  // borders between the steps; surplus ones are hidden
    Link<ClickHandler> _reward;
    TooltipController* _tooltips = nullptr;
};

}  // namespace Game
