#include "Game/Lives/LivesManager.h"

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Player/Profile/ClockWatch.h"

namespace Game {

DESCRIBE(LivesConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/lives"});
    is.Stored<&LivesConfig::_livesCosts>("LivesCosts");
}
DESCRIBE(LivesRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&LivesRecord::_startLevelTime, SinceForm>("StartLevelTime");
}
DESCRIBE(LivesManager) {
    is.A<ISetupable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Lives}, .Dependency = {SetupID::Profile}});
    is.Injected<&LivesManager::_items, &LivesManager::_itemConfig, &LivesManager::_config, &LivesManager::_recharge,
                &LivesManager::_profile, &LivesManager::_tracker>();
    is.On<&LivesManager::OnItemChange>(ItemEvent::CHANGE);
    is.On<&LivesManager::OnClockCorrected>(ClockEvent::CORRECTED);
}

int LivesConfig::GetLivesCost(int missing) const {
    if (missing <= 0 || _livesCosts.empty()) return 0;
    return _livesCosts[std::min(static_cast<size_t>(missing), _livesCosts.size()) - 1];
}

// ---- Levels --------------------------------------------------------------------------------------------------------

void LivesManager::StartLevel() { Record().SetStartLevelTime(TimeMachine::NowUnixSeconds()); }

/// Takes a life if the game was closed during a level. This life has been recharging since the level began. If lives
/// were already missing, their timer has been running all the time and stays as it is.
Task<bool> LivesManager::Setup() {
    if (const int64_t started = Record().StartLevelTime(); started >= 1) {
        const bool wasFull = LivesIsFull();
        _hasPaidForLeaving = RemoveLives(1, "LeaveGame");
        if (wasFull && !LivesIsFull())
            _recharge->Recalculate(_itemConfig->Lives, std::max<int64_t>(TimeMachine::NowUnixSeconds() - started, 0));
        EndLevel();
    }
    ResumeUnlimitedLives();
    return Done(true);
}

// ---- Changes -------------------------------------------------------------------------------------------------------

void LivesManager::AddLives(int amount, std::string source, std::string payload) {
    const int accepted = std::min(amount, MissedLivesAmount());
    if (accepted > 0) Give(accepted, std::move(source), std::move(payload));
}

void LivesManager::GiveLife(std::string source) { Give(1, std::move(source)); }

void LivesManager::Give(int amount, std::string source, std::string payload) {
    const auto context = std::make_shared<AnchorContext>();
    context->AddAnchor(_itemConfig->Lives.Guid(), "fly.item.spawn");
    Transaction transaction({ConsumablePack(_itemConfig->Lives, amount)}, std::move(source), GameId(), context);
    if (!payload.empty()) transaction.Payload = std::move(payload);
    _items->Apply(transaction);
}

bool LivesManager::RemoveLives(int amount, std::string source) {
    return !HasUnlimitedLives() &&
           _items->Apply({{ConsumablePack(_itemConfig->Lives, -amount)}, std::move(source), GameId()});
}

void LivesManager::AddUnlimitedLives(int64_t seconds, std::string source) {
    _items->Apply({{UnlimitedPack(_itemConfig->Lives, seconds)}, std::move(source), GameId()});
}

bool LivesManager::CanBuyLives() const { return _items->Has(ConsumablePack(_itemConfig->Hard, LivesCost())); }

bool LivesManager::TryBuyLives() {
    if (LivesIsFull() || !CanBuyLives()) return false;
    const Transaction payment({ConsumablePack(_itemConfig->Hard, -LivesCost())}, "lives_buy", GameId());
    if (!_items->Apply(payment)) return false;
    AddLives(MissedLivesAmount(), "buy_lives", payment.Payload);
    return true;
}

/// Fills the lives after each change of the unlimited time, and waits for its new end.
void LivesManager::OnItemChange(const ItemEvent& event) {
    if (event.Item() != _itemConfig->Lives || event.Result.Kind != PackKind::Unlimited || !Lives()) return;
    Fill();
    OnUnlimitedLivesChanged();
    WaitForTheEnd(++_timer).Forget();
}

void LivesManager::Fill() {
    if (MissedLivesAmount() > 0)
        _items->Apply({{ConsumablePack(_itemConfig->Lives, MissedLivesAmount())}, TransactionSource::REFILL});
}

/// Does nothing if the lives are not loaded yet; `Setup` then does the same.
void LivesManager::OnClockCorrected() {
    if (!Lives()) return;
    ResumeUnlimitedLives();
    OnUnlimitedLivesChanged();
}

/// Fills the lives while they are unlimited. With a wrong clock, the unlimited time may have seemed to be over, and the
/// player may have lost lives.
void LivesManager::ResumeUnlimitedLives() {
    if (!HasUnlimitedLives()) return;
    Fill();
    WaitForTheEnd(++_timer).Forget();
}

Task<> LivesManager::WaitForTheEnd(int number) {
    co_await WaitUntil([this, number] { return number != _timer || !HasUnlimitedLives(); });
    if (number == _timer) OnUnlimitedLivesChanged();
}

}  // namespace Game
