#pragma once

#include <optional>

#include "Core/Screens/Tooltips/TooltipModel.h"
#include "Core/Screens/UI/UIComponent.h"
#include "Core/Screens/UIModules/UIModuleInjector.h"
#include "Engine/Graphics/Layout.h"
#include "Engine/Motion/Tween.h"

namespace Core {

/// The bubble. It grows out of its target, stays within its own rectangle, and keeps its arrow on the target.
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
    void Aim();
    void Place();
    void SetGrowth(float growth);
    void OnWindowOpen();
    void TurnOffAutoHide() { _hidesOnWindowOpen = false; }
    Task<> Grow(float growth, CancelToken token);

    Link<SizeFitter> _root;  // what is moved and grows, and as large as its contents
    Link<SceneObject> _arrowLeft;
    Link<SceneObject> _arrowTop;
    Link<SceneObject> _arrowRight;
    Link<SceneObject> _arrowBottom;
    float _arrowOffset = 100;  // from its middle to the ends of the side
    float _gap = 0;            // between the target and the bubble; the arrow lies there
    float _duration = 0.35f;
    bool _hideOnWindowOpen = false;  // also one that its parameters would let stay
    Link<UIModuleInjector> _injector;

    bool _hidesOnWindowOpen = false;  // this time
    std::optional<Vector2> _point;    // at the target, in the world of this view
    Vector2 _way;                     // from the target to the bubble
    bool _fits = true;
    float _growth = 0;
    Tween _growing;
    Handle _everyFrame;
};

}  // namespace Core
