#include "Core/Basics/Json/KnownName.h"
#include "Core/Flow/Triggers/Trigger.h"
#include "Core/Screens/Rewards/RewardScreen.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Adverts/AdvertPlacement.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

// ---- The placement -------------------------------------------------------------------------------------------------

/// Settings of an advert that the game starts by itself, between levels or when one of its triggers fires. Those
/// started by a trigger can be announced by a screen, and give a reward.
class InterstitialPlacementConfig final : public AdvertPlacementConfig {
    DESCRIBED(InterstitialPlacementConfig)
public:
    Core::Reward Reward;
    std::string InterstitialScreen;  ///< template of the announcement; may be empty
    int InterstitialTimeout = 3;     ///< duration of the announcement in seconds
    int PaymentTimeout = 60;         ///< seconds without interstitials after each purchase
    int StartupTimeout = 60;         ///< seconds without interstitials after the start of the game
    std::vector<TriggerData> Triggers;
    AdvertType Type() const override { return AdvertType::Interstitial; }
    std::shared_ptr<AdvertPlacement> MakePlacement(Container& container, std::string segment,
                                                   AdUnit unit) const override;
};
DESCRIBE(InterstitialPlacementConfig) {
    is.A<AdvertPlacementConfig>();
    is.Marked(Polymorph{});
    is.Stored<&InterstitialPlacementConfig::Reward>("Reward");
    is.Stored<&InterstitialPlacementConfig::InterstitialScreen, KnownAsset>("InterstitialScreen");
    is.Stored<&InterstitialPlacementConfig::InterstitialTimeout>("InterstitialTimeout");
    is.Stored<&InterstitialPlacementConfig::PaymentTimeout>("PaymentTimeout");
    is.Stored<&InterstitialPlacementConfig::StartupTimeout>("StartupTimeout");
    is.Stored<&InterstitialPlacementConfig::Triggers>("Triggers");
}

class InterstitialPlacement final : public AdvertPlacement {
    DESCRIBED(InterstitialPlacement)
public:
    using AdvertPlacement::AdvertPlacement;
    const InterstitialPlacementConfig& Settings() const {
        return dynamic_cast<const InterstitialPlacementConfig&>(Config());
    }

    bool IsReady() const override {
        const char* reason = nullptr;
        if (Current<Loop>().RealTime() < Settings().StartupTimeout)
            reason = "StartupTimeout";
        else if (Current<Loop>().RealTime() < Current<Pause>().End)
            reason = "PaymentTimeout";
        else if (_provider->IsPlaying())
            reason = "AnotherAdvert";
        if (reason) Log::Warning("[Advert] Interstitial - SKIPPED due to {}", reason);
        return !reason && AdvertPlacement::IsReady();
    }

    void Begin() override {
        for (const TriggerData& trigger : Settings().Triggers)
            _triggers->Bind(trigger.Trigger, *this, [this] { Fire(); });
    }
    void End() override {
        for (const TriggerData& trigger : Settings().Triggers) _triggers->Unbind(trigger.Trigger, *this);
        AdvertPlacement::End();
    }

private:
    struct Pause {
        double End = 0;  // by `Loop::RealTime`; shared by all placements
    };
    void Fire();

    /// Suspends interstitials for a while, so that they do not bother paying players.
    void OnPurchase(const PurchaseEvent& event) {
        Current<Pause>().End = Current<Loop>().RealTime() + Settings().PaymentTimeout;
        Log::Info("[Advert] Interstitial - DISABLED by {} until {}", event.Type, Current<Pause>().End);
    }

    TriggerManager* _triggers = nullptr;
    IActionQueue* _queue = nullptr;
};
DESCRIBE(InterstitialPlacement) {
    is.A<AdvertPlacement>();
    is.MadeFrom<const AdvertPlacementConfig*, std::string, AdUnit>();
    is.Injected<&InterstitialPlacement::_triggers, &InterstitialPlacement::_queue>();
    is.On<&InterstitialPlacement::OnPurchase>(PurchaseEvent::START);
    is.On<&InterstitialPlacement::OnPurchase>(PurchaseEvent::SUCCESS);
    is.On<&InterstitialPlacement::OnPurchase>(PurchaseEvent::FAILURE);
}

std::shared_ptr<AdvertPlacement> InterstitialPlacementConfig::MakePlacement(Container& container, std::string segment,
                                                                            AdUnit unit) const {
    return container.Make<InterstitialPlacement>(static_cast<const AdvertPlacementConfig*>(this), std::move(segment),
                                                 std::move(unit));
}

// ---- The announcement -----------------------------------------------------------------------------------------------

class InterstitialScreenModel final : public WindowModel {
    DESCRIBED(InterstitialScreenModel)
public:
    InterstitialScreenModel(Packs rewards, int timeout, std::string assetKey)
        : WindowModel(std::move(assetKey)), Rewards(std::move(rewards)), Timeout(timeout) {}
    const Packs Rewards;
    const int Timeout;
};
DESCRIBE(InterstitialScreenModel) { is.A<WindowModel>(); }

