#pragma once

#include <vector>

#include "Core/Basics/Time/Period.h"
#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Game/Adverts/Adverts.h"

namespace Game {

enum class AdvertAction {
    Display,  ///< the player was offered an advert, or one was shown without an offer
    Watch
};

struct AdvertEntry {
    DESCRIBED_STRUCT(AdvertEntry)
    std::string Placement;
    AdvertType Type = AdvertType::Rewarded;
    AdvertAction Action = AdvertAction::Display;
    int64_t Timestamp = 0;  ///< in Unix seconds
};

/// The history of adverts that the player was offered or has watched.
class AdvertJournal final : public Object {
    DESCRIBED(AdvertJournal)
public:
    static constexpr const char* FILE_PATH = "Adverts.json";
    static constexpr size_t LIMIT = 1000;

    AdvertJournal();
    void Log(AdvertEntry entry);  ///< sets the entry's timestamp to the current time
    void Reset();

    /// Returns the number of entries in the last `seconds`. An empty placement stands for all placements.
    int Count(AdvertType type, const std::string& placement, AdvertAction action, int64_t seconds) const;

    int CountAll(AdvertAction action) const;

    /// Returns the time of the latest entry in Unix seconds, or 0 if there is none in the last `seconds`.
    int64_t Last(AdvertType type, const std::string& placement, AdvertAction action, int64_t seconds) const;

private:
    void AnswerConditions(RequirementChecker* checker);
    void Clean();
    void OnClockTurnedBack();
    Task<> SaveLater();
    ProfileManager* _profile = nullptr;
    std::vector<AdvertEntry> _adverts;
    bool _isSaving = false;
    bool _hasChanged = false;  // since the last save
};

// ---- Requirements ---------------------------------------------------------------------------------------------------

/// Base of requirements on adverts of one type. An empty placement stands for all placements.
template<class T> class AdvertRequirement : public Requirement<T> {
    DESCRIBED_HERE(AdvertRequirement) {
        is.template A<Requirement<T>>();
        is.template Stored<&AdvertRequirement::AdvertType, NumberForm<Game::AdvertType>>("AdvertType");
        is.template Stored<&AdvertRequirement::AdvertPlacement>("AdvertPlacement");
    }

public:
    Game::AdvertType AdvertType = Game::AdvertType::Rewarded;
    std::string AdvertPlacement;
};

/// Base of requirements on adverts within a period. If no period is set, the requirement's value is also the period, in
/// seconds.
template<class T> class AdvertPeriodRequirement : public AdvertRequirement<T> {
    DESCRIBED_HERE(AdvertPeriodRequirement) {
        is.template A<AdvertRequirement<T>>();
        is.template Stored<&AdvertPeriodRequirement::_period>("Period");
    }

public:
    int64_t Seconds() const {
        return _period == Period::Undefined ? int64_t{this->Value()} : PeriodExtensions::Value(_period);
    }

private:
    Period _period = Period::Undefined;
};

/// The seconds since the player was last offered an advert.
class RequirementAdvertDisplayInterval final : public AdvertRequirement<int64_t> {
    DESCRIBED(RequirementAdvertDisplayInterval)
};
/// The seconds since the player last watched an advert.
class RequirementAdvertWatchInterval final : public AdvertPeriodRequirement<int64_t> {
    DESCRIBED(RequirementAdvertWatchInterval)
};
class RequirementAdvertDisplayCount final : public AdvertPeriodRequirement<int> {
    DESCRIBED(RequirementAdvertDisplayCount)
};
class RequirementAdvertWatchCount final : public AdvertPeriodRequirement<int> {
    DESCRIBED(RequirementAdvertWatchCount)
};

}  // namespace Game
