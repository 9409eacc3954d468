#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Container/Container.h"
#include "Engine/Scene/Component.h"

namespace Engine {

/// Binds the services of one module.
class IInstaller {
public:
    virtual ~IInstaller() = default;
    virtual void InstallBindings(Container& container) = 0;
};

/// The container of the whole run; each scene's container is its child.
struct RootContainer {
    RootContainer() = default;
    RootContainer(const RootContainer&) = delete;
    RootContainer& operator=(const RootContainer&) = delete;
    ~RootContainer() { container->Dispose(); }  // running tasks would keep it alive

    std::shared_ptr<Container> container = Container::Create();
};

/// Gives the tree beneath it a container of its own, which lives as long as this component and becomes the current one.
/// A template with this component is injected by that container before anything in it wakes.
class SceneContext final : public Component {
    DESCRIBED(SceneContext)
public:
    std::string Services;                 ///< its own services: all that are marked with this name
    std::vector<std::string> Installers;  ///< names of classes that are an `IInstaller` and have more to say

    /// Makes the container and runs the installers; extra bindings come first.
    const std::shared_ptr<Container>& Install(const std::function<void(Container&)>& extra = nullptr);

    /// Makes the eager services and calls their hooks, once the tree has been injected.
    void Build();

    void OnUpdate() override { _container->Tick(); }
    void OnLateUpdate() override { _container->LateTick(); }
    void OnDestroyed() override {
        if (_container) _container->Dispose();  // a template with a mistake gets none
    }

private:
    std::shared_ptr<Container> _container;
};

}  // namespace Engine
