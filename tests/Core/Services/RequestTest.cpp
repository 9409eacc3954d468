/*
 * Checks what a Request hands to the Web service and how it reacts to the answer: mirrors,
 * retries, the place of parameters, the queue and the signature. Each test installs a FakeWeb that
 * records requests and answers as told, and then compares the recorded addresses and contents.
 * Mirrors are registered per domain, outside any single request, so they affect requests made
 * later. The last test loads them from a server file and also checks which environment supplies
 * the addresses.
 */
#include "Core/Basics/Hash.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Services/Web/Request.h"
#include "Core/Services/Web/ServerConfig.h"
#include "Engine/Device/Device.h"
#include "Fakes.h"

using namespace Core;

namespace {

std::vector<std::string> AddressesOf(const FakeWeb& web) {
    std::vector<std::string> addresses;
    for (const WebRequest& request : web.requests) addresses.push_back(request.address);
    return addresses;
}

TEST(RequestTest, EachFailureSwitchesToTheNextMirror) {
    FakeWeb& web = Install<Web, FakeWeb>();
    web.answer = [](const WebRequest&) { return WebResponse{.status = 503}; };
    Request::Setup("game.test", {"a.test", "b.test", "c.test", "d.test"});
    // An empty list for a known domain must not remove its mirrors, as the requests below still go
    // to them.
    Request::Setup("game.test", {});
    EXPECT_EQ(Request("https://game.test:8080/x?y=1").Execute().Result().status, 503);
    EXPECT_EQ(Request("https://game.test:8080/x?y=1").Reattempts(1).Execute().Result().status, 503);

    const std::vector<std::string> sent = AddressesOf(web);
    ASSERT_EQ(sent.size(), 4u);
    const auto first = static_cast<size_t>(sent[0][8] - 'a');
    for (size_t i = 0; i < sent.size(); ++i) {
        // If the first was c, then first is 2 and the order is c, d, a, b, since (2 + 2) % 4 is 0.
        // The second request goes on where the first stopped, and port, path and query are kept.
        EXPECT_EQ(sent[i], "https://" + std::string(1, static_cast<char>('a' + (first + i) % 4)) + ".test:8080/x?y=1");
    }
}

TEST(RequestTest, RetriesUntilItGetsAResponseEvenWithoutMirrors) {
    FakeWeb& web = Install<Web, FakeWeb>();
    web.answer = [&](const WebRequest&) {
        // The fake records a request before asking for the answer, so the first call sees a size
        // of 1 and fails, and the second sees 2 and succeeds.
        return web.requests.size() < 2 ? WebResponse{.error = "no route"} : WebResponse{.status = 200, .body = "soup"};
    };
    EXPECT_EQ(Request("http://other.test/").Execute().Result().body, "soup");
    EXPECT_THAT(AddressesOf(web), ElementsAre("http://other.test/", "http://other.test/"));
}

TEST(RequestTest, MethodDecidesWhereParametersAreSent) {
    // Parameters go into the address, except for a POST without data, which sends them as a form
    // and without the content type. For PUT neither parameters nor data are sent. The expected
    // order is a before b although b is added first.
    const struct {
        const char* method;
        const char* data;
        const char* address;
        const char* body;
        const char* form;
        const char* type;
    } cases[] = {
        {"GET", "", "http://a.test/?x=0&a=1&b=2", "", "", "application/json"},
        {"POST", "", "http://a.test/?x=0", "", "a=1&b=2", ""},
        {"POST", "{}", "http://a.test/?x=0&a=1&b=2", "{}", "", "application/json"},
        {"DELETE", "{}", "http://a.test/?x=0&a=1&b=2", "{}", "", "application/json"},
        {"PUT", "{}", "http://a.test/?x=0", "", "", ""},
    };
    for (const auto& expected : cases) {
        // A new fake for each case starts with no requests, so at(0) below belongs to this case.
        FakeWeb& web = Install<Web, FakeWeb>();
        Request request("http://a.test/?x=0");
        request.Method(expected.method)
            .ContentType("application/json")
            .Parameter("b", "2")
            .Parameter("a", "1")
            .Data(expected.data);
        request.Execute().Forget();
        const WebRequest& sent = web.requests.at(0);
        EXPECT_EQ(sent.address, expected.address) << expected.method;
        EXPECT_EQ(sent.body.Get(), expected.body) << expected.method;
        EXPECT_EQ(EncodeForm(sent.form), expected.form) << expected.method;
        EXPECT_EQ(sent.headers.empty() ? "" : sent.headers[0].second, expected.type) << expected.method;
    }
}

TEST(RequestTest, QueueLimitsParallelRequestsAndSkipsCancelledOnes) {
    FakeWeb& web = Install<Web, FakeWeb>();
    const TaskSource<> answer;
    const CancelSource cancel;
    // Answers are held back until this task completes, which keeps the sent requests running while
    // the queue is examined.
    web.pause = answer.GetTask();
    const Request request("http://a.test/");
    std::vector<Task<WebResponse>> sent;
    for (int i = 0; i < 3; ++i) sent.push_back(request.Execute(true));
    const auto unwanted = request.Execute(true, cancel.Token());
    for (int i = 0; i < 2; ++i) sent.push_back(request.Execute(true));
    // Three of the six queued requests run; the unwanted one and the two after it wait.
    EXPECT_EQ(web.requests.size(), 3u);
    // Without the queue flag a request doesn't wait for a free place, so it is sent as the fourth.
    request.Execute().Forget();
    EXPECT_EQ(web.requests.size(), 4u);
    cancel.Cancel();
    EXPECT_EQ(unwanted.Status(), TaskStatus::Canceled);
    answer.TrySet();
    // Finishing the first ones starts the two that waited: 4 + 2 is 6. The cancelled request is
    // never sent.
    EXPECT_EQ(web.requests.size(), 6u);
    for (const auto& task : sent) EXPECT_TRUE(task.HasSucceeded());
}

TEST(RequestTest, SignatureIsADigitAndPartOfTheHash) {
    EXPECT_EQ(Hash::Compute(""), "d41d8cd98f00b204e9800998ecf8427e");
    // These 80 characters exceed one 64-byte block of MD5, so the hash has to carry its state from
    // one block to the next.
    EXPECT_EQ(Hash::Compute("12345678901234567890123456789012345678901234567890123456789012345678901234567890"),
              "57edf4a22be3c955ac49da2e2107b67a");
    FakeWeb& web = Install<Web, FakeWeb>();
    Request("http://a.test/").Parameter("b", "2").Parameter("a", "1").Sign().Execute().Forget();
    // The signature is the last parameter, so everything after the 3 characters of "&s=" belongs
    // to it.
    const std::string address = web.requests.at(0).address, sign = address.substr(address.find("&s=") + 3);
    ASSERT_EQ(sign.size(), 5u);
    // The first character is a digit that is hashed together with the values in order of their
    // names, 1 for a and 2 for b. With the digit 7, the other four characters must occur in the
    // hash of "712".
    EXPECT_NE(Hash::Compute(sign.substr(0, 1) + "12").find(sign.substr(1)), std::string::npos);
}

TEST(ServerConfigTest, PreferenceSelectsTheServerEnvironment) {
    const auto folder = Current<DataFolder>().Path() / "assets";
    std::filesystem::create_directories(folder / "settings");
    WriteFileSafely(
        folder / "settings/servers.json",
        R"({"Servers": [{"Server": "Bank", "Production": "https://bank.test", "Staging": "https://try.test"}],
        "Domains": [{"Domain": "bank.test", "Mirrors": ["mirror.test"]}, {"Domain": "try.test", "Mirrors": []}]})");
    Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
    // Each call builds a new container, as another start of the game would.
    const auto start = [] {
        const auto container = Container::Create();
        container->BindInstance(Current<Assets>().Load<ServerConfig>("settings/servers"));
        container->Build();
        return container;
    };
    const auto container = start();
    ServerConfig& config = container->Resolve<ServerConfig>();
    EXPECT_EQ(config.Get("Bank"), "https://bank.test");
    // Names are case-sensitive, and an unknown one gives an empty address.
    EXPECT_EQ(config.Get("bank"), "");
    config.Set(Environment::Staging);
    EXPECT_EQ(start()->Resolve<ServerConfig>().Get("Bank"), "https://try.test");
    config.Unset();
    EXPECT_EQ(config.Get("Bank"), "https://bank.test");
    // No environment has this name, so the preference is ignored and Production is used.
    Current<Preferences>().Set(ServerConfig::KEY, "Moon");
    EXPECT_EQ(start()->Resolve<ServerConfig>().Get("Bank"), "https://bank.test");

    FakeWeb& web = Install<Web, FakeWeb>();
    Request("https://bank.test/a").Execute().Forget();
    Request("https://try.test/a").Execute().Forget();
    // bank.test is replaced by its mirror, while the empty list of try.test leaves the address as
    // it is.
    EXPECT_THAT(AddressesOf(web), ElementsAre("https://mirror.test/a", "https://try.test/a"));
}

}  // namespace
