#include <algorithm>

#include "Core/Core.h"
#include "Engine/Graphics/Layout.h"

namespace Core {

/// Scales its object down if the `StackLayout` on it needs more space than the object has.
class ShrinksToFit final : public Component {
    DESCRIBED(ShrinksToFit)
    void OnLateUpdate() override {
        const auto* layout = Owner().Get<StackLayout>();
        if (!layout) return;
        const Vector2 ratios = GetTransform().Size() / layout->NaturalSize();
        GetTransform().SetLocalScale(std::min(1.0f, layout->IsVertical ? ratios.y : ratios.x));
    }
};
DESCRIBE(ShrinksToFit) { is.A<Component>(); }

}  // namespace Core
