#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "Core/Player/Items/Pack.h"
#include "Engine/Basics/Geometry.h"

namespace Core {

/// The reasons for transactions, which analytics and animations use. Modules add their own.
struct TransactionSource {
    static constexpr const char* ADMIN = "admin";
    static constexpr const char* INITIAL = "initial";
    static constexpr const char* RECHARGE = "recharge";
    static constexpr const char* REFILL = "refill";
    static constexpr const char* EXPIDITION_COMPLETE = "expedition_complete";
    static constexpr const char* LEVEL_COMPLETE = "level_win";
    static constexpr const char* LEVEL_UP = "levelup";
};

/// How a transaction is shown. Counters wait until the flights of their item have arrived.
class TransactionContext : public Object {
    DESCRIBED(TransactionContext)
public:
    explicit TransactionContext(std::optional<TaskSource<>> animationSource = {})
        : AnimationSource(std::move(animationSource)) {}
    const std::optional<TaskSource<>> AnimationSource;  ///< if given, items start to fly when it completes

    void AddAnimationSource(const ItemReference& item, Task<> flight) {
        _flights[item.Guid()].push_back(std::move(flight));
    }

    /// Completes when all current flights of the item have ended, including those that fail or are cancelled.
    Task<> GetAnimationSource(const ItemReference& item) const;

private:
    std::map<std::string, std::vector<Task<>>> _flights;
};

/// A context that lets items fly from scene objects with an `Anchor`.
class AnchorContext final : public TransactionContext {
    DESCRIBED(AnchorContext)
public:
    /// `anchorID` is used for all items without an anchor of their own.
    explicit AnchorContext(std::string anchorID = {}, std::optional<TaskSource<>> source = {})
        : TransactionContext(std::move(source)), _defaultAnchor(std::move(anchorID)) {}

    void AddAnchor(const std::string& key, std::string anchorID) { _anchors[key] = std::move(anchorID); }

    /// Lets each of these packs fly from the view that shows it.
    void AddPacks(const Packs& packs);
    const std::string& GetAnchor(const std::string& key) const;  ///< empty if there is none

private:
    const std::string _defaultAnchor;
    std::map<std::string, std::string> _anchors;
};

/// Returns a context that lets all items fly from this anchor.
inline std::shared_ptr<TransactionContext> FlyFrom(std::string anchorID) {
    return std::make_shared<AnchorContext>(std::move(anchorID));
}

/// A context that lets items fly from a position in the interface's world, where (0, 0) is the centre of the screen.
class PositionTransactionContext final : public TransactionContext {
    DESCRIBED(PositionTransactionContext)
public:
    explicit PositionTransactionContext(Vector2 position = {}, std::optional<TaskSource<>> source = {})
        : TransactionContext(std::move(source)), Position(position) {}
    const Vector2 Position;
};

/// A context that lets items fly from a position in the world of the boards or of the street.
class LocationTransactionContext final : public TransactionContext {
    DESCRIBED(LocationTransactionContext)
public:
    explicit LocationTransactionContext(Vector2 worldPosition, std::optional<TaskSource<>> source = {})
        : TransactionContext(std::move(source)), WorldPosition(worldPosition) {}
    const Vector2 WorldPosition;
};

/// A context that lets items fly from the centre of the screen. Items that testers give themselves always do so.
class BasicTransactionContext final : public TransactionContext {
    DESCRIBED(BasicTransactionContext)
};

/// Returns a new unique ID for a grant, a transaction or a session.
std::string NewPayload();

/// A change of what the player owns.
struct Transaction {
    Transaction(const Packs& packs, std::string source, std::optional<std::string> gameId = {},
                std::shared_ptr<TransactionContext> context = {});

    Core::Packs Packs;  ///< merged
    std::string Source;
    std::optional<std::string> GameId;            ///< the level in which it happened
    std::shared_ptr<TransactionContext> Context;  ///< never null
    std::string Payload;                          ///< unique ID of the transaction, or of the reward that it grants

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
