/*
 * Implements an offer in which watching adverts one after another earns rewards at certain steps.
 * The config holds the steps, the data stores how many adverts have been seen, and the model
 * combines both to tell what comes next. A click runs the window's Watch, which calls the model's
 * Watch; that plays the advert, stores reward and step, calls back into the window to celebrate,
 * and then presents the reward. Window and widget read their progress from the model, so the
 * stored count is the state they share.
 */
#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Constants.h"
#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Game/Adverts/Adverts.h"
#include "Game/Offers/OfferWindow.h"

namespace Game {

// Film night: the player watches a series of adverts, and is rewarded for some of them.

/// The rewards for a number of adverts watched.
struct StepRewards {
    DESCRIBED_STRUCT(StepRewards)
    int Step = 0;
    Packs Rewards;
};

class AdsStreakOfferConfig final : public OfferConfig {
    DESCRIBED(AdsStreakOfferConfig)
public:
    // An entry may have no rewards. It still counts towards TotalSteps, but Treats leaves it out.
    std::vector<StepRewards> Steps;
    std::vector<StepRewards> Treats() const {
        auto treats = Steps;
        std::erase_if(treats, [](const StepRewards& step) { return step.Rewards.empty(); });
        return treats;
    }
    // Takes the highest step number, not the number of entries: steps 2, 4 and 6 make 6 adverts.
    // The check for an empty list is needed because std::ranges::max requires at least one
    // element.
    int TotalSteps() const { return Steps.empty() ? 0 : std::ranges::max(Steps, {}, &StepRewards::Step).Step; }
    static std::string PlacementOf(int advert) { return fmt::format("AdStreakOfferPlacement_{}", advert); }
    void OnLoaded() override;
    std::shared_ptr<OfferModel> MakeModel(Container& container, std::shared_ptr<OfferRecord> record,
                                          std::shared_ptr<const OfferParams> params) const override;
};

class AdsStreakOfferData final : public OfferData {
    DESCRIBED(AdsStreakOfferData)
public:
    int AdsSeen() const { return _adsSeen; }
    void SetAdsSeen(int count) { Set(_adsSeen, count); }

private:
    int _adsSeen = 0;
};

class AdsStreakOfferModel final : public OfferModel {
    DESCRIBED(AdsStreakOfferModel)
public:
    using OfferModel::OfferModel;
    const std::vector<StepRewards>& Treats() const { return _treats; }  ///< the steps with rewards
    int TotalSteps() const { return Settings().TotalSteps(); }
    int CurrentStep() const { return Record().GetData<AdsStreakOfferData>().AdsSeen(); }
    // After 3 of 6 adverts this is 0.5. The lower bound of 1 avoids a division by zero when no
    // steps are configured.
    float Progress() const { return static_cast<float>(CurrentStep()) / static_cast<float>(std::max(TotalSteps(), 1)); }
    bool AdIsReady() const { return !_isWatching && !Record().IsFulfill() && _adverts->IsReady(Placement()); }

    /// Whether nothing is left to do: all adverts have been watched, or the time has run out.
    bool IsOver() const { return !_isWatching && Record().IsFulfill(); }

    /// Must be called when the next advert is offered to the player.
    void Offer() { _adverts->RecordOffer(Placement()); }

    /// Plays the next advert, and returns whether the player has watched it. The reward is stored together with the
    /// step, and shown after the celebration, even if the player leaves that early.
    Task<bool> Watch(std::function<Task<>()> celebrate);

private:
    const AdsStreakOfferConfig& Settings() const { return dynamic_cast<const AdsStreakOfferConfig&>(Config()); }
    // Placements count from 1, so after 2 adverts seen the next one is AdStreakOfferPlacement_3.
    std::string Placement() const { return Settings().PlacementOf(CurrentStep() + 1); }

