/*
 * Checks when vibrations reach the device and how feedback players are found by name. A recording
 * device takes the place of Haptics, then the project's container is built around it, so settings
 * and focus signals take the same path as in the game. Tests act through the manager or the
 * dispatcher and read the recorded pulses.
 */
#include "Core/Services/Feedback/FeedbackManager.h"

#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Player/Profile/ProfileLoader.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/SceneContext.h"
#include "Fakes.h"

using namespace Core;

namespace {

class FakeHaptics final : public Haptics {
public:
    bool IsSupported() const override { return true; }
    // A run with both strengths at zero counts as a stop; the third argument is ignored.
    void Run(float heavy, float light, float) override { pulses.push_back(heavy + light > 0); }
    std::vector<bool> pulses;  ///< true for each vibration, false for each stop
};

class FeedbackTest : public testing::Test {
protected:
    static Container& StartServices() {
        Container& container = *Current<RootContainer>().container;
        InstallProject(container);
        container.Build();
        container.Resolve<ProfileLoader>().Setup().Forget();
        return container;
    }
    void Send(std::string_view signal) { container.Dispatcher().Dispatch(SignalEvent(signal)); }

    const LogLines log;
    // Members are initialised in this order, and it matters: the fake must be installed before the
    // services start, and the manager comes from the finished container.
    FakeHaptics& haptics = Install<Haptics, FakeHaptics>();
    Container& container = StartServices();
    FeedbackManager& manager = container.Resolve<FeedbackManager>();
};

TEST_F(FeedbackTest, SwitchingHapticsOnOrOffTakesEffectAtOnce) {
    EXPECT_TRUE(manager.Haptic());
    haptics.Play(Haptics::Preset::LightImpact);
    manager.SetHaptic(false);
    haptics.Play(Haptics::Preset::LightImpact);
    manager.SetHaptic(true);
    haptics.Play(Haptics::Preset::Success);
    // The middle entry is a stop, so the impact played while haptics were off caused no vibration.
    EXPECT_THAT(haptics.pulses, ElementsAre(true, false, true));
}

TEST_F(FeedbackTest, DoesNotVibrateWhileTheGameHasNoFocus) {
    Send(ApplicationEventSignal::UNFOCUS);
    haptics.Play(1, 1, 1);
    EXPECT_TRUE(haptics.pulses.empty());
    Send(ApplicationEventSignal::FOCUS);
    haptics.Play(1, 1, 1);
    // The pulse played without focus is dropped, not kept for later.
    EXPECT_EQ(haptics.pulses.size(), 1u);
}

TEST_F(FeedbackTest, KeepsTheFirstOfTwoPlayersWithTheSameName) {
    const Template bell(
        ParseJson(R"({ "name": "Bell", "components": { "FeedbackPlayer": { "Preset": "Warning" } } })"));
    const SceneObject& first = bell.Instantiate(nullptr, &container);
    bell.Instantiate(nullptr, &container);
    // The second player logs an error and doesn't replace the first.
    EXPECT_EQ(manager.FindFeedback("Bell"), first.Get<FeedbackPlayer>());
    EXPECT_EQ(log.errors.size(), 1u);
    manager.Clear();
    EXPECT_FALSE(manager.FindFeedback("Bell"));
}

}  // namespace
