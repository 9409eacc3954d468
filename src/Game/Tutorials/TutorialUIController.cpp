/*
 * Turns the requests of tutorials into overlay models and draws them with views that follow a
 * scene object. The controller holds one model of each kind: a hand that is already there is
 * changed in place, while a text or a mask is replaced by a new model. The views read the position
 * from their model again at each late update, so a change to the model needs no further call. Taps
 * travel the other way, from the button in the mask to its model and on to the signal of the
 * controller.
 */
#include "Game/Tutorials/TutorialUIController.h"

#include <algorithm>

#include "Core/Basics/EventSystemContainer.h"
#include "Core/Basics/SceneExtensions.h"
#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Button.h"
#include "Engine/Motion/Animator.h"

namespace Game {

DESCRIBE(TutorialUIModel) { is.A<UIModel>(); }
DESCRIBE(HandUIModel) { is.A<TutorialUIModel>(); }
DESCRIBE(BubbleTextUIModel) { is.A<TutorialUIModel>(); }
DESCRIBE(SimpleTextUIModel) { is.A<TutorialUIModel>(); }
DESCRIBE(MaskUIModel) { is.A<TutorialUIModel>(); }
DESCRIBE(TutorialUIController) {
    is.A<UIController>();
    is.Marked(Service{});
    is.Injected<&TutorialUIController::_localization>();
    is.On<&TutorialUIController::HideAll>(GameStateEvent::CHANGE);
}

// The anchor is looked up once, here, so its object has to exist before the position is made.
// Afterwards only the object is followed, not the id.
OverlayPosition::OverlayPosition(std::string_view anchorId, Vector2 offset) : Offset(offset) {
    const BaseSceneAnchor* anchor = Current<AnchorManager>().GetAnchor(anchorId);
    if (!anchor) throw std::logic_error("There is no anchor '" + std::string(anchorId) + "' for a tutorial");
    Target = &anchor->Owner();
}

OverlayPosition OverlayPosition::On(std::string layer, int order) const {
    OverlayPosition copy = *this;
    copy.Layer = std::move(layer);
    copy.Order = order;
    return copy;
}

// ---- Showing and hiding --------------------------------------------------------------------------------------------

void TutorialUIController::SetHandTo(OverlayPosition position, HandPose pose) {
    // Only the first call makes a model. Later ones change it, and the view glides there from
    // where it is.
    if (!_hand) return Begin(_hand = std::make_shared<HandUIModel>(std::move(position), pose));
    _hand->Position = std::move(position);
    _hand->Pose = pose;
}

void TutorialUIController::SetBubbleText(const std::string& key, OverlayPosition position, BubbleCharacter character) {
    ShowBubble(_localization->Localize(key), std::move(position), character);
}

void TutorialUIController::ShowBubble(std::string message, OverlayPosition position, BubbleCharacter character) {
    // The message and character of a model are constant, so a new text needs a new model. The old
    // one must be hidden first: once the field is overwritten, nothing here could hide it any
    // more.
    HideBubbleText();
    Begin(_bubbleText = std::make_shared<BubbleTextUIModel>(std::move(message), std::move(position), character));
}

void TutorialUIController::SetSimpleText(const std::string& key, OverlayPosition position) {
    HideSimpleText();
    Begin(_simpleText = std::make_shared<SimpleTextUIModel>(_localization->Localize(key), std::move(position)));
}

Task<> TutorialUIController::SetMask(OverlayPosition position, float size) {
    HideMask();
    _mask = std::make_shared<MaskUIModel>(std::move(position), size);
    // Listening starts before the mask is shown, so that its first tap is not missed.
    _maskClick = _mask->MaskClicked.Listen([this] { MaskClicked(); });
    Begin(_mask);
    return _mask->ShowCompletion();
}

void TutorialUIController::HideAll() {
    HideHand();
    HideBubbleText();
    HideSimpleText();
    HideMask();
}

/// Hides an overlay, or destroys it if it has not appeared yet.
template<class Model> void TutorialUIController::HideOrDestroy(std::shared_ptr<Model>& model) {
    // The field is emptied first, so a second call finds null and does nothing. The local pointer
    // keeps the model alive until it has been hidden or destroyed.
    const std::shared_ptr<Model> old = std::exchange(model, nullptr);
    if (!old) return;
    if (old->ShowInitiation().HasEnded())
        Hide(*old);
    else
        old->Destroy();
}

void TutorialUIController::HideHand() { HideOrDestroy(_hand); }
void TutorialUIController::HideBubbleText() { HideOrDestroy(_bubbleText); }
void TutorialUIController::HideSimpleText() { HideOrDestroy(_simpleText); }
void TutorialUIController::HideMask() {
    // The view stays for a moment while it hides. Without its listener, a tap during that time no
    // longer counts as a tap into the opening.
    _maskClick.Release();
    HideOrDestroy(_mask);
}

// ---- Views ---------------------------------------------------------------------------------------------------------

namespace {

// The position of an object with a rectangle is its pivot, which need not be in the middle, so the
// centre of the rectangle is used instead.
Vector2 MiddleOf(const SceneObject& object) {
    const Transform& transform = object.GetTransform();
    return transform.HasRect() ? transform.ToWorld(transform.LocalRect().Center()) : transform.Position();
}

/// Base of the views. Follows the object of its `OverlayPosition` as long as that exists.
template<class TModel> class TutorialUIComponent : public UIComponent<TModel> {
    DESCRIBED_HERE(TutorialUIComponent) {
        is.template A<UIComponent<TModel>>();
        is.template Stored<&TutorialUIComponent::_animator>("Animator");
    }

protected:
    Task<> ShowInitiation(CancelToken) override {
        // The animator starts afresh, in case it still is in the state after "end". The update
        // that follows puts the overlay in its place before it is first seen.
        _animator->Rebind();
        OnLateUpdate();
        return Done();
    }
    Task<> HideInitiation(CancelToken token) override {
        // The delay leaves the closing animation time to play before the view goes.
        _animator->SetTrigger("end");
        return Delay(0.2, std::move(token));
    }
    void OnLateUpdate() override {
        if (!this->Model()) return;
        const OverlayPosition& position = this->Model()->Position;
        Canvas& canvas = *this->Owner().template Get<Canvas>();
        canvas.OverridesSorting = true;
        canvas.SortingLayer = position.Layer;
        canvas.SortingOrder = position.Order;
        // When the object is gone, the overlay stays where it was last, but its layer and order
        // are still kept up to date.
        if (!position.Target) return;
        const Vector2 middle = ConvertWorldPosition(MiddleOf(*position.Target), *position.Target, this->Owner());
        // The offset is added after the conversion into the space of the parent, so the scale and
        // rotation of the followed object do not affect it.
        MoveTo(Screen().ToLocal(middle) + position.Offset);
    }
    virtual void MoveTo(Vector2 position) = 0;  ///< relative to the centre of the screen

    const Transform& Screen() const { return this->Owner().Parent()->GetTransform(); }
    Animator& GetAnimator() const { return *_animator; }

private:
    Link<Animator> _animator;
};

/// Catches touches beside the opening, and the back key.
class MaskUIComponent final : public TutorialUIComponent<MaskUIModel>, public IBackButtonListener {
    DESCRIBED(MaskUIComponent)
    void OnBackButton() override {}
    Task<> OnInitialize() override {
        _hole->GetTransform().SetSize({Model()->Size, Model()->Size});
        Keep(_hole->OnClick.Listen([this] { Model()->MaskClicked(); }));
        Keep(Current<EventSystemContainer>().RegisterBackButtonListener(*this));
        return Done();
    }
    Task<> ShowCompletion(CancelToken token) override { return Delay(0.2, std::move(token)); }
    // Only the opening moves. The view itself stays in place, so that the dimmed area does not
    // shift with the object.
    void MoveTo(Vector2 position) override { _hole->GetTransform().SetLocalPosition(position); }
    Link<Button> _hole;
};
DESCRIBE(MaskUIComponent) {
    is.A<TutorialUIComponent<MaskUIModel>>();
    is.A<IBackButtonListener>();
    is.Stored<&MaskUIComponent::_hole>("Hole");
}

class HandUIComponent final : public TutorialUIComponent<HandUIModel> {
    DESCRIBED(HandUIComponent)
    Task<> OnInitialize() override {
        // Makes the first MoveTo jump to the object instead of gliding there from an unrelated
        // place.
        _isPlaced = false;
        return Done();
    }
    void OnLateUpdate() override {
        const SceneObject* target = Model() ? Model()->Position.Target.Get() : nullptr;
        GetAnimator().Owner().SetActive(target && CanBeTapped(*target));
        // Also runs while the hand is invisible, so that it is in the right place when it appears
        // again.
        TutorialUIComponent::OnLateUpdate();
    }
    void MoveTo(Vector2 position) override {
        constexpr float Speed = 16;  // how often per second the distance shrinks to about a third
        // Makes the glide independent of the frame rate. At 60 frames per second, each frame
        // covers 1 - exp(-16 / 60), or about 23 % of the remaining distance. Two such frames cover
        // about 41 %, as much as one frame at 30 per second. The first call uses 1 and arrives at
        // once.
        const float fraction = std::exchange(_isPlaced, true) ? 1 - std::exp(-Speed * Current<Loop>().DeltaTime()) : 1;
        Transform& transform = GetTransform();
        transform.SetLocalPosition(Lerp(transform.LocalPosition(), position + Vector2{0, FromMiddle()}, fraction));
        transform.SetLocalRotation(Model()->Pose.Rotation);
        // Has to come after the new position is set, because Fits reads it.
        transform.SetLocalScale({Model()->Pose.MirrorByX || !Fits() ? -1.0f : 1.0f, 1});
    }
    /// Whether the hand fits into the window. If not, it is mirrored, unless it is rotated.
    bool Fits() const {
        // Positions count from the centre. If the screen is 1080 wide, its right edge is at 540,
        // so the hand fits while x is below 340 and is mirrored from 340 on.
        constexpr float Width = 200;
        return Model()->Pose.Rotation != 0 || GetTransform().LocalPosition().x + Width < Screen().Size().x / 2;
    }
    /// Whether a tap would reach the object, or the mask in front of it. False while a window covers it.
    static bool CanBeTapped(const SceneObject& target) {
        const Vector2 middle = Camera::Of(target.Layer)->WorldToScreen(MiddleOf(target));
        const SceneObject* hit = Current<Input>().TargetAt(middle);
        // A hit on a part of the object counts, such as an icon on a button, and so does one on a
        // parent that contains it. The mask counts because it lies in front of the object it
        // points out. If nothing is hit, the hand is hidden.
        return hit && (hit->IsInside(target) || target.IsInside(*hit) || hit->GetInParents<MaskUIComponent>());
    }
    /// Returns how far above the centre the hand points, so that it does not cover the text at the bottom of a large
    /// button.
    float FromMiddle() const {
        // An object 308 high gives (308 - 208) / 2 = 50, and one of up to 208 gives 0. The target
        // must exist here; OnLateUpdate checks that before it calls MoveTo.
        constexpr float Large = 208;
        const Transform& target = Model()->Position.Target->GetTransform();
        return target.HasRect() ? std::max(target.Size().y - Large, 0.0f) / 2 : 0;
    }
    bool _isPlaced = false;
};
DESCRIBE(HandUIComponent) { is.A<TutorialUIComponent<HandUIModel>>(); }

/// Base of bubbles and captions. Keeps them inside the window.
template<class TModel> class MessageUIComponent : public TutorialUIComponent<TModel> {
    DESCRIBED_HERE(MessageUIComponent) {
        is.template A<TutorialUIComponent<TModel>>();
        is.template Stored<&MessageUIComponent::_text>("Text");
    }

protected:
    Task<> OnInitialize() override {
        _text->Text = this->Model()->Message;
        return Done();
    }

private:
    void MoveTo(Vector2 position) final {
        constexpr float Margin = 86;
        // On a screen 1080 wide, a message 600 wide may move by (1080 - 600) / 2 - 86 = 154 to
        // either side, so x = 300 becomes 154. One wider than 908 stays in the centre: the lower
        // bound of 0 keeps the limits of the clamp in order, which it requires.
        const float max = std::max((this->Screen().Size().x - this->GetTransform().Size().x) / 2 - Margin, 0.0f);
        this->GetTransform().SetLocalPosition({std::clamp(position.x, -max, max), position.y});
    }
    Link<Label> _text;
};

class SimpleTextUIComponent final : public MessageUIComponent<SimpleTextUIModel> {
    DESCRIBED(SimpleTextUIComponent)
};
DESCRIBE(SimpleTextUIComponent) { is.A<MessageUIComponent<SimpleTextUIModel>>(); }

class BubbleTextUIComponent final : public MessageUIComponent<BubbleTextUIModel> {
    DESCRIBED(BubbleTextUIComponent)
    Task<> OnInitialize() override {
        _character->SetState(EnumToText(Model()->Character));
        // The base sets the message, so without this call the bubble would show the character but
        // not its text.
        return MessageUIComponent::OnInitialize();
    }
    Link<StateViewContainer> _character;
};
DESCRIBE(BubbleTextUIComponent) {
    is.A<MessageUIComponent<BubbleTextUIModel>>();
    is.Stored<&BubbleTextUIComponent::_character>("Character");
}

}  // namespace

}  // namespace Game
