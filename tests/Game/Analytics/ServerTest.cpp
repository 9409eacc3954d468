/*
 * Drives a real server process over HTTP, both from the running game and through direct requests.
 * Ask builds one request, steps the game loop until the answer is there and returns it. The tests
 * check the printed events, the stored level files, the status codes for malformed or repeated
 * requests, and that failures go to standard error. Each test starts its own ServerProcess on a
 * folder below the data folder.
 */
#include <netinet/in.h>
#include <sys/socket.h>

#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Core/Services/Web/Request.h"
#include "Engine/Application.h"
#include "Game/GameFixture.h"
#include "ServerProcess.h"

namespace {

using AnalyticsServerTest = GameFixture;

/// Uses a real server process, so the frames take real time.
TEST_F(AnalyticsServerTest, ServerShowsTheEventsOfTheRunningGame) {
    ServerProcess server(Current<DataFolder>().Path() / "server");
    server.PressEnter();
    Persistence::Save("Args.txt", "ZUVServerURL=" + server.Address);
    Launch().Forget();
    const auto play = [&](const std::string& awaited) {
        std::string line;
        Current<Application>().Notify(Engine::Notification::Pause);
        Current<Application>().Notify(Engine::Notification::Resume);
        for (int frame = 0; frame < 600; ++frame) {
            Current<Loop>().Step(1.0f / 60);
            usleep(1000);
        }
        // Lines before the match are thrown away, so the events must be awaited in the order in
        // which the server prints them.
        do line = server.ReadLine();
        while (!line.empty() && !line.starts_with(awaited));
        return line;
    };
    EXPECT_THAT(play("(refused)"), testing::StartsWith("(refused) /"));
    server.PressEnter();
    EXPECT_THAT(play("session_start"), testing::HasSubstr("  session_id="));
    EXPECT_THAT(play("level_start"), testing::HasSubstr("  level_number=1  attempt=1  difficulty=Normal"));
}

// The kind of request follows from the arguments. With data it posts JSON and puts the query into
// the URL; with a query alone it posts two parameters, the query as the group and 1-1 as the
// level; with neither it sends a plain request.
WebResponse Ask(const ServerProcess& server, const std::string& path, const std::string& query,
                const std::string& data) {
    Request request(server.Address + "/level/api/v1/toolkit" + path + (data.empty() ? "" : "?" + query));
    request.Reattempts(1);
    if (!data.empty()) request.Method("POST").ContentType("application/json").Data(data);
    if (data.empty() && !query.empty()) request.Method("POST").Parameter("group", query).Parameter("level", "1-1");
    const Task<WebResponse> answer = request.Execute();
    for (int i = 0; i < 5000 && !answer.HasEnded(); ++i) {
        Current<Loop>().Step(1.0f / 60);
        usleep(1000);
    }
    return answer.Result();
}

/// Levels are stored in the same format as the game's own, and no name can lead out of their folder.
TEST(ServerTest, StoresLevelsAsFiles) {
    const LogLines log;
    const std::filesystem::path folder = Current<DataFolder>().Path() / "server";
    ServerProcess server(folder);
    const auto ask = [&](const std::string& path, const std::string& query, const std::string& data = "") {
        return Ask(server, path, query, data);
    };
    const std::string board = R"({"groupID": "main", "levelID": "1-1", "Weight": 0.54, "Height": 1.0})";
    const std::string body = R"({"data": )" + board + R"(, "meta": {}})";
    EXPECT_EQ(Json::Parse(ask("", "").body)["data"][0]["groupID"], "main") << "A new folder should have the group main";
    EXPECT_EQ(ask("/group/create", "summer").status, 200);
    EXPECT_EQ(ask("/group/create", "summer").status, 409);
    EXPECT_EQ(ask("/level/create", "group=main&level=1-1", body).status, 200);
    EXPECT_EQ(ask("/level/create", "group=main&level=1-1", body).status, 409);
    // Only the value under data ends up in the file, without the wrapper and its meta.
    EXPECT_EQ(Json::Parse(ReadFile(folder / "levels/main/1-1.level").value()), Json::Parse(board));
    EXPECT_EQ(ask("/level/save", "group=main&level=1-1", "{").status, 400);
    // With the six characters of .level the file name has 256, one more than common file systems
    // allow.
    const std::string tooLong(250, 'x');
    for (const std::string name : {"..%2Fx", "..", ".git", "a%5Cb", "a%00b", "%0A", "", tooLong.c_str()}) {
        const WebResponse answer = ask("/level/save", "group=main&level=" + name, body);
        EXPECT_EQ(answer.status, 400) << name;
        EXPECT_TRUE(Json::Parse(answer.body).contains("error"));
    }
    EXPECT_EQ(Json::Parse(ask("", "").body)["data"][0]["levels"].size(), 1u);
    // The conflict marker on the second line makes the file invalid, and the answer has to name
    // that line.
    WriteFileSafely(folder / "levels/main/torn.level", "{\n<<<<<<< mine\n}");
    EXPECT_THAT(ask("/level?group=main&level=torn", "").body, testing::HasSubstr("line 2"));
    EXPECT_EQ(ask("/level/delete", "main").status, 200);
    EXPECT_EQ(ask("/level/delete", "main").status, 404);
    EXPECT_EQ(server.CloseInput(), 0);
}

/// The program that has started the server may read nothing but the address from its standard output.
TEST(ServerTest, WritesFailuresToStandardError) {
    const LogLines log;
    const std::filesystem::path folder = Current<DataFolder>().Path() / "server";
    // A folder that is not empty stands where the level file belongs, so the server cannot write
    // it.
    std::filesystem::create_directories(folder / "levels/main/1-1.level/full");
    // The capture redirects the descriptor itself, so it must begin before the server starts and
    // inherits it.
    testing::internal::CaptureStderr();
    ServerProcess server(folder);
    EXPECT_EQ(Ask(server, "/level/save", "group=main&level=1-1", R"({"data": {}})").status, 500);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("1-1.level"));
}

TEST(ServerTest, SurvivesHugeRequestsAndSilentConnections) {
    const LogLines log;
    ServerProcess server(Current<DataFolder>().Path() / "server");
    Ask(server, "", "", "");
    const std::string level = "group=main&level=1-1";
    EXPECT_EQ(Ask(server, "/level/save", level, R"({"data": )" + std::string(200'000, '[')).status, 400);
    EXPECT_EQ(Ask(server, "/level/save", level, std::string(20 << 20, ' ')).status, 413);
    std::vector<int> silent;
    for (int i = 0; i < 20; ++i) {
        // The port is taken to begin after 17 characters: seven of the scheme, nine of the host
        // and a colon.
        sockaddr_in address{.sin_family = AF_INET,
                            .sin_port = htons(static_cast<uint16_t>(std::stoi(server.Address.substr(17)))),
                            .sin_addr = {htonl(INADDR_LOOPBACK)},
                            .sin_zero = {}};
        silent.push_back(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
        ASSERT_EQ(connect(silent.back(), reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    }
    // The 20 connections stay open and send nothing. If each one held up the server, this request
    // would not be answered within three seconds.
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(Ask(server, "", "", "").status, 200);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
    for (const int connection : silent) close(connection);
}

}  // namespace
