#pragma once

#include <string>
#include <vector>

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Engine/Interface/Button.h"

namespace Core {

/// Covers the screen while the game starts: how far it has come, and a hint. When a service has failed, or nothing
/// moves any more, it offers another try and the way out.
class InitialLoadingScreen final : public Component {
    DESCRIBED(InitialLoadingScreen)
public:
    void OnStart() override;
    void OnUpdate() override;

    Task<> WaitForFullBar();

private:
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
