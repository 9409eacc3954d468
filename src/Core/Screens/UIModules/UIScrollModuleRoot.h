#pragma once

#include <string>

#include "Core/Screens/UIModules/UIModuleInjector.h"
#include "Engine/Basics/Event.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Motion/Tween.h"

namespace Core {

/// Asks to show a module that may have been scrolled away.
class ScrollerEvent final : public Event {
public:
    static constexpr std::string_view SCROLL = "ScrollerEvent.SCROLL";

    ScrollerEvent(std::string_view type, std::string id) : Event(type), ID(std::move(id)) {}
    const std::string ID;  ///< the module's instance ID
};

/// A slot in a scroll view: one module a row, and two arrows that show whether there are more and lead there.
class UIScrollModuleRoot final : public Component {
    DESCRIBED(UIScrollModuleRoot)
public:
    float SlotHeight = 0;  ///< from one row to the next

    void ScrollUp() { ScrollBy(-1); }
    void ScrollDown() { ScrollBy(1); }

    /// Brings a module to the middle of the view. Ends when it is there or when something else moves the view, and at
    /// once when there is no such module.
    Task<> ScrollTo(std::string_view instanceID);

    bool IsFullyVisible(const ModuleView& module) const;

    void OnCreated() override;
    void OnLateUpdate() override;

private:
    float Place() const;  ///< how far the content has been scrolled down
    float Room() const;   ///< and how far it can be
    void ScrollBy(int rows);
    Tween Scroll(float place, float seconds);
    void OnScroll(const std::string& id) { ScrollTo(id).Forget(); }

    Link<ScrollView> _view;
    Link<UIModuleRoot> _root;
    Link<Button> _arrowUp;
    Link<Button> _arrowDown;
    Handle _up;
    Handle _down;
    Tween _scroll;
    float _target = 0;  // of the scroll
    float _shown = 0;   // where it has put the content
};

}  // namespace Core