    // Filled through Config() of the base class, which works because bases are constructed before
    // members.
    const std::vector<StepRewards> _treats = Settings().Treats();
    IAdvertManager* _adverts = nullptr;
    RewardManager* _rewards = nullptr;
    RewardPresenter* _presenter = nullptr;
    // Set from the start of an advert until its reward has been presented. Meanwhile AdIsReady and
    // IsOver are both false, so no second advert starts and the window does not close itself.
    bool _isWatching = false;
};

DESCRIBE(StepRewards) {
    is.Stored<&StepRewards::Step>("Step");
    is.Stored<&StepRewards::Rewards>("Rewards");
}
DESCRIBE(AdsStreakOfferConfig) {
    is.A<OfferConfig>();
    is.Stored<&AdsStreakOfferConfig::Steps>("Steps");
}
DESCRIBE(AdsStreakOfferData) {
    is.A<OfferData>();
    is.Marked(Polymorph{});
    is.Stored<&AdsStreakOfferData::_adsSeen>("AdsSeen");
}
DESCRIBE(AdsStreakOfferModel) {
    is.A<OfferModel>();
    is.MadeFrom<const OfferConfig*, std::shared_ptr<OfferRecord>, std::shared_ptr<const OfferParams>>();
    is.Injected<&AdsStreakOfferModel::_adverts, &AdsStreakOfferModel::_rewards, &AdsStreakOfferModel::_presenter>();
}

/// Checks that every advert configuration with the first placement has all others too.
void AdsStreakOfferConfig::OnLoaded() {
    OfferConfig::OnLoaded();
    const auto adverts = Current<Assets>().Load<const AdvertSettings>("settings/adverts");
    for (const auto& config : adverts->Configs) {
        // A configuration without the first placement fails the loop condition at once and is
        // skipped.
        for (int advert = 1; advert <= TotalSteps() && config->GetPlacement(PlacementOf(1)); ++advert) {
            if (!config->GetPlacement(PlacementOf(advert)))
                throw std::runtime_error(fmt::format("There is no placement \"{}\"", PlacementOf(advert)));
        }
    }
}

std::shared_ptr<OfferModel> AdsStreakOfferConfig::MakeModel(Container& container, std::shared_ptr<OfferRecord> record,
                                                            std::shared_ptr<const OfferParams> params) const {
    // The arguments follow the types and order listed under MadeFrom in the model's description,
    // hence the cast to the base config.
    return container.Make<AdsStreakOfferModel>(static_cast<const OfferConfig*>(this), std::move(record),
                                               std::move(params));
}

Task<bool> AdsStreakOfferModel::Watch(std::function<Task<>()> celebrate) {
    // Also turns away a second call while an advert is still playing or its reward is being shown.
    if (!AdIsReady()) co_return false;
    _isWatching = true;
    // Resets the flag on each way out, including exceptions and an advert that was not completed.
    const Finally end([this] { _isWatching = false; });
    if (co_await _adverts->Watch(Placement()) != AdvertResult::Success) co_return false;
    // Taken before SetAdsSeen, which changes what CurrentStep returns.
    const int step = CurrentStep() + 1;
    const auto treat = std::ranges::find(_treats, step, &StepRewards::Step);
    RewardModel reward{.Payload = NewPayload(), .Source = "AdsStreakOffer"};
    // A step without a treat keeps an empty list, so the step counts but nothing is presented
    // below.
    if (treat != _treats.end()) reward.Rewards = {Reward(treat->Rewards)};
    // There is no co_await between storing the reward and counting the step, so a player who
    // leaves cannot separate the two.
    _rewards->Store(reward);
    Record().GetData<AdsStreakOfferData>().SetAdsSeen(step);
    if (step >= TotalSteps()) Fulfill(OfferStatus::Success, "AdsStreakOffer");
    try {
        // A cancelled celebration must not stop the reward from being collected. Other exceptions
        // are passed on.
        co_await celebrate();
    } catch (const Canceled&) {}
    if (!reward.Rewards.empty())
        co_await _rewards->Collect(reward, [this](RewardModel model) { return _presenter->Present(std::move(model)); });
    co_return true;
}

// ---- Display -------------------------------------------------------------------------------------------------------

class AdsStreakOfferWidget final : public OfferWidget {
    DESCRIBED(AdsStreakOfferWidget)
    void OnUpdate() override {
        const auto& streak = dynamic_cast<const AdsStreakOfferModel&>(Offer());
        _face->Show(streak.Record().DisplayTimestamp() == 0 ? "calls" : "running", streak.Progress());
        _steps->Text = fmt::format("{}/{}", streak.CurrentStep(), streak.TotalSteps());
    }
    Link<Label> _steps;
};
DESCRIBE(AdsStreakOfferWidget) {
    is.A<OfferWidget>();
    is.Stored<&AdsStreakOfferWidget::_steps>("Steps");
}

/// Shows the rewards for a step. Several items are shown as a chest.
class AdsStreakTreat final : public Component {
    DESCRIBED(AdsStreakTreat)
public:
    // Needs at least one pack, since front() on an empty list is undefined. Callers pass steps
    // from Treats, which drops the empty ones.
    void Setup(const Packs& rewards, bool isLast) {
        const bool isChest = rewards.size() > 1;
        _pack->Owner().SetActive(!isChest);
        _chest->Owner().SetActive(isChest);
        if (isChest)
            _chest->sprite =
                Current<Assets>().Load<const Sprite>(isLast ? "art/icons/chest-large" : "art/icons/chest-medium");
        else
            _pack->Setup(rewards.front());
    }

private:
    Link<ItemPackView> _pack;
    Link<Image> _chest;
};
DESCRIBE(AdsStreakTreat) {
    is.A<Component>();
    is.Stored<&AdsStreakTreat::_pack>("Pack");
    is.Stored<&AdsStreakTreat::_chest>("Chest");
}

/// A picture of the film strip, with the rewards for its step.
class AdsStreakOfferWindowStep final : public Component {
    DESCRIBED(AdsStreakOfferWindowStep)
public:
    void Setup(const StepRewards& step, bool isLast) {
        _number->Text = std::to_string(step.Step);
        _treat->Setup(step.Rewards, isLast);
        // The click handler keeps its own copy of the packs, so it does not depend on how long the
        // step lives.
        _button->OnClick = [this, packs = step.Rewards] {
            _tooltips->Show(TooltipModel::CreatePackTooltip({.Target = &Owner()}, packs));
        };
    }

private:
    Link<Label> _number;
    Link<AdsStreakTreat> _treat;
    Link<ClickHandler> _button;
    TooltipController* _tooltips = nullptr;
};
DESCRIBE(AdsStreakOfferWindowStep) {
    is.A<Component>();
    is.Injected<&AdsStreakOfferWindowStep::_tooltips>();
    is.Stored<&AdsStreakOfferWindowStep::_number>("Number");
    is.Stored<&AdsStreakOfferWindowStep::_treat>("Treat");
    is.Stored<&AdsStreakOfferWindowStep::_button>("Button");
}

class AdsStreakOfferWindow final : public OfferWindow {
    DESCRIBED(AdsStreakOfferWindow)
    Task<> OnInitialize() override;
    Task<> Watch();
    Task<> Celebrate();
    void Refresh();
    void OnUpdate() override;
    AdsStreakOfferModel& Offer() const { return dynamic_cast<AdsStreakOfferModel&>(*Model()->Offer); }

