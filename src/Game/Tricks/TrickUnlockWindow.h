#pragma once

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/Window.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Game/Game.h"

namespace Game {

/// Presents a new trick, of which the player gets some when it closes.
class TrickUnlockWindowModel final : public WindowModel {
    DESCRIBED(TrickUnlockWindowModel)
public:
    TrickUnlockWindowModel(ItemReference trick, int amount)
        : WindowModel("game/windows/trick-unlock"), TrickItem(std::move(trick)), Amount(amount) {}
    const ItemReference TrickItem;
    const int Amount;
};

class TrickUnlockWindow final : public Window<TrickUnlockWindowModel> {
    DESCRIBED(TrickUnlockWindow)
    Task<> OnInitialize() override;

    Link<ItemPackView> _pack;
    Link<LocalizationModule> _name;
    Link<LocalizationModule> _description;
};

}  // namespace Game
