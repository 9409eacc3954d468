#pragma once

#include <string>
#include <vector>

#include "Core/Player/Profile/ProfileLoader.h"
#include "Core/Services/Web/ServerConfig.h"

namespace Core {

/// All that is saved of a player, kept on a server to play on from there.
struct Snapshot {
    DESCRIBED_STRUCT(Snapshot)
    std::string Id;  ///< the server gives it
    std::string Name;
    std::string Version;
    std::string Environment;
    std::vector<std::string> Tags;
    std::string Data;  ///< the profile as JSON
    std::string Date;
};

/// Where testers keep profiles: `build/desk`, or one for all of them.
class SnapshotServer final : public Object {
    DESCRIBED(SnapshotServer)
public:
    bool IsThere() const { return !Address().empty(); }

    // What goes wrong is thrown, with a text for testers.

    Task<std::vector<Snapshot>> List() const;
    Task<> Upload(Snapshot snapshot) const;  ///< as a new one, unless it has an identifier
    Task<> Delete(std::string id) const;
    Task<std::string> Download(std::string id) const;

    /// The game ends, unless the player wants to stay, and begins with this profile the next time. What it could not
    /// begin with harms nothing.
    Task<> Restore(JsonTree profile) const;

    /// Does what a tester wants, and tells him what went wrong.
    Task<> Try(Task<> work, std::string failure) const;

private:
    std::string Address() const { return _servers->Get("SnapshotsServerURL"); }
    Task<std::string> Send(std::string method, std::string path, std::string data = "") const;

    EventDispatcher* _dispatcher = nullptr;
    ServerConfig* _servers = nullptr;
    ProfileLoader* _profiles = nullptr;
};

}  // namespace Core
