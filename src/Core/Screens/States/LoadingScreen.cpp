#include "Core/Screens/States/LoadingScreen.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <cmath>
#include <utility>

#include "Core/Basics/Device/Constants.h"
#include "Core/Basics/Random/Random.h"

namespace Core {

DESCRIBE(InitialLoadingScreen) {
    is.A<Component>();
    is.Injected<&InitialLoadingScreen::_setupManager>();
    is.Stored<&InitialLoadingScreen::_version>("Version");
    is.Stored<&InitialLoadingScreen::_vendorID>("VendorID");
    is.Stored<&InitialLoadingScreen::_text>("Text");
    is.Stored<&InitialLoadingScreen::_hintText>("HintText");
    is.Stored<&InitialLoadingScreen::_hints>("Hints");
    is.Stored<&InitialLoadingScreen::_bar>("Bar");
    is.Stored<&InitialLoadingScreen::_failure>("Failure");
    is.Stored<&InitialLoadingScreen::_failureText>("FailureText");
    is.Stored<&InitialLoadingScreen::_tryAgain>("TryAgain");
}

void InitialLoadingScreen::OnStart() {
    _version->Text = fmt::format("v{} ({})", Device::Version(), Device::VersionCode());
    _vendorID->Text = "ID: " + Device::UserID();
    _hintText->UpdateKey(Random(_hints));
    _retry = _tryAgain->OnClick.Listen([this] { _setupManager->Retry(); });
}

void InitialLoadingScreen::OnUpdate() {
    const float progress = _setupManager->Progress(RequiredSetup::ID_LIST);
    if (std::exchange(_progress, progress) != progress) _bar->UpdateValue(progress).Forget();
    _text->Text = fmt::format("{}%", static_cast<int>(std::nearbyint(_bar->Value() * 100)));

    const std::vector<std::string> failures = _setupManager->Failures(RequiredSetup::ID_LIST);
    _failure->SetActive(!failures.empty());
    _hintText->Owner().SetActive(failures.empty());
    if (!failures.empty()) _failureText->UpdateKey({"loading.failure", {fmt::format("{}", fmt::join(failures, ", "))}});
}

Task<> InitialLoadingScreen::WaitForFullBar() {
    co_await WaitUntil([this] { return _bar->Value() >= 1; });
    co_await Delay(0.15);
}

}  // namespace Core
