#pragma once

#include "Core/Core.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Gives sprites and texts one transparency, whatever they had: its own ones, or all beneath it when it has none. The
/// groups beneath it that sync with their parent follow, each in its own way.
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
    bool UpdateEveryFrame = false;  ///< also when somebody else changes its things
    bool SyncWithParent = false;
    Curve ParentAlpha = Ease::Linear;  ///< what it shows by what its parent shows
    Curve AlphaAnimationEasing = Ease::InOutCubic;

    void SetAlpha(float value);
    Tween AnimateAlpha(float from, float to, float duration);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateUpdate() override;

private:
    float _alpha = 0;  // as it is shown
    Link<AlphaGroup> _parent;
    std::vector<Link<AlphaGroup>> _children;
    Tween _alphaAnimation;
};

}  // namespace Core
