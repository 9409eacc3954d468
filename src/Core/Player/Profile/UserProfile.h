#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Basics/Version.h"
#include "Core/Player/Profile/ProfileRecord.h"

namespace Core {

/// An interface for records that add facts about the player to analytics.
class IProfileParameterProvider {
public:
    virtual ~IProfileParameterProvider() = default;
    virtual std::vector<std::pair<std::string, JsonTree>> Parameters() const = 0;
};

/// The records of all modules, by class name. Records that this version does not know are kept unchanged, for the newer
/// version that wrote them.
struct ProfileRecords {
    OrderedDictionary<std::string, std::shared_ptr<ProfileRecord>> Known;
    OrderedDictionary<std::string, JsonTree> Unknown;
};

/// Everything saved about the player, in a single JSON file.
class UserProfile final : public ProfileRecord, public IProfileParameterProvider {
    DESCRIBED(UserProfile)
public:
    static constexpr const char* FILE_NAME = "Profile.json";
    static constexpr const char* ID_KEY = "System.Profile.ID";

    UserProfile() = default;
    explicit UserProfile(std::string id);

    const std::string& UserID();
    const std::string& UserSeed();
    int64_t SaveID() const { return _saveID; }
    const Version& InstallVersion() const { return _installVersion; }
    void SetInstallVersion(Version version) { _installVersion = std::move(version); }
    const Version& CurrentVersion() const { return _currentVersion; }
    void SetCurrentVersion(Version version) { _currentVersion = std::move(version); }
    int64_t Timestamp() const { return _timestamp; }
    void SetTimestamp(int64_t unixSeconds) { Set(_timestamp, unixSeconds); }
    DateTime InstallDate() const { return TimeMachine::SecondsToDateTime(_timestamp); }  ///< in UTC
    std::chrono::local_days InstallDay() const;                                          ///< in the player's calendar
    int64_t Timespend() const { return _timespend; }
    void SetTimespend(int64_t seconds) { Set(_timespend, seconds); }
    int64_t Timelapse() const { return _timelapse; }
    void SetTimelapse(int64_t seconds) { Set(_timelapse, seconds); }

    /// Returns the record of this class. It is created on first use.
    template<class Record> Record& Get() { return static_cast<Record&>(Get(ClassOf<Record>())); }
    ProfileRecord& Get(const ClassInfo& info);

    /// Returns all records that derive from this class or interface.
    template<class T> std::vector<T*> Find() const {
        std::vector<T*> found;
        for (const auto& [key, record] : _records.Known) {
            if (T* match = dynamic_cast<T*>(record.get())) found.push_back(match);
        }
        return found;
    }

    std::vector<std::pair<std::string, JsonTree>> Parameters() const override;

private:
    std::optional<std::string> _userSeed;
    std::string _userID;
    int64_t _saveID = 0;
    Version _installVersion;
    Version _currentVersion;
    int64_t _timestamp = 0;
    int64_t _timespend = 0;
    int64_t _timelapse = 0;
    ProfileRecords _records;
};

}  // namespace Core

template<> struct Engine::JsonForm<Core::ProfileRecords> {
    static JsonTree Write(const Core::ProfileRecords& records, const JsonMode& mode);
    static void Read(const JsonTree& json, Core::ProfileRecords& records, const JsonMode& mode);
};
