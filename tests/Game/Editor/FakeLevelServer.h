/*
 * Stands in for the level server by answering web requests from a map in memory, which tests can
 * fill and inspect directly. Answer splits a request into an action and its parameters, and Do
 * applies that action to the groups. The list of levels is built from the same map on each
 * request, so changes show up at the next refresh.
 */
#pragma once

#include <map>
#include <string>

#include "Core/Basics/Json/Json.h"
#include "Core/Services/Web/ServerConfig.h"
#include "Fakes.h"
#include "Game/Game.h"

namespace Game {

/// A fake of the designers' server that keeps the levels in memory.
class FakeLevelServer {
public:
    using Parameters = std::map<std::string, std::string>;
    static constexpr const char* Address = "http://server.test";

    // Maps a group to its levels, and a level to the JSON of its board, without the "data" object
    // that wraps it in requests and answers.
    std::map<std::string, std::map<std::string, JsonTree>> groups;
    bool isDown = false;
    std::vector<std::string> log;  ///< the requests, except those for the list of levels

    explicit FakeLevelServer(ServerConfig& servers) {
        servers.Replace("LevelDesignServerURL", Address);
        // The member `web` is initialised before this body runs, so it can be used here. The
        // lambda keeps `this`, so the server must stay at the same place in memory while requests
        // can arrive.
        web.answer = [this](const WebRequest& request) { return Answer(request); };
    }

    FakeWeb& web = Install<Web, FakeWeb>();

private:
    WebResponse Answer(const WebRequest& request) {
        if (isDown) return {.error = "Could not connect"};
        // Without a '?' this is npos: the path is then the whole address, and the loop over the
        // parameters doesn't run.
        const size_t end = request.address.find('?');
        const std::string path = request.address.substr(0, end).substr(std::string(Address).size());
        constexpr std::string_view Root = "/level/api/v1/toolkit";
        if (!path.starts_with(Root)) return {.status = 404};
        if (path == Root) return {.status = 200, .body = List()};
        Parameters values(request.form.begin(), request.form.end());
        // `at` stands on the '?' or '&' before a name. In "?group=main&level=l1" the first round
        // has sign = 6 and next = 11, which gives "group" and "main". In the last round next is
        // npos, so the value runs to the end and the loop stops. Values replace form fields of the
        // same name.
        for (size_t at = end; at < request.address.size();) {
            const size_t sign = request.address.find('=', at), next = request.address.find('&', at + 1);
            values[request.address.substr(at + 1, sign - at - 1)] = request.address.substr(sign + 1, next - sign - 1);
            at = next;
        }
        const std::string action = request.method + " " + path.substr(Root.size());
        // Looking up a missing parameter adds it as empty text, so the log line then has a gap in
        // its place.
        log.push_back(action + " " + values["group"] + " " + values["level"] + " " + values["version"]);
        return Do(action, values, request.body);
    }

    WebResponse Do(const std::string& action, Parameters& values, const std::string& body) {
        // A group that exists already keeps its levels.
        if (action == "POST /group/create") return groups[values["group"]], WebResponse{.status = 200};
        auto& group = groups.at(values["group"]);
        const bool exists = group.contains(values["level"]), creates = action == "POST /level/create";
        // Creating needs a new name and other actions need an existing one, so the request is
        // refused when both flags are equal.
        if (exists == creates) return {.status = 400, .body = R"({"error":"The level is unknown, or exists already"})"};
        if (action == "GET /level") return {.status = 200, .body = JsonTree{{"data", group[values["level"]]}}.dump()};
        if (action == "POST /level/delete")
            group.erase(values["level"]);
        else
            group[values["level"]] = Json::Parse(body).at("data");
        return {.status = 200};
    }

    std::string List() const {
        JsonTree data = JsonTree::array();
        for (const auto& [id, levels] : groups) {
            JsonTree list = JsonTree::array();
            for (const auto& [level, board] : levels) {
                list.push_back({{"groupID", id},
                                {"levelID", level},
                                {"versions", {1}},
                                {"currentVersion", 1},
                                {"publishVersion", 1}});
            }
            data.push_back({{"groupID", id}, {"levels", std::move(list)}});
        }
        return JsonTree{{"data", std::move(data)}}.dump();
    }
};

}  // namespace Game
