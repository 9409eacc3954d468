/*
 * Replaces the current container and lets it inject objects that were created elsewhere.
 */
#include "Engine/Container/ContainerContext.h"

#include "Engine/Scene/SceneObject.h"

namespace Engine {

void ContainerContext::Setup(std::shared_ptr<Container> container) {
    ContainerContext& context = Instance();
    const auto before = std::exchange(context._container, std::move(container));
    // Stays unchanged if there was no container: after `Setup(A)`, `Clear()` and `Setup(B)`,
    // `IsDirty` still tells whether A exists.
    if (before) context._previous = before;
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
