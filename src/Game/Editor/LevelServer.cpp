/*
 * Talks to the level server over HTTP and keeps a sorted copy of its list of groups and levels in
 * `_metadata`. Each operation on a level or group first awaits `Refresh`, then decides from the
 * new list whether the group exists, so a stale list can't misdirect it. Requests are built by
 * `To` and run by `Send`, which logs the outcome and turns a failed response into an exception.
 * The synchronous getters read the copy, so they return nothing until a first `Refresh` has
 * succeeded.
 */
#include "Game/Editor/LevelServer.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <tuple>

#include "Core/Basics/Json/Json.h"
#include "Engine/Basics/Strings.h"

namespace Game {

DESCRIBE(LevelMetadata) {
    is.Stored<&LevelMetadata::LevelID>("levelID");
    is.Stored<&LevelMetadata::CurrentVersion>("currentVersion");
    is.Stored<&LevelMetadata::PublishVersion>("publishVersion");
}
DESCRIBE(GroupMetadata) {
    is.Stored<&GroupMetadata::GroupID>("groupID");
    is.Stored<&GroupMetadata::Levels>("levels");
}
DESCRIBE(Metadata) { is.Stored<&Metadata::Data>("data"); }
DESCRIBE(LevelServer) {
    is.A<ILevelsLoader>();
    is.A<ILevelsSaver>();
    is.Injected<&LevelServer::_servers>();
}

// ---- The list of levels --------------------------------------------------------------------------------------------

std::string LevelMetadata::BuildMeta() const {
    return fmt::format("{}{}", CurrentVersion > PublishVersion ? "*" : "", CurrentVersion);
}

std::string GroupMetadata::BuildMeta() const {
    return fmt::format("[{}/{}]", std::ranges::count_if(Levels, &LevelMetadata::Published), Levels.size());
}

// The result points into `Data`, so it is valid only until the list is sorted or replaced. Don't
// keep it across a `co_await` of `Refresh`.
const GroupMetadata* Metadata::GetGroup(const std::string& groupId) const {
    const auto group = std::ranges::find(Data, groupId, &GroupMetadata::GroupID);
    return group == Data.end() ? nullptr : &*group;
}

const LevelMetadata* Metadata::GetLevel(const std::string& groupId, const std::string& levelId) const {
    const GroupMetadata* group = GetGroup(groupId);
    if (!group) return nullptr;
    const auto level = std::ranges::find(group->Levels, levelId, &LevelMetadata::LevelID);
    return level == group->Levels.end() ? nullptr : &*level;
}

void Metadata::Sort() {
    const auto keyOf = [](const std::string& id) {
        // The key is the text before the first underscore, then the number between it and the next
        // underscore or the end. "level_10" gives ("level", true, 10, "level_10") and so follows
        // "level_2", whose number is 2. If other characters follow the digits, as in "level_2b",
        // `hasNumber` is false and the name sorts before the numbered ones with the same prefix.
        // The whole id comes last to break ties, such as between "level_2_a" and "level_2_b".
        const size_t separator = id.find('_');
        int number = 0;
        const char* end = id.data() + std::min(id.find('_', separator + 1), id.size());
        const bool hasNumber =
            separator != std::string::npos && std::from_chars(&id[separator + 1], end, number).ptr == end;
        return std::tuple(id.substr(0, separator), hasNumber, number, id);
    };
    std::ranges::sort(Data, {}, [&](const GroupMetadata& group) { return keyOf(group.GroupID); });
    for (GroupMetadata& group : Data)
        std::ranges::sort(group.Levels, {}, [&](const LevelMetadata& level) { return keyOf(level.LevelID); });
}

std::vector<std::string> LevelServer::GroupsIds() const {
    std::vector<std::string> ids;
    for (const GroupMetadata& group : _metadata.Data) ids.push_back(group.GroupID);
    return ids;
}

// An unknown group gives an empty list, not an error.
std::vector<std::string> LevelServer::GetLevelsIds(const std::string& groupId) const {
    std::vector<std::string> ids;
    if (const GroupMetadata* group = _metadata.GetGroup(groupId)) {
        for (const LevelMetadata& level : group->Levels) ids.push_back(level.LevelID);
    }
    return ids;
}

// ---- Requests ------------------------------------------------------------------------------------------------------

namespace {

constexpr const char* FormatVersion = "1";

Request::Map ParametersOf(const std::string& groupId, const std::string& levelId) {
    return {{"group", groupId}, {"level", levelId}, {"version", FormatVersion}};
}

std::string ActionOn(const char* action, const std::string& groupId, const std::string& levelId) {
    return fmt::format("{} Level {}:{}[{}]", action, groupId, levelId, FormatVersion);
}

/// Returns the server's error message, which is in a JSON object and may follow other text. If there is none, returns
/// the whole text.
std::string ParseError(const std::string& info) {
    // For `500 {"error":"Level is locked"}` the object starts at index 4 and the result is "Level
    // is locked". Text that can't be parsed, or has no such string, ends up in the catch block and
    // is returned whole.
    const size_t begin = info.find('{');
    if (begin == std::string::npos) return info;
    try {
        const auto error = Json::Parse(std::string_view(info).substr(begin)).at("error").get<std::string>();
        if (!IsBlank(error)) return error;
    } catch (const std::exception&) {}
    return info;
}

}  // namespace

// Throws before anything is sent if the address is not configured. An empty `path` addresses the
// list itself.
Request LevelServer::To(const std::string& path) const {
    const std::string address = _servers->Get("LevelDesignServerURL");
    if (address.empty()) throw std::runtime_error("LevelDesignServerURL is not set");
    return Request(address + "/level/api/v1/toolkit" + path);
}

/// Sends a request, and returns the body of the response. Logs `startMessage`, or the action if it is empty, and later
/// whether the action was successful.
Task<std::string> LevelServer::Send(Request request, std::string action, std::string startMessage) {
    if (startMessage.empty())
        Log::Info("[LevelsProvider] {}", action);
    else
        Log::Info("{}", startMessage);
    // The coroutine's parameters are taken by value because it is suspended here, and references
    // to the caller's temporaries might not outlive that.
    const WebResponse response = co_await request.Execute();
    if (!response.IsSuccess()) {
        const std::string& error = response.error;
        // Without a transport error, the status and body describe the failure. The log gets this
        // full text, while the exception carries just the message found by `ParseError`.
        const std::string info = error.empty() ? fmt::format("{} {}", response.status, response.body) : error;
        Log::Error("[LevelsProvider] {} - Failure: {}", action, info);
        throw std::runtime_error(ParseError(info));
    }
    Log::Info("[LevelsProvider] {} - Success", action);
    co_return response.body;
}

Task<> LevelServer::Refresh() {
    auto metadata = Json::Deserialize<Metadata>(co_await Send(To(""), "Load Metadata"));
    // Sorting happens on a local copy that replaces `_metadata` last, so a failed request or
    // unreadable answer leaves the previous list in place.
    metadata.Sort();
    _metadata = std::move(metadata);
}

Task<SharedBoard> LevelServer::LoadLevel(std::string groupId, std::string levelId) {
    co_await Refresh();
    if (!ContainsGroup(groupId)) co_return nullptr;
    const std::string action = ActionOn("Load", groupId, levelId);
    const std::string answer =
        co_await Send(To("/level").Parameters(ParametersOf(groupId, levelId)), action, "[LevelServer] " + action);
    const JsonTree data = Json::Parse(answer).at("data");
    if (data.is_null()) co_return nullptr;
    // The board may arrive as a string that contains JSON or as a JSON object.
    // `BoardConfig::Parse` takes text, so an object is written back to text first.
    const std::string text = data.is_string() ? data.get<std::string>() : Json::ToText(data);
    co_return std::make_shared<BoardConfig>(BoardConfig::Parse(text));
}

/// The board counts as saved once the server has accepted it, even if refreshing the list fails afterwards.
Task<bool> LevelServer::SaveLevel(std::string groupId, std::string levelId, BoardConfig level) {
    co_await Refresh();
    if (!ContainsGroup(groupId)) co_return false;
    // The server has separate paths for new and existing levels, so this choice needs the list
    // that was refreshed above.
    const char* method = _metadata.GetLevel(groupId, levelId) ? "save" : "create";
    // Drops the opening brace so that `$type` can be put in front of the board's own members. A
    // text of `{"a":1}` becomes `"a":1}`, whose last brace then closes the `data` object in the
    // request.
    const std::string members = level.ToText().substr(1);
    co_await Send(To(fmt::format("/level/{}", method))
                      .Method("POST")
                      .Parameters(ParametersOf(groupId, levelId))
                      .ContentType("application/json")
                      .Data(R"({"data":{"$type":"Game.Core.Configs.BoardConfig, Game",)" + members + R"(,"meta":{}})"),
                  ActionOn(method, groupId, levelId));
    try {
        co_await Refresh();
    } catch (const std::runtime_error&) {}
    co_return true;
}

// Returns false without a request if the server doesn't have the group. The list is not refreshed
// after the deletion, so the getters still name the level until the next `Refresh`.
Task<bool> LevelServer::DeleteLevel(std::string groupId, std::string levelId) {
    co_await Refresh();
    if (!ContainsGroup(groupId)) co_return false;
    co_await Send(To("/level/delete").Method("POST").Parameters(ParametersOf(groupId, levelId)),
                  ActionOn("Delete", groupId, levelId));
    co_return true;
}

// Does nothing if the group exists. The final `Refresh` makes `ContainsGroup` true for the new
// group, and unlike in `SaveLevel`, its errors reach the caller.
Task<> LevelServer::CreateGroup(std::string groupId) {
    co_await Refresh();
    if (ContainsGroup(groupId)) co_return;
    co_await Send(To("/group/create").Method("POST").Parameters({{"group", groupId}}), "create Group " + groupId,
                  "[ServerGroupSaver] create GroupID " + groupId);
    co_await Refresh();
}

}  // namespace Game
