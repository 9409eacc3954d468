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

/// Covers the screen from one state to the next, and fades away. It outlives the scenes of both.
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

/// For every change but the first. It fades in, too.
class DefaultLoadingScreen final : public LoadingScreen {
    DESCRIBED(DefaultLoadingScreen)
    Task<> ShowInitiation() override;
    Task<> ShowCompletion() override;
};

/// For the start of the game: how far it has come, and a hint. When a service has failed, or nothing moves any more, it
/// offers another try and the way out. It stays until its bar is full.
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
    std::vector<std::string> _hints;  // keys
    Link<ProgressBar> _bar;
    Link<SceneObject> _failure;
    Link<LocalizationModule> _failureText;
    Link<Button> _tryAgain;
    Link<Button> _leave;

    ISetupManager* _setupManager = nullptr;
    WindowManager* _windows = nullptr;
    Handle _again, _out;
    float _progress = 0;
    double _movedAt = 0;
};

}  // namespace Core
