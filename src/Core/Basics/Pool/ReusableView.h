#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// A view that shows one thing after another: a window, a module in a slot, a row of a list.
///
/// What it does for a thing ends with it, and nobody has to think of that: its coroutines stop at their next wait, the
/// handles that it has kept are let go, and until the next thing comes nothing in it hears events.
class ReusableView : public Component {
    DESCRIBED(ReusableView)
public:
    /// Ends with what it shows now.
    CancelToken LifeToken() const override;

protected:
    /// Holds a handle as long as it shows this thing; one that comes before the first thing, as long as it lives.
    ///
    ///     Keep(_lives->OnUnlimitedLivesChanged.Listen([this] { ShowLives(); }));
    void Keep(Handle handle) { (_use ? _kept : _keptForLife).push_back(std::move(handle)); }

    // ---- For those who give it something to show ----

    bool IsInUse() const { return _use.has_value(); }
    void BeginUse(const CancelToken& until);
    void EndUse();

private:
    friend class InstancePool;  // what is idle shows nothing
    std::optional<CancelSource> _use;
    std::vector<std::unique_ptr<CancelCallback>> _ends;
    std::vector<Handle> _kept;
    std::vector<Handle> _keptForLife;
    Handle _rest;
};

}  // namespace Core
