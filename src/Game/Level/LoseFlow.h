#pragma once

#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Adverts/Adverts.h"
#include "Game/Items/GameItems.h"
#include "Game/Level/CoreState.h"
#include "Game/Level/LevelWindows.h"
#include "Game/Level/OutOfSpaceConfig.h"
#include "Game/Lives/RefillLivesFlow.h"

namespace Game {

/// Raised for what the player sees and does after a loss.
class LoseScreenEvent final : public Event {
public:
    static constexpr std::string_view OUT_OF_SPACE_SHOW = "LoseScreenEvent.OUT_OF_SPACE_SHOW";
    static constexpr std::string_view OUT_OF_SPACE_TAP_CONTINUE = "LoseScreenEvent.OUT_OF_SPACE_TAP_CONTINUE";
    static constexpr std::string_view OUT_OF_SPACE_CONTINUE = "LoseScreenEvent.OUT_OF_SPACE_CONTINUE";
    static constexpr std::string_view TRY_AGAIN_SHOW = "LoseScreenEvent.TRY_AGAIN_SHOW";
    static constexpr std::string_view TRY_AGAIN_TAP_CONTINUE = "LoseScreenEvent.TRY_AGAIN_TAP_CONTINUE";
    static constexpr std::string_view TRY_AGAIN_CONTINUE = "LoseScreenEvent.TRY_AGAIN_CONTINUE";
    LoseScreenEvent(std::string_view type, int price, int boardIndex)
        : Event(type), Price(price), BoardIndex(boardIndex) {}
    const int Price;  ///< for continuing
    const int BoardIndex;
};

/// Handles a full hand. The player can pay or watch an advert to continue with some blocks on the shelf; the price
/// rises each time. Otherwise the player loses a life, and tries again or goes home.
class LoseFlow final : public Object, public ILoseFlow {
    DESCRIBED(LoseFlow)
public:
    Task<> Do(BoardsManager& boards) override;

private:
    Task<> Run();
    Task<> AskToContinue();
    Task<OutOfSpaceAnswer> ShowOutOfSpace(Pack price, bool showOffer);
    Task<> ContinueGame();
    void TakeLife();
    Task<> TryAgain();
    Task<> End(bool triesAgain, std::function<void()> leave);
    void DispatchEvent(std::string_view event, int64_t price = 0);

    CoreStateContext* _context = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    WindowManager* _windows = nullptr;
    ILevelStarter* _starter = nullptr;
    OutOfSpaceConfig* _config = nullptr;
    GameItemConfig* _itemConfig = nullptr;
    ItemManager* _items = nullptr;
    LivesManager* _lives = nullptr;
    RefillLivesFlow* _refill = nullptr;
    LevelTracker* _tracker = nullptr;
    std::vector<ILevelFollower*> _followers;
    std::vector<ILevelEndStep*> _steps;
    std::vector<ILossHelp*> _helps;
    IBankManager* _bank = nullptr;
    IAdvertManager* _adverts = nullptr;
    BoardsManager* _boards = nullptr;
    int _continueCount = 0;            // in this level
    std::optional<bool> _hasCostLife;  // whether this loss has cost a life; empty until that is decided
};

}  // namespace Game
