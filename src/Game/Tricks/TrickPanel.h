#pragma once

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Graphics/Canvas.h"
#include "Game/Tricks/ApplyTrickFlow.h"

namespace Game {

/// The button of a trick. Shows how many the player has, the price if there are none, or the level that unlocks it.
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
    std::shared_ptr<ITrick> Trick();  ///< null if it cannot be used now
    void OnButtonClick();

    /// Plays the button's animation when the trick is applied.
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
