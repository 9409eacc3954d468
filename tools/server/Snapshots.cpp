#include <fmt/format.h>

#include <algorithm>
#include <ctime>
#include <iostream>
#include <random>

#include "Engine/Basics/Base64.h"
#include "Engine/Device/Files.h"
#include "Server.h"

namespace Server {

using Engine::JsonTree;

namespace {

/// Converts an upload to the format of the file, which contains the profile as JSON, so that people can read and
/// compare it.
JsonTree ReadUpload(const std::string& body) {
    const JsonTree upload = ReadJson(body);
    JsonTree snapshot = JsonTree::object();
    for (const char* key : {"name", "version", "environment", "data"}) {
        if (!upload.is_object() || !upload.contains(key) || !upload[key].is_string())
            throw Refusal(400, fmt::format("The snapshot lacks the text \"{}\"", key));
        if (key != std::string_view("data")) snapshot[key] = upload[key];
    }
    snapshot["tags"] = upload.value("tags", JsonTree::array());
    snapshot["date"] = FormatTime(std::time(nullptr));
    const auto text = Engine::DecodeBase64(upload["data"].get<std::string>());
    const JsonTree profile = ReadJson(text.value_or(""));
    if (!profile.is_object()) throw Refusal(400, "The \"data\" of the snapshot is not a profile");
    snapshot["data"] = profile;
    return snapshot;
}

}  // namespace

std::optional<JsonTree> Snapshots::Answer(const Request& request) const {
    constexpr std::string_view Root = "/api/v2/prefabs", Data = "/data";
    if (!request.path.starts_with(Root)) return {};
    std::string id = request.path.substr(Root.size());
    if (id.empty() && request.method == "GET") return List();
    if (id.empty() && request.method == "POST") {
        const JsonTree snapshot = ReadUpload(request.body);
        id = NewId();
        WriteJson(FileOf(id), snapshot);
        return JsonTree{{"id", id}};
    }
    id.erase(0, 1);
    if (request.method == "GET" && id.ends_with(Data)) {
        id.resize(id.size() - Data.size());
        return ReadJson(Engine::ReadFile(FindFile(id)).value()).at("data");
    }
    const std::filesystem::path file = FindFile(id);
    if (request.method == "POST") {
        WriteJson(file, ReadUpload(request.body));
    } else if (request.method == "DELETE") {
        std::filesystem::remove(file);
    } else {
        throw Refusal(404, "The server has no answer to " + request.method + ' ' + request.path);
    }
    return JsonTree::object();
}

/// Lists all snapshots, the oldest first. Files that cannot be read, for example after a bad merge, are reported and
/// left out.
JsonTree Snapshots::List() const {
    std::vector<JsonTree> snapshots;
    for (const std::string& id : ListNames(_folder, ".json")) {
        try {
            JsonTree snapshot{{"id", id}};
            snapshot.update(Engine::ParseJson(Engine::ReadFile(FileOf(id)).value()));
            snapshot["data"] = Engine::FormatJson(snapshot.at("data"));
            snapshot.at("date").get_ref<const std::string&>();
            snapshots.push_back(std::move(snapshot));
        } catch (const std::exception& error) {
            std::cout << "(damaged) " << FileOf(id).string() << ": " << error.what() << std::endl;
        }
    }
    std::ranges::stable_sort(snapshots, {},
                             [](const JsonTree& snapshot) { return snapshot["date"].get<std::string>(); });
    return snapshots;
}

/// Returns a random identifier, so that the folders of several people can be merged later.
std::string Snapshots::NewId() const {
    std::random_device random;
    std::string id;
    do id = fmt::format("{:08x}", random());
    while (std::filesystem::exists(FileOf(id)));
    return id;
}

std::filesystem::path Snapshots::FileOf(const std::string& id) const { return _folder / (CheckName(id) + ".json"); }

std::filesystem::path Snapshots::FindFile(const std::string& id) const {
    std::filesystem::path file = FileOf(id);
    if (!std::filesystem::exists(file)) throw Refusal(404, "There is no snapshot " + id);
    return file;
}

}  // namespace Server
