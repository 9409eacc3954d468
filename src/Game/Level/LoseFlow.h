#pragma once

#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Items/GameItems.h"
#include "Game/Level/CoreState.h"
#include "Game/Level/LevelWindows.h"
#include "Game/Level/OutOfSpaceConfig.h"
#include "Game/Lives/RefillLivesWindow.h"

namespace Game {

/// What follows a full hand. Who pays or watches an advert goes on with some blocks on the shelf, and each time that
/// costs more. Everybody else loses a life, and tries again or goes home.
class LoseFlow final : public Object, public ILoseFlow {
    DESCRIBED(LoseFlow)
public:
    Task<> Do(BoardsManager& boards) override;

private:
    Task<> Run();
    Task<> AskToContinue();
    Task<OutOfSpaceAnswer> ShowOutOfSpace(Pack price, bool showOffer);
    Task<> ContinueGame();
    Task<> TryAgain();
    Task<> RefillLives();
    IAdvertPlacement* FindAdvert() const { return FindReadyAdvert(_adverts, "AdOutOfSpace"); }
    void Track(std::string event, int price = 0) {
        if (_loseTracker) _loseTracker->Track(std::move(event), price);
    }

    /// Opens a window, waits for its answer, and closes it.
    template<class Model> Task<typename Model::Answer> Ask(std::shared_ptr<Model> model) {
        _windows->Show(model);
        const auto answer = co_await model->Wait(_context->EndToken());
        _windows->Hide(*model);
        co_return answer;
    }

    CoreStateContext* _context = nullptr;
    WindowManager* _windows = nullptr;
    LevelStarter* _starter = nullptr;
    OutOfSpaceConfig* _config = nullptr;
    GameItemConfig* _itemConfig = nullptr;
    ItemManager* _items = nullptr;
    LivesManager* _lives = nullptr;
    std::vector<ILevelEvent*> _events;
    IBankManager* _bank = nullptr;
    IAdvertManager* _adverts = nullptr;
    IHardLevelOffer* _offer = nullptr;
    IHomeScreen* _home = nullptr;
    ILevelTracker* _tracker = nullptr;
    ILoseScreenTracker* _loseTracker = nullptr;
    BoardsManager* _boards = nullptr;
    int _continueCount = 0;  // in this level
};

}  // namespace Game
