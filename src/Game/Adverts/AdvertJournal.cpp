/*
 * Keeps a list of offered and watched adverts, stores it as JSON and answers requirements from it.
 * `Log` appends at the end, and both `Last` and the trimming of old entries depend on that order.
 * Changes go through `SaveLater`, where a single running loop gathers them and writes them after
 * the profile. The requirement checker gets its counts and intervals from the functions that
 * `AnswerConditions` registers.
 */
#include "Game/Adverts/AdvertJournal.h"

#include <algorithm>
#include <ranges>

#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Player/Profile/ClockWatch.h"

namespace Game {

DESCRIBE(AdvertEntry) {
    is.Stored<&AdvertEntry::Placement>("Placement");
    is.Stored<&AdvertEntry::Type, NumberForm<AdvertType>>("Type");
    is.Stored<&AdvertEntry::Action, NumberForm<AdvertAction>>("Action");
    is.Stored<&AdvertEntry::Timestamp, SinceForm>("Timestamp");
}
DESCRIBE(AdvertJournal) {
    is.Marked(Service{});
    is.Injected<&AdvertJournal::_profile>();
    is.InjectedBy<&AdvertJournal::AnswerConditions>();
    is.On<&AdvertJournal::Clean>(ApplicationEventSignal::CLEANUP);
    is.On<&AdvertJournal::OnClockTurnedBack>(ClockEvent::TURNED_BACK);
}
DESCRIBE(RequirementAdvertDisplayInterval) {
    is.A<AdvertRequirement<int64_t>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementAdvertWatchInterval) {
    is.A<AdvertPeriodRequirement<int64_t>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementAdvertDisplayCount) {
    is.A<AdvertPeriodRequirement<int>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementAdvertWatchCount) {
    is.A<AdvertPeriodRequirement<int>>();
    is.Marked(Polymorph{});
}

AdvertJournal::AdvertJournal() {
    try {
        if (const auto text = Persistence::Load(FILE_PATH)) Json::Read(*text, _adverts);
    } catch (const JsonException& error) {
        Engine::Log::Warning("[Advert] The journal can't be read and is reset: {}", error.what());
        Persistence::RenameBroken(FILE_PATH);
        // Drops entries that may have been read before the error.
        _adverts.clear();
    }
}

void AdvertJournal::Log(AdvertEntry entry) {
    entry.Timestamp = TimeMachine::NowUnixSeconds();
    _adverts.push_back(std::move(entry));
    // With 1001 entries, `end() - LIMIT` points at the second one, so just the oldest is removed.
    if (_adverts.size() > LIMIT) _adverts.erase(_adverts.begin(), _adverts.end() - LIMIT);
    SaveLater().Forget();
}

void AdvertJournal::Reset() {
    _adverts.clear();
    SaveLater().Forget();
}

void AdvertJournal::Clean() {
    _adverts.clear();
    Persistence::Delete(FILE_PATH);
}

void AdvertJournal::OnClockTurnedBack() {
    // An entry dated after the present has a negative age, which `Matching` would count within
    // every positive period.
    if (ClampTimesToNow(_adverts, TimeMachine::NowUnixSeconds())) SaveLater().Forget();
}

/// Saves the journal after the profile, which contains the reward. If the game is closed in between, the player has the
/// reward and can watch another advert. In the opposite order, the reward could be lost. Entries that are added while
/// the profile is being written are saved in another round.
Task<> AdvertJournal::SaveLater() {
    // Set before the check below, so that a loop which is already running does another round for
    // this change.
    _hasChanged = true;
    if (std::exchange(_isSaving, true)) co_return;
    // Also runs if saving throws; otherwise no later call could get past the check above.
    const Finally end([this] { _isSaving = false; });
    // The flag is cleared before the waits, so a change during them sets it again and is not
    // missed.
    while (std::exchange(_hasChanged, false)) {
        co_await NextFrame();
        // If 10 entries exist now and an 11th arrives during the profile's save, 10 are written,
        // since the saved profile may not hold the 11th's reward yet.
        const size_t count = _adverts.size();
        co_await _profile->SaveSafely();
        const auto saved = _adverts | std::views::take(count);
        Persistence::Save(FILE_PATH, Json::Serialize(std::vector(saved.begin(), saved.end())));
    }
}

static auto Matching(const std::vector<AdvertEntry>& entries, AdvertType type, const std::string& placement,
                     AdvertAction action, int64_t seconds) {
    // The view reads the list lazily, so it must be used before the list changes. The limit is
    // exclusive: with 60 seconds, an entry 59 seconds old matches and one 60 seconds old does not.
    return entries | std::views::filter([=, now = TimeMachine::NowUnixSeconds()](const AdvertEntry& entry) {
               return entry.Type == type && entry.Action == action &&
                      (placement.empty() || entry.Placement == placement) && now - entry.Timestamp < seconds;
           });
}

int AdvertJournal::Count(AdvertType type, const std::string& placement, AdvertAction action, int64_t seconds) const {
    return static_cast<int>(std::ranges::distance(Matching(_adverts, type, placement, action, seconds)));
}

int AdvertJournal::CountAll(AdvertAction action) const {
    return static_cast<int>(std::ranges::count(_adverts, action, &AdvertEntry::Action));
}

int64_t AdvertJournal::Last(AdvertType type, const std::string& placement, AdvertAction action, int64_t seconds) const {
    int64_t last = 0;
    // Later entries overwrite earlier ones, so the last match in the list remains.
    for (const AdvertEntry& entry : Matching(_adverts, type, placement, action, seconds)) last = entry.Timestamp;
    return last;
}

void AdvertJournal::AnswerConditions(RequirementChecker* checker) {
    const auto count = [this](AdvertAction action) {
        return [=, this](const auto& condition) {
            return Count(condition.AdvertType, condition.AdvertPlacement, action, condition.Seconds());
        };
    };
    checker->Answer<RequirementAdvertDisplayCount>(count(AdvertAction::Display));
    checker->Answer<RequirementAdvertWatchCount>(count(AdvertAction::Watch));
    // Without a matching entry `Last` returns 0, so the interval is the whole time since 1970 and
    // passes as a very long one.
    checker->Answer<RequirementAdvertDisplayInterval>([this](const auto& condition) {
        return TimeMachine::NowUnixSeconds() - Last(condition.AdvertType, condition.AdvertPlacement,
                                                    AdvertAction::Display, PeriodExtensions::Value(Period::Total));
    });
    // With no period and a value of 300, a watch 100 seconds ago gives 100. One 400 seconds ago is
    // outside the 300, so `Last` returns 0 and the result is the whole Unix time.
    checker->Answer<RequirementAdvertWatchInterval>([this](const auto& condition) {
        return TimeMachine::NowUnixSeconds() -
               Last(condition.AdvertType, condition.AdvertPlacement, AdvertAction::Watch, condition.Seconds());
    });
}

}  // namespace Game
