#pragma once

#include <memory>

#include "Engine/Basics/Context.h"
#include "Engine/Container/Container.h"

namespace Engine {

class SceneObject;

/// The container of the scene that is loaded now, for what is made outside any container: windows, pop-up actions,
/// things from a pool.
class ContainerContext {
public:
    static ContainerContext& Instance() { return Current<ContainerContext>(); }

    static void Setup(std::shared_ptr<Container> container);

    /// Both do nothing while no scene has a container.
    static void Inject(Object& object);
    static void InjectSceneObject(SceneObject& object);

    static void Clear() { Setup(nullptr); }
    static bool IsValid() { return Instance()._container != nullptr; }

    /// Whether the container before the last `Setup` or `Clear` is still alive, though its scene is gone.
    static bool IsDirty() { return !Instance()._previous.expired(); }

    static const std::shared_ptr<Container>& Get() { return Instance()._container; }

private:
    std::shared_ptr<Container> _container;
    std::weak_ptr<Container> _previous;
};

}  // namespace Engine
