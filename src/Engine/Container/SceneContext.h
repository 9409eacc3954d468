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

/// Owns the root container, which lives as long as the program. The containers of all scenes are its children.
struct RootContainer {
    RootContainer() = default;
    RootContainer(const RootContainer&) = delete;
    RootContainer& operator=(const RootContainer&) = delete;
    ~RootContainer() { container->Dispose(); }  // running tasks may keep the container itself alive

    std::shared_ptr<Container> container = Container::Create();
};

/// Gives its object and all descendants a container of their own. The container becomes the current one (see
/// `ContainerContext`) and is disposed with this component. `Template::Instantiate` injects the components of a
/// template with this container.
class SceneContext final : public Component {
    DESCRIBED(SceneContext)
public:
    std::string Services;                 ///< binds all classes marked as services of this name
    std::vector<std::string> Installers;  ///< classes that implement `IInstaller`, for further bindings

    /// Creates the container and binds the services, the installers' bindings and those of any `ComponentBinding`.
    /// `extra` can add bindings before all others. Later calls only return the container.
    const std::shared_ptr<Container>& Install(const std::function<void(Container&)>& extra = nullptr);

    /// Builds the container (see `Container::Build`). Called after all components have been injected.
    void Build();

    void OnUpdate() override { _container->Tick(); }
    void OnLateUpdate() override { _container->LateTick(); }
    void OnDestroyed() override {
        if (_container) _container->Dispose();  // null if the template is faulty
    }

private:
    std::shared_ptr<Container> _container;
};

}  // namespace Engine
