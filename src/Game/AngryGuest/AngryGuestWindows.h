#pragma once

#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/UIModules/UIModule.h"
#include "Core/Widgets/Components/ProgressBar.h"
#include "Core/Widgets/Components/Timer.h"
#include "Core/Widgets/Lists/ListView.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Motion/Character.h"
#include "Game/AngryGuest/AngryGuestModel.h"
#include "Game/Home/StartFlow.h"
#include "Game/Home/WidgetFace.h"

namespace Game {

/// Offers an order, with the tip for it.
class AngryGuestStartWindow final : public Window<AngryGuestWindowModel> {
    DESCRIBED(AngryGuestStartWindow)
    Task<> OnInitialize() override;
    Task<> ShowInitiation(CancelToken token) override;
    void Accept();

    Link<LocalizationModule> _rule;
    Link<ListView> _rewards;
    Link<ClickHandler> _start;
};

/// The guest's mood while less than this part of the order is done.
struct AngryGuestMood {
    DESCRIBED_STRUCT(AngryGuestMood)
    float Below = 1;
    std::string Name;  ///< prefix of its animations: "furious_start", "furious_idle"
};

/// Shows the running order. The guest's mood improves with every won level.
class AngryGuestWindow final : public Window<AngryGuestWindowModel> {
    DESCRIBED(AngryGuestWindow)
    Task<> OnInitialize() override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnUpdate() override;
    void ShowPoints(int points);
    Task<> Fill(int points);
    std::string MoodAt(int points) const;
    Task<> ChangeMood(std::string from, std::string to);

    Link<Character> _guest;
    std::vector<AngryGuestMood> _moods;  // the worst mood first
    Link<LocalizationModule> _rule;
    Link<ProgressBar> _bar;
    Link<Animator> _barAnimator;  // gets the trigger "completed" when the bar has moved
    Link<Label> _counter;
    Link<Timer> _timer;
    Link<ClickHandler> _tip;
    Link<ClickHandler> _continue;
    TooltipController* _tooltips = nullptr;
    IStartCoreFlow* _play = nullptr;
    bool _isOver = false;
};

/// Gives the tip, no matter how the player closes the window.
class AngryGuestWinWindow final : public Window<AngryGuestWindowModel> {
    DESCRIBED(AngryGuestWinWindow)
    Task<> OnInitialize() override;
    Task<> ShowInitiation(CancelToken token) override;
    void OnBackButton() override { Claim(); }
    void OnVeilClick() override { Claim(); }
    void OnCloseClick() override { Claim(); }
    void Claim();

    Link<Character> _guest;
    Link<ListView> _rewards;
    Link<ClickHandler> _claim;
};

/// Shows that an order has expired. No matter how the player closes the window, the order is offered again if the guest
/// stays.
class AngryGuestLoseWindow final : public Window<AngryGuestWindowModel> {
    DESCRIBED(AngryGuestLoseWindow)
    Task<> OnInitialize() override;
    void OnBackButton() override { Leave(); }
    void OnVeilClick() override { Leave(); }
    void OnCloseClick() override { Leave(); }
    void Leave();

    Link<StateViewContainer> _look;  // "stays" or "leaves"
    Link<Character> _guest;
    Link<ClickHandler> _restart;
};

class AngryGuestWidgetModel final : public UIModuleInjection {
    DESCRIBED(AngryGuestWidgetModel)
public:
    explicit AngryGuestWidgetModel(std::shared_ptr<AngryGuestModel> guest)
        : UIModuleInjection(guest->Config().Widget, guest->Config().RootID, guest->Config().ID,
                            std::numeric_limits<int>::min()),
          Guest(std::move(guest)) {}
    const std::shared_ptr<AngryGuestModel> Guest;
};

class AngryGuestWidget final : public UIModule<AngryGuestWidgetModel> {
    DESCRIBED(AngryGuestWidget)
    Task<> OnInitialize(CancelToken token) override;
    void OnUpdate() override;

    Link<WidgetFace> _face;
    Link<Timer> _timer;
    Link<ClickHandler> _button;
};

}  // namespace Game
