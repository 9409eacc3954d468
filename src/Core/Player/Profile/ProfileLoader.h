#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "Core/Basics/Diagnostics.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Player/Profile/ProfileManager.h"

namespace Core {

/// Prepares the profile of a new player. All classes that implement this interface are found automatically.
class IProfileInitializer {
public:
    virtual ~IProfileInitializer() = default;
    virtual void Initialize() = 0;
};

/// Migrates profiles of older versions. All classes that implement this interface are found automatically, and run in
/// the order of their versions.
class IDataMigration {
public:
    virtual ~IDataMigration() = default;
    virtual Core::Version Version() const = 0;

    /// Changes the JSON before it is parsed into records, for records that could not be read otherwise.
    virtual void MigrateJson(JsonTree&) {}
    virtual void Migrate(UserProfile&) {}
};

/// Thrown by a migration if the player must start again with a new profile.
class ForceWipeProgressException final : public std::runtime_error {
public:
    explicit ForceWipeProgressException(Core::Version version)
        : runtime_error("Migration: force wipe for " + version.ToString()), Version(std::move(version)) {}
    const Core::Version Version;
};

/// Loads the profile at the start, or creates one for a new player.
///
/// A file that this version cannot read completely is kept aside, and the backup is used instead. If no file can be
/// read completely, broken parts are left out. Files kept aside are tried again at every start, and replace the profile
/// if they contain more play time. If the operating system denies access to what may be the only copy of the profile,
/// the start fails.
class ProfileLoader final : public Object, public ISetupable {
    DESCRIBED(ProfileLoader)
public:
    static constexpr const char* UNREADABLE_NAME = "Profile.json.unreadable";

    /// Returns the name of a file that was kept aside. Numbers start at 1.
    static std::string BrokenName(int number);

    Task<bool> Setup() override;

    /// Replaces the saved profile for the next start, and saves nothing until then. For testers. Returns false if
    /// saving is already stopped, for example by an earlier replacement. Throws without any changes if the game could
    /// not load the new profile, or cannot write it.
    Task<bool> Replace(JsonTree profile);

private:
    static void RenameBroken(const char* name);
    std::shared_ptr<UserProfile> Load() const;
    std::shared_ptr<UserProfile> FindRecoverable(int64_t timespend, bool isStrict) const;
    std::shared_ptr<UserProfile> Read(JsonTree json, bool isStrict) const;
    std::shared_ptr<UserProfile> Create() const;

    EventDispatcher* _dispatcher = nullptr;
    ProfileManager* _manager = nullptr;
    IDiagnostics* _diagnostics = nullptr;
    std::vector<IProfileInitializer*> _initializers;
    std::vector<IDataMigration*> _migrations;
};

}  // namespace Core
