#pragma once

#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Home/LocationsManager.h"

namespace Game {

/// Names a place, and says how far it has come and what there is for it.
class LocationSign final : public Component {
    DESCRIBED(LocationSign)
public:
    /// The one that is being built.
    void Show(const LocationUpgradeInfo& info);
    void UpdateProgress(float progress) { _progress->UpdateValue(progress).Forget(); }

    /// One that is finished or closed.
    void Show(const LocationConfig& location, LocationState state);

private:
    void Show(const LocationConfig& location, LocationState state, const std::vector<int>& steps);

    Link<StateViewContainer> _state;  // named like those of the place
    Link<LocalizationModule> _name;
    Link<ProgressBar> _progress;
    std::vector<Link<SceneObject>> _marks;  // between two steps; those that are too many are hidden
    Link<ClickHandler> _reward;
    TooltipController* _tooltips = nullptr;
};

}  // namespace Game
