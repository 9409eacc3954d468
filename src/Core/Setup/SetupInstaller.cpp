/*
 * Binds the setup manager to its interfaces eagerly, so that it is created without being requested
 * first.
 */
#include "Core/Setup/SetupManager.h"
#include "Core/Startup/ProjectInstaller.h"

namespace Core {

class SetupInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(SetupInstaller)
    void InstallBindings(Container& container) override { container.Bind<SetupManager>().AsInterfaces().Eagerly(); }
};
DESCRIBE(SetupInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Core
