#pragma once

#include "Core/Player/Rewards/Reward.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/Window.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Game.h"

namespace Game {

/// The window that celebrates a finished location, and shows the rewards for it.
class LocationCompleteWindowModel final : public WindowModel {
    DESCRIBED(LocationCompleteWindowModel)
public:
    explicit LocationCompleteWindowModel(std::vector<Reward> rewards)
        : WindowModel("home/location-complete"), Rewards(std::move(rewards)) {}
    const std::vector<Reward> Rewards;
};

class LocationCompleteWindow final : public Window<LocationCompleteWindowModel> {
    DESCRIBED(LocationCompleteWindow)
    Task<> OnInitialize() override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnBackButton() override { OnPanelClick(); }
    void OnPanelClick();

    Link<ListView> _rewards;
    Link<StateViewContainer> _state;  // "InProgress" until the window can be closed, then "Finished"
    Link<ClickHandler> _panel;
    bool _canBeClosed = false;
};

}  // namespace Game
