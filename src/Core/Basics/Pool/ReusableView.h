#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// A view that is reused for different content: a window, a module in a slot, a row of a list.
///
/// At the end of each use, the waits of its coroutines are cancelled and the handles passed to `Keep` are released.
/// Coroutines of other components in its template continue. Until the next use, none of its components receives events.
/// Subclasses need no code for this.
class ReusableView : public Component {
    DESCRIBED(ReusableView)
public:
    /// Cancelled at the end of the current use.
    CancelToken LifeToken() const override;

protected:
    /// Holds a handle until the end of the current use. Outside of a use, holds it as long as the view exists.
    ///
    ///     Keep(_lives->OnUnlimitedLivesChanged.Listen([this] { ShowLives(); }));
    void Keep(Handle handle) { (_use ? _kept : _keptForLife).push_back(std::move(handle)); }

    // ---- For subclasses that start and end a use ----

    bool IsInUse() const { return _use.has_value(); }
    void BeginUse(const CancelToken& until);
    void EndUse();

private:
    friend class InstancePool;  // it ends the use of idle instances
    std::optional<CancelSource> _use;
    std::vector<std::unique_ptr<CancelCallback>> _endCallbacks;
    std::vector<Handle> _kept;
    std::vector<Handle> _keptForLife;
    Handle _suspension;
};

}  // namespace Core
