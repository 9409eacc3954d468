#pragma once

#include <string>
#include <vector>

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Screens/UI/IUIManager.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Engine/Interface/Button.h"

namespace Core {

/// Covers the screen while the game state changes, and fades out afterwards. Survives the change of scenes.
class LoadingScreen : public UIComponent<>, public ISingleInstance {
    DESCRIBED(LoadingScreen)
protected:
    Task<> ShowCompletion() override;
    Task<> HideInitiation() override;
    Task<> HideCompletion() override;

private:
    void Join(IUIManager* uiManager);
    IUIManager* _uiManager = nullptr;
};

/// The loading screen for all changes but the first. It also fades in.
class DefaultLoadingScreen final : public LoadingScreen {
    DESCRIBED(DefaultLoadingScreen)
    Task<> ShowInitiation() override;
    Task<> ShowCompletion() override;
};

/// The loading screen at the start of the game, with a progress bar and a hint. If a service has failed or there is no
/// progress for some time, the player can try again or quit. It stays until the progress bar is full.
class InitialLoadingScreen final : public LoadingScreen {
    DESCRIBED(InitialLoadingScreen)
public:
    void OnStart() override;
    void OnUpdate() override;

private:
    Task<> HideInitiation() override;
    void TryAgain();

    // Parts of its template.
    Link<Label> _version;
    Link<Label> _vendorID;
    Link<Label> _text;
    Link<LocalizationModule> _hintText;
    std::vector<std::string> _hints;  // localization keys
    Link<ProgressBar> _bar;
    Link<SceneObject> _failure;
    Link<LocalizationModule> _failureText;
    Link<Button> _tryAgain;
    Link<Button> _leave;

    ISetupManager* _setupManager = nullptr;
    WindowManager* _windows = nullptr;
    Handle _tryAgainClick, _leaveClick;
    float _progress = 0;
    double _lastProgressTime = 0;
};

}  // namespace Core
