#pragma once

#include "Core/Screens/UI/UIComponent.h"
#include "Core/Screens/UI/UIController.h"
#include "Core/Texts/ILocalizationManager.h"
#include "Engine/Basics/Names.h"
#include "Engine/Text/Label.h"
#include "Game/Game.h"

namespace Game {

/// Beside what an overlay lies, wherever that goes, and over what it is drawn.
struct OverlayPlace {
    OverlayPlace(const SceneObject& thing, Vector2 offset = {}) : Thing(&thing), Offset(offset) {}
    /// Throws when there is no anchor with this id.
    OverlayPlace(std::string_view anchorId, Vector2 offset = {});
    OverlayPlace(const char* anchorId, Vector2 offset = {}) : OverlayPlace(std::string_view(anchorId), offset) {}

    OverlayPlace On(std::string layer, int order) const;

    Link<const SceneObject> Thing;
    Vector2 Offset;  ///< from the thing's middle, in pixels of a 1080 x 1920 screen, to the right and up
    std::string Layer = "UI";
    int Order = 0;  ///< with 0 it is drawn like windows: what comes later lies on top
};

class TutorialUIModel : public UIModel {
    DESCRIBED(TutorialUIModel)
public:
    TutorialUIModel(std::string address, OverlayPlace place) : UIModel(std::move(address)), Place(std::move(place)) {}
    OverlayPlace Place;
};

/// From where the hand comes. Unturned it comes from below on the right.
struct HandPose {
    bool MirrorByX = false;
    float Rotation = 0;  ///< in degrees, against the clock
};

/// A hand that taps on something, wherever that goes.
class HandUIModel final : public TutorialUIModel {
    DESCRIBED(HandUIModel)
public:
    HandUIModel(OverlayPlace place, HandPose pose) : TutorialUIModel("tutorials/hand", std::move(place)), Pose(pose) {}
    HandPose Pose;
};

/// The cook, who looks over a bubble.
enum class BubbleCharacter { None, Left, Right };
class BubbleTextUIModel final : public TutorialUIModel {
    DESCRIBED(BubbleTextUIModel)
public:
    BubbleTextUIModel(std::string message, OverlayPlace place, BubbleCharacter character)
        : TutorialUIModel("tutorials/bubble", std::move(place)), Message(std::move(message)), Character(character) {}
    const std::string Message;
    const BubbleCharacter Character;
};

/// A few words that nobody says.
class SimpleTextUIModel final : public TutorialUIModel {
    DESCRIBED(SimpleTextUIModel)
public:
    SimpleTextUIModel(std::string message, OverlayPlace place)
        : TutorialUIModel("tutorials/caption", std::move(place)), Message(std::move(message)) {}
    const std::string Message;
};

/// Dims everything but a square, and takes all touches.
class MaskUIModel final : public TutorialUIModel {
    DESCRIBED(MaskUIModel)
public:
    MaskUIModel(OverlayPlace place, float size) : TutorialUIModel("tutorials/mask", std::move(place)), Size(size) {}
    const float Size;
    Signal<> MaskClicked;  ///< he has tapped into the square
};

/// What the player sees of a tutorial: one hand, one bubble, one caption and one mask at a time. They go with the state
/// of the game.
class TutorialUIController final : public UIController {
    DESCRIBED(TutorialUIController)
public:
    /// A hand that is there already glides to the new place.
    void SetHandTo(OverlayPlace place, HandPose pose = {});
    void HideHand();

    void SetBubbleText(const std::string& key, OverlayPlace place, BubbleCharacter character = BubbleCharacter::None);
    /// In words that are not looked up.
    void ShowBubble(std::string message, OverlayPlace place, BubbleCharacter character = BubbleCharacter::None);
    void HideBubbleText();

    void SetSimpleText(const std::string& key, OverlayPlace place);
    void HideSimpleText();

    /// Ends when it is there.
    Task<> SetMask(OverlayPlace place, float size);
    void HideMask();
    Signal<> MaskClicked;  ///< the player has tapped what the mask leaves free

    void HideAll();

private:
    template<class Model> void TryHide(std::shared_ptr<Model>& model);

    ILocalizationManager* _localization = nullptr;
    std::shared_ptr<HandUIModel> _hand;
    std::shared_ptr<BubbleTextUIModel> _bubbleText;
    std::shared_ptr<SimpleTextUIModel> _simpleText;
    std::shared_ptr<MaskUIModel> _mask;
    Handle _maskClick;
};

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::BubbleCharacter> = Engine::Names<Game::BubbleCharacter>({
    {Game::BubbleCharacter::None, "none"},
    {Game::BubbleCharacter::Left, "left"},
    {Game::BubbleCharacter::Right, "right"},
});
