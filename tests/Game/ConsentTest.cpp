#include "Core/Services/Consent/GDPRManager.h"

#include "Core/Services/Consent/GDPRWindow.h"
#include "Engine/Device/Device.h"
#include "Fakes.h"
#include "Game/GameFixture.h"

namespace {

class ConsentTest : public GameFixture {
protected:
    ConsentTest() { Current<DeviceFacts>().country = "DE"; }
    static bool IsAsked() { return Service<WindowManager>().Find("GDPRWindowModel") != nullptr; }
    static ConsentState State() { return Service<ProfileManager>().Get<GDPRProfile>().State(); }
    const LogLines log;
    FakeNative& native = Install<Native, FakeNative>();
};

TEST_F(ConsentTest, ANewPlayerIsAskedOnceBeforeAnythingElse) {
    Launch().Forget();
    RunFor(60);  // he reads all of it
    EXPECT_TRUE(IsAsked());
    EXPECT_FALSE(CurrentBoard());
    EXPECT_FALSE(Service<ISetupManager>().IsReady(SetupID::GDPR));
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
    EXPECT_TRUE(Service<GDPRManager>().Setup().HasSucceeded());  // as every later start does
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(ConsentTest, WhoHasConsentedToTheAdvertsIsNotAsked) {
    Current<Preferences>().Set("System.Consent", int64_t{1});
    Launch().Forget();
    RunFor(2);
    EXPECT_TRUE(CurrentBoard());
    EXPECT_EQ(State(), ConsentState::Accepted);
}

TEST_F(ConsentTest, ElsewhereNobodyIsAsked) {
    Current<DeviceFacts>().country = "US";
    Launch().Forget();
    RunFor(2);
    EXPECT_TRUE(CurrentBoard());
    EXPECT_EQ(State(), ConsentState::AcceptanceRequired);
    Service<IConsentManager>().ShowConsent();  // but he may ask to be
    RunFor(1);
    ASSERT_TRUE(TapButton("Accept"));
    RunFor(1);
    EXPECT_EQ(State(), ConsentState::Accepted);
}

}  // namespace
