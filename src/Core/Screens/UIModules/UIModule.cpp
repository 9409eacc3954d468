/*
 * Binds a module to its request and supplies the key under which a module from a screen's template
 * is pooled.
 */
#include "Core/Screens/UIModules/UIModule.h"

#include <stdexcept>
#include <tuple>

#include "Engine/Scene/SceneObject.h"

namespace Core {

DESCRIBE(UIModuleInjection) {}
DESCRIBE(ModuleView) {
    is.A<ReusableView>();
    is.Stored<&ModuleView::_assetKey>("AssetKey");
}

bool UIModuleInjection::operator==(const UIModuleInjection& other) const {
    // `Order` counts too, so `Inject` does not take a request that changes only the order for a
    // repetition.
    return std::tie(Key, RootID, InstanceID, Order) == std::tie(other.Key, other.RootID, other.InstanceID, other.Order);
}

Task<> ModuleView::Initialize(std::shared_ptr<UIModuleInjection> injection, CancelToken token) {
    if (!CanShow(*injection)) throw std::invalid_argument("Invalid argument type");
    BeginUse({});
    _injection = std::move(injection);
    // Either token ends the work: the caller's or the module's own.
    _work = CancelSource{token, LifeToken()};
    return OnInitialize(_work.Token());
}

const std::string& ModuleView::RuntimeKey() const {
    if (!_assetKey.empty()) return _assetKey;
    const std::string& name = GetClass().qualifiedName;
    Log::Error("[UIModule] AssetKey is not defined, using type name {}", name);
    return name;
}

}  // namespace Core
