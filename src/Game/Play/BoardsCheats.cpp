/*
 * Offers debug buttons that end a level, change who plays it, and toggle the HUD. Ending does not
 * touch the board model: it raises the board's finished signal, and the listeners of the manager
 * do the rest as after a real game. Changing the player replaces it on all boards of the level,
 * not just the current one.
 */
#include <algorithm>

#include "Core/Basics/CheatList.h"
#include "Core/Screens/HUD/HUD.h"
#include "Engine/Scene/Scene.h"
#include "Game/Play/BoardsManager.h"
#include "Game/Play/Bot.h"

namespace Game {

class BoardsCheats final : public Object, public ICheatProvider {
    DESCRIBED(BoardsCheats)
    std::vector<CheatList> Cheats() override;
    void OnBoardStarted() { _isSeen = true; }
    void End(const BoardController& board, bool isWon);
    void SetPlayerType(PlayerType type);

    BoardsManager* _manager = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    IBasicsTutorial* _tutorial = nullptr;
    bool _isSeen = false;  // whether the camera has arrived at the first board
};
DESCRIBE(BoardsCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{"level"});
    is.Injected<&BoardsCheats::_manager, &BoardsCheats::_dispatcher>();
    is.Injected<&BoardsCheats::_tutorial>(Optional);
    is.On<&BoardsCheats::OnBoardStarted>(BoardEvent::BOARD_STARTED);
}

// WIN and LOSE report the last board, WIN FRAME the current one. With three boards and the first
// in play, WIN completes the level, while WIN FRAME moves on to the second.
std::vector<CheatList> BoardsCheats::Cheats() {
    const auto button = [](std::string label, std::function<void()> act) {
        return CheatButton(std::move(label), std::move(act), CheatAction::Hide);
    };
    return {{"CORE",
             {CheatRow("End Game", {button("WIN", [this] { End(*_manager->BoardControllers().back(), true); }),
                                    button("WIN FRAME", [this] { End(_manager->CurrentBoard(), true); }),
                                    button("LOSE", [this] { End(*_manager->BoardControllers().back(), false); })}),
              CheatRow("Bot type", {button("Player", [this] { SetPlayerType(PlayerType::LocalPlayer); }),
                                    button("Bot", [this] { SetPlayerType(PlayerType::AlgorithmicBot); })}),
              CheatRow("Core UI", {button("Show UI", [this] { _dispatcher->Dispatch(Event(HUDEvent::SHOW)); }),
                                   button("Hide UI", [this] { _dispatcher->Dispatch(Event(HUDEvent::HIDE)); })})}}};
}

/// Ends the game on this board, unless the current board is not in view yet or has already ended.
void BoardsCheats::End(const BoardController& board, bool isWon) {
    // The manager deactivates the current board when it handles the signal, so a second press has
    // no effect until a board is active again.
    if (!_isSeen || !_manager->CurrentBoard().IsActive()) return;
    board.OnGameFinished(board.Index, isWon);
    if (isWon && _tutorial) _tutorial->Complete();
}

/// Hands the boards over to a bot, or back to the human player.
void BoardsCheats::SetPlayerType(PlayerType type) {
    const auto& boards = _manager->BoardControllers();
    // Also returns if there are no boards yet.
    if (std::ranges::none_of(boards, &BoardController::IsActive)) return;
    for (const auto& board : boards) {
        std::shared_ptr<IPlayer> player;
        // Each board gets a player of its own, since a player is bound to one board.
        if (type == PlayerType::AlgorithmicBot) {
            auto& bot = Current<Scene>().Create("BotPlayer").Add<BotPlayer>();
            bot.Initialize(*board, {.TurnPeriod = 0.3});
            player = Shared(bot);
        } else {
            player = std::make_shared<LocalPlayer>(*board);
        }
        board->SetPlayer(player);
        // SetPlayer does not start the player, and an active board will not be activated again
        // soon.
        player->Start();
    }
}

}  // namespace Game
