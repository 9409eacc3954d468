/*
 * Declares the settings window, its model and the event that both raise. One flag, given to the
 * model when it is built, chooses the template and is also sent as IsAtHome with the model's
 * events. The window keeps the links to the view and calls the model for events and for the exit,
 * so the services needed for leaving a level belong to the model.
 */
#pragma once

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/Alert.h"
#include "Core/Screens/Windows/Window.h"
#include "Core/Services/Consent/Consent.h"
#include "Core/Services/Feedback/FeedbackManager.h"
#include "Core/Sound/IAudioManager.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/Toggle.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/Levels/LevelTracker.h"
#include "Game/Levels/Levels.h"
#include "Game/Lives/LivesManager.h"

namespace Game {

/// Raised for the player's actions in the settings window.
class SettingsEvent final : public Event {
public:
    static constexpr std::string_view OPEN = "SettingsEvent.OPEN";
    static constexpr std::string_view HIDE = "SettingsEvent.HIDE";
    static constexpr std::string_view SOUND = "SettingsEvent.SOUND";
    static constexpr std::string_view HAPTIC = "SettingsEvent.HAPTIC";
    static constexpr std::string_view EXIT_GAME = "SettingsEvent.EXIT_GAME";
    SettingsEvent(std::string_view type, bool isAtHome) : Event(type), IsAtHome(isAtHome) {}
    const bool IsAtHome;
};

class SettingsWindowModel final : public WindowModel {
    DESCRIBED(SettingsWindowModel)
public:
    // With true, the template is "game/windows/settings" and events say that the player is at
    // home; with false, it is "game/windows/settings-level" and they say that he is not.
    explicit SettingsWindowModel(bool useMetaTemplate)
        : WindowModel(useMetaTemplate ? "game/windows/settings" : "game/windows/settings-level"),
          _isAtHome(useMetaTemplate) {}

    /// Leaves the level. This costs a life if the player has already made a move.
    void ExitGame();

    // Needs the injected dispatcher, so it can't be called from the constructor.
    void DispatchEvent(std::string_view event) const { _dispatcher->Dispatch(SettingsEvent(event, _isAtHome)); }

private:
    void OnDispose() override;

    const bool _isAtHome;
    EventDispatcher* _dispatcher = nullptr;
    LivesManager* _lives = nullptr;
    LevelTracker* _tracker = nullptr;
    ILevelStarter* _starter = nullptr;
};

class SettingsWindow final : public Window<SettingsWindowModel> {
    DESCRIBED(SettingsWindow)
    Task<> OnInitialize() override;
    void ShowExit();
    void ShowHaptics(bool isShown);
    void OnUserIdCopy();

    Link<Toggle> _music;
    Link<Toggle> _sound;
    Link<Toggle> _haptic;
    Link<SceneObject> _hapticRow;
    // ShowHaptics moves just these. Whatever lies below the row but isn't listed stays where it is
    // when the row comes or goes.
    std::vector<Link<SceneObject>> _belowHaptics;
    Link<ClickHandler> _privacy;
    Link<Label> _userId;
    Link<LocalizationModule> _version;
    Link<ClickHandler> _copy;
    Link<ClickHandler> _exit;            // only in a level
    Link<LocalizationModule> _exitText;  // depends on where it leads, and whether it costs a life
    // Its states are "leave" and "restart", the same words that ShowExit puts into the text's key.
    Link<StateViewContainer> _exitLook;
    IAudioManager* _audio = nullptr;
    ProfileManager* _profile = nullptr;
    AlertManager* _alerts = nullptr;
    LivesManager* _lives = nullptr;
    FeedbackManager* _feedback = nullptr;
    IConsentManager* _consent = nullptr;
    // Optional, so check it for null before use.
    IHomeScreen* _home = nullptr;
};

}  // namespace Game
