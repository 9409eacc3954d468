#include "Game/Tutorials/TutorialUIController.h"

#include <algorithm>

#include "Core/Basics/Extensions/SceneExtensions.h"
#include "Engine/Input/Input.h"
#include "Engine/Motion/Animator.h"

namespace Game {

DESCRIBE(HandUIModel) { is.A<UIModel>(); }
DESCRIBE(BubbleTextUIModel) { is.A<UIModel>(); }
DESCRIBE(TutorialUIController) {
    is.A<UIController>();
    is.Marked(Service{});
    is.Injected<&TutorialUIController::_localization>();
    is.On<&TutorialUIController::HideAll>(GameStateEvent::CHANGE);
}

void TutorialUIController::SetHandTo(SceneObject& target) {
    if (_hand)
        _hand->Target = &target;
    else
        Begin(_hand = std::make_shared<HandUIModel>(target));
}

void TutorialUIController::ShowBubble(std::string message) {
    HideBubbleText();
    Begin(_bubbleText = std::make_shared<BubbleTextUIModel>(std::move(message)));
}

void TutorialUIController::HideAll() {
    HideHand();
    HideBubbleText();
}

/// One that isn't there yet never comes.
template<class Model> void TutorialUIController::TryHide(std::shared_ptr<Model>& model) {
    const std::shared_ptr<Model> old = std::exchange(model, nullptr);
    if (!old) return;
    if (old->ShowInitiation().HasEnded())
        Hide(*old);
    else
        old->Destroy();
}

void TutorialUIController::HideHand() { TryHide(_hand); }
void TutorialUIController::HideBubbleText() { TryHide(_bubbleText); }

namespace {

class HandUIComponent final : public UIComponent<HandUIModel> {
    DESCRIBED(HandUIComponent)
    Task<> ShowInitiation(CancelToken) override {
        if (const SceneObject* target = Model()->Target.Get()) MoveTo(PlaceOf(*target));
        return Done();
    }
    Task<> HideInitiation(CancelToken token) override {
        _animator->SetTrigger("end");
        return Delay(0.2, std::move(token));
    }
    void OnLateUpdate() override {
        const SceneObject* target = Model() ? Model()->Target.Get() : nullptr;
        _animator->Owner().SetActive(target && CanBeTapped(*target));
        if (!target) return;
        constexpr float Speed = 16;  // so many times a second it comes three times closer
        const float way = 1 - std::exp(-Speed * Current<Loop>().DeltaTime());
        MoveTo(Lerp(GetTransform().Position(), PlaceOf(*target), way));
    }
    /// It comes from the right, and from the left where it would lie outside of the window.
    void MoveTo(Vector2 place) {
        constexpr float Width = 200;
        Transform& transform = GetTransform();
        transform.SetPosition(place);
        const bool fits = transform.AnchoredPosition().x + Width < Owner().Parent()->GetTransform().Size().x / 2;
        transform.SetLocalScale({fits ? 1.0f : -1.0f, 1});
    }
    /// Not while a window lies over it.
    static bool CanBeTapped(const SceneObject& target) {
        const Vector2 place = Camera::Of(target.Layer)->WorldToScreen(MiddleOf(target));
        const SceneObject* hit = Current<Input>().TargetAt(place);
        return hit && (hit->IsInside(target) || target.IsInside(*hit));
    }
    static Vector2 MiddleOf(const SceneObject& target) {
        const Transform& place = target.GetTransform();
        return place.HasRect() ? place.ToWorld(place.LocalRect().Center()) : place.Position();
    }
    /// On a large button it lies higher, so that one can read what stands at its foot.
    Vector2 PlaceOf(const SceneObject& target) const {
        constexpr float Large = 208;
        const Transform& place = target.GetTransform();
        const float above = place.HasRect() ? std::max(place.Size().y - Large, 0.0f) / 2 : 0;
        const Vector2 finger = MiddleOf(target) + place.ToWorld({0, above}) - place.ToWorld({0, 0});
        return ConvertWorldPosition(finger, target, Owner());
    }
    Link<Animator> _animator;
};
DESCRIBE(HandUIComponent) {
    is.A<UIComponent<HandUIModel>>();
    is.Stored<&HandUIComponent::_animator>("Animator");
}

class BubbleTextUIComponent final : public UIComponent<BubbleTextUIModel> {
    DESCRIBED(BubbleTextUIComponent)
    Task<> OnInitialize() override { return _text->Text = Model()->Message, Done(); }
    Task<> HideInitiation(CancelToken token) override {
        _animator->SetTrigger("end");
        return Delay(0.2, std::move(token));
    }
    Link<Label> _text;
    Link<Animator> _animator;
};
DESCRIBE(BubbleTextUIComponent) {
    is.A<UIComponent<BubbleTextUIModel>>();
    is.Stored<&BubbleTextUIComponent::_text>("Text");
    is.Stored<&BubbleTextUIComponent::_animator>("Animator");
}

}  // namespace

}  // namespace Game
