#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Basics/JsonTree.h"

// The desk is the server of those who make the game. Each of its drawers answers the requests that are meant for it.

namespace Desk {

struct Request {
    std::string method;
    std::string path;
    std::map<std::string, std::string> fields;  ///< of the address, and of a form
    std::string body;
};

/// What the asking one did wrong.
struct Refusal : std::runtime_error {
    Refusal(int status, const std::string& reason) : runtime_error(reason), status(status) {}
    int status;
};

/// The boards that designers share: a folder for each group, and in it a file for each board, as the game has its own.
/// Whoever changes, copies or deletes files there does the same as in the editor.
class Levels {
public:
    explicit Levels(std::filesystem::path folder) : _folder(std::move(folder)) {}
    std::optional<Engine::JsonTree> Answer(const Request& request) const;

private:
    Engine::JsonTree List() const;
    Engine::JsonTree Load(const std::string& group, const std::string& level) const;
    void Save(const std::string& group, const std::string& level, const std::string& body) const;
    std::filesystem::path FolderOf(const std::string& group) const;
    std::filesystem::path FileOf(const std::string& group, const std::string& level) const;

    std::filesystem::path _folder;
};

/// Profiles that testers keep, to play on from the same place: a file for each.
class Snapshots {
public:
    explicit Snapshots(std::filesystem::path folder) : _folder(std::move(folder)) {}
    std::optional<Engine::JsonTree> Answer(const Request& request) const;

private:
    Engine::JsonTree List() const;
    std::string NewId() const;
    std::filesystem::path FileOf(const std::string& id) const;
    std::filesystem::path FindFile(const std::string& id) const;

    std::filesystem::path _folder;
};

/// Shows what the game tells of a player, an event a line.
void ShowPlay(const Request& request);

/// The name of a file that stays in its folder; refuses all others.
const std::string& CheckName(const std::string& name);

/// The JSON of a request; refuses what is none.
Engine::JsonTree ReadJson(std::string_view text);

/// Indented, so that versions can be compared. The file changes whole or not at all.
void WriteJson(const std::filesystem::path& file, const Engine::JsonTree& json);

/// "2026-03-05T14:30:00Z"
std::string FormatTime(std::time_t time);

/// The files or folders with this ending, by their names without it; level_2 comes before level_10.
std::vector<std::string> ListNames(const std::filesystem::path& folder, std::string_view ending = "");

}  // namespace Desk
