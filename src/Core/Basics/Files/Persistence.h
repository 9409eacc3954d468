#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Core.h"
#include "Engine/Basics/Task.h"

namespace Core {

/// The game's own files, by paths within the folder of the player's data. A file is written whole or not at all. What
/// goes wrong is told by the result, and logged once for each kind of failure.
class Persistence {
public:
    static bool Exists(const std::string& path);

    /// Makes the folders that are missing.
    static bool Save(const std::string& path, std::string_view text);
    static bool SaveBytes(const std::string& path, std::string_view bytes);

    /// Nothing when the file is missing or can't be read; `Exists` tells which.
    static std::optional<std::string> Load(const std::string& path);
    static std::optional<std::string> LoadBytes(const std::string& path);
    static std::optional<std::vector<std::string>> LoadLines(const std::string& path);

    /// The same, read beside the game.
    static Task<std::optional<std::string>> LoadAsync(std::string path);
    static Task<std::optional<std::vector<std::string>>> LoadLinesAsync(std::string path);

    /// Both do nothing when the source is missing, or the target is there and must not be replaced.
    static bool Copy(const std::string& source, const std::string& target, bool replaces);
    static bool Move(const std::string& source, const std::string& target, bool replaces);

    /// For a file that can't be read: whoever begins anew must not write over it. Where it goes, from 1:
    /// "Profile.json.bad", "Profile.json.bad2". Another file may be kept among those of this name.
    static std::string KeptName(const std::string& path, int number);
    static void KeepAside(const std::string& path, const std::string& among);
    static void KeepAside(const std::string& path) { KeepAside(path, path); }

    /// True unless something went wrong; a missing file is gone already. A folder goes with all that is in it.
    static bool Delete(const std::string& path, bool isFolder = false);
    static void DeleteDirectoryContent(const std::string& path,
                                       const std::function<bool(const std::filesystem::path&)>& chooses = nullptr);

    /// The names, without endings, of the files in a folder that match "Queue.*.txt". Throws when it can't be read.
    static std::vector<std::string> EnumerateFiles(const std::string& path, const std::string& mask);

    static std::filesystem::path FullPath(const std::string& path);

    /// Text files begin with the mark of their encoding.
    static std::string WithByteOrderMark(std::string_view text);

    /// For those who write files by themselves.
    static void LogException(const std::exception& error);
};

}  // namespace Core
