/*
 * Talks to the snapshot server over HTTP and hands a chosen profile to the game. List, Upload,
 * Delete and Download differ in method, path and body, and share Send, which throws if the
 * response is no success. Buttons run such tasks through Try, which turns the exception into a log
 * line and a message for the tester. Restore sends no request itself; it ends the game if the
 * profile was replaced.
 */
#include "Core/Services/Snapshots/SnapshotServer.h"

#include <fmt/format.h>

#include "Core/Basics/CheatList.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Services/Web/Request.h"
#include "Engine/Application.h"
#include "Engine/Basics/Base64.h"

namespace Core {

DESCRIBE(Snapshot) {
    is.Stored<&Snapshot::Id>("id");
    is.Stored<&Snapshot::Name>("name");
    is.Stored<&Snapshot::Version>("version");
    is.Stored<&Snapshot::Environment>("environment");
    is.Stored<&Snapshot::Tags>("tags");
    is.Stored<&Snapshot::Data>("data");
    is.Stored<&Snapshot::Date>("date");
}
DESCRIBE(SnapshotServer) {
    is.Injected<&SnapshotServer::_dispatcher, &SnapshotServer::_servers, &SnapshotServer::_profiles>();
}

namespace {

/// Returns the connection error, or the status with the server's own message, if it sent one.
std::string DescribeFailure(const WebResponse& response) {
    if (!response.error.empty()) return response.error;
    std::string reason;
    try {
        // A body that is not JSON, or has no text under "error", is shown whole. With status 404
        // and the body {"error": "no such ID"}, the result is "404 no such ID".
        reason = Json::Parse(response.body).at("error").get<std::string>();
    } catch (const std::exception&) { reason = response.body; }
    return fmt::format("{} {}", response.status, reason);
}

}  // namespace

Task<std::string> SnapshotServer::Send(std::string method, std::string path, std::string data) const {
    const std::string address = Address() + "/api/v2/prefabs" + path;
    Request request(address);
    request.Method(method);
    if (!data.empty()) request.ContentType("application/json").Data(std::move(data));
    const WebResponse response = co_await request.Execute();
    // Logged before the check, so that failed requests appear too.
    Log::Info("[Snapshots] Snapshot request: {}", address);
    if (!response.IsSuccess()) throw std::runtime_error(DescribeFailure(response));
    co_return response.body;
}

Task<std::vector<Snapshot>> SnapshotServer::List() const {
    co_return Json::Deserialize<std::vector<Snapshot>>(co_await Send("GET", ""));
}

Task<> SnapshotServer::Upload(Snapshot snapshot) const {
    const JsonTree body{{"name", snapshot.Name},
                        {"version", snapshot.Version},
                        {"environment", snapshot.Environment},
                        {"data", EncodeBase64(snapshot.Data)},
                        {"tags", snapshot.Tags}};
    // An empty ID posts to the collection itself, and the ID "42" posts to "/api/v2/prefabs/42".
    co_await Send("POST", snapshot.Id.empty() ? "" : "/" + snapshot.Id, Json::ToText(body));
}

Task<> SnapshotServer::Delete(std::string id) const { co_await Send("DELETE", "/" + id); }

// Returns the task of Send directly. Send takes its strings by value, so they outlive this call.
Task<std::string> SnapshotServer::Download(std::string id) const { return Send("GET", "/" + id + "/data"); }

Task<> SnapshotServer::Restore(JsonTree profile) const {
    // Asked before the profile is touched, so that a refusal changes nothing.
    if (!co_await Current<Application>().MayLeave()) co_return;
    if (co_await _profiles->Replace(std::move(profile))) Current<Application>().Quit();
}

Task<> SnapshotServer::Try(Task<> work, std::string failure) const {
    try {
        co_await work;
    } catch (const std::exception& error) {
        // For example, "Failed to load: 404 no such ID".
        const std::string text = fmt::format("{}: {}", failure, error.what());
        Log::Error("[Snapshots] {}", text);
        _dispatcher->Dispatch(CheatEvent(CheatEvent::SHOW_INFO, text));
    }
}

}  // namespace Core
