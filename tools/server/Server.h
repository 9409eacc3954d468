#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Basics/JsonTree.h"

// A server for designers and testers. Each class here answers the requests to its own paths.

namespace Server {

struct Request {
    std::string method;
    std::string path;
    std::map<std::string, std::string> fields;  ///< from the query string and from the body of a form
    std::string body;
};

/// An invalid request. The client receives the status and the reason.
struct Refusal : std::runtime_error {
    Refusal(int status, const std::string& reason) : runtime_error(reason), status(status) {}
    int status;
};

/// The boards that designers share. Each group is a folder with a file for each board, in the format of the game's own
/// boards. Changing, copying or deleting these files has the same effect as doing so in the level editor.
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

/// Profiles that testers have uploaded, to continue from the same state later. Each is stored in a file.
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

/// Prints the analytics events of a request, one per line, or the whole request if it has none.
void PrintEvents(const Request& request);

/// Returns the name if a file in a given folder can have it. Throws a Refusal otherwise, for example for "../a".
const std::string& CheckName(const std::string& name);

/// Parses JSON from a request. Throws a Refusal if it is invalid.
Engine::JsonTree ReadJson(std::string_view text);

/// Writes indented JSON, so that versions can be compared. The file is written completely or not at all.
void WriteJson(const std::filesystem::path& file, const Engine::JsonTree& json);

/// Formats a time in UTC, as in "2026-03-05T14:30:00Z".
std::string FormatTime(std::time_t time);

/// Returns the names of all files with this ending, but without the ending itself. If the ending is empty, returns the
/// names of all folders. Numbers are sorted by value: level_2 comes before level_10.
std::vector<std::string> ListNames(const std::filesystem::path& folder, std::string_view ending = "");

}  // namespace Server
