#pragma once

#include <string>
#include <vector>

#include "Core/Player/Profile/ProfileLoader.h"
#include "Core/Services/Web/ServerConfig.h"

namespace Core {

/// A player's saved profile, stored on a server so that testers can continue from there.
struct Snapshot {
    DESCRIBED_STRUCT(Snapshot)
    std::string Id;  ///< assigned by the server
    std::string Name;
    std::string Version;
    std::string Environment;
    std::vector<std::string> Tags;
    std::string Data;  ///< the profile as JSON
    std::string Date;
};

/// The server on which testers store profiles: `build/server`, on their own machine or shared by all of them.
class SnapshotServer final : public Object {
    DESCRIBED(SnapshotServer)
public:
    bool IsConfigured() const { return !Address().empty(); }

    // These throw if they fail, with a message for testers.

    Task<std::vector<Snapshot>> List() const;
    Task<> Upload(Snapshot snapshot) const;  ///< without an ID, creates a new one
    Task<> Delete(std::string id) const;
    Task<std::string> Download(std::string id) const;

    /// Ends the game, which then continues with this profile at the next start. Does nothing if the player chooses to
    /// stay. Throws without any changes if the game could not load the profile.
    Task<> Restore(JsonTree profile) const;

    /// Waits for an action of a tester, and shows the error if it fails.
    Task<> Try(Task<> work, std::string failure) const;

private:
    std::string Address() const { return _servers->Get("SnapshotsServerURL"); }
    Task<std::string> Send(std::string method, std::string path, std::string data = "") const;

    EventDispatcher* _dispatcher = nullptr;
    ServerConfig* _servers = nullptr;
    ProfileLoader* _profiles = nullptr;
};

}  // namespace Core
