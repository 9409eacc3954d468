#pragma once

#include <memory>

#include "Core/Player/Items/ItemManager.h"

namespace Core {

/// A temporary increase of an item's maximum, or decrease of its recharge interval.
struct RechargeModification {
    DESCRIBED_STRUCT(RechargeModification)
    int Amount = 0;
    int64_t Expire = -1;  ///< in Unix seconds; never if negative
};

/// The saved state of an item that recharges: when its next unit started to recharge, and its modifications.
class RechargeableRecord final : public ProfileRecord {
    DESCRIBED(RechargeableRecord)
public:
    RechargeableRecord() = default;
    explicit RechargeableRecord(ItemReference item);
    std::string Key() const { return _reference.Guid(); }

    int64_t Timestamp() const { return _timestamp; }
    void SetTimestamp(int64_t timestamp) { Set(_timestamp, timestamp); }
    int GetCapacityIncrease() { return Sum(_capacity); }
    int GetIntervalDecrease() { return Sum(_interval); }
    void IncreaseCapacity(int amount, int64_t expiry) { Add(_capacity, amount, expiry); }
    void DecreaseInterval(int amount, int64_t expiry) { Add(_interval, amount, expiry); }

private:
    static int Sum(std::vector<RechargeModification>& list);  ///< removes expired ones
    static void Add(std::vector<RechargeModification>& list, int amount, int64_t expiry);

    ItemReference _reference;
    int64_t _timestamp = 0;
    std::vector<RechargeModification> _capacity;
    std::vector<RechargeModification> _interval;
};

class RechargeableProfile final : public ProfileRecord {
    DESCRIBED(RechargeableProfile)
public:
    std::shared_ptr<RechargeableRecord> Get(const ItemReference& item);

private:
    OrderedDictionary<std::string, std::shared_ptr<RechargeableRecord>> _rechargeables;
};

/// An item that refills by itself, one unit at a time, even while the game is closed.
class Rechargeable {
public:
    Rechargeable(ItemManager& items, RechargeableConfig config, std::shared_ptr<RechargeableRecord> record)
        : _items(items), _config(std::move(config)), _record(std::move(record)) {}

    const ItemReference& Item() const { return _config.Item; }
    int Current() const { return static_cast<int>(_items.Amount(_config.Item)); }
    int Maximum() const { return _config.Maximum + _record->GetCapacityIncrease(); }
    int Interval() const { return std::max(_config.Interval - _record->GetIntervalDecrease(), 1); }
    float Balance() const { return static_cast<float>(Current()) / static_cast<float>(Maximum()); }

    /// Returns the seconds until the next unit, or with `full`, until the maximum; -1 if that is reached already.
    int64_t GetRechargeTime(bool full) const;

    /// Makes the next unit available this many seconds sooner.
    void Recalculate(int64_t seconds) { _record->SetTimestamp(_record->Timestamp() - seconds); }

    void Tick();
    void OnItemChange(const ItemEvent& event);
    RechargeableRecord& Record() const { return *_record; }

private:
    ItemManager& _items;
    RechargeableConfig _config;
    std::shared_ptr<RechargeableRecord> _record;
};

class RechargeableEvent final : public Event {
public:
    static constexpr std::string_view MODIFIED = "RechargeableEvent.MODIFIED";
    explicit RechargeableEvent(const Core::Rechargeable& rechargeable) : Event(MODIFIED), Rechargeable(rechargeable) {}
    const Core::Rechargeable& Rechargeable;
};

/// All items that recharge. Those of `ItemConfig` are registered once the profile is loaded.
class RechargeManager final : public Object, public ITickable {
    DESCRIBED(RechargeManager)
public:
    Rechargeable* Get(const ItemReference& item) const;
    void IncreaseCapacity(const ItemReference& item, int amount, int64_t expiry);
    void DecreaseInterval(const ItemReference& item, int amount, int64_t expiry);
    void Recalculate(const ItemReference& item, int64_t seconds);
    void RefillAll();

    /// Starts or stops recharging these items. Registering an item twice is logged as an error and has no effect.
    void Register(const std::vector<RechargeableConfig>& rechargeables, RechargeableProfile& profile);
    void Register(const RechargeableConfig& config, std::shared_ptr<RechargeableRecord> record);
    void Unregister(const std::vector<RechargeableConfig>& rechargeables);
    void Unregister(const RechargeableConfig& config);

    void Tick() override;

private:
    void Initialize();
    void OnItemChange(const ItemEvent& event);
    template<class Function> void Modify(const ItemReference& item, const Function& function);

    EventDispatcher* _dispatcher = nullptr;
    ProfileManager* _profile = nullptr;
    ItemManager* _items = nullptr;
    ItemConfig* _config = nullptr;
    std::vector<std::unique_ptr<Rechargeable>> _rechargeables;
};

}  // namespace Core
