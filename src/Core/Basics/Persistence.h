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

/// Access to the game's own files. Paths are relative to the player's data folder. A file is written completely or not
/// at all. The functions report a failure by their result, and log each kind of failure once.
class Persistence {
public:
    static bool Exists(const std::string& path);

    /// Creates missing folders.
    static bool Save(const std::string& path, std::string_view text);
    static bool SaveBytes(const std::string& path, std::string_view bytes);

    /// Returns nothing if the file is missing or cannot be read. `Exists` distinguishes these cases.
    static std::optional<std::string> Load(const std::string& path);
    static std::optional<std::string> LoadBytes(const std::string& path);
    static std::optional<std::vector<std::string>> LoadLines(const std::string& path);

    /// Like `Load` and `LoadLines`, but on a background thread, so that the game is not held up.
    static Task<std::optional<std::string>> LoadAsync(std::string path);
    static Task<std::optional<std::vector<std::string>>> LoadLinesAsync(std::string path);

    /// `Copy` and `Move` do nothing and return false if the source is missing, or if the target exists and `replaces`
    /// is false.
    static bool Copy(const std::string& source, const std::string& target, bool replaces);
    static bool Move(const std::string& source, const std::string& target, bool replaces);

    /// Returns the name under which an unreadable file is kept: "Profile.json.bad", "Profile.json.bad2" and so on. The
    /// first `number` is 1.
    static std::string BrokenName(const std::string& path, int number);

    /// Renames a file that cannot be read to the next free `BrokenName`, so that a new file does not overwrite it. A
    /// backup gets the `BrokenName` of its `original`, so that all damaged versions are numbered together.
    static void RenameBroken(const std::string& path, const std::string& original);
    static void RenameBroken(const std::string& path) { RenameBroken(path, path); }

    /// Returns false only if an error occurs; a missing file counts as deleted. A folder is deleted with everything in
    /// it.
    static bool Delete(const std::string& path, bool isFolder = false);

    /// Deletes the files and folders in a folder, or only those that pass the filter.
    static void DeleteDirectoryContent(const std::string& path,
                                       const std::function<bool(const std::filesystem::path&)>& filter = nullptr);

    /// Returns the sorted names, without extension, of the files in a folder that match a mask like "Queue.*.txt".
    /// Throws if the folder cannot be read.
    static std::vector<std::string> EnumerateFiles(const std::string& path, const std::string& mask);

    static std::filesystem::path FullPath(const std::string& path);

    /// Adds the UTF-8 byte order mark, with which all text files begin.
    static std::string WithByteOrderMark(std::string_view text);

    /// Logs an exception, once for each kind of error. For code that writes its files itself.
    static void LogException(const std::exception& error);
};

}  // namespace Core
