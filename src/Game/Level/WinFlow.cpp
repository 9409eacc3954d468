#include "Game/Level/WinFlow.h"

#include <algorithm>

#include "Engine/Loop/TaskExtensions.h"

namespace Game {

DESCRIBE(WinFlow) {
    is.A<IWinFlow>();
    is.Marked(Service{"level"});
    is.Injected<&WinFlow::_context, &WinFlow::_windows, &WinFlow::_starter, &WinFlow::_items, &WinFlow::_lives,
                &WinFlow::_rewards, &WinFlow::_tracker, &WinFlow::_followers, &WinFlow::_steps, &WinFlow::_adverts>();
    is.Injected<&WinFlow::_home>(Optional);
}

/// Saves everything together, so that the level is either won or not if the game is closed now.
///
/// The order matters. The rewards of events depend on what the player has, so they are determined only once. `TrackWin`
/// then makes home remove the supplies of earlier levels, so those of this level are given afterwards. `Give` saves at
/// once, so it comes last.
void WinFlow::Count() {
    _isCounted = true;
    for (ILevelFollower* follower : _followers) follower->OnLevelWon(_context->Level().Index);
    _lives->EndLevel();
    _reward = GetLevelReward();
    _tracker->TrackWin();
    Give(_reward);
}

/// Runs the steps that follow a level, shows the win window, and leaves the level. If a step or the window throws an
/// exception, leaves at once.
Task<> WinFlow::Do() {
    if (!_isCounted) Count();
    const Finally fly([this] { _isSeen.TrySet(); });
    try {
        for (ILevelEndStep* step : _steps) co_await step->AfterLevel(true);
        co_await ShowWinWindow();
    } catch (const Canceled&) {
        if (_context->EndToken().IsCanceled()) throw;
    } catch (...) { Log::Exception(std::current_exception()); }
    _starter->Leave(_reward);
}

/// Returns supplies for every block, coins, and the rewards of events.
Packs WinFlow::GetLevelReward() const {
    constexpr int Coins = 4;
    Packs reward = {ConsumablePack(_items->Soft, _context->Level().BlocksCount()), ConsumablePack(_items->Hard, Coins)};
    for (const ILevelFollower* follower : _followers) {
        const Packs prize = follower->GetRewardForLevel(_context->Level().Index);
        reward.insert(reward.end(), prize.begin(), prize.end());
    }
    return reward;
}

void WinFlow::DoubleCoins() {
    Pack& coins = *std::ranges::find(_reward, _items->Hard, &Pack::Reference);
    Give({coins});
    coins.Value *= 2;
}

/// Grants the packs. If home is open, their animation plays there, otherwise here once the window has been seen.
void WinFlow::Give(const Packs& packs) {
    std::vector<Reward> rewards;
    for (const Pack& pack : packs) rewards.push_back(Reward({pack}));
    const std::string payload = Transaction(packs, TransactionSource::LEVEL_COMPLETE).Payload;
    const auto flight = std::make_shared<AnchorContext>("", _isSeen);
    if (!_home || !_home->IsOpen()) flight->AddPacks(packs);
    _rewards->Apply({payload, std::move(rewards), TransactionSource::LEVEL_COMPLETE, flight}).Forget();
}

static constexpr const char* DOUBLING_ADVERT = "AdWinScreenDoubling";

Task<> WinFlow::ShowWinWindow() {
    const auto window = _windows->Show(std::make_shared<WinWindowModel>(_context->Level().Index, _reward));
    StartFlights(window).Forget();
    if (co_await window->Wait(_context->EndToken()) == WinAnswer::GetX2) {
        const AdvertResult result = co_await _adverts->Watch(DOUBLING_ADVERT);
        if (result == AdvertResult::Success) {
            DoubleCoins();
            window->PlayRewardedAdWatched(_reward);
            co_await window->Wait(_context->EndToken());
        } else if (result != AdvertResult::Dismiss) {
            co_await Delay(2.5, _context->EndToken());  // time to read the reason, which disappears with the level
        }
    }
    _windows->Hide(*window);
}

Task<> WinFlow::StartFlights(std::shared_ptr<WinWindowModel> window) {
    co_await WhenComplete(window->ShowCompletion());
    co_await Delay(0.3, _context->EndToken());
    _isSeen.TrySet();
}

}  // namespace Game
