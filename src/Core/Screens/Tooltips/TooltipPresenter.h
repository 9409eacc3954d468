#pragma once

#include "Core/Screens/Tooltips/TooltipController.h"
#include "Engine/Basics/Finally.h"

namespace Core {

/// Explains its object in words.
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

/// Beside a button: a tap on it shows a text.
class TooltipTextButton final : public TooltipPresenter {
    DESCRIBED(TooltipTextButton)
public:
    void OnCreated() override;

private:
    LocalizationText _text;
    Handle _click;
};

}  // namespace Core
