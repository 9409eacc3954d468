/*
 * Offers adverts as items of the bank. The processor turns each advert placement with a
 * BankPlacementConfig into a bank item whose Process callback plays the advert and then stores and
 * presents the reward. The view of such an item combines the advert's readiness with the times in
 * the journal to choose between "Ready", "Wait" and "Timer". It refreshes on events, at the end of
 * its countdown and by polling.
 */
#include "Core/Basics/Json/KnownName.h"
#include "Core/Widgets/Components/Timer.h"
#include "Game/Adverts/AdvertManager.h"
#include "Game/Bank/BankProcessor.h"
#include "Game/Bank/BankWindow.h"

namespace Game {

/// A placement for adverts that appears as an item of the bank.
class BankPlacementConfig final : public AdvertPlacementConfig {
    DESCRIBED(BankPlacementConfig)
public:
    LocalizationText Title;
    std::string Icon;
    std::string View;
    Core::Reward Reward;
    Requirements VisibilityRequirements;
};
DESCRIBE(BankPlacementConfig) {
    is.A<AdvertPlacementConfig>();
    is.Marked(Polymorph{});
    is.Stored<&BankPlacementConfig::Title>("Title");
    is.Stored<&BankPlacementConfig::Icon, KnownAsset>("Icon");
    is.Stored<&BankPlacementConfig::View, KnownAsset>("View");
    is.Stored<&BankPlacementConfig::Reward>("Reward");
    is.Stored<&BankPlacementConfig::VisibilityRequirements, PolymorphicList<IRequirement>>("VisibilityRequirements");
}

/// Gives a reward for watching an advert.
class BankProcessorAdvert final : public BankProcessor {
    DESCRIBED(BankProcessorAdvert)
    std::vector<std::shared_ptr<BankItemModel>> Generate(const std::vector<std::shared_ptr<BankItem>>&) override {
        // The given items are ignored: adverts come from the placements of the AdvertManager, so a
        // bank's segments do not select them.
        std::vector<std::shared_ptr<BankItemModel>> models;
        for (const auto& placement : _adverts->Placements()) {
            const auto* config = dynamic_cast<const BankPlacementConfig*>(&placement->Config());
            if (!config) continue;
            const auto item = std::make_shared<BankItem>();
            item->Type = BankItemType::Advert;
            item->ID = config->ID;
            item->Title = config->Title;
            item->Icon = config->Icon;
            item->View = config->View;
            item->VisibilityRequirements = config->VisibilityRequirements;
            const auto model = std::make_shared<BankItemModel>();
            model->Item = item;
            model->Reward = config->Reward;
            // Captures copies of the ID and the reward, because the callback runs long after this
            // loop. The segment and source passed by BankManager::Purchase are not needed here.
            model->Process = [this, id = config->ID, reward = config->Reward](std::string, std::string) {
                return Watch(id, reward);
            };
            models.push_back(model);
        }
        return models;
    }

    Task<BankResult> Watch(std::string id, Reward reward) {
        const AdvertResult result = co_await _adverts->Watch(id);
        Log::Info("[Bank] Advert {}: {}", EnumToText(result), id);
        if (result == AdvertResult::Unknown) co_return BankResult::Unknown;
        if (result == AdvertResult::Dismiss) co_return BankResult::Cancel;
        // Whatever is neither Unknown, Dismiss nor Success counts as a failure. The reward below
        // is reached only after a complete Success.
        if (result != AdvertResult::Success) co_return BankResult::Failure;
        const RewardModel earned{.Payload = NewPayload(), .Rewards = {reward}, .Source = id};
        // Stored before it is presented, so the reward does not depend on the presentation coming
        // to its end.
        _rewards->Store(earned);
        co_await Present(earned, RewardTexts());
        co_return BankResult::Success;
    }

    AdvertManager* _adverts = nullptr;
};
DESCRIBE(BankProcessorAdvert) {
    is.A<BankProcessor>();
    is.Marked(Service{});
    is.Injected<&BankProcessorAdvert::_adverts>();
}

/// Shows when the next advert can be watched. After the countdown, it may still have to be loaded.
class BankAdvertView final : public BankItemView {
    DESCRIBED(BankAdvertView)
    Task<> OnInitialize(CancelToken token) override {
        _timerEnd = _timer->TimerComplete.Listen([this](Timer&) { UpdateState(); });
        UpdateState();
        _adverts->RecordOffer(Model->Item->ID);
        return BankItemView::OnInitialize(std::move(token));
    }
    void OnUpdate() override {
        // Polls only once the interval has passed, since until then TimerComplete triggers the
        // refresh. Comparing with _isReady avoids setting the same state again on every update.
        if (Model && _isDue && _adverts->IsReady(Model->Item->ID) != _isReady) UpdateState();
    }
    void UpdateState() {
        if (!Model) return;
        const int64_t secondsLeft = SecondsLeft();
        _isDue = secondsLeft == 0;
        _isReady = _adverts->IsReady(Model->Item->ID);
        // Readiness wins over the countdown. "Wait" means that the interval has passed but no
        // advert is ready yet; "Timer" means that seconds are still left.
        _state->SetState(_isReady ? "Ready" : _isDue ? "Wait" : "Timer");
        if (!_isReady && !_isDue) _timer->Countdown(secondsLeft);
    }

    /// Returns the seconds until the last of the placement's intervals has passed.
    int64_t SecondsLeft() const {
        // An unknown placement has no interval to wait for, so it counts as due.
        const AdvertPlacement* placement = _adverts->Find(Model->Item->ID);
        if (!placement) return 0;
        // Keeps the latest end of all intervals. At time 1000, a watch at 900 with an interval of
        // 300 ends at 1200 and one at 950 with 60 ends at 1010, so 200 seconds are left.
        int64_t end = 0;
        for (const auto& condition : placement->Config().DisplayRequirements) {
            const auto* interval = dynamic_cast<const RequirementAdvertWatchInterval*>(condition.get());
            if (!interval) continue;
            const int64_t last = _journal->Last(interval->AdvertType, interval->AdvertPlacement, AdvertAction::Watch,
                                                interval->Seconds());
            // Without a recorded watch, the interval does not hold the advert back.
            if (last > 0) end = std::max(end, last + interval->Value());
        }
        return std::max(end - TimeMachine::NowUnixSeconds(), int64_t{0});
    }

    Link<StateViewContainer> _state;
    Link<Timer> _timer;
    Handle _timerEnd;
    bool _isDue = false;
    bool _isReady = false;
    AdvertManager* _adverts = nullptr;
    AdvertJournal* _journal = nullptr;
};
DESCRIBE(BankAdvertView) {
    is.A<BankItemView>();
    is.Injected<&BankAdvertView::_adverts, &BankAdvertView::_journal>();
    // A successful watch is reported as a purchase too, and it starts the interval anew.
    is.On<&BankAdvertView::UpdateState>(BankEvent::PURCHASED);
    is.On<&BankAdvertView::UpdateState>(AdvertEvent::LOADING_SUCCESS);
    is.Stored<&BankAdvertView::_state>("State");
    is.Stored<&BankAdvertView::_timer>("Timer");
}

}  // namespace Game
