#pragma once

#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Core/Widgets/Components/Timer.h"
#include "Core/Widgets/ItemViews/CombinedItemsView.h"
#include "Core/Widgets/Lists/ListView.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/ScrollView.h"
#include "Game/BattlePass/BattlePassModel.h"

namespace Game {

/// A treat beside the road: what it is, and whether it can be taken.
class BattlePassTreat final : public Component, public ILocalizable {
    DESCRIBED(BattlePassTreat)
public:
    void Setup(std::shared_ptr<const BattlePassModel> pass, int level, std::function<Task<>()> onTap);
    void SetReached(bool isReached) { _isReached = isReached, Refresh(); }
    void Open();  ///< the player has the golden ticket
    void Refresh();
    void Localize() override {  // a duration has words
        if (_pass) Refresh();
    }

private:
    void Inject(ILocalizationManager* texts);
    Task<> OnClick();
    void ShowReward(bool isPale);
    const BattlePassTreatConfig& Treat() const { return _pass->Config().Levels[static_cast<size_t>(_level)].In(_lane); }

    BattlePassLane _lane = BattlePassLane::Free;
    Link<StateViewContainer> _look;
    Link<Image> _icon;
    Link<Label> _amount;
    Link<CombinedItemsView> _combined;  // beside a chest, what is in it
    Link<SceneObject> _lock;
    Link<ClickHandler> _button;
    TooltipController* _tooltips = nullptr;

    std::shared_ptr<const BattlePassModel> _pass;
    int _level = 0;
    bool _isReached = false;
    bool _isOpen = false;
    std::function<Task<>()> _onTap;
    Handle _language;
};

/// One level of a pass as a list shows it.
struct BattlePassLevel {
    std::shared_ptr<const BattlePassModel> Pass;
    int Index = 0;
    std::function<Task<>(int level, BattlePassLane lane)> OnTap;
};

/// A stop of the road, between its treats.
class BattlePassLevelItem final : public ListViewComponent<BattlePassLevel> {
    DESCRIBED(BattlePassLevelItem)
public:
    void Show(int reachedLevel);
    BattlePassTreat& Treat(BattlePassLane lane) const { return lane == BattlePassLane::Free ? *_free : *_paid; }

private:
    Task<> OnInitialize(CancelToken token) override;
    Link<StateViewContainer> _look;
    Link<Label> _number;
    Link<SceneObject> _line;  // leads on to the next stop
    Link<BattlePassTreat> _free;
    Link<BattlePassTreat> _paid;
};

/// The road of a pass. It opens where the player has seen it last, and then he drives on.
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
    void DriveOn();
    void ScrollToCook();
    Task<> Take(int level, BattlePassLane lane);
    Task<> Buy(const char* source);
    void OpenGoldenTreats();
    Task<> OpenOneByOne(CancelToken token);

    Link<StateViewContainer> _progress;  // "in_progress" or "completed"
    Link<LocalizationModule> _stop;
    Link<ProgressBar> _bar;
    Link<Label> _counter;
    Link<Timer> _timer;
    Link<ScrollView> _view;
    Link<ListView> _levels;
    Link<SceneObject> _road;
    Link<SceneObject> _driven;  // the part of the road that lies behind the cook
    Link<SceneObject> _cook;
    Link<SceneObject> _foot;  // sells the ticket
    Link<LocalizationModule> _price;
    Link<ClickHandler> _buy;
    Link<ClickHandler> _info;
    PurchaseManager* _purchases = nullptr;

    std::vector<BattlePassLevelItem*> _stops;
    std::optional<int> _reached;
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
    Link<ClickHandler> _buy;
    PurchaseManager* _purchases = nullptr;
    std::optional<float> _height;  // with everything in it
};

/// Explains the road.
class BattlePassInfoWindow final : public Window<BattlePassInfoWindowModel> {
    DESCRIBED(BattlePassInfoWindow)
};

}  // namespace Game
