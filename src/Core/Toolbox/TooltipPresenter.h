#pragma once

#include "Core/Screens/Tooltips/TooltipController.h"
#include "Engine/Basics/Finally.h"

namespace Core {

/// Shows a tooltip with a text for its object.
///
///     "TooltipPresenter": { "Position": "Above" }, "Button": { "OnClick": [{ "#Oven.ShowTooltip": "oven.is_hot" }] }
class TooltipPresenter : public TooltipParametersProvider {
    DESCRIBED(TooltipPresenter)
public:
    void ShowTooltip(LocalizationText text) {
        _tooltips->Show(TooltipModel::CreateTextTooltip(Parameters(), std::move(text)));
    }

private:
    TooltipController* _tooltips = nullptr;
};

/// Shows a tooltip with a text when the button on the same object is clicked.
class TooltipTextButton final : public TooltipPresenter {
    DESCRIBED(TooltipTextButton)
public:
    void OnCreated() override;

private:
    LocalizationText _text;
    Handle _click;
};

}  // namespace Core
