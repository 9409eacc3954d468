/*
 * Fills the container in a fixed order: settings, services, then the installers, which the
 * container itself makes once the earlier bindings exist.
 */
#include "Core/Basics/Setup/ProjectInstaller.h"

#include "Engine/Assets/Assets.h"

namespace Core {

void InstallProject(Container& container) {
    for (const ClassInfo* info : Classes::All()) {
        if (const auto* settings = info->FindMark<SettingsAsset>())
            container.BindInstance(Current<Assets>().LoadData(settings->Address, *info));
    }
    container.BindServices();
    for (const ClassInfo* info : Classes::Implementing<IProjectInstaller>()) {
        const std::shared_ptr<Object> installer = container.Make(*info);
        // `Object` and the interface are separate bases whose addresses may differ, so the class
        // description converts the pointer.
        static_cast<IProjectInstaller*>(info->Cast(installer->Address(), TypeOf<IProjectInstaller>()))
            ->InstallBindings(container);
    }
}

}  // namespace Core
