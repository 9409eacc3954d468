/*
 * Imitates the life of an advert with delays and callbacks. Loading and playing run as coroutines
 * that nobody awaits, and report their outcome through OnCallback. They share `_isLoaded`:
 * SimulateLoad sets the entry of an ad unit, IsReady reads it, and Play clears it, so a unit has
 * to be loaded again after each playback. The playback itself is a window whose answer, true or
 * false, decides between a reward and a dismissal.
 */
#include "Game/Adverts/PracticeAdverts.h"

#include <fmt/format.h>

#include "Core/Basics/CheatList.h"
#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Services/Consent/GDPRWindow.h"
#include "Core/Sound/AudioController.h"
#include "Engine/Assets/Template.h"
#include "Engine/Device/Device.h"

namespace Game {

DESCRIBE(PracticeAdverts) {
    is.A<IAdvertNetwork>();
    is.Injected<&PracticeAdverts::_settings, &PracticeAdverts::_windows, &PracticeAdverts::_screens,
                &PracticeAdverts::_dispatcher>();
    is.Injected<&PracticeAdverts::_environment>(Optional);
}

/// Binds the practice adverts if the platform provides no advert network.
class PracticeAdvertsInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(PracticeAdvertsInstaller)
    void InstallBindings(Container& container) override {
        // Sees only what is bound by now, so a platform has to bind its own network before this
        // runs.
        if (!container.TryResolve<IAdvertNetwork>()) container.Bind<PracticeAdverts>().Eagerly();
    }
};
DESCRIBE(PracticeAdvertsInstaller) { is.A<IProjectInstaller>(); }

// ---- The advert ----------------------------------------------------------------------------------------------------

/// The window that shows the advert. Its answer is whether the player has watched the advert to its end.
class PracticeAdvertModel final : public QuestionModel<bool> {
    DESCRIBED(PracticeAdvertModel)
public:
    PracticeAdvertModel() : QuestionModel("adverts/practice", false) { Layer = UILayer::Overlay; }
};
DESCRIBE(PracticeAdvertModel) { is.A<QuestionModel<bool>>(); }

class PracticeAdvertWindow final : public Window<PracticeAdvertModel> {
    DESCRIBED(PracticeAdvertWindow)
public:
    // The token lets the sound be cancelled along with the window, so that it does not play on
    // after an early exit.
    void Begin() const { _audio->PlaySound(AudioReference("audio/film"), Model()->CancellationToken()); }
    void End() const { Model()->Give(true); }

private:
    Task<> OnInitialize() override {
        // Keep holds on to the result of MuteMusic, so that the music stays muted beyond this
        // statement.
        Keep(_audioController->MuteMusic());
        _leave->OnClick = [this] { Model()->Give(false); };
        return WindowView::OnInitialize();
    }
    // Counts as leaving early: the answer false becomes AdvertResult::Dismiss in Play. A click on
    // the veil, by contrast, does nothing.
    void OnBackButton() override { Model()->Give(false); }
    void OnVeilClick() override {}
    Link<ClickHandler> _leave;
    IAudioManager* _audio = nullptr;
    AudioController* _audioController = nullptr;
};
DESCRIBE(PracticeAdvertWindow) {
    is.A<Window<PracticeAdvertModel>>();
    is.Injected<&PracticeAdvertWindow::_audio, &PracticeAdvertWindow::_audioController>();
    is.Stored<&PracticeAdvertWindow::_leave>("Leave");
}

/// Notifies the window when the animation of the advert begins and ends.
class PracticeAdvertEvents final : public Component, public IAnimationEventListener {
    DESCRIBED(PracticeAdvertEvents)
    void OnAnimationEvent(const std::string& name) override {
        // The object with the animation must be below the window in the hierarchy. If the
        // animation lacks the event "end", the window gets no answer until the player leaves, and
        // the advert counts as dismissed.
        if (name == "begin") Owner().GetInParents<PracticeAdvertWindow>()->Begin();
        if (name == "end") Owner().GetInParents<PracticeAdvertWindow>()->End();
    }
};
DESCRIBE(PracticeAdvertEvents) {
    is.A<Component>();
    is.A<IAnimationEventListener>();
}

Task<bool> PracticeAdverts::ShowAdvert() {
    const auto window = _windows->ShowInstant(std::make_shared<PracticeAdvertModel>());
    const bool isSeen = co_await window->Wait();
    // Not awaited, so Play goes on to its callbacks without waiting for the window to disappear.
    _windows->Hide(*window);
    co_return isSeen;
}

// ---- The network ---------------------------------------------------------------------------------------------------

Task<> PracticeAdverts::Initialize(Account) {
    // The condition stays false, so this task does not complete: whoever awaits it waits on, and
    // IsInitialized remains false.
    if (_environment && _environment->GetBool("silent_ads", false)) return WaitUntil([] { return false; });
    _isInitialized = true;
    return Done();
}

