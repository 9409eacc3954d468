#pragma once

#include <functional>

#include "Core/Basics/Assets/AssetReference.h"
#include "Core/Player/Profile/ProfileRecord.h"
#include "Game/Game.h"

namespace Game {

class OfferConfig;
using OfferReference = AssetReference<OfferConfig>;

enum class OfferStatus {
    Unknown = 0,    ///< not produced yet
    Initial = 10,   ///< it runs
    Timeout = 100,  ///< its time is over
    Applied = 200,  ///< a tester ended it
    Success = 300,
    Failure = 400
};

/// Bits. How long a record is kept after its last event; `KeepLast` keeps the newest of its offer for ever.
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

/// What one kind of offer notes down beside the usual.
class OfferData : public ProfileRecord {
    DESCRIBED(OfferData)
};

/// What one kind of offer remembers for longer than its single ones last.
class OfferPreferences : public ProfileRecord {
    DESCRIBED(OfferPreferences)
};

/// The life of one offer.
class OfferRecord final : public ProfileRecord {
    DESCRIBED(OfferRecord)
public:
    OfferRecord() = default;
    OfferRecord(OfferReference reference, int number, OfferRetention retention)
        : _reference(std::move(reference)), _number(number), _retention(retention) {}

    const OfferReference& Reference() const { return _reference; }
    int Number() const { return _number; }  ///< of its kind, from 1
    OfferRetention Retention() const { return _retention; }
    const std::string& SegmentGUID() const { return _segment; }
    void SetSegmentGUID(std::string guid) { Set(_segment, std::move(guid)); }
    const std::vector<std::string>& Purchases() const { return _purchases; }
    void SavePurchase(const std::string& productID) { _purchases.push_back(productID), SetDirty(); }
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
    bool IsUntouched() const;  ///< the player has done nothing about it
    void PutRight(int64_t now);

    /// Made when it is asked for the first time.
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

/// Every offer that the player has had, the oldest first.
class OfferProfile final : public ProfileRecord, public IGoesByTheClock {
    DESCRIBED(OfferProfile)
public:
    const std::vector<std::shared_ptr<OfferRecord>>& Offers() const { return _offers; }

    using Predicate = std::function<bool(const OfferRecord&)>;
    const OfferRecord* Get(const OfferReference& reference, const Predicate& fits = {}) const;  ///< the newest, or null
    int Count(const OfferReference& reference, const Predicate& fits = {}) const;
    std::vector<std::shared_ptr<OfferRecord>> Where(const Predicate& fits) const;  ///< the newest first

    std::shared_ptr<OfferRecord> Create(const OfferReference& reference, OfferRetention retention);
    void Erase(const OfferRecord& record);
    void Clean();  ///< drops what is over and needn't be kept
    void PutRight(const WrongClock& clock) override;

    /// Made when they are asked for the first time.
    template<class Preferences> Preferences& Get() {
        for (const auto& one : _preferences) {
            if (auto* found = dynamic_cast<Preferences*>(one.get())) return *found;
        }
        SetDirty();
        return static_cast<Preferences&>(*_preferences.emplace_back(std::make_shared<Preferences>()));
    }

private:
    std::vector<std::shared_ptr<OfferPreferences>> _preferences;
    std::vector<std::shared_ptr<OfferRecord>> _offers;
};

}  // namespace Game
