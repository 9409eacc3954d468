/*
 * Binds the setup manager by its interfaces; the description below lets `InstallProject` find this
 * class as an installer.
 */
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Setup/SetupManager.h"

namespace Core {

class SetupInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(SetupInstaller)
    void InstallBindings(Container& container) override { container.Bind<SetupManager>().AsInterfaces().Eagerly(); }
};
DESCRIBE(SetupInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Core
