#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "Core/Player/Profile/UserProfile.h"

namespace Core {

class ProfileEventSignal {
public:
    /// From now on, every module finds its records.
    static constexpr std::string_view LOADED = "ProfileEventSignal.LOADED";
};

/// The player's saved state. It is there once `SetupID::Profile` is granted.
class IProfileManager {
public:
    virtual ~IProfileManager() = default;
    virtual const std::string& UserID() const = 0;
    virtual const std::string& UserSeed() const = 0;
    virtual int64_t SaveID() const = 0;
    virtual const Version& InstallVersion() const = 0;
    virtual const Version& CurrentVersion() const = 0;
    virtual int64_t Timestamp() const = 0;  ///< when it was made, in Unix seconds
    virtual int64_t Timespend() const = 0;  ///< seconds played
    virtual int64_t Timelapse() const = 0;  ///< see `TimeMachine`
    virtual void SetTimelapse(int64_t seconds) = 0;

    /// The record of this class, made when it is asked for the first time. It stays for the whole run.
    template<class Record> Record& Get() { return static_cast<Record&>(Get(Record::Class())); }

    /// Saves soon, or now. Changed records are saved without it, about two seconds later.
    virtual void Save(bool force) = 0;

protected:
    virtual ProfileRecord& Get(const ClassInfo& info) = 0;
};

}  // namespace Core
