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

/// The texts of a reward screen. Texts without a key are hidden.
struct RewardTexts {
    LocalizationText Header = "rewardscreen.head";
    LocalizationText Description;
    LocalizationText Footer = "common.continue";  ///< on the button
};

inline RewardTexts PurchaseTexts() {
    return {.Header = "purchase.success.title", .Description = "purchase.success.text"};
}

/// Rewards to show to the player, divided into pages. Packs on the last page fly to their counters when the player
/// takes them.
class RewardScreenModel : public WindowModel {
    DESCRIBED(RewardScreenModel)
public:
    explicit RewardScreenModel(const std::vector<Reward>& rewards, RewardTexts texts = {},
                               std::string assetKey = "interface/reward-screen");

    RewardTexts Texts;

    /// Modules that are added to the screen before it appears. Those with an `IRewardIconView` open before the rewards
    /// appear. By default, there is a gift box.
    std::vector<std::shared_ptr<UIModuleInjection>> Injections;

    bool AutoOpen = true;   ///< opens the gift box without waiting for a tap
    bool AutoTake = false;  ///< takes each page as soon as its rewards have appeared

    std::vector<std::vector<RewardItem>> Pages;
    bool HasNextReward() const { return _next < Pages.size(); }
    const std::vector<RewardItem>& TakeNextReward() { return Pages.at(_next++); }

private:
    size_t _next = 0;
};

/// The window that shows rewards. Its animator has the states "Display" (the window opens), "Show" (the first page
/// appears), "HideRewards" and "ShowRewards" (the page changes) and "Hide" (the window closes).
class RewardScreen final : public Window<RewardScreenModel>, public IWidgetVisibilityController {
    DESCRIBED(RewardScreen)
public:
    /// Opens the gift box or, once it is open, takes the rewards of the current page. Does nothing during animations.
    void Take();

    /// Keeps the item counters visible above the veil.
    WidgetState GetWidgetVisibility(const std::string&) const override { return WidgetState::Veil; }
    bool Gives(const ItemReference& item) const override;
    void OnBackButton() override { Take(); }

private:
    Task<> OnInitialize() override;
    Task<> ShowInitiation(CancelToken token) override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnVeilClick() override {}  // the player must not close it by accident
    std::string_view ShowAnimationName() const override { return "Display"; }

    Task<> PlayIcons(Task<> (IRewardIconView::*animation)(CancelToken)) const;
    Task<> OpenRewards();
    Task<> TurnPage();
    Task<> ShowRewards(std::string_view animation);
    Task<> HideRewards(std::string_view animation);
    Task<> FlyOut(std::vector<RewardItem> items, bool withOwnViews);
    void ShowButton();
    void ClearLayouts();

    Link<LocalizationModule> _header;
    Link<LocalizationModule> _description;
    Link<LocalizationModule> _footer;
    Link<UIModuleInjector> _injector;
    Link<ListView> _elements;  // placed over the empty elements of the layouts
    Link<DynamicLayout> _defaultLayout;
    Link<DynamicLayout> _specialLayout;
    Link<SceneObject> _particles;
    Link<ClickHandler> _take;
    Link<SceneObject> _buttonArea;  // contains the button
    bool _isBoxOpen = false;        // also true while the gift box opens
    bool _canTake = false;
};

/// Shows rewards before they are granted, including those left over from the last session.
class RewardPresenter final : public Object {
    DESCRIBED(RewardPresenter)
public:
    /// Completes when the screen begins to close, when showing it fails, or at once if there is nothing to show.
    Task<> Present(RewardModel reward, RewardTexts texts = {});

private:
    void Join(RewardManager* rewards);
    WindowManager* _windows = nullptr;
};

}  // namespace Core