/// Announces an advert and its reward, and closes by itself. The state of the countdown is the number of seconds left;
/// the other container has the state "reward" if there is a reward.
class InterstitialScreen final : public Window<InterstitialScreenModel> {
    DESCRIBED(InterstitialScreen)
    Task<> ShowInitiation(CancelToken token) override {
        _reward->SetState(Model()->Rewards.empty() ? "none" : "reward");
        ShowSeconds(Model()->Timeout);
        co_await _rewards->Spawn(Model()->Rewards, token);
        co_await WindowView::ShowInitiation(std::move(token));
    }
    Task<> ShowCompletion(CancelToken token) override {
        co_await WindowView::ShowCompletion(std::move(token));
        CountDown().Forget();
    }
    Task<> CountDown() {
        co_await Model()->ShowCompletion();
        for (int seconds = Model()->Timeout; seconds > 0; --seconds) {
            ShowSeconds(seconds);
            PlayAudio("audio/film-tick");
            co_await Delay(1);
        }
        co_await Hide();
    }
    void ShowSeconds(int seconds) { _countdown->SetState(std::to_string(seconds)); }
    void OnBackButton() override {}
    void OnVeilClick() override {}

    Link<StateViewContainer> _reward;
    Link<StateViewContainer> _countdown;
    Link<ListView> _rewards;
};
DESCRIBE(InterstitialScreen) {
    is.A<Window<InterstitialScreenModel>>();
    is.Stored<&InterstitialScreen::_reward>("Reward");
    is.Stored<&InterstitialScreen::_countdown>("Countdown");
    is.Stored<&InterstitialScreen::_rewards>("Rewards");
}

// ---- Queue action ---------------------------------------------------------------------------------------------------

class InterstitialQueueAction final : public QueueAction {
    DESCRIBED(InterstitialQueueAction)
public:
    explicit InterstitialQueueAction(std::shared_ptr<InterstitialPlacement> placement)
        : _placement(std::move(placement)) {}
    bool IsSingleton() const override { return true; }

private:
    /// Gives up if something else is about to open, as when the player has just closed a window to open the bank or to
    /// watch another advert. There will soon be another opportunity.
    Task<> Execute(CancelToken token) override {
        {
            const Handle blocker = EventSystemContainer::Block(ClassName());
            co_await NextFrame(token);
        }
        const bool isFree = Current<EventSystemContainer>().IsFree();  // nothing else is about to open
        if (!isFree || !_placement->KeepReady()) co_return Log::Info("[Advert] Placement is no longer ready!");
        const InterstitialPlacementConfig& settings = _placement->Settings();
        const Packs packs = settings.Reward.AllPacks();
        if (!settings.InterstitialScreen.empty()) {
            const auto screen = _windows->ShowInstant(std::make_shared<InterstitialScreenModel>(
                packs, settings.InterstitialTimeout, settings.InterstitialScreen));
            co_await screen->HideCompletion().Until(token);
        }
        _placement->LogDisplay();
        if (co_await _placement->Watch() != AdvertResult::Success || packs.empty()) co_return;
        const auto present = [this](RewardModel reward) {
            return _presenter->Present(std::move(reward), {.Footer = "reward.text"});
        };
        co_await _rewards->Apply({NewPayload(), {settings.Reward}, _placement->ID(), {}}, present);
    }

    const std::shared_ptr<InterstitialPlacement> _placement;
    WindowManager* _windows = nullptr;
    RewardManager* _rewards = nullptr;
    RewardPresenter* _presenter = nullptr;
};
DESCRIBE(InterstitialQueueAction) {
    is.A<QueueAction>();
    is.Injected<&InterstitialQueueAction::_windows, &InterstitialQueueAction::_rewards,
                &InterstitialQueueAction::_presenter>();
}

void InterstitialPlacement::Fire() {
    if (!IsReady()) return;
    const auto self = Shared(*this);
    _queue->Enqueue("Interstitial", std::make_shared<InterstitialQueueAction>(self));
}

// ---- Triggers -------------------------------------------------------------------------------------------------------

/// Fires when an advert has been shown or could not be shown.
class InterstitialShownTrigger final : public Trigger {
    DESCRIBED(InterstitialShownTrigger)
    void OnAdvert() { Fire(); }
};
DESCRIBE(InterstitialShownTrigger) {
    is.A<Trigger>();
    is.Marked(Service{});
    is.On<&InterstitialShownTrigger::OnAdvert>(AdvertEvent::DISPLAY_SUCCESS);
    is.On<&InterstitialShownTrigger::OnAdvert>(AdvertEvent::DISPLAY_FAILURE);
}

}  // namespace Game
