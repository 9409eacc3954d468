#pragma once

#include <optional>

#include "Core/Screens/Tooltips/TooltipModel.h"
#include "Core/Screens/UI/UIComponent.h"
#include "Core/Screens/UIModules/UIModuleInjector.h"
#include "Engine/Graphics/Layout.h"
#include "Engine/Motion/Tween.h"

namespace Core {

/// The view of a tooltip: a bubble that grows out of its target. It stays within the view's rectangle, and its arrow
/// points at the target.
class Tooltip final : public UIComponent<TooltipModel> {
    DESCRIBED(Tooltip)
public:
    SceneObject& Root() const { return _root->Owner(); }
    void OnClick();

    void OnEnabled() override;
    void OnDisabled() override { _everyFrame.Release(); }

protected:
    Task<> OnInitialize() override;
    Task<> ShowInitiation(CancelToken token) override;
    Task<> ShowCompletion(CancelToken token) override;
    Task<> HideInitiation(CancelToken token) override;
    Task<> HideCompletion(CancelToken token) override;

private:
    void LocateTarget();
    void Place();
    void SetGrowth(float growth);
    void OnWindowOpen();
    void TurnOffAutoHide() { _isAutoHideOn = false; }
    Task<> Grow(float growth, CancelToken token);

    Link<SizeFitter> _root;  // the bubble, which is as large as its contents
    Link<SceneObject> _arrowLeft;
    Link<SceneObject> _arrowTop;
    Link<SceneObject> _arrowRight;
    Link<SceneObject> _arrowBottom;
    float _arrowOffset = 100;  // minimum distance from the arrow's centre to a corner of the bubble
    float _gap = 0;            // distance between target and bubble, where the arrow is
    float _duration = 0.35f;
    bool _hideOnWindowOpen = false;  // closes when a window opens, whatever its parameters say
    Link<UIModuleInjector> _injector;

    bool _isAutoHideOn = false;           // `_hideOnWindowOpen`, unless turned off for the current tooltip
    std::optional<Vector2> _targetPoint;  // at the edge of the target, in the world of this view
    Vector2 _direction;                   // direction from the target to the bubble
    bool _fits = true;
    float _growth = 0;
    Tween _growthTween;
    Handle _everyFrame;
};

}  // namespace Core
