#pragma once

#include "Core/Screens/UI/UIComponent.h"
#include "Core/Screens/UI/UIController.h"
#include "Core/Texts/ILocalizationManager.h"
#include "Engine/Basics/Names.h"
#include "Engine/Text/Label.h"
#include "Game/Game.h"

namespace Game {

/// The position of an overlay, relative to an object that it follows, and its drawing order.
struct OverlayPosition {
    OverlayPosition(const SceneObject& target, Vector2 offset = {}) : Target(&target), Offset(offset) {}
    /// Throws if there is no anchor with this id.
    OverlayPosition(std::string_view anchorId, Vector2 offset = {});
    OverlayPosition(const char* anchorId, Vector2 offset = {}) : OverlayPosition(std::string_view(anchorId), offset) {}

    OverlayPosition On(std::string layer, int order) const;

    Link<const SceneObject> Target;
    Vector2 Offset;  ///< from the object's centre to the right and up, in pixels of a 1080 x 1920 screen
    std::string Layer = "UI";
    int Order = 0;  ///< 0 draws it like a window: later ones appear on top
};

class TutorialUIModel : public UIModel {
    DESCRIBED(TutorialUIModel)
public:
    TutorialUIModel(std::string address, OverlayPosition position)
        : UIModel(std::move(address)), Position(std::move(position)) {}
    OverlayPosition Position;
};

/// The direction from which the hand points. The default is the lower right.
struct HandPose {
    bool MirrorByX = false;
    float Rotation = 0;  ///< in degrees, counterclockwise
};

/// A hand that taps on an object and follows it.
class HandUIModel final : public TutorialUIModel {
    DESCRIBED(HandUIModel)
public:
    HandUIModel(OverlayPosition position, HandPose pose)
        : TutorialUIModel("tutorials/hand", std::move(position)), Pose(pose) {}
    HandPose Pose;
};

/// The side on which the cook looks over a speech bubble.
enum class BubbleCharacter { None, Left, Right };
class BubbleTextUIModel final : public TutorialUIModel {
    DESCRIBED(BubbleTextUIModel)
public:
    BubbleTextUIModel(std::string message, OverlayPosition position, BubbleCharacter character)
        : TutorialUIModel("tutorials/bubble", std::move(position)), Message(std::move(message)), Character(character) {}
    const std::string Message;
    const BubbleCharacter Character;
};

/// A caption without a speaker.
class SimpleTextUIModel final : public TutorialUIModel {
    DESCRIBED(SimpleTextUIModel)
public:
    SimpleTextUIModel(std::string message, OverlayPosition position)
        : TutorialUIModel("tutorials/caption", std::move(position)), Message(std::move(message)) {}
    const std::string Message;
};

/// Dims everything except a square, and catches all touches.
class MaskUIModel final : public TutorialUIModel {
    DESCRIBED(MaskUIModel)
public:
    MaskUIModel(OverlayPosition position, float size)
        : TutorialUIModel("tutorials/mask", std::move(position)), Size(size) {}
    const float Size;
    Signal<> MaskClicked;  ///< the player has tapped into the square
};

/// Shows the overlays of tutorials: one hand, one bubble, one caption and one mask at a time. They are removed when the
/// game state changes.
class TutorialUIController final : public UIController {
    DESCRIBED(TutorialUIController)
public:
    /// Shows the hand. If it is visible already, it glides to the new position.
    void SetHandTo(OverlayPosition position, HandPose pose = {});
    void HideHand();

    void SetBubbleText(const std::string& key, OverlayPosition position,
                       BubbleCharacter character = BubbleCharacter::None);
    /// Shows a text that is already localized.
    void ShowBubble(std::string message, OverlayPosition position, BubbleCharacter character = BubbleCharacter::None);
    void HideBubbleText();

    void SetSimpleText(const std::string& key, OverlayPosition position);
    void HideSimpleText();

    /// Completes when the mask is visible.
    Task<> SetMask(OverlayPosition position, float size);
    void HideMask();
    Signal<> MaskClicked;  ///< the player has tapped into the opening of the mask

    void HideAll();

private:
    template<class Model> void HideOrDestroy(std::shared_ptr<Model>& model);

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
