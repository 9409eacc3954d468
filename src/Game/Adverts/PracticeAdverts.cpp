#include "Game/Adverts/PracticeAdverts.h"

#include <algorithm>
#include <cmath>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Engine/Assets/Template.h"
#include "Engine/Device/Device.h"
#include "Engine/Graphics/Display.h"

namespace Game {

DESCRIBE(PracticeAdverts) {
    is.A<IAdvertNetwork>();
    is.A<ICheatProvider>();
    is.A<ITickable>();
    is.Marked(Service{});
    is.Injected<&PracticeAdverts::_settings, &PracticeAdverts::_windows, &PracticeAdverts::_screens>();
    is.Injected<&PracticeAdverts::_environment>(Optional);
}

// ---- The film ------------------------------------------------------------------------------------------------------

/// Ends with whether it was seen to its end.
class PracticeFilmModel final : public QuestionModel<bool> {
    DESCRIBED(PracticeFilmModel)
public:
    PracticeFilmModel() : QuestionModel("adverts/film", false) { Layer = UILayer::Overlay; }
};
DESCRIBE(PracticeFilmModel) { is.A<QuestionModel<bool>>(); }

class PracticeFilm final : public Window<PracticeFilmModel> {
    DESCRIBED(PracticeFilm)
public:
    void End() const { Model()->Give(true); }

private:
    Task<> OnInitialize() override {
        _leave->OnClick = [this] { Model()->Give(false); };
        return WindowView::OnInitialize();
    }
    void OnBackButton() override { Model()->Give(false); }
    void OnVeilClick() override {}
    Link<ClickHandler> _leave;
};
DESCRIBE(PracticeFilm) {
    is.A<Window<PracticeFilmModel>>();
    is.Stored<&PracticeFilm::_leave>("Leave");
}

/// Turns within its window, and tells it when it is over.
class FilmReel final : public Component, public IAnimationEventListener {
    DESCRIBED(FilmReel)
    void OnAnimationEvent(const std::string& name) override {
        if (name == "end") Owner().GetInParents<PracticeFilm>()->End();
    }
};
DESCRIBE(FilmReel) {
    is.A<Component>();
    is.A<IAnimationEventListener>();
}

Task<bool> PracticeAdverts::PlayFilm() {
    const auto film = _windows->ShowInstant(std::make_shared<PracticeFilmModel>());
    const bool isSeen = co_await film->Wait();
    _windows->Hide(*film);
    co_return isSeen;
}

// ---- The network ---------------------------------------------------------------------------------------------------

Task<> PracticeAdverts::Initialize(Account) {
    if (_environment && _environment->GetBool("silent_ads", false)) return WaitUntil([] { return false; });
    _isInitialized = true;
    return Done();
}

Task<> PracticeAdverts::Bring(AdvertType type, std::string unitID) {
    co_await Delay(LoadTime);
    AdvertData advert{.Type = type, .UnitID = unitID};
    if (HasAdverts) {
        _loaded.insert(std::move(unitID));
        advert.Network = "Practice";
        advert.Creative = "street";
    } else {
        advert.Error = {AdvertError::NoFill, "There is none"};
    }
    OnCallback(HasAdverts ? AdvertCallback::Loaded : AdvertCallback::LoadFailed, advert);
}

bool PracticeAdverts::IsReady(AdvertType type, const std::string& unitID) const {
    return type == AdvertType::Banner || _loaded.contains(unitID);
}

void PracticeAdverts::Show(AdvertType type, const std::string& unitID, const std::string& placement, bool) {
    Play({.Type = type, .UnitID = unitID, .Placement = placement, .Network = "Practice", .Creative = "street"})
        .Forget();
}

Task<> PracticeAdverts::Play(AdvertData advert) {
    co_await NextFrame();
    _loaded.erase(advert.UnitID);
    if (Fails) {
        advert.Error = {-1, "The film is torn"};
        co_return OnCallback(AdvertCallback::DisplayFailed, advert);
    }
    OnCallback(AdvertCallback::Displayed, advert);
    const bool isSeen = !PlaysFilm || co_await PlayFilm();
    AdvertData paid = advert;
    paid.Revenue = 0.01;
    paid.Format = EnumToText(advert.Type);
    OnCallback(AdvertCallback::RevenuePaid, paid);
    if (isSeen && advert.Type == AdvertType::Rewarded) OnCallback(AdvertCallback::ReceivedReward, advert);
    if (!isSeen) advert.Result = AdvertResult::Dismiss;
    OnCallback(AdvertCallback::Hidden, advert);
}

// ---- The banner ----------------------------------------------------------------------------------------------------

int PracticeAdverts::BannerHeight() const {
    constexpr float Height = 168;
    return static_cast<int>(std::lround(Height * Display::ScaleOf(Engine::Current<Display>().WholeSize())));
}

void PracticeAdverts::ShowBanner(const std::string&, const std::string&) {
    HideBanner({});
    _banner = &Instantiate("adverts/banner", _screens->GetCanvas(UILayer::Overlay));
}

void PracticeAdverts::HideBanner(const std::string&) {
    if (_banner) _banner->Destroy();
    _banner = {};
}

/// A window of another size has another strip.
void PracticeAdverts::Tick() {
    if (_banner) Current<Display>().GiveAway(static_cast<float>(BannerHeight()));
}

// ---- Consent -------------------------------------------------------------------------------------------------------

static constexpr const char* CONSENT_KEY = "System.Consent";

bool PracticeAdverts::IsConsentRequired() const {
    return std::ranges::find(_settings->Countries, Current<DeviceFacts>().country) != _settings->Countries.end();
}
bool PracticeAdverts::HasUserConsent() const { return Current<Preferences>().GetNumber(CONSENT_KEY) != 0; }
void PracticeAdverts::SetUserConsent(bool isGiven) { Current<Preferences>().Set(CONSENT_KEY, int64_t{isGiven}); }

// ---- For testers ---------------------------------------------------------------------------------------------------

std::vector<CheatList> PracticeAdverts::Cheats() {
    const auto flag = [](std::string label, bool& value) {
        return std::make_shared<CheatItem::Checkbox>(std::move(label), value, [&value](bool is) { return value = is; });
    };
    return {{"Practice adverts",
             {flag("Plays the film", PlaysFilm), flag("Has adverts", HasAdverts), flag("Fails to play", Fails)},
             180}};
}

}  // namespace Game
