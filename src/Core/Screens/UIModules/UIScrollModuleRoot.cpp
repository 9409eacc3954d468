/*
 * Scrolls a list of rows, one row at a time with the arrow buttons or straight to a module by its
 * instance ID. Both ways compute a distance from the top and pass it to Scroll, which replaces the
 * running animation. The view stores a relative position instead, 1 at the top and 0 at the
 * bottom.
 */
#include "Core/Screens/UIModules/UIScrollModuleRoot.h"

#include <algorithm>
#include <cmath>

#include "Core/Basics/SceneExtensions.h"

namespace Core {

DESCRIBE(UIScrollModuleRoot) {
    is.A<Component>();
    is.Stored<&UIScrollModuleRoot::SlotHeight>("SlotHeight");
    is.Stored<&UIScrollModuleRoot::_view>("View");
    is.Stored<&UIScrollModuleRoot::_root>("Root");
    is.Stored<&UIScrollModuleRoot::_arrowUp>("ArrowUp");
    is.Stored<&UIScrollModuleRoot::_arrowDown>("ArrowDown");
    is.On<&UIScrollModuleRoot::OnScroll, &ScrollerEvent::ID>(ScrollerEvent::SCROLL);
}

void UIScrollModuleRoot::OnCreated() {
    _up = _arrowUp->OnClick.Listen([this] { ScrollUp(); });
    _down = _arrowDown->OnClick.Listen([this] { ScrollDown(); });
}

void UIScrollModuleRoot::OnLateUpdate() {
    const float position = _view->Position().y;
    _arrowUp->Owner().SetActive(MaxScroll() > 0 && position < 0.99f);
    _arrowDown->Owner().SetActive(MaxScroll() > 0 && position > 0.01f);
}

float UIScrollModuleRoot::MaxScroll() const {
    return std::max(_view->Content->GetTransform().Size().y - _view->GetTransform().Size().y, 0.0f);
}

float UIScrollModuleRoot::ScrollPosition() const { return (1 - _view->Position().y) * MaxScroll(); }

// Rounds to the nearest row before it adds. With a SlotHeight of 100 and a position of 130, one
// row down leads to (1 + 1) * 100 = 200; a second tap during that animation starts from 200 and
// leads to 300.
void UIScrollModuleRoot::ScrollBy(int rows) {
    constexpr float Seconds = 0.35f;
    const float from = _scroll.IsPlaying() ? _target : ScrollPosition();  // quick taps add up
    Scroll((std::nearbyint(from / SlotHeight) + static_cast<float>(rows)) * SlotHeight, Seconds);
}

Task<> UIScrollModuleRoot::ScrollTo(std::string_view instanceID) {
    constexpr float Seconds = 0.15f;
    const auto modules = _root->Modules();
    const auto module = std::ranges::find(modules, instanceID, &ModuleView::InstanceID);
    if (module == modules.end()) return Done();
    // The half points to the middle of the row. For index 2, a SlotHeight of 100 and a view of
    // height 300, the distance is 250 - 150 = 100. Scroll clamps it for rows near the ends.
    const float row = static_cast<float>(module - modules.begin()) + 0.5f;
    return Scroll(row * SlotHeight - _view->GetTransform().Size().y / 2, Seconds).GetTask();
}

Tween UIScrollModuleRoot::Scroll(float position, float seconds) {
    _scroll.Kill();
    _target = std::clamp(position, 0.0f, MaxScroll());
    _view->Stop();
    _lastStep = ScrollPosition();
    const auto step = [this](float next) {
        if (std::abs(ScrollPosition() - _lastStep) > 0.1f) return _scroll.Kill();  // the player has scrolled
        // Dividing by at least 1 avoids 0 / 0 when the content fits into the view.
        _view->SetPosition({_view->Position().x, 1 - next / std::max(MaxScroll(), 1.0f)});
        _lastStep = ScrollPosition();
    };
    return _scroll = Change(*_view, _lastStep, _target, seconds, step).Ease(Ease::InOutCubic).Of(*this);
}

bool UIScrollModuleRoot::IsFullyVisible(const ModuleView& module) const {
    constexpr float Tolerance = 1;
    // Compares the pointer too, since a module elsewhere may have the same instance ID.
    if (_root->Find(module.InstanceID) != &module) return false;
    const Rect row = TransformBoundsTo(module.Owner(), _view->Owner()), view = _view->GetTransform().LocalRect();
    return row.min.x >= view.min.x - Tolerance && row.min.y >= view.min.y - Tolerance &&
           row.Max().x <= view.Max().x + Tolerance && row.Max().y <= view.Max().y + Tolerance;
}

}  // namespace Core
