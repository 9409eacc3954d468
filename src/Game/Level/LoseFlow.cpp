#include "Game/Level/LoseFlow.h"

namespace Game {

DESCRIBE(LoseFlow) {
    is.A<ILoseFlow>();
    is.Marked(Service{"level"});
    is.Injected<&LoseFlow::_context, &LoseFlow::_dispatcher, &LoseFlow::_windows, &LoseFlow::_starter,
                &LoseFlow::_config, &LoseFlow::_itemConfig, &LoseFlow::_items, &LoseFlow::_lives, &LoseFlow::_refill,
                &LoseFlow::_tracker, &LoseFlow::_followers, &LoseFlow::_steps, &LoseFlow::_helps,
                &LoseFlow::_adverts>();
    is.Injected<&LoseFlow::_bank>(Optional);
}

Task<> LoseFlow::Do(BoardsManager& boards) {
    _boards = &boards;
    _hasCostLife.reset();
    return Run();
}

/// The advert that is offered after a loss: to continue the level, or later to get a life for another attempt.
static constexpr const char* LOSS_ADVERT = "AdOutOfSpace";

/// Asks the player to continue. If that throws an exception, goes on with `TryAgain`, and if that throws one too, goes
/// home, so that the player is never left on a lost board. An advert that was offered for this loss stays available,
/// even if the player earns coins in the bank meanwhile.
Task<> LoseFlow::Run() {
    const Handle offer = _adverts->KeepOffer(LOSS_ADVERT);
    for (const auto step : {&LoseFlow::AskToContinue, &LoseFlow::TryAgain}) {
        try {
            co_return co_await (this->*step)();
        } catch (const Canceled&) {
            if (_context->EndToken().IsCanceled()) throw;
        } catch (...) { Log::Exception(std::current_exception()); }
    }
    _starter->Leave();
}

Task<> LoseFlow::AskToContinue() {
    std::vector<Handle> offers;
    for (ILossHelp* help : _helps) {
        if (Handle offer = help->Offer()) offers.push_back(std::move(offer));
    }
    const Pack price = ConsumablePack(_itemConfig->Hard, _config->Cost(_continueCount));
    switch (co_await ShowOutOfSpace(price, !offers.empty())) {
        case OutOfSpaceAnswer::Continue:
            DispatchEvent(LoseScreenEvent::OUT_OF_SPACE_TAP_CONTINUE, price.Value);
            if (_items->Apply({{price.Negate()}, "out_of_space", _tracker->GameId()})) {
                DispatchEvent(LoseScreenEvent::OUT_OF_SPACE_CONTINUE, price.Value);
                co_return co_await ContinueGame();
            }
            if (!_bank) break;
            co_await _bank->Show("coins_buy_space");
            co_return co_await AskToContinue();
        case OutOfSpaceAnswer::ContinueWithAd: {
            const AdvertResult result = co_await _adverts->Watch(LOSS_ADVERT);
            if (result == AdvertResult::Success) co_return co_await ContinueGame();
            if (result == AdvertResult::Dismiss) break;  // closing the advert early means giving up, and costs a life
            co_return co_await AskToContinue();          // the advert has failed, so the player may choose again
        }
        case OutOfSpaceAnswer::Exit:
            for (ILevelFollower* follower : _followers) follower->OnLevelGivenUp(_context->Level().Index);
            break;
    }
    co_await TryAgain();
}

/// Offers an advert for the first loss in a level, but not for later ones.
Task<OutOfSpaceAnswer> LoseFlow::ShowOutOfSpace(Pack price, bool showOffer) {
    DispatchEvent(LoseScreenEvent::OUT_OF_SPACE_SHOW, price.Value);
    const bool canWatch = _boards->LoseCount == 1;
    return _windows->Ask(
        std::make_shared<OutOfSpaceWindowModel>(canWatch, showOffer, price, _boards->CurrentBoard().Model().Hand),
        _context->EndToken());
}

Task<> LoseFlow::ContinueGame() {
    ++_continueCount;
    _tracker->TrackOutOfSpace();
    return _boards->CurrentBoard().ContinueGame();
}

/// Takes a life. A loss costs only one, even if `TryAgain` runs again after an error.
void LoseFlow::TakeLife() {
    if (_hasCostLife) return;
    _lives->EndLevel();
    _hasCostLife = _lives->RemoveLives(1, "level_loss");
}

/// Shows the window until the player has a life for another attempt, or goes home. A player who has just got a life
/// starts without being asked again.
Task<> LoseFlow::TryAgain() {
    TakeLife();
    while (true) {
        DispatchEvent(LoseScreenEvent::TRY_AGAIN_SHOW);
        const auto answer = co_await _windows->Ask(
            std::make_shared<TryAgainWindowModel>(_context->Level().Index, *_hasCostLife), _context->EndToken());
        if (answer == TryAgainAnswer::Exit) co_return co_await End(false, [this] { _starter->Leave(); });
        DispatchEvent(LoseScreenEvent::TRY_AGAIN_TAP_CONTINUE);
        if (!_lives->HasLives()) {
            co_await _refill->Do("try_again", _context->EndToken(),
                                 {.Advert = LOSS_ADVERT,
                                  .BankSource = "coins_buy_lives",
                                  .GameId = _tracker->GameId(),
                                  .StopsWithOneLife = true});
        }
        if (_lives->HasLives()) break;
    }
    DispatchEvent(LoseScreenEvent::TRY_AGAIN_CONTINUE);
    co_await End(true, [this] { _starter->Play(_context->Level()); });
}

Task<> LoseFlow::End(bool triesAgain, std::function<void()> leave) {
    _tracker->TrackLose(triesAgain);
    for (ILevelEndStep* step : _steps) co_await step->AfterLevel(false);
    leave();
}

void LoseFlow::DispatchEvent(std::string_view event, int64_t price) {
    _dispatcher->Dispatch(LoseScreenEvent(event, static_cast<int>(price), _boards->CurrentBoard().Index));
}

}  // namespace Game
