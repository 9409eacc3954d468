#pragma once

#include <functional>

#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Player/Items/ItemManager.h"
#include "Core/Player/Rewards/Reward.h"

namespace Core {

/// A grant: rewards that are given together, once.
struct RewardModel {
    /// The ID of the grant. That of a purchased reward is also the ID of the purchase. While the grant is stored,
    /// others with the same ID are ignored.
    std::string Payload;
    std::vector<Reward> Rewards;
    std::string Source;
    std::shared_ptr<TransactionContext> Context;  ///< by default, packs fly from the views that show them
    bool IsPaid = false;                          ///< whether the player paid for it, so that it never expires
};

/// Creates a grant with a new ID, in which each pack is a separate reward.
RewardModel MakeReward(const Packs& packs, std::string source);

/// Shows a grant. Completes when the player starts to close it.
using PresentRewards = std::function<Task<>(RewardModel model)>;

/// Gives rewards exactly once, even if the game ends in between: they are stored first, then shown, and added to the
/// player's items when the player closes them. Rewards that are still stored are shown again in the next game state.
class RewardManager final : public Object {
    DESCRIBED(RewardManager)
public:
    bool Has(const std::string& payload) const;

    /// Stores a grant without showing it. It is given when the game enters its next state.
    void Store(const RewardModel& model);

    /// Shows and gives a stored grant without waiting for the next state: at once if another pop-up is open, otherwise
    /// when it is next in the queue.
    void EnqueueStored(RewardModel model);

    /// Shows a stored grant, if `present` is set, and gives it. Does nothing if the grant was given in the meantime,
    /// for example after a change of state.
    Task<> Collect(RewardModel model, PresentRewards present = nullptr);

    /// Stores a grant and collects it at once.
    Task<> Apply(RewardModel model, PresentRewards present = nullptr);

    /// Shows stored grants. Until it is set, they are given without being shown.
    PresentRewards Restore;

private:
    void OnProfileLoaded();
    void OnApplicationRestart() { _early.clear(); }
    void Produce(const GameStateEvent& event);
    bool CanGive(const Pack& pack) const { return _items->IsRegistered(pack.Reference) && _items->Check(pack); }

    /// Returns the items that can be given now, and those that cannot.
    std::pair<Reward, Reward> Split(const Reward& reward) const {
        return reward.Split([this](const Pack& pack) { return CanGive(pack); });
    }
    void AddRecords(const RewardModel& model);
    RewardModel WithoutBlockedItems(RewardModel model) const;
    void Give(const RewardModel& model);
    RewardProfile& Profile() const { return _profile->Get<RewardProfile>(); }

    ProfileManager* _profile = nullptr;
    ItemManager* _items = nullptr;
    IActionQueue* _queue = nullptr;
    std::vector<RewardModel> _early;  // stored before the profile was loaded
    bool _isLoaded = false;
};

}  // namespace Core
