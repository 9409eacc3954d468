#pragma once

#include <vector>

#include "Core/Player/Rewards/RewardManager.h"
#include "Core/Screens/HUD/WidgetController.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Lists/ListView.h"

namespace Core {

/// A present with what the player is given, page by page. What lies on the last page flies to its counters when he
/// takes it.
class RewardScreenModel final : public WindowModel {
    DESCRIBED(RewardScreenModel)
public:
    explicit RewardScreenModel(const std::vector<Reward>& rewards, std::string assetKey = "interface/reward-screen");

    LocalizationText Header;
    std::vector<std::vector<RewardItem>> Pages;
};

class RewardScreen final : public Window<RewardScreenModel>, public IWidgetVisibilityController {
    DESCRIBED(RewardScreen)
public:
    /// The counters stay bright.
    WidgetState GetWidgetVisibility(const std::string&) const override { return WidgetState::Veil; }
    void OnBackButton() override { Take().Forget(); }

private:
    Task<> OnInitialize() override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnVeilClick() override {}  // nobody shall miss what he is given

    Task<> Open();
    Task<> ShowPage();
    Task<> FlyOut(bool inOwnLook);
    Task<> Take();

    Link<LocalizationModule> _header;
    Link<Animator> _gift;
    Link<ListView> _packs;
    Link<ClickHandler> _take;
    Link<SceneObject> _foot;  // holds the button
    size_t _page = 0;
    bool _canTake = false;
};

/// Shows rewards before they are given, also those that were left over when the game ended.
class RewardPresenter final : public Object {
    DESCRIBED(RewardPresenter)
public:
    /// Ends when the player begins to close the screen. What can't be shown keeps nobody waiting.
    Task<> Present(RewardModel reward, LocalizationText header = LocalizationText("rewardscreen.head"));

private:
    void Join(RewardManager* rewards);
    WindowManager* _windows = nullptr;
};

}  // namespace Core
