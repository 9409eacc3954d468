/*
 * Starts and ends the uses of a view: between uses its owner is suspended, and during one a cancel
 * source supplies its life token.
 */
#include "Core/Basics/Pool/ReusableView.h"

#include <utility>

namespace Core {

DESCRIBE(ReusableView) { is.A<Component>(); }

CancelToken ReusableView::LifeToken() const { return _use ? _use->Token() : Component::LifeToken(); }

void ReusableView::BeginUse(const CancelToken& until) {
    // Comes before the check, so a cancelled token still ends the previous use.
    EndUse();
    if (until.IsCanceled() || IsDestroyed()) return;
    _suspension.Release();
    _use.emplace();
    for (const CancelToken& end : {until, Component::LifeToken()})
        _endCallbacks.push_back(end.OnCancel([this] { EndUse(); }));
}

/// Cancels the coroutines first, while everything that they may access still exists.
void ReusableView::EndUse() {
    if (const auto use = std::exchange(_use, std::nullopt)) use->Cancel();
    _endCallbacks.clear();
    while (!_kept.empty()) {
        // Handles are released one at a time, the last one kept first.
        const Handle last = std::move(_kept.back());
        _kept.pop_back();
    }
    if (!_suspension && !IsDestroyed()) _suspension = Owner().Suspend();
}

}  // namespace Core
