#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "Engine/Basics/Finally.h"

namespace Engine {

/// Where the player's data lie: the system's place for them, or another one that a test or an operator chooses.
class DataFolder {
public:
    DataFolder();
    explicit DataFolder(std::filesystem::path path);

    const std::filesystem::path& Path() const { return _path; }

    /// Keeps other programs from the same folder, for as long as this object lives. False when one was here before; the
    /// other function waits for its end.
    bool Claim();
    void WaitAndClaim();

    /// Before a save: somebody may have deleted the folder while the game runs. Makes it anew, with its claim, and
    /// throws when another program has been quicker.
    void Restore();

private:
    bool Lock(int how);
    std::filesystem::path _path;
    std::filesystem::path _claimed;  // leads to the folder as it was, whatever has its name now
    Handle _claim;
};

// Both throw `std::system_error`, and may be called from any thread.

/// Nothing when there is no such file.
std::optional<std::string> ReadFile(const std::filesystem::path& file);

/// Writes a file whole or not at all, and only returns when it will survive a power cut. Folders that are missing are
/// made. What stood there before is kept under the other name, if there is one.
void WriteFileSafely(const std::filesystem::path& file, std::string_view content,
                     const std::filesystem::path& before = {});

}  // namespace Engine
