#include <sys/stat.h>

#include "Engine/Device/Files.h"
#include "Server.h"

namespace Server {

using Engine::JsonTree;

std::optional<JsonTree> Levels::Answer(const Request& request) const {
    constexpr std::string_view Root = "/level/api/v1/toolkit";
    if (!request.path.starts_with(Root)) return {};
    const std::string task = request.method + ' ' + request.path.substr(Root.size());
    const auto field = [&](const char* name) {
        const auto found = request.fields.find(name);
        return found == request.fields.end() ? "" : found->second;
    };
    if (task == "GET ") return List();
    const std::string group = field("group");
    if (task == "POST /group/create") {
        if (std::filesystem::exists(_folder / CheckName(group)))
            throw Refusal(409, "There is already a group " + group);
        std::filesystem::create_directories(_folder / group);
        return JsonTree::object();
    }
    const std::string level = field("level");
    if (task == "GET /level") return Load(group, level);
    const bool isThere = std::filesystem::exists(FileOf(group, level));
    if (task == "POST /level/create") {
        if (isThere) throw Refusal(409, "There is already a level " + level + " in " + group);
        Save(group, level, request.body);
    } else if (task == "POST /level/save") {
        Save(group, level, request.body);
    } else if (task == "POST /level/delete") {
        if (!isThere) throw Refusal(404, "There is no level " + level + " in " + group);
        std::filesystem::remove(FileOf(group, level));
    } else {
        throw Refusal(404, "The server has no answer to " + task);
    }
    return JsonTree::object();
}

/// Lists all groups and their levels. Every level has a single version; older ones can be kept by version control of
/// the folder. If there is no group, creates the group "main".
JsonTree Levels::List() const {
    if (ListNames(_folder).empty()) std::filesystem::create_directories(_folder / "main");
    JsonTree groups = JsonTree::array();
    for (const std::string& group : ListNames(_folder)) {
        JsonTree levels = JsonTree::array();
        for (const std::string& level : ListNames(_folder / group, ".level")) {
            levels.push_back({{"groupID", group},
                              {"levelID", level},
                              {"versions", JsonTree::array({1})},
                              {"currentVersion", 1},
                              {"publishVersion", 0}});
        }
        struct stat facts{};
        stat((_folder / group).c_str(), &facts);
        const std::string time = FormatTime(facts.st_mtime);
        groups.push_back({{"groupID", group}, {"createdAt", time}, {"updatedAt", time}, {"levels", levels}});
    }
    return {{"data", groups}};
}

/// Loads a board and sets its names to those of its folder and file, which may have been copied or renamed.
JsonTree Levels::Load(const std::string& group, const std::string& level) const {
    const auto text = Engine::ReadFile(FileOf(group, level));
    if (!text) throw Refusal(404, "There is no level " + level + " in " + group);
    JsonTree board = ReadJson(*text);  // the error contains the line, which helps after a bad merge
    board["groupID"] = group;
    board["levelID"] = level;
    return {{"data", board}};
}

void Levels::Save(const std::string& group, const std::string& level, const std::string& body) const {
    JsonTree json = ReadJson(body);
    if (!json.is_object() || !json.contains("data") || !json["data"].is_object())
        throw Refusal(400, "The request contains no level");
    json["data"].erase("$type");  // the game's own files do not have it
    WriteJson(FileOf(group, level), json["data"]);
}

std::filesystem::path Levels::FolderOf(const std::string& group) const {
    const std::filesystem::path folder = _folder / CheckName(group);
    if (!std::filesystem::is_directory(folder)) throw Refusal(404, "There is no group " + group);
    return folder;
}

std::filesystem::path Levels::FileOf(const std::string& group, const std::string& level) const {
    return FolderOf(group) / (CheckName(level) + ".level");
}

}  // namespace Server
