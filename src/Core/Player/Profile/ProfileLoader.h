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

/// Reads the profile at the start, or makes a new one for a new player. Only who has no file is new: everybody else
/// gets the newest state that can be read, and a damaged file is kept aside.
class ProfileLoader final : public Object, public ISetupable {
    DESCRIBED(ProfileLoader)
public:
    static constexpr const char* DAMAGED_NAME = "Profile.json.bad";

    Task<bool> Setup() override;

private:
    std::shared_ptr<UserProfile> Load() const;
    std::shared_ptr<UserProfile> Rescue(const char* name) const;
    std::shared_ptr<UserProfile> Read(JsonTree json) const;
    std::shared_ptr<UserProfile> Create() const;

    EventDispatcher* _dispatcher = nullptr;
    ProfileManager* _manager = nullptr;
    IDiagnostics* _diagnostics = nullptr;
    std::vector<IProfileInitializer*> _initializers;
    std::vector<IDataMigration*> _migrations;
};

}  // namespace Core
