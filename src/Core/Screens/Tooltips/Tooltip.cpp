/*
 * Shows a tooltip's bubble next to its target and keeps it there. `OnInitialize` injects the
 * contents, `ShowInitiation` limits the size and locates the target, and `ShowCompletion` grows
 * the bubble before it shows the contents; hiding runs the other way round. Meanwhile `Place` runs
 * before each rendering and positions the bubble from `_targetPoint` and `_direction`, both set by
 * `LocateTarget`. An empty `_targetPoint` means that the tooltip has not been placed yet.
 */
#include "Core/Screens/Tooltips/Tooltip.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "Core/Basics/SceneExtensions.h"
#include "Core/Screens/Tooltips/TooltipContents.h"
#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Sound/IAudioManager.h"

namespace Core {

DESCRIBE(Tooltip) {
    is.A<UIComponent<TooltipModel>>();
    is.Stored<&Tooltip::_root>("Root");
    is.Stored<&Tooltip::_arrowLeft>("ArrowLeft");
    is.Stored<&Tooltip::_arrowTop>("ArrowTop");
    is.Stored<&Tooltip::_arrowRight>("ArrowRight");
    is.Stored<&Tooltip::_arrowBottom>("ArrowBottom");
    is.Stored<&Tooltip::_arrowOffset>("ArrowOffset");
    is.Stored<&Tooltip::_gap>("Gap");
    is.Stored<&Tooltip::_duration>("Duration");
    is.Stored<&Tooltip::_hideOnWindowOpen>("HideOnWindowOpen");
    is.Stored<&Tooltip::_injector>("Injector");
    is.On<&Tooltip::OnWindowOpen>(WindowEvent::SHOW_INITIATION);
    is.On<&Tooltip::TurnOffAutoHide>(TooltipEvent::TURN_OFF_AUTO_HIDE);
}

// ---- Showing and hiding --------------------------------------------------------------------------------------------

Task<> Tooltip::OnInitialize() {
    // Until `LocateTarget` sets it again, `Place` does nothing and `HideInitiation` closes without
    // an animation.
    _targetPoint.reset();
    // Starts from the template's setting each time, so turning it off lasts for one tooltip only.
    _isAutoHideOn = _hideOnWindowOpen;
    std::vector<Task<Link<ModuleView>>> contents;
    for (const auto& injection : Model()->Injections())
        contents.push_back(_injector->Inject(injection, Model()->CancellationToken()));
    co_await WhenAll(std::move(contents));
}

Task<> Tooltip::ShowInitiation(CancelToken) {
    const TooltipParameters& parameters = Model()->Parameters;
    const float availableWidth = GetTransform().Size().x;
    // The view limits the width but not the height: a maximum of 600 in a view 500 wide gives 500,
    // while a tall bubble may still not fit in `Place`.
    _root->MaxSize = {std::min(static_cast<float>(parameters.MaxWidth), availableWidth),
                      static_cast<float>(parameters.MaxHeight)};
    // Throws if the target is gone, so it comes before the sound.
    LocateTarget();
    PlayAudio("audio/tooltip");
    SetGrowth(0);
    return Done();
}

Task<> Tooltip::ShowCompletion(CancelToken token) {
    co_await Grow(1, token);
    std::vector<Task<>> contents;
    for (ITooltipContent* content : _injector->Get<ITooltipContent>()) contents.push_back(content->Show());
    co_await WhenAll(std::move(contents));
}

Task<> Tooltip::HideInitiation(CancelToken token) {
    if (!_targetPoint) throw Canceled();  // not visible yet: closes it without an animation
    std::vector<Task<>> contents;
    for (ITooltipContent* content : _injector->Get<ITooltipContent>()) contents.push_back(content->Hide());
    co_await WhenAll(std::move(contents));
    co_await Grow(0, token);
}

Task<> Tooltip::HideCompletion(CancelToken) {
    if (Model()->CloseCallback) Model()->CloseCallback();
    return Done();
}

void Tooltip::OnWindowOpen() {
    if (_isAutoHideOn) Hide().Forget();
}

void Tooltip::OnClick() {
    if (Model() && Model()->ClickCallback) Model()->ClickCallback();
}

Task<> Tooltip::Grow(float growth, CancelToken token) {
    // Two tweens at once would both write `_growth`. The new one starts from the current value, so
    // a tooltip hidden at 0.6 shrinks from there without a jump.
    _growthTween.Kill();
    _growthTween = Change(*this, _growth, growth, _duration, [this](float next) { SetGrowth(next); });
    return _growthTween.Ease(Ease::InOutCubic).Until(token).GetTask();
}

void Tooltip::SetGrowth(float growth) {
    _growth = growth;
    Root().GetTransform().SetLocalScale(growth);
    Group().Alpha = growth;
}

// ---- Position ------------------------------------------------------------------------------------------------------

void Tooltip::OnEnabled() {
    // Runs late in the frame, so that it sees changes of size and target made earlier in the same
    // frame. `OnDisabled` releases the handle.
    _everyFrame = Current<Loop>().Every(Phase::BeforeRender, [this] { Place(); });
}

namespace {

/// Returns the direction from the target to the bubble. The automatic positions depend on where the target is on the
/// screen, from (0, 0) to (1, 1).
Vector2 DirectionToBubble(TooltipPosition position, Vector2 onScreen) {
    constexpr Vector2 Up{0, 1}, Down{0, -1}, Left{-1, 0}, Right{1, 0};
    switch (position) {
        // Targets near the left or right border get the bubble beside them, others above or below.
        // A target at (0.5, 0.8) gets it below, one at (0.9, 0.5) to its left.
        case TooltipPosition::Auto:
            return DirectionToBubble(onScreen.x > 0.2f && onScreen.x < 0.8f ? TooltipPosition::AutoVertical
                                                                            : TooltipPosition::AutoHorizontal,
                                     onScreen);
        case TooltipPosition::AutoHorizontal: return onScreen.x > 0.5f ? Left : Right;
        case TooltipPosition::AutoVertical: return onScreen.y > 0.5f ? Down : Up;
        case TooltipPosition::Above: return Up;
        case TooltipPosition::Below: return Down;
        case TooltipPosition::Left: return Left;
        case TooltipPosition::Right: return Right;
    }
    throw std::invalid_argument(fmt::format("Unexpected position: {}", static_cast<int>(position)));
}

}  // namespace

/// Finds the target's position, and the side on which the bubble appears.
void Tooltip::LocateTarget() {
    const Link<SceneObject>& target = Model()->Parameters.Target;
    if (!target) throw Canceled();
    _direction = DirectionToBubble(Model()->Parameters.Position, GetViewportPosition(*target));
    const Rect rect = GetWorldRect(*target);
    // The middle of the side that faces the bubble: for a rectangle of 100 x 40 around (0, 0) and
    // a bubble above, this is (0, 20). A target without a rectangle counts as a point.
    const Vector2 edge = target->GetTransform().HasRect() ? rect.Center() + rect.size / 2 * _direction
                                                          : target->GetTransform().Position();
    _targetPoint = ConvertWorldPosition(edge, *target, Owner());
    // The arrow is on the side of the bubble that faces the target, so a bubble above it shows the
    // bottom arrow.
    _arrowBottom->SetActive(_direction.y > 0);
    _arrowTop->SetActive(_direction.y < 0);
    _arrowRight->SetActive(_direction.x < 0);
    _arrowLeft->SetActive(_direction.x > 0);
}

/// Positions the bubble and its arrows. Called in every frame, since the layout may change the bubble's size. The pivot
/// is at the target, so that the bubble grows out of it.
void Tooltip::Place() {
    if (!Model() || !_targetPoint) return;
    // Checks the target first, since `LocateTarget` throws without one. If it has gone, the bubble
    // stays at the last known point.
    if (Model()->Parameters.UpdatePosition && Model()->Parameters.Target) LocateTarget();
    Transform& bubble = Root().GetTransform();
    const Rect available = GetTransform().LocalRect();
    const Vector2 point = GetTransform().ToLocal(*_targetPoint), size = bubble.Size();
    // The bubble's lower left corner, centred on the target across the direction and `_gap` away
    // along it. With the point at (0, 0), a gap of 10, a size of 200 x 100 and the direction down,
    // the corner is (-100, -110), which puts the top edge at -10.
    Vector2 corner = point + _direction * _gap - size / 2 * (Vector2{1, 1} - _direction);
    const bool fits = size.x <= available.size.x && size.y <= available.size.y;
    // `std::clamp` needs a lower limit that is not above the upper one, which a bubble larger than
    // the view would break.
    if (fits) {
        corner.x = std::clamp(corner.x, available.min.x, available.Max().x - size.x);
        corner.y = std::clamp(corner.y, available.min.y, available.Max().y - size.y);
    } else if (_fits) {
        // Logged only when the bubble stops fitting, not in every frame.
        Log::Error("[Tooltip] Cant fully contain tooltip on screen, position is not updated");
    }
    _fits = fits;
    // Expresses the target point as a fraction of the bubble's size. In the example above this is
    // (0.5, 1.1); it may lie outside 0 to 1 because of the gap.
    bubble.SetPivot((point - corner) / size);
    bubble.SetLocalPosition(point);

    const Vector2 fromCenter = point - corner - size / 2;
    const auto keepOnEdge = [this](float offset, float length) {
        // A bubble 300 wide with an offset of 100 lets the arrow move 50 from the centre, so a
        // target 80 away gets it at 50. Below a width of 200 the limit would be negative and
        // invalid for the clamp, so it becomes 0 and the arrow stays centred.
        const float max = std::max(length / 2 - _arrowOffset, 0.0f);
        return std::clamp(offset, -max, max);
    };
    for (const auto& arrow : {_arrowBottom, _arrowTop}) {
        Transform& transform = arrow->GetTransform();
        transform.SetAnchoredPosition({keepOnEdge(fromCenter.x, size.x), transform.AnchoredPosition().y});
    }
    for (const auto& arrow : {_arrowLeft, _arrowRight}) {
        Transform& transform = arrow->GetTransform();
        transform.SetAnchoredPosition({transform.AnchoredPosition().x, keepOnEdge(fromCenter.y, size.y)});
    }
}

}  // namespace Core
