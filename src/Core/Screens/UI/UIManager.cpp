#include "Core/Screens/UI/UIManager.h"

#include <fmt/format.h>

#include "Engine/Container/ComponentBinding.h"
#include "Engine/Container/ContainerContext.h"

namespace Core {

DESCRIBE(UICanvas) {
    is.A<Component>();
    is.InjectedBy<&UICanvas::Join>();
}
DESCRIBE(UIManager) {
    is.A<IUIManager>();
    is.Marked(Service{});
}

void UICanvas::Join(UIManager* manager) { manager->_canvases[Owner().Layer] = this; }

SceneObject* UIManager::GetCanvas(UILayer layer) const {
    const auto canvas = _canvases.find(static_cast<int>(layer));
    return canvas != _canvases.end() && canvas->second ? &canvas->second->Owner() : nullptr;
}

Task<Link<Component>> UIManager::Create(const ClassInfo* view, std::string address, UILayer layer, CancelToken token) {
    try {
        SceneObject* canvas = GetCanvas(layer);
        if (!canvas) throw std::runtime_error(fmt::format("[UI] No canvas for {}", address));
        const Link<SceneObject> instance = co_await canvas->Get<UICanvas>()->Pool.Spawn(address, canvas, token);
        if (!instance) co_return nullptr;
        if (token.IsCanceled()) {
            InstancePool::Despawn(instance);
            co_return nullptr;
        }
        for (const auto& component : instance->Components()) {
            if (!component->GetClass().Is(view->type)) continue;
            if (auto* binding = instance->Get<ComponentBinding>()) binding->Bind(*ContainerContext::Get());
            instance->SetAsLastSibling();
            co_return component.get();
        }
        InstancePool::Despawn(instance);
        throw std::runtime_error(fmt::format("UI <{}> not found on path: {}", view->name, address));
    } catch (const Canceled&) {
    } catch (...) { Log::Exception(std::current_exception()); }
    co_return nullptr;
}

void UIManager::RemoveUI(const Link<Component>& view) {
    if (view) InstancePool::Despawn(&view->Owner());
}

}  // namespace Core
