#pragma once

#include <memory>

#include "Engine/Basics/Context.h"
#include "Engine/Container/Container.h"

namespace Engine {

class SceneObject;

/// The container of the current scene. It injects objects that are created elsewhere: windows, pop-up actions, pooled
/// objects.
class ContainerContext {
public:
    static ContainerContext& Instance() { return Current<ContainerContext>(); }

    static void Setup(std::shared_ptr<Container> container);

    /// Both do nothing while there is no current container.
    static void Inject(Object& object);
    static void InjectSceneObject(SceneObject& object);

    static void Clear() { Setup(nullptr); }
    static bool IsValid() { return Instance()._container != nullptr; }

    /// Whether the container that was replaced last still exists, for example because one of its tasks is running.
    static bool IsDirty() { return !Instance()._previous.expired(); }

    static const std::shared_ptr<Container>& Get() { return Instance()._container; }

private:
    std::shared_ptr<Container> _container;
    std::weak_ptr<Container> _previous;
};

}  // namespace Engine
