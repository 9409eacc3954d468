#include <algorithm>

#include "Core/Core.h"
#include "Engine/Graphics/Layout.h"

namespace Core {

/// Scales its object down if the `StackLayout` on it needs more room than there is.
class ShrinksToFit final : public Component {
    DESCRIBED(ShrinksToFit)
    void OnLateUpdate() override {
        const auto* row = Owner().Get<StackLayout>();
        if (!row) return;
        const Vector2 parts = GetTransform().Size() / row->NaturalSize();
        GetTransform().SetLocalScale(std::min(1.0f, row->IsVertical ? parts.y : parts.x));
    }
};
DESCRIBE(ShrinksToFit) { is.A<Component>(); }

}  // namespace Core
