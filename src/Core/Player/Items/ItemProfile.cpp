#include "Core/Player/Items/ItemProfile.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Time/TimeMachine.h"

namespace Core {

namespace {

/// [{"Reference": GUID, "Amount": 5}]
template<const char* Key> struct HoldingsList {
    using Holdings = OrderedDictionary<std::string, int64_t>;
    static JsonTree Write(const Holdings& holdings, const JsonMode&) {
        JsonTree json = JsonTree::array();
        for (const auto& [item, value] : holdings) json.push_back({{"Reference", item}, {Key, value}});
        return json;
    }
    static void Read(const JsonTree& json, Holdings& holdings, const JsonMode& mode) {
        holdings.Clear();
        if (json.is_null()) return;
        if (!json.is_array()) Engine::Detail::ThrowUnexpected("a list of items", json);
        for (size_t index = 0; index < json.size(); ++index) {
            std::string item;
            int64_t value = 0;
            try {
                const JsonTree& entry = json[index];
                if (!entry.is_object()) Engine::Detail::ThrowUnexpected("an item", entry);
                JsonForm<std::string>::Read(entry.value("Reference", JsonTree()), item, mode);
                if (entry.contains(Key)) JsonForm<int64_t>::Read(entry[Key], value, mode);
            } catch (const JsonException& error) { throw error.Within(fmt::format("[{}]", index)); }
            if (holdings.Contains(item))
                Log::Error(fmt::format("[ItemProfile] The item \"{}\" is stored twice; the first one counts", item));
            else
                holdings.Add(item, value);
        }
    }
};
constexpr char Amount[] = "Amount", Timestamp[] = "Timestamp", Status[] = "Status";

int64_t Now() { return TimeMachine::NowUnixSeconds(true); }

}  // namespace

DESCRIBE(ItemProfile) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&ItemProfile::_consumables, HoldingsList<Amount>>("Consumables");
    is.Stored<&ItemProfile::_transient, HoldingsList<Amount>>("Transient");
    is.Stored<&ItemProfile::_unlimited, HoldingsList<Timestamp>>("Unlimited");
    is.Stored<&ItemProfile::_permanent, HoldingsList<Status>>("Permanent");
}

const ItemProfile::Holdings& ItemProfile::Of(PackKind kind) const {
    switch (kind) {
        case PackKind::Consumable: return _consumables;
        case PackKind::Transient: return _transient;
        case PackKind::Unlimited: return _unlimited;
        case PackKind::Permanent: return _permanent;
    }
    throw std::invalid_argument("There is no such kind of pack");
}

Pack ItemProfile::Get(PackKind kind, const ItemReference& item) const {
    const int64_t* held = Of(kind).Find(item.Guid());
    switch (kind) {
        case PackKind::Unlimited: return UnlimitedPack(item, held ? std::max<int64_t>(*held - Now(), 0) : 0);
        case PackKind::Permanent: return PermanentPack(item, held ? *held : NeutralStatus);
        default: return {kind, item, held ? *held : 0};
    }
}

bool ItemProfile::Check(const Pack& pack, bool negate) const {
    return !pack.IsCounted() || Get(pack.Kind, pack.Reference).Value + (negate ? -pack.Value : pack.Value) >= 0;
}

void ItemProfile::Apply(const Pack& pack) {
    int64_t& held = Of(pack.Kind)[pack.Reference.Guid()];
    switch (pack.Kind) {
        case PackKind::Unlimited: held = std::max(held, Now()) + pack.Value; break;
        case PackKind::Permanent: held = CombineStatus(held, pack.Value); break;
        default: held = Pack{pack.Kind, pack.Reference, held}.Merge(pack)->Value;
    }
    SetDirty();
}

void ItemProfile::SetStatus(const ItemReference& item, int64_t status) {
    _permanent[item.Guid()] = status;
    SetDirty();
}

}  // namespace Core
