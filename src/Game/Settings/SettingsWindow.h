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
#include "Game/Levels/LevelTracker.h"
#include "Game/Levels/Levels.h"
#include "Game/Lives/LivesManager.h"

namespace Game {

class SettingsWindowModel final : public WindowModel {
    DESCRIBED(SettingsWindowModel)
public:
    explicit SettingsWindowModel(bool useMetaTemplate)
        : WindowModel(useMetaTemplate ? "game/windows/settings" : "game/windows/settings-level") {}

    /// Leaves the level, which costs a life once it has begun.
    void ExitGame();

private:
    LivesManager* _lives = nullptr;
    LevelTracker* _tracker = nullptr;
    ILevelStarter* _starter = nullptr;
};

class SettingsWindow final : public Window<SettingsWindowModel> {
    DESCRIBED(SettingsWindow)
    Task<> OnInitialize() override;
    void ShowLives() { _lifeState->SetState(_lives->HasUnlimitedLives() ? "unlimited" : "one"); }
    void ShowHaptics(bool isShown);
    void OnUserIdCopy();

    Link<Toggle> _music;
    Link<Toggle> _sound;
    Link<Toggle> _haptic;
    Link<SceneObject> _hapticRow;
    std::vector<Link<SceneObject>> _belowHaptics;
    Link<ClickHandler> _privacy;
    Link<Label> _userId;
    Link<LocalizationModule> _version;
    Link<ClickHandler> _copy;
    Link<ClickHandler> _exit;             // in a level
    Link<StateViewContainer> _lifeState;  // what it costs
    IAudioManager* _audio = nullptr;
    ProfileManager* _profile = nullptr;
    AlertManager* _alerts = nullptr;
    LivesManager* _lives = nullptr;
    FeedbackManager* _feedback = nullptr;
    IConsentManager* _consent = nullptr;
};

}  // namespace Game
