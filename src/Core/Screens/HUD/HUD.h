#pragma once

#include <optional>

#include "Core/Basics/Input/EventSystemContainer.h"
#include "Core/Screens/HUD/WidgetController.h"
#include "Core/Screens/UI/UIAnimator.h"
#include "Core/Screens/UI/UIComponent.h"
#include "Core/Screens/UIModules/UIModuleInjector.h"

namespace Core {

/// Asks the HUD to step aside, and to come back. It comes back when everybody who asked has let it.
class HUDEvent {
public:
    static constexpr std::string_view SHOW = "HUDEvent.SHOW";
    static constexpr std::string_view HIDE = "HUDEvent.HIDE";
    static constexpr std::string_view REFRESH = "HUDEvent.REFRESH";  ///< a feature has other widgets now
};

/// Brings the widgets of a feature into every HUD that has a slot for them. All services that implement it are asked
/// when a HUD shows, and again after `HUDEvent::REFRESH`:
///
///     Widgets PiggyBank::GetWidgets() const { return IsActive() ? Widgets{_widget} : Widgets{}; }
class IWidgetSource {
public:
    virtual ~IWidgetSource() = default;
    using Widgets = std::vector<std::shared_ptr<UIModuleInjection>>;
    virtual Widgets GetWidgets() const = 0;
};

/// A widget has come into the HUD, or has left it.
class WidgetEvent final : public Event {
public:
    static constexpr std::string_view INJECT = "WidgetEvent.INJECT";
    static constexpr std::string_view REJECT = "WidgetEvent.REJECT";
    WidgetEvent(std::string_view type, std::string widgetId) : Event(type), WidgetID(std::move(widgetId)) {}
    const std::string WidgetID;
};

/// What stays on top of a game state: counters, buttons, widgets.
class HUD : public UIComponent<>, public IBackButtonListener, public IWidgetVisibilityController {
    DESCRIBED(HUD)
public:
    void OnBackButton() override {}
    WidgetState GetWidgetVisibility(const std::string&) const override { return WidgetState::Full; }

    /// Puts a widget into one of its slots, or takes it out. Without slots nothing happens.
    Task<> InjectWidget(std::shared_ptr<UIModuleInjection> injection);
    Task<> InjectWidgets(std::vector<std::shared_ptr<UIModuleInjection>> injections);
    void RejectWidget(const UIModuleInjection& injection);
    void RejectWidgets(const std::vector<std::shared_ptr<UIModuleInjection>>& injections);

    /// How many have asked it to step aside.
    int HUDVisibility() const { return _visibility; }

protected:
    virtual Task<> AnimateShow();

    Task<> ShowInitiation() override;
    Task<> ShowCompletion() override;
    Task<> HideCompletion() override;

private:
    void RefreshWidgets();
    Task<> AnimateHide();
    CancelToken BeginAnimation();

    Link<UIAnimator> _animator;
    Link<UIModuleInjector> _moduleInjector;
    EventDispatcher* _dispatcher = nullptr;
    WidgetController* _widgets = nullptr;
    std::vector<IWidgetSource*> _sources;
    IWidgetSource::Widgets _fromSources;  // what they have brought
    Handle _backButton;
    int _visibility = 0;
    CancelSource _animation;
};

}  // namespace Core
