#pragma once

#include "Core/Screens/Tooltips/Tooltip.h"
#include "Core/Screens/UI/UIController.h"

namespace Core {

class TooltipEvent {
public:
    static constexpr std::string_view HIDE_ACTIVE = "TooltipEvent.HIDE_ACTIVE";  ///< hides the current tooltip

    /// Keeps the current tooltip open when a window opens, even if its template says otherwise.
    static constexpr std::string_view TURN_OFF_AUTO_HIDE = "TooltipEvent.TURN_OFF_AUTO_HIDE";
};

/// Shows one tooltip at a time. It closes after a tap elsewhere, after its timeout, and when a window opens. Showing
/// the same tooltip again also closes it, so that its target works as a toggle.
class TooltipController final : public UIController {
    DESCRIBED(TooltipController)
public:
    std::shared_ptr<TooltipModel> Show(std::shared_ptr<TooltipModel> model) {
        Begin(model);
        return model;
    }

private:
    Task<> ShowInternal(std::shared_ptr<UIModel> model) override;
    void ObserveInitiation(UIModel& model, UIView& view) override;
    void ShowCompletion(UIModel& model, UIView& view) override;
    void HideInitiation(UIModel& model, UIView&) override { Forget(model); }
    void ObserveCompletion(UIModel& model, UIView&) override { Forget(model); }
    void Forget(const UIModel& model);

    Task<> HideInTime(std::shared_ptr<TooltipModel> model, Link<Tooltip> view);
    Task<> WaitForTapElsewhere(std::shared_ptr<TooltipModel> model, Link<Tooltip> view);
    void HideCurrent();
    void OnWindow();

    std::shared_ptr<TooltipModel> _current;
    double _closableFrom = 0;  // from this time on, a second tap on the target closes the tooltip
};

}  // namespace Core
