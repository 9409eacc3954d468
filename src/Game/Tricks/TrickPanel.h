#pragma once

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Graphics/Canvas.h"
#include "Game/Tricks/ApplyTrickFlow.h"

namespace Game {

/// One of the tricks: from which level on there is any, how many the player has, or what a new one costs.
class TrickPanel final : public Component {
    DESCRIBED(TrickPanel)
public:
    void OnCreated() override;
    void OnEnabled() override { Refresh(); }
    void OnUpdate() override;

private:
    void Refresh();
    Task<> OnTransaction(std::shared_ptr<const Transaction> transaction);
    bool IsLocked() const;
    std::shared_ptr<ITrick> Trick();  ///< nothing while a press would be of no use
    void OnButtonClick();

    /// Plays when the trick begins to act.
    Task<> PlayApply();

    ItemReference _item;
    Link<StateViewContainer> _look;  // "available", "need_buy" or "locked"
    Link<CanvasGroup> _group;
    bool _isBright = true;
    Link<Image> _image;
    Link<Label> _amount;
    Link<ItemPackView> _price;
    Link<LocalizationModule> _unlockLevel;

    TricksConfig* _tricks = nullptr;
    ItemManager* _items = nullptr;
    BoardsManager* _boards = nullptr;
    ApplyTrickFlow* _flow = nullptr;
};

}  // namespace Game
