#include "Game/Level/WinFlow.h"

#include "Game/Level/LevelWindows.h"
#include "Game/Sounds/SoundManager.h"

namespace Game {

DESCRIBE(WinFlow) {
    is.A<IWinFlow>();
    is.Injected<&WinFlow::_context>();
    is.Injected<&WinFlow::_windows>();
    is.Injected<&WinFlow::_levels>();
    is.Injected<&WinFlow::_starter>();
    is.Injected<&WinFlow::_items>();
    is.Injected<&WinFlow::_lives>();
    is.Injected<&WinFlow::_rewards>();
    is.Injected<&WinFlow::_profile>();
    is.Injected<&WinFlow::_events>();
    is.Injected<&WinFlow::_tracker>(Optional);
    is.Injected<&WinFlow::_adverts>(Optional);
    is.Injected<&WinFlow::_home>(Optional);
}

/// The reward is the player's before anything is shown, so that nobody loses it by closing the game. Whatever goes
/// wrong after that, he goes on.
Task<> WinFlow::Do() {
    for (ILevelEvent* event : _events) event->OnLevelWon(_context->Level().Index);
    _lives->EndLevel();
    _reward = GetLevelReward(1);
    if (_tracker) _tracker->TrackWin();
    Give(_reward);
    try {
        co_await TryPlayInterstitial(_adverts, "AdInterLevelWin");
        co_await ShowWinWindow();
    } catch (const Canceled&) {
        if (_context->EndToken().IsCanceled()) throw;
    } catch (...) { Log::Exception(std::current_exception()); }
    if (_home)
        _home->Enter(_reward);
    else
        _starter->Play(_levels->GetCurrentLevelConfig());
}

/// Supplies for every block, and coins. Only the coins are doubled.
Packs WinFlow::GetLevelReward(int factor) const {
    constexpr int Coins = 4;
    Packs reward = {ConsumablePack(_items->Soft, _context->Level().BlocksCount()),
                    ConsumablePack(_items->Hard, Coins * factor)};
    for (const ILevelEvent* event : _events) {
        const Packs prize = event->GetRewardForLevel(_context->Level().Index);
        reward.insert(reward.end(), prize.begin(), prize.end());
    }
    return reward;
}

void WinFlow::Give(const Packs& packs) {
    std::vector<Reward> rewards;
    for (const Pack& pack : packs) rewards.push_back(Reward({pack}));
    const std::string payload = Transaction(packs, TransactionSource::LEVEL_COMPLETE).Payload;
    _rewards->Apply({payload, std::move(rewards), TransactionSource::LEVEL_COMPLETE}).Forget();
    _profile->Save(true);
}

Task<> WinFlow::ShowWinWindow() {
    IAdvertPlacement* advert = FindReadyAdvert(_adverts, "AdWinScreenDoubling");
    if (advert) advert->Display();
    SoundMediator::Notify(AudioType::LevelWin);
    const auto window =
        _windows->Show(std::make_shared<WinWindowModel>(_context->Level().Index, _reward, advert != nullptr));
    if (co_await window->Wait(_context->EndToken()) == WinAnswer::GetX2 && co_await advert->Watch()) {
        Give({ConsumablePack(_items->Hard, GetLevelReward(2)[1].Value - _reward[1].Value)});
        _reward = GetLevelReward(2);
        window->PlayRewardedAdWatched(_reward);
        co_await window->Wait(_context->EndToken());
    }
    _windows->Hide(*window);
}

}  // namespace Game
