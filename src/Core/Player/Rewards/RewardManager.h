#pragma once

#include <functional>

#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Player/Items/ItemManager.h"
#include "Core/Player/Rewards/Reward.h"

namespace Core {

/// One grant: rewards that are given together, once.
struct RewardModel {
    std::string Payload;  ///< while it is stored, a second grant with the same one gives nothing
    std::vector<Reward> Rewards;
    std::string Source;
    std::shared_ptr<TransactionContext> Context;  ///< by default, the packs fly from where they are shown
    bool IsPaid = false;                          ///< by the player, for whom it waits however long he is away
};

/// A grant of its own, in which every pack is a reward by itself.
RewardModel MakeReward(const Packs& packs, std::string source);

/// Shows a grant, and ends when the player begins to close it.
using PresentRewards = std::function<Task<>(RewardModel model)>;

/// Gives rewards exactly once, also when the game ends at the worst moment: they are stored first, then shown, and
/// become the player's when he closes them. What is left is shown again in the next state.
class RewardManager final : public Object {
    DESCRIBED(RewardManager)
public:
    bool Has(const std::string& payload) const;

    /// Only stores it; it is given when the game enters its next state.
    void Store(const RewardModel& model);

    /// What was stored before is shown and given as soon as no other pop-up is there, not only in the next state.
    void GiveSoon(RewardModel model);

    /// Shows what was stored, when there is something to show it with, and gives it. Nothing happens when it has been
    /// given meanwhile, as after a change of state.
    Task<> Collect(RewardModel model, PresentRewards present = nullptr);

    /// Stores it and collects it at once.
    Task<> Apply(RewardModel model, PresentRewards present = nullptr);

    /// How rewards are shown that were left over. Until it is set, they are given without a word.
    PresentRewards Restore;

private:
    void OnProfileLoaded();
    void OnApplicationRestart() { _early.clear(); }
    void Produce(const GameStateEvent& event);
    bool CanGive(const Pack& pack) const { return _items->IsRegistered(pack.Reference) && _items->Check(pack); }

    /// What can be given now, and what can't.
    std::pair<Reward, Reward> Split(const Reward& reward) const {
        return reward.Split([this](const Pack& pack) { return CanGive(pack); });
    }
    void AddRecords(const RewardModel& model);
    RewardModel Givable(RewardModel model) const;
    void Give(const RewardModel& model);
    RewardProfile& Profile() const { return _profile->Get<RewardProfile>(); }

    ProfileManager* _profile = nullptr;
    ItemManager* _items = nullptr;
    IActionQueue* _queue = nullptr;
    std::vector<RewardModel> _early;  ///< from before there was a profile
    bool _isLoaded = false;
};

}  // namespace Core
