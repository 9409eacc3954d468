/*
 * Defines what a change of state does to concrete targets, such as colours, sprites, texts,
 * activity, rectangles, animations and sounds. The base class reads an initial value once and then
 * calls `Apply` with the value of the state, else with "Default", else with the initial value.
 * Views of a single plain member build on `StateViewMember`; the others derive from `StateViewOf`
 * and supply their own `Read` and `Apply`. Where a value has optional members, `Apply` also
 * decides what an omitted member means.
 */
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Components/AnimatorParameters.h"
#include "Core/Widgets/Components/ButtonAnimator.h"
#include "Core/Widgets/StateViews/StateView.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Interface/Button.h"
#include "Engine/Motion/Character.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Text/Label.h"

namespace Core {

// ---- Single members of the target ----------------------------------------------------------------------------------

template<class TObject, auto Member> class StateViewMember : public StateViewOf<TObject, Detail::TypeOfMember<Member>> {
    using Data = Detail::TypeOfMember<Member>;
    using Base = StateViewOf<TObject, Data>;
    DESCRIBED_HERE(StateViewMember) { is.template A<Base>(); }

protected:
    Data Read(TObject& target) override { return target.*Member; }
    // A plain assignment. If a target needs more than that after a change, the view must override
    // this, as `StateViewImage` does.
    void Apply(TObject& target, const Data& data) override { target.*Member = data; }
};

class StateViewGraphicColor final : public StateViewMember<Visual, &Visual::colour> {
    DESCRIBED(StateViewGraphicColor)
};
DESCRIBE(StateViewGraphicColor) { is.A<StateViewMember>(); }

// The colour views share the inherited member `Visual::colour`. Their target type decides which
// component of the object is taken when the template names no "Target".
class StateViewImageColor final : public StateViewMember<Image, &Visual::colour> {
    DESCRIBED(StateViewImageColor)
};
DESCRIBE(StateViewImageColor) { is.A<StateViewMember>(); }

class StateViewTextColor final : public StateViewMember<Label, &Visual::colour> {
    DESCRIBED(StateViewTextColor)
};
DESCRIBE(StateViewTextColor) { is.A<StateViewMember>(); }

class StateViewSpriteColor final : public StateViewMember<SpriteRenderer, &Visual::colour> {
    DESCRIBED(StateViewSpriteColor)
};
DESCRIBE(StateViewSpriteColor) { is.A<StateViewMember>(); }

class StateViewSprite final : public StateViewMember<SpriteRenderer, &SpriteRenderer::sprite> {
    DESCRIBED(StateViewSprite)
};
DESCRIBE(StateViewSprite) { is.A<StateViewMember>(); }

class StateViewPressedSprite final : public StateViewMember<Selectable, &Selectable::PressedSprite> {
    DESCRIBED(StateViewPressedSprite)
};
DESCRIBE(StateViewPressedSprite) { is.A<StateViewMember>(); }

class StateViewTextShadow final : public StateViewMember<Label, &Label::Shadow> {
    DESCRIBED(StateViewTextShadow)
};
DESCRIBE(StateViewTextShadow) { is.A<StateViewMember>(); }

/// Sets whether a button can be used. "OnClick" can replace its action in some states:
///
///     "StateViewButton": { "Data": { "sold": false }, "OnClick": { "locked": [{ "#Why.SetActive": true }] } }
class StateViewButton final : public StateViewMember<Button, &Selectable::IsInteractable> {
    DESCRIBED(StateViewButton)
    void OnCreated() override {
        // The base class checks only the states in "Data", so those in "OnClick" need their own
        // check.
        CheckStates(_onClick);
        StateViewMember::OnCreated();
    }
    void Invalidate(const std::string& state) override {
        StateViewMember::Invalidate(state);
        const auto found = _onClick.find(state);
        // A state without an entry resets the replacement. After going from "locked", which has
        // one, to "open", which has none, the button has its own action again. This is separate
        // from the value in "Data", so a state may set either or both.
        if (Target()) Target()->InsteadOfClick = found != _onClick.end() ? std::optional(found->second) : std::nullopt;
    }
    std::map<std::string, Signal<>> _onClick;
};
DESCRIBE(StateViewButton) {
    is.A<StateViewMember>();
    is.Stored<&StateViewButton::_onClick, ByState<Signal<>>>("OnClick");
}

// ---- Pictures ------------------------------------------------------------------------------------------------------

class StateViewImage final : public StateViewMember<Image, &Image::sprite> {
    DESCRIBED(StateViewImage)
    void Apply(Image& target, const std::shared_ptr<const Sprite>& sprite) override {
        target.sprite = sprite;
        // Must follow the assignment, because the native size is that of the sprite just set.
        if (_setNativeSize) target.SetNativeSize();
    }
    bool _setNativeSize = false;
};
DESCRIBE(StateViewImage) {
    is.A<StateViewMember>();
    is.Stored<&StateViewImage::_setNativeSize>("SetNativeSize");
}

// ---- Texts ----------------------------------------------------------------------------------------------------------

class StateViewLocalization final : public StateViewOf<LocalizationModule, LocalizationText> {
    DESCRIBED(StateViewLocalization)
    LocalizationText Read(LocalizationModule& target) override { return target.Key(); }
    void Apply(LocalizationModule& target, const LocalizationText& text) override { target.UpdateKey(text); }
};
DESCRIBE(StateViewLocalization) { is.A<StateViewOf>(); }

// ---- Activity ------------------------------------------------------------------------------------------------------

/// Shows an object only in the states that are set to true.
class StateViewActivity final : public StateViewOf<SceneObject, bool> {
    DESCRIBED(StateViewActivity)
    bool Read(SceneObject&) override { return false; }
    // `Read` returns false, so a state without a value hides the object even if it is active in
    // the template, unless there is a "Default". A hidden object can come back because the
    // container also updates views on inactive objects.
    void Apply(SceneObject& target, const bool& isActive) override { target.SetActive(isActive); }
};
DESCRIBE(StateViewActivity) { is.A<StateViewOf>(); }

/// Enables a component only in the states that are set to true. "Component" is the name of its class.
class StateViewComponent final : public StateViewOf<SceneObject, bool> {
    DESCRIBED(StateViewComponent)
    bool Read(SceneObject&) override { return false; }
    void Apply(SceneObject& target, const bool& isEnabled) override {
        // Switches every component of that class on the object. If none has the name, nothing
        // happens.
        for (Component* component : target.GetAll<Component>()) {
            if (component->ClassName() == _component) component->SetEnabled(isEnabled);
        }
    }
    std::string _component;
};
DESCRIBE(StateViewComponent) {
    is.A<StateViewOf>();
    is.Stored<&StateViewComponent::_component>("Component");
}

// ---- Several values at once; by default, those of the template -----------------------------------------------------

struct CanvasGroupLook {
    // The members are optional so that a state can set some of them and leave out the rest.
    DESCRIBED_STRUCT(CanvasGroupLook)
    std::optional<float> Alpha;
    std::optional<bool> IsInteractable;
    std::optional<bool> BlocksRaycasts;
    std::optional<bool> IgnoresParentGroups;
};
DESCRIBE(CanvasGroupLook) {
    is.Stored<&CanvasGroupLook::Alpha>("Alpha");
    is.Stored<&CanvasGroupLook::IsInteractable>("IsInteractable");
    is.Stored<&CanvasGroupLook::BlocksRaycasts>("BlocksRaycasts");
    is.Stored<&CanvasGroupLook::IgnoresParentGroups>("IgnoresParentGroups");
}

class StateViewCanvasGroup final : public StateViewOf<CanvasGroup, CanvasGroupLook> {
    DESCRIBED(StateViewCanvasGroup)
    CanvasGroupLook Read(CanvasGroup& target) override {
        // Fills every member, which is why `Apply` may dereference those of `Initial()` without a
        // check.
        return {target.Alpha, target.IsInteractable, target.BlocksRaycasts, target.IgnoresParentGroups};
    }
    void Apply(CanvasGroup& target, const CanvasGroupLook& look) override {
        // Omitted members return to their initial values and do not keep those of the previous
        // state. With an initial alpha of 1, a state that sets 0.5 followed by one that sets only
        // `IsInteractable` ends at 1 again. A "Default" does not fill such gaps either, since it
        // is used only as a whole.
        target.Alpha = look.Alpha.value_or(*Initial().Alpha);
        target.IsInteractable = look.IsInteractable.value_or(*Initial().IsInteractable);
        target.BlocksRaycasts = look.BlocksRaycasts.value_or(*Initial().BlocksRaycasts);
        target.IgnoresParentGroups = look.IgnoresParentGroups.value_or(*Initial().IgnoresParentGroups);
    }
};
DESCRIBE(StateViewCanvasGroup) { is.A<StateViewOf>(); }

// Here an omitted member has two meanings: if another state or "Default" sets it, it returns to
// its initial value, otherwise it is left alone.
struct RectLook {
    DESCRIBED_STRUCT(RectLook)
    std::optional<Vector2> AnchoredPosition;
    std::optional<Vector2> SizeDelta;
    std::optional<float> Rotation;
    std::optional<Vector2> Scale;
};
DESCRIBE(RectLook) {
    is.Stored<&RectLook::AnchoredPosition>("AnchoredPosition");
    is.Stored<&RectLook::SizeDelta>("SizeDelta");
    is.Stored<&RectLook::Rotation>("Rotation");
    is.Stored<&RectLook::Scale>("Scale");
}

/// Sets position, size, rotation and scale. With a "GlideTime" in seconds, they change gradually, except just after the
/// object has appeared. Members that no state sets stay unchanged: a window that was moved up stays there when it
/// grows.
class StateViewRectTransform final : public StateViewOf<SceneObject, RectLook> {
    DESCRIBED(StateViewRectTransform)
    void OnEnabled() override { _glidesFrom = Current<Loop>().Time() + 0.3; }
    // A running glide must not go on while the object is disabled.
    void OnDisabled() override { _glide.Finish(); }
    RectLook Read(SceneObject& target) override {
        const Transform& transform = target.GetTransform();
        return {transform.AnchoredPosition(), transform.SizeDelta(), transform.LocalRotation(), transform.LocalScale()};
    }
    void Apply(SceneObject& target, const RectLook& look) override {
        // Starts from the present look, not from that of the previous state. A glide from 100 to
        // 200 that is interrupted at 150 therefore continues from 150 without a jump.
        const RectLook from = Read(target);
        // The tween calls this after `Apply` has returned, so `from` and `look` are copied. The
        // reference capture refers to the scene object itself, not to the parameter.
        const auto glide = [this, &target = target, from, look](float progress) {
            const auto valueOf = [&](auto member) {
                const bool isSet = HasAnyValue([member](const RectLook& any) { return (any.*member).has_value(); });
                // Reads the target again in every call, so the value is written back as it is now.
                // If only "SizeDelta" is set, other code can move the object even during a glide.
                if (!isSet) return *(Read(target).*member);
                const auto goal = (look.*member).value_or(*(Initial().*member));
                // At the end the goal is returned exactly, free of rounding. Before that, a way
                // from 100 to 200 gives 125 at a progress of 0.25.
                return progress < 1 ? Lerp(*(from.*member), goal, progress) : goal;
            };
            Transform& transform = target.GetTransform();
            transform.SetAnchoredPosition(valueOf(&RectLook::AnchoredPosition));
            transform.SetSizeDelta(valueOf(&RectLook::SizeDelta));
            transform.SetLocalRotation(valueOf(&RectLook::Rotation));
            transform.SetLocalScale(valueOf(&RectLook::Scale));
        };
        // An earlier glide has to stop first, or both would write to the same transform.
        _glide.Kill();
        // Without a glide time, on an inactive object or just after it was enabled, the change is
        // made in one step. For an object enabled at 10.0 seconds, this lasts until 10.3. Both
        // branches use the same function, so they reach the same result.
        if (_glideTime > 0 && IsActive() && Current<Loop>().Time() > _glidesFrom)
            _glide = Change<float>(target, 0, 1, _glideTime, glide).Ease(Ease::OutCubic);
        else
            glide(1);
    }
    float _glideTime = 0;
    double _glidesFrom = 0;  // in game time; earlier changes take effect at once
    Tween _glide;
};
DESCRIBE(StateViewRectTransform) {
    is.A<StateViewOf>();
    is.Stored<&StateViewRectTransform::_glideTime>("GlideTime");
}

// ---- Animations and sounds ------------------------------------------------------------------------------------------

class StateViewAnimator final : public StateViewOf<Animator, std::shared_ptr<const AnimatorController>> {
    DESCRIBED(StateViewAnimator)
    std::shared_ptr<const AnimatorController> Read(Animator& target) override { return target.Controller(); }
    void Apply(Animator& target, const std::shared_ptr<const AnimatorController>& controller) override {
        target.SetController(controller);
    }
};
DESCRIBE(StateViewAnimator) { is.A<StateViewOf>(); }

class StateViewAnimatorParameters final : public StateViewOf<Animator, AnimatorParameters> {
    DESCRIBED(StateViewAnimatorParameters)
    AnimatorParameters Read(Animator&) override { return {}; }
    void Apply(Animator& target, const AnimatorParameters& parameters) override { ApplyParameters(target, parameters); }
    void OnEnabled() override {
        // The order matters: the parameters of the state are applied after `Rebind`, so that they
        // have the last word.
        if (Target()) Target()->Rebind();
        if (const StateViewContainer* container = Container()) Invalidate(container->State());
    }
};
DESCRIBE(StateViewAnimatorParameters) { is.A<StateViewOf>(); }

// Unlike the looks above, the members are not optional. A state's value replaces both sounds, and
// one that it omits is not taken from the initial value.
struct ButtonSounds {
    DESCRIBED_STRUCT(ButtonSounds)
    AudioReference SoundUp;
    AudioReference SoundDown;
};
DESCRIBE(ButtonSounds) {
    is.Stored<&ButtonSounds::SoundUp>("SoundUp");
    is.Stored<&ButtonSounds::SoundDown>("SoundDown");
}

class StateViewButtonAnimatorSounds final : public StateViewOf<ButtonAnimator, ButtonSounds> {
    DESCRIBED(StateViewButtonAnimatorSounds)
    ButtonSounds Read(ButtonAnimator& target) override { return {target.SoundUp(), target.SoundDown()}; }
    void Apply(ButtonAnimator& target, const ButtonSounds& sounds) override {
        target.UpdateSounds(sounds.SoundUp, sounds.SoundDown);
    }
};
DESCRIBE(StateViewButtonAnimatorSounds) { is.A<StateViewOf>(); }

/// Plays an animation in a loop. Starts only when it is first enabled, since the character's initial animation is
/// unknown before that.
class StateViewSkeletonAnimation final : public StateViewOf<Character, std::string> {
    DESCRIBED(StateViewSkeletonAnimation)
    void OnCreated() override {}
    void OnEnabled() override {
        // Runs the start that `OnCreated` skipped, and only once. Until then there is no initial
        // value, so `Invalidate` does nothing. No change is lost, since the start asks the
        // container for its current state.
        if (!std::exchange(_hasBegun, true)) StateViewOf::OnCreated();
    }
    std::string Read(Character& target) override { return target.Playing(); }
    void Apply(Character& target, const std::string& animation) override {
        // Without a rig or a name, whatever is playing goes on.
        if (target.GetRig() && !animation.empty()) target.Play(animation, true);
    }
    bool _hasBegun = false;
};
DESCRIBE(StateViewSkeletonAnimation) { is.A<StateViewOf>(); }

}  // namespace Core
