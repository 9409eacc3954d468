/*
 * Builds transactions and the contexts that accompany them. A transaction merges its packs,
 * receives a new payload and always starts with a context, while contexts look up running flights
 * and anchors by the item's GUID.
 */
#include "Core/Player/Items/Transaction.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>

#include "Core/Basics/Random/Random.h"
#include "Engine/Device/Device.h"

namespace Core {

DESCRIBE(TransactionContext) {}
DESCRIBE(AnchorContext) { is.A<TransactionContext>(); }
DESCRIBE(PositionTransactionContext) { is.A<TransactionContext>(); }
DESCRIBE(LocationTransactionContext) { is.A<TransactionContext>(); }
DESCRIBE(BasicTransactionContext) { is.A<TransactionContext>(); }

namespace {

/// Waits for all flights, including those that fail or are cancelled.
Task<> WaitForAll(std::vector<Task<>> flights) {
    // The coroutine owns its copy of the list, so flights added to the context later are not
    // awaited.
    for (const Task<>& flight : flights) {
        try {
            co_await flight;
        } catch (...) {}
    }
}

}  // namespace

Task<> TransactionContext::GetAnimationSource(const ItemReference& item) const {
    const auto found = _flights.find(item.Guid());
    // Without flights the returned task is already done.
    return found == _flights.end() ? Done() : WaitForAll(found->second);
}

void AnchorContext::AddPacks(const Packs& packs) {
    for (const Pack& pack : packs) {
        // Other packs get no anchor here, and `GetAnchor` falls back to the default for unknown
        // keys.
        if (pack.IsCounted() && pack.Value >= 1) AddAnchor(pack.Reference.Guid(), "pack_" + pack.Reference.Guid());
    }
}

const std::string& AnchorContext::GetAnchor(const std::string& key) const {
    const auto found = _anchors.find(key);
    return found == _anchors.end() ? _defaultAnchor : found->second;
}

std::string NewPayload() {
    // Pads the number to ten digits, the length of the largest `int32_t`: 42 becomes 0000000042.
    return fmt::format("{}:{:010}", Current<Chance>().NewGuid(),
                       UnseededRandom().Next(0, std::numeric_limits<int32_t>::max()));
}

Transaction::Transaction(const Core::Packs& packs, std::string source, std::optional<std::string> gameId,
                         std::shared_ptr<TransactionContext> context)
    : Packs(MergePacks(packs)),
      Source(std::move(source)),
      GameId(std::move(gameId)),
      Context(context ? std::move(context) : std::make_shared<TransactionContext>()),
      Payload(NewPayload()) {}

// Also true without any packs, or if merged amounts cancel out, such as 5 and -5.
bool Transaction::Empty() const { return std::ranges::all_of(Packs, &Pack::Empty); }

}  // namespace Core
