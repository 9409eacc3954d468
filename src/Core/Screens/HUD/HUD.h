#pragma once

#include "Core/Basics/EventSystemContainer.h"
#include "Core/Screens/HUD/WidgetController.h"
#include "Core/Screens/UI/UIAnimator.h"
#include "Core/Screens/UI/UIComponent.h"
#include "Core/Screens/UIModules/UIModuleInjector.h"

namespace Core {

/// Requests to hide and show the HUD. It stays hidden until each `HIDE` event was followed by a `SHOW` event.
class HUDEvent {
public:
    static constexpr std::string_view SHOW = "HUDEvent.SHOW";
    static constexpr std::string_view HIDE = "HUDEvent.HIDE";
    static constexpr std::string_view REFRESH = "HUDEvent.REFRESH";  ///< the widgets of a feature have changed
};

/// Provides the widgets of a feature for every HUD that has a slot for them. All services that implement it are called
/// when a HUD is shown, and again after `HUDEvent::REFRESH`:
///
///     PlayersDuelManager::Widgets PlayersDuelManager::GetWidgets() const {
///         if (!_duel || !_duel->IsActive()) return {};
///         return {std::make_shared<PlayersDuelWidgetModel>(_duel)};
///     }
class IWidgetSource {
public:
    virtual ~IWidgetSource() = default;
    using Widgets = std::vector<std::shared_ptr<UIModuleInjection>>;
    virtual Widgets GetWidgets() const = 0;
};

/// Raised after a widget was added to the HUD or removed from it.
class WidgetEvent final : public Event {
public:
    static constexpr std::string_view INJECT = "WidgetEvent.INJECT";
    static constexpr std::string_view REJECT = "WidgetEvent.REJECT";
    WidgetEvent(std::string_view type, std::string widgetId) : Event(type), WidgetID(std::move(widgetId)) {}
    const std::string WidgetID;
};

/// The permanent interface of a game state: counters, buttons and widgets. It ignores taps for a moment whenever it
/// appears, since the player may have been tapping something else there.
class HUD : public UIComponent<>, public IBackButtonListener, public IWidgetVisibilityController {
    DESCRIBED(HUD)
public:
    void OnBackButton() override {}
    WidgetState GetWidgetVisibility(const std::string&) const override { return WidgetState::Full; }

    /// Adds widgets to the slots that their requests name, or removes them. Does nothing if the HUD has no slots.
    Task<> InjectWidget(std::shared_ptr<UIModuleInjection> injection);
    Task<> InjectWidgets(std::vector<std::shared_ptr<UIModuleInjection>> injections);
    void RejectWidget(const UIModuleInjection& injection);
    void RejectWidgets(const std::vector<std::shared_ptr<UIModuleInjection>>& injections);

    /// Returns the number of `HIDE` events without a matching `SHOW`.
    int HUDVisibility() const { return _hideCount; }

protected:
    virtual Task<> AnimateShow();

    Task<> ShowInitiation() override;
    Task<> ShowCompletion() override;
    Task<> HideCompletion() override;

private:
    void RefreshWidgets();
    Task<> DisableUntilSeen();
    Task<> AnimateHide();
    CancelToken BeginAnimation();

    Link<UIAnimator> _animator;
    Link<UIModuleInjector> _moduleInjector;
    EventDispatcher* _dispatcher = nullptr;
    WidgetController* _widgets = nullptr;
    std::vector<IWidgetSource*> _sources;
    IWidgetSource::Widgets _fromSources;  // the widgets that the sources have provided last
    Handle _backButton;
    int _hideCount = 0;
    int _appearances = 0;  // number of calls of `DisableUntilSeen`
    CancelSource _animation;
};

}  // namespace Core
