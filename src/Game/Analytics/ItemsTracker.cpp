/*
 * Turns each completed transaction into analytics events, one for each pack that is not empty, and
 * then refreshes the user parameters for hard currency and lives if those items took part. The
 * kind of a pack decides the name of its event, the key of its value and whether the ID of the
 * game goes with it.
 */
#include "Core/Basics/Collections/Collections.h"
#include "Game/Analytics/UserParametersTracker.h"

namespace Game {

namespace {

/// Returns the names of the flags, like "Acquired, Obtained".
std::string StatusText(int64_t status) {
    // The order follows the list below. A status of 0 gives an empty text, and bits without a name
    // here are left out.
    std::string text;
    for (const auto& [flag, name] : {std::pair{Unacquired, "Unacquired"},
                                     {Acquired, "Acquired"},
                                     {Unobtained, "Unobtained"},
                                     {Obtained, "Obtained"}})
        if (status & flag) text += (text.empty() ? "" : ", ") + std::string(name);
    return text;
}

}  // namespace

/// Logs every change of the player's items.
class ItemsTracker final : public Object {
    DESCRIBED(ItemsTracker)
    void TrackTransaction(const TransactionEvent& event);
    void Track(const Transaction& transaction, const Pack& pack) const;

    ZUV* _zuv = nullptr;
    GameItemConfig* _items = nullptr;
    UserParametersTracker* _parameters = nullptr;
};
DESCRIBE(ItemsTracker) {
    is.Marked(Service{});
    is.Injected<&ItemsTracker::_zuv, &ItemsTracker::_items, &ItemsTracker::_parameters>();
    is.On<&ItemsTracker::TrackTransaction>(TransactionEvent::COMPLETE);
}

void ItemsTracker::TrackTransaction(const TransactionEvent& event) {
    const Packs& packs = event.Transaction->Packs;
    for (const Pack& pack : packs) {
        if (!pack.Empty()) Track(*event.Transaction, pack);
    }
    // Looks at empty packs too, so a parameter can be refreshed without an event. Several packs of
    // one item still cause a single update.
    const auto has = [&](const ItemReference& item) { return Contains(packs, item, &Pack::Reference); };
    if (has(_items->Hard)) _parameters->UpdateHardCurrency();
    if (has(_items->Lives)) _parameters->UpdateLives();
}

void ItemsTracker::Track(const Transaction& transaction, const Pack& pack) const {
    const std::string name = pack.Reference.AssetName();
    // Remains an empty tree if the transaction has no GameId.
    const JsonTree game = transaction.GameId ? JsonTree(*transaction.GameId) : JsonTree();
    const auto track = [&](const std::string& event, const char* key, const JsonTree& value, const JsonTree& gameId) {
        _zuv->LogEvent(event, {{"payload", transaction.Payload},
                               {"item", pack.Reference.Guid()},
                               {"item_name", name.empty() ? JsonTree() : JsonTree(name)},
                               {key, value},
                               {"source", transaction.Source},
                               {"game_id", gameId}});
    };
    // The sign goes into the name of the event, and the amount is logged without it: a consumable
    // pack of -3 gives "consumable_item_spend" with the amount 3.
    const std::string direction = pack.Value > 0 ? "hoard" : "spend";
    switch (pack.Kind) {
        case PackKind::Consumable: return track("consumable_item_" + direction, "amount", std::abs(pack.Value), game);
        case PackKind::Transient: return track("transient_item_" + direction, "amount", std::abs(pack.Value), {});
        // The value is a set of flags here, not an amount, so it is logged as text. Like transient
        // items, permanent ones leave out the game's ID even if the transaction has one.
        case PackKind::Permanent: return track("permanent", "status", StatusText(pack.Value), {});
        case PackKind::Unlimited: return track("unlimited", "period", pack.Value, game);
    }
}

}  // namespace Game
