#pragma once

#include <functional>

#include "Core/Basics/AssetReference.h"
#include "Core/Player/Profile/ProfileRecord.h"
#include "Game/Game.h"

namespace Game {

class OfferConfig;
using OfferReference = AssetReference<OfferConfig>;

enum class OfferStatus {
    Unknown = 0,    ///< not produced yet
    Initial = 10,   ///< running
    Timeout = 100,  ///< its time has run out
    Applied = 200,  ///< ended by a tester
    Success = 300,
    Failure = 400
};

/// Bit flags: how long a record is kept after its last event. `KeepLast` keeps the newest record of an offer forever.
enum class OfferRetention { KeepD7 = 1, KeepD14 = 2, KeepD30 = 4, KeepD180 = 8, KeepLast = 16 };

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::OfferStatus> = Engine::Names<Game::OfferStatus>({
    {Game::OfferStatus::Unknown, "Unknown"},
    {Game::OfferStatus::Initial, "Initial"},
    {Game::OfferStatus::Timeout, "Timeout"},
    {Game::OfferStatus::Applied, "Applied"},
    {Game::OfferStatus::Success, "Success"},
    {Game::OfferStatus::Failure, "Failure"},
});

namespace Game {

/// Additional data in the records of one kind of offer.
class OfferData : public ProfileRecord {
    DESCRIBED(OfferData)
};

/// Data of one kind of offer that is kept longer than the single records.
class OfferPreferences : public ProfileRecord {
    DESCRIBED(OfferPreferences)
};

/// The saved state of one offer.
class OfferRecord final : public ProfileRecord {
    DESCRIBED(OfferRecord)
public:
    OfferRecord() = default;
    OfferRecord(OfferReference reference, int number, OfferRetention retention)
        : _reference(std::move(reference)), _number(number), _retention(retention) {}

    const OfferReference& Reference() const { return _reference; }
    int Number() const { return _number; }  ///< counts the offers of its kind, from 1
    OfferRetention Retention() const { return _retention; }
    const std::string& SegmentGUID() const { return _segment; }
    void SetSegmentGUID(std::string guid) { Set(_segment, std::move(guid)); }
    const std::vector<std::string>& Purchases() const { return _purchases; }
    void SavePurchase(const std::string& productID) {
        _purchases.push_back(productID);
        SetDirty();
    }
    int CountPurchases(const std::string& productID) const;

    // Unix seconds, or 0.
    int64_t ProduceTimestamp() const { return _produced; }
    void SetProduceTimestamp(int64_t time) { Set(_produced, time); }
    int64_t DisplayTimestamp() const { return _displayed; }
    void SetDisplayTimestamp(int64_t time) { Set(_displayed, time); }
    int64_t FulfillTimestamp() const { return _fulfilled; }
    void SetFulfillTimestamp(int64_t time) { Set(_fulfilled, time); }

    OfferStatus Status() const { return _status; }
    void SetStatus(OfferStatus status) { Set(_status, status); }
    bool IsFulfill() const { return _status >= OfferStatus::Timeout; }
    bool IsUntouched() const;  ///< whether it has no purchases, and its data is unchanged
    void CorrectTimes(int64_t now);

    /// Returns the additional data, which is created on the first call.
    template<class Data> Data& GetData() {
        if (!dynamic_cast<Data*>(_data.get())) _data = std::make_shared<Data>();
        return static_cast<Data&>(*_data);
    }

private:
    OfferReference _reference;
    int _number = 0;
    OfferRetention _retention{};
    std::string _segment;
    std::vector<std::string> _purchases;
    int64_t _produced = 0;
    int64_t _displayed = 0;
    int64_t _fulfilled = 0;
    OfferStatus _status = OfferStatus::Unknown;
    std::shared_ptr<OfferData> _data;
};

/// The records of the offers that the player has had, the oldest first.
class OfferProfile final : public ProfileRecord, public IClockListener {
    DESCRIBED(OfferProfile)
public:
    const std::vector<std::shared_ptr<OfferRecord>>& Offers() const { return _offers; }

    using Predicate = std::function<bool(const OfferRecord&)>;
    const OfferRecord* Get(const OfferReference& reference, const Predicate& fits = {}) const;  ///< the newest, or null
    int Count(const OfferReference& reference, const Predicate& fits = {}) const;
    std::vector<std::shared_ptr<OfferRecord>> Where(const Predicate& fits) const;  ///< the newest first

    std::shared_ptr<OfferRecord> Create(const OfferReference& reference, OfferRetention retention);
    void Erase(const OfferRecord& record);
    void Clean();  ///< removes ended offers that need not be kept any longer
    void CorrectTimes(const WrongClock& clock) override;

    /// Returns the preferences of this type, which are created on the first call.
    template<class Preferences> Preferences& Get() {
        for (const auto& preferences : _preferences) {
            if (auto* found = dynamic_cast<Preferences*>(preferences.get())) return *found;
        }
        SetDirty();
        return static_cast<Preferences&>(*_preferences.emplace_back(std::make_shared<Preferences>()));
    }

private:
    std::vector<std::shared_ptr<OfferPreferences>> _preferences;
    std::vector<std::shared_ptr<OfferRecord>> _offers;
};

}  // namespace Game
