#pragma once

#include <optional>
#include <vector>

#include "Core/Core.h"
#include "Engine/Basics/Names.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

enum class UIAnimation {
    None,
    TopToCenter,
    BottomToCenter,
    LeftToCenter,
    RightToCenter,
    CenterToTop,
    CenterToBottom,
    CenterToLeft,
    CenterToRight,
    CenterToCenter
};

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::UIAnimation> = Engine::Names<Core::UIAnimation>({
    {Core::UIAnimation::None, "None"},
    {Core::UIAnimation::TopToCenter, "TopToCenter"},
    {Core::UIAnimation::BottomToCenter, "BottomToCenter"},
    {Core::UIAnimation::LeftToCenter, "LeftToCenter"},
    {Core::UIAnimation::RightToCenter, "RightToCenter"},
    {Core::UIAnimation::CenterToTop, "CenterToTop"},
    {Core::UIAnimation::CenterToBottom, "CenterToBottom"},
    {Core::UIAnimation::CenterToLeft, "CenterToLeft"},
    {Core::UIAnimation::CenterToRight, "CenterToRight"},
    {Core::UIAnimation::CenterToCenter, "CenterToCenter"},
});
namespace Core {

/// A part of a screen that slides in from an edge, and out again.
struct UIPanelAnimation {
    DESCRIBED_STRUCT(UIPanelAnimation)
    Link<SceneObject> Panel;
    UIAnimation Show = UIAnimation::None;
    UIAnimation Hide = UIAnimation::None;
    std::optional<float> Distance;  ///< how far it moves; by default, a little more than a screen
    Vector2 Position;               ///< its position in the template
};

/// Slides a screen and its side panels in and out.
class UIAnimator final : public Component {
    DESCRIBED(UIAnimator)
public:
    static constexpr float DURATION = 0.15f;

    UIAnimation ShowAnimation = UIAnimation::None;
    UIAnimation HideAnimation = UIAnimation::None;
    std::vector<UIPanelAnimation> Panels;

    /// Completes when the target and all panels have arrived. If the token is cancelled, they stay where they are.
    Task<> Show(Transform& target, CancelToken token = {});
    Task<> Hide(Transform& target, CancelToken token = {});

    void OnCreated() override;

private:
    Task<> SlideAll(Transform& target, UIAnimation targetAnimation, UIAnimation UIPanelAnimation::* panelAnimation,
                    const CancelToken& token) const;
    static Task<> Slide(Transform& target, Vector2 center, UIAnimation animation, Vector2 distance, CancelToken token);
};

}  // namespace Core
