/*
 * Checks what the game passes on to an attribution service and an app analytics service, both
 * replaced by fakes. The fixture binds the fakes before it launches the game, so the launch
 * already talks to them. The fakes record what they are given, and the tests play the services'
 * part: they call the stored listener or complete the pending task, then compare the recorded
 * events and properties.
 */
#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Services/AppAnalytics/AppAnalytics.h"
#include "Core/Services/Attribution/Attribution.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"

namespace {

class FakeAttribution final : public IAttributionService {
public:
    void Start(Settings settings, Listener newListener) override {
        started = std::move(settings);
        listener = std::move(newListener);
    }
    void Track(const Event& event) override { events.push_back(event.Token); }
    void TrackAdRevenue(const AdRevenue&) override {}
    std::string DeviceID() const override { return device; }
    std::optional<Attribution> GetAttribution() const override { return {}; }
    // Answers within the call, with whatever the test has put into advert by then; before that the
    // text is empty.
    void RequestAdvertID(std::function<void(std::string)> answer) override { answer(advert); }

    Settings started;
    Listener listener;
    std::string device, advert;
    std::vector<std::string> events;
};

class FakeAppAnalytics final : public IAppAnalyticsService {
public:
    Task<bool> CheckDependencies() override { return answer.GetTask(); }
    Task<std::optional<std::string>> GetInstanceID() override { return Done(std::optional<std::string>("instance")); }
    void LogEvent(const std::string& event, const OrderedDictionary<std::string, JsonTree>&) override {
        events.push_back(event);
    }
    // Stays pending until a test completes it, so the service counts as not ready during the
    // launch.
    const TaskSource<bool> answer;
    std::vector<std::string> events;
};

class MarketingTest : public GameFixture {
protected:
    MarketingTest() {
        Container& container = *Current<RootContainer>().container;
        container.BindExternal<ZUV>(analytics);
        container.BindExternal<IAttributionService>(attribution);
        container.BindExternal<IAppAnalyticsService>(appAnalytics);
        Launch().Forget();
        RunFor(1);
    }
    FakeAnalytics analytics;
    FakeAttribution attribution;
    FakeAppAnalytics appAnalytics;
};

/// The service answers on its own thread, and the game handles one answer per frame.
TEST_F(MarketingTest, ReportsTheCampaignThatBroughtThePlayer) {
    EXPECT_EQ(attribution.started.SessionParameters.Get("app_user_id"), Service<ProfileManager>().UserID());
    attribution.device = "device";
    attribution.advert = "advert";
    // Both answers have been given when join returns, yet the property is still empty: nothing is
    // handled on the calling thread. The first step handles the answer without a network, reported
    // as Organic and None, and the second step the one from Street.
    std::thread([&] {
        attribution.listener.OnAttributionChanged({.DeviceID = "device", .Campaign = "", .CostAmount = 0.5});
        attribution.listener.OnAttributionChanged({.DeviceID = "device", .Network = "Street", .Campaign = "Soup"});
    }).join();
    EXPECT_EQ(analytics.properties["client_media_source"], "");
    Current<Loop>().Step(0.01f);
    EXPECT_EQ(analytics.properties["client_media_source"], "Organic");
    EXPECT_EQ(analytics.properties["client_campaign"], "None");
    Current<Loop>().Step(0.01f);
    EXPECT_EQ(analytics.properties["client_media_source"], "Street");
    EXPECT_EQ(analytics.properties["client_campaign"], "Soup");
    EXPECT_EQ(analytics.properties["attribution_id"], "device");
    RunFor(0.1);
    EXPECT_EQ(Device::AttributionID() + Device::AdvertID(), "deviceadvert");
    EXPECT_THAT(analytics.namedEvents,
                testing::IsSupersetOf({"attribution attribution_id=device campaign= cost_amount=0.5",
                                       "attribution attribution_id=device network=Street campaign=Soup"}));
}

TEST_F(MarketingTest, MilestonesAreSentToTheServicesThatAreReady) {
    EXPECT_THAT(attribution.events, ElementsAre("ao31xd")) << "Only the token of the event app_opened should be sent";
    EXPECT_THAT(appAnalytics.events, testing::IsEmpty());
    // The app_opened of the launch is not sent later: after this answer and the completed level,
    // the service has received level_1 alone.
    appAnalytics.answer.TrySet(true);
    EXPECT_EQ(analytics.properties["app_analytics_id"], "instance");
    Levels().LevelCompleted();
    EXPECT_EQ(attribution.events.back(), "level_1");
    EXPECT_THAT(appAnalytics.events, ElementsAre("level_1"));

    auto& settings = Service<AppAnalyticsSettings>();
    // The rows are read one after another into the settings object of the running game. In the
    // first one the excluded text level_ is only the beginning of level_7, which is enough to
    // reject the event. App_opened differs from the supported name only in its capital letter.
    const struct {
        const char* settings;
        const char* event;
        bool isSupported;
    } cases[] = {{R"({"Mode": "Exclude", "ExcludedEvents": ["level_"]})", "level_7", false},
                 {R"({})", "app_opened", true},
                 {R"({})", "", false},
                 {R"({"Mode": "Include", "SupportedEvents": ["app_opened"]})", "app_opened", true},
                 {R"({})", "App_opened", false},
                 {R"({})", "", false}};
    for (const auto& one : cases) {
        Json::Read(one.settings, settings);
        EXPECT_EQ(settings.EventSupported(one.event), one.isSupported) << one.event;
    }
}

}  // namespace
