#pragma once

#include "Core/Screens/Windows/Window.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Game/Game.h"

namespace Game {

/// The model of a window that presents a new trick. The window itself grants the free tricks when it closes.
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
    Task<> HideInitiation(CancelToken token) override;

    Link<ItemPackView> _pack;
    Link<LocalizationModule> _name;
    Link<LocalizationModule> _description;
    ItemManager* _items = nullptr;
    ILocalizationManager* _localization = nullptr;
};

}  // namespace Game
