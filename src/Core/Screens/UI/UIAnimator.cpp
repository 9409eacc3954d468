#include "Core/Screens/UI/UIAnimator.h"

#include <array>

namespace Core {

DESCRIBE(UIPanelAnimation) {
    is.Stored<&UIPanelAnimation::Panel>("Panel");
    is.Stored<&UIPanelAnimation::Show>("Show");
    is.Stored<&UIPanelAnimation::Hide>("Hide");
}
DESCRIBE(UIAnimator) {
    is.A<Component>();
    is.Stored<&UIAnimator::ShowAnimation>("Show");
    is.Stored<&UIAnimator::HideAnimation>("Hide");
    is.Stored<&UIAnimator::Panels>("Panels");
}

Task<> UIAnimator::Show(Transform& target, CancelToken token) {
    for (const UIPanelAnimation& panel : Panels) {
        if (panel.Panel) Slide(panel.Panel->GetTransform(), panel.Show, token).Forget();
    }
    return Slide(target, ShowAnimation, token);
}

Task<> UIAnimator::Hide(Transform& target, CancelToken token) {
    for (const UIPanelAnimation& panel : Panels) {
        if (panel.Panel) Slide(panel.Panel->GetTransform(), panel.Hide, token).Forget();
    }
    return Slide(target, HideAnimation, token);
}

Task<> UIAnimator::Slide(Transform& target, UIAnimation animation, CancelToken token) const {
    const float height = 1536 * 1.1f, width = GetTransform().Size().x * 1.1f;                  // a screen and a bit
    const std::array<Vector2, 4> edges{{{0, height}, {0, -height}, {-width, 0}, {width, 0}}};  // as the names come
    Vector2 from, to;
    if (animation == UIAnimation::None) return Done();
    if (animation <= UIAnimation::RightToCenter)
        from = edges[static_cast<size_t>(animation) - static_cast<size_t>(UIAnimation::TopToCenter)];
    else if (animation <= UIAnimation::CenterToRight)
        to = edges[static_cast<size_t>(animation) - static_cast<size_t>(UIAnimation::CenterToTop)];
    KillTweens(target);
    target.SetAnchoredPosition(from);
    return MoveAnchoredTo(target, to, DURATION).Ease(Ease::InOutSine).Until(std::move(token)).GetTask();
}

}  // namespace Core
