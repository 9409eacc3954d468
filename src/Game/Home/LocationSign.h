#pragma once

#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Game/Home/LocationsManager.h"

namespace Game {

/// Says which place is being built, how far it has come, and what there is for it.
class LocationSign final : public Component {
    DESCRIBED(LocationSign)
public:
    void Show(const LocationUpgradeInfo& info);
    void UpdateProgress(float progress) { _progress->UpdateValue(progress).Forget(); }

private:
    Link<LocalizationModule> _name;
    Link<ProgressBar> _progress;
    std::vector<Link<SceneObject>> _marks;  // between two steps; those that are too many are hidden
    Link<ClickHandler> _reward;
    TooltipController* _tooltips = nullptr;
};

}  // namespace Game
