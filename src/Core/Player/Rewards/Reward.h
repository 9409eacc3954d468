#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "Core/Player/Items/Pack.h"
#include "Core/Player/Profile/ProfileRecord.h"

namespace Core {

/// One item of a reward, and how it is shown.
struct RewardItem {
    DESCRIBED_STRUCT(RewardItem)
    Core::Pack Pack;
    AssetReference<> View;  ///< in place of the usual one
    bool Hidden = false;    ///< given, but not shown
    bool Special = false;   ///< shown though it is hidden

    bool IsExtended() const { return !View.IsNull() || Hidden || Special; }
    bool operator==(const RewardItem&) const = default;
};

/// What the game hands out.
struct Reward {
    DESCRIBED_STRUCT(Reward)
    Reward() = default;
    explicit Reward(const Packs& packs);

    std::vector<RewardItem> Items;
    std::string State;                 ///< the game state in which it may be shown later; empty for any
    std::optional<std::string> Group;  ///< rewards of one group share a page

    Packs AllPacks() const;

    /// The same without a word on how it is shown.
    Reward Plain() const;

    /// This one, with another item at its end.
    Reward Add(RewardItem item) const;

    /// The items whose pack passes, and the others.
    std::pair<Reward, Reward> Split(const std::function<bool(const Pack&)>& passes) const;

    /// The first pack of this item and kind, or null.
    const Pack* Get(PackKind kind, const ItemReference& item) const;

    bool operator==(const Reward&) const = default;
};

/// A reward on its way to the player.
struct RewardRecord {
    DESCRIBED_STRUCT(RewardRecord)
    std::string Payload;  ///< names the grant; it may consist of several rewards
    Core::Reward Reward;
    std::string Source;
    int64_t Timestamp = 0;
    bool IsPaid = false;
    bool operator==(const RewardRecord&) const = default;
};

/// Rewards that are stored before they are shown, so that none is lost when the game ends meanwhile.
class RewardProfile final : public ProfileRecord, public IGoesByTheClock {
    DESCRIBED(RewardProfile)
public:
    const std::vector<RewardRecord>& Records() const { return _records; }
    bool Has(const std::string& payload) const;
    void Add(RewardRecord record);

    /// Exactly this one; false when it is gone.
    bool Remove(const RewardRecord& record);

    /// Drops presents that have waited for more than 30 days. What was paid for waits until the player takes it.
    void Cleanup();

    void OnLeap(int64_t, int64_t) override { _dropped.clear(); }
    void PutRight(const WrongClock& clock) override;

private:
    std::vector<RewardRecord> _records;
    std::vector<RewardRecord> _dropped;  // since the clock has leapt ahead: if it was wrong, they come back
};

}  // namespace Core

/// {"__type": "RewardItem", "Pack": {...}}, or "RewardItemExtended" with what it says beside that.
template<> struct Engine::JsonForm<Core::RewardItem> {
    static JsonTree Write(const Core::RewardItem& item, const JsonMode& mode);
    static void Read(const JsonTree& json, Core::RewardItem& item, const JsonMode& mode);
};
