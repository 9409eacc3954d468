/*
 * Shows the progress of the required setup steps as a gliding bar, or their failures with a button
 * to retry. `OnUpdate` polls the setup manager and moves the bar through `Show`, and
 * `WaitForFullBar` waits for the shown value, not for the real progress.
 */
#include "Core/GameState/LoadingScreen.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>

#include "Core/Device/Constants.h"
#include "Core/Random/Random.h"

namespace Core {

DESCRIBE(InitialLoadingScreen) {
    is.A<Component>();
    is.Injected<&InitialLoadingScreen::_setupManager>();
    is.Stored<&InitialLoadingScreen::_version>("Version");
    is.Stored<&InitialLoadingScreen::_vendorID>("VendorID");
    is.Stored<&InitialLoadingScreen::_text>("Text");
    is.Stored<&InitialLoadingScreen::_hintText>("HintText");
    is.Stored<&InitialLoadingScreen::_hints>("Hints");
    is.Stored<&InitialLoadingScreen::_fill>("Fill");
    is.Stored<&InitialLoadingScreen::_failure>("Failure");
    is.Stored<&InitialLoadingScreen::_failureText>("FailureText");
    is.Stored<&InitialLoadingScreen::_tryAgain>("TryAgain");
}

void InitialLoadingScreen::OnStart() {
    _version->Text = fmt::format("v{} ({})", Device::Version(), Device::VersionCode());
    _vendorID->Text = "ID: " + Device::UserID();
    _hintText->UpdateKey(Random(_hints));
    _retry = _tryAgain->OnClick.Listen([this] { _setupManager->Retry(); });
    Show(0);
}

void InitialLoadingScreen::OnUpdate() {
    constexpr double Glide = 0.5;
    const double now = Current<Loop>().Time();
    const float progress = _setupManager->Progress(RequiredSetup::ID_LIST);
    // A new target restarts the glide from the value on screen, so the bar never jumps. If it
    // stands at 0.2 and progress becomes 0.6, it shows 0.4 after half of `Glide`.
    if (progress != _progress) {
        _progress = progress;
        _from = _value;
        _since = now;
    }
    if (_value != _progress)
        Show(Lerp(_from, _progress, static_cast<float>(std::clamp((now - _since) / Glide, 0.0, 1.0))));

    // Read anew on each update, so the hint returns once the list is empty again.
    const std::vector<std::string> failures = _setupManager->Failures(RequiredSetup::ID_LIST);
    _failure->SetActive(!failures.empty());
    _hintText->Owner().SetActive(failures.empty());
    if (!failures.empty()) _failureText->UpdateKey({"loading.failure", {fmt::format("{}", fmt::join(failures, ", "))}});
}

void InitialLoadingScreen::Show(float value) {
    _value = value;
    _fill->GetTransform().SetAnchors({0, 0}, {value, 1});
    // Rounding shows 100% from 0.996 on, while `WaitForFullBar` still waits for 1.
    _text->Text = fmt::format("{}%", static_cast<int>(std::nearbyint(value * 100)));
}

Task<> InitialLoadingScreen::WaitForFullBar() {
    co_await WaitUntil([this] { return _value >= 1; });
    co_await Delay(0.15);
}

}  // namespace Core
