/*
 * Holds the player's identity, versions, times and a dictionary of records that modules request by
 * class. Get finds a record by the polymorphic name of its class, or creates it. Parameters joins
 * the profile's own facts with those of its records. The JSON form at the end writes known records
 * and unrecognized entries into one object, and separates them again when reading.
 */
#include "Core/Player/Profile/UserProfile.h"

#include <algorithm>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/PolymorphicDictionary.h"
#include "Engine/Basics/Strings.h"
#include "Engine/Device/Device.h"

namespace Core {

DESCRIBE(ProfileRecord) { is.KeepsUnknown<&ProfileRecord::_unknown>(); }

DESCRIBE(UserProfile) {
    is.A<ProfileRecord>();
    is.A<IProfileParameterProvider>();
    is.Stored<&UserProfile::_userSeed>("UserSeed");
    is.Stored<&UserProfile::_userID>("UserID");
    is.Stored<&UserProfile::_saveID>("SaveID");
    is.Stored<&UserProfile::_installVersion>("InstallVersion");
    is.Stored<&UserProfile::_currentVersion>("CurrentVersion");
    is.Stored<&UserProfile::_timestamp>("Timestamp");
    is.Stored<&UserProfile::_timespend>("Timespend");
    is.Stored<&UserProfile::_timelapse>("Timelapse");
    is.Stored<&UserProfile::_records>("Records");
}

namespace {

std::string NewSeed() { return std::to_string(static_cast<int64_t>(Current<Chance>().generator())); }

}  // namespace

std::chrono::local_days UserProfile::InstallDay() const { return TimeMachine::DayOf(_timestamp); }

// Members are initialized in the order of their declaration, so _installVersion has to stay
// declared before _currentVersion, which copies it.
UserProfile::UserProfile(std::string id)
    : _userSeed(NewSeed()),
      _userID(std::move(id)),
      _installVersion(Device::Version()),
      _currentVersion(_installVersion),
      _timestamp(TimeMachine::NowUnixSeconds()) {}

const std::string& UserProfile::UserID() {
    if (IsBlank(_userID)) {
        _userID = Device::VendorID();
        Log::Error("[Profile] User ID is EMPTY");
    }
    return _userID;
}

const std::string& UserProfile::UserSeed() {
    // Covers a profile that was created without an ID and whose file held no seed.
    if (!_userSeed) _userSeed = NewSeed();
    return *_userSeed;
}

ProfileRecord& UserProfile::Get(const ClassInfo& info) {
    const std::string key(JsonPolymorph::GetTarget(info));
    if (key.empty()) {
        throw std::logic_error(std::string(info.name) + " is not marked as polymorphic, so it can't be saved");
    }
    if (!info.Is<ProfileRecord>()) {
        throw std::logic_error(std::string(info.name) + " is not described as a ProfileRecord, so it can't be saved");
    }
    const std::shared_ptr<ProfileRecord>* existing = _records.Known.Find(key);
    // The class must match exactly, and a derived one does not count, because the template Get
    // casts the result without a check.
    if (existing && &(*existing)->GetClass() == &info) return **existing;
    if (existing)
        Log::Error("[Profile] The record {} has the wrong type {} and is replaced", key, (*existing)->ClassName());
    // The cast relies on the ProfileRecord check above. Constructing a record sets the shared
    // dirty flag, so merely requesting a new one leads to a save.
    const auto record = std::static_pointer_cast<ProfileRecord>(info.New());
    _records.Known.Merge(key, record);
    return *record;
}

std::vector<std::pair<std::string, JsonTree>> UserProfile::Parameters() const {
    std::vector<std::pair<std::string, JsonTree>> parameters{
        {"user_id", _userID},
        {"platform", Device::Platform()},
        {"install_version", _installVersion.ToString()},
        {"current_version", _currentVersion.ToString()},
        {"install_timestamp", _timestamp},
        {"install_real_time", TimeMachine::NowUnixSeconds() - _timestamp},
        {"install_game_time", _timespend}};
    // Searches the records only, not this profile, which is a provider too and would call itself
    // endlessly. A name that occurs twice is kept twice.
    for (const auto* provider : Find<IProfileParameterProvider>()) {
        std::ranges::copy(provider->Parameters(), std::back_inserter(parameters));
    }
    return parameters;
}

}  // namespace Core

namespace Engine {

JsonTree JsonForm<Core::ProfileRecords>::Write(const Core::ProfileRecords& records, const JsonMode& mode) {
    JsonTree json = Core::PolymorphicDictionary::Write(records.Known, mode);
    for (const auto& [key, record] : records.Unknown) {
        // A known record wins over a preserved entry with the same key.
        if (!json.contains(key)) json[key] = record;
    }
    return json;
}

void JsonForm<Core::ProfileRecords>::Read(const JsonTree& json, Core::ProfileRecords& records, const JsonMode& mode) {
    // Entries of an earlier read must not be written back with this one.
    records.Unknown.Clear();
    Core::PolymorphicDictionary::Read(json, records.Known, mode, &records.Unknown);
}

}  // namespace Engine
