#pragma once

#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Core/Widgets/Components/Timer.h"
#include "Core/Widgets/ItemViews/CombinedItemsView.h"
#include "Core/Widgets/Lists/ListView.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Motion/Animator.h"
#include "Game/BattlePass/BattlePassModel.h"

namespace Game {

/// The data of a `BattlePassTreat`.
struct BattlePassTreatModel {
    std::shared_ptr<const BattlePassModel> Pass;
    int Level = 0;
    BattlePassLane Lane = BattlePassLane::Free;
    std::function<Task<>()> OnTap;

    const BattlePassTreatConfig& Config() const { return Pass->Config().Levels[static_cast<size_t>(Level)].In(Lane); }
};

/// A treat beside the road. Shows what it contains and whether it can be collected. Its animator has the parameters
/// "locked" until the player has the ticket, "unleashed" while it cannot be collected, "ready_to_collect", and
/// "collected".
class BattlePassTreat final : public ListViewComponent<BattlePassTreatModel>, public ILocalizable {
    DESCRIBED(BattlePassTreat)
public:
    void SetReached(bool isReached) { _isReached = isReached, Refresh(); }
    void Unlock();               ///< after the purchase of the golden ticket
    Task<> AnimateCollection();  ///< its content flies up
    void Refresh();
    void Localize() override {  // durations contain words
        if (IsInUse()) Refresh();
    }

private:
    void Inject(ILocalizationManager* texts);
    Task<> OnInitialize(CancelToken token) override;
    Task<> OnClick();
    void ShowReward(bool isPale);

    Link<StateViewContainer> _look;
    Link<Animator> _animator;
    Link<Image> _icon;
    Link<Label> _amount;
    Link<CombinedItemsView> _combined;  // shows the content of a gift or chest
    Link<ListView> _flyPacks;           // what flies up when the animator has the state "Take"
    Link<ClickHandler> _button;
    TooltipController* _tooltips = nullptr;

    bool _isReached = false;
    bool _isUnlocked = false;
    Handle _language;
};

/// The data of a `BattlePassLevelItem`.
struct BattlePassLevel {
    std::shared_ptr<const BattlePassModel> Pass;
    int Index = 0;
    std::function<Task<>(int level, BattlePassLane lane)> OnTap;

    const BattlePassLevelConfig& Config() const { return Pass->Config().Levels[static_cast<size_t>(Index)]; }
};

/// A stop of the road, between its treats. Its animator has the parameter "completed".
class BattlePassLevelItem final : public ListViewComponent<BattlePassLevel> {
    DESCRIBED(BattlePassLevelItem)
public:
    void Show(int reachedLevel);
    BattlePassTreat* Treat(BattlePassLane lane) const;  ///< null if there is none

private:
    Task<> OnInitialize(CancelToken token) override;
    Task<> ShowTreat(BattlePassLane lane, CancelToken token);
    const Link<ListView>& GetList(BattlePassLane lane) const { return lane == BattlePassLane::Free ? _free : _paid; }

    Link<StateViewContainer> _look;
    Link<Animator> _animator;
    Link<Anchor> _tutorialTarget;
    Link<Label> _number;
    Link<SceneObject> _line;  // the road to the next stop
    Link<ListView> _free;
    Link<ListView> _paid;
};

/// The window with the road of a pass. It opens with the progress that the player saw last. Then the cook drives on to
/// the current progress.
///
/// Its animators have parameters for this: while the cook drives, "Fill" is true for the bar and the road, and
/// "progress" for the cook. At each stop, the trigger "completed" is set for the bar, and at the last stop, "ended" is
/// true for the cook.
class BattlePassWindow final : public Window<BattlePassWindowModel> {
    DESCRIBED(BattlePassWindow)
    Task<> OnInitialize() override;
    Task<> ShowInitiation(CancelToken token) override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnVeilClick() override {}

    void UpdatePrice();
    void LayOut(bool hasFooter);
    void ShowTokens(float tokens);
    void ShowReached(int level);
    Task<> AnimateProgress();
    void SetDriving(bool isDriving);
    void ScrollToCook();
    Task<> Collect(int level, BattlePassLane lane);
    Task<> Buy(const char* source);
    void UnlockPaidTreats();
    Task<> UnlockOneByOne(CancelToken token);

    Link<StateViewContainer> _progress;  // "in_progress" or "completed"
    Link<LocalizationModule> _stop;
    Link<ProgressBar> _bar;
    Link<Animator> _barAnimator;
    Link<Label> _counter;
    Link<Timer> _timer;
    Link<ScrollView> _view;
    Link<ListView> _levels;
    Link<SceneObject> _road;
    Link<SceneObject> _driven;  // the part of the road that lies behind the cook
    Link<Animator> _drivenAnimator;
    Link<SceneObject> _cook;
    Link<Animator> _cookAnimator;
    Link<SceneObject> _footer;  // offers the golden ticket
    Link<LocalizationModule> _price;
    Link<ClickHandler> _buy;
    Link<ClickHandler> _info;
    Requirements _scrollRequirements;  // must hold before the road can be scrolled
    PurchaseManager* _purchases = nullptr;
    RequirementChecker* _checker = nullptr;

    std::vector<BattlePassLevelItem*> _stops;
    std::optional<int> _reachedLevel;            // as shown
    std::weak_ptr<WindowModel> _purchaseWindow;  // so that two taps do not open two windows
};

/// Sells the golden ticket.
class BattlePassPurchaseWindow final : public Window<BattlePassPurchaseWindowModel> {
    DESCRIBED(BattlePassPurchaseWindow)
    Task<> OnInitialize() override;
    void UpdatePrice();
    Task<> BuyBattlePass();

    Link<LocalizationModule> _price;
    Link<LocalizationModule> _rewards;  // the number of treats that the ticket unlocks at once
    Link<SceneObject> _rewardsRow;      // contains that text
    Link<SceneObject> _noAds;
    Link<Timer> _timer;
    Link<ClickHandler> _buy;
    PurchaseManager* _purchases = nullptr;
    std::optional<float> _fullHeight;  // of the window with all rows
};

/// Explains how the pass works.
class BattlePassInfoWindow final : public Window<BattlePassInfoWindowModel> {
    DESCRIBED(BattlePassInfoWindow)
};

}  // namespace Game
