/*
 * Ends a screen once: its token is cancelled before the milestones, and `OnDispose` comes last.
 */
#include "Core/Screens/UI/UIModel.h"

namespace Core {

DESCRIBE(UIModel) { is.A<IUILifecycle>(); }

void UIModel::Destroy() {
    if (_cancellation.IsCanceled()) return;
    // Cancelling may release the last other owner of the model, which is still needed below.
    const auto alive = shared_from_this();
    _cancellation.Cancel();
    for (const TaskSource<>& source :
         {ShowInitiationSource, ShowCompletionSource, HideInitiationSource, HideCompletionSource})
        source.TryCancel();
    OnDispose();
}

}  // namespace Core
