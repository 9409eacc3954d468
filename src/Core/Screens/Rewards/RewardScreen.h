#pragma once

#include <memory>
#include <vector>

#include "Core/Player/Rewards/RewardManager.h"
#include "Core/Screens/HUD/WidgetController.h"
#include "Core/Screens/Rewards/RewardIconView.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/UIModules/UIModuleInjector.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Components/DynamicLayout.h"
#include "Core/Widgets/ItemViews/ItemViews.h"

namespace Core {

/// What a present says. A text without a key isn't shown.
struct RewardTexts {
    LocalizationText Header = "rewardscreen.head";
    LocalizationText Description;
    LocalizationText Footer = "common.continue";  ///< on the button
};

inline RewardTexts PurchaseTexts() {
    return {.Header = "purchase.success.title", .Description = "purchase.success.text"};
}

/// A present with what the player is given, page by page. What lies on the last page flies to its counters when he
/// takes it.
class RewardScreenModel : public WindowModel {
    DESCRIBED(RewardScreenModel)
public:
    explicit RewardScreenModel(const std::vector<Reward>& rewards, RewardTexts texts = {},
                               std::string assetKey = "interface/reward-screen");

    RewardTexts Texts;

    /// What comes into the screen before it is seen. Those that are an `IRewardIconView` open before the rewards come.
    /// By default it is a box with a ribbon.
    std::vector<std::shared_ptr<UIModuleInjection>> Injections;

    bool AutoOpen = true;   ///< or with the player's first tap
    bool AutoTake = false;  ///< each page, as soon as he has seen it come

    std::vector<std::vector<RewardItem>> Pages;
    bool HasNextReward() const { return _next < Pages.size(); }
    const std::vector<RewardItem>& TakeNextReward() { return Pages.at(_next++); }

private:
    size_t _next = 0;
};

/// Its animator has the states "Display", "Show" for the first page, "HideRewards" and "ShowRewards" from each page to
/// the next, and "Hide".
class RewardScreen final : public Window<RewardScreenModel>, public IWidgetVisibilityController {
    DESCRIBED(RewardScreen)
public:
    /// Opens the present, or takes what lies there. While something moves, it does nothing.
    void Take();

    /// The counters stay bright.
    WidgetState GetWidgetVisibility(const std::string&) const override { return WidgetState::Veil; }
    bool Gives(const ItemReference& item) const override;
    void OnBackButton() override { Take(); }

private:
    Task<> OnInitialize() override;
    Task<> ShowInitiation(CancelToken token) override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnVeilClick() override {}  // nobody shall miss what he is given
    std::string_view ShowAnimationName() const override { return "Display"; }

    Task<> PlayIcons(Task<> (IRewardIconView::*animation)(CancelToken)) const;
    Task<> OpenRewards();
    Task<> TurnPage();
    Task<> ShowRewards(std::string_view animation);
    Task<> HideRewards(std::string_view animation);
    Task<> FlyOut(std::vector<RewardItem> items, bool inOwnLook);
    void Offer();
    void Clear();

    Link<LocalizationModule> _header;
    Link<LocalizationModule> _description;
    Link<LocalizationModule> _footer;
    Link<UIModuleInjector> _injector;
    Link<ListView> _elements;  // lie over the places that the layouts give them
    Link<DynamicLayout> _defaultLayout;
    Link<DynamicLayout> _specialLayout;
    Link<SceneObject> _particles;
    Link<ClickHandler> _take;
    Link<SceneObject> _foot;  // holds the button
    bool _isReady = false;    // it opens, or is open
    bool _canTake = false;
};

/// Shows rewards before they are given, also those that were left over when the game ended.
class RewardPresenter final : public Object {
    DESCRIBED(RewardPresenter)
public:
    /// Ends when the player begins to close the screen. What can't be shown keeps nobody waiting.
    Task<> Present(RewardModel reward, RewardTexts texts = {});

private:
    void Join(RewardManager* rewards);
    WindowManager* _windows = nullptr;
};

}  // namespace Core
