#pragma once

#include <optional>

#include "Core/Player/Items/Item.h"
#include "Game/Game.h"

namespace Game {

/// How a visit has ended; the lowest is the best.
enum class BankResult { Success = 0, Failure = 100, Cancel = 500, Unknown = 1000 };

/// Bits.
enum class BankOption {
    Undefined = 0,
    AutoClose = 1,  ///< it closes when he has bought something, or tried to
    ShowClose = 2   ///< there is a button to leave it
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

/// Sells coins, and more. There may be several banks; the first one is that of the game.
///
/// A visit ends when the player has left, with the best that he has done there: nothing is `Unknown`. A bank that is
/// open already stays, whichever is asked for.
class IBankManager {
public:
    virtual ~IBankManager() = default;

    /// Without options, those of the bank count.
    using Options = std::optional<BankOption>;
    virtual Task<BankResult> Show(std::string source, Options options = {}) = 0;
    virtual Task<BankResult> Show(std::string bankID, std::string source, Options options = {}) = 0;

    /// The bank that sells this item, for who has too little of it.
    virtual Task<BankResult> Show(ItemReference item, std::string source, Options options = {}) = 0;
    virtual void Hide() = 0;
};

}  // namespace Game
