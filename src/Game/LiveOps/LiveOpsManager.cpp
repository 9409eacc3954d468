/*
 * Launches timed events on a calendar that counts from the player's install day. Event features
 * register as `ILaunchable`, and `Check` matches them by type with the configured entries and
 * queues an action for each entry whose time has come. The action calls `Launch`, which starts the
 * event and notes the entry in the profile, so that it does not start twice. Checks run on
 * registration and on each change of the game state, but have an effect only while home is current
 * and the clock is certain.
 */
#include "Game/LiveOps/LiveOpsManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Player/Profile/ClockWatch.h"
#include "Game/Home/MetaState.h"

namespace Game {

DESCRIBE(LiveOpsEntryConfig) {
    is.Stored<&LiveOpsEntryConfig::EventId>("EventId");
    is.Stored<&LiveOpsEntryConfig::EventType>("EventType");
    is.Stored<&LiveOpsEntryConfig::DaysFromStart>("DaysFromStart");
    is.Stored<&LiveOpsEntryConfig::Hours>("Hours");
    is.Stored<&LiveOpsEntryConfig::Minutes>("Minutes");
    is.Stored<&LiveOpsEntryConfig::EndDateCutoff>("EndDateCutoff");
}
DESCRIBE(LiveOpsConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/live-ops"});
    is.Stored<&LiveOpsConfig::Entries>("Entries");
}
DESCRIBE(LiveOpsRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&LiveOpsRecord::_startedLiveOps>("StartedLiveOps");
}
DESCRIBE(LiveOpsManager) {
    is.Marked(Service{});
    is.Injected<&LiveOpsManager::_config, &LiveOpsManager::_profile, &LiveOpsManager::_queue, &LiveOpsManager::_home>();
    is.On<&LiveOpsManager::Check>(GameStateEvent::CHANGED);
    is.On<&LiveOpsManager::OnClockCorrected>(ClockEvent::CORRECTED);
}

RewardModel MakeEventReward(const Packs& packs, std::string source) {
    RewardModel reward = MakeReward(packs, std::move(source));
    for (Reward& part : reward.Rewards) part.State = MetaState::Class().name;
    return reward;
}

// ---- The calendar --------------------------------------------------------------------------------------------------

int64_t LiveOpsEntryConfig::GetStartTimestamp(std::chrono::local_days installDay) const {
    // For an install on 1 March, an entry with 2 days, 10 hours and 30 minutes starts on 3 March
    // at 10:30.
    return TimeMachine::TotalUnixSeconds(installDay + std::chrono::days(DaysFromStart) + std::chrono::hours(Hours) +
                                         std::chrono::minutes(Minutes));
}

bool LiveOpsEntryConfig::IsEventActive(std::chrono::local_days installDay, int64_t duration) const {
    const int64_t start = GetStartTimestamp(installDay), now = TimeMachine::NowUnixSeconds();
    // The cutoff shortens the time in which an event can be launched, and both ends count. With a
    // duration of 86400 seconds and a cutoff of 3600, it can begin up to 82800 seconds after the
    // start.
    return start <= now && now <= start + duration - EndDateCutoff;
}

// These keys are stored in the profile, so changing the id or type of an entry makes it count as
// not launched yet.
static std::string KeyOf(const LiveOpsEntryConfig& entry) { return entry.EventId + "_" + entry.EventType; }

bool LiveOpsRecord::ContainsLiveOps(const LiveOpsEntryConfig& entry) const {
    return Contains(_startedLiveOps, KeyOf(entry));
}

void LiveOpsRecord::AddLiveOps(const LiveOpsEntryConfig& entry) {
    if (ContainsLiveOps(entry)) return;
    _startedLiveOps.push_back(KeyOf(entry));
    SetDirty();
}

void LiveOpsRecord::RemoveLiveOps(const LiveOpsEntryConfig& entry) {
    if (std::erase(_startedLiveOps, KeyOf(entry)) > 0) SetDirty();
}

// ---- Launching events -----------------------------------------------------------------------------------------------

class LiveOpsLaunchAction final : public QueueAction {
    DESCRIBED(LiveOpsLaunchAction)
public:
    LiveOpsLaunchAction(LiveOpsManager& manager, ILaunchable& launchable, const LiveOpsEntryConfig& entry)
        : _manager(manager), _launchable(launchable), _entry(entry) {}

private:
    Task<> Execute(CancelToken) override {
        _manager.Launch(_launchable, _entry);
        return Done();
    }
    LiveOpsManager& _manager;
    ILaunchable& _launchable;
    // A reference into the configuration's list of entries, which must stay unchanged while the
    // action waits in the queue.
    const LiveOpsEntryConfig& _entry;
};
DESCRIBE(LiveOpsLaunchAction) { is.A<QueueAction>(); }

void LiveOpsManager::Register(ILaunchable& launchable) {
    if (Contains(_launchables, &launchable)) return;
    _launchables.push_back(&launchable);
    // An event that registers late would otherwise wait for the next change of the game state.
    Check();
}

void LiveOpsManager::Check() {
    if (!_home->IsCurrent() || _profile->Get<ClockRecord>().IsClockUncertain()) return;
    for (const LiveOpsEntryConfig& entry : _config->Entries) {
        const auto launchable = std::ranges::find(_launchables, entry.EventType, &ILaunchable::EventType);
        // Entries whose feature has not registered are passed over and looked at again in the next
        // check.
        if (launchable == _launchables.end() || Record().ContainsLiveOps(entry)) continue;
        if (entry.IsEventActive(_profile->InstallDay(), (*launchable)->Duration()))
            _queue->Enqueue("LiveOpsLaunchAction", std::make_shared<LiveOpsLaunchAction>(*this, **launchable, entry));
    }
}

/// After a wrong clock was corrected, entries that start in the future count as not launched yet.
void LiveOpsManager::OnClockCorrected() {
    for (const LiveOpsEntryConfig& entry : _config->Entries) {
        // Entries that have already started keep their mark, so a correction does not launch them
        // again.
        if (entry.GetStartTimestamp(_profile->InstallDay()) > TimeMachine::NowUnixSeconds())
            Record().RemoveLiveOps(entry);
    }
}

/// Starts the run and records it in the same step, so that both are saved together.
void LiveOpsManager::Launch(ILaunchable& launchable, const LiveOpsEntryConfig& entry) {
    // Checked again here, because an entry is marked only at launch and several checks may have
    // queued it before. If the event refuses to start, nothing is recorded and a later check can
    // try again.
    if (Record().ContainsLiveOps(entry) || !launchable.Launch(entry.GetStartTimestamp(_profile->InstallDay()))) return;
    Record().AddLiveOps(entry);
    Log::Info("LiveOpsManager: Launched {}", entry.EventId);
}

int64_t LiveOpsManager::EndDateCutoff(const ILaunchable& launchable) const {
    // Goes backwards so that, of several launched entries of one type, the last in the list
    // decides. The result is 0 if none was launched.
    for (const LiveOpsEntryConfig& entry : _config->Entries | std::views::reverse) {
        if (entry.EventType == launchable.EventType() && Record().ContainsLiveOps(entry)) return entry.EndDateCutoff;
    }
    return 0;
}

}  // namespace Game
