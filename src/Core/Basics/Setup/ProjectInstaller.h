#pragma once

#include <string>

#include "Core/Core.h"
#include "Engine/Container/SceneContext.h"

namespace Core {

/// Binds what is no plain `Service`. Every class that implements it is found and asked at the start.
class IProjectInstaller {
public:
    virtual ~IProjectInstaller() = default;
    virtual void InstallBindings(Container& container) = 0;
};

/// Marks a `DataAsset` whose one instance, at this address, every service can have injected.
struct SettingsAsset {
    std::string address;
};

/// Fills the container of the whole run: all settings, then the services of all modules.
void InstallProject(Container& container);

}  // namespace Core
