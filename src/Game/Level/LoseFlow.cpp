#include "Game/Level/LoseFlow.h"

namespace Game {

DESCRIBE(LoseFlow) {
    is.A<ILoseFlow>();
    is.Injected<&LoseFlow::_context>();
    is.Injected<&LoseFlow::_windows>();
    is.Injected<&LoseFlow::_starter>();
    is.Injected<&LoseFlow::_config>();
    is.Injected<&LoseFlow::_itemConfig>();
    is.Injected<&LoseFlow::_items>();
    is.Injected<&LoseFlow::_lives>();
    is.Injected<&LoseFlow::_events>();
    is.Injected<&LoseFlow::_bank>(Optional);
    is.Injected<&LoseFlow::_adverts>(Optional);
    is.Injected<&LoseFlow::_offer>(Optional);
    is.Injected<&LoseFlow::_home>(Optional);
    is.Injected<&LoseFlow::_tracker>(Optional);
    is.Injected<&LoseFlow::_loseTracker>(Optional);
}

Task<> LoseFlow::Do(BoardsManager& boards) {
    _boards = &boards;
    return Run();
}

/// Whatever goes wrong, the player is not left on a dead board.
Task<> LoseFlow::Run() {
    try {
        co_await AskToContinue();
        co_return;
    } catch (const Canceled&) {
        if (_context->EndToken().IsCanceled()) throw;
    } catch (...) { Log::Exception(std::current_exception()); }
    co_await TryAgain();
}

Task<> LoseFlow::AskToContinue() {
    const bool showOffer = _offer && _offer->TryProduce();
    const Finally endOffer([&] {
        if (showOffer) _offer->Fulfill();
    });
    const Pack price = ConsumablePack(_itemConfig->Hard, _config->Cost(_continueCount));
    switch (co_await ShowOutOfSpace(price, showOffer)) {
        case OutOfSpaceAnswer::Continue:
            Track("out_of_space_tap_continue", static_cast<int>(price.Value));
            if (_items->Apply({{price.Negate()}, "out_of_space", _tracker ? _tracker->GameId() : ""})) {
                Track("out_of_space_continue", static_cast<int>(price.Value));
                co_return co_await ContinueGame();
            }
            if (!_bank) break;
            co_await _bank->Show("coins_buy_space");
            co_return co_await AskToContinue();
        case OutOfSpaceAnswer::ContinueWithAd:
            if (auto* advert = FindAdvert(); advert && co_await advert->Watch()) co_return co_await ContinueGame();
            break;
        case OutOfSpaceAnswer::Exit:
            for (ILevelEvent* event : _events) event->OnLevelGivenUp(_context->Level().Index);
            break;
    }
    _lives->EndLevel();
    _lives->RemoveLives(1, "level_loss");
    co_await TryAgain();
}

/// An advert helps only the first time.
Task<OutOfSpaceAnswer> LoseFlow::ShowOutOfSpace(Pack price, bool showOffer) {
    Track("out_of_space_show", static_cast<int>(price.Value));
    IAdvertPlacement* advert = _boards->LoseCount == 1 ? FindAdvert() : nullptr;
    if (advert) advert->Display();
    return Ask(std::make_shared<OutOfSpaceWindowModel>(advert != nullptr, showOffer, price,
                                                       _boards->CurrentBoard().Model().Hand));
}

Task<> LoseFlow::ContinueGame() {
    if (_tracker) _tracker->TrackOutOfSpace();
    ++_continueCount;
    return _boards->CurrentBoard().ContinueGame();
}

/// The window comes back until the player has a life to try again with, or goes home.
Task<> LoseFlow::TryAgain() {
    while (true) {
        Track("try_again_show");
        const auto answer = co_await Ask(std::make_shared<TryAgainWindowModel>(_context->Level().Index));
        if (answer == TryAgainAnswer::Exit && _home) {
            if (_tracker) _tracker->TrackLevelLose();
            co_await TryPlayInterstitial(_adverts, "AdInterLevelLoss");
            co_return _home->Enter({});
        }
        Track("try_again_tap_continue");
        if (_lives->HasLives()) break;
        co_await RefillLives();
    }
    Track("try_again_continue");
    if (_tracker) _tracker->TrackStartFromLose();
    co_await TryPlayInterstitial(_adverts, "AdInterLevelLoss");
    _starter->Play(_context->Level());
}

Task<> LoseFlow::RefillLives() {
    switch (co_await Ask(std::make_shared<RefillLivesWindowModel>("try_again", FindAdvert() != nullptr))) {
        case RefillLivesAnswer::OpenBank:
            if (_bank) co_await _bank->Show("coins_buy_lives");
            break;
        case RefillLivesAnswer::WatchAds:
            if (auto* advert = FindAdvert(); advert && co_await advert->Watch()) _lives->AddLives(1, "watch_ads");
            break;
        case RefillLivesAnswer::BoughtLives:
        case RefillLivesAnswer::Exit: break;
    }
}

}  // namespace Game
