/*
 * Runs the full game against a fake web server and checks the batches of analytics events that it
 * posts: their text format, the resending after failures, the size limit, a change of user and the
 * deletion of stored files. A test launches the game, logs events and lets time pass until
 * requests have gathered in the fake. The helpers then undo the form encoding and cut a batch into
 * lines, so that expectations can name a single event. The fixture stores the server address and
 * installs the fake before a test launches the game.
 */
#include "Core/Basics/ZUV.h"

#include <fmt/format.h>

#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Services/Analytics/ZUVImpl.h"
#include "Engine/Application.h"
#include "Engine/Loop/Clock.h"
#include "Fakes.h"
#include "Game/GameFixture.h"

namespace {

/// Runs the whole game with a fake server that accepts everything.
class ZUVTest : public GameFixture {
protected:
    ZUVTest() { Persistence::Save("Args.txt", "ZUVServerURL=http://stats/collect"); }
    static void Begin() {
        Launch().Forget();
        RunFor(1);
    }
    // Takes the text by value because the loop eats it from the front. The rest after the last
    // separator is added too, so "a&" gives {"a", ""} and an empty text gives one empty part.
    // Callers may therefore use front() and back() without a check.
    static std::vector<std::string> Split(std::string text, std::string_view separator) {
        std::vector<std::string> parts;
        for (size_t end = text.find(separator); end != std::string::npos; end = text.find(separator)) {
            parts.push_back(text.substr(0, end));
            text.erase(0, end + separator.size());
        }
        parts.push_back(text);
        return parts;
    }
    /// Returns a decoded field of a posted form, as the server reads it.
    static std::string Field(const WebRequest& request, const std::string& name) {
        for (const std::string& field : Split(request.body.Get(), "&")) {
            if (!field.starts_with(name + "=")) continue;
            std::string value;
            // Undoes percent encoding: "%23" becomes '#', and the extra two steps skip its hex
            // digits. A '+' stays a plus sign, so the game has to send spaces as "%20" to match
            // the expectations below.
            for (size_t i = name.size() + 1; i < field.size(); ++i) {
                const bool isCode = field[i] == '%';
                value += isCode ? static_cast<char>(std::stoi(field.substr(i + 1, 2), nullptr, 16)) : field[i];
                if (isCode) i += 2;
            }
            return value;
        }
        return "";
    }
    static std::vector<std::string> LinesOf(const WebRequest& request) {
        return Split(Field(request, "batchParams"), "#os#");
    }
    /// Returns the last sent line of this event, from its timestamp on.
    std::string Last(const std::string& event) const {
        std::string last;
        for (const WebRequest& request : web.requests) {
            for (const std::string& line : LinesOf(request)) {
                // The name is followed by a separator if the event has parameters of its own, and
                // otherwise ends the line. Checking for one or the other keeps "soup" from
                // matching a longer name. The result stays empty if the event was never sent,
                // which the tests use as proof that it was dropped.
                if (line.find("#is#event=" + event + "#is#") != std::string::npos || line.ends_with("event=" + event))
                    last = line.substr(line.find("timestamp_client"));
            }
        }
        return last;
    }
    static ZUV& Analytics() { return Service<ZUV>(); }
    FakeWeb& web = Install<Web, FakeWeb>();
    const LogLines log;
};

TEST_F(ZUVTest, SendsEventsInTheServersFormat) {
    Begin();
    // The parameters are set as z, then a, but the expected line is sorted by name. A null
    // parameter set here is sent as an empty value, while a null in the event itself, like
    // "nothing" below, is left out.
    for (const char* parameter : {"z", "a"}) Analytics().SetParameter(parameter, nullptr);
    // The event brings its own session_id, so 9 replaces this 7 but keeps its place among the
    // shared parameters.
    Analytics().SetParameter("session_id", 7);
    Analytics().LogEvent("soup", {{"count", int64_t{1} << 40},
                                  {"nothing", nullptr},
                                  {"session_id", 9},
                                  {"hot", true},
                                  {"empty", ""},
                                  {"price", ZUV::Float(0.1f)},
                                  {"share", 1e15},
                                  {"note", "a#is#b\r\n#os#c#is"}});
    // In the note, "#is#", "\r", "\n" and "#os#" turn into one space each, since they would break
    // the line format. The cut-off "#is" at the end does too, because a following "#" would
    // complete it.
    RunFor(3);
    EXPECT_EQ(Last("soup"),
              "timestamp_client=1700000000#is#a=#is#global_coin=50#is#global_level=1#is#global_lives=5#is#"
              "global_location=L_001BW#is#global_location_state=L_001BW_State_00#is#global_segment_ad=Main#is#global_"
              "win_rate=#is#session_id=9#is#"
              "session_version=1.0.1#is#z=#is#eventType=logEvent#is#event=soup#is#count=1099511627776#is#hot=True#is#"
              "empty=#is#price=0.1#is#share=1000000000000000#is#note=a b   c ");

    const WebRequest& first = web.requests.front();
    EXPECT_EQ(first.address, "http://stats/collect");
    EXPECT_EQ(first.method, "POST");
    EXPECT_THAT(first.headers, testing::Contains(testing::Pair("Content-Type", "application/x-www-form-urlencoded")));
    EXPECT_EQ(first.body.Get().substr(0, first.body.Get().find("batchParams")),
              fmt::format("appName=streetkitchen&user_id={}&platform=Android&version=1.0.1&",
                          Service<ProfileManager>().UserID()));
    const std::string player = LinesOf(first).front();
    EXPECT_THAT(player, testing::MatchesRegex(
                            "session_platform=Android#is#profile_seed=" + Service<ProfileManager>().UserSeed() +
                            "#is#zuv_g_seed=[0-9]+#is#zuv_s_seed=[0-9]+#is#zuv_s_id=1#is#zuv_a_id=1"
                            "#is#eventType=updateUserInfo#is#platform=Android#is#vendor_id=.*#is#install_game_time=0"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(ZUVTest, UnsentEventsAreSentInTheNextSession) {
    web.answer = [](const WebRequest&) { return WebResponse{.status = 503}; };
    Begin();
    Analytics().LogEvent("soup", {});
    RunFor(10);
    const size_t attempts = web.requests.size();
    EXPECT_EQ(attempts, 3u) << "Sending should stop after three failed attempts";
    // Kept to show that the resent batch starts with the same line, so the oldest events go first.
    const std::string first = LinesOf(web.requests.front()).front();
    Current<Application>().Notify(Engine::Notification::Pause);
    Current<Application>().Notify(Engine::Notification::Resume);
    web.answer = [](const WebRequest&) { return WebResponse{.status = 200}; };
    RunFor(3);
    ASSERT_GT(web.requests.size(), attempts);
    EXPECT_EQ(LinesOf(web.requests[attempts]).front(), first);
    EXPECT_NE(Last("soup"), "");
    const size_t all = web.requests.size();
    RunFor(10);
    EXPECT_EQ(web.requests.size(), all) << "Events that the server has received should not be sent again";
}

TEST_F(ZUVTest, DropsOversizedEventsAndEventsWhileSwitchedOff) {
    Begin();
    // Switch() toggles and returns the new state. Events logged while it is off are lost for good,
    // but a parameter set meanwhile is kept and appears in later events.
    EXPECT_FALSE(Analytics().Switch());
    Analytics().LogEvent("secret", {});
    Analytics().SetParameter("mood", "good");
    EXPECT_TRUE(Analytics().Switch());
    Analytics().LogEvent("novel", {{"text", std::string(1 << 20, 'x')}});
    Analytics().LogEvent("soup", {});
    RunFor(3);
    EXPECT_EQ(Last("secret"), "");
    EXPECT_EQ(Last("novel"), "");
    EXPECT_THAT(Last("soup"), testing::HasSubstr("mood=good"));
    EXPECT_THAT(log.errors, ElementsAre(testing::HasSubstr("request is too big")));
}

TEST_F(ZUVTest, ReinitChangesTheUserAndTheSeed) {
    Begin();
    Service<ZUVImpl>().Reinit("anna", "42");
    Analytics().LogEvent("soup", {});
    RunFor(3);
    EXPECT_EQ(Field(web.requests.back(), "user_id"), "anna");
    EXPECT_TRUE(LinesOf(web.requests.back()).back().starts_with("session_platform=Android#is#profile_seed=42#is#"));
}

TEST_F(ZUVTest, CleanupDeletesAllFiles) {
    // Failed requests leave the events in the queue, so there is a queue file to delete.
    web.answer = [](const WebRequest&) { return WebResponse{.status = 503}; };
    Begin();
    RunFor(3);
    const auto files = [] {
        std::string names;
        for (const char* name : {"Sessions.json", "ZUV.json", "Queue.0.txt"}) {
            if (Persistence::Exists(name)) names += std::string(name) + " ";
        }
        return names;
    };
    EXPECT_EQ(files(), "Sessions.json ZUV.json Queue.0.txt ");
    Service<EventDispatcher>().Dispatch(Event(ApplicationEventSignal::CLEANUP));
    // Neither a new event nor quitting may write the files again after the cleanup.
    Analytics().LogEvent("soup", {});
    Current<Application>().Notify(Engine::Notification::Quit);
    EXPECT_EQ(files(), "");
}

TEST_F(ZUVTest, GameStartsEvenIfTheServerNeverAnswers) {
    struct SlowWeb final : Web {
        // Nothing completes the source, so each request stays pending for the whole test.
        Task<WebResponse> Send(WebRequest, CancelToken) override { return answer.GetTask(); }
        TaskSource<WebResponse> answer;
    };
    Install<Web, SlowWeb>();
    Start(3);
    EXPECT_TRUE(CurrentBoard());
}

}  // namespace
