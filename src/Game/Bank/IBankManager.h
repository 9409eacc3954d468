#pragma once

#include <optional>

#include "Core/Player/Items/Item.h"
#include "Game/Game.h"

namespace Game {

/// The result of a visit to the bank. Lower values are better.
enum class BankResult { Success = 0, Failure = 100, Cancel = 500, Unknown = 1000 };

/// Flags.
enum class BankOption {
    Undefined = 0,
    AutoClose = 1,  ///< closes the bank after every attempt to buy something
    ShowClose = 2   ///< shows a button that closes the bank
};

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::BankResult> = Engine::Names<Game::BankResult>({
    {Game::BankResult::Success, "Success"},
    {Game::BankResult::Failure, "Failure"},
    {Game::BankResult::Cancel, "Cancel"},
    {Game::BankResult::Unknown, "Unknown"},
});
template<>
inline constexpr auto Engine::NamesOf<Game::BankOption> = Engine::Names<Game::BankOption>({
    {Game::BankOption::Undefined, "Undefined"},
    {Game::BankOption::AutoClose, "AutoClose"},
    {Game::BankOption::ShowClose, "ShowClose"},
});

namespace Game {

/// Sells coins and other items. There can be several banks; without an ID, the default one opens.
///
/// The task completes when the bank has closed. Its result is the best one of all purchases, or `Unknown` if there were
/// none. A bank that is already open stays open, whichever one is requested.
class IBankManager {
public:
    virtual ~IBankManager() = default;

    /// If not set, the bank's own options apply.
    using Options = std::optional<BankOption>;
    virtual Task<BankResult> Show(std::string source, Options options = {}) = 0;
    virtual Task<BankResult> Show(std::string bankID, std::string source, Options options = {}) = 0;

    /// Opens the bank that sells this item, for players who have too little of it.
    virtual Task<BankResult> Show(ItemReference item, std::string source, Options options = {}) = 0;
    virtual void Hide() = 0;
};

}  // namespace Game
