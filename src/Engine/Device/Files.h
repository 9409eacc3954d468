#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "Engine/Basics/Finally.h"

namespace Engine {

/// The folder of the player's data: by default in $XDG_DATA_HOME or ~/.local/share. Tests choose another one.
class DataFolder {
public:
    DataFolder();
    explicit DataFolder(std::filesystem::path path);

    const std::filesystem::path& Path() const { return _path; }

    /// Lock the folder against other instances of the game while this object lives. If another instance has locked it,
    /// `Claim` returns false, and `WaitAndClaim` waits until that instance has ended.
    bool Claim();
    void WaitAndClaim();

    /// Creates and locks the folder again if it was deleted while the game runs. Called before saving. Throws if
    /// another instance has locked it meanwhile.
    void Restore();

private:
    bool Lock(int operation);
    std::filesystem::path _path;
    std::filesystem::path _claimed;  // refers to the locked folder, even if it was deleted or renamed
    Handle _claim;
};

// Both functions throw `std::system_error` and may be called from any thread.

/// Reads a file. Returns nothing if it does not exist.
std::optional<std::string> ReadFile(const std::filesystem::path& file);

/// Writes a file completely or not at all, and returns only when it would survive a power failure. Creates missing
/// folders. Keeps the previous version of the file as `backup`, unless that path is empty.
void WriteFileSafely(const std::filesystem::path& file, std::string_view content,
                     const std::filesystem::path& backup = {});

}  // namespace Engine