// Takes the ID by value, because the coroutine outlives the reference that Load was given.
Task<> PracticeAdverts::SimulateLoad(AdvertType type, std::string unitID) {
    // Makes the unit unready during the wait, even if it was loaded before. With a LoadTime of
    // 0.5, IsReady is false for half a second.
    _isLoaded[unitID] = false;
    co_await Delay(LoadTime);
    AdvertData advert{.Type = type, .UnitID = unitID};
    // Read after the delay, so a change of the switch during loading still counts. Without adverts
    // the entry stays false.
    if (HasAdverts) {
        _isLoaded[unitID] = true;
        advert.Network = "Practice";
        advert.Creative = "street";
    } else {
        advert.Error = {AdvertError::NoFill, "No advert is available"};
    }
    OnCallback(HasAdverts ? AdvertCallback::Loaded : AdvertCallback::LoadFailed, advert);
}

bool PracticeAdverts::IsReady(AdvertType type, const std::string& unitID) const {
    // A unit that has not been requested yet has no entry, and `at` would throw for it. Banners
    // need no loading and are ready even if HasAdverts is false.
    return type == AdvertType::Banner || (_isLoaded.contains(unitID) && _isLoaded.at(unitID));
}

// Returns before anything is played; the result arrives through OnCallback. AdvertData holds its
// own copies of the strings for the coroutine.
void PracticeAdverts::Show(AdvertType type, const std::string& unitID, const std::string& placement, bool) {
    Play({.Type = type, .UnitID = unitID, .Placement = placement, .Network = "Practice", .Creative = "street"})
        .Forget();
}

Task<> PracticeAdverts::Play(AdvertData advert) {
    // Puts off the callbacks until Show has returned, so that the caller is not called back in the
    // middle of its own call.
    co_await NextFrame();
    // Uses up the loaded advert, even if the playback then fails.
    _isLoaded[advert.UnitID] = false;
    if (Fails) {
        advert.Error = {-1, "Simulated playback failure"};
        co_return OnCallback(AdvertCallback::DisplayFailed, advert);
    }
    OnCallback(AdvertCallback::Displayed, advert);
    const bool isSeen = !ShowsAdverts || co_await ShowAdvert();
    // A copy, so that the revenue and the format go out with RevenuePaid alone and not with the
    // callbacks after it. Revenue is reported for dismissed adverts too.
    AdvertData paid = advert;
    paid.Revenue = 0.01;
    paid.Format = EnumToText(advert.Type);
    OnCallback(AdvertCallback::RevenuePaid, paid);
    // The reward comes before Hidden, which is the last callback. A rewarded advert seen to its
    // end gives Displayed, RevenuePaid, ReceivedReward, Hidden; one left early skips
    // ReceivedReward, and its Hidden carries Dismiss.
    if (isSeen && advert.Type == AdvertType::Rewarded) OnCallback(AdvertCallback::ReceivedReward, advert);
    if (!isSeen) advert.Result = AdvertResult::Dismiss;
    OnCallback(AdvertCallback::Hidden, advert);
}

// ---- The banner ----------------------------------------------------------------------------------------------------

void PracticeAdverts::ShowBanner(const std::string&, const std::string&) {
    // Removes the previous banner first, since the link to it is about to be overwritten and it
    // could no longer be destroyed.
    HideBanner({});
    _banner = &Instantiate("adverts/banner", _screens->GetCanvas(UILayer::Overlay));
}

void PracticeAdverts::HideBanner(const std::string&) {
    if (_banner) _banner->Destroy();
    _banner = {};
}

// ---- Consent -------------------------------------------------------------------------------------------------------

static constexpr const char* CONSENT_KEY = "System.Consent";

bool PracticeAdverts::IsConsentRequired() const {
    return Contains(_settings->Countries, Current<DeviceFacts>().country);
}
bool PracticeAdverts::HasUserConsent() const { return Current<Preferences>().GetNumber(CONSENT_KEY) != 0; }
// Stored as 1 or 0, as HasUserConsent tests for a number other than 0.
void PracticeAdverts::SetUserConsent(bool isGiven) { Current<Preferences>().Set(CONSENT_KEY, int64_t{isGiven}); }

Task<bool> PracticeAdverts::ShowConsent() {
    const bool isGiven = co_await _windows->Ask(std::make_shared<GDPRWindowModel>());
    // A refusal is not stored, so HasUserConsent keeps the answer it gave before.
    if (isGiven) SetUserConsent(true);
    co_return isGiven;
}

// ---- For testers ---------------------------------------------------------------------------------------------------

void PracticeAdverts::ShowDebugger() {
    std::string text = "Practice adverts\n";
    // Lists the units that have an entry, in order of their IDs; one that was neither loaded nor
    // played is absent.
    for (const auto& [unitID, isLoaded] : _isLoaded)
        text += fmt::format("\n{}: {}", unitID, isLoaded ? "loaded" : "not loaded");
    _dispatcher->Dispatch(CheatEvent(CheatEvent::SHOW_INFO, text));
}

}  // namespace Game
