/*
 * Shows the loading screens and, at the start of the game, the state of the set-up services. The
 * base class registers with the UI manager on injection and unregisters when hiding completes; the
 * default screen adds a fade-in. The initial screen polls the set-up manager in every update and
 * turns the result into the bar, the hint or the failure panel. `_lastProgressTime` is the clock
 * behind this: progress, an open window and a retry all reset it.
 */
#include "Core/Screens/States/LoadingScreen.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <cmath>
#include <utility>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Random/Random.h"
#include "Engine/Application.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Motion/Tween.h"

namespace Core {

DESCRIBE(LoadingScreen) {
    is.A<UIComponent<>>();
    is.InjectedBy<&LoadingScreen::Join>();
}
DESCRIBE(DefaultLoadingScreen) { is.A<LoadingScreen>(); }
DESCRIBE(InitialLoadingScreen) {
    is.A<LoadingScreen>();
    is.Injected<&InitialLoadingScreen::_setupManager, &InitialLoadingScreen::_windows>();
    is.Stored<&InitialLoadingScreen::_version>("Version");
    is.Stored<&InitialLoadingScreen::_vendorID>("VendorID");
    is.Stored<&InitialLoadingScreen::_text>("Text");
    is.Stored<&InitialLoadingScreen::_hintText>("HintText");
    is.Stored<&InitialLoadingScreen::_hints>("Hints");
    is.Stored<&InitialLoadingScreen::_bar>("Bar");
    is.Stored<&InitialLoadingScreen::_failure>("Failure");
    is.Stored<&InitialLoadingScreen::_failureText>("FailureText");
    is.Stored<&InitialLoadingScreen::_tryAgain>("TryAgain");
    is.Stored<&InitialLoadingScreen::_leave>("Leave");
}

namespace {

constexpr float FadeTime = 0.1f;
constexpr double MaxSecondsWithoutProgress = 20;

}  // namespace

void LoadingScreen::Join(IUIManager* uiManager) {
    _uiManager = uiManager;
    _uiManager->Register(*this);
}

Task<> LoadingScreen::ShowCompletion() { return EndOfFrame(); }  // draws it now, since the next step may block for long

Task<> LoadingScreen::HideInitiation() { return FadeTo(Group(), 0, FadeTime).GetTask(); }

Task<> LoadingScreen::HideCompletion() {
    _uiManager->Unregister(*this);
    return Done();
}

Task<> DefaultLoadingScreen::ShowInitiation() {
    // Starts transparent, so that the fade in `ShowCompletion` has something to raise.
    Group().Alpha = 0;
    return Done();
}

Task<> DefaultLoadingScreen::ShowCompletion() {
    co_await FadeTo(Group(), 1, FadeTime);
    // Waits for one more end of frame after the fade, so that the opaque screen is drawn before
    // the caller goes on.
    co_await LoadingScreen::ShowCompletion();
}

// ---- The initial screen --------------------------------------------------------------------------------------------

void InitialLoadingScreen::OnStart() {
    _version->Text = fmt::format("v{} ({})", Device::Version(), Device::VersionCode());
    _vendorID->Text = "ID: " + Device::UserID();
    _hintText->UpdateKey(Random(_hints));
    _tryAgainClick = _tryAgain->OnClick.Listen([this] { TryAgain(); });
    _leaveClick = _leave->OnClick.Listen([] { Current<Application>().Quit(); });
    // The first update does not set the clock if progress is still 0, the initial `_progress`.
    // Counted from 0, the screen would look stuck as soon as the loop's time passed 20 seconds.
    _lastProgressTime = Current<Loop>().UnscaledTime();
}

/// Retries the failed services. If none has failed, one of them hangs and cannot be retried, so the game restarts.
void InitialLoadingScreen::TryAgain() {
    if (_setupManager->Failures(Current<RequiredSetup>().Ids).empty()) return Current<Application>().Restart();
    // Gives the retried services the full 20 seconds again.
    _lastProgressTime = Current<Loop>().UnscaledTime();
    _setupManager->Retry();
}

void InitialLoadingScreen::OnUpdate() {
    const float progress = _setupManager->Progress(Current<RequiredSetup>().Ids);
    const double now = Current<Loop>().UnscaledTime();
    // Stores the new progress and compares the old one with it, so the bar's animation starts once
    // per change and not in every frame.
    if (std::exchange(_progress, progress) != progress) {
        _bar->UpdateValue(progress,
                          [text = _text](float value) { text->Text = fmt::format("{}%", std::nearbyint(value * 100)); })
            .Forget();
        _lastProgressTime = now;
    }
    if (_windows->IsShowing()) _lastProgressTime = now;  // waiting for the player is not a failure

    const std::vector<std::string> failures = _setupManager->Failures(Current<RequiredSetup>().Ids);
    // A failure counts at once, a standstill only after the limit: with the last progress at 100
    // s, the screen is stuck after 120 s, but not at 120 s exactly.
    const bool isStuck = !failures.empty() || now - _lastProgressTime > MaxSecondsWithoutProgress;
    // Has to run before `SetActive` below. Afterwards the panel is active, and the fade would
    // never start.
    if (isStuck && !_failure->IsActiveSelf()) {
        auto& group = *_failure->Get<CanvasGroup>();
        group.Alpha = 0;
        FadeTo(group, 1, 0.2f);
    }
    _failure->SetActive(isStuck);
    _hintText->Owner().SetActive(!isStuck);
    if (!failures.empty())
        _failureText->UpdateKey({"loading.failure", {fmt::format("{}", fmt::join(failures, ", "))}});
    else if (isStuck)
        _failureText->UpdateKey("loading.slow");
}

Task<> InitialLoadingScreen::HideInitiation() {
    // Waits for the animated bar and not for the services, which may finish while the bar is still
    // filling.
    co_await WaitUntil([this] { return _bar->Value() >= 1 || !IsActive(); });
    co_await LoadingScreen::HideInitiation();
}

}  // namespace Core
