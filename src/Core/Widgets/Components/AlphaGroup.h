#pragma once

#include "Core/Core.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Sets the same opacity for several sprites and texts: those in its lists or, by default, all beneath it. Groups
/// beneath it with `SyncWithParent` change together with it, each according to its own `ParentAlpha`.
///
///     "AlphaGroup": { "Alpha": 0 }                                                    // an animation may change it
///     "AlphaGroup": { "SyncWithParent": true, "ParentAlpha": [[0, 0], [0.5, 0.2], [1, 1]] }
///     "Button": { "OnClick": [{ "#Hint.AnimateAlpha": [0, 1, 0.3] }] }                // from, to, seconds
class AlphaGroup final : public Component {
    DESCRIBED(AlphaGroup)
public:
    float Alpha = 1;
    std::vector<Link<SpriteRenderer>> SpriteRenderers;
    std::vector<Link<Label>> Texts;
    bool UpdateEveryFrame = false;  ///< also overwrites changes by other code
    bool SyncWithParent = false;
    Curve ParentAlpha = Ease::Linear;  ///< its own opacity, as a function of the parent's
    Curve AlphaAnimationEasing = Ease::InOutCubic;

    void SetAlpha(float value);
    Tween AnimateAlpha(float from, float to, float duration);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateUpdate() override;

private:
    float _appliedAlpha = 0;
    Link<AlphaGroup> _parent;
    std::vector<Link<AlphaGroup>> _children;
    Tween _alphaAnimation;
};

}  // namespace Core
