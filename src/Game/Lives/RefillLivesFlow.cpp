#include "Game/Lives/RefillLivesFlow.h"

#include "Engine/Loop/TaskExtensions.h"

namespace Game {

DESCRIBE(RefillLivesFlow) {
    is.Marked(Service{});
    is.Injected<&RefillLivesFlow::_windows, &RefillLivesFlow::_lives, &RefillLivesFlow::_adverts>();
    is.Injected<&RefillLivesFlow::_bank>(Optional);
}

/// Who comes back from the bank finds the window again, with what he can pay now.
Task<> RefillLivesFlow::Do(std::string source, CancelToken token, RefillLivesTerms terms) {
    while (true) {
        const auto window = _windows->Show(std::make_shared<RefillLivesWindowModel>(source, terms));
        const RefillLivesAnswer answer = co_await window->Wait(token);
        co_await EndOf(window->HideCompletion()).Until(token);
        if (!window->ShowCompletion().HasSucceeded()) throw Canceled();  // who asks until he has a life would never end
        if (answer == RefillLivesAnswer::WatchAds && co_await _adverts->Watch(terms.Advert) == AdvertResult::Success)
            _lives->GiveLife("watch_ads");
        if (answer != RefillLivesAnswer::OpenBank || !_bank) co_return;
        co_await _bank->Show(terms.BankSource);
        if (terms.IsOneEnough && _lives->HasLives()) co_return;
    }
}

}  // namespace Game
