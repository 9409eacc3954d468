#pragma once

#include "Core/Screens/UI/UIComponent.h"
#include "Core/Screens/UI/UIController.h"
#include "Core/Texts/ILocalizationManager.h"
#include "Engine/Text/Label.h"
#include "Game/Game.h"

namespace Game {

/// A hand that taps on something, wherever that goes.
class HandUIModel final : public UIModel {
    DESCRIBED(HandUIModel)
public:
    explicit HandUIModel(SceneObject& target) : UIModel("tutorials/hand"), Target(&target) {}
    Link<SceneObject> Target;  ///< the hand glides to another one
};

/// The cook says something.
class BubbleTextUIModel final : public UIModel {
    DESCRIBED(BubbleTextUIModel)
public:
    explicit BubbleTextUIModel(std::string message) : UIModel("tutorials/bubble"), Message(std::move(message)) {}
    const std::string Message;
};

/// What the player sees of a tutorial: one hand and one bubble at a time. They go with the state of the game.
class TutorialUIController final : public UIController {
    DESCRIBED(TutorialUIController)
public:
    void SetHandTo(SceneObject& target);
    void HideHand();

    void SetBubbleText(const std::string& key) { ShowBubble(_localization->Localize(key)); }
    void ShowBubble(std::string message);  ///< in words that are not looked up
    void HideBubbleText();

    void HideAll();

private:
    template<class Model> void TryHide(std::shared_ptr<Model>& model);

    ILocalizationManager* _localization = nullptr;
    std::shared_ptr<HandUIModel> _hand;
    std::shared_ptr<BubbleTextUIModel> _bubbleText;
};

}  // namespace Game
