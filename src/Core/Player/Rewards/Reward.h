#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "Core/Player/Items/Pack.h"
#include "Core/Player/Profile/ProfileRecord.h"

namespace Core {

/// An item of a reward, and how it is shown.
struct RewardItem {
    DESCRIBED_STRUCT(RewardItem)
    Core::Pack Pack;
    AssetReference<> View;  ///< replaces the default view
    bool Hidden = false;    ///< given, but not shown
    bool Special = false;   ///< shown in the special layout, even if hidden

    bool IsExtended() const { return !View.IsNull() || Hidden || Special; }
    bool operator==(const RewardItem&) const = default;
};

/// Items that the player receives together.
struct Reward {
    DESCRIBED_STRUCT(Reward)
    Reward() = default;
    explicit Reward(const Packs& packs);

    std::vector<RewardItem> Items;
    std::string State;                 ///< the game state in which a stored reward may be shown; empty for any
    std::optional<std::string> Group;  ///< rewards of the same group are shown on one page

    Packs AllPacks() const;

    /// Returns a copy without display settings.
    Reward Plain() const;

    /// Returns a copy with this item appended.
    Reward Add(RewardItem item) const;

    /// Returns the items whose packs pass the test, and the remaining ones.
    std::pair<Reward, Reward> Split(const std::function<bool(const Pack&)>& passes) const;

    /// Returns the first pack of this item and kind, or null.
    const Pack* Get(PackKind kind, const ItemReference& item) const;

    bool operator==(const Reward&) const = default;
};

/// A stored reward that the player has not received yet.
struct RewardRecord {
    DESCRIBED_STRUCT(RewardRecord)
    std::string Payload;  ///< ID of the grant, which may consist of several rewards
    Core::Reward Reward;
    std::string Source;
    int64_t Timestamp = 0;
    bool IsPaid = false;
    bool operator==(const RewardRecord&) const = default;
};

/// Rewards that the player has not received yet. Stored before they are shown, so that none is lost if the game ends.
class RewardProfile final : public ProfileRecord, public IClockListener {
    DESCRIBED(RewardProfile)
public:
    const std::vector<RewardRecord>& Records() const { return _records; }
    bool Has(const std::string& payload) const;
    void Add(RewardRecord record);

    /// Removes the record that equals this one. False if there is none.
    bool Remove(const RewardRecord& record);

    /// Removes free rewards older than 30 days. Rewards that were paid for are kept until the player receives them.
    void Cleanup();

    void OnClockLeaptAhead(int64_t, int64_t) override { _dropped.clear(); }
    void CorrectTimes(const WrongClock& clock) override;

private:
    std::vector<RewardRecord> _records;
    std::vector<RewardRecord> _dropped;  // removed since the clock last leapt ahead; restored if that was wrong
};

}  // namespace Core

/// Stored as {"__type": "RewardItem", "Pack": {...}}, or as "RewardItemExtended" if it has display settings.
template<> struct Engine::JsonForm<Core::RewardItem> {
    static JsonTree Write(const Core::RewardItem& item, const JsonMode& mode);
    static void Read(const JsonTree& json, Core::RewardItem& item, const JsonMode& mode);
};
