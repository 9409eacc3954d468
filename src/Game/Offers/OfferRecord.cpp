/*
 * Keeps the history of offers in the player's profile, with one record for each time an offer was
 * produced. Create appends, so the newest record of a reference is the last one in the list, and
 * Get searches from the back. Clean drops fulfilled records once their retention no longer holds
 * them, and CorrectTimes repairs records written while the clock was wrong.
 */
#include "Game/Offers/OfferRecord.h"

#include <algorithm>

#include "Core/Basics/Time/Period.h"
#include "Core/Basics/Time/TimeMachine.h"

namespace Game {

DESCRIBE(OfferData) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
}
DESCRIBE(OfferPreferences) {
    is.A<ProfileRecord>();
    is.Marked(IgnoreJsonErrors{});
}
DESCRIBE(OfferRecord) {
    is.A<ProfileRecord>();
    is.Marked(IgnoreJsonErrors{});
    // The strings are the keys in the saved profile and differ from some member names. Changing
    // one would leave values stored under the old key unread.
    is.Stored<&OfferRecord::_reference>("Reference");
    is.Stored<&OfferRecord::_number>("Number");
    is.Stored<&OfferRecord::_retention>("Retention");
    is.Stored<&OfferRecord::_segment>("SegmentGUID");
    is.Stored<&OfferRecord::_purchases>("Purchases");
    is.Stored<&OfferRecord::_produced>("ProduceTimestamp");
    is.Stored<&OfferRecord::_displayed, SinceForm>("DisplayTimestamp");
    is.Stored<&OfferRecord::_fulfilled, SinceForm>("FulfillTimestamp");
    is.Stored<&OfferRecord::_status>("Status");
    is.Stored<&OfferRecord::_data, PolymorphicValue<OfferData>>("Data");
}
/// Writes null instead of an empty list, as most profiles have no preferences.
struct PreferencesForm : PolymorphicList<OfferPreferences> {
    static JsonTree Write(const std::vector<std::shared_ptr<OfferPreferences>>& list, const JsonMode& mode) {
        return list.empty() ? JsonTree() : PolymorphicList::Write(list, mode);
    }
};
DESCRIBE(OfferProfile) {
    is.A<ProfileRecord>();
    is.A<IClockListener>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&OfferProfile::_preferences, PreferencesForm>("Preferences");
    is.Stored<&OfferProfile::_offers>("Offers");
}

int OfferRecord::CountPurchases(const std::string& productID) const {
    // The list holds an ID once per purchase: for "a", "b", "a", the count of "a" is 2.
    return static_cast<int>(std::ranges::count(_purchases, productID));
}

bool OfferRecord::IsUntouched() const {
    const auto text = [](Object& data) { return JsonPolymorph::Write(data, {}); };
    // The data counts as unused if it is written exactly like a new object of its class, so a
    // change shows here only if it is part of the written form.
    return _purchases.empty() && (!_data || text(*_data) == text(*_data->GetClass().New()));
}

/// Corrects the record after the clock was wrong. An offer that has run out only by that clock continues.
void OfferRecord::CorrectTimes(int64_t now) {
    // With the corrected time at 1500, an offer produced at 2000 now starts at 1500. A timeout
    // stored at 1800 has not really happened yet and is undone below, while one at 1400 stays.
    // Other results, such as a success, are kept in either case.
    _produced = std::min(_produced, now);
    if (_status != OfferStatus::Timeout || _fulfilled <= now) return;
    _status = OfferStatus::Initial;
    _fulfilled = 0;
}

const OfferRecord* OfferProfile::Get(const OfferReference& reference, const Predicate& fits) const {
    const auto found = std::find_if(_offers.rbegin(), _offers.rend(), [&](const auto& record) {
        return record->Reference() == reference && (!fits || fits(*record));
    });
    return found == _offers.rend() ? nullptr : found->get();
}

int OfferProfile::Count(const OfferReference& reference, const Predicate& fits) const {
    return static_cast<int>(std::ranges::count_if(
        _offers, [&](const auto& record) { return record->Reference() == reference && (!fits || fits(*record)); }));
}

std::vector<std::shared_ptr<OfferRecord>> OfferProfile::Where(const Predicate& fits) const {
    std::vector<std::shared_ptr<OfferRecord>> found;
    // Gives the newest records first. Unlike in Get and Count, the predicate is called without a
    // check, so it has to be set.
    std::copy_if(_offers.rbegin(), _offers.rend(), std::back_inserter(found),
                 [&](const auto& record) { return fits(*record); });
    return found;
}

std::shared_ptr<OfferRecord> OfferProfile::Create(const OfferReference& reference, OfferRetention retention) {
    const OfferRecord* last = Get(reference);
    SetDirty();
    // If the newest record has number 4, the next gets 5. Once all records of a reference are
    // erased, numbering starts at 1 again, so an offer ID can return.
    return _offers.emplace_back(std::make_shared<OfferRecord>(reference, last ? last->Number() + 1 : 1, retention));
}

void OfferProfile::Erase(const OfferRecord& record) {
    // Compares addresses, because several records can share a reference.
    if (std::erase_if(_offers, [&](const auto& one) { return one.get() == &record; }) > 0) SetDirty();
}

void OfferProfile::Clean() {
    const int64_t now = TimeMachine::NowUnixSeconds();
    const auto isKept = [&](const OfferRecord& record) {
        const auto keeps = [&](OfferRetention bit) {
            return (static_cast<int>(record.Retention()) & static_cast<int>(bit)) != 0;
        };
        // Age counts from the latest of the three times. A time that is still 0 has no effect.
        const int64_t last =
            std::max({record.ProduceTimestamp(), record.DisplayTimestamp(), record.FulfillTimestamp()});
        const auto isWithin = [&](Period period) { return now - last < PeriodExtensions::Value(period); };
        // One matching retention bit is enough. A fulfilled record without any bits is removed at
        // the next cleaning.
        return !record.IsFulfill() || (keeps(OfferRetention::KeepD7) && isWithin(Period::D7)) ||
               (keeps(OfferRetention::KeepD14) && isWithin(Period::D14)) ||
               (keeps(OfferRetention::KeepD30) && isWithin(Period::D30)) ||
               (keeps(OfferRetention::KeepD180) && isWithin(Period::D180)) ||
               (keeps(OfferRetention::KeepLast) && Get(record.Reference()) == &record);
    };
    // Erase changes _offers, so the loop walks a copy. It goes from old to new, so KeepLast
    // compares an older record with the newest one while that is still in the list.
    for (const auto& record : std::vector(_offers)) {
        if (!isKept(*record)) Erase(*record);
    }
}

/// Corrects all records after the clock was wrong. Offers that were produced only by that clock, and not used, are
/// removed, and can be produced again.
void OfferProfile::CorrectTimes(const WrongClock& clock) {
    // Has to run before the correction, which lowers future produce times to the current one, so
    // that this test would find nothing. With the time at 1500, an untouched offer from 2000 is
    // removed, and one with a purchase is corrected instead.
    std::erase_if(_offers,
                  [&](const auto& record) { return record->ProduceTimestamp() > clock.Now && record->IsUntouched(); });
    for (const auto& record : _offers) record->CorrectTimes(clock.Now);
}

}  // namespace Game
