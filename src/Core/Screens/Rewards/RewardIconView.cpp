/*
 * Plays one animator state per call and returns a task for its end, so that the caller can wait
 * for one stage before it starts the next or cancel it.
 */
#include "Core/Screens/Rewards/RewardIconView.h"

#include "Core/Widgets/Animation/AnimatorAsync.h"

namespace Core {

DESCRIBE(RewardIconView) {
    is.A<UIModule<>>();
    is.A<IRewardIconView>();
    is.Stored<&RewardIconView::_animator>("Animator");
}

Task<> RewardIconView::Show(CancelToken token) { return PlayToEnd(*_animator, "Show", std::move(token)); }
Task<> RewardIconView::Open(CancelToken token) { return PlayToEnd(*_animator, "Open", std::move(token)); }
Task<> RewardIconView::Hide(CancelToken token) { return PlayToEnd(*_animator, "Hide", std::move(token)); }

}  // namespace Core
