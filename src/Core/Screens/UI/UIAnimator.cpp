/*
 * Moves a screen and its panels between their resting places and points beyond the edges. `Show`
 * and `Hide` differ only in the animations they pass to `SlideAll`, which starts one slide per
 * panel and one for the screen itself, all at the same time.
 */
#include "Core/Screens/UI/UIAnimator.h"

#include <array>

namespace Core {

DESCRIBE(UIPanelAnimation) {
    is.Stored<&UIPanelAnimation::Panel>("Panel");
    is.Stored<&UIPanelAnimation::Show>("Show");
    is.Stored<&UIPanelAnimation::Hide>("Hide");
    is.Stored<&UIPanelAnimation::Distance>("Distance");
}
DESCRIBE(UIAnimator) {
    is.A<Component>();
    is.Stored<&UIAnimator::ShowAnimation>("Show");
    is.Stored<&UIAnimator::HideAnimation>("Hide");
    is.Stored<&UIAnimator::Panels>("Panels");
}

void UIAnimator::OnCreated() {
    for (UIPanelAnimation& panel : Panels) {
        // Must be read before the first slide, since slides change the anchored position and every
        // later one is measured from this place.
        if (panel.Panel) panel.Position = panel.Panel->GetTransform().AnchoredPosition();
    }
}

Task<> UIAnimator::Show(Transform& target, CancelToken token) {
    return SlideAll(target, ShowAnimation, &UIPanelAnimation::Show, token);
}

Task<> UIAnimator::Hide(Transform& target, CancelToken token) {
    return SlideAll(target, HideAnimation, &UIPanelAnimation::Hide, token);
}

Task<> UIAnimator::SlideAll(Transform& target, UIAnimation targetAnimation,
                            UIAnimation UIPanelAnimation::* panelAnimation, const CancelToken& token) const {
    const Vector2 screen{GetTransform().Size().x * 1.1f, 1536 * 1.1f};  // with a margin of 10 %
    std::vector<Task<>> slides;
    for (const UIPanelAnimation& panel : Panels) {
        // A panel's own distance serves both axes; the animation then picks the axis that counts.
        const Vector2 distance = panel.Distance ? Vector2{*panel.Distance, *panel.Distance} : screen;
        if (panel.Panel)
            slides.push_back(
                Slide(panel.Panel->GetTransform(), panel.Position, panel.*panelAnimation, distance, token));
    }
    slides.push_back(Slide(target, {}, targetAnimation, screen, token));
    return WhenAll(std::move(slides));
}

Task<> UIAnimator::Slide(Transform& target, Vector2 center, UIAnimation animation, Vector2 distance,
                         CancelToken token) {
    // Subtracting the first value of a group gives the index: `LeftToCenter` is 3 - 1 = 2 and
    // `CenterToLeft` is 7 - 5 = 2, both the left edge.
    const std::array<Vector2, 4> edges{
        {{0, distance.y}, {0, -distance.y}, {-distance.x, 0}, {distance.x, 0}}};  // in the order of the enum
    Vector2 from, to;
    // Returns before the tweens are stopped, so the target is left untouched.
    if (animation == UIAnimation::None) return Done();
    if (animation <= UIAnimation::RightToCenter)
        from = edges[static_cast<size_t>(animation) - static_cast<size_t>(UIAnimation::TopToCenter)];
    else if (animation <= UIAnimation::CenterToRight)
        to = edges[static_cast<size_t>(animation) - static_cast<size_t>(UIAnimation::CenterToTop)];
    // A slide may start while another is running, for example hiding during showing; two tweens
    // would then set the same position. `CenterToCenter` leaves both offsets at zero, so the
    // target is put at its centre and stays there for the duration.
    KillTweens(target);
    target.SetAnchoredPosition(center + from);
    return MoveAnchoredTo(target, center + to, DURATION).Ease(Ease::InOutSine).Until(std::move(token)).GetTask();
}

}  // namespace Core