    Link<StateViewContainer> _look;
    Link<ProgressBar> _bar;
    Link<SceneObject> _film;     // its width corresponds to all steps
    Link<AdsStreakTreat> _next;  // the next rewards, on the cinema screen
    Link<Animator> _stick;
    Link<Animator> _reel;
    Link<ClickHandler> _watch;
    // One view per treat, in the same order, because Refresh matches them by index.
    std::vector<Link<AdsStreakOfferWindowStep>> _steps;
};
DESCRIBE(AdsStreakOfferWindow) {
    is.A<OfferWindow>();
    is.Stored<&AdsStreakOfferWindow::_look>("Look");
    is.Stored<&AdsStreakOfferWindow::_bar>("Bar");
    is.Stored<&AdsStreakOfferWindow::_film>("Film");
    is.Stored<&AdsStreakOfferWindow::_next>("Next");
    is.Stored<&AdsStreakOfferWindow::_stick>("Stick");
    is.Stored<&AdsStreakOfferWindow::_reel>("Reel");
    is.Stored<&AdsStreakOfferWindow::_watch>("Watch");
}

Task<> AdsStreakOfferWindow::OnInitialize() {
    for (const auto& step : _steps) step->Owner().Destroy();
    _steps.clear();
    const float width = _film->GetTransform().Size().x;
    for (const StepRewards& step : Offer().Treats()) {
        auto* view = Instantiate("offers/film-step", _film.Get()).Get<AdsStreakOfferWindowStep>();
        // On a film 900 wide with 6 steps, step 2 is placed at 300 and step 6 at the right end.
        const float position = static_cast<float>(step.Step) / static_cast<float>(Offer().TotalSteps());
        view->GetTransform().SetAnchoredPosition({width * position, 0});
        view->Setup(step, step.Step == Offer().TotalSteps());
        _steps.emplace_back(view);
    }
    _watch->OnClick = [this] { return Watch(); };
    // Sets the starting value directly; Celebrate moves the bar after an advert.
    _bar->SetValue(Offer().Progress());
    Refresh();
    // Records the offer of the first advert shown here. Watch does the same for each following
    // one.
    Offer().Offer();
    return OfferWindow::OnInitialize();
}

void AdsStreakOfferWindow::OnUpdate() {
    _look->SetState(Offer().AdIsReady() ? "ads_ready" : Device::IsNetworkReachable() ? "ads_not_ready" : "offline");
    // IsOver stays false while Watch runs, so the last reward is presented before the window
    // hides.
    if (Offer().IsOver()) Hide().Forget();
}

void AdsStreakOfferWindow::Refresh() {
    const StepRewards* next = nullptr;
    // The first treat in list order that is not done becomes the next one, so the steps must be
    // listed in rising order. With treats at 2, 4 and 6 and 3 adverts seen, the looks are done,
    // next and locked.
    for (size_t number = 0; const StepRewards& step : Offer().Treats()) {
        const bool isDone = step.Step <= Offer().CurrentStep();
        const bool isNext = !isDone && !next;
        if (isNext) next = &step;
        _steps[number++]->Owner().Get<StateViewContainer>()->SetState(isDone ? "done" : isNext ? "next" : "locked");
    }
    // When all treats are done, the screen keeps the last rewards it showed.
    if (next) _next->Setup(next->Rewards, next->Step == Offer().TotalSteps());
}

Task<> AdsStreakOfferWindow::Watch() {
    // Holds the offer itself, because the window may lose its model while the advert plays.
    const auto offer = std::static_pointer_cast<AdsStreakOfferModel>(Model()->Offer);
    // The link is tested when the celebration is due. If the window is gone by then, a finished
    // task takes its place and the reward follows directly.
    if (!co_await offer->Watch([view = Link(this)] { return view ? view->Celebrate() : Done(); })) co_return;
    if (offer->IsOver()) co_return;
    Refresh();
    offer->Offer();
}

Task<> AdsStreakOfferWindow::Celebrate() {
    // The window may still exist but have no model any more, and Offer() needs one.
    if (!Model()) co_return;
    _stick->SetTrigger("clap");
    _reel->SetBool("turns", true);
    // The model has already counted the new step, so the bar moves to the new progress, and the
    // reel turns until it arrives.
    co_await _bar->UpdateValue(Offer().Progress());
    _reel->SetBool("turns", false);
}

}  // namespace Game
