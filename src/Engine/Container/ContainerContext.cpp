#include "Engine/Container/ContainerContext.h"

#include "Engine/Scene/SceneObject.h"

namespace Engine {

void ContainerContext::Setup(std::shared_ptr<Container> container) {
    ContainerContext& context = Instance();
    context._previous = std::exchange(context._container, std::move(container));
}

void ContainerContext::Inject(Object& object) {
    if (const auto container = Get()) container->Inject(object);
}

void ContainerContext::InjectSceneObject(SceneObject& object) {
    const auto container = Get();
    if (!container) return;
    for (Component* component : object.GetAllInChildren<Component>(IncludeInactive)) container->Inject(*component);
}

}  // namespace Engine
