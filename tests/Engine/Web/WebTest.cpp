/*
 * Sends requests with the engine's web client, mostly to a LocalServer that replies with exact
 * bytes, and checks responses, errors, progress and cancellation. Wait() steps the loop of the
 * test until a response is there. The tests of cancellation step it by hand instead, to control
 * what happens before the first step.
 */
#include "Engine/Web/Web.h"

#include "LocalServer.h"
#include "Support.h"

namespace {

/// Runs the loop in real time until the task completes, or for at most five seconds.
WebResponse Wait(const Task<WebResponse>& task) {
    // The short sleep gives the network real time to work between two steps of the loop.
    for (int i = 0; i < 5000 && !task.HasEnded(); ++i) {
        Current<Loop>().Step(0.001f);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return task.Result();
}

TEST(WebTest, SendsAFormAndReadsTheResponseWithItsHeaders) {
    // The value has a space on both sides, which must be removed, and the name is looked up in
    // lower case below. A status of 404 still delivers the body.
    LocalServer server({"HTTP/1.1 404 Not Found\r\nX-Kind: soup \r\nContent-Length: 4\r\n\r\nnope"});
    const WebResponse response = Wait(Current<Web>().Send({.address = server.Address() + "/a",
                                                           .method = "POST",
                                                           .headers = {{"X-Key", "7"}},
                                                           .form = {{"a", "1"}, {"b", "ü &"}}}));
    EXPECT_EQ(response.status, 404);
    EXPECT_FALSE(response.IsSuccess());
    EXPECT_EQ(response.body, "nope");
    EXPECT_EQ(response.headers.at("x-kind"), "soup");
    // The form is encoded as UTF-8 bytes: "ü" becomes %C3%BC, the space %20 and "&" %26, so that
    // it does not separate two fields.
    EXPECT_THAT(server.requests.at(0),
                testing::AllOf(testing::StartsWith("POST /a HTTP/1.1\r\n"), testing::HasSubstr("X-Key: 7\r\n"),
                               testing::EndsWith("a=1&b=%C3%BC%20%26")));
}

TEST(WebTest, FollowsRedirectsAndReportsProgress) {
    // The server closes the connection after each response, so the redirect arrives as a second
    // connection and takes the second response.
    LocalServer server({"HTTP/1.1 302 Found\r\nLocation: /b\r\nX-Old: 1\r\nContent-Length: 0\r\n\r\n",
                        "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nsoup"});
    std::vector<float> progress;
    const WebResponse response = Wait(Current<Web>().Send(
        {.address = server.Address() + "/a", .onProgress = [&](float share) { progress.push_back(share); }}));
    EXPECT_EQ(response.body, "soup");
    // Headers of the redirect must not mix with those of the final response.
    EXPECT_FALSE(response.headers.contains("x-old"));
    // The redirect has no body and must not report any progress of its own.
    EXPECT_THAT(progress, ElementsAre(1));
}

TEST(WebTest, ReportsUnreachableAndForbiddenAddresses) {
    // This expects that nothing listens on port 1, so that the connection fails.
    EXPECT_FALSE(Wait(Current<Web>().Send({.address = "http://127.0.0.1:1/"})).error.empty());
    EXPECT_FALSE(Wait(Current<Web>().Send({.address = "file:///etc/hostname"})).error.empty());
}

TEST(WebTest, RejectsAResponseThatIsTooLarge) {
    // There is no Content-Length, so the client cannot know the size in advance and has to notice
    // the limit while the body arrives.
    LocalServer server({"HTTP/1.1 200 OK\r\n\r\n" + std::string(100'000, 'x')});
    const WebResponse response =
        Wait(Current<Web>().Send({.address = server.Address() + "/a", .maxResponseSize = 50'000}));
    EXPECT_EQ(response.error, "The response is too large");
    EXPECT_LE(response.body.size(), 50'000u);
}

TEST(WebTest, TokenCancelsTheRequest) {
    const CancelSource cancel;
    const Task<WebResponse> task = Current<Web>().Send({.address = "http://127.0.0.1:1/"}, cancel.Token());
    cancel.Cancel();
    // The task ends at once, before the loop takes a step. The step afterwards checks that the
    // loop copes with a request that was cancelled.
    EXPECT_EQ(task.Status(), TaskStatus::Canceled);
    Current<Loop>().Step(0);
}

TEST(WebTest, CancelledRequestReportsNoProgress) {
    // Announces 8 bytes but sends only 4, so there would be progress to report.
    LocalServer server({"HTTP/1.1 200 OK\r\nContent-Length: 8\r\n\r\nsoup"});
    const CancelSource cancel;
    bool hasReported = false;
    Current<Web>()
        .Send({.address = server.Address(), .onProgress = [&](float) { hasReported = true; }}, cancel.Token())
        .Forget();
    std::this_thread::sleep_for(std::chrono::milliseconds(50));  // half of the response has arrived
    // The loop has not run since the data arrived. The first step after cancelling must drop the
    // report.
    cancel.Cancel();
    Current<Loop>().Step(0);
    EXPECT_FALSE(hasReported);
}

TEST(WebTest, FailingProgressCallbackDoesNotAffectTheResponse) {
    const LogLines log;
    LocalServer server({"HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nsoup"});
    const WebResponse response = Wait(Current<Web>().Send(
        {.address = server.Address(), .onProgress = [](float) { throw std::runtime_error("Simulated failure"); }}));
    EXPECT_EQ(response.body, "soup");
    // The exception is logged once and goes no further, so the body above is complete.
    EXPECT_THAT(log.errors, ElementsAre("Simulated failure"));
}

}  // namespace
