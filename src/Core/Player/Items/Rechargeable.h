#pragma once

#include <map>
#include <memory>

#include "Core/Player/Items/ItemManager.h"

namespace Core {

/// Adds to a maximum, or takes from an interval, for a while.
struct RechargeModification {
    DESCRIBED_STRUCT(RechargeModification)
    int Amount = 0;
    int64_t Expire = -1;  ///< a Unix second; never when negative
};

/// Since when the next unit of an item is on its way.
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
    static int Sum(std::vector<RechargeModification>& list);  ///< drops what has expired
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

/// An item that comes back by itself, one unit after another, also while the game is closed.
class Rechargeable {
public:
    Rechargeable(ItemManager& items, RechargeableConfig config, std::shared_ptr<RechargeableRecord> record)
        : _items(items), _config(std::move(config)), _record(std::move(record)) {}

    const ItemReference& Item() const { return _config.Item; }
    int Current() const { return static_cast<int>(_items.Amount(_config.Item)); }
    int Maximum() const { return _config.Maximum + _record->GetCapacityIncrease(); }
    int Interval() const { return std::max(_config.Interval - _record->GetIntervalDecrease(), 1); }
    float Balance() const { return static_cast<float>(Current()) / static_cast<float>(Maximum()); }

    /// Seconds until the next unit, or until all are there; -1 when they are.
    int64_t GetRechargeTime(bool full) const;

    /// The next unit comes so much sooner.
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

/// All items that recharge. There are none before the profile is loaded.
class RechargeManager final : public Object, public ITickable {
    DESCRIBED(RechargeManager)
public:
    Rechargeable* Get(const ItemReference& item) const;
    void IncreaseCapacity(const ItemReference& item, int amount, int64_t expiry);
    void DecreaseInterval(const ItemReference& item, int amount, int64_t expiry);
    void Recalculate(const ItemReference& item, int64_t seconds);
    void RefillAll();

    /// From now on these items come back by themselves, or no longer do. Each has one clock; a second one is an error.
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
