/*
 * Creates the views of screens and takes them back. `Create` returns the registered singleton of a
 * class, or lets `Spawn` make an instance: from the template for `UILayer::None`, otherwise from
 * the pool of the layer's canvas. It then picks the component of the requested class and binds the
 * instance to the current container. `RemoveUI` despawns the whole object of a view.
 */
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

// The key is the object's layer number, which matches the values of `UILayer`: a canvas on layer 5
// serves `UILayer::UI`. A later canvas on the same layer replaces the earlier one.
void UICanvas::Join(UIManager* manager) { manager->_canvases[Owner().Layer] = this; }

SceneObject* UIManager::GetCanvas(UILayer layer) const {
    const auto canvas = _canvases.find(static_cast<int>(layer));
    // Entries are not removed when a canvas is destroyed, so the link has to be tested as well.
    return canvas != _canvases.end() && canvas->second ? &canvas->second->Owner() : nullptr;
}

Task<Link<SceneObject>> UIManager::Spawn(std::string address, UILayer layer, CancelToken token) const {
    if (layer == UILayer::None) {
        const auto source = Current<Assets>().Load<Template>(address);
        co_return &source->Instantiate(nullptr, Current<RootContainer>().container.get(),
                                       [](SceneObject& view) { view.SetActive(false); });
    }
    const Link<SceneObject> canvas = GetCanvas(layer);
    if (!canvas) throw std::runtime_error(fmt::format("Pool spawn: {0} Canvas is NULL!", EnumToText(layer)));
    const Link<SceneObject> instance = co_await canvas->Get<UICanvas>()->Pool.Spawn(address, canvas.Get(), token);
    // An empty result is an error only while the canvas exists and the token is not cancelled.
    // Otherwise it is passed on, and `Create` returns null without logging.
    if (!instance && canvas && !token.IsCanceled()) throw std::runtime_error("Pool spawn: " + address + " is NULL!");
    co_return instance;
}

Task<Link<Component>> UIManager::Create(const ClassInfo* view, std::string address, UILayer layer, CancelToken token) {
    if (const auto single = _singletons.find(view); single != _singletons.end() && single->second)
        co_return single->second;
    try {
        const Link<SceneObject> instance = co_await Spawn(address, layer, token);
        if (!instance) co_return nullptr;
        // The token may be cancelled although the instance was still delivered. Nobody would
        // receive it, so it has to be despawned here.
        if (token.IsCanceled()) {
            InstancePool::Despawn(instance);
            co_return nullptr;
        }
        for (const auto& component : instance->Components()) {
            if (!component->GetClass().Is(view->type)) continue;
            auto* binding = instance->Get<ComponentBinding>();
            if (binding && ContainerContext::IsValid()) binding->Bind(*ContainerContext::Get());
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

void UIManager::Register(Component& view) {
    if (!dynamic_cast<const ISingleInstance*>(&view)) return;
    Link<Component>& single = _singletons[&view.GetClass()];
    if (single)
        Log::Error("[UI Manager] singleton instance of {} already exists!", view.ClassName());
    else
        single = &view;
}

void UIManager::Unregister(const Component& view) { _singletons.erase(&view.GetClass()); }

}  // namespace Core
