/*
 * Takes a grant from storage to the player's items. Store writes one record per reward to the
 * profile, or holds the grant in _early until the profile is loaded. Collect waits for loading,
 * shows the grant and calls Give, which exchanges the records for items and saves. Produce
 * rebuilds grants from the records at each change of game state and queues them, so they pass
 * through Collect as well. The records decide what is given: a reward without a matching record is
 * skipped.
 */
#include "Core/Player/Rewards/RewardManager.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Engine/Basics/Strings.h"

namespace Core {

DESCRIBE(RewardManager) {
    is.Marked(Service{});
    is.Injected<&RewardManager::_profile, &RewardManager::_items, &RewardManager::_queue>();
    is.On<&RewardManager::OnProfileLoaded>(ProfileEventSignal::LOADED);
    is.On<&RewardManager::Produce>(GameStateEvent::CHANGED);
    is.On<&RewardManager::OnApplicationRestart>(ApplicationEventSignal::RESTART);
}

/// Gives a stored grant when it is next in the pop-up queue.
class RestoreRewardsQueueAction final : public QueueAction {
    DESCRIBED(RestoreRewardsQueueAction)
public:
    RestoreRewardsQueueAction(RewardManager& manager, RewardModel model)
        : _manager(manager), _model(std::move(model)) {}

private:
    Task<> Execute(CancelToken token) override {
        // Restore is read when the action runs, not when it is queued, so a presenter that is set
        // in between is still used.
        return _manager.Collect(_model, _manager.Restore).Until(std::move(token));
    }
    RewardManager& _manager;
    RewardModel _model;
};
DESCRIBE(RestoreRewardsQueueAction) { is.A<QueueAction>(); }

RewardModel MakeReward(const Packs& packs, std::string source) {
    // The transaction is built first because it supplies the ID and the packs. It receives a copy
    // of the source, which is moved only afterwards.
    const Transaction transaction(packs, source);
    RewardModel reward{.Payload = transaction.Payload, .Source = std::move(source)};
    for (const Pack& pack : transaction.Packs) reward.Rewards.push_back(Reward({pack}));
    return reward;
}

// ---- Storing -------------------------------------------------------------------------------------------------------

bool RewardManager::Has(const std::string& payload) const {
    // The profile is only asked once it is loaded; before that, _early is the only storage.
    return Contains(_early, payload, &RewardModel::Payload) || (_isLoaded && Profile().Has(payload));
}

void RewardManager::Store(const RewardModel& model) {
    if (Has(model.Payload)) return;
    if (_isLoaded)
        AddRecords(model);
    else
        _early.push_back(model);
}

void RewardManager::AddRecords(const RewardModel& model) {
    // All records of a grant share its payload, by which Produce joins them again. A grant without
    // rewards leaves no record, so Has stays false for it.
    for (const Reward& reward : model.Rewards)
        Profile().Add({model.Payload, reward.Plain(), model.Source, TimeMachine::NowUnixSeconds(), model.IsPaid});
    _profile->Save(false);  // at the end of the frame, together with the progress that is rewarded
}

void RewardManager::OnProfileLoaded() {
    _isLoaded = true;
    for (const RewardModel& model : std::exchange(_early, {})) {
        // The loaded file may already hold this grant from an earlier run; adding it again would
        // give it twice.
        if (!Profile().Has(model.Payload)) AddRecords(model);
    }
    Profile().Cleanup();
}

// ---- Giving --------------------------------------------------------------------------------------------------------

Task<> RewardManager::Apply(RewardModel model, PresentRewards present) {
    // This method is no coroutine, so the grant is stored during the call itself, before anything
    // is shown or awaited.
    Store(model);
    return Collect(std::move(model), std::move(present));
}

Task<> RewardManager::Collect(RewardModel model, PresentRewards present) {
    co_await WaitUntil([this] { return _isLoaded; });
    // An empty grant has no records to look for and passes. Any other grant without records was
    // already given.
    if (!model.Rewards.empty() && !Has(model.Payload)) co_return;
    // Only the presenter gets the reduced copy. Give needs the full model, to match whole records
    // and store the blocked items again.
    if (present) co_await present(WithoutBlockedItems(model));
    Give(model);
}

/// Removes items that cannot be given now, so that they are not shown.
RewardModel RewardManager::WithoutBlockedItems(RewardModel model) const {
    for (Reward& reward : model.Rewards) reward = Split(reward).first;
    std::erase_if(model.Rewards, [](const Reward& reward) { return reward.Items.empty(); });
    return model;
}

/// Gives the stored rewards and removes them from the profile. Items that cannot be given now stay stored.
void RewardManager::Give(const RewardModel& model) {
    Packs packs;
    // A copy, because Remove and Add change the profile's list while record still points into this
    // one. Remainders added below are also not found again in this pass.
    const std::vector<RewardRecord> stored = Profile().Records();
    for (const Reward& reward : model.Rewards) {
        const auto record = std::ranges::find_if(stored, [&](const RewardRecord& other) {
            // Records are stored without display settings, so both sides are compared in their
            // plain form.
            return other.Payload == model.Payload && other.Reward.Plain() == reward.Plain();
        });
        // A successful Remove is the permission to give. If the record is gone, for example
        // because another call took it while this grant was shown, the reward is skipped.
        if (record == stored.end() || !Profile().Remove(*record)) continue;
        const auto [given, blocked] = Split(reward);
        std::ranges::copy(given.AllPacks(), std::back_inserter(packs));
        if (blocked.Items.empty()) continue;
        // With coins that can be given and a blocked hat, the coins go to packs and the hat is
        // stored again. The copy keeps payload, source, time and IsPaid, so waiting does not
        // extend the 30 days.
        RewardRecord remaining = *record;
        remaining.Reward = blocked.Plain();
        Profile().Add(std::move(remaining));
    }
    auto context = model.Context;
    if (!context) {
        const auto anchors = std::make_shared<AnchorContext>();
        anchors->AddPacks(packs);
        context = anchors;
    }
    Transaction transaction(packs, model.Source, {}, context);
    // The applied transaction carries the ID of the grant.
    transaction.Payload = model.Payload;
    _items->Apply(transaction);
    // Saves only after the records are removed and the items applied, with no suspension in
    // between, so that both changes go into the same save.
    _profile->Save(true);
}

/// Enqueues all stored grants that may be shown in the new state.
void RewardManager::Produce(const GameStateEvent& event) {
    if (!_isLoaded) return;
    std::vector<RewardModel> grants;
    for (const RewardRecord& record : Profile().Records()) {
        const Reward& reward = record.Reward;
        const bool isForThisState = IsBlank(reward.State) || reward.State == event.CurrState->name;
        // A reward with at least one item that can be given is queued whole; Give separates the
        // blocked ones later.
        if (!isForThisState || Split(reward).first.Items.empty()) continue;
        // Three records with payload P and source S become one grant with three rewards; a record
        // with payload P and another source starts a second grant.
        auto grant = std::ranges::find_if(grants, [&](const RewardModel& other) {
            return other.Payload == record.Payload && other.Source == record.Source;
        });
        // Insertion can move the list, so grant takes the returned iterator. Records hold no
        // context, so Give creates the default one.
        if (grant == grants.end())
            grant = grants.insert(grants.end(),
                                  {.Payload = record.Payload, .Source = record.Source, .IsPaid = record.IsPaid});
        grant->Rewards.push_back(reward);
    }
    for (RewardModel& grant : grants)
        _queue->Enqueue("RestoreRewards", std::make_shared<RestoreRewardsQueueAction>(*this, std::move(grant)));
}

void RewardManager::EnqueueStored(RewardModel model) {
    _queue->Execute("RestoreRewards", std::make_shared<RestoreRewardsQueueAction>(*this, std::move(model)));
}

}  // namespace Core
