#pragma once

#include "Engine/Interface/Button.h"
#include "Game/Items/GameItems.h"

namespace Game {

/// Offers a trick once the player has come far enough: with how many he has, or with the price of one.
class TrickButton final : public Component {
    DESCRIBED(TrickButton)
public:
    TrickType Type = TrickType::Undo;
    Signal<TrickButton*> OnClick;

    void Refresh();

    /// Plays when the trick begins to act.
    Task<> Jump();

    void OnCreated() override;

private:
    void OnChange(const ItemEvent& event);

    // Parts of its template.
    Link<Label> _amount;
    Link<Label> _cost;
    Link<SceneObject> _available;
    Link<SceneObject> _needBuy;

    ItemManager* _items = nullptr;
    TricksConfig* _tricks = nullptr;
    LevelsManager* _levels = nullptr;
    Handle _click;
};

}  // namespace Game
