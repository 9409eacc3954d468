#pragma once

#include <string>

#include "Core/Screens/UIModules/UIModuleInjector.h"
#include "Engine/Basics/Event.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Motion/Tween.h"

namespace Core {

/// A request to scroll to a module.
class ScrollerEvent final : public Event {
public:
    static constexpr std::string_view SCROLL = "ScrollerEvent.SCROLL";

    ScrollerEvent(std::string_view type, std::string id) : Event(type), ID(std::move(id)) {}
    const std::string ID;  ///< the module's instance ID
};

/// A slot in a scroll view, with one module in each row. Two arrow buttons scroll by one row, and are visible while the
/// view can scroll in their direction.
class UIScrollModuleRoot final : public Component {
    DESCRIBED(UIScrollModuleRoot)
public:
    float SlotHeight = 0;  ///< distance between two rows

    void ScrollUp() { ScrollBy(-1); }
    void ScrollDown() { ScrollBy(1); }

    /// Scrolls a module to the middle of the view. Completes when the module is there or when something else moves the
    /// view, and at once if there is no such module.
    Task<> ScrollTo(std::string_view instanceID);

    bool IsFullyVisible(const ModuleView& module) const;

    void OnCreated() override;
    void OnLateUpdate() override;

private:
    float ScrollPosition() const;  ///< current scroll distance from the top
    float MaxScroll() const;       ///< maximum scroll distance
    void ScrollBy(int rows);
    Tween Scroll(float position, float seconds);
    void OnScroll(const std::string& id) { ScrollTo(id).Forget(); }

    Link<ScrollView> _view;
    Link<UIModuleRoot> _root;
    Link<Button> _arrowUp;
    Link<Button> _arrowDown;
    Handle _up;
    Handle _down;
    Tween _scroll;
    float _target = 0;    // scroll position at which the animation ends
    float _lastStep = 0;  // scroll position after its last step
};

}  // namespace Core
