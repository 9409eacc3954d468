/*
 * Creates a scene's container as a child of the root container, fills it with bindings and makes
 * it the current one. `Install` must come before `Build` and the updates, which expect a
 * container.
 */
#include "Engine/Container/SceneContext.h"

#include "Engine/Container/ComponentBinding.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

DESCRIBE(SceneContext) {
    is.A<Component>();
    is.Stored<&SceneContext::Services>("Services");
    is.Stored<&SceneContext::Installers>("Installers");
}

const std::shared_ptr<Container>& SceneContext::Install(const std::function<void(Container&)>& extra) {
    if (_container) return _container;
    _container = Container::Create(Current<RootContainer>().container);
    if (extra) extra(*_container);
    if (!Services.empty()) _container->BindServices(Services);
    for (const std::string& name : Installers) {
        const ClassInfo* info = Classes::Find(name);
        if (!info || !info->Is<IInstaller>()) throw std::runtime_error("There is no installer " + name);
        // Made by the container, so an installer can be injected with anything bound before it,
        // including by earlier installers.
        const auto installer = _container->Make(*info);
        static_cast<IInstaller*>(info->Cast(installer->Address(), TypeOf<IInstaller>()))->InstallBindings(*_container);
    }
    for (ComponentBinding* binding : Owner().GetAllInChildren<ComponentBinding>(IncludeInactive))
        binding->Bind(*_container);
    // Comes last, so an exception above leaves the former container current.
    ContainerContext::Setup(_container);
    return _container;
}

void SceneContext::Build() { _container->Build(); }

}  // namespace Engine
