/*
 * Checks when players are asked for their consent and what becomes of their answer. Each test sets
 * the country or a stored consent first, then launches the game, lets time pass and looks at the
 * window, the board and the saved state. A fake of the native layer records opened pages and the
 * clipboard, so no browser is needed.
 */
#include "Core/Services/Consent/GDPRManager.h"

#include "Core/Services/Consent/GDPRWindow.h"
#include "Core/Texts/LocalizationManager.h"
#include "Engine/Device/Device.h"
#include "Fakes.h"
#include "Game/GameFixture.h"

namespace {

class ConsentTest : public GameFixture {
protected:
    // Puts the player in a country where consent is required. A test can still choose another one
    // before it calls `Launch`.
    ConsentTest() { Current<DeviceFacts>().country = "DE"; }
    static bool IsAsked() { return Service<WindowManager>().Find("GDPRWindowModel") != nullptr; }
    static ConsentState State() { return Service<ProfileManager>().Get<GDPRProfile>().State(); }
    const LogLines log;
    FakeNative& native = Install<Native, FakeNative>();
};

TEST_F(ConsentTest, NewPlayerIsAskedOnceBeforeAnythingElse) {
    Launch().Forget();
    RunFor(60);  // the player reads the whole text
    EXPECT_TRUE(IsAsked());
    EXPECT_FALSE(CurrentBoard());
    EXPECT_FALSE(Service<ISetupManager>().IsReady(SetupID::GDPR));
    // Neither the Back key nor a tap beside the buttons may dismiss the question; `IsAsked` is
    // checked again below.
    Current<Input>().PressKey(Input::Key::Back);
    Current<Input>().Tap({10, 10});
    ASSERT_TRUE(TapButton("Privacy"));
    RunFor(1);
    EXPECT_EQ(native.opened.size(), 1u);
    EXPECT_TRUE(IsAsked());
    ASSERT_TRUE(TapButton("Accept"));
    RunFor(2);
    EXPECT_EQ(State(), ConsentState::Accepted);
    EXPECT_TRUE(CurrentBoard());
    EXPECT_TRUE(Service<GDPRManager>().Setup().HasSucceeded());  // every later start calls it again
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(ConsentTest, OpensThePublishersPrivacyPolicyOrAPageInThePlayersLanguage) {
    Launch().Forget();
    RunFor(2);
    // A reference to the live setting, so each case below changes what the next tap on "Privacy"
    // opens.
    std::string& publishers = Service<ConsentSettings>().LegalURL;
    // Italian falls back to the English page. In the last case the publisher's address wins over
    // the Arabic page.
    const std::tuple<Locale, const char*, const char*> cases[] = {
        {Locale::EN, "", "privacy/en.html"},
        {Locale::AR, "", "privacy/ar.html"},
        {Locale::IT, "", "privacy/en.html"},
        {Locale::AR, "https://example.org/privacy", "https://example.org/privacy"}};
    for (const auto& [locale, url, page] : cases) {
        Service<LocalizationManager>().Apply(locale).Forget();
        RunFor(0.1);
        publishers = url;
        TapButton("Privacy");
        RunFor(0.1);
        // Comparing only the end lets one check serve both for pages of the game and for complete
        // addresses.
        EXPECT_THAT(native.opened.back(), testing::EndsWith(page));
    }
    EXPECT_EQ(native.Clipboard(), "");
    // `publishers` still holds the address of the last case, and that is what must be copied now.
    native.hasBrowser = false;
    TapButton("Privacy");
    RunFor(1);
    EXPECT_EQ(native.Clipboard(), publishers) << "Without a browser, the address should be copied";
    // This model is created only to learn on which layer alerts are shown.
    const SceneObject* canvas = Service<IUIManager>().GetCanvas(AlertOverlayModel("").Layer);
    EXPECT_TRUE(canvas && canvas->GetInChildren<Alert>());
}

TEST_F(ConsentTest, ConsentGivenToTheAdvertNetworkIsAdopted) {
    // Must be stored before the launch, which adopts it without showing the window.
    Current<Preferences>().Set("System.Consent", int64_t{1});
    Launch().Forget();
    RunFor(2);
    EXPECT_TRUE(CurrentBoard());
    EXPECT_EQ(State(), ConsentState::Accepted);
}

TEST_F(ConsentTest, PlayersInOtherCountriesAreNotAsked) {
    Current<DeviceFacts>().country = "US";
    Launch().Forget();
    RunFor(2);
    EXPECT_TRUE(CurrentBoard());
    // Not being asked does not count as consent: the state stays open until the player accepts.
    EXPECT_EQ(State(), ConsentState::AcceptanceRequired);
    Service<IConsentManager>().ShowConsent();  // the window can still be opened on request
    RunFor(1);
    ASSERT_TRUE(TapButton("Accept"));
    RunFor(1);
    EXPECT_EQ(State(), ConsentState::Accepted);
}

}  // namespace
