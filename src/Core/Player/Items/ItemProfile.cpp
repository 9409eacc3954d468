/*
 * Stores the player's holdings in one dictionary for each kind of pack, by the item's GUID, and
 * saves them as lists. Consumable and transient holdings are amounts, unlimited ones are the Unix
 * second at which the time ends, and permanent ones are status bits. `Get` turns the stored number
 * into a pack and `Check` tests a change against it. `Apply` makes the change without testing it,
 * so `Check` must come first. `OnJump` moves the ends of unlimited time when the clock jumps.
 */
#include "Core/Player/Items/ItemProfile.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Json/UnlessEmpty.h"
#include "Core/Basics/Time/TimeMachine.h"

namespace Core {

namespace {

/// Stores holdings as [{"Reference": GUID, "Amount": 5}], where `Key` replaces "Amount".
template<const char* Key> struct HoldingsList {
    using Holdings = OrderedDictionary<std::string, int64_t>;
    static JsonTree Write(const Holdings& holdings, const JsonMode&) {
        JsonTree json = JsonTree::array();
        for (const auto& [item, value] : holdings) json.push_back({{"Reference", item}, {Key, value}});
        return json;
    }
    static void Read(const JsonTree& json, Holdings& holdings, const JsonMode& mode) {
        holdings.Clear();
        // Null counts as an empty list; anything else that is no array is an error. The old
        // holdings are gone in either case.
        if (json.is_null()) return;
        if (!json.is_array()) Engine::Detail::ThrowUnexpected("a list of items", json);
        for (size_t index = 0; index < json.size(); ++index) {
            std::string item;
            int64_t value = 0;
            try {
                const JsonTree& entry = json[index];
                if (!entry.is_object()) Engine::Detail::ThrowUnexpected("an item", entry);
                JsonForm<std::string>::Read(entry.value("Reference", JsonTree()), item, mode);
                // An entry without the key keeps the value 0.
                if (entry.contains(Key)) JsonForm<int64_t>::Read(entry[Key], value, mode);
            } catch (const JsonException& error) { throw error.Within(fmt::format("[{}]", index)); }
            if (holdings.Contains(item))
                Log::Error("[ItemProfile] The item \"{}\" is stored twice; the first entry is used", item);
            else
                holdings.Add(item, value);
        }
    }
};
// These are named arrays because a string literal can't be a template argument of type `const
// char*`.
constexpr char Amount[] = "Amount", Timestamp[] = "Timestamp", Status[] = "Status";

}  // namespace

DESCRIBE(InterruptedTime) {
    is.Stored<&InterruptedTime::Item>("Item");
    is.Stored<&InterruptedTime::From>("From");
    is.Stored<&InterruptedTime::Until>("Until");
    is.Stored<&InterruptedTime::OtherEnd>("OtherEnd");
}
DESCRIBE(ItemProfile) {
    is.A<ProfileRecord>();
    is.A<IClockListener>();
    // The mark registers the record under its class name, so renaming the class changes the tag
    // that is written and looked up.
    is.Marked(Polymorph{});
    is.Stored<&ItemProfile::_consumables, HoldingsList<Amount>>("Consumables");
    is.Stored<&ItemProfile::_transient, HoldingsList<Amount>>("Transient");
    is.Stored<&ItemProfile::_unlimited, HoldingsList<Timestamp>>("Unlimited");
    is.Stored<&ItemProfile::_permanent, HoldingsList<Status>>("Permanent");
    is.Stored<&ItemProfile::_interrupted, UnlessEmpty>("CutTimes");
}

const ItemProfile::Holdings& ItemProfile::HoldingsOf(PackKind kind) const {
    switch (kind) {
        case PackKind::Consumable: return _consumables;
        case PackKind::Transient: return _transient;
        case PackKind::Unlimited: return _unlimited;
        case PackKind::Permanent: return _permanent;
    }
    throw std::invalid_argument("Unknown kind of pack");
}

Pack ItemProfile::Get(PackKind kind, const ItemReference& item) const {
    const int64_t* held = HoldingsOf(kind).Find(item.Guid());
    switch (kind) {
        case PackKind::Unlimited:
            // The pack holds the seconds left, not the stored end: an end of 1000 gives 60 at 940,
            // and 0 at 1100.
            return UnlimitedPack(item, held ? std::max<int64_t>(*held - TimeMachine::NowUnixSeconds(), 0) : 0);
        case PackKind::Permanent: return PermanentPack(item, held ? *held : NeutralStatus);
        default: return {kind, item, held ? *held : 0};
    }
}

bool ItemProfile::Check(const Pack& pack, bool negate) const {
    // With 5 held, a pack of -7 gives -2 and is refused; with `negate`, a pack of 3 gives 2 and
    // passes. Packs that aren't counted pass whatever is held.
    return !pack.IsCounted() || Get(pack.Kind, pack.Reference).Value + (negate ? -pack.Value : pack.Value) >= 0;
}

void ItemProfile::Apply(const Pack& pack) {
    int64_t& held = HoldingsOf(pack.Kind)[pack.Reference.Guid()];
    switch (pack.Kind) {
        // Time that has run out is extended from now, not from its old end. At 1000, a pack of 60
        // turns an end of 900 into 1060, and an end of 1100 into 1160.
        case PackKind::Unlimited: held = std::max(held, TimeMachine::NowUnixSeconds()) + pack.Value; break;
        case PackKind::Permanent: held = CombineStatus(held, pack.Value); break;
        default: held = Pack{pack.Kind, pack.Reference, held}.Merge(pack)->Value;
    }
    SetDirty();
}

bool ItemProfile::IsEmpty() const {
    for (const PackKind kind : {PackKind::Consumable, PackKind::Transient, PackKind::Unlimited, PackKind::Permanent}) {
        const int64_t neutral = kind == PackKind::Permanent ? NeutralStatus : 0;
        for (const auto& [item, value] : HoldingsOf(kind)) {
            // Zero counts as nothing for permanent items too, next to the neutral status, so
            // entries left over from spent items don't make the profile count as used.
            if (value != 0 && value != neutral) return false;
        }
    }
    return true;
}

// Overwrites the status, so unlike `Apply` it can also clear bits. It sends no event; the caller
// has to.
void ItemProfile::SetStatus(const ItemReference& item, int64_t status) {
    _permanent[item.Guid()] = status;
    SetDirty();
}

// ---- Clock jumps ---------------------------------------------------------------------------------------------------

/// Adjusts the ends of unlimited time after the clock jumped. If the clock now shows a moment at which that time was
/// running before, what was left then is restored, and what was added since is kept. Otherwise what is left now stays
/// the same if `keepsTimeLeft` is set, and if not, the jump counts as time that has passed.
void ItemProfile::OnJump(int64_t from, int64_t to, bool keepsTimeLeft) {
    constexpr size_t MaxInterruptions = 10;
    for (auto& [item, end] : _unlimited) {
        // `end` refers to the stored value and changes below, while the history needs the old one.
        const int64_t former = end;
        // The search runs from the newest interruption back, so the latest one wins where several
        // cover the moment. `Until` is excluded, because no time was left at that second.
        const auto running = std::find_if(_interrupted.rbegin(), _interrupted.rend(), [&](const InterruptedTime& time) {
            return time.Item == item && time.From <= to && to < time.Until;
        });
        // Suppose time until 1100 was moved to 5100 by a jump from 1000 to 5000, and 60 seconds
        // were added since, so `former` is 5160. A jump from 5010 to 1010 falls into 1000 to 1100,
        // and the end becomes 1100 + (5160 - 5100) = 1160. Taking the later of `from` and
        // `OtherEnd` counts only added time that is still left. In the last branch, `min` keeps
        // time that had run out from coming back when the clock goes backwards.
        if (running != _interrupted.rend())
            end = running->Until + std::max<int64_t>(former - std::max(from, running->OtherEnd), 0);
        else if (keepsTimeLeft)
            end = former > from ? to + former - from : std::min(former, to);
        // Only time that was running is remembered. This must follow the search: after a short
        // jump forward, the new entry would cover `to` and be found itself.
        if (former > from) _interrupted.push_back({item, from, former, end});
        // The limit is shared by all items, and the oldest interruption goes first. One removal is
        // enough, as each pass adds at most one entry.
        if (_interrupted.size() > MaxInterruptions) _interrupted.erase(_interrupted.begin());
    }
}

}  // namespace Core
