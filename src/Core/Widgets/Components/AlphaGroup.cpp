/*
 * Keeps one opacity value and pushes it to sprites, texts and the groups registered beneath.
 * Direct calls, animation steps and changes of the Alpha field all end in SetAlpha, which records
 * what was applied so that OnLateUpdate can notice a field changed from outside. Groups register
 * with their parent while enabled.
 */
#include "Core/Widgets/Components/AlphaGroup.h"

namespace Core {

DESCRIBE(AlphaGroup) {
    is.A<Component>();
    is.Stored<&AlphaGroup::Alpha>("Alpha");
    is.Stored<&AlphaGroup::SpriteRenderers>("SpriteRenderers");
    is.Stored<&AlphaGroup::Texts>("Texts");
    is.Stored<&AlphaGroup::UpdateEveryFrame>("UpdateEveryFrame");
    is.Stored<&AlphaGroup::SyncWithParent>("SyncWithParent");
    is.Stored<&AlphaGroup::ParentAlpha>("ParentAlpha");
    is.Stored<&AlphaGroup::AlphaAnimationEasing>("AlphaAnimationEasing");
    is.Callable<&AlphaGroup::SetAlpha>("SetAlpha");
    is.Callable<&AlphaGroup::AnimateAlpha>("AnimateAlpha");
}

void AlphaGroup::OnCreated() {
    // One filled list is enough to prevent the search for both kinds.
    if (SpriteRenderers.empty() && Texts.empty()) {
        for (auto* sprite : Owner().GetAllInChildren<SpriteRenderer>(IncludeInactive))
            SpriteRenderers.emplace_back(sprite);
        for (auto* text : Owner().GetAllInChildren<Label>(IncludeInactive)) Texts.emplace_back(text);
    }
    SetAlpha(Alpha);
}

void AlphaGroup::SetAlpha(float value) {
    Alpha = _appliedAlpha = value;
    for (const auto& sprite : SpriteRenderers) {
        if (sprite) sprite->SetAlpha(value);
    }
    for (const auto& text : Texts) {
        if (text) text->SetAlpha(value);
    }
    // Child groups come last: the default lists also contain the sprites and texts beneath a child
    // group, and its own value must win there. With the curve point [0.5, 0.2], a value of 0.5
    // gives the child 0.2.
    for (const auto& child : _children) {
        if (child) child->SetAlpha(child->ParentAlpha.At(value));
    }
}

Tween AlphaGroup::AnimateAlpha(float from, float to, float duration) {
    // A tween that is still running would keep writing its own steps between the new ones.
    _alphaAnimation.Kill();
    SetAlpha(from);
    _alphaAnimation =
        Change(*this, from, to, duration, [this](float step) { SetAlpha(step); }).Ease(AlphaAnimationEasing);
    return _alphaAnimation;
}

void AlphaGroup::OnLateUpdate() {
    if (UpdateEveryFrame || Alpha != _appliedAlpha) SetAlpha(Alpha);
}

void AlphaGroup::OnEnabled() {
    if (!SyncWithParent || !Owner().Parent()) return;
    // The search begins at the parent object, so the group cannot find itself.
    _parent = Owner().Parent()->GetInParents<AlphaGroup>();
    if (!_parent) return;
    _parent->_children.emplace_back(this);
    SetAlpha(_parent->Alpha);
}

void AlphaGroup::OnDisabled() {
    if (_parent) std::erase(_parent->_children, Link(this));
    _parent = nullptr;
}

}  // namespace Core
