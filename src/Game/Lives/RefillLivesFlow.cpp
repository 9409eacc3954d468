#include "Game/Lives/RefillLivesFlow.h"

#include "Engine/Loop/TaskExtensions.h"

namespace Game {

DESCRIBE(RefillLivesFlow) {
    is.Marked(Service{});
    is.Injected<&RefillLivesFlow::_windows, &RefillLivesFlow::_lives, &RefillLivesFlow::_adverts>();
    is.Injected<&RefillLivesFlow::_bank>(Optional);
}

/// Opens the window again after a visit to the bank, so that the player can pay now.
Task<> RefillLivesFlow::Do(std::string source, CancelToken token, RefillLivesOptions options) {
    while (true) {
        const auto window = _windows->Show(std::make_shared<RefillLivesWindowModel>(source, options));
        const RefillLivesAnswer answer = co_await window->Wait(token);
        co_await WhenComplete(window->HideCompletion()).Until(token);
        if (!window->ShowCompletion().HasSucceeded()) throw Canceled();  // or callers might repeat this endlessly
        if (answer == RefillLivesAnswer::WatchAds && co_await _adverts->Watch(options.Advert) == AdvertResult::Success)
            _lives->GiveLife("watch_ads");
        if (answer != RefillLivesAnswer::OpenBank || !_bank) co_return;
        co_await _bank->Show(options.BankSource);
        if (options.StopsWithOneLife && _lives->HasLives()) co_return;
    }
}

}  // namespace Game
