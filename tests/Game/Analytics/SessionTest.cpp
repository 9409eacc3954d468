/*
 * Checks how play time is divided into sessions across pauses, quits and restarts. The fixture
 * records the analytics events; Wait moves the manual clock, RunFor runs frames, and Notify plays
 * the part of the system. TakeEvents turns the recorded events into short lines with the session's
 * ID, start, end, play time and state, and empties the record, so that each check sees only what
 * is new.
 */
#include "Core/Services/Analytics/SessionManager.h"

#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Engine/Application.h"
#include "Engine/Loop/Clock.h"
#include "Fakes.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"

namespace {

class SessionTest : public GameFixture {
protected:
    SessionTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }
    static void Begin() {
        Launch().Forget();
        RunFor(0.5);
    }
    static void Wait(double seconds) { dynamic_cast<ManualClock&>(Current<Clock>()).Advance(seconds); }
    static void Notify(Engine::Notification notification) { Current<Application>().Notify(notification); }

    /// Returns the session events since the last call. Their times are in seconds since the start of the test.
    std::vector<std::string> TakeEvents() {
        std::vector<std::string> events;
        for (std::string& event : std::exchange(analytics.events, {})) {
            if (!event.starts_with("session_")) continue;
            // A time such as 1700000060 becomes +60: the sign replaces the first five digits, and
            // stoi drops the leading zeros of the rest.
            for (size_t time = event.find("17000"); time != std::string::npos; time = event.find("17000"))
                event.replace(time, 10, "+" + std::to_string(std::stoi(event.substr(time + 5, 5))));
            events.push_back(event.substr(8));
        }
        return events;
    }
    FakeAnalytics analytics;
};

TEST_F(SessionTest, SessionContinuesAfterAShortPause) {
    Begin();
    EXPECT_THAT(TakeEvents(), ElementsAre("start 1 +0 0 0 open"));
    Wait(60);
    // Running frames does not move the clock: after this minute and the ten seconds below, the
    // session closes at +70, not +130.
    RunFor(60);
    EXPECT_THAT(TakeEvents(), ElementsAre("alive 1 +0 0 60 open"));
    Wait(10);
    Notify(Engine::Notification::Pause);
    // A pause of 200 seconds keeps the ID and the 70 seconds played, while the later one of 301
    // seconds begins session 2 from zero.
    Wait(200);
    Notify(Engine::Notification::Resume);
    EXPECT_THAT(TakeEvents(), ElementsAre("close 1 +0 +70 70 closed", "start 1 +270 0 70 open"));
    Notify(Engine::Notification::Pause);
    Wait(301);
    Notify(Engine::Notification::Resume);
    EXPECT_THAT(TakeEvents(), ElementsAre("close 1 +270 +270 70 closed", "start 2 +571 0 0 open"));
    EXPECT_EQ(analytics.parameters["session_id"], "2");
    Notify(Engine::Notification::Pause);
    Wait(1000);
    Notify(Engine::Notification::Quit);
    EXPECT_THAT(TakeEvents(), ElementsAre("close 2 +571 +571 0 closed"))
        << "Time in the background should not count as play time";
}

TEST_F(SessionTest, ReportsTheDeviceLanguageByName) {
    Current<DeviceFacts>().language = "de";
    Begin();
    EXPECT_THAT(analytics.namedEvents, testing::Contains(testing::AllOf(testing::StartsWith("user_environment"),
                                                                        testing::HasSubstr(" lang=German "))));
}

TEST_F(SessionTest, NextStartClosesOpenSessionsAndDropsOldOnes) {
    std::vector<Session> sessions;
    // Session 100 is left open, as after a crash. The start adds session 101, and as only 100 are
    // kept, session 1 is dropped.
    for (int id = 1; id <= 100; ++id) sessions.push_back({.ID = id, .Duration = id, .Status = Session::CLOSED});
    sessions.back().Status = Session::OPEN;
    Persistence::Save(SessionManager::SESSION_FILE, Json::Serialize(sessions));
    Begin();
    EXPECT_THAT(TakeEvents(), ElementsAre("close 100 0 +0 100 unclosed", "start 101 +0 0 0 open"));
    const auto saved = Json::Deserialize<std::vector<Session>>(*Persistence::Load(SessionManager::SESSION_FILE));
    EXPECT_EQ(saved.size(), 100u);
    EXPECT_EQ(saved.front().ID, 2);
}

}  // namespace
