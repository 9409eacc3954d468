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

/// A treat as its place beside the road shows it.
struct BattlePassTreatModel {
    std::shared_ptr<const BattlePassModel> Pass;
    int Level = 0;
    BattlePassLane Lane = BattlePassLane::Free;
    std::function<Task<>()> OnTap;

    const BattlePassTreatConfig& Config() const { return Pass->Config().Levels[static_cast<size_t>(Level)].In(Lane); }
};

/// A treat beside the road: what it is, and whether it can be taken. Its animator knows whether it is "locked" until
/// the player has the ticket, "unleashed" while it can't be taken, "ready_to_collect", or "collected".
class BattlePassTreat final : public ListViewComponent<BattlePassTreatModel>, public ILocalizable {
    DESCRIBED(BattlePassTreat)
public:
    void SetReached(bool isReached) { _isReached = isReached, Refresh(); }
    void Open();          ///< the player has the golden ticket
    Task<> FlyAndFade();  ///< it is his, and what was in it flies up
    void Refresh();
    void Localize() override {  // a duration has words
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
    Link<CombinedItemsView> _combined;  // beside a chest, what is in it
    Link<ListView> _flyPacks;           // what flies up; its animator lets them
    Link<ClickHandler> _button;
    TooltipController* _tooltips = nullptr;

    bool _isReached = false;
    bool _isOpen = false;
    Handle _language;
};

/// One level of a pass as a list shows it.
struct BattlePassLevel {
    std::shared_ptr<const BattlePassModel> Pass;
    int Index = 0;
    std::function<Task<>(int level, BattlePassLane lane)> OnTap;

    const BattlePassLevelConfig& Config() const { return Pass->Config().Levels[static_cast<size_t>(Index)]; }
};

/// A stop of the road, between its treats. Its animator knows whether it is "completed".
class BattlePassLevelItem final : public ListViewComponent<BattlePassLevel> {
    DESCRIBED(BattlePassLevelItem)
public:
    void Show(int reachedLevel);
    BattlePassTreat* Treat(BattlePassLane lane) const;  ///< null where there is none

private:
    Task<> OnInitialize(CancelToken token) override;
    Task<> ShowTreat(BattlePassLane lane, CancelToken token);
    const Link<ListView>& PlaceOf(BattlePassLane lane) const { return lane == BattlePassLane::Free ? _free : _paid; }

    Link<StateViewContainer> _look;
    Link<Animator> _animator;
    Link<Anchor> _tutorialTarget;
    Link<Label> _number;
    Link<SceneObject> _line;  // leads on to the next stop
    Link<ListView> _free;
    Link<ListView> _paid;
};

/// The road of a pass. It opens where the player has seen it last, and then he drives on.
///
/// Its animators move with him: "Fill" is true for the bar and the road, and "progress" for the cook, as long as he
/// drives. At every stop the bar is "completed", and at the last one the drive of the cook has "ended".
class BattlePassWindow final : public Window<BattlePassWindowModel> {
    DESCRIBED(BattlePassWindow)
    Task<> OnInitialize() override;
    Task<> ShowInitiation(CancelToken token) override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnVeilClick() override {}

    void UpdatePrice();
    void LayOut(bool hasFoot);
    void ShowTokens(float tokens);
    void ShowReached(int level);
    Task<> DriveOn();
    void SetDriving(bool isDriving);
    void LookAtRoad();
    Task<> Take(int level, BattlePassLane lane);
    Task<> Buy(const char* source);
    void OpenGoldenTreats();
    Task<> OpenOneByOne(CancelToken token);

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
    Link<SceneObject> _foot;  // sells the ticket
    Link<LocalizationModule> _price;
    Link<ClickHandler> _buy;
    Link<ClickHandler> _info;
    Requirements _scrollRequirements;  // until they hold, it can't be scrolled
    PurchaseManager* _purchases = nullptr;
    RequirementChecker* _checker = nullptr;

    std::vector<BattlePassLevelItem*> _stops;
    std::optional<int> _reached;
    std::weak_ptr<WindowModel> _purchase;  // two fingers open one
};

/// Sells the golden ticket.
class BattlePassPurchaseWindow final : public Window<BattlePassPurchaseWindowModel> {
    DESCRIBED(BattlePassPurchaseWindow)
    Task<> OnInitialize() override;
    void UpdatePrice();
    Task<> BuyBattlePass();

    Link<LocalizationModule> _price;
    Link<LocalizationModule> _rewards;  // how many treats wait for it
    Link<SceneObject> _now;             // the row of those treats
    Link<SceneObject> _noAds;
    Link<Timer> _timer;
    Link<ClickHandler> _buy;
    PurchaseManager* _purchases = nullptr;
    std::optional<float> _height;  // with everything in it
};

/// Explains the road.
class BattlePassInfoWindow final : public Window<BattlePassInfoWindowModel> {
    DESCRIBED(BattlePassInfoWindow)
};

}  // namespace Game
