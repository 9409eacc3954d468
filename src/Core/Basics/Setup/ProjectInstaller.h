#pragma once

#include <string>

#include "Core/Core.h"
#include "Engine/Container/SceneContext.h"

namespace Core {

/// Adds bindings that the mark `Service` cannot express. At the start, every class that implements this interface is
/// instantiated and called.
class IProjectInstaller {
public:
    virtual ~IProjectInstaller() = default;
    virtual void InstallBindings(Container& container) = 0;
};

/// A mark for subclasses of `DataAsset` that have a single instance, at this address. Services can have it injected.
struct SettingsAsset {
    std::string Address;
};

/// Adds all settings and then the services of all modules to the container that exists for the whole run.
void InstallProject(Container& container);

}  // namespace Core
