#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Core.h"

namespace Core {

/// The game's own files, by paths within the folder of the player's data. A file is written whole or not at all. What
/// goes wrong is told by the result, and logged once for each kind of failure.
class Persistence {
public:
    static bool Exists(const std::string& path);
    static bool Save(const std::string& path, std::string_view text);

    /// Nothing when the file is missing or can't be read; `Exists` tells which.
    static std::optional<std::string> Load(const std::string& path);
    static std::optional<std::vector<std::string>> LoadLines(const std::string& path);

    /// Both do nothing when the source is missing, or the target is there and must not be replaced.
    static bool Copy(const std::string& source, const std::string& target, bool replaces);
    static bool Move(const std::string& source, const std::string& target, bool replaces);

    /// True unless something went wrong; a missing file is gone already.
    static bool Delete(const std::string& path);
    static void DeleteDirectoryContent(const std::string& path, const std::function<bool(const std::filesystem::path&)>& chooses = nullptr);

    static std::filesystem::path FullPath(const std::string& path);

    /// Text files begin with the mark of their encoding.
    static std::string WithByteOrderMark(std::string_view text);

private:
    static void LogOnce(const std::exception& error);
};

}  // namespace Core
