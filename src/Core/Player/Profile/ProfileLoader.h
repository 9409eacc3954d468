#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "Core/Basics/Diagnostics/Diagnostics.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Player/Profile/ProfileManager.h"

namespace Core {

/// Prepares a new player's profile. Every class that implements it is found.
class IProfileInitializer {
public:
    virtual ~IProfileInitializer() = default;
    virtual void Initialize() = 0;
};

/// Brings profiles of older versions up to this one. Every class that implements it is found; they run by version.
class IDataMigration {
public:
    virtual ~IDataMigration() = default;
    virtual Core::Version Version() const = 0;

    /// Before anything is read, for records that could not be read otherwise.
    virtual void MigrateJson(JsonTree&) {}
    virtual void Migrate(UserProfile&) {}
};

/// Thrown by a migration that can only begin anew.
class ForceWipeProgressException final : public std::runtime_error {
public:
    explicit ForceWipeProgressException(Core::Version version)
        : runtime_error("Migration: force wipe for " + version.ToString()), Version(std::move(version)) {}
    const Core::Version Version;
};

/// Reads the profile at the start, or makes a new one for a new player. Everybody else gets the newest state that can
/// be read, without what is broken in it. What this version can't read whole is kept aside, and tried again at every
/// start: if it holds more play time than the player's profile, it takes its place. When the system lets nobody read
/// what there is, the start fails.
class ProfileLoader final : public Object, public ISetupable {
    DESCRIBED(ProfileLoader)
public:
    static constexpr const char* UNREADABLE_NAME = "Profile.json.unreadable";

    /// What is kept aside, from 1.
    static std::string KeptName(int number);

    Task<bool> Setup() override;

    /// For testers: the next start begins with this profile, and until then nothing is saved. Throws when the game
    /// could not begin with it, or can't write it; then everything is as it was. False when another one has come before
    /// it.
    Task<bool> Replace(JsonTree profile);

private:
    static void KeepAside(const char* name);
    std::shared_ptr<UserProfile> Load() const;
    std::shared_ptr<UserProfile> FindKept(int64_t timespend, bool isWhole) const;
    std::shared_ptr<UserProfile> Read(JsonTree json, bool isWhole) const;
    std::shared_ptr<UserProfile> Create() const;

    EventDispatcher* _dispatcher = nullptr;
    ProfileManager* _manager = nullptr;
    IDiagnostics* _diagnostics = nullptr;
    std::vector<IProfileInitializer*> _initializers;
    std::vector<IDataMigration*> _migrations;
};

}  // namespace Core
