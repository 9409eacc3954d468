#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "Core/Player/Items/Pack.h"
#include "Engine/Basics/Geometry.h"

namespace Core {

/// Why items change, for statistics and for what is shown. Modules add their own.
struct TransactionSource {
    static constexpr const char* ADMIN = "admin";
    static constexpr const char* INITIAL = "initial";
    static constexpr const char* RECHARGE = "recharge";
    static constexpr const char* REFILL = "refill";
    static constexpr const char* EXPIDITION_COMPLETE = "expedition_complete";
    static constexpr const char* LEVEL_COMPLETE = "level_win";
    static constexpr const char* LEVEL_UP = "levelup";
};

/// What is shown of a transaction. Counters wait until the flights of their item have arrived.
class TransactionContext : public Object {
    DESCRIBED(TransactionContext)
public:
    explicit TransactionContext(std::optional<TaskSource<>> animationSource = {})
        : AnimationSource(std::move(animationSource)) {}
    const std::optional<TaskSource<>> AnimationSource;  ///< nothing flies before somebody sets it

    void AddAnimationSource(const ItemReference& item, Task<> flight) {
        _flights[item.Guid()].push_back(std::move(flight));
    }

    /// Ends when all that fly now have arrived, or never will.
    Task<> GetAnimationSource(const ItemReference& item) const;

private:
    std::map<std::string, std::vector<Task<>>> _flights;
};

/// Items fly from things with an `Anchor`.
class AnchorContext final : public TransactionContext {
    DESCRIBED(AnchorContext)
public:
    /// The first is for all items that have none of their own.
    explicit AnchorContext(std::string anchorID = {}, std::optional<TaskSource<>> source = {})
        : TransactionContext(std::move(source)), _usual(std::move(anchorID)) {}

    void AddAnchor(const std::string& key, std::string anchorID) { _anchors[key] = std::move(anchorID); }

    /// For packs that are shown as rewards.
    void AddPacks(const Packs& packs);
    const std::string& GetAnchor(const std::string& key) const;  ///< or empty

private:
    const std::string _usual;
    std::map<std::string, std::string> _anchors;
};

/// Everything that a transaction gives flies from this anchor.
inline std::shared_ptr<TransactionContext> FlyFrom(std::string anchorID) {
    return std::make_shared<AnchorContext>(std::move(anchorID));
}

/// Items fly from a place in the world of the interface, where (0, 0) is the middle of the screen.
class PositionTransactionContext final : public TransactionContext {
    DESCRIBED(PositionTransactionContext)
public:
    explicit PositionTransactionContext(Vector2 position = {}, std::optional<TaskSource<>> source = {})
        : TransactionContext(std::move(source)), Position(position) {}
    const Vector2 Position;
};

/// Items fly from a place in the world of the boards or of the street.
class LocationTransactionContext final : public TransactionContext {
    DESCRIBED(LocationTransactionContext)
public:
    explicit LocationTransactionContext(Vector2 worldPosition, std::optional<TaskSource<>> source = {})
        : TransactionContext(std::move(source)), WorldPosition(worldPosition) {}
    const Vector2 WorldPosition;
};

/// Items fly from the middle of the screen. So does, without any context, what testers give themselves.
class BasicTransactionContext final : public TransactionContext {
    DESCRIBED(BasicTransactionContext)
};

/// A name for what is there once: a grant, a change of items, a session.
std::string NewPayload();

/// One change of what the player owns.
struct Transaction {
    Transaction(const Packs& packs, std::string source, std::optional<std::string> gameId = {},
                std::shared_ptr<TransactionContext> context = {});

    Core::Packs Packs;  ///< merged
    std::string Source;
    std::optional<std::string> GameId;            ///< of the level in which it happened
    std::shared_ptr<TransactionContext> Context;  ///< never null
    std::string Payload;                          ///< names this change; a reward gives it its own

    bool Empty() const;
};

class TransactionEvent final : public Event {
public:
    static constexpr std::string_view COMPLETE = "TransactionEvent.COMPLETE";
    explicit TransactionEvent(std::shared_ptr<const Core::Transaction> transaction)
        : Event(COMPLETE), Transaction(std::move(transaction)) {}
    const std::shared_ptr<const Core::Transaction> Transaction;
};

}  // namespace Core
