#include "Core/Core.h"
#include "Engine/Graphics/Layout.h"

namespace Core {

/// Gets smaller as a whole when the row beside it needs more room than there is.
class ShrinksToFit final : public Component {
    DESCRIBED(ShrinksToFit)
    void OnLateUpdate() override {
        const auto* row = Owner().Get<StackLayout>();
        const float room = GetTransform().Size().x, needed = row ? row->NaturalSize().x : 0;
        GetTransform().SetLocalScale(needed > room ? room / needed : 1);
    }
};
DESCRIBE(ShrinksToFit) { is.A<Component>(); }

}  // namespace Core
