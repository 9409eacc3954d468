#pragma once

#include "Core/Screens/Tooltips/Tooltip.h"
#include "Core/Screens/UI/UIController.h"

namespace Core {

class TooltipEvent {
public:
    static constexpr std::string_view HIDE_ACTIVE = "TooltipEvent.HIDE_ACTIVE";  ///< asks the one on show to go

    /// Lets the one on show stay when a window opens, though its template says otherwise.
    static constexpr std::string_view TURN_OFF_AUTO_HIDE = "TooltipEvent.TURN_OFF_AUTO_HIDE";
};

/// Shows one tooltip at a time. It goes after a tap elsewhere, after its time, and when a window comes; asked for a
/// second time it goes as well, so that its target is a switch.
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
    double _seenAt = 0;  // the current one; only then a second tap on its target means that it shall go
};

}  // namespace Core
