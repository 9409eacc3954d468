/*
 * Describes the tooltip components to the engine and connects the button's click with
 * `ShowTooltip`.
 */
#include "Core/Toolbox/TooltipPresenter.h"

#include "Engine/Interface/Button.h"

namespace Core {

DESCRIBE(TooltipPresenter) {
    is.A<TooltipParametersProvider>();
    is.Injected<&TooltipPresenter::_tooltips>();
    is.Callable<&TooltipPresenter::ShowTooltip>("ShowTooltip");
}
DESCRIBE(TooltipTextButton) {
    is.A<TooltipPresenter>();
    is.Stored<&TooltipTextButton::_text>("Text");
}

void TooltipTextButton::OnCreated() {
    // The listener uses `this`, so its handle is kept in the same object.
    _click = Link(Owner().Get<Button>())->OnClick.Listen([this] { ShowTooltip(_text); });
}

}  // namespace Core
